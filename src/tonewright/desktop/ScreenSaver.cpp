#include "desktop/ScreenSaver.h"

#include "foundation/Customization.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusReply>

#include <optional>

namespace {

constexpr int AnswerMilliseconds = 1000;

// What the screen saver gave for our request.
std::optional<uint> inhibition;

QDBusMessage call(const char* method, const QVariantList& arguments = {}) {
    QDBusMessage message = QDBusMessage::createMethodCall(
        QStringLiteral("org.freedesktop.ScreenSaver"), QStringLiteral("/org/freedesktop/ScreenSaver"),
        QStringLiteral("org.freedesktop.ScreenSaver"), QLatin1String(method));
    message.setArguments(arguments);
    return message;
}

} // namespace

void ScreenSaver::inhibit() {
    if (inhibition)
        return;
    const QVariantList arguments{Customization::instance()->productName(), QStringLiteral("A display is measured")};
    const QDBusReply<uint> answer =
        QDBusConnection::sessionBus().call(call("Inhibit", arguments), QDBus::Block, AnswerMilliseconds);
    if (answer.isValid())
        inhibition = answer.value();
}

void ScreenSaver::release() {
    if (inhibition)
        QDBusConnection::sessionBus().send(call("UnInhibit", {*inhibition}));
    inhibition.reset();
}

void ScreenSaver::reportActivity() {
    QDBusConnection::sessionBus().send(call("SimulateUserActivity"));
}
