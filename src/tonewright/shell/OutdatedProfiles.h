#pragma once

#include "records/CalibratedMonitors.h"

#include <QHash>
#include <QObject>

// Looks after the displays that were set anew and got no profile for that: their former ones no longer fit. Says so
// when such a run ends, when the user leaves the workflow, when the program starts and when the display is connected
// again.
class OutdatedProfiles : public QObject {
    Q_OBJECT

public:
    explicit OutdatedProfiles(QWidget& window);

    static bool isMonitorChanging(); // any, by this program or another one

public slots:
    void onPrepared(); // a display is being changed
    void onMeasurementsDone(bool success);
    void onLoadingEnded(); // of a stored calibration
    // Of each display once, unless it has become worse. True when the user wants a stored calibration, which the signal
    // says, too.
    bool onWorkflowLeft();
    bool tell();

signals:
    void sgLoadCalibration();

private:
    QWidget& _window;
    QHash<QString, CalibratedMonitors::Fit> _told; // by hardware id
    bool _isChanging = false;                      // by the run under way
};
