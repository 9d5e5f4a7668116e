#pragma once

#include "colour/Patch.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/PreCalModels.h"

#include <QTimer>

// Sets a built-in display, which has a backlight and no other control, to the user's luminance. Curves that correct the
// white point cost light: a second search makes up for it.
class AppleDisplayController : public BaseDisplayController {
    Q_OBJECT

public:
    AppleDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument);

    bool initializeCalibration() override; // false when there is no such display
    void startCalibration() override;
    void cancelCalibration() override { finish(true); }
    void handleDeviceError() override;
    bool isAsBefore() override { return _isPutBack; }

private:
    enum class Phase { Idle, FirstSearch, Primaries, SecondSearch, LastLook };
    enum class Search { Stopped, AtMinimum, AtMaximum, Halving, Reached };

    void search(Phase phase, double from, double target);
    void computeNextBrightness(double luminance);
    void adjustBrightnessAndMeasure();
    bool setBrightness(double brightness);

    void startSecondPhase();
    void showNextPatch();
    void computeTargetLuminance(const YKCT::MeasuredColorValue& white);
    void lookForInstrument(double white);

    void measurementTaken(const YKCT::MeasuredColorValue& value) override;
    void measurementFailed() override { handleDeviceError(); }
    bool endRun(bool putsBack); // the former brightness
    void finish(bool failed);

    PreCalBrightnessModel _model{_options};
    unsigned _service = 0; // of the display; 0: none
    Phase _phase = Phase::Idle;
    Search _search = Search::Stopped;
    float _brightnessBefore = 1;
    bool _isPutBack = false;
    double _minimum = 0, _maximum = 1, _brightness = 1;
    double _target = 0; // cd/m2
    double _reached = 0;
    QList<YKCT::Patch> _patches;
    int _patch = 0;
    QTimer _settling; // what was changed, before it is measured
};
