#include "DeviceCenter.h"

namespace CorvaneDevice {
namespace {

Object<YKStringRef> nameOrNone(const std::string& name) {
    return name.empty() ? Object<YKStringRef>() : String(name);
}

void tellDevice(void* context, YKDeviceRef reference, std::uint32_t notice) {
    auto& observer = *static_cast<IDeviceObserver*>(context);
    const Device device{Object<YKDeviceRef>(reference)};
    if (notice == YKDeviceAppeared)
        observer.deviceDidAppear(device);
    else if (notice == YKDeviceGone)
        observer.deviceDidDisappear(device);
    else if (notice == YKDeviceChanged)
        observer.deviceDidChange(device);
}

void tellCommand(void* context, YKDeviceCommandRef command) {
    static_cast<ICommandObserver*>(context)->didReceiveCommand(Command(command));
}

} // namespace

DeviceCenter& DeviceCenter::sharedDeviceCenter() {
    static DeviceCenter center;
    return center;
}

std::optional<Device> DeviceCenter::deviceByName(const std::string& name) const {
    const Object device(YKDeviceCenterGetDeviceByName(_center, String(name)));
    return device ? std::optional(Device(device)) : std::nullopt;
}

void DeviceCenter::registerDeviceObserver(IDeviceObserver* observer, const std::string& deviceName) {
    YKDeviceCenterRegisterDeviceObserver(_center, observer, nameOrNone(deviceName).get(), tellDevice);
}

void DeviceCenter::unregisterDeviceObserver(IDeviceObserver* observer, const std::string& deviceName) {
    YKDeviceCenterUnregisterDeviceObserver(_center, observer, nameOrNone(deviceName).get());
}

void DeviceCenter::registerCommandObserver(ICommandObserver* observer, const std::string& deviceName) {
    YKDeviceCenterRegisterCommandObserver(_center, observer, nameOrNone(deviceName).get(), tellCommand, true);
}

void DeviceCenter::unregisterCommandObserver(ICommandObserver* observer, const std::string& deviceName) {
    YKDeviceCenterUnregisterCommandObserver(_center, observer, nameOrNone(deviceName).get());
}

} // namespace CorvaneDevice
