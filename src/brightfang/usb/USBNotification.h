#pragma once

#include "support/BrightfangException.h"

#include <usbplatform/usbplatform.h>

#include <functional>
#include <thread>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

// An event: the serial number of the instrument, a value that is always 0, and the event's code.
using NotificationCallback = std::function<void(const std::string& text, std::int32_t value, std::int32_t code)>;

// The codes that don't come from the instrument's event pipe as they are.
enum EventCode : std::int32_t {
    ButtonReleasedEvent = 0x0000,
    EnterBootLoaderEvent = 0x000B,
    LeaveBootLoaderEvent = 0x000C,
    UnknownEvent = 0x0063,
    AttachedEvent = 0x2008,
    GoneEvent = 0x2009,
};

// Tells, from a thread of its own, when an instrument is plugged in. Those that were there before aren't reported, and
// neither are removals: an instrument's event thread notices those.
class USBNotification : public Loggable {
public:
    explicit USBNotification(usb::Ids ids);

    // An empty one ends the watch, and returns when the last call of the former one has.
    void SetCallback(NotificationCallback callback);

private:
    void RunNotificatorThread(std::stop_token stop, std::vector<std::string> known,
                              const NotificationCallback& callback);

    const usb::Ids _ids;
    const std::shared_ptr<usb::USBPlatform> _platform = usb::platform();
    std::jthread _thread;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
