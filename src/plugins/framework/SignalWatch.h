#pragma once

#include <QSocketNotifier>

#include <functional>

namespace CorvaneDevice {

// Brings a signal of the system into the run loop.
class SignalWatch {
public:
    // Call it before any thread starts: one that doesn't block the signal would take it.
    static void block(int signal);

    SignalWatch(int signal, std::function<void()> handler); // ends the process when the system refuses
    ~SignalWatch();

private:
    const int _descriptor;
    QSocketNotifier _notifier;
};

} // namespace CorvaneDevice
