#pragma once

#include "display/measurement/DisplayMeasurementModel.h"
#include "display/verification/DisplayUniformityModel.h"

class BaseDisplayController;

// A monitor that evens out its own screen before it is profiled. It learns from white and the primaries, measured in
// the middle, and from white all over the screen.
class UniformityCorrectionModel : public QObject {
    Q_OBJECT

public:
    UniformityCorrectionModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
        : _primaries(options, measurements) {}

    int getDisplayIndex() const;
    DisplayUniformityModel& emptyGrid(); // for the display that is being profiled
    // Once: whatever comes of it, the display is profiled as it is then. There may be no controller.
    bool applyUniformityCorrection(BaseDisplayController* monitor);

private:
    bool getUniformityGridMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured);

    DisplayMeasurementModel _primaries;
    DisplayUniformityModel _grid{DisplayUniformityInfo::UniformityPatchSet_White};
    QList<YKCT::Patch> _gridPatches; // own the colours that the monitor's controller gets
};
