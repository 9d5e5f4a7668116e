#include "desktop/PowerAwareApplication.h"

#include "desktop/ScreenSaver.h"
#include "foundation/Logger.h"

#include <QEvent>
#include <QPalette>
#include <QSocketNotifier>

#include <csignal>
#include <fcntl.h>
#include <unistd.h>

namespace {

// A signal can arrive in the middle of anything. All that its handler may do is to wake the event loop.
int wakeUp[2];
bool isAskedToQuit = false;

void quitOnSignals(QCoreApplication* application) {
    if (pipe2(wakeUp, O_CLOEXEC | O_NONBLOCK) != 0)
        return;
    auto* const notifier = new QSocketNotifier(wakeUp[0], QSocketNotifier::Read, application);
    QObject::connect(notifier, &QSocketNotifier::activated, application, [notifier] {
        notifier->setEnabled(false);
        unsigned char signal = 0;
        if (read(wakeUp[0], &signal, 1) == 1) // or nobody could tell it from a crash
            Logger::general().message(QStringLiteral("Asked to quit by signal %1.").arg(signal));
        isAskedToQuit = true;
        QCoreApplication::exit(); // quit() would ask the windows, and they the user
    });

    struct sigaction action = {};
    action.sa_handler = [](int signal) {
        const auto number = static_cast<unsigned char>(signal);
        [[maybe_unused]] const auto written = write(wakeUp[1], &number, 1);
    };
    action.sa_flags = SA_RESTART | SA_RESETHAND; // the second one ends the program at once
    for (const int signal : {SIGTERM, SIGHUP, SIGINT})
        sigaction(signal, &action, nullptr);
}

} // namespace

PowerAwareApplication::PowerAwareApplication(int& argc, char** argv)
    : QtSingleApplication(argc, argv) {
    QPalette colors = palette();
    colors.setColor(QPalette::Link, QColor(90, 170, 255)); // readable on the dark pages of the style sheet
    setPalette(colors);
    quitOnSignals(this);
}

PowerAwareApplication::~PowerAwareApplication() {
    enableSleep();
}

int PowerAwareApplication::exec() {
    return isAskedToQuit ? 0 : QtSingleApplication::exec();
}

PowerAwareApplication* PowerAwareApplication::instance() {
    return dynamic_cast<PowerAwareApplication*>(QCoreApplication::instance());
}

void PowerAwareApplication::disableSleep() {
    ScreenSaver::inhibit();
}

void PowerAwareApplication::enableSleep() {
    ScreenSaver::release();
}

bool PowerAwareApplication::notify(QObject* receiver, QEvent* event) {
    const QMetaObject* const type = receiver->metaObject(); // the receiver may not outlive the event
    QString reason = QStringLiteral("unknown exception");
    try {
        return QtSingleApplication::notify(receiver, event);
    } catch (const std::exception& exception) {
        reason = QString::fromUtf8(exception.what());
    } catch (...) {
    }
    Logger::general().error(sourceLocation(), QStringLiteral("CMD caught exception; command canceled."));
    if (!reason.isEmpty()) // commands that the user gave up have none
        Logger::general().error(sourceLocation(), QStringLiteral("%1: %2").arg(type->className(), reason));
    return false;
}

int PowerEvent::PowerEventType() {
    static const int type = QEvent::registerEventType();
    return type;
}
