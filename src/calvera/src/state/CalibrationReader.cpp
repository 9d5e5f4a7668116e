/*
 * Gets a calibration file from disk to a parsed state. factory() checks the plain header and picks
 * the reader; read() then opens the file again, unscrambles the body, checks its seal and hands
 * header and body as one XML document to readDocument() of the derived class. readText() takes the
 * same path up to the plain text and leaves out the parsing.
 */
#include "state/CalibrationReader.h"

#include "log/Log.h"
#include "state/CalibrationFormat.h"
#include "state/NorvikCalibrationReader.h"
#include "state/Scramble.h"

#include <QFile>
#include <QXmlStreamReader>

namespace calvera {
namespace {

constexpr qint64 longestFile = 32 << 20; // six tables of the greatest length fit; real ones have 160 kB

QByteArray contents(const QString& fileName) {
    QFile file(fileName);
    require(file.open(QIODevice::ReadOnly), text("Could not open calibration file '%1'.", fileName));
    const QByteArray bytes = file.read(std::min(file.size(), longestFile));
    return bytes.constData(); // up to the first zero
}

std::pair<QString, QByteArray> headerAndBody(const QString& fileName) {
    const QByteArray bytes = contents(fileName);
    // The 3 covers the two characters of the mark and one line break: with the last mark at 100,
    // the header is bytes 0 to 102 and the body starts at 103.
    const int body = bytes.lastIndexOf("?>") + 3; // and the line's end
    return {QString::fromLatin1(bytes.left(body)), decrypt(bytes.mid(body))};
}

// Splits the instruction's data at the equals signs and takes the piece after the key, without its
// quotes: schema="1.0" gives 1.0. The key must be a whole piece, so this suits instructions that
// hold a single pair.
QString getAttributeData(const QString& key, const QXmlStreamReader& xml) {
    const QStringList pieces = xml.processingInstructionData().trimmed().toString().split('=');
    const int index = pieces.indexOf(key);
    require(index >= 0 && index + 1 < pieces.size(), text("Calibration file does not contain '%1' information.", key));
    return QString(pieces[index + 1]).remove('"');
}

} // namespace

// Stops before the scrambled body.
CalibrationReader::Header CalibrationReader::readHeader(const QString& fileName) {
    logMessage(text("Check version of file '%1'...", fileName));
    // Latin-1 has a character for each byte, so the scrambled part can't fail to decode here.
    QXmlStreamReader xml(QString::fromLatin1(contents(fileName)));
    Header header;
    bool identified = false;
    // Ends as soon as both instructions were seen, in either order. Reading on would take the
    // parser into the scrambled body, which isn't XML.
    while (!xml.atEnd() && (header.variant.isEmpty() || !identified)) {
        if (xml.readNext() != QXmlStreamReader::ProcessingInstruction)
            continue;
        const QString target = xml.processingInstructionTarget().trimmed().toString();
        if (target == CAL_PI_NORVIK_VARIANT) {
            header.variant = target;
            header.schema = getAttributeData(CAL_ATTR_SCHEMA, xml);
        } else {
            require(target == CAL_PI_DISPLAY_ID, text("Unknown processing instruction '%1'.", target));
            header.identifier = getAttributeData(CAL_ATTR_ID, xml);
            identified = true;
        }
    }
    require(!xml.hasError(), "Error parsing calibration file.");
    require(!header.variant.isEmpty() && identified, "Calibration file header not found.");
    return header;
}

std::unique_ptr<CalibrationReader> CalibrationReader::factory(const QString& fileName, const QString& identifier) {
    const Header header = readHeader(fileName);
    require((identifier.isEmpty() || identifier == header.identifier) && header.variant == CAL_PI_NORVIK_VARIANT &&
                header.schema == CAL_VAL_SCHEMA_10,
            text("No reader selected: variant='%1' schema='%2', identifier='%3'.", header.variant, header.schema,
                 header.identifier));
    return std::make_unique<NorvikCalibrationReader>(fileName);
}

void CalibrationReader::read(CalibrationState& state) {
    logMessage(text("Loading calibration from file '%1'...", _fileName));
    const auto [header, body] = headerAndBody(_fileName);
    // Comes before the parsing, so a file with a broken seal raises while the state is still
    // untouched.
    require(!isSealBroken(body), text("Calibration file '%1' is damaged.", _fileName));
    QXmlStreamReader xml(header + QString::fromUtf8(body));
    readDocument(xml, state);
    logMessage("Calibration loaded.");
}

QString CalibrationReader::readText() const {
    logMessage(text("Opening calibration from file '%1'...", _fileName));
    const auto [header, body] = headerAndBody(_fileName);
    return header + QString::fromUtf8(body);
}

} // namespace calvera
