/*
 * Creates detached DOM nodes for a caller that builds up an XML document. They come from a
 * QDomDocument that shares its data with the caller's, and the combined methods go through the
 * virtual single ones, so an override of those takes effect there too.
 */
#include "files/XmlElementCreator.h"

// A document that has no nodes yet has nothing to share either, until it makes its first one.
XmlElementCreator::XmlElementCreator(QDomDocument& document) {
    // The fragment is thrown away; the call only has to come before the copy below.
    document.createDocumentFragment();
    _document = document;
}

QDomElement XmlElementCreator::createElement(const QString& tag) {
    return _document.createElement(tag);
}

QDomText XmlElementCreator::createTextNode(const QString& text) {
    return _document.createTextNode(text);
}

QDomCDATASection XmlElementCreator::createCDATASection(const QString& text) {
    return _document.createCDATASection(text);
}

QDomElement XmlElementCreator::createAndSetElement(const QString& tag, const QString& text) {
    QDomElement element = createElement(tag);
    element.appendChild(createTextNode(text));
    return element;
}

QDomElement XmlElementCreator::createAndSetCDATAElement(const QString& tag, const QString& text) {
    QDomElement element = createElement(tag);
    element.appendChild(createCDATASection(text));
    return element;
}
