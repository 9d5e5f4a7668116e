#pragma once

#include "DevicePluginInstance.h"

#include "framework/DeviceEntry.h"

// What handlers and their instances need of the service.
class IDevicePluginHandler {
public:
    virtual ChildProcesses& children() = 0;
    // The instance is gone with its host; the instrument may well be there still.
    virtual void devicePluginHandlerLostInstance(const std::string& path) = 0;

protected:
    ~IDevicePluginHandler() = default;
};

// One model of instrument that a bundle serves, and the instruments of that model that are plugged in.
class DevicePluginHandler {
public:
    DevicePluginHandler(IDevicePluginHandler& owner, YKLibraryRef bundle, const CorvaneDevice::DeviceEntry& entry);

    const CorvaneDevice::DeviceEntry& entry() const { return _entry; }
    const std::string& bundlePath() const { return _bundlePath; }
    ChildProcesses& children() const { return _owner.children(); }
    const std::vector<std::unique_ptr<DevicePluginInstance>>& instances() const { return _instances; }
    DevicePluginInstance* getInstanceForPath(const std::string& path) const;

    bool canHandleHardware(YKHardwareDeviceRef hardware) const;
    bool handleHardwareAttached(YKHardwareDeviceRef hardware); // false: it isn't served
    void handleHardwareDetached(YKHardwareDeviceRef hardware);
    void hostWasLost(DevicePluginInstance& instance); // destroys it
    void hostEnded(const std::string& path, pid_t host);
    void killAllHardwareNow();

private:
    void instanceWasSomehowRemovedSoDeleteIt(DevicePluginInstance& instance);

    IDevicePluginHandler& _owner;
    const std::string _bundlePath;
    const CorvaneDevice::DeviceEntry _entry;
    std::vector<std::unique_ptr<DevicePluginInstance>> _instances;
};
