/*
 * Adds to the hand-held workflow what this spectrophotometer can do beyond it: feature queries,
 * chart recognition, low resolution and, in the derived class, the second generation's lights,
 * scanning direction and precision calibration. Most of it reads or writes attributes of the
 * instrument, which hold the state, so little is kept here. The steps come from the base class,
 * with a stricter rule for leaving calibration. When the second generation comes online, control
 * of its indicator light is requested first, because setLedStatus() does nothing until the
 * instrument confirms it.
 */
#include "instruments/SondorDeviceController.h"

#include "binding/DeviceControllerConstants.h"
#include "foundation/MessageBox.h"

#include <QApplication>

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

SondorDeviceController::SondorDeviceController()
    : HandHeldDeviceController(DeviceSondor, DeviceModeSingleReflectance) {}

// --- What it is and can do

int SondorDeviceController::getIlluminationMode() const {
    return spectrophotometerIllumination();
}

// False also means that no instrument is there, so callers that want the first generation must
// check device() as well.
bool SondorDeviceController::isSondorGen2() const {
    const Device* instrument = device();
    return instrument && isSondorGen2(*instrument);
}

bool SondorDeviceController::isSondorGen2(const Device& device) const {
    return isSecondGeneration(device);
}

bool SondorDeviceController::hasUVCutFilter() const {
    return featureByKey(DeviceAttributesSondorHasUVcutFilter);
}

bool SondorDeviceController::hasZebraRulerSensor() const {
    return featureByKey(DeviceAttributesSondorHasZebraRulerSensor);
}

bool SondorDeviceController::hasIndicatorLed() const {
    return featureByKey(DeviceAttributesSondorHasIndicatorLed);
}

bool SondorDeviceController::hasAmbientLight() const {
    return featureByKey(DeviceAttributesSondorHasAmbientLight);
}

bool SondorDeviceController::hasLowResolution() const {
    return featureByKey(DeviceAttributesSondorHasLowResolution);
}

bool SondorDeviceController::hasUVLed() const {
    return featureByKey(DeviceAttributesSondorHasUVLed);
}

bool SondorDeviceController::hasWavelengthLed() const {
    return featureByKey(DeviceAttributesSondorHasWavelengthLed);
}

bool SondorDeviceController::supportDualScan() const {
    return hasUVLed();
}

// --- Reading charts

void SondorDeviceController::setRecognitionToBasic() {
    setRecognitionMode(DeviceSondorRecognitionBasic);
}

// Instruments of the first generation that can't be told for each chart read all of them that way.
void SondorDeviceController::enableLowTestChartResolution() {
    // device() is tested separately because without an instrument both negated queries could hold.
    if (device() && !isSondorGen2() && !hasLowResolution())
        sendAttributeDirectly(DeviceAttributesLowResolutionScan, DeviceTrue);
}

bool SondorDeviceController::isLowResolutionChartEnable() const {
    return stringAttribute(DeviceAttributesLowResolutionScan) == DeviceTrue;
}

void SondorDeviceController::setLowResolutionChart(bool on) {
    if (isOnline())
        sendAttributeDirectly(DeviceAttributesLowResolutionScan, on ? DeviceTrue : DeviceFalse);
}

// --- Steps

bool SondorDeviceController::isSpotMode(const std::string& mode) const {
    // With this, the dual spot mode leads to Step_MeasureSpots; the base class alone would take it
    // for a row mode.
    return mode == DeviceModeSingleDual || HandHeldDeviceController::isSpotMode(mode);
}

int SondorDeviceController::nextStep() const {
    // The base class would go on to measuring from here unconditionally. This holds the workflow
    // at calibration until the status is 1, for instance after a calibration that failed.
    if (currentStep() == Step_CalibrationNeeded && needsCalibration())
        return Step_CalibrationNeeded;
    return HandHeldDeviceController::nextStep();
}

