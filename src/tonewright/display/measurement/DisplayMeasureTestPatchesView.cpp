/*
 * Leads a display through a whole run: setting its luminance where wanted, measuring the patches,
 * building the profile, and reading white and black through the new curves. _phase tells which of
 * these is under way, and with it what a reading means, what the panel says and what stopping
 * does. The model hands out patches and judges readings, while this page shows the colours and
 * asks for the measurements. In the luminance phase a controller has the instrument instead, and
 * it must give it back before the patches begin.
 */
#include "display/measurement/DisplayMeasureTestPatchesView.h"

#include "colour/RgbColorValue.h"
#include "desktop/Utilities.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayMeasureTestPatchesModel.h"
#include "display/measurement/LuminanceCompletion.h"
#include "display/measurement/Readings.h"

#include <QProgressBar>

namespace {

QColor screenColor(const YKCT::Patch& patch) {
    YKCT::ColorValue* value = nullptr;
    YKCT::RgbColorValue* rgb = nullptr;
    // A patch without a usable RGB target gives an invalid colour.
    if (!patch.targetColor(YK_RGB, value) || !value->toRgb(rgb))
        return {};
    return {qRound(rgb->R()), qRound(rgb->G()), qRound(rgb->B())};
}

} // namespace

DisplayMeasureTestPatchesView::DisplayMeasureTestPatchesView(DisplayMeasureTestPatchesModel* model,
                                                             ScreenPatchesPainter* painter)
    : DisplayStepView(painter)
    , _model(model)
    , _progress(new QProgressBar) {
    _progress->setTextVisible(false);
    addToPanel(_progress);
    setCursor(Qt::BlankCursor);
    connect(_model, &DisplayMeasureTestPatchesModel::sgProfileFinished, this,
            &DisplayMeasureTestPatchesView::onProfileFinished);
}

DisplayMeasureTestPatchesView::~DisplayMeasureTestPatchesView() {
    // The model must still exist here. A build under way is given up, as its result would reach no
    // page.
    _model->cancelProfile();
}

int DisplayMeasureTestPatchesView::displayIndex() const {
    return _model->getDisplayIndex();
}

DisplayStepView::Instruction DisplayMeasureTestPatchesView::instruction() const {
    Instruction shown;
    shown.hasNext = false;
    shown.hasBack = false;
    if (_phase == Phase::Building) {
        shown.title = tr("Building the display profile...");
    } else if (_phase == Phase::Checking) {
        shown.title = tr("Checking the display...");
    } else if (_phase == Phase::Luminance) {
        shown.title = tr("Setting the luminance of the display...");
    } else {
        const int seconds = remainingSeconds();
        shown.title = tr("Patch %1 of %2").arg(_model->measured() + 1).arg(_model->count());
        // A negative time means that there is no estimate, and the text stays empty; 125 seconds
        // are shown as 2:05.
        if (seconds >= 0)
            shown.text = tr("Remaining time: %1:%2").arg(seconds / 60).arg(seconds % 60, 2, 10, QLatin1Char('0'));
    }
    return shown;
}

// At first by the instrument's usual pace, then more and more by that of this run.
int DisplayMeasureTestPatchesView::remainingSeconds() const {
    constexpr int usualPatches = 2; // as many count as measured at the usual pace
    const double usual = Utilities::getInstance()->getDisplayEstimationTime(usualPatches);
    if (usual < 0)
        return -1;
    // The usual time joins the average as if two patches had been measured in it. With 4000 ms
    // usual and 8 patches done in 26000 ms, a patch takes 30000 / 10 = 3000 ms, so 40 patches left
    // make 120 seconds.
    const double perPatch = (usual + _measuringTime) / (usualPatches + _model->measured());
    return qRound(perPatch * (_model->count() - _model->measured()) / 1000);
}

// --- The monitor's luminance. Its controller measures in the page's place.

void DisplayMeasureTestPatchesView::attachInstrument() {
    if (_phase != Phase::Luminance)
        return DisplayStepView::attachInstrument();
    _luminanceCompletion = std::make_unique<LuminanceCompletion>(_controller, this);
    _controller->setLuminanceCompletion(_luminanceCompletion.get());
    connect(_controller, &BaseDisplayController::sgDisplayColor, this,
            [this](const YKCT::RgbColorValue& color) { displayColor(color.screenColor()); });
    connect(_controller, &BaseDisplayController::sgDisturbed, this, &DisplayMeasureTestPatchesView::bearDisturbance);
    connect(_controller, &BaseDisplayController::sgDeviceOffScreen, this,
            &DisplayMeasureTestPatchesView::continueAfterLuminance);
    // The completion and the connections are in place before the controller starts, so that none
    // of its signals is missed.
    _controller->attachInstrument();
    _controller->calibrateLuminance(_model->targetLuminance());
}

void DisplayMeasureTestPatchesView::detachInstrument() {
    endLuminance();
    DisplayStepView::detachInstrument();
}

void DisplayMeasureTestPatchesView::endLuminance() {
    // The pointer is cleared first, so a second call does nothing, and begin() skips the luminance
    // phase as long as it is null. Disconnecting before the detaching keeps signals from that step
    // away from the page.
    if (BaseDisplayController* const controller = std::exchange(_controller, nullptr)) {
        controller->disconnect(this);
        controller->setLuminanceCompletion(nullptr);
        controller->detachInstrument();
    }
}

