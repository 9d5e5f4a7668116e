#pragma once

#include "colour/YxyColorValue.h"
#include "instruments/DeviceControllerListeners.h"

#include <QMutex>
#include <QThread>
#include <QWaitCondition>

#include <optional>

// Has an instrument take one reading of the screen, for whoever can't wait for it in the event loop. It goes on until
// the reading was taken over, or the instrument is no longer what it was.
class BulwarkMeasureThread : public QThread, public CorvaneDevice::IDeviceControllerListener {
    Q_OBJECT

public:
    using Controller = CorvaneDevice::DeviceController;

    explicit BulwarkMeasureThread(const std::string& instrument);
    ~BulwarkMeasureThread() override;

    void startThread();
    void allDone();
    std::optional<YKCT::YxyColorValue> reading() const; // once it is there; any thread may ask

    // --- From the instrument
    void deviceControllerDidChangeStep(Controller* controller, int step) override;
    void deviceControllerDidReceiveMeasurement(Controller* controller,
                                               const std::vector<CorvaneDevice::Measurement>& measurements) override;
    void deviceControllerDidReceiveError(Controller* controller, int errorCode) override;
    void deviceControllerDidChangeMode(Controller* controller, const std::string& mode) override;
    void deviceControllerDidBeginCalibration(Controller*) override {}
    void deviceControllerDidFinishCalibration(Controller*, bool, int) override {}
    void deviceControllerDidChangeCalibrationStatus(Controller*, int) override {}
    void deviceControllerDidChangeAttributes(Controller*, const std::map<std::string, std::string>&) override {}
    void deviceControllerDidDevicesChanged(Controller*) override {}

signals:
    void sgFinished(bool stopped); // by the instrument

private:
    void run() override;
    void takeMeasurement();
    void stop();
    void onFinished();
    Controller* controller() const;

    const std::string _instrument;
    mutable QMutex _mutex; // of all below
    QWaitCondition _changed;
    bool _isReady = false; // to measure
    bool _isWaiting = false;
    bool _isDone = false;
    bool _isStopped = false;
    std::optional<YKCT::YxyColorValue> _reading;
};
