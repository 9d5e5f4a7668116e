#pragma once

#include "Object.h"

#include <optional>

namespace CorvaneDevice {

// One model of instrument that a bundle serves, as its property list says. A value of the wrong type counts as absent.
struct DeviceEntry {
    std::optional<int> vendorId, productId;
    std::string deviceClass; // for a process of this width
    std::string deviceName;
    std::string displayName;
    std::string familyLockName; // plug-ins of one family open their instruments one after the other
    bool handlesDisconnection = false;

    // Nothing for a bundle that has no such list.
    static std::optional<std::vector<DeviceEntry>> allOf(YKLibraryRef bundle);
    Object<YKDictionaryRef> matchingCriteria() const;
};

} // namespace CorvaneDevice
