/*
 * Copies the record of a control wedge by value, and carries its settings as texts. The measured
 * and the reference patches are copied between records but aren't in the attribute map.
 */
#include "records/PrinterQAInfo.h"

PrinterQAInfo::PrinterQAInfo(const PrinterQAInfo& other)
    : QObject() {
    *this = other;
}

PrinterQAInfo& PrinterQAInfo::operator=(const PrinterQAInfo& other) {
    controlWedgeType = other.controlWedgeType;
    measuredPatches = other.measuredPatches;
    referenceFileName = other.referenceFileName;
    referenceFile = other.referenceFile;
    referencePatches = other.referencePatches;
    return *this;
}

AttributeMap PrinterQAInfo::getAttributeMap() const {
    AttributeMap attributes{{REFERENCE_FILENAME, referenceFileName},
                            {CONTROL_WEDGE_TYPE, ControlWedgeTypes::getControlWedges().value(controlWedgeType)}};
    // Without a file both keys stay out, and reading such a map leaves the file that the record
    // already had.
    if (!referenceFile.isEmpty()) {
        attributes[REFERENCE_FILE_PATH] = referenceFile.path();
        attributes[REFERENCE_FILE_SUM] = referenceFile.sum();
    }
    return attributes;
}

bool PrinterQAInfo::updateFromAttributeMap(const AttributeMap& texts) {
    referenceFileName = texts.value(REFERENCE_FILENAME, referenceFileName);
    // The sum decides: a path that comes without one isn't taken.
    if (const QString sum = texts.value(REFERENCE_FILE_SUM); !sum.isEmpty())
        referenceFile = RememberedFile(texts.value(REFERENCE_FILE_PATH), sum);
    if (const QString name = texts.value(CONTROL_WEDGE_TYPE); !name.isEmpty()) // other workflows have none
        controlWedgeType = AttributeText::named(ControlWedgeTypes::getControlWedges(), name);
    return true;
}

#include "moc_PrinterQAInfo.cpp"
