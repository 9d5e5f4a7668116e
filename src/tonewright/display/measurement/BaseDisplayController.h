#pragma once

#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "display/measurement/BaseDeviceView.h"
#include "foundation/Customization.h"
#include "profile/IccProfileModel.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/PageModels.h"

#include <QFileInfo>
#include <QMutex>
#include <QWaitCondition>

#include <optional>
#include <vector>

class DisplayDDCPageView;
class LuminanceCompletion;
class QThread;

namespace YKCT {
class RgbColorValue;
}

// What pages know of a monitor that can be set through a link. A page may call any operation on any controller: one
// that doesn't override it answers that it is done, or false for a feature or a value that it doesn't have.
class BaseDisplayController : public BaseDeviceView, public MonitorCalibrations, public CalibrationSaver {
    Q_OBJECT

public:
    // The options must outlive the controller, the controller the threads that wait for its readings.
    BaseDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument);
    ~BaseDisplayController() override;

    void attachInstrument() override;

    // --- Adjusting the monitor
    virtual bool initializeCalibration() = 0;
    virtual void startCalibration() = 0;
    virtual void cancelCalibration() {}     // it still ends in one of the signals
    virtual void noteConnectedDisplays() {} // on the window's thread, before another one opens the monitor
    virtual bool openSelectedDisplay(Customization::eConnectStatus&) { return true; }
    virtual bool closeSelectedDisplay() { return true; }
    virtual void calibrateLuminance(double /*luminance*/) {}
    virtual void observerDone(YKCT::YxyColorValue*) {}
    virtual void onResetProgress() {}
    virtual void onUpdateProgress() {}
    virtual bool isUsingContrastAdjustment() { return true; }
    virtual bool isUsingNPC() { return false; }
    virtual void setStatusView(DisplayDDCPageView*) {}
    virtual bool handleCalibrationFailure(QWidget* parent, int statusCode); // whether to stop
    virtual bool isAsBefore() { return false; }                             // the monitor, after a run that has failed
    // As the run has read it last, without tables of the monitor's own.
    const std::optional<YKCT::XYZColorValue>& lastWhite() const { return _white; }
    void setLuminanceCompletion(LuminanceCompletion* completion) { _luminanceCompletion = completion; }

    // --- Stored calibrations, and what the loaded one aims at
    bool setCalibrationPath(const QString&) override { return true; }
    virtual bool calibrationPath(QString&) { return false; }
    bool isSaveCalibrationSupported() override { return false; }
    bool saveCalibration(const QString&) override { return true; }
    bool loadCalibration(const QString&) override { return true; }
    // False when somebody has turned the monitor's controls since it got that calibration; null when nobody knows.
    virtual std::optional<bool> hasControlsOf(const QString& /*fingerprint*/) { return {}; }
    virtual QString storedCalibration(const QString& /*fingerprint*/) { return {}; } // its file; empty for none
    virtual bool isCalibrationLoaded() { return false; }
    virtual bool scanForCalibrations(const QString& /*displayId*/, const QString& /*folder*/, QList<QFileInfo>&) {
        return false;
    }
    virtual bool sendCalibration() { return false; }
    virtual bool sendCalibrationCancel() { return false; }
    virtual void endSending() {} // at once, and reports it, also without an event loop
    bool profileName(QString&) override { return false; }
    QString fingerprintOf(const QString&) override { return {}; }
    virtual bool colorSpaceName(QString&) { return false; }
    virtual bool whitePointName(QString&) { return false; }
    virtual bool whitePoint(double& /*x*/, double& /*y*/) { return false; }
    virtual bool redPrimary(double& /*x*/, double& /*y*/) { return false; }
    virtual bool greenPrimary(double& /*x*/, double& /*y*/) { return false; }
    virtual bool bluePrimary(double& /*x*/, double& /*y*/) { return false; }
    virtual bool colorMatrix(std::vector<double>&) { return false; }
    virtual bool luminanceName(QString&) { return false; }
    virtual bool luminance(double&) { return false; }
    virtual bool gammaName(QString&) { return false; }
    virtual bool gamma(double&) { return false; }

    // --- The monitor's own controls
    virtual bool setHue(DisplayProfileOptionsInfo::eAxisColor, float) { return false; }
    virtual bool setSaturation(DisplayProfileOptionsInfo::eAxisColor, float) { return false; }
    virtual bool getHueSaturation(std::vector<unsigned char>&) { return false; }
    virtual bool sendCurrentPreset() { return false; }
    virtual bool firmwareVersion(unsigned& /*major*/, unsigned& /*minor*/) { return false; }
    virtual bool isFirmwareVersionSupported() { return false; }
    virtual bool disableOsdControls() { return false; }
    virtual bool enableOsdControls() { return false; }
    virtual bool scanForDisplays(const QString& /*manufacturerId*/, std::vector<unsigned short>& /*connections*/) {
        return false;
    }
    virtual bool setCurrentDisplayDirect(const QString& /*manufacturerId*/, int /*connection*/) { return false; }

    // --- Uniformity
    virtual bool setConstantBrightness(bool) { return false; }
    virtual bool resetUniformity() { return true; }
    virtual bool setUniformityPrimaryMeasurements(QVector<_YKColor*>& /*targets*/, QVector<_YKColor*>& /*measured*/) {
        return false;
    }
    virtual bool setUniformityGridMeasurements(unsigned long /*rows*/, unsigned long /*columns*/,
                                               QVector<_YKColor*>& /*targets*/, QVector<_YKColor*>& /*measured*/) {
        return false;
    }
    virtual bool applyUniformityCorrection() { return false; }
    virtual bool applyColorSpace() { return false; }

    // --- From the instrument
    virtual void handleDeviceError(); // it is gone, or failed
    void deviceControllerDidReceiveMeasurement(Controller* controller,
                                               const std::vector<CorvaneDevice::Measurement>& measurements) override;

