#pragma once

#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/WorkFlow.h"

#include <optional>

// What the end of a load needs. Whoever sends the calibration keeps a copy: another workflow may be at work by then.
struct LoadedCalibration {
    std::optional<DisplayInfo> selectedDisplay;
    QString profilePath;
    bool profileExists = false;

    void onLoadCalibrationFinished(bool success) const;
};

// Loads a calibration that was stored earlier back into a monitor, and installs the profile that belongs to it.
class LoadCalibrationWorkflow : public WorkFlow, public LoadedCalibration {
    Q_OBJECT

public:
    using WorkFlow::WorkFlow;

    bool isCalibrationLoaded = false; // into the controller, which can then send it
    DisplayProfileOptionsInfo::eDisplayPreset preset = DisplayProfileOptionsInfo::DisplayPreset_Calibration1;
    bool isFirstSelection = true; // until the page clears it

public slots:
    void onSelectDisplay(const DisplayInfo& display);
    void onSelectFile(const QString& path);
    void onSelectPreset(DisplayProfileOptionsInfo::eDisplayPreset preset);

private:
    void forgetCalibration();
};
