#pragma once

#include "display/measurement/BaseDisplayController.h"
#include "display/othermonitors/TessaryDDCCalibratorThread.h"

#include <QThread>

// Sets a monitor of another maker to the user's luminance and white point: through that maker's own library, or over
// DDC/CI. The library works on a thread of its own; this gives it the instrument's readings.
class TessaryDisplayController : public BaseDisplayController {
    Q_OBJECT

public:
    TessaryDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument);
    ~TessaryDisplayController() override;

    bool initializeCalibration() override; // false when nothing drives the monitor
    void startCalibration() override;
    bool isUsingContrastAdjustment() override { return false; }
    void cancelCalibration() override { _calibrator.giveUp(); }
    void handleDeviceError() override;
    bool isAsBefore() override; // the DDC library sees to it, and EizoUtil to the other maker's monitors

private:
    void measurementTaken(const YKCT::MeasuredColorValue& value) override;
    void measurementFailed() override { handleDeviceError(); }
    void onFinished(bool failed, int status);

    CalTargetDisplayBulwark _screen;
    TessaryDDCCalibratorThread _calibrator{_measuring, _measured};
    QThread _thread;
    bool _hasInstrumentFailed = false; // in this run
    int _status = 0;                   // of the last one
};