void DisplayMeasureTestPatchesView::continueAfterLuminance() {
    if (_phase != Phase::Luminance)
        return;
    // The controller has to let go of the instrument before the page attaches it for itself.
    endLuminance();
    _phase = Phase::Measuring;
    DisplayStepView::attachInstrument();
    showNextPatch();
    updatePanel();
}

// --- Measuring

void DisplayMeasureTestPatchesView::begin() {
    _model->start();
    _measuringTime = 0;
    // Without a controller the luminance is left alone, even if the model asks for it. With one,
    // no patch is shown yet; continueAfterLuminance() starts the measuring.
    _phase = _controller && _model->needsLuminance() ? Phase::Luminance : Phase::Measuring;
    if (_phase == Phase::Measuring)
        showNextPatch();
}

void DisplayMeasureTestPatchesView::showNextPatch() {
    YKCT::Patch patch;
    // False has three meanings, told apart below: the run failed, it only served the uniformity
    // correction, or its readings are ready for a profile. Failure is asked about first, because
    // takePrimaries() already stores something.
    if (_model->next(patch)) {
        // Set anew for each patch, since the total may change when the second list is made.
        _progress->setRange(0, _model->count());
        _progress->setValue(_model->measured());
        _patchTime.start();
        askReading(screenColor(patch));
    } else if (_model->hasFailed()) {
        showFailure();
        stop();
    } else if (_model->takePrimaries()) {
        leave();
    } else {
        build();
    }
}

bool DisplayMeasureTestPatchesView::readingTaken(const YKCT::MeasuredColorValue& value) {
    const YKCT::XYZColorValue* const xyz = Readings::xyz(value);
    if (!xyz)
        return false;
    if (_phase == Phase::Measuring) {
        const double longest = Utilities::getInstance()->getDisplayEstimationTime(2); // the rest was a pause
        // If two patches usually take 4000 ms, one that waited a minute adds only 4000 to the
        // pace.
        _measuringTime += std::min(double(_patchTime.elapsed()), longest);
        _model->take(value);
        showNextPatch();
    } else if (currentColor() == Qt::white) {
        // The check reads white, then black, and the colour on the screen tells which one has
        // come. White is kept because setResults() judges both together.
        _white.setValue(xyz->X(), xyz->Y(), xyz->Z());
        askReading(Qt::black);
    } else if (_model->setResults(_white, *xyz)) {
        leave();
    } else {
        complain();
    }
    return true;
}

void DisplayMeasureTestPatchesView::complain() {
    const QString text = tr("The display doesn't show what its new profile says. The instrument may have slipped, or "
                            "something has changed the display or its video card.") +
                         "\n\n" +
                         tr("Please put the instrument in its place and click Retry. If that doesn't help, the display "
                            "must be measured again.");
    // A retry reads white and black again through the same curves, without a new build.
    if (showBox(QMessageBox::Warning, text, QMessageBox::Retry | QMessageBox::Cancel) == QMessageBox::Retry)
        return askReading(Qt::white);
    _model->dropRun();
    // The base class is called directly, because this class's own stop() would go forward in the
    // checking phase, although the run has just been dropped.
    DisplayStepView::stop();
}

// --- The profile

void DisplayMeasureTestPatchesView::build() {
    _phase = Phase::Building;
    // An empty range makes the bar show that it is busy, as the build reports no progress.
    // onProfileFinished() ends that with a range of 0 to 1.
    _progress->setRange(0, 0);
    displayColor(QColor(80, 80, 80));
    updatePanel();
    _model->createProfile();
}

void DisplayMeasureTestPatchesView::onProfileFinished(bool result) {
    _progress->setRange(0, 1);
    if (result) {
        // Changed before white is asked for, because readingTaken() would otherwise not know the
        // reading as part of the check.
        _phase = Phase::Checking;
        askReading(Qt::white);
        return updatePanel();
    }
    showFailure();
    // Readings that the engine refuses finish no step. After other failures the profile page may try again with them.
    if (_model->lastError().isEmpty())
        leave();
    else
        stop();
}

void DisplayMeasureTestPatchesView::showFailure() {
    showBox(QMessageBox::Critical,
            (tr("The display profile could not be built.") + "\n\n" + _model->lastError()).trimmed());
}

void DisplayMeasureTestPatchesView::leave() {
    emit sgChangePage(PageAction_Forward);
}

// Once there is a profile its curves are on the display, which can't be measured anew without starting over. Unless the
// last readings come, nobody knows what they make of it.
void DisplayMeasureTestPatchesView::stop() {
    if (_phase == Phase::Checking)
        return leave();
    _model->cancelProfile();
    DisplayStepView::stop();
}

void DisplayMeasureTestPatchesView::onPreviousPageClicked() {
    // Going back during the check also leads forward, since the new curves are already in use.
    if (_phase == Phase::Checking)
        leave();
    else
        DisplayStepView::onPreviousPageClicked();
}

#include "moc_DisplayMeasureTestPatchesView.cpp"
