#pragma once

#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/DisplayInfo.h"
#include "workflow/WorkFlow.h"

#include <optional>

class BaseDisplayController;

// Edits hue and saturation of a monitor's presets. Whatever fails answers false and is in the display log.
class AdvancedEditorWorkflow : public WorkFlow {
    Q_OBJECT

public:
    using Options = DisplayProfileOptionsInfo;
    using Values = std::vector<unsigned char>; // the hues of the six axes, then their saturations
    static constexpr int AxisCount = 6;

    using WorkFlow::WorkFlow;
    ~AdvancedEditorWorkflow() override;

    // Of the monitor that the controller has open. Any thread may ask.
    static bool supportsAdvancedEditor(BaseDisplayController* controller);

    std::optional<DisplayInfo> selectedDisplay;
    Values hueSaturation; // last read or sent; empty at first
    bool isCalibrationLoaded = false;
    bool isFirstSelection = true; // until the page clears it

public slots:
    void onSelectDisplay(const DisplayInfo& display);
    bool onSelectFile(const QString& path);
    bool onSelectPreset(DisplayProfileOptionsInfo::eDisplayPreset preset); // and reads its values
    bool onSetHue(DisplayProfileOptionsInfo::eAxisColor axis, float value);
    bool onSetSaturation(DisplayProfileOptionsInfo::eAxisColor axis, float value);
    // Takes six seconds, in which events are handled: the workflow may be gone when it returns.
    bool onSetHueSaturation(std::vector<unsigned char> values);
    void finishSending(); // at once, before the monitor is let go
    void onEditingDone(); // the monitor's own controls work again

private:
    bool sendNext();

    int _sent = 2 * AxisCount; // of the values that are being set
};
