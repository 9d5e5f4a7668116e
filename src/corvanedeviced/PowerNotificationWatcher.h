#pragma once

#include <QDBusUnixFileDescriptor>
#include <QObject>

#include <functional>

enum PowerNotificationEvent { kEnteringSuspend = 1, kResumingFromSuspend = 2 };

// Tells when the machine is about to sleep, which it does only after the callback has returned, and when it has woken.
class PowerNotificationWatcher : public QObject {
    Q_OBJECT

public:
    explicit PowerNotificationWatcher(std::function<void(PowerNotificationEvent)> callback)
        : _callback(std::move(callback)) {}

    bool StartWatching(); // false: it watches already, or there is no system bus

private slots:
    void prepareForSleep(bool beginning);

private:
    void delaySleep();

    const std::function<void(PowerNotificationEvent)> _callback;
    QDBusUnixFileDescriptor _delay; // the login service waits until it is closed
    bool _watching = false;
};
