#pragma once

#include "PictureTable.h"

#include <QDir>
#include <QDomDocument>

/// The SVG sources of the pictures. On top of plain SVG they may hold
///   {name}                          a value of the picture's row, "none" where the row doesn't give it
///   <include source="..."/>         the content of another source; further attributes set values for it
///   <letters x="" y="" ...>M0       text in the suite's own stroke letters, so that no build depends on fonts
class SvgSource {
public:
    explicit SvgSource(const QDir& folder);

    /// The finished SVG document of a source.
    QByteArray fill(const QString& source, const Values& values) const;
    /// The same for a text that no file holds.
    QByteArray fillText(QString text, const Values& values) const;

private:
    struct Letter {
        double width = 0;
        QString outline;
    };

    QDir folder;
    QHash<QChar, Letter> letters;

    QString read(const QString& source) const;
    QDomDocument parse(QString text, const Values& values) const;
    void expand(QDomElement element, const Values& values) const;
    QDomElement included(QDomDocument document, const QDomElement& include, Values values) const;
    QDomElement lettered(QDomDocument document, const QDomElement& line) const;
};
