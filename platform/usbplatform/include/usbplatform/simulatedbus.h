#pragma once

#include <usbplatform/usbplatform.h>

namespace usb {

// A bus with simulated colour-matching instruments, one for each group [tk560] of a settings file. Their paths are
// "sim:tk560:1", "sim:tk560:2" and so on.
class USBPLATFORM_API SimulatedBus : public USBPlatform {
public:
    // What the person beside the instrument does; see the simulation's README. Instruments count from 0.
    virtual void operate(std::size_t instrument, const std::string& line) = 0;
};

USBPLATFORM_API std::shared_ptr<SimulatedBus> makeSimulatedBus(const std::string& settingsFile);

} // namespace usb
