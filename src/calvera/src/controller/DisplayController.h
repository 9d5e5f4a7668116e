#pragma once

#include "controller/UniformityScaling.h"
#include "link/LoopbackConnection.h"
#include "run/CalibrateThread.h"
#include "state/CalibrationState.h"

#include <QPointer>
#include <QTimer>

namespace calvera {

// One monitor: its link, its calibration, the thread that works on it. A maker's subclass supplies the frames.
// While a run goes on, link and state are the worker's; ask idle() before touching them.
class DisplayController : public QObject {
public:
    using eDisplayPreset = ColorCalibrator::eDisplayPreset;
    using eAxisColor = ColorCalibrator::eAxisColor;
    enum eDataEncoding : int { SIGN_MAGNITUDE = 1, TWOS_COMPLEMENT = 2 };

    // Ends a run and closes the link at once, in whatever thread; the rest is deleted in the controller's own.
    struct Retire {
        void operator()(DisplayController* controller) const;
    };
    using Pointer = std::unique_ptr<DisplayController, Retire>;

    // How links are set up from now on; 0 keeps their defaults.
    struct LinkSettings {
        int clockSpeedKHz = 0;
        int latencyTimer = 0;
        bool fakeOpen = false;
    };
    static inline LinkSettings linkSettings{0, 0, false};

    // An unknown manufacturer raises CalException; a monitor that can't be opened gives null.
    static Pointer createController(const QString& manufacturer);
    static Pointer factory(const QString& manufacturer, int index);
    static Pointer factory(const QString& manufacturer, const QString& serialNumber);
    static bool notSupported(std::source_location where = std::source_location::current());
    ~DisplayController() override;

    // --- The link
    DisplayConnection& connection() const { return *_connection; }
    bool attachLoopback(IMessageObserver* observer);
    bool detachLoopback();
    virtual bool open(int index) = 0;
    virtual bool open(const QString& serialNumber) = 0;
    bool isOpen() const { return _displayConnection->isOpen(); }
    bool close();
    bool faultTolerantWrite(const Bytes& frame, const QString& label);
    bool matchSerialNumber(const QString& wanted); // whether the open monitor's holds it

    // --- Runs
    bool attach(IMeasureObserver* observer);
    bool detach();
    IMeasureObserver* observer() const { return _measureObserver; }
    bool start(CalibrateThread::eOperation operation, double luminance = 0);
    bool idle(); // waits for a run that is only tidying up
    CalibrateThread& calibrateThread() { return _calibrateThread; }
    void setWatchdogInterval(int milliseconds) { _monitorTimer.setInterval(milliseconds); }
    bool lutProgress(float& fraction) const;

    // --- The calibration and its file
    DisplayColorSpace* target(std::source_location where = std::source_location::current()); // logs when there is none
    QString calibrationFileForProfile(const QString& profile) const;
    bool stateSave(const QString& profile, const QString& identifier);
    bool stateLoad(const QString& profile, const QString& identifier);
    bool isFitToSend(const ChannelTables& tables, eLut stage) const;

    // --- Controls, set until they read back so
    bool sendBrightnessAndVerify(double value);
    bool sendContrastAndVerify(double value);
    bool receiveBrightnessAndRetry(double& value);
    bool receiveContrastAndRetry(double& value);
    virtual bool sendFactoryDefaultLuminance() { return sendBrightnessAndVerify(50); }
    bool sendMaxLuminance() { return sendBrightnessAndVerify(100); }
    bool restoreCurrentPreset();
    bool restoreFormerPreset(); // none: the current one stays

    // --- What a maker's monitors can do
    virtual bool isMultipleConnectionSupported() const = 0;
    virtual bool isSaveCalibrationSupported() const = 0;
    virtual bool isFirmwareVersionSupported() const = 0;
    virtual bool isUsingContrastAdjustment() const { return usingContrastAdjustment; }
    virtual bool useCoefficientScaling() const { return false; }
    virtual int lutCount(eLut stage) const = 0;

    // --- Its commands. Those that read may raise CalException.
    virtual bool sendDisableControls() = 0;
    virtual bool sendEnableControls() = 0;
    virtual bool sendBrightness(unsigned short value) = 0;
    virtual bool sendContrast(unsigned short value) = 0;
    virtual bool receiveBrightness(unsigned short& value) = 0;
    virtual bool receiveContrast(unsigned short& value) = 0;
    virtual bool sendCurrentPreset() = 0;
    virtual bool sendUniformity() = 0;
    virtual bool initializeUniformity() = 0;
    virtual bool sendHue(eAxisColor axis, unsigned char value) = 0;
    virtual bool sendSaturation(eAxisColor axis, unsigned char value) = 0;
    virtual bool getHueSaturation(Bytes& values) = 0;
    virtual bool firmwareVersion(unsigned char& major, unsigned char& minor) = 0;
    virtual bool getSerialNumber(QString& serialNumber) = 0;
    virtual bool isReadyToReceive() = 0;
    // Tables and matrix go into a colour state, which is opened, and then applied or closed without effect.
    virtual bool sendInitializeColorState() = 0;
    virtual bool sendLut(eLut stage, eChannel channel, const Table& table) = 0;
    virtual bool sendColorMatrix(const std::vector<double>& matrix) = 0;
    virtual bool receiveColorMatrix() = 0;
    virtual bool sendApplyColorState() = 0;
    virtual bool sendCloseColorState() = 0;
    bool isColorStateOpen() const { return _colorStateOpen; }
    virtual bool sendBadLengthCommand() = 0;
    virtual bool encodeMatrix(double value, unsigned short& code) = 0;
    virtual unsigned short encodeOn8BitScale(eLut stage, double value) = 0;

    CalibrationState state;
    UniformityScaling uniformity;
    eDisplayPreset currentPreset = ColorCalibrator::PRESET_NONE;
    eDisplayPreset formerPreset = ColorCalibrator::PRESET_NONE; // shown before a run
    std::optional<double> contrastRatio;                        // none: the monitor's own
    QList<CVAL::CalibrationPatch> demoPatches;
    struct {
        double minDiagonal = 0, maxDiagonal = 0, min = 0, max = 0;
    } matrixBounds;
    eDataEncoding matrixEncoding = TWOS_COMPLEMENT;
    bool luminanceCalibrationEnabled = true;
    bool constantBrightness = false;
    bool usingContrastAdjustment = true;
    bool usingNPC = false;
    bool readCommandsEnabled = true;
    bool encodingEnabled = true; // false: tables hold the monitor's own codes

protected:
    static constexpr int retryCount = 7;

    explicit DisplayController(std::unique_ptr<DisplayConnection> link);

    bool _colorStateOpen = false;
    std::atomic<int> _lutTotal = 0, _lutSent = 0; // blocks of the table being sent

private:
    struct Control;
    bool sendAndVerify(const Control& control, double value);
    bool receiveAndRetry(const Control& control, double& value);
    void requireComplete(const CalibrationState& loaded) const;
    void onEnableMonitor(bool enable);
    void onRefreshMonitor();
    void onMonitorTimeout();

    const std::unique_ptr<DisplayConnection> _displayConnection;
    LoopbackConnection _loopbackConnection;
    DisplayConnection* _connection;
    CalibrateThread _calibrateThread;
    QPointer<IMeasureObserver> _measureObserver;
    QTimer _monitorTimer; // the watchdog: cancels a run whose measurements don't come
};

} // namespace calvera
