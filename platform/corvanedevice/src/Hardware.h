#pragma once

#include "Values.h"

// One device on the bus, as it was when it was seen.
struct __YKHardwareDevice final : corvane::Object {
    __YKHardwareDevice()
        : Object(corvane::Type::HardwareDevice) {}
    bool isSameAs(const __YKHardwareDevice& other) const;

    corvane::Ref<const __YKString> path;
    corvane::Ref<const __YKString> name; // what it calls itself: a text to show, nothing else
    int vendorId = 0, productId = 0;
    std::string hub;
    std::string address; // a new one each time that it is plugged in
};

namespace corvane {

using HardwareDevice = __YKHardwareDevice;
using HardwareList = std::vector<Ref<const HardwareDevice>>;

HardwareList attachedHardware(); // the kernel's USB devices, then the simulated ones
const HardwareDevice* hardwareAt(const HardwareList& list, const String* path);

} // namespace corvane
