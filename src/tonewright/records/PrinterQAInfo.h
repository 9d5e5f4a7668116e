#pragma once

#include "colour/Patch.h"
#include "foundation/RememberedFile.h"
#include "records/AttributeText.h"
#include "records/ControlWedgeTypes.h"

#include <QObject>

// A printed control wedge and the measurement that it is compared with.
class PrinterQAInfo : public QObject {
    Q_OBJECT

public:
    // Keys of the attribute map
    static constexpr QLatin1String CONTROL_WEDGE_TYPE{"ControlWedgeType"};
    static constexpr QLatin1String REFERENCE_FILENAME{"ReferenceFileName"};
    static constexpr QLatin1String REFERENCE_FILE_PATH{"ReferenceFilePath"}, REFERENCE_FILE_SUM{"ReferenceFileSum"};

    PrinterQAInfo() = default;
    PrinterQAInfo(const PrinterQAInfo& other);
    PrinterQAInfo& operator=(const PrinterQAInfo& other);
    void reset() { *this = PrinterQAInfo(); }

    AttributeMap getAttributeMap() const;
    bool updateFromAttributeMap(const AttributeMap& attributes);

    ControlWedgeType controlWedgeType = ControlWedgeType_None;
    QList<YKCT::Patch> measuredPatches;
    QString referenceFileName;    // without its folder
    RememberedFile referenceFile; // none where an earlier workflow's file doesn't tell
    QList<YKCT::Patch> referencePatches;
};
