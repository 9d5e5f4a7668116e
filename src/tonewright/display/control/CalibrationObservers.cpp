/*
 * Turns the calibration library's callbacks into what the user sees. A wanted patch becomes a
 * signal with its colour, and phase numbers become messages and steps of a progress bar. During a
 * calibration these go straight to a view, while the phases of a stored calibration go to the
 * controller.
 */
#include "display/control/CalibrationObservers.h"

#include "colour/RgbColorValue.h"
#include "display/control/DisplayDDCPageView.h"
#include "display/measurement/BaseDisplayController.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"

void ColorCalibratorMeasureObserver::display() {
    CVAL::RgbColorValue wanted;
    if (!target(wanted))
        return; // the run was cancelled meanwhile
    Logger::display().message(
        QStringLiteral("Target: R: %1 G: %2 B: %3").arg(wanted.R()).arg(wanted.G()).arg(wanted.B()));
    YKCT::RgbColorValue color(wanted.R(), wanted.G(), wanted.B());
    emit sgDisplayColor(color);
}

void PrecalMessageObserver::setView(DisplayDDCPageView* view) {
    _view = view;
    // The blocks are counted for one view, so a newly set one starts again at zero.
    _blocks = 0;
}

DisplayDDCPageView* PrecalMessageObserver::view() const {
    return _view;
}

void PrecalMessageObserver::statusUpdate(int phase) {
    if (!_view)
        return;
    _view->onUpdateMessage(ePhase(phase));
    if (phase == CAL_LUT_DATA_BLOCK) {
        _view->onUpdateProgress(++_blocks, Customization::instance()->gammaProgressStepCount());
    } else if (phase == CAL_MEASURE_PATCHES_1 || phase == CAL_MEASURE_PATCHES_2) {
        // Each round has half of the bar: how long the second one is, nobody knows before it begins.
        const int count = _measuring.targetCount();
        // With 10 patches, target number 3 gives 2 of 20 in the first round and 12 of 20 in the
        // second.
        _view->onUpdateProgress(_measuring.targetNumber() - 1 + (phase == CAL_MEASURE_PATCHES_2 ? count : 0),
                                2 * count);
    }
}

void LoadCalibrationMessageObserver::statusUpdate(int phase) {
    _controller.updateProgress(phase);
    _controller.updateMessage(phase);
}

#include "moc_CalibrationObservers.cpp"
