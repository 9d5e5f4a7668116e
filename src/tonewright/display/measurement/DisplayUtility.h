#pragma once

#include "foundation/RememberedFile.h"

#include <QCoreApplication>
#include <QString>

class DisplayProfileOptionsInfo;

// Takes a display's curves away while it is measured, and brings them back. The profile that is assigned to it stays
// all the while: whatever happens to the program, the user loses nothing.
class DisplayUtility {
    Q_DECLARE_TR_FUNCTIONS(DisplayUtility)

public:
    static RememberedFile profileOf(int displayIndex); // as it is now
    // Why a display can't have these targets; empty when it can. One that is calibrated in its own tables needs none of
    // the video card's.
    static QString objectionTo(const DisplayProfileOptionsInfo& targets, bool hasOwnTables);
    // Before a display is measured whose video card takes no curves.
    static QString adviceWithoutCurves(bool hasOwnTables);
    // The profile that the display had before is only shown, until its curves are put back or another is installed.
    static bool installProfileAndSetDisplayLuts(const QString& path, int displayIndex, bool before, QString& error);

    // Gives the display straight curves; false when that failed.
    static bool startMeasurement(DisplayProfileOptionsInfo& options);
    // False when a display that is being measured had lost its curves to another program. It has them again then.
    static bool keepCurves(int displayIndex);
    static QString disturbance(); // what to tell the user when that happens again and again
    // The display has its former curves again, and a monitor its own tables, unless it has got a new profile since.
    static void putBackProfile();
    static void leaveWorkflow();
};
