/*
 * Runs the display colorimeter as a chain of commands in which the answer to one sends the next.
 * measure() only switches on the light; the light's answer starts the real measurement.
 * setCalibrationMatrixAndMeasure() puts two links before that: the matrix, then the screen mode.
 * The flags in _pending remember which link is due, and each is cleared as it is used, so that one
 * request gives one measurement. Errors and loss of the instrument clear them all. The steps
 * themselves only alternate between online and measuring spots.
 */
#include "instruments/Lucern3DeviceController.h"

#include "binding/DeviceControllerConstants.h"
#include "records/DisplaySelector.h"

#include <utility>

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

namespace {

// Both the reading and the setting of the active matrix use this key, so that
// setCalibrationMatrix() can compare the two.
const std::string MATRIX_KEY = "Calibration_InternalKey";

} // namespace

Lucern3DeviceController::Lucern3DeviceController()
    : DeviceController(DeviceLucern3) {}

// --- What it is and can do

bool Lucern3DeviceController::isLucernDevice() const {
    // deviceBecameOnline() ignores an instrument for which this is false, so no step is announced
    // for it.
    const Device* instrument = device();
    return instrument && instrument->intAttributeForKey("ProductType") == 1;
}

bool Lucern3DeviceController::isDeviceSupportAllInOne() const {
    const Device* instrument = device();
    return instrument && instrument->boolAttributeForKey(text(kYKDeviceLucern3AIOModeSupported));
}

// --- Steps

int Lucern3DeviceController::nextStep() const {
    if (!device())
        return Step_Offline;
    switch (currentStep()) {
    case Step_Online:
        return Step_MeasureSpots;
    case Step_MeasureSpots:
    case Step_Error:
        return Step_Online;
    default:
        nextStepUndefined();
    }
}

void Lucern3DeviceController::restartWorkflow() {
    if (!lastLaunchErrorCode())
        setCurrentStep(isOnline() ? Step_Online : Step_Offline, true);
}

void Lucern3DeviceController::deviceBecameOnline(IDeviceControllerListener* newcomer) {
    if (!isLucernDevice())
        return;
    // Only from offline or error does the workflow begin at Step_Online. Otherwise the current
    // step is announced again, so a listener that joins during Step_MeasureSpots hears that one.
    const bool starts = currentStep() == Step_Offline || currentStep() == Step_Error;
    announce(starts ? int(Step_Online) : currentStep(), newcomer);
}

void Lucern3DeviceController::deviceBecameOffline(IDeviceControllerListener* newcomer) {
    // Answers still awaited belong to the lost connection. A flag left set would let the first
    // light command after reconnecting start a measurement.
    _pending = {};
    DeviceController::deviceBecameOffline(newcomer);
    if (!newcomer)
        forEachListener<Lucern3DeviceControllerListener>([](auto& listener) { listener.updateDeviceStatus(); });
}

void Lucern3DeviceController::deviceModeDidChange(const std::string& mode) {
    tell(&IDeviceControllerListener::deviceControllerDidChangeMode, mode);
}

// --- Measuring

void Lucern3DeviceController::measure() {
    // Set before the light command goes out, so that its answer finds the flag.
    _pending.measureAfterLight = isOnline(); // without the instrument no light goes on
    setLEDMeasurement();
}

void Lucern3DeviceController::deviceMeasureCommandCompleted(const Command&, const Measurements& measurements,
                                                            int errorCode) {
    if (errorCode || measurements.empty())
        fail(errorCode);
    else if (currentStep() == Step_MeasureSpots)
        tell(&IDeviceControllerListener::deviceControllerDidReceiveMeasurement, measurements);
}

bool Lucern3DeviceController::processReceiveCommandResponse(const CommandResponse& response) {
    // A failed answer must not trigger the next link of the chain.
    if (response.errorCode())
        return false;
    const std::string command = response.command().name();
    if (command == Command::CommandGetCalibrations) {
        reportCalibrationMatrices(response.data());
        return true;
    }
    if (command == Command::CommandNameSetAttribute)
        return attributeWasSet();
    // The flag is read and cleared together, and only for a light command. The answer to
    // setLEDIdle(), for example, finds it false and starts nothing.
    if (command == Command::CommandSetLED && std::exchange(_pending.measureAfterLight, false)) {
        // The base version is named on purpose: this class's measure() would send the light
        // command again, and its answer would lead back here without end.
        DeviceController::measure();
        return true;
    }
    return false;
}

void Lucern3DeviceController::deviceCustomCommandCompleted(const Command&, int errorCode) {
    if (!errorCode)
        return;
    _pending = {}; // or a later command would start a measurement that nobody asked for
    fail(errorCode);
}

// --- Factory calibrations

std::string Lucern3DeviceController::currentCalibrationMatrix() const {
    return isOnline() ? stringAttribute(MATRIX_KEY) : std::string();
}

