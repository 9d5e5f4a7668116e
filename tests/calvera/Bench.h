#pragma once

#include "support/MonitorLight.h"
#include "support/SimulatedInstruments.h"

#include <calvera/calibrator.h>
#include <calvera/exceptions.h>
#include <calvera/observers.h>

#include <QTemporaryDir>
#include <gmock/gmock.h>

using Code = IMeasureObserver::eCompletion;
using Phase = IMessageObserver::ePhase;

// The application's part: it shows what it is told to, and has a perfect instrument on the screen.
class Application : public IMeasureObserver, public IMessageObserver {
public:
    void display() override { target(_shown); }
    void measure() override;
    void complete(int code) override;
    void update(const std::string& text) override { lines.push_back(text); }
    void statusUpdate(int code) override { phases.push_back(code); }

    std::function<bool(CVAL::YxyColorValue&)> onReading; // may spoil it; false keeps it back
    std::function<void()> onComplete;
    int readings = 0;
    std::vector<int> completions, phases;
    std::vector<std::string> lines;

private:
    CVAL::RgbColorValue _shown;
};

// The simulated monitor, chosen and open, with the application attached. Nothing waits.
class Bench : public testing::Test {
protected:
    void SetUp() override;
    void TearDown() override;

    void connect();
    void aimAt(ColorCalibrator::eDisplayColorSpace space = ColorCalibrator::SPACE_SRGB, double luminance = 120);
    int finish(bool started); // the code that the run ends with
    int calibrate() { return finish(calibrator.start()); }
    // Puts a calibration that was made up into the calibrator, by way of its file.
    void loadMadeUp();

    // Called on the thread that would wait, with the milliseconds.
    static inline std::function<void(int)> onWait;

    ColorCalibrator& calibrator = *ColorCalibrator::getInstance();
    simulation::Monitor& monitor = *simulation::world().monitor;
    Application application;
    QTemporaryDir folder;
};

namespace calvera {
class CalibrationState;
}
calvera::CalibrationState madeUpCalibration();

// The text of the CalException that it raises.
std::string failureOf(const std::function<void()>& operation);
