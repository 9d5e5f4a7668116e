#include "PowerNotificationWatcher.h"

#include "LoginService.h"

#include <QDBusReply>

bool PowerNotificationWatcher::StartWatching() {
    if (_watching)
        return false;
    _watching = QDBusConnection::systemBus().connect(LoginService::name, LoginService::path, LoginService::manager,
                                                     "PrepareForSleep", this, SLOT(prepareForSleep(bool)));
    if (_watching)
        delaySleep();
    return _watching;
}

void PowerNotificationWatcher::delaySleep() {
    const QDBusReply<QDBusUnixFileDescriptor> reply =
        LoginService::call(LoginService::path, LoginService::manager, "Inhibit",
                           {"sleep", "Corvane Device Service", "Closing the measuring instruments", "delay"});
    _delay = reply.value();
}

void PowerNotificationWatcher::prepareForSleep(bool beginning) {
    _callback(beginning ? kEnteringSuspend : kResumingFromSuspend);
    if (beginning)
        _delay = {};
    else
        delaySleep();
}
