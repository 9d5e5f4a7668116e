#pragma once

#include <QPixmap>

class QWidget;

// Pictures and places that all full-screen pages share.
class DisplayMeasurePatchesUtility {
public:
    static DisplayMeasurePatchesUtility* getInstance();

    QPixmap setCurrentTask(const QString& text) const; // the strip that names the task
    QPixmap getMonitorUniformityImage() const;
    void setWindowPosition(QWidget* window, int displayIndex, bool home) const;

private:
    DisplayMeasurePatchesUtility() = default;
};
