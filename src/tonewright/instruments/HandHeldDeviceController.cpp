/*
 * Leads a hand-held instrument through its workflow: each answer or status change sets the current
 * step, and nextStep() names the one that follows. Coming online starts the round.
 * clearCalibration() and setMeasurementMode() set their step before they send anything, because
 * the later answer goes on from whatever step is current then. _requestedMode is shared by the
 * mode and the calibration half: it decides which calibration counts, while the mode reported by
 * the instrument decides between spots and rows.
 */
#include "instruments/HandHeldDeviceController.h"

#include "binding/DeviceControllerConstants.h"

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

HandHeldDeviceController::HandHeldDeviceController(const std::string& name, const std::string& requestedMode)
    : DeviceController(name)
    , _requestedMode(requestedMode) {}

// --- Calibration

bool HandHeldDeviceController::measuresLight() const {
    return _requestedMode == DeviceModeSingleEmission || _requestedMode == DeviceModeSingleAmbient;
}

// Goes by the requested mode rather than the reported one, so the answer already fits a new mode
// while the instrument is still switching to it.
int HandHeldDeviceController::calibrationStatus() const {
    return measuresLight() ? isBlackCalibrated() : DeviceController::calibrationStatus();
}

// Without an instrument nothing needs calibration; with one, each status other than 1 does.
bool HandHeldDeviceController::needsCalibration() const {
    return device() && calibrationStatus() != 1;
}

void HandHeldDeviceController::clearCalibration(bool clear) {
    setCurrentStep(Step_ClearCalibration, false);
    // After the command the workflow waits: a derived class goes on in
    // deviceCustomCommandCompleted. When the calibration is kept no answer will come, so the next
    // step is run here.
    if (clear)
        sendCommand(Command(Command::CommandNamedClearCalibration));
    else
        runNextStep();
}

// From then on the instrument calibrates by itself when its button is pressed on the white tile.
void HandHeldDeviceController::enableAutoCalibratesOnButtonPress() {
    if (stringAttribute(DeviceAttributesAutoCalibratesOnButtonPress) == DeviceFalse)
        sendAttributeDirectly(DeviceAttributesAutoCalibratesOnButtonPress, DeviceTrue);
}

void HandHeldDeviceController::deviceCalibrationCommandDidBegin(const Command&) {
    tell(&IDeviceControllerListener::deviceControllerDidBeginCalibration);
}

void HandHeldDeviceController::deviceCalibrationCommandCompleted(const Command& command, int errorCode) {
    if (errorCode)
        fail(errorCode);
    tell(&IDeviceControllerListener::deviceControllerDidFinishCalibration, startedByInstrumentButton(command),
         errorCode);
}

void HandHeldDeviceController::deviceCalibrationStatusDidChange(int status) {
    // Status 0 interrupts whatever step is current, even measuring. The step changes before the
    // listeners hear of the status.
    if (status == 0)
        setCurrentStep(Step_CalibrationNeeded, true);
    tell(&IDeviceControllerListener::deviceControllerDidChangeCalibrationStatus, status);
}

// --- Mode and steps

void HandHeldDeviceController::setMeasurementMode(const std::string& mode) {
    // Stored even when offline, and before setMode(), because calibrationStatus() depends on it.
    _requestedMode = mode;
    setCurrentStep(Step_SetMode, false);
    if (isOnline())
        setMode(mode);
}

void HandHeldDeviceController::deviceSetModeCommandCompleted(const Command&, int errorCode) {
    if (reportModeWasSet(errorCode))
        runNextStep();
}

void HandHeldDeviceController::restartWorkflow() {
    if (!lastLaunchErrorCode())
        setCurrentStep(isOnline() ? Step_Online : Step_Offline, true);
}

bool HandHeldDeviceController::isSpotMode(const std::string& mode) const {
    return mode == DeviceModeSingleEmission || mode == DeviceModeSingleReflectance || mode == DeviceModeSingleAmbient;
}

int HandHeldDeviceController::measuringStep() const {
    return isSpotMode(mode()) ? Step_MeasureSpots : Step_MeasureRows;
}

int HandHeldDeviceController::nextStep() const {
    if (!device())
        return Step_Offline;
    switch (currentStep()) {
    case Step_Online:
        return Step_ClearCalibration;
    case Step_ClearCalibration:
        return Step_SetMode;
    case Step_SetMode:
        // For example, with ambient light requested and a black calibration status of 1, this goes
        // straight to Step_MeasureSpots once the instrument is in that mode.
        return needsCalibration() ? int(Step_CalibrationNeeded) : measuringStep();
    case Step_CalibrationNeeded:
        return measuringStep();
    case Step_MeasureSpots:
    case Step_MeasureRows:
    case Step_Error:
        return Step_Online;
    default:
        nextStepUndefined();
    }
}

void HandHeldDeviceController::deviceBecameOnline(IDeviceControllerListener* newcomer) {
    // A workflow under way is not started again: its present step is announced and the instrument
    // is not prepared a second time.
    if (currentStep() != Step_Offline && currentStep() != Step_Error)
        return announce(currentStep(), newcomer);
    announce(Step_Online, newcomer);
    prepareInstrument();
}

// --- Measuring

void HandHeldDeviceController::deviceMeasureCommandDidBegin(const Command& command) {
    reportBeginMeasure(startedByInstrumentButton(command));
}

void HandHeldDeviceController::deviceMeasureCommandCompleted(const Command&, const Measurements& measurements,
                                                             int errorCode) {
    // An empty result counts as a failure even with error code 0.
    if (errorCode || measurements.empty())
        return fail(errorCode);
    // Results that arrive during another step, such as Step_CalibrationNeeded, are dropped.
    if (currentStep() == Step_MeasureSpots || currentStep() == Step_MeasureRows)
        tell(&IDeviceControllerListener::deviceControllerDidReceiveMeasurement, measurements);
}

} // namespace CorvaneDevice
