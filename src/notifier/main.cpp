// Shows one notice on the desktop and ends. Its arguments: title, subtitle, text.

#include <QCoreApplication>
#include <QDBusConnection>
#include <QDBusReply>
#include <QThread>

#include <cstdio>

#include <unistd.h>

namespace {

QDBusMessage call(const char* method, const QVariantList& arguments = {}) {
    constexpr char service[] = "org.freedesktop.Notifications";
    QDBusMessage message = QDBusMessage::createMethodCall(service, "/org/freedesktop/Notifications", service, method);
    message.setArguments(arguments);
    return QDBusConnection::sessionBus().call(message);
}

// The subtitle is the name that a USB device gives itself, and most desktops read a notice's body as markup.
QString body(const QString& subtitle, const QString& text) {
    const QDBusReply<QStringList> capabilities = call("GetCapabilities");
    const QString lines = subtitle.simplified() + '\n' + text;
    return !capabilities.isValid() || capabilities.value().contains("body-markup") ? lines.toHtmlEscaped() : lines;
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 4) {
        std::fprintf(stderr, "Usage: notifier TITLE SUBTITLE TEXT\n");
        return 2;
    }
    alarm(15);         // a call can wait for ever when the bus goes away under it, as at the end of a session
    int noOptions = 1; // the texts are none of the toolkit's business
    const QCoreApplication application(noOptions, argv);
    const QString title = QString::fromUtf8(argv[1]), noIcon;
    constexpr uint replacesNone = 0;
    constexpr int usualTime = -1;
    const QDBusMessage reply = call("Notify", {"Corvane Device Services", replacesNone, noIcon, title,
                                               body(QString::fromUtf8(argv[2]), QString::fromUtf8(argv[3])),
                                               QStringList(), QVariantMap(), usualTime});
    if (reply.type() != QDBusMessage::ReplyMessage)
        return 1;
    QThread::sleep(2); // some desktops take a notice down with its sender
    return 0;
}
