#pragma once

#include "state/CalibrationState.h"

#include <calvera/observers.h>

#include <condition_variable>
#include <functional>

namespace calvera {

class DisplayController;
class Matching;

// Every long operation on a monitor runs here. A step that fails or finds the run cancelled throws; however a run ends,
// it leaves the monitor tidy and then reports, once.
class CalibrateThread : public ObserverThread {
    Q_OBJECT

public:
    enum eOperation : int { CALIBRATION = 1, LUMINANCE, CONTRAST, SEND_CALIBRATION };

    explicit CalibrateThread(DisplayController& controller)
        : _controller(controller) {}

    void begin(eOperation operation, IMeasureObserver* observer, double luminance);
    bool isWorking() const { return _working; } // until it reports
    void proceed();                             // the answer that it waits for is there
    void cancel(int code);
    bool canceled() const;
    void stop(); // cancels, and waits for the end

    bool isAsBefore() const { return _isAsBefore; } // the monitor, after the last run
    bool isPresetSent() const { return _presetSent; }

    // Of the last search for a luminance.
    bool desiredLuminance(double& candelas) const;
    bool achievedLuminance(double& candelas) const;

signals:
    void sgDisplay();
    void sgMeasure();
    void sgLuminanceMissed();
    void sgComplete(int code);
    void sgEnableMonitor(bool enable); // the controller's watchdog

private:
    using Code = IMeasureObserver::eCompletion;
    using Phase = IMessageObserver::ePhase;

    // What a search for a luminance measures.
    struct White {
        std::array<double, 3> drive{255, 255, 255};     // need not be whole numbers
        double uncertainty = 0;                         // cd/m2, where it only stands in for the white to come
        double blackShare = 1;                          // the most that black can be of it
        std::optional<CVAL::YxyColorValue> brightest{}; // as it was read at full brightness
    };
    struct Backlight {
        int brightness;
        double luminance;
    };

    void run() override;
    int runOperation();
    void calibrationOpen();
    void rememberControls();
    int calibrationClose();
    static void step(bool succeeded, Code otherwise);
    void checkCanceled(const char* where);
    void watch(bool enable);
    void ask(void (CalibrateThread::*question)(), Code otherwise);
    // A failure is logged with that text.
    CVAL::YxyColorValue measure(const CVAL::RgbColorValue& target, Code otherwise, const char* failure);
    void sendTables(eLut stage, const ChannelTables& tables);

    void runCalibration();
    void setBacklight(const char* name, const char* action, const std::function<bool()>& send, Code otherwise);
    void measurePatches(Matching& matching, White& white);
    void loadResults(const Matching& matching);

    void runSendCalibration();

    bool setDesiredLuminance(const White& white);
    bool runLuminance(double candelas, const White& white); // false: the monitor isn't that bright
    void setLuminances(double desired, std::optional<double> achieved);
    Backlight findBrightness(double candelas, const White& white);
    void setBrightness(int brightness);
    bool seesOnlyTheScreen(const White& white, double luminance);
    bool staysInItsPlace(const White& white, int brightness);
    static bool areAlike(const CVAL::YxyColorValue& white, const CVAL::YxyColorValue& again);
    void runContrast();
    int findMaxContrast(const CVAL::RgbColorValue& color, int start);
    std::optional<int> searchContrast(const CVAL::RgbColorValue& color, int start);
    double luminanceAt(int contrast, const CVAL::RgbColorValue& color);

    DisplayController& _controller;
    eOperation _operation = CALIBRATION;
    IMeasureObserver* _observer = nullptr;
    double _targetLuminance = 0;
    bool _watched = false;
    bool _applied = false;                                    // the new tables are in force
    std::optional<double> _formerBrightness, _formerContrast; // until the new tables are in force
    std::atomic<bool> _working = false, _isAsBefore = true, _presetSent = false;

    mutable std::mutex _mutex; // never held while the monitor is spoken to
    std::condition_variable _wake;
    std::optional<int> _cancelCode;
    bool _waiting = false;
    std::optional<double> _desiredLuminance, _achievedLuminance;
};

} // namespace calvera