void SondorDeviceController::prepareInstrument() {
    // The button calibration of all hand-held instruments is set up first, then the resolution
    // that only some of this kind need.
    HandHeldDeviceController::prepareInstrument();
    enableLowTestChartResolution();
}

void SondorDeviceController::reportBeginMeasure(bool startedByInstrumentButton) {
    tell(&SondorDeviceControllerListener::deviceControllerDidBeginMeasure, startedByInstrumentButton);
}

void SondorDeviceController::deviceCustomCommandCompleted(const Command& command, int errorCode) {
    // Here the failure of a custom command is reported through fail(), whichever command it was.
    // Of the successful ones only the cleared calibration moves the workflow on; the others pass
    // silently.
    if (errorCode)
        fail(errorCode);
    else if (command.name() == Command::CommandNamedClearCalibration)
        runNextStep();
}

// --- Second generation

void SondorGen2DeviceController::sendAttributeWhenOnline(const std::string& key, const std::string& value) const {
    // Offline the value is dropped, not kept for later, and the caller isn't told. It has to be
    // set again once the instrument is back.
    if (isOnline())
        sendAttributeDirectly(key, value);
}

std::string SondorGen2DeviceController::attributeWhenOnline(const std::string& key) const {
    return isOnline() ? stringAttribute(key) : std::string();
}

void SondorGen2DeviceController::clearCalibration(bool clear) {
    // The base class sets the step and sends its own clear command first; the reset is sent in
    // addition. When the calibration is kept, nothing is reset.
    SondorDeviceController::clearCalibration(clear);
    if (clear)
        sendAttributeWhenOnline("Reset", "All");
}

void SondorGen2DeviceController::setRecognitionToPosition() {
    setRecognitionMode(DeviceSondorRecognitionPosition);
}

void SondorGen2DeviceController::setRecognitionColumnNumbers(int columns) {
    const Device* instrument = device();
    // Sent only when it changes something: with 20 patches already set, asking for 20 sends
    // nothing and asking for 21 does.
    if (instrument && instrument->intAttributeForKey(DeviceSondorPatchesPerLine) != columns)
        sendAttributeWhenOnline(DeviceSondorPatchesPerLine, std::to_string(columns));
}

std::string SondorGen2DeviceController::getLastScanDirection() const {
    return isOnline() && device() ? stringAttribute(DeviceAttributesSondorLastScanningDirection)
                                  : DeviceAttributesSondorLastScanningDirectionUnknown;
}

eScanningDirection SondorGen2DeviceController::scanningDirection() const {
    const std::string direction = attributeWhenOnline(DeviceSondorAttributeScanningDirection);
    if (direction == DeviceSondorScanningDirectionForward)
        return ScanningDirection_Forward;
    // Whatever is neither forward nor backward counts as undetermined, so callers need not check
    // for a missing instrument first.
    return direction == DeviceSondorScanningDirectionBackward ? ScanningDirection_Backward
                                                              : ScanningDirection_Undetermined;
}

void SondorGen2DeviceController::setOBCScanningDirection(eScanningDirection direction) {
    // The direction goes out as the number of its enum value, so renumbering eScanningDirection
    // would change what the instrument receives.
    sendAttributeWhenOnline(DeviceSondorAttributeScanningDirection, std::to_string(direction));
}

bool SondorGen2DeviceController::isAcceleratedMeasurementModeEnabled() const {
    // Accelerated is the opposite of adaptive: every value but DeviceTrue counts as accelerated
    // while an instrument is online. The setter below inverts in the same way, so on sends
    // DeviceFalse.
    return isOnline() && device() && stringAttribute(DeviceSondorAdaptiveMeasurement) != DeviceTrue;
}

void SondorGen2DeviceController::setAcceleratedMeasurementMode(bool on) {
    sendAttributeWhenOnline(DeviceSondorAdaptiveMeasurement, on ? DeviceFalse : DeviceTrue);
}

