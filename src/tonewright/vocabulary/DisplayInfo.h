#pragma once

#include <QMetaType>
#include <QString>

constexpr int absentDisplay = -2; // in place of a number: it is known, but not connected

// One connected display, as the colour engine reports it.
struct DisplayInfo {
    QString displayName;
    int displayId = 0;    // the engine's number, by which the whole application knows it; not its place in a list
    QString serialNumber; // "0" when the display reports none
    QString manufacturerId;
    bool isPrimary = true;
    bool isAppleDisplay = false;
    QString hardwareId;
    QString calibrationMatrix; // key of the colorimeter's correction matrix; empty when none is selected
    int refreshRate = 0;       // Hz
};

Q_DECLARE_METATYPE(DisplayInfo)
