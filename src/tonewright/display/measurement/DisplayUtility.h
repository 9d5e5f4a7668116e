#pragma once

#include <QCoreApplication>
#include <QString>

class DisplayProfileOptionsInfo;

// Takes a display's profile away while it is measured, and brings it back.
class DisplayUtility {
    Q_DECLARE_TR_FUNCTIONS(DisplayUtility)

public:
    // Whether it is the profile that the display had before will matter to monitors with tables of their own.
    static bool installProfileAndSetDisplayLuts(const QString& path, int displayIndex, bool before, QString& error);

    // Remembers the display's profile and gives it a linear one; false when that failed.
    static bool startMeasurement(DisplayProfileOptionsInfo& options);
    // The display has its former profile again. It stays remembered.
    static void putBackProfile();
    // The same, unless the display has got a new profile since, and forgets it.
    static void leaveWorkflow();
};
