#pragma once

#include <QDBusConnection>
#include <QDBusMessage>

// The system's login service knows who sits at the screen and when the machine sleeps.
namespace LoginService {

inline constexpr char name[] = "org.freedesktop.login1";
inline constexpr char path[] = "/org/freedesktop/login1";
inline constexpr char manager[] = "org.freedesktop.login1.Manager";

// Without a bus or an answer: an error message, which has no results to read.
inline QDBusMessage call(const QString& object, const char* interface, const char* method,
                         const QVariantList& arguments) {
    constexpr int patience = 5000; // ms
    QDBusMessage message = QDBusMessage::createMethodCall(name, object, interface, method);
    message.setArguments(arguments);
    return QDBusConnection::systemBus().call(message, QDBus::Block, patience);
}

} // namespace LoginService
