#include "Feed.h"

#include <QXmlStreamReader>

namespace {

Release readItem(QXmlStreamReader& xml) {
    Release release;
    while (xml.readNextStartElement()) {
        if (xml.name() == QLatin1String("version"))
            release.version = QVersionNumber::fromString(xml.readElementText().trimmed());
        else if (xml.name() == QLatin1String("link"))
            release.page = QUrl(xml.readElementText().trimmed(), QUrl::StrictMode);
        else
            xml.skipCurrentElement();
    }
    return release;
}

} // namespace

Release newestRelease(const QByteArray& feed) {
    Release newest;
    QXmlStreamReader xml(feed);
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != QLatin1String("item"))
            continue;
        const Release release = readItem(xml);
        if (release.page.isValid() && release.page.scheme() == QLatin1String("https") &&
            release.version > newest.version)
            newest = release;
    }
    return newest;
}
