#include "display/measurement/LuminanceCompletion.h"

#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayMeasureTestPatchesView.h"
#include "foundation/Logger.h"

LuminanceCompletion::LuminanceCompletion(BaseDisplayController* controller, DisplayMeasureTestPatchesView* page)
    : _controller(controller)
    , _page(page) {}

// The profile describes the monitor as it is, so the page goes on in any case.
void LuminanceCompletion::execute(int code) {
    constexpr int succeeded = 1;
    if (code != succeeded)
        Logger::display().error(sourceLocation(),
                                QStringLiteral("Luminance calibration ended with code %1.").arg(code));
    _controller->setLuminanceCompletion(nullptr);
    _page->continueAfterLuminance();
}
