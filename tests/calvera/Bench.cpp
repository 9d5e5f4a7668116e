/*
 * Gives the tests one simulated setting: a temporary home, a Qt application and simulated
 * instruments for the whole program, then an open monitor with an attached application for each
 * test of the fixture. A run asks that application for light, which it takes from the simulation
 * and hands back through done(), until complete() records the code that finish() waits for.
 * Teardown undoes faults before it closes the display, because the calibrator and the monitor
 * outlive the test.
 */
#include "Bench.h"

#include "state/CalibrationWriter.h"

namespace {

// Before the instruments, which live in it.
class Home : public testing::Environment {
    // QCoreApplication keeps references to argc and argv, so both are static. Its constructor may
    // adopt the user's locale, which is why LC_NUMERIC goes back to C afterwards.
    void SetUp() override {
        static int argc = 1;
        static char* argv[] = {const_cast<char*>("test_calvera"), nullptr};
        qputenv("HOME", QFile::encodeName(_folder.path()));
        _application.emplace(argc, argv);
        std::setlocale(LC_NUMERIC, "C");
    }
    void TearDown() override { _application.reset(); }

    QTemporaryDir _folder;
    std::optional<QCoreApplication> _application;
};

const auto* const home = testing::AddGlobalTestEnvironment(new Home);
const auto* const instruments = SimulatedInstruments::install("[Monitor]\n[Display]\nWhite=0.305 0.322\nGamma=2.35\n");

} // namespace

void Application::measure() {
    ++readings;
    const auto xyz = MonitorLight::of({_shown.R(), _shown.G(), _shown.B()});
    const auto [x, y] = MonitorLight::chromaticity(xyz);
    CVAL::YxyColorValue reading({xyz[1], x, y});
    if (!onReading || onReading(reading))
        done(reading);
}

void Application::complete(int code) {
    completions.push_back(code);
    // The callback is moved out before the call, so it runs once and may itself start another run.
    if (onComplete)
        std::exchange(onComplete, {})();
}

void Bench::SetUp() {
    ColorCalibrator::setWaitScaling([](int milliseconds) {
        if (onWait)
            onWait(milliseconds);
        return 0;
    });
    calibrator.attach(static_cast<IMessageObserver*>(&application));
    connect();
}

void Bench::TearDown() {
    calibrator.detach(static_cast<IMeasureObserver*>(&application));
    // This is static; left set, it would reach the next test with references to dead locals.
    onWait = {};
    monitor.operate("accept");
    monitor.operate("plug");
    calibrator.closeCurrentDisplay();
    calibrator.detach(static_cast<IMessageObserver*>(&application));
}

void Bench::connect() {
    ASSERT_TRUE(calibrator.setCurrentDisplayDirect("NVQ", 0));
    calibrator.attach(static_cast<IMeasureObserver*>(&application));
    calibrator.setCurrentPreset(ColorCalibrator::PRESET_CAL1);
    calibrator.stateSetCalibrationPath(folder.path());
    calibrator.testSetByteDelay(1);
}

void Bench::aimAt(ColorCalibrator::eDisplayColorSpace space, double luminance) {
    calibrator.setColorSpace(space);
    calibrator.setWhitePointIlluminant(ColorCalibrator::CIE_D65);
    calibrator.setGamma(2.2);
    calibrator.setLuminance(luminance);
}

// Gives -1 when the run did not start or six waits passed without a completion.
int Bench::finish(bool started) {
    application.completions.clear();
    for (int patience = 0; started && patience < 6; ++patience)
        if (waitFor([&] { return !application.completions.empty(); }))
            return application.completions.front();
    return -1;
}

void Bench::loadMadeUp() {
    calvera::CalibrationWriter::factory(madeUpCalibration(), "1.0")->write(folder.filePath("Office 24.1.icc.xml"));
    ASSERT_TRUE(calibrator.stateLoad("Office 24.1.icc", "SIM00000001"));
}

calvera::CalibrationState madeUpCalibration() {
    calvera::CalibrationState state;
    state.setProfileName("/profiles/Büro <1>.icc");
    state.displayIdentifier = "SIM00000001";
    state.setColorSpace(ColorCalibrator::SPACE_NTSC);
    state.colorSpace->setWhitePoint(0.31, 0.32);
    state.colorSpace->brightness = 37;
    state.setOptimumContrast(71.9);
    state.setColorMatrix({0.75, 0.25, 0, 0.125, 0.875, 0, -0.0625, 0.0625, 1});
    // Tables of stage 0 have 256 entries, the others 1024. A channel's top is 1000 lower than that
    // of the channel before it, so swapped channels show: channel 1 ends at 64535.
    for (const auto stage : calvera::stages)
        for (const auto channel : calvera::channels)
            for (int count = stage ? 1024 : 256, i = 0; i < count; ++i)
                state.tables[stage][channel].push_back((65535 - 1000 * channel) *
                                                       std::pow(i / (count - 1.), stage ? 0.45 : 2.2));
    return state;
}

std::string failureOf(const std::function<void()>& operation) {
    try {
        operation();
    } catch (const CalException& failure) {
        return failure.message.toStdString();
    }
    return "nothing raised";
}
