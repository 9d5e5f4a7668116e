#pragma once

#include "desktop/QtSingleApplication.h"

// The application object. It can keep the displays awake while one is measured, and it survives exceptions that leave
// an event handler: they are logged, and the program goes on with the user's data. When the desktop ends it, at the end
// of a session, it quits in good order: a display that is being measured gets its profile back.
class PowerAwareApplication : public QtSingleApplication {
public:
    PowerAwareApplication(int& argc, char** argv);
    ~PowerAwareApplication() override;

    static PowerAwareApplication* instance();
    static int exec(); // ends at once when the desktop has ended the program while it was starting

    void disableSleep(); // asking twice is the same as once
    void enableSleep();

    bool notify(QObject* receiver, QEvent* event) override;
};

struct PowerEvent {
    static int PowerEventType(); // the application's own event type for power notifications
};
