#include "DeviceEntry.h"

namespace CorvaneDevice {
namespace {

constexpr bool runningAs64Bit = sizeof(void*) == 8;

DeviceEntry read(YKDictionaryRef dictionary) {
    const auto value = [&](const char* key) { return YKDictionaryGetValue(dictionary, String(key)); };
    const auto number = [&](const char* key) {
        const YKNumberRef found = asNumber(value(key));
        return found ? std::optional(int(YKNumberGetIntValue(found))) : std::nullopt;
    };
    DeviceEntry entry;
    entry.vendorId = number("YKDevicePluginVendorID");
    entry.productId = number("YKDevicePluginProductID");
    entry.deviceClass = textOf(value(runningAs64Bit ? "YKDevicePluginDeviceClassx64" : "YKDevicePluginDeviceClassx86"));
    entry.deviceName = textOf(value("YKPluginDeviceName"));
    entry.displayName = textOf(value("YKPluginDeviceDisplayName"));
    const YKStringRef family = asString(value("YKDevicePluginSharedFamilyLockName"));
    entry.familyLockName = family ? textOf(family) : entry.deviceName;
    entry.handlesDisconnection = number("YKDevicePluginHandlesDisconnection") == 1;
    return entry;
}

} // namespace

std::optional<std::vector<DeviceEntry>> DeviceEntry::allOf(YKLibraryRef bundle) {
    const auto property = adopt(YKLibraryCopyPropertyForKey(bundle, String("YKDevicePluginInfo")));
    const YKArrayRef list = asArray(property.get());
    if (!list)
        return {};
    std::vector<DeviceEntry> entries;
    for (YKIndex i = 0; i < YKArrayGetCount(list); ++i)
        if (const YKDictionaryRef dictionary = asDictionary(YKArrayGetValueAtIndex(list, i)))
            entries.push_back(read(dictionary));
    return entries;
}

Object<YKDictionaryRef> DeviceEntry::matchingCriteria() const {
    const auto criteria = adopt(YKDictionaryCreate());
    YKDictionarySetValue(criteria.get(), kYKHardwareDeviceClass, String(deviceClass).get());
    if (vendorId)
        YKDictionarySetValue(criteria.get(), kYKHardwareVendorID, YKNumberWithInteger(*vendorId));
    if (productId)
        YKDictionarySetValue(criteria.get(), kYKHardwareProductID, YKNumberWithInteger(*productId));
    return criteria;
}

} // namespace CorvaneDevice
