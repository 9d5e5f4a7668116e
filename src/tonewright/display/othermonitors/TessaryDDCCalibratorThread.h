#pragma once

#include "colour/MeasuredColorValue.h"
#include "display/othermonitors/TessaryDDCWrapper.h"

#include <monbridge/bridge.h>

#include <QMutex>
#include <QPoint>
#include <QWaitCondition>

#include <atomic>
#include <functional>

// The last reading, on its way from the instrument to a monitor's library. Whoever touches it holds the mutex of the
// run.
class DDCData : public YKCT::MeasuredColorValue {
public:
    static DDCData* getInstance();
    void setMeasurementData(const YKCT::MeasuredColorValue& value) { copy(value); }
};

// Adjusts a monitor, on a thread of its own: its library asks for a reading and waits until there is one.
class TessaryDDCCalibratorThread : public QObject, public CGenericCalibrator {
    Q_OBJECT

public:
    struct Run {
        short vendorIndex; // of the bridge's monitor; -1: over DDC/CI
        double luminance;
        double whiteX, whiteY; // -1 for the monitor's own
    };

    TessaryDDCCalibratorThread(QMutex& mutex, QWaitCondition& measured)
        : _mutex(mutex)
        , _measured(measured) {}

    // Before the thread is started
    void startThread(const Run& run);
    void setPlace(QPoint monitor); // also while it runs: the desktop may move
    // No reading comes any more: the library has to do without, and ends.
    void giveUp();
    // Once it has finished: whether the vendor's library did it, rather than DDC/CI.
    bool isVendorCalibration() const { return _run.vendorIndex >= 0; }

    // --- What the libraries call
    int MeasureYxy(dYxy* colour, short) override;
    int InitializeCalibrator(void*) override { return 1; }
    int CloseCalibrator() override { return 1; }
    int AutoAttach() override { return 1; }
    int AddExisting(void*) override { return 1; }
    int SupportsTechnology(CAL_DISPLAY_TECHNOLOGY) override { return 1; }
    int SetDisplayTechnologyType(CAL_DISPLAY_TECHNOLOGY) override { return 1; }
    int GetRGBfromYxy(dYxy*, dRGB*) override { return 0; }
    int GetRGB2XYZmatrix(double*) override { return 0; }
    int GetCalibratorType() override { return 9999; }

public slots:
    void onPerformDDCCalibration();

signals:
    void sgTakeMeasurement();
    void sgDeviceOffScreen(); // the instrument is somewhere else
    void sgFinished(bool failed, int status);

private:
    int performVendorCalibration();
    int performDDCCalibration();
    int whereItIs(const std::function<int(int x, int y)>& step);

    QMutex& _mutex;
    QWaitCondition& _measured;
    Run _run{};
    QPoint _place; // of the monitor, for the DDC library
    QWaitCondition _placed;
    std::atomic<bool> _isGivenUp = false;
};
