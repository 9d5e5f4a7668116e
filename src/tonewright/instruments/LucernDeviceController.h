#pragma once

#include "instruments/DeviceController.h"

namespace CorvaneDevice {

// The older display colorimeter. No edition drives it: what its pages are to hear when it comes, a derived class says.
class LucernDeviceController : public DeviceController {
public:
    LucernDeviceController();

protected:
    int nextStep() const override { return Step_Offline; }
    void deviceBecameOffline(IDeviceControllerListener*) override {}
    void deviceMeasureCommandCompleted(const Command&, const Measurements&, int) override {}
};

} // namespace CorvaneDevice
