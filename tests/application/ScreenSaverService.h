/*
 * Plays two desktop services on the session bus, so that a test can read from the standard output
 * which calls reach them. For each service, appear exports the slots of the object and claims the
 * name, and from then on a call prints one line. The tests compare these lines word for word and
 * in order.
 */
#pragma once

#include <QDBusConnection>
#include <QObject>

#include <iostream>

// Answers like GNOME's session and prints what it is asked.
class SessionService : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.gnome.SessionManager")

public:
    bool appear() {
        QDBusConnection bus = QDBusConnection::sessionBus();
        // The object comes before the name, so whoever sees the name finds the object too.
        return bus.registerObject("/org/gnome/SessionManager", this, QDBusConnection::ExportAllSlots) &&
               bus.registerService("org.gnome.SessionManager");
    }

public slots:
    uint Inhibit(const QString&, uint, const QString& reason, uint what) {
        std::cout << what << " inhibited: " << reason.toStdString() << std::endl;
        // Differs from the 77 of the other service, so a test sees that each gets its own cookie
        // back.
        return 78;
    }
    void Uninhibit(uint cookie) { std::cout << "Uninhibit " << cookie << std::endl; }
};

// Answers like a desktop's screen saver and prints what it is asked.
class ScreenSaverService : public QObject {
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.ScreenSaver")

public:
    bool appear() {
        QDBusConnection bus = QDBusConnection::sessionBus();
        const bool appeared =
            bus.registerObject("/org/freedesktop/ScreenSaver", this, QDBusConnection::ExportAllSlots) &&
            bus.registerService("org.freedesktop.ScreenSaver");
        // SessionService prints no such line, so this service has to appear last.
        if (appeared)
            std::cout << "ready" << std::endl;
        return appeared;
    }

public slots:
    uint Inhibit(const QString& application, const QString&) {
        std::cout << "Inhibit " << application.toStdString() << std::endl;
        return 77;
    }
    void UnInhibit(uint cookie) { std::cout << "UnInhibit " << cookie << std::endl; }
    void SimulateUserActivity() { std::cout << "SimulateUserActivity" << std::endl; }
};
