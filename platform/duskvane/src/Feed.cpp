/*
 * Turns the XML of an update feed into the one Release with the highest version that passes a
 * filter. The public functions differ only in the filter they hand to newestOf, which walks the
 * document and lets readItem consume one item at a time. All helpers move the same reader, so each
 * has to stop at the end tag of its own element.
 */
#include "Feed.h"

#include <QXmlStreamReader>

namespace {

void readEnclosure(QXmlStreamReader& xml, Release& release) {
    // Fetched before the reader moves on. A missing length reads as 0, which the download later
    // refuses.
    const QXmlStreamAttributes attributes = xml.attributes();
    release.package = QUrl(attributes.value("url").toString(), QUrl::StrictMode);
    release.length = attributes.value("length").toLongLong();
    release.signature = QByteArray::fromBase64(attributes.value("signature").toLatin1());
    xml.skipCurrentElement();
}

// With the text of its children, however deep they lie: the toolkit's own function calls itself for each level.
QString readWholeText(QXmlStreamReader& xml) {
    QString text;
    // Starts inside the element, hence 1. For a<b>c</b>d the depth runs 2, 1, 0 and the text is
    // "acd"; a feed that breaks off ends the loop through atEnd.
    for (int depth = 1; depth > 0 && !xml.atEnd();) {
        xml.readNext();
        depth += int(xml.isStartElement()) - int(xml.isEndElement());
        if (xml.isCharacters())
            text += xml.text();
    }
    return text;
}

Release readItem(QXmlStreamReader& xml) {
    Release release;
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1String("version"))
            release.version = QVersionNumber::fromString(xml.readElementText().trimmed());
        else if (xml.name() == QLatin1String("link"))
            release.page = QUrl(xml.readElementText().trimmed(), QUrl::StrictMode);
        else if (xml.name() == QLatin1String("description"))
            release.notes = readWholeText(xml).trimmed();
        else if (xml.name() == QLatin1String("enclosure"))
            readEnclosure(xml, release);
        else
            xml.skipCurrentElement();
    }
    return release;
}

Release newestOf(const QByteArray& feed, bool (*isUsable)(const Release&)) {
    Release newest;
    QXmlStreamReader xml(feed);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != QLatin1String("item"))
            continue;
        const Release release = readItem(xml);
        // Strictly greater, so the first of two equal versions stays, and an item without a
        // version never beats the null one at the start.
        if (isUsable(release) && release.version > newest.version)
            newest = release;
    }
    return newest;
}

} // namespace

Release newestRelease(const QByteArray& feed) {
    return newestOf(feed, [](const Release& release) {
        return release.page.isValid() && release.page.scheme() == QLatin1String("https");
    });
}

// Plain http will do: a package is trusted for its signature, not for the way it came.
Release newestPackage(const QByteArray& feed) {
    return newestOf(feed, [](const Release& release) {
        const QString scheme = release.package.scheme();
        return release.package.isValid() && (scheme == QLatin1String("https") || scheme == QLatin1String("http"));
    });
}