public slots:
    virtual void onSendCalibrationFinished(int statusCode);
    virtual void updateProgress(int /*phase*/) {}
    virtual void updateMessage(int /*phase*/) {}

signals:
    void sgDeviceOffScreen();
    void sgFinished(bool failed);
    void sgFinished(bool failed, int code);
    void sgDisplayColor(YKCT::RgbColorValue& color); // to be painted full screen
    void sgDisplayPatchForDDC(int red, int green, int blue);
    void sgMeasurementError(int code);
    void sgDisturbed(); // by another program's colours; the reading is taken again
    void sgWaiting();   // for the page to be where it can be measured
    void sgPerformDDCCalibration();
    void sgSendProgress(float percent);
    void sgSendMessage(QString text);
    void sgSendComplete(bool succeeded, QString text);

protected:
    // With Yxy, which adjusting a monitor is about.
    bool processMeasurement(const CorvaneDevice::Measurement& measurement, YKCT::MeasuredColorValue& value);

    // One reading at a time, as soon as the instrument is ready for it. It ends in one of the two below, or in an error
    // of the instrument.
    void onTakeMeasurement();
    void dropMeasurement() { _reading = Reading::None; }
    virtual void measurementTaken(const YKCT::MeasuredColorValue&) {}
    virtual void measurementFailed() {} // no use in it, or the instrument would have to be moved

    void instrumentStateChanged(DisplayInstrument::eState state) override;
    void instrumentFailed(int code) override;

    DisplayProfileOptionsInfo& _options;
    const std::string _instrumentName;
    QMutex _measuring;
    QWaitCondition _measured;
    LuminanceCompletion* _luminanceCompletion = nullptr; // not owned
    QThread* _worker = nullptr;
    QString _failure;         // why the monitor was not adjusted, for the user
    int _instrumentError = 0; // since it was attached; 0 also for one that is gone

private:
    enum class Reading { None, Wanted, Sent };

    void loseInstrument();
    void measureWhenReady();
    void take(const std::vector<CorvaneDevice::Measurement>& measurements);
    void measureLater();

    Reading _reading = Reading::None;
    int _place = 0;                 // of the page, when it was asked for
    bool _isInstrumentLost = false; // once for each time that it is attached
    bool _isWhiteShown = true;
    std::optional<YKCT::XYZColorValue> _white;
};
