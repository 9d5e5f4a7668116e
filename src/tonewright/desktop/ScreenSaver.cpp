#include "desktop/ScreenSaver.h"

#include "foundation/Customization.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QDBusReply>
#include <QGuiApplication>

#include <xcb/xcb.h>

#include <optional>

namespace {

constexpr int AnswerMilliseconds = 1000;

// One of the desktop's that keeps the computer awake for whoever asks.
struct Service {
    const char* name; // and its interface's
    const char* path;
    const char* release;
    std::optional<uint> inhibition = {}; // what it gave for our request

    QDBusMessage call(const char* method, const QVariantList& arguments = {}) const {
        QDBusMessage message = QDBusMessage::createMethodCall(QLatin1String(name), QLatin1String(path),
                                                              QLatin1String(name), QLatin1String(method));
        message.setArguments(arguments);
        return message;
    }
    void inhibit(const QVariantList& arguments) {
        if (inhibition)
            return;
        const QDBusReply<uint> answer =
            QDBusConnection::sessionBus().call(call("Inhibit", arguments), QDBus::Block, AnswerMilliseconds);
        if (answer.isValid())
            inhibition = answer.value();
    }
    void letGo() {
        if (inhibition)
            QDBusConnection::sessionBus().send(call(release, {*inhibition}));
        inhibition.reset();
    }
};

Service screenSaver{"org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver", "UnInhibit"};
// GNOME's and MATE's. Once the screen is locked, GNOME falls asleep whatever its screen saver was asked.
Service session{"org.gnome.SessionManager", "/org/gnome/SessionManager", "Uninhibit"};

} // namespace

void ScreenSaver::inhibit() {
    constexpr uint NoWindow = 0, Suspending = 4, BeingIdle = 8;
    const QString name = Customization::instance()->productName(), reason = QStringLiteral("Colors are measured");
    screenSaver.inhibit({name, reason});
    session.inhibit({name, NoWindow, reason, Suspending | BeingIdle});
}

void ScreenSaver::release() {
    screenSaver.letGo();
    session.letGo();
}

void ScreenSaver::reportActivity() {
    QDBusConnection::sessionBus().send(screenSaver.call("SimulateUserActivity"));
    // Not every desktop answers that. On X11 all go by the server's own counter, and so do the displays.
    if (QGuiApplication::platformName() == QLatin1String("xcb")) {
        const auto* const x11 = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
        xcb_force_screen_saver(x11->connection(), XCB_SCREEN_SAVER_RESET);
        xcb_flush(x11->connection());
    }
}
