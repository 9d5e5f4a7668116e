#pragma once

#include <duskvane/updatedriver.h>

#include <QMainWindow>

// The program: one window, one run of the update driver, and the installation step. It ends with that run.
class updriftAppDelegate {
public:
    explicit updriftAppDelegate(const duskvane::Host& host);

    static QUrl feedURL(); // from the environment; empty for none
    void applicationDidFinishLaunching();
    void checkForUpdates();

    duskvane::UpdateDriver& driver() { return _driver; }

private:
    void install(const QString& download);
    static void _killApp();

    QMainWindow _window;
    duskvane::UpdateDriver _driver;
};
