#include "DevicePluginHandler.h"

#include "framework/GlobalLock.h"

using namespace CorvaneDevice;

namespace {

// The scanning table's own plug-in serves the hand-held instrument that sits in it.
bool isDockedInTable(YKHardwareDeviceRef hardware) {
    constexpr int handHeld = 0x2000, table = 0x2004;
    return YKHardwareDeviceGetVendorID(hardware) == FORMER_VENDOR &&
           YKHardwareDeviceGetProductID(hardware) == handHeld &&
           YKHardwareDeviceHasSibling(hardware, FORMER_VENDOR, table);
}

} // namespace

DevicePluginHandler::DevicePluginHandler(IDevicePluginHandler& owner, YKLibraryRef bundle, const DeviceEntry& entry)
    : _owner(owner)
    , _bundlePath(textOf(YKLibraryGetPath(bundle)))
    , _entry(entry) {}

DevicePluginInstance* DevicePluginHandler::getInstanceForPath(const std::string& path) const {
    const auto found = std::ranges::find_if(
        _instances, [&](const auto& instance) { return equalIgnoringCase(instance->path(), path); });
    return found == _instances.end() ? nullptr : found->get();
}

bool DevicePluginHandler::canHandleHardware(YKHardwareDeviceRef hardware) const {
    const int vendor = _entry.vendorId.value_or(0), product = _entry.productId.value_or(0);
    return YKHardwareDeviceGetVendorID(hardware) == vendor && YKHardwareDeviceGetProductID(hardware) == product &&
           (vendor > 0 || product > 0 || textOf(YKHardwareDeviceGetDeviceClass(hardware)) == _entry.deviceClass);
}

bool DevicePluginHandler::handleHardwareAttached(YKHardwareDeviceRef hardware) {
    const std::string path = textOf(YKHardwareDeviceGetPath(hardware));
    if (const DevicePluginInstance* instance = getInstanceForPath(path)) {
        YKLogInfo("[DevicePluginHandler] - Found a plugin instance {%s} that is already handling this device {%s}\n",
                  instance->name().c_str(), path.c_str());
        return true;
    }
    if (isDockedInTable(hardware)) {
        YKLogInfo("[DevicePluginHandler] - Cannot use this device since it is connnected to the Gantrel\n");
        return false;
    }
    if (path.empty())
        return false;
    DevicePluginInstance& instance = *_instances.emplace_back(std::make_unique<DevicePluginInstance>(*this, hardware));
    instance.sendStatusIfProxy();
    instance.showConnectNotification();
    return true;
}

void DevicePluginHandler::handleHardwareDetached(YKHardwareDeviceRef hardware) {
    DevicePluginInstance* instance = getInstanceForPath(textOf(YKHardwareDeviceGetPath(hardware)));
    if (!instance)
        return;
    if (_entry.handlesDisconnection && instance->isServed())
        return YKLogInfo("DevicePluginHandler::handleHardwareDetached - this plugin handles its own disconections\n");
    instanceWasSomehowRemovedSoDeleteIt(*instance);
}

void DevicePluginHandler::hostWasLost(DevicePluginInstance& instance) {
    const std::string path = instance.path();
    instanceWasSomehowRemovedSoDeleteIt(instance);
    _owner.devicePluginHandlerLostInstance(path);
}

// A host that was killed while it opened its instrument has left the files of its locks. Giving them back clears those.
void DevicePluginHandler::hostEnded(const std::string& path, pid_t host) {
    for (const std::string& key : {path, _entry.familyLockName})
        const yk::GlobalLock lock(key, yk::GlobalLock::Patience::None);
    if (DevicePluginInstance* instance = getInstanceForPath(path))
        instance->hostEnded(host);
}

void DevicePluginHandler::instanceWasSomehowRemovedSoDeleteIt(DevicePluginInstance& instance) {
    instance.forceShutDownOfPluginInstance();
    instance.showDisconnectNotification();
    std::erase_if(_instances, [&](const auto& known) { return known.get() == &instance; });
}

void DevicePluginHandler::killAllHardwareNow() {
    for (const auto& instance : std::exchange(_instances, {}))
        instance->forceShutDownOfPluginInstance();
}
