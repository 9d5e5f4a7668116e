/*
 * Turns a signal into a readable descriptor watched by a Qt notifier, so that the handler runs as
 * ordinary code in the event loop. The signal is blocked before the descriptor is made, since
 * otherwise its normal disposition would still apply.
 */
#include "SignalWatch.h"

#include <corvanedevice/log.h>

#include <csignal>
#include <cstring>

#include <sys/signalfd.h>
#include <unistd.h>

namespace CorvaneDevice {
namespace {

sigset_t only(int signal) {
    sigset_t set;
    sigemptyset(&set);
    sigaddset(&set, signal);
    return set;
}

int descriptorFor(int signal) {
    SignalWatch::block(signal);
    const sigset_t set = only(signal);
    const int descriptor = signalfd(-1, &set, SFD_NONBLOCK | SFD_CLOEXEC);
    if (descriptor < 0) {
        YKLogError("Signal %d can't be watched: %s\n", signal, std::strerror(errno));
        std::abort();
    }
    return descriptor;
}

} // namespace

void SignalWatch::block(int signal) {
    const sigset_t set = only(signal);
    pthread_sigmask(SIG_BLOCK, &set, nullptr);
}

SignalWatch::SignalWatch(int signal, std::function<void()> handler)
    : _descriptor(descriptorFor(signal))
    , _notifier(_descriptor, QSocketNotifier::Read) {
    QObject::connect(&_notifier, &QSocketNotifier::activated, [this, handler = std::move(handler)] {
        signalfd_siginfo information;
        // Reading consumes the pending signal; left unread, it would keep the descriptor readable
        // and the notifier firing. With nothing pending the read fails at once and the handler is
        // not called.
        if (read(_descriptor, &information, sizeof information) > 0)
            handler();
    });
}

SignalWatch::~SignalWatch() {
    // As a member the notifier is destroyed only after this body, so it must stop watching before
    // the descriptor closes.
    _notifier.setEnabled(false);
    close(_descriptor);
}

} // namespace CorvaneDevice
