#include "records/PrinterQAInfo.h"

PrinterQAInfo::PrinterQAInfo(const PrinterQAInfo& other)
    : QObject() {
    *this = other;
}

PrinterQAInfo& PrinterQAInfo::operator=(const PrinterQAInfo& other) {
    controlWedgeType = other.controlWedgeType;
    measuredPatches = other.measuredPatches;
    referenceFileName = other.referenceFileName;
    referencePatches = other.referencePatches;
    return *this;
}

AttributeMap PrinterQAInfo::getAttributeMap() const {
    return {{REFERENCE_FILENAME, referenceFileName},
            {CONTROL_WEDGE_TYPE, ControlWedgeTypes::getControlWedges().value(controlWedgeType)}};
}

bool PrinterQAInfo::updateFromAttributeMap(const AttributeMap& texts) {
    referenceFileName = texts.value(REFERENCE_FILENAME, referenceFileName);
    if (const QString name = texts.value(CONTROL_WEDGE_TYPE); !name.isEmpty()) // other workflows have none
        controlWedgeType = AttributeText::named(ControlWedgeTypes::getControlWedges(), name);
    return true;
}

#include "moc_PrinterQAInfo.cpp"
