/*
 * Runs one adjustment of the monitor and turns the controller's signals into those the page
 * listens to. A start opens the monitor, prepares the calibration, connects the signals and then
 * lets the controller go. Success and failure come back through finish, trouble with the
 * instrument through onMeasurementError. Both pass through endRun, which undoes what the start has
 * set up and does so once for a run.
 */
#include "display/control/DisplayDDCPageModel.h"

#include "colour/ProfilesDirectory.h"
#include "colour/RgbColorValue.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/ShownWhite.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"

void DisplayDDCPageModel::startDDCCalibration(const std::string& instrument) {
    // finish can cope with a missing controller: no run is marked as going on, so endRun returns
    // at once, and the rest asks for success first.
    if (!_controller) {
        Logger::display().fail(QStringLiteral("Display DDC Controller is not initialized"));
        return finish(CalibrationResult_NotInitialized);
    }
    if (Customization::eConnectStatus status{}; !_controller->openSelectedDisplay(status))
        return finish(CalibrationResult_NotOpened);
    if (!_controller->initializeCalibration()) {
        Logger::display().fail(QStringLiteral("DDC initialization failed."));
        return finish(CalibrationResult_NotInitialized);
    }
    _controller->setInstrumentName(instrument);
    // Must come before startCalibration, or signals sent from within that call would be lost.
    registerDisplayControllers();
    CalibratedMonitors::beginChange(_options._displayHardwareId,
                                    ProfilesDirectory::getInstance()->getCurrentProfilePath(_options._displayId),
                                    _options.getCalibrationPreset());
    _controller->startCalibration();
}

void DisplayDDCPageModel::acceptResult() {
    // finish has just set the first of these to false for the failed run, so this has to be called
    // after it.
    _options._ddcCalibrationDone = _options._useLinearVideoLuts = true;
}

void DisplayDDCPageModel::registerDisplayControllers() {
    using Controller = BaseDisplayController;
    const auto onFinishDDC = [this](bool failed, int code) {
        finish(failed ? CalibrationResult_Failed : CalibrationResult_Succeeded, code);
    };
    connect(_controller, qOverload<bool, int>(&Controller::sgFinished), this, onFinishDDC);
    // The signal exists in two forms. The one without a code is passed on with 0.
    connect(_controller, qOverload<bool>(&Controller::sgFinished), this, [=](bool failed) { onFinishDDC(failed, 0); });
    connect(_controller, &Controller::sgDeviceOffScreen, this, [this] {
        onMeasurementError(tr("The instrument doesn't lie on the display. Please put it in its place."));
    });
    connect(_controller, &Controller::sgMeasurementError, this, [this](int code) {
        Logger::display().fail(
            QStringLiteral("The device encountered an error while taking measurements. Error code: %1").arg(code));
        onMeasurementError(tr("The device encountered an error while taking measurements. Please try again."));
    });
    connect(_controller, &Controller::sgDisplayPatchForDDC, this,
            [this](int red, int green, int blue) { emit sgDisplayColor(QColor(red, green, blue)); });
    connect(_controller, &Controller::sgDisplayColor, this,
            [this](const YKCT::RgbColorValue& color) { emit sgDisplayColor(color.screenColor()); });
    connect(_controller, &Controller::sgDisturbed, this, &DisplayDDCPageModel::sgDisturbed);
    _isRunning = true;
    _controller->attachInstrument();
}

void DisplayDDCPageModel::endRun(bool failed) {
    // Whatever arrives after the first end finds the flag cleared and does nothing here.
    if (!std::exchange(_isRunning, false))
        return;
    if (failed && _controller->isAsBefore())
        CalibratedMonitors::undoChange(_options._displayHardwareId);
    // Without this the next run would connect a second time, and each signal would be handled
    // twice.
    _controller->disconnect(this);
    _controller->detachInstrument();
}

void DisplayDDCPageModel::finish(eCalibrationResult result, int code) {
    const bool isSet = result == CalibrationResult_Succeeded;
    // Before the signal, so that a receiver finds the run ended and may start another.
    endRun(!isSet);
    _options._ddcCalibrationDone = isSet;
    // The white last measured is settled just for a monitor whose recorded calibration doesn't
    // count as one.
    if (isSet && _controller->lastWhite() && !CalibratedMonitors::isCalibration(_options._monitorCalibration))
        ShownWhite::settle(_options, *_controller->lastWhite());
    emit sgCalibrationDone(result, code);
}

void DisplayDDCPageModel::onMeasurementError(const QString& text) {
    endRun(true);
    emit sgDDCError(text);
}

#include "moc_DisplayDDCPageModel.cpp"
