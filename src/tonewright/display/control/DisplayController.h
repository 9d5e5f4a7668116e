/*
 * Declares the controller that fits the calibration library to the interface the pages use. Many
 * calls go straight to the library; the others add records of what each monitor holds, log lines
 * or a change of types. A run needs openSelectedDisplay(), then initializeCalibration(), then
 * startCalibration(), and it reports its end by a signal. Calibrator and observers refer to each
 * other, so the order of the members matters.
 */
#pragma once

#include "display/control/CalibrationObservers.h"
#include "display/measurement/BaseDisplayController.h"

#include <calvera/calibrator.h>

#include <optional>

// The controller of the edition firm's monitors. The calibration library does the work; this gives it the user's
// targets and the instrument's readings, and puts what it reports into words.
class DisplayController : public BaseDisplayController {
    Q_OBJECT

public:
    using Options = DisplayProfileOptionsInfo;

    DisplayController(Options& options, const std::string& instrument);
    ~DisplayController() override;

    static QString errorMessage(int code);

    // --- Calibrating
    void noteConnectedDisplays() override;
    // The status is set in every case; after false it tells whether no monitor was found, several
    // were, or opening failed.
    bool openSelectedDisplay(Customization::eConnectStatus& status) override;
    // Always answers true.
    bool closeSelectedDisplay() override;
    bool initializeCalibration() override;
    void startCalibration() override;
    void cancelCalibration() override { _measureObserver.cancel(CanceledByUser); }
    // Sets the luminance alone. A failure to start is reported later through the event loop, not
    // during the call.
    void calibrateLuminance(double luminance) override;
    // Null is allowed and means that there is no reading; the library is answered all the same.
    void observerDone(YKCT::YxyColorValue* measured) override;
    bool isUsingContrastAdjustment() override { return _calibrator.isUsingContrastAdjustment(); }
    bool isUsingNPC() override { return _calibrator.isUsingNPC(); }
    void setStatusView(DisplayDDCPageView* view) override { _precalMessageObserver.setView(view); }
    bool handleCalibrationFailure(QWidget* parent, int statusCode) override;
    bool isAsBefore() override { return _calibrator.isAsBefore(); }
    void handleDeviceError() override;

    // --- Stored calibrations
    bool setCalibrationPath(const QString& folder) override {
        // If the folder isn't taken, displayNotSet() has the last word: where it answers true,
        // this counts as done.
        return _calibrator.stateSetCalibrationPath(folder) || _calibrator.displayNotSet();
    }
    bool calibrationPath(QString& folder) override { return _calibrator.stateCalibrationPath(folder); }
    bool isSaveCalibrationSupported() override { // an older one has a file already
        // The library is asked only after a calibration over DDC; without one the answer is true
        // at once.
        return !_options._ddcCalibrationDone || _calibrator.isSaveCalibrationSupported();
    }
    bool saveCalibration(const QString& profile) override;
    bool loadCalibration(const QString& profile) override;
    std::optional<bool> hasControlsOf(const QString& fingerprint) override;
    QString fingerprintOf(const QString& file) override;
    QString storedCalibration(const QString& fingerprint) override;
    bool isCalibrationLoaded() override { return _calibrator.stateIsCalibrationLoaded(); }
    bool scanForCalibrations(const QString& displayId, const QString& folder, QList<QFileInfo>& files) override;
    bool sendCalibration() override;
    bool sendCalibrationCancel() override;
    void endSending() override;
    void onSendCalibrationFinished(int statusCode) override;
    void updateProgress(int phase) override;
    void updateMessage(int phase) override;

    bool profileName(QString& name) override { return _calibrator.stateProfileName(name); }
    bool colorSpaceName(QString& name) override { return _calibrator.colorSpaceName(name); }
    bool whitePointName(QString& name) override;
    bool whitePoint(double& x, double& y) override { return _calibrator.whitePoint(x, y); }
    bool redPrimary(double& x, double& y) override { return _calibrator.redPrimary(x, y); }
    bool greenPrimary(double& x, double& y) override { return _calibrator.greenPrimary(x, y); }
    bool bluePrimary(double& x, double& y) override { return _calibrator.bluePrimary(x, y); }
    bool colorMatrix(std::vector<double>& matrix) override { return _calibrator.stateColorMatrix(matrix); }
    bool luminanceName(QString& name) override;
    bool luminance(double& candelas) override { return _calibrator.luminance(candelas); }
    bool gammaName(QString& name) override;
    bool gamma(double& exponent) override { return _calibrator.gamma(exponent); }