void SondorGen2DeviceController::letAppControlLed() {
    // Control is requested only when the instrument says that it doesn't give it yet. An
    // instrument that already reports DeviceTrue gets no further command.
    if (isSondorGen2() && attributeWhenOnline(IndicatorLedUnderAppControl) == DeviceFalse)
        sendAttributeDirectly(IndicatorLedUnderAppControl, DeviceTrue);
}

void SondorGen2DeviceController::setLedStatus(eLedStatus status) {
    static const std::map<eLedStatus, std::string> lights{
        {LedStatus_Failed, DeviceAttributesSondorIndicatorLedFailed},
        {LedStatus_WrongRow, DeviceAttributesSondorIndicatorLedWrongRow},
        {LedStatus_WaitForLeftScan, DeviceAttributesSondorIndicatorLedWait4LeftScan},
        {LedStatus_WaitForRightScan, DeviceAttributesSondorIndicatorLedWait4RightScan},
        {LedStatus_WaitForScan, DeviceAttributesSondorIndicatorLedWait4Scan},
        {LedStatus_Off, DeviceAttributesSondorIndicatorLedOff},
    };
    // Without control of the light the status is dropped, and it is not shown later when control
    // is gained.
    if (!isSondorGen2() || attributeWhenOnline(IndicatorLedUnderAppControl) != DeviceTrue)
        return;
    const auto light = lights.find(status);
    // A status that has no entry in the table shows the light for success. A new kind of failure
    // therefore needs its own entry, or it would look like a good scan.
    sendAttributeDirectly(DeviceAttributesSondorIndicatorLed,
                          light == lights.end() ? DeviceAttributesSondorIndicatorLedSucceeded : light->second);
}

void SondorGen2DeviceController::simulateLampRestore() {
    sendAttributeWhenOnline("SimulateLampRestore", "yes");
}

void SondorGen2DeviceController::enablePrecisionCalibration() {
    sendAttributeWhenOnline(DeviceAttributesSondorNeedsPrecisionCalibration, "yes");
}

void SondorGen2DeviceController::deviceBecameOnline(IDeviceControllerListener* newcomer) {
    // A listener that joins later changes nothing about the light. Otherwise control is requested
    // before the base class announces the step, since listeners may set the light in response.
    if (!newcomer)
        letAppControlLed();
    SondorDeviceController::deviceBecameOnline(newcomer);
}

void SondorGen2DeviceController::deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                                               int errorCode) {
    // Only rows in dual scanning mode depend on the direction. It is put back before the base
    // class reports the failure, so a listener that reacts to the failure finds the request
    // already made.
    if ((errorCode || measurements.empty()) && mode() == DeviceModeScanningDual)
        setOBCScanningDirection(ScanningDirection_Forward); // the row starts over
    SondorDeviceController::deviceMeasureCommandCompleted(command, measurements, errorCode);
}

// The instrument has repaired its lamp's light and tells so without being asked.
bool SondorGen2DeviceController::processReceiveCommandResponse(const CommandResponse& response) {
    if (response.errorCode() || response.command().name() != "LampRestore")
        return false;
    const auto tr = [](const char* text) { return QCoreApplication::translate("SondorGen2DeviceController", text); };
    // The user is told only while some listener is there to care. The response counts as handled
    // either way, so true is returned without the message too.
    if (hasListeners())
        MessageBox::information(QApplication::activeWindow(), tr("Precision Calibration"),
                                tr("A precision calibration is necessary.\n This process can take several minutes."));
    return true;
}

void SondorGen2DeviceController::deviceAttributesDidChange(const Attributes& changed) {
    // The sender goes along with the changes, so that a listener can query this controller for the
    // new values.
    forEachListener<SondorDeviceControllerListener>(
        [&](auto& listener) { listener.deviceControllerDidChangeAttributes(this, changed); });
}

} // namespace CorvaneDevice