bool Lucern3DeviceController::setCalibrationMatrix(const std::string& key) {
    // A matrix that is already active is not sent again. No answer comes then, so
    // setCalibrationMatrixAndMeasure() starts no measurement either and returns false.
    if (!isOnline() || !device() || key == currentCalibrationMatrix())
        return false;
    // A plain change of matrix cancels the screen mode that an earlier call may still be waiting
    // to send. This is also why setCalibrationMatrixAndMeasure() raises the flag after this call
    // and not before.
    _pending.screenModeAfterMatrix = false;
    sendCommand(Command::setAttribute(MATRIX_KEY, key));
    return true;
}

bool Lucern3DeviceController::setCalibrationMatrixAndMeasure(const std::string& key) {
    const bool sent = setCalibrationMatrix(key);
    if (sent)
        _pending.screenModeAfterMatrix = true;
    return sent;
}

// After the matrix comes the screen mode, after the screen mode the measurement.
bool Lucern3DeviceController::attributeWasSet() {
    if (!isOnline() || !device())
        return false;
    // Matrix and screen mode are both set by the same kind of command, so the flags tell their
    // answers apart. The first answer takes this branch and raises the second flag; the next
    // answer takes the branch below and measures.
    if (std::exchange(_pending.screenModeAfterMatrix, false)) {
        setScreenMeasureMode(
            DisplaySelector::getInstance()->getSelectedCalibrationMatrixForCurrentDisplay().toStdString());
        _pending.measureAfterScreenMode = true;
        return true;
    }
    if (std::exchange(_pending.measureAfterScreenMode, false)) {
        measure();
        return true;
    }
    return false;
}

void Lucern3DeviceController::setScreenMeasureMode(const std::string& matrixKey) {
    static const std::map<std::string, std::string> modes{
        {"Generic Type 2", ScreenMeasureModeCRT}, {"Generic Type 17", ScreenMeasureModeBurst}, // plasma
    };
    if (!isOnline())
        return;
    const auto found = modes.find(matrixKey);
    // Matrices that are not in the table are treated as LCD. "Generic Type 17" gives the burst
    // mode, but an instrument that supports the all-in-one mode gets "AIO" whatever the matrix.
    const std::string& mode = found == modes.end() ? ScreenMeasureModeLCD : found->second;
    sendCommand(Command::setAttribute(AttributeScreenMeasureMode, isDeviceSupportAllInOne() ? "AIO" : mode));
}

void Lucern3DeviceController::queryCalibrationMatrices() {
    if (isOnline())
        sendCommand(Command(Command::CommandGetCalibrations));
}

void Lucern3DeviceController::reportCalibrationMatrices(const Data& data) {
    std::vector<std::string> keys;
    for (const std::map<std::string, std::string>& matrix : data.arrayFromData()) {
        const auto type = matrix.find("Type"), key = matrix.find("InternalKey");
        // Entries without a type or a key are left out, as are negative types: "-1" is skipped,
        // "0" and "3" are kept. Text that isn't a number becomes 0 in atoi and is kept too. The
        // listeners are told even when no key remains.
        if (type != matrix.end() && key != matrix.end() && std::atoi(type->second.c_str()) >= 0)
            keys.push_back(key->second);
    }
    tell(&Lucern3DeviceControllerListener::deviceCalibrationMatrices, keys);
}

// --- Its light

void Lucern3DeviceController::setLED(const std::string& config, const std::string& offTime, const std::string& onTime,
                                     const std::string& repetition) {
    if (!isOnline())
        return;
    Command command(Command::CommandSetLED);
    command.setArgumentForKey(config, "LEDConfig");
    command.setArgumentForKey(offTime, "LEDOffTime");
    command.setArgumentForKey(onTime, "LEDOnTime");
    command.setArgumentForKey(repetition, "LEDRepetition");
    sendCommand(command);
}

void Lucern3DeviceController::setLEDOff() {
    setLED(LED_CONFIG_OFF, "0", "0", "0");
}

void Lucern3DeviceController::setLEDIdle() {
    setLED(LED_CONFIG_PULSE, "7.5", "1.4", LED_REPETITION_FOREVER);
}

void Lucern3DeviceController::setLEDWrongPosition() {
    setLED(LED_CONFIG_FLASH, "0.1", "0.1", LED_REPETITION_FOREVER);
}

void Lucern3DeviceController::setLEDMeasurement() {
    // One flash of 0.08 seconds. Called directly it is only a light; a measurement follows only
    // when measure() has set its flag.
    setLED(LED_CONFIG_FLASH, "0", "0.08", "1");
}

void Lucern3DeviceController::setLEDMeasurementDone() {
    // Two flashes, one second on and one second off.
    setLED(LED_CONFIG_FLASH, "1", "1", "2");
}

} // namespace CorvaneDevice
