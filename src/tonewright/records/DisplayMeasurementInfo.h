#pragma once

#include "colour/Patch.h"

#include <QMap>
#include <QVector>

// The patch sets of a profiling run, in the order they are shown.
enum eDisplayPatchType : int {
    DisplayPatchType_Default = 0,
    DisplayPatchType_Optimization = 1,
    DisplayPatchType_SpotColor = 2,
    DisplayPatchType_ImageExtracted = 3,
};

// What was shown on a display and measured there while it was profiled.
class DisplayMeasurementInfo {
public:
    DisplayMeasurementInfo();
    virtual ~DisplayMeasurementInfo() = default;
    void reset(); // the uniformity measurements stay

    QList<YKCT::Patch>& getDisplayPatches(eDisplayPatchType type) { return _patchSets[type]; }
    void setDisplayPatches(eDisplayPatchType type, const QList<YKCT::Patch>& patches) { _patchSets[type] = patches; }
    void clearDisplayPatches(eDisplayPatchType type) { _patchSets[type].clear(); }
    void getAllTypeDisplayPatches(QList<YKCT::Patch>& patches) const; // appended

    bool hasMeasuredColor(eDisplayPatchType type) const;
    // One measured patch for each of the set, in order. What was stored before one without a measurement stays.
    bool setDisplayMeasurements(eDisplayPatchType type, const QList<YKCT::Patch>& measured);
    void clearMeasurements(eDisplayPatchType type);
    void clearMeasurements(); // all but the uniformity's

    // Stray light on the screen. The values belong to whoever measured them.
    QVector<YKCT::MeasuredColorValue*>& getFlareMeasurements() { return _flareMeasurements; }
    const QVector<YKCT::MeasuredColorValue*>& getFlareMeasurements() const { return _flareMeasurements; }
    void setFlareMeasurements(const QVector<YKCT::MeasuredColorValue*>& values) { _flareMeasurements = values; }
    bool hasFlareMeasurements() const { return !_flareMeasurements.isEmpty(); }

    const QList<YKCT::Patch>& getUniformityMeasurements() const { return _uniformityMeasurements; }
    bool setUniformityMeasurements(const QList<YKCT::Patch>& patches);

private:
    QMap<eDisplayPatchType, QList<YKCT::Patch>> _patchSets;
    QVector<YKCT::MeasuredColorValue*> _flareMeasurements;
    QList<YKCT::Patch> _uniformityMeasurements;
};
