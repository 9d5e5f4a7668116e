#pragma once

#include "binding/CommandResponse.h"
#include "binding/Device.h"

#include <corvanedevice/devicecenter.h>

namespace CorvaneDevice {

class IDeviceObserver {
public:
    virtual void didReceiveDeviceChange(const Device& device, unsigned changeKind) = 0; // a YKDeviceNotice

protected:
    ~IDeviceObserver() = default;
};

class ICommandResponseObserver {
public:
    virtual void didReceiveCommandResponse(const CommandResponse& response) = 0;

protected:
    ~ICommandResponseObserver() = default;
};

// All instruments that the device framework reports, and the way to hear of their changes. Observers are called while
// the event loop or Utilities::processAllEvents services the framework; what they throw ends here.
class DeviceCenter : public Type {
public:
    static DeviceCenter& sharedDeviceCenter();

    // The name limits them to instruments of that name; an empty one means all.
    void registerDeviceObserver(IDeviceObserver* observer, const std::string& name);
    void unregisterDeviceObserver(IDeviceObserver* observer, const std::string& name);
    void registerCommandResponseObserver(ICommandResponseObserver* observer, const std::string& name,
                                         bool inBackground);
    void unregisterCommandResponseObserver(ICommandResponseObserver* observer, const std::string& name);

    // Null for a path that isn't connected. Valid until that instrument has gone: ask again each time.
    const Device* deviceByPath(const std::string& path) const;

private:
    explicit DeviceCenter(YKDeviceCenterRef center);
    YKDeviceCenterRef center(const Where& where = Where::current()) const { return object<YKDeviceCenterRef>(where); }
    void updateRegistry(YKDeviceRef device, unsigned changeKind);

    std::map<std::string, Device> _devices; // by path
};

} // namespace CorvaneDevice
