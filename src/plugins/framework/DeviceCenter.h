#pragma once

#include "Device.h"

#include <optional>

namespace CorvaneDevice {

class ICommandObserver {
public:
    virtual void didReceiveCommand(const Command& command) = 0;

protected:
    ~ICommandObserver() = default;
};

class IDeviceObserver {
public:
    virtual void deviceDidAppear(const Device&) {}
    virtual void deviceDidDisappear(const Device&) {}
    virtual void deviceDidChange(const Device&) {}

protected:
    ~IDeviceObserver() = default;
};

// The process's view of all instruments. An observer without a device name hears of them all.
class DeviceCenter {
public:
    static DeviceCenter& sharedDeviceCenter(); // the first call binds the run loop to its thread

    YKDeviceCenterRef get() const { return _center; }
    std::optional<Device> deviceByName(const std::string& name) const;
    void registerSource(const std::string& name) { YKDeviceCenterRegisterSourceName(_center, String(name)); }
    void registerSourceAsServer(const std::string& path) {
        YKDeviceCenterRegisterSourceNameAsServer(_center, String(path));
    }
    void postMessage(const std::string& first, const std::string& second) {
        YKDeviceCenterPostSimpleMessage(_center, String(first), String(second));
    }

    void registerDeviceObserver(IDeviceObserver* observer, const std::string& deviceName = {});
    void unregisterDeviceObserver(IDeviceObserver* observer, const std::string& deviceName = {});
    void registerCommandObserver(ICommandObserver* observer, const std::string& deviceName = {});
    void unregisterCommandObserver(ICommandObserver* observer, const std::string& deviceName = {});

private:
    DeviceCenter() = default;

    const YKDeviceCenterRef _center = YKDeviceCenterGetDistributedCenter();
};

} // namespace CorvaneDevice
