/*
 * Keeps one XML file for each display key and holds nothing in memory between calls. Every reading
 * or changing call parses the whole file through openTrendFile, and a change goes back as a whole
 * through saveTrendFile. A file that can't be parsed makes openTrendFile fail, and the callers
 * stop there, before anything is written.
 */
#include "display/verification/DisplayQATrendingFile.h"

#include "files/DocumentIdentifiers.h"
#include "foundation/FileUtility.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDateTime>
#include <QDomDocument>
#include <QFile>
#include <QLocale>
#include <QTextStream>

#include <cmath>

namespace {

using Names = TrendDocumentIdentifiers;
constexpr QLatin1String AverageDeltaE{"AverageDeltaE"}, Formula{"DeltaEType"};

// A missing or empty file is a history without entries.
bool openTrendFile(const QString& path, QDomDocument& document) {
    QFile file(path);
    // The size is 0 for a file that doesn't exist, too. The root's name is checked so that some
    // other XML isn't taken for a history and added to.
    if (file.size() > 0)
        return file.open(QFile::ReadOnly) && document.setContent(FileUtility::contentOf(file)) &&
               document.documentElement().tagName() == Names::rootElementName;
    // QDomDocument::save takes the encoding of its output from this declaration.
    document.appendChild(document.createProcessingInstruction(
        QStringLiteral("xml"), QStringLiteral(R"(version="1.0" encoding="ISO-8859-1")")));
    document.appendChild(document.createElement(Names::rootElementName));
    return true;
}

bool saveTrendFile(const QString& path, const QDomDocument& document) {
    QByteArray bytes;
    QTextStream stream(&bytes);
    document.save(stream, 4);
    // The stream buffers its text; without this the end of the document could be missing from
    // bytes.
    stream.flush();
    return FileUtility::replaceFile(path, bytes) == FileUtility::Replaced;
}

QList<QDomElement> entries(const QDomDocument& document) {
    // This node list is live: once item 0 is removed, the former item 1 moves to 0, and a loop
    // going on to 1 would skip it. The copy lets removeFromTrendFile delete while it iterates.
    const QDomNodeList nodes = document.elementsByTagName(Names::measurementElementName);
    QList<QDomElement> found;
    for (int i = 0; i < nodes.size(); ++i)
        found += nodes.at(i).toElement();
    return found;
}

} // namespace

// The key comes from the monitor.
QString DisplayQATrendingFile::getFilePath(const QString& displayKey) {
    // A slash would name a folder: the key "AB/12" gives the file "AB_12.xml".
    return WorkspaceUtilities::getDisplayQATrendingPath() + QString(displayKey).replace('/', '_') + ".xml";
}

bool DisplayQATrendingFile::addToTrendFile(const QString& displayKey, const Result& result) {
    QDomDocument document;
    if (!std::isfinite(result.averageDeltaE) || !openTrendFile(getFilePath(displayKey), document))
        return false;
    QDomElement entry = document.createElement(Names::measurementElementName);
    // The C locale keeps the text the same under any user's settings. With the year first and
    // padded numbers, the order of the text is that of time, and a day is a prefix of its entries.
    entry.setAttribute(Names::measurementTimeAttributeName,
                       QLocale::c().toString(QDateTime::currentDateTime(), QStringLiteral("yyyy MM dd - hh:mm:ss")));
    // Two decimals are kept: 1.236 becomes "1.24".
    entry.setAttribute(AverageDeltaE, QString::number(result.averageDeltaE, 'f', 2));
    if (result.formula != DeltaEType_All)
        entry.setAttribute(Formula, int(result.formula));
    document.documentElement().appendChild(entry);
    return saveTrendFile(getFilePath(displayKey), document);
}

bool DisplayQATrendingFile::removeFromTrendFile(const QString& displayKey, const QString& timePrefix) {
    QDomDocument document;
    if (!openTrendFile(getFilePath(displayKey), document))
        return false;
    bool isChanged = false;
    for (const QDomElement& entry : entries(document)) {
        // A day such as "2012 03 07" matches all of its results, a full time only those of that
        // second.
        if (!entry.attribute(Names::measurementTimeAttributeName).startsWith(timePrefix))
            continue;
        entry.parentNode().removeChild(entry);
        isChanged = true;
    }
    // False if nothing matched, in which case the file isn't written, as well as if writing
    // failed.
    return isChanged && saveTrendFile(getFilePath(displayKey), document);
}

DisplayQATrendingFile::Trend DisplayQATrendingFile::readTrendFile(const QString& displayKey) {
    QDomDocument document;
    if (!openTrendFile(getFilePath(displayKey), document))
        return {};
    Trend trend;
    for (const QDomElement& entry : entries(document)) {
        bool isNumber = false;
        const double averageDeltaE = entry.attribute(AverageDeltaE).toDouble(&isNumber);
        // The time is the key, so of two entries with the same time the later one in the file
        // remains.
        if (isNumber) // what is none would count as 0, a perfect display
            trend.insert(entry.attribute(Names::measurementTimeAttributeName),
                         {averageDeltaE, eDeltaEType(entry.attribute(Formula).toInt())});
    }
    return trend;
}

bool DisplayQATrendingFile::deleteTrendFile(const QString& displayKey) {
    // Also false when there is no file to remove.
    return QFile::remove(getFilePath(displayKey));
}
