#pragma once

#include "BrightfangDevice.h"
#include "MessageDispatch.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

// Knows the instruments that the process has opened, each in the slot of its index on the bus. The option "DeviceType"
// names the active slot: "Brightfang" is 0, "Brightfang1" is 1.
class BrightfangDeviceManager {
public:
    // Made on first use, and then it publishes the SDK's options with their first values.
    static std::shared_ptr<BrightfangDeviceManager> Instance();
    static void ReleaseInstance();

    BrightfangDeviceManager();
    ~BrightfangDeviceManager();

    static int Translate(const std::string& slotName);
    static bool ValidateContextValue(const std::string& slotName);

    // Success, BQ_NotIdentified (at the first time only) or BQ_NotConnected.
    BQ_ResultType OpenActiveDevice(bool rethrow = false);
    std::shared_ptr<BrightfangDevice> ActiveDevice(); // throws when there is none
    void Reset(const std::string& slotName);          // lets go of that instrument

    BQ_ResultType AddDeviceMessageHandler(BQ_DeviceMessageCallback callback, void* user) {
        return _dispatch.AddHandler(callback, user);
    }
    BQ_ResultType RemoveDeviceMessageHandler(BQ_DeviceMessageCallback callback) {
        return _dispatch.RemoveHandler(callback);
    }

    // From any thread. It waits while the handlers are fifty messages behind.
    void HandleDeviceEvent(const std::string& serialNumber, std::int32_t value, std::int32_t code);

private:
    static int ActiveDeviceIndex();
    BQ_ResultType Open(int slot);
    std::shared_ptr<BrightfangDevice> DeviceIn(int slot) const;
    void Place(int slot, std::shared_ptr<BrightfangDevice> device);
    LowLevel::NotificationCallback EventSink();

    mutable std::mutex _devicesMutex;
    std::map<int, std::shared_ptr<BrightfangDevice>> _devices;
    std::unique_ptr<Properties> _properties; // in the group of the instrument opened last
    MessageDispatch _dispatch{EventSink()};
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
