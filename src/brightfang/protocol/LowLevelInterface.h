#pragma once

#include "BrightfangProtocol.h"
#include "support/Properties.h"
#include "usb/USBNotification.h"

#include <future>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

// One opened instrument: its protocol, the thread that reads its events, and the root of its group of properties.
class LowLevelInterface : public Utilities::Configuration::Properties {
public:
    LowLevelInterface(std::int16_t index, const std::string& path);
    ~LowLevelInterface();

    BrightfangProtocol& Protocol() const;
    // The first one starts the event thread. Events carry the "SerialNumber" that the group has at this moment.
    void SetEventCallback(NotificationCallback callback);

private:
    // What the event thread uses. It owns this too, since it may be the one that lets go of the interface last.
    struct Shared;
    static void ReadEvents(Shared& shared, const std::string& serialNumber);

    const std::shared_ptr<Shared> _shared;
    std::thread _eventThread;
    std::future<void> _eventsEnded;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
