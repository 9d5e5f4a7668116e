/*
 * Ties a named pipe to the Qt event loop, so that incoming data calls wake; without a descriptor
 * it only logs a warning and creates no notifier.
 */
#include "WatchedPipe.h"

#include <corvanedevice/log.h>

namespace corvane {

WatchedPipe::WatchedPipe(const std::string& name, Action action, std::function<void()> wake)
    : OperatorPipe(name, std::move(action)) {
    if (descriptor() < 0) {
        YKLogWarning("No pipe for %s: the simulated device can't be operated.", name.c_str());
        return;
    }
    _notifier = std::make_unique<QSocketNotifier>(descriptor(), QSocketNotifier::Read);
    QObject::connect(_notifier.get(), &QSocketNotifier::activated, [wake = std::move(wake)] { wake(); });
}

} // namespace corvane
