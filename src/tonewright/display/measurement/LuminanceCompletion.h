#pragma once

class BaseDisplayController;
class DisplayMeasureTestPatchesView;

// Carries the end of a monitor's luminance calibration to the page that waits for it.
class LuminanceCompletion {
public:
    LuminanceCompletion(BaseDisplayController* controller, DisplayMeasureTestPatchesView* page);

    void execute(int code); // 1: the luminance was reached

private:
    BaseDisplayController* const _controller;
    DisplayMeasureTestPatchesView* const _page;
};
