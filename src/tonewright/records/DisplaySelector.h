#pragma once

#include "vocabulary/DisplayInfo.h"

#include <QList>
#include <QObject>

// The connected displays, and the one that the display workflows work on.
class DisplaySelector : public QObject {
    Q_OBJECT

public:
    static DisplaySelector* getInstance();

    void readDisplays(); // from the engine, unless the list is known. From then on it follows the screens
    const QList<DisplayInfo>& getDisplayList() const { return _displays; }
    void setDisplayList(const QList<DisplayInfo>& displays); // the device records learn which displays are connected

    const DisplayInfo* find(int index) const; // null when it isn't connected

    int getCurrentDisplayIndex() const { return _currentDisplayIndex; } // the display's id; -1 for none
    void setCurrentDisplayIndex(int index) { _currentDisplayIndex = index; }
    // Which one of these to work on as long as nobody chooses: that of the name, else the current one, else the primary
    // one, else the first. Null when there is none.
    const DisplayInfo* preferredDisplay(const QList<DisplayInfo>& displays, const QString& name = {}) const;
    int getRefreshFrequencyForCurrentDisplay() const; // Hz, 0 without a display

    // The key of the colorimeter's matrix for a display; empty without one.
    QString getSelectedCalibrationMatrixForIndex(int index) const;
    QString getSelectedCalibrationMatrixForCurrentDisplay() const;
    void setSelectedCalibrationMatrix(int index, const QString& key); // remembered for the next run

private:
    DisplaySelector();

    QList<DisplayInfo> _displays;
    int _currentDisplayIndex = -1;
};
