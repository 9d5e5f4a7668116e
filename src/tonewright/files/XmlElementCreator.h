#pragma once

#include <QDomDocument>

// Makes nodes of a document; the caller puts them in their place.
class XmlElementCreator {
public:
    explicit XmlElementCreator(QDomDocument& document);
    virtual ~XmlElementCreator() = default;

    virtual QDomElement createElement(const QString& tag);
    virtual QDomText createTextNode(const QString& text);
    virtual QDomCDATASection createCDATASection(const QString& text);
    virtual QDomElement createAndSetElement(const QString& tag, const QString& text);
    QDomElement createAndSetCDATAElement(const QString& tag, const QString& text);

private:
    QDomDocument _document; // shares the caller's
};
