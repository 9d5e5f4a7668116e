/*
 * Watches for newly attached devices by listing them every 200 milliseconds and comparing each
 * list with the one before. SetCallback starts and ends the watching thread, which calls the
 * callback once for each new path. An exception, from the callback too, is logged and ends the
 * watch.
 */
#include "USBNotification.h"

#include <algorithm>
#include <condition_variable>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

constexpr std::chrono::milliseconds watchInterval{200};

USBNotification::USBNotification(usb::Ids ids)
    : Loggable("Brightfang.LowLevel.USBNotification")
    , _ids(ids) {}

void USBNotification::SetCallback(NotificationCallback callback) {
    // Stops and joins the former thread, so the callback must not call this itself.
    _thread = {};
    // Listed before the thread starts, so a device attached meanwhile still counts as new.
    if (callback)
        _thread = std::jthread(std::bind_front(&USBNotification::RunNotificatorThread, this), _platform->list(_ids),
                               std::move(callback));
}

void USBNotification::RunNotificatorThread(std::stop_token stop, std::vector<std::string> known,
                                           const NotificationCallback& callback) {
    try {
        Write(Dump, "USBNotification_MacOSX::RunNotificatorThread - setup");
        std::mutex mutex;
        std::unique_lock lock(mutex);
        std::condition_variable_any stopped;
        while (!stopped.wait_for(lock, stop, watchInterval, [&] { return stop.stop_requested(); })) {
            std::vector<std::string> attached = _platform->list(_ids);
            for (const std::string& path : attached)
                if (std::ranges::find(known, path) == known.end()) {
                    Write(Dump, "USBNotification_MacOSX::Device attached");
                    callback({}, 0, AttachedEvent);
                }
            // Forgets removed devices, so one plugged in again is reported anew if a listing
            // missed it.
            known = std::move(attached);
        }
        Write(Dump, "USBNotification_MacOSX::RunNotificatorThread - exit");
    } catch (const std::exception& failure) {
        WriteFormatted(Dump, "Exception in RunNotificatorThread: %s", failure.what());
    }
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
