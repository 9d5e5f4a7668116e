#pragma once

#include <monbridge/bridge.h>

#include <QCoreApplication>
#include <QString>

// The monitors of the maker whose control library the bridge drives. They keep their settings and tables inside: those
// from before a calibration and those from after it can be changed over, as profiles can. Any other monitor passes
// through: nothing is done, and that succeeds.
class EizoUtil {
    Q_DECLARE_TR_FUNCTIONS(EizoUtil)

public:
    static EizoUtil& getInstance();
    static Ckfr_EizoIF_mac& bridge();

    static short getEizoDisplayIndex(int screen); // the bridge's; -1 for any other monitor
    // Also one that has been calibrated and doesn't answer any more: it can't pass for another maker's.
    static bool isEizoDisplay(int screen) {
        return getEizoDisplayIndex(screen) >= 0 || getInstance().isCalibrated(screen);
    }

    bool saveSettings(int screen, bool before);
    bool restoreSettings(int screen, bool before);
    // What the display was measured with. Of measurements from a file it has them: nobody makes a profile else.
    bool restoreMeasured(int screen);
    // Into the monitor, in place of the graphics card's. The calibration is finished with that.
    bool setDisplayLutsFromProfile(int screen, const QString& path, QString& error);

    bool isCalibrated(int screen) const { return _before.screen == screen; } // and can go back
    void forgetSettings();                                                   // another measurement begins
    // What the monitor holds at the end: the new settings once they have a profile, else those from before.
    void putBackSettings();

private:
    struct Saved {
        int screen = -1; // none
        YK_EIZO_SETTINGS settings;
    };

    static void lookFor(int screen);
    static void beginChange(int screen);

    Saved _before, _after;
    bool _isProfiled = false;
    bool _isToPutBack = false;
};
