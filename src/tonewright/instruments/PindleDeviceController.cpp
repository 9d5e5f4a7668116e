#include "instruments/PindleDeviceController.h"

#include "binding/DeviceControllerConstants.h"

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

PindleDeviceController::PindleDeviceController()
    : HandHeldDeviceController(DevicePindle, DeviceModeScanningReflectance) {}

void PindleDeviceController::reportBeginMeasure(bool startedByInstrumentButton) {
    tell(&PindleDeviceControllerListener::deviceControllerDidBeginMeasure, startedByInstrumentButton);
}

// Errors of other commands than the measuring ones don't stop the workflow.
void PindleDeviceController::deviceCustomCommandCompleted(const Command& command, int errorCode) {
    if (!errorCode && command.name() == Command::CommandNamedClearCalibration)
        runNextStep();
}

void PindleDeviceController::deviceModeDidChange(const std::string& mode) {
    tell(&IDeviceControllerListener::deviceControllerDidChangeMode, mode);
}

// On its white tile the instrument offers no mode at all.
void PindleDeviceController::deviceModesDidChange(const std::vector<std::string>& modes) {
    if (modes.empty())
        setCurrentStep(Step_CalibrationNeeded, true);
}

} // namespace CorvaneDevice
