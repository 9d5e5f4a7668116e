#pragma once

#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/WorkFlow.h"

#include <optional>

// Loads a calibration that was stored earlier back into a monitor, and installs the profile that belongs to it.
class LoadCalibrationWorkflow : public WorkFlow {
    Q_OBJECT

public:
    using WorkFlow::WorkFlow;

    std::optional<DisplayInfo> selectedDisplay;
    bool isCalibrationLoaded = false; // into the controller, which can then send it
    QString profilePath;
    bool profileExists = false;
    DisplayProfileOptionsInfo::eDisplayPreset preset = DisplayProfileOptionsInfo::DisplayPreset_Calibration1;
    bool isFirstSelection = true; // until the page clears it

public slots:
    void onSelectDisplay(const DisplayInfo& display);
    void onSelectFile(const QString& path);
    void onSelectPreset(DisplayProfileOptionsInfo::eDisplayPreset preset);
    void onLoadCalibrationFinished(bool success);

private:
    void forgetCalibration();
};
