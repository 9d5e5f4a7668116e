#include "binding/DeviceCenter.h"

namespace CorvaneDevice {
namespace {

// Nothing that an observer throws may reach the framework. Exceptions of the binding have been logged.
template<class Call>
void guarded(Call call) {
    try {
        call();
    } catch (const std::exception&) {
    }
}

void tellDeviceObserver(void* observer, YKDeviceRef device, std::uint32_t changeKind) {
    guarded([&] { static_cast<IDeviceObserver*>(observer)->didReceiveDeviceChange(Device(device), changeKind); });
}

void tellResponseObserver(void* observer, YKDeviceCommandResponseRef response) {
    guarded([&] {
        static_cast<ICommandResponseObserver*>(observer)->didReceiveCommandResponse(CommandResponse(response));
    });
}

YKStringRef filter(const std::string& name) {
    return name.empty() ? nullptr : constant(name);
}

template<class Observer>
Observer* required(Observer* observer) {
    if (!observer)
        throw DeviceException("NULL value");
    return observer;
}

} // namespace

DeviceCenter& DeviceCenter::sharedDeviceCenter() {
    static DeviceCenter* const center = new DeviceCenter(YKDeviceCenterGetDistributedCenter());
    return *center;
}

// Registers before anybody else: whoever is told of a device finds it here.
DeviceCenter::DeviceCenter(YKDeviceCenterRef center)
    : Type(center, false) {
    YKDeviceCenterRegisterDeviceObserver(
        center, this, nullptr, [](void* self, YKDeviceRef device, std::uint32_t changeKind) {
            guarded([&] { static_cast<DeviceCenter*>(self)->updateRegistry(device, changeKind); });
        });
}

void DeviceCenter::registerDeviceObserver(IDeviceObserver* observer, const std::string& name) {
    YKDeviceCenterRegisterDeviceObserver(center(), required(observer), filter(name), tellDeviceObserver);
}

void DeviceCenter::unregisterDeviceObserver(IDeviceObserver* observer, const std::string& name) {
    YKDeviceCenterUnregisterDeviceObserver(center(), required(observer), filter(name));
}

void DeviceCenter::registerCommandResponseObserver(ICommandResponseObserver* observer, const std::string& name,
                                                   bool inBackground) {
    YKDeviceCenterRegisterCommandResponseObserver(center(), required(observer), filter(name), tellResponseObserver,
                                                  inBackground);
}

void DeviceCenter::unregisterCommandResponseObserver(ICommandResponseObserver* observer, const std::string& name) {
    YKDeviceCenterUnregisterCommandResponseObserver(center(), required(observer), filter(name));
}

const Device* DeviceCenter::deviceByPath(const std::string& path) const {
    const auto found = _devices.find(path);
    return found == _devices.end() ? nullptr : &found->second;
}

void DeviceCenter::updateRegistry(YKDeviceRef reference, unsigned changeKind) {
    const Device device(reference);
    if (changeKind == YKDeviceGone)
        _devices.erase(device.path());
    else
        _devices.insert({device.path(), device});
}

} // namespace CorvaneDevice
