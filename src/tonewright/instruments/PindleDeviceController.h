#pragma once

#include "instruments/HandHeldDeviceController.h"

namespace CorvaneDevice {

// The compact spectrophotometer. Its dial decides which modes it offers.
class PindleDeviceController : public HandHeldDeviceController {
public:
    PindleDeviceController();

protected:
    void reportBeginMeasure(bool startedByInstrumentButton) override;
    void deviceCustomCommandCompleted(const Command& command, int errorCode) override;
    void deviceModeDidChange(const std::string& mode) override;
    void deviceModesDidChange(const std::vector<std::string>& modes) override;
};

} // namespace CorvaneDevice