    // --- The monitor's own controls
    bool setHue(Options::eAxisColor axis, float value) override;
    bool setSaturation(Options::eAxisColor axis, float value) override;
    bool getHueSaturation(std::vector<unsigned char>& values) override;
    // Shows the preset that is selected in the options; false, with a line in the log, if it isn't
    // one of the two for calibrations.
    bool sendCurrentPreset() override;
    bool firmwareVersion(unsigned& major, unsigned& minor) override;
    bool isFirmwareVersionSupported() override { return _calibrator.isFirmwareVersionSupported(); }
    bool disableOsdControls() override { return _calibrator.sendDisableOsdControls(); }
    bool enableOsdControls() override { return _calibrator.sendEnableOsdControls(); }
    bool scanForDisplays(const QString& manufacturerId, std::vector<unsigned short>& connections) override;
    bool setCurrentDisplayDirect(const QString& manufacturerId, int connection) override;

    // --- Uniformity
    bool setConstantBrightness(bool constant) override;
    bool resetUniformity() override;
    bool setUniformityPrimaryMeasurements(QVector<_YKColor*>& targets, QVector<_YKColor*>& measured) override;
    bool setUniformityGridMeasurements(unsigned long rows, unsigned long columns, QVector<_YKColor*>& targets,
                                       QVector<_YKColor*>& measured) override;
    bool applyUniformityCorrection() override;
    bool applyColorSpace() override { return _calibrator.testApplyColorSpace(); }

private:
    // Given to the measure observer by cancelCalibration(), and comes back as the status code of
    // the run.
    static constexpr int CanceledByUser = 110;

    // False, and a line in the log, where the library raises its error.
    static bool guarded(const std::function<bool()>& operation);
    // Never PRESET_NONE: falls back to the first calibration preset.
    ColorCalibrator::eDisplayPreset ccCalibrationPreset() const;
    bool isOfAnotherScreen() const; // the open monitor
    static Options::eDisplayPreset presetOfDisplaysProfile(const DisplayProfileOptions& display);
    ColorCalibrator::eDisplayPreset formerPreset() const; // the same
    // For a run that left no usable calibration.
    void noteFormerPreset(const DisplayProfileOptions& display);
    // Answers its fingerprint.
    QString rememberCalibration(const DisplayProfileOptions& display, Options::eDisplayPreset preset);
    void keepCalibration(); // until it has a profile
    // Place counts through the six hues and then the six saturations, from 0 to 11.
    void noteEdit(std::size_t place, float value);
    bool setTargets();
    bool setWhitePoint();
    // The single end of every run, called by the observer's signal or directly when a run can't
    // begin.
    void onCalibrationComplete(int code);
    void onLuminanceMissed();
    void measurementTaken(const YKCT::MeasuredColorValue& value) override;
    void measurementFailed() override;
    // The destructor relies on it too, so it has to cope with observers that aren't attached.
    void detachSendObservers();

    // Shared by all controllers and not owned. What one of them sets or attaches there is still
    // there for the next.
    ColorCalibrator& _calibrator;
    // Has to stay ahead of the message observer, which is built with a reference to it and must be
    // destroyed first.
    ColorCalibratorMeasureObserver _measureObserver;
    PrecalMessageObserver _precalMessageObserver{_measureObserver};
    LoadCalibrationMeasureObserver _loadCalMeasureObserver;
    LoadCalibrationMessageObserver _loadCalMessageObserver{*this};
    // Empty until then, and emptied when a run starts. An empty value is not the same as false,
    // which means that the user accepted the luminance.
    std::optional<bool> _isLuminanceRefused; // once the user has been asked in this run
    QStringList _serialNumbers;              // of all connected displays
    // One byte for each value. Empty if the last reading failed, and edits then leave it empty.
    QByteArray _hueSaturation;               // of the shown preset, as the monitor gave it and was sent since
    float _progressTotal = 0;                // percent
    bool _constantBrightness = false;
    // Where a stored calibration goes: by its end the options may be of another display.
    DisplayProfileOptions _sentTo;
    // Kept beside the display for the same reason: the selected preset may have changed before
    // sending ends.
    Options::eDisplayPreset _sentPreset = Options::DisplayPreset_None;
};
