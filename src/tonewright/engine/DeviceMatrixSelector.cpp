/*
 * Finds the name of the correction matrix for a display. A matrix set in the record wins;
 * otherwise one selector looks the hardware id up in an XML list and the other answers with a
 * fixed name. The lookup always yields a name, falling back to the default matrix.
 */
#include "engine/DeviceMatrixSelector.h"

#include "foundation/FileUtility.h"
#include "records/DeviceProfileRecord.h"

#include <QFile>
#include <QXmlStreamReader>

const QString RGPhosphorMatrixSelector::RG_PHOSPHOR_MATRIX = QStringLiteral("Generic Type 18");
const QString MatrixXMLParser::DISPLAY_TECH_TYPES_NAME = QStringLiteral("displayTechTypes.xml");
const QString MatrixXMLParser::DISPLAY_DEFAULT_MATRIX = QStringLiteral("Generic Type 9");

QString DeviceMatrixSelector::getSelectMatrix(const DeviceProfileRecord& record, const QString& hardwareId) {
    return record.calibrationMatrix.isEmpty() ? MatrixXMLParser::matrixForKey(hardwareId) : record.calibrationMatrix;
}

QString RGPhosphorMatrixSelector::getSelectMatrix(const DeviceProfileRecord& record, const QString&) {
    return record.calibrationMatrix.isEmpty() ? RG_PHOSPHOR_MATRIX : record.calibrationMatrix;
}

QString MatrixXMLParser::matrixForKey(const QString& hardwareId) {
    QFile file(FileUtility::getInstance()->getApplicationDataPath() + DISPLAY_TECH_TYPES_NAME);
    if (!file.open(QFile::ReadOnly))
        return DISPLAY_DEFAULT_MATRIX;
    // atEnd is also true after a parse error, so a damaged file gives the default unless a match
    // came before the damage.
    for (QXmlStreamReader xml(&file); !xml.atEnd();) {
        if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() != QLatin1String("Display"))
            continue;
        const QXmlStreamAttributes display = xml.attributes();
        // An entry without a Type is skipped even if its Key matches.
        if (!display.hasAttribute("Type") || display.value("Key").compare(hardwareId, Qt::CaseInsensitive) != 0)
            continue;
        // InternalKey is used as it stands and takes precedence; with only Type="5" the answer is
        // "Generic Type 5".
        return display.hasAttribute("InternalKey") ? display.value("InternalKey").toString()
                                                   : QStringLiteral("Generic Type %1").arg(display.value("Type"));
    }
    return DISPLAY_DEFAULT_MATRIX;
}
