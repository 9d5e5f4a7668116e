/*
 * Drives whole runs against the simulated monitor, both those that send a stored calibration and
 * those that measure through the application. A test sets up a state, plants a fault, a cancel or
 * a false reading through operate(), onWait or onReading, and lets finish() wait for the code of
 * the run. Two demands recur: a calibration that fails puts the former preset back and unlocks the
 * controls, and a later run can still succeed. A luminance out of reach is the exception, as the
 * best setting found stays.
 */
#include "Bench.h"

#include "CurrentDisplay.h"

#include <list>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;

class Runs : public Bench {
protected:
    // What the monitor shows, and that the user can work with it.
    void expectAsBefore(const simulation::Preset& before) {
        EXPECT_TRUE(monitor.preset(1) == before);
        EXPECT_FALSE(monitor.calibrating());
        EXPECT_FALSE(monitor.locked());
    }

    // Leaves preset 1 with a known calibration and returns it for comparison by expectAsBefore. It
    // also replaces what the calibrator holds, so a test that calls calibrate() next sets its aim
    // in between.
    simulation::Preset sendMadeUp() {
        loadMadeUp();
        EXPECT_EQ(finish(calibrator.startSendCalibration()), Code::SUCCESS);
        return monitor.preset(1);
    }
};

TEST_F(Runs, AStoredCalibrationArrivesWholeThoughBlocksAreGarbled) {
    EXPECT_FALSE(calibrator.startSendCalibration()) << "nothing is loaded";
    monitor.operate("garble 5");
    const simulation::Preset preset = sendMadeUp();
    const auto sent = madeUpCalibration();
    EXPECT_EQ(preset.brightness, 37);
    EXPECT_EQ(preset.contrast, 71);
    EXPECT_THAT(preset.pipeline.matrix, ElementsAre(0.75, 0.25, 0, 0.125, 0.875, 0, -0.0625, 0.0625, 1));
    for (const auto stage : calvera::stages) {
        for (const auto channel : calvera::channels) {
            const auto& table = (stage ? preset.pipeline.post : preset.pipeline.pre)[channel];
            // One step of the monitor's resolution is tolerated, 1/4094 before the matrix and
            // 1/16383 after it.
            for (std::size_t i = 0; i < table.size(); ++i)
                ASSERT_NEAR(table[i], sent.tables[stage][channel][i] / 65535., stage ? 1. / 16383 : 1. / 4094);
        }
    }
    // 3 x 256 and 3 x 1024 entries are 3840, which at 16 per block makes 240. Blocks sent again
    // after garbling are not counted twice.
    EXPECT_EQ(std::ranges::count(application.phases, Phase::CAL_LUT_DATA_BLOCK), 240);
    EXPECT_FALSE(monitor.locked());
}

TEST_F(Runs, AFailureIsReportedOnceAndTheNextRunMayStartFromItsSlot) {
    loadMadeUp();
    monitor.operate("refuse F0 60 00");
    // Runs inside the report of the first failure, so that run must have let go of the monitor by
    // then. complete() empties onComplete before calling it, so the second completion does not
    // start a third run.
    application.onComplete = [&] {
        EXPECT_FALSE(monitor.locked());
        monitor.operate("accept");
        EXPECT_TRUE(calibrator.startSendCalibration());
    };
    finish(calibrator.startSendCalibration());
    ASSERT_TRUE(waitFor([&] { return application.completions.size() > 1; }));
    EXPECT_THAT(application.completions, ElementsAre(Code::INIT_COLOR_STATE_FAILED, Code::SUCCESS));
}

TEST_F(Runs, WhileOneGoesOnNothingDisturbsItAndAClosingWaits) {
    application.onReading = [&](auto&) {
        EXPECT_FALSE(calibrator.contrastCalibration());
        EXPECT_FALSE(calibrator.sendEnableOsdControls());
        // Accepted but put off: the display stays open and locked until the run is over, and the
        // run then closes it.
        EXPECT_TRUE(calibrator.closeCurrentDisplay());
        EXPECT_TRUE(monitor.locked());
        return true;
    };
    EXPECT_EQ(finish(calibrator.contrastCalibration()), Code::SUCCESS);
    EXPECT_FALSE(monitor.locked());
    EXPECT_FALSE(calibrator.closeCurrentDisplay()) << "the run has closed it";
    CVAL::YxyColorValue unasked;
    EXPECT_FALSE(application.done(unasked));
}

TEST_F(Runs, ChoosingAMonitorEndsTheRunOfTheFormerOne) {
    application.onReading = [](auto&) { return false; };
    ASSERT_TRUE(calibrator.startLuminanceCalibration(100));
    ASSERT_TRUE(waitFor([&] { return application.readings > 0; }));
    connect();
    EXPECT_FALSE(monitor.locked());
}

TEST_F(Runs, TheWatchdogEndsARunWithoutReadingsAndLeavesTheNextAlone) {
    auto& controller = *calvera::CurrentDisplay::instance().controller;
    controller.setWatchdogInterval(1);
    application.onReading = [](auto&) { return false; };
    EXPECT_EQ(finish(calibrator.contrastCalibration()), Code::MEASUREMENT_TIMEOUT);

    // Raised so that the watchdog is not what ends the next runs. The cancel code 110 comes back
    // unchanged as the result of the run.
    controller.setWatchdogInterval(40000);
    application.onReading = [&](auto&) { return application.cancel(110), false; };
    application.lines.clear();
    EXPECT_EQ(finish(calibrator.contrastCalibration()), 110);
    EXPECT_THAT(application.lines, Contains("stop monitor."));
    application.onReading = {};
    EXPECT_EQ(finish(calibrator.contrastCalibration()), Code::SUCCESS);
}

TEST_F(Runs, TheLuminanceIsFoundOrSaidToBeOutOfReach) {
    sendMadeUp();
    // Even full brightness falls short of 400, so the run fails, but it leaves brightness at 100
    // and reports the luminance reached there.
    EXPECT_EQ(finish(calibrator.startLuminanceCalibration(400)), Code::SET_LUMINANCE_FAILED);
    double desired = 0, achieved = 0;
    EXPECT_TRUE(calibrator.desiredLuminance(desired) && calibrator.achievedLuminance(achieved));
    EXPECT_EQ(desired, 400);
    EXPECT_EQ(achieved, MonitorLight::of({255, 255, 255})[1]);
    EXPECT_EQ(calvera::CurrentDisplay::instance().controller->target()->brightness, 100) << "the user may accept it";

    EXPECT_EQ(finish(calibrator.startLuminanceCalibration(80)), Code::SUCCESS);
    EXPECT_NEAR(MonitorLight::of({255, 255, 255})[1], 80, 1);

    monitor.operate("refuse 03 10");
    EXPECT_EQ(finish(calibrator.startLuminanceCalibration(120)), Code::DEFAULT_LUMINANCE_FAILED);
}

// --- With the colour engine

TEST_F(Runs, TheMonitorBecomesTheChosenSpace) {
    using namespace MonitorLight;
    aimAt(ColorCalibrator::SPACE_SRGB);
    // Setters after aimAt() override its D65 white and its gamma of 2.2, so they have to follow
    // it.
    calibrator.setGammaSrgb();
    ASSERT_EQ(calibrate(), Code::SUCCESS);
    expectToBe({sRGB.primaries, sRGB.white, 0});

    aimAt(ColorCalibrator::SPACE_ADOBE_RGB, 160);
    ASSERT_EQ(calibrate(), Code::SUCCESS);
    expectToBe({adobeRGB.primaries, adobeRGB.white, 2.2, 160});

    aimAt(ColorCalibrator::SPACE_CUSTOM, 80);
    calibrator.setRedPrimary(0.66, 0.325);
    calibrator.setGreenPrimary(0.25, 0.66);
    calibrator.setBluePrimary(0.16, 0.08);
    calibrator.setWhitePoint(5000.0);
    calibrator.setGamma(1.8);
    ASSERT_EQ(calibrate(), Code::SUCCESS);
    expectToBe({{{{0.66, 0.325}, {0.25, 0.66}, {0.16, 0.08}}}, {0.3457, 0.3587}, 1.8, 80});

    aimAt(ColorCalibrator::SPACE_NATIVE);
    ASSERT_EQ(calibrate(), Code::SUCCESS);
    expectToBe(native());
}

TEST_F(Runs, ACalibrationSentBackGivesTheSameLight) {
    aimAt();
    ASSERT_EQ(calibrate(), Code::SUCCESS);
    ASSERT_TRUE(calibrator.stateSave("/somewhere/Today.icc", "SIM00000001"));
    const simulation::Preset calibrated = monitor.preset(1);
    // Everything is overwritten, in the calibrator and in the monitor, so that the former light
    // can come from the saved file alone.
    connect();
    sendMadeUp();
    ASSERT_TRUE(calibrator.stateLoad("Today.icc", "SIM00000001"));
    ASSERT_EQ(finish(calibrator.startSendCalibration()), Code::SUCCESS);
    EXPECT_TRUE(monitor.preset(1) == calibrated);
}

TEST_F(Runs, ARefusedFrameOrAPulledCableLeavesTheMonitorAsItWas) {
    const simulation::Preset before = sendMadeUp();
    // Frames are given by their first bytes in hex, enough to tell one step from another: 03 10 00
    // 32 sets the backlight to 50 and 03 10 00 64 to 100, and the two have different failure
    // codes.
    const struct {
        const char* frame;
        Code code;
    } cases[] = {
        {"F0 55", Code::SET_PRESET_FAILED},
        {"F0 22", Code::SET_PRESET_FAILED},
        {"01 10", Code::DISABLE_CONTROLS_FAILED}, // it must say how it is set
        {"F0 60 00", Code::INIT_COLOR_STATE_FAILED},
        {"F0 28", Code::SET_UNIFORMITY_FAILED},
        {"03 10 00 32", Code::DEFAULT_LUMINANCE_FAILED},
        {"03 12 00 64", Code::SET_CONTRAST_FAILED},
        {"03 10 00 64", Code::MAX_LUMINANCE_FAILED},
        {"F0 34 12", Code::SEND_PRELUT_FAILED},
        {"F1 50", Code::SEND_PRELUT_FAILED},
        {"F0 20", Code::SEND_MATRIX_FAILED},
        {"F0 30 10", Code::SEND_POSTLUT_FAILED},
        {"F0 60 FF", Code::APPLY_COLOR_STATE_FAILED},
    };
    for (const std::string fault : {"refuse ", "unplug "}) {
        for (const auto& [frame, code] : cases) {
            SCOPED_TRACE(fault + frame);
            aimAt();
            monitor.operate(fault + frame);
            int waitedInVain = 0;
            // Sums the waits asked for while the cable is out. None is allowed: a vanished monitor
            // must end the run without retries that wait.
            onWait = [&](int milliseconds) { waitedInVain += milliseconds * (monitor.connection() == 0); };
            EXPECT_EQ(calibrate(), code);
            onWait = {};
            EXPECT_EQ(waitedInVain, 0);
            // Checked before the fault is lifted: with the frame still refused or the cable still
            // out, the monitor must already be as it was.
            expectAsBefore(before);
            monitor.operate("accept");
            monitor.operate("plug");
            connect();
        }
    }
    aimAt();
    EXPECT_EQ(calibrate(), Code::SUCCESS);
}

// Without replies nothing can be set and checked, nor set back.
TEST_F(Runs, AMonitorThatAnswersNothingIsLeftAloneWithoutWaitingForEver) {
    const simulation::Preset before = sendMadeUp();
    for (const auto start : {&ColorCalibrator::startSendCalibration, &ColorCalibrator::start}) {
        int waited = 0;
        onWait = [&](int milliseconds) { waited += milliseconds; };
        monitor.operate("mute");
        EXPECT_EQ(finish((calibrator.*start)()), Code::DISABLE_CONTROLS_FAILED);
        onWait = {};
        EXPECT_LT(waited, 15000);
        monitor.operate("accept");
        expectAsBefore(before);
        // The first start needs the loaded calibration and the second one an aim, so the aim is
        // set between them.
        aimAt();
    }
    EXPECT_EQ(calibrate(), Code::SUCCESS);
}

TEST_F(Runs, ACablePulledWhilePatchesAreMeasuredIsNoticedAtOnce) {
    aimAt();
    int readingsSince = 0;
    application.onReading = [&](auto&) {
        // Counting begins with the first patch, and the cable goes with it; a count of one at the
        // end shows that no further patch was asked for.
        if (application.phases.back() == Phase::CAL_MEASURE_PATCHES_1 && ++readingsSince == 1)
            monitor.operate("unplug");
        return true;
    };
    EXPECT_EQ(calibrate(), Code::SEND_PRELUT_FAILED);
    EXPECT_EQ(readingsSince, 1);
}

// Every step of a run has its waits; a cancel is tried in one of them after the other, in growing strides.
TEST_F(Runs, ACancelAtAnyMomentLeavesTheMonitorAsItWas) {
    const simulation::Preset before = sendMadeUp();
    for (const auto start : {&ColorCalibrator::startSendCalibration, &ColorCalibrator::start}) {
        // The moments are 1, 2, 4, 7, 11 and so on up to 709, close together early and sparse
        // later. A run with fewer waits than the moment would not be cancelled and would fail the
        // check.
        for (int moment = 1; moment < 900; moment += 1 + moment / 2) {
            SCOPED_TRACE(moment);
            onWait = [&, waits = 0](int) mutable {
                if (++waits == moment)
                    application.cancel(110);
            };
            EXPECT_EQ(finish((calibrator.*start)()), 110);
            expectAsBefore(before);
        }
        aimAt();
    }
}

TEST_F(Runs, OnlyOneThatSucceedsLeavesTheMonitorInAnotherPreset) {
    sendMadeUp();
    const simulation::Preset second = monitor.preset(2);
    // Preset 1 is where the monitor was and preset 2 the one to calibrate: a cancelled run goes
    // back to 1, a successful one stays in 2.
    calibrator.setFormerPreset(ColorCalibrator::PRESET_CAL1);
    calibrator.setCurrentPreset(ColorCalibrator::PRESET_CAL2);
    for (const auto start : {&ColorCalibrator::startSendCalibration, &ColorCalibrator::start}) {
        for (const int moment : {1, 5, 20, 80}) {
            SCOPED_TRACE(moment);
            onWait = [&, waits = 0](int) mutable {
                if (++waits == moment)
                    application.cancel(110);
            };
            EXPECT_EQ(finish((calibrator.*start)()), 110);
            EXPECT_EQ(monitor.presetNumber(), 1);
            EXPECT_TRUE(monitor.preset(2) == second);
            EXPECT_FALSE(monitor.locked());
        }
        // The lambda refers to moment, which is gone after the inner loop.
        onWait = {};
        if (start == &ColorCalibrator::startSendCalibration)
            aimAt();
    }
    EXPECT_EQ(calibrate(), Code::SUCCESS);
    EXPECT_EQ(monitor.presetNumber(), 2);
}

TEST_F(Runs, ReadingsThatNoMonitorGivesNeverBecomeTables) {
    const simulation::Preset before = sendMadeUp();
    const auto whileMeasuringPatches = [&](std::vector<double> Yxy) {
        aimAt();
        application.onReading = [&](CVAL::YxyColorValue& reading) {
            // Contrast readings stay true, or the run could stop before it reaches the patches.
            if (application.phases.back() != Phase::CAL_SET_CONTRAST)
                reading = CVAL::YxyColorValue(Yxy);
            return true;
        };
        const int code = calibrate();
        expectAsBefore(before);
        return code;
    };
    // Which step first finds equal readings useless is left open, so long as one does.
    EXPECT_THAT(whileMeasuringPatches({40, 0.33, 0.33}), // the instrument has fallen on the desk
                testing::AnyOf(Code::SET_PATCHES_FAILED, Code::GET_TARGETS_FAILED, Code::BUILD_TRANSFORM_FAILED));
    EXPECT_EQ(whileMeasuringPatches({NAN, 0.3, 0.3}), Code::INSTRUMENT_BAD_READING);

    aimAt();
    application.onReading = [&](CVAL::YxyColorValue& reading) { // slips between the rounds
        // The first round is true and what follows is 30 percent darker, so the rounds contradict
        // one another.
        if (application.phases.back() != Phase::CAL_SET_CONTRAST &&
            application.phases.back() != Phase::CAL_MEASURE_PATCHES_1)
            reading.setValue(0.7 * reading.Y(), reading.x(), reading.y());
        return true;
    };
    EXPECT_EQ(calibrate(), Code::INSTRUMENT_BAD_READING);
    expectAsBefore(before);

    // Contrast readings are black here too, unlike above, so the search for a contrast itself
    // fails.
    application.onReading = [](CVAL::YxyColorValue& reading) { return reading.setValue(0, 0, 0); };
    EXPECT_EQ(calibrate(), Code::SET_CONTRAST_FAILED);
    EXPECT_THAT(application.lines, Contains(HasSubstr("All contrast levels appear to clip the colors.")));
    expectAsBefore(before);
}

TEST_F(Runs, AWrongReadingDoesNotLeadASearchAstray) {
    for (const Phase phase : {Phase::CAL_SET_CONTRAST, Phase::CAL_SET_LUMINANCE}) {
        aimAt();
        application.onReading = [&, count = 0, before = CVAL::YxyColorValue()](auto& reading) mutable {
            // The true reading is kept before the swap below, so the third reading of the phase is
            // replaced by the true second one.
            const CVAL::YxyColorValue stale = std::exchange(before, reading);
            if (application.phases.back() == phase && ++count == 3)
                reading = stale;
            return true;
        };
        EXPECT_EQ(calibrate(), Code::SUCCESS);
        EXPECT_NEAR(MonitorLight::of({255, 255, 255})[1], 120, 1);
    }
}

TEST_F(Runs, WhatGoesWrongInTheSearchForTheLuminanceLeavesTheMonitorAsItWas) {
    const simulation::Preset before = sendMadeUp();
    // Three spoil the reading, and two act on the run while the reading stays true. Unplugging
    // comes last because the loop does not plug in again; TearDown does.
    const std::pair<std::function<void(CVAL::YxyColorValue&)>, int> mishaps[] = {
        {[](auto& reading) { reading.setValue(31, 0.35, 0.36); }, Code::INSTRUMENT_BAD_READING},              // lifted
        {[](auto& reading) { reading.setValue(reading.Y() + 4, 0.32, 0.33); }, Code::INSTRUMENT_BAD_READING}, // a lamp
        {[](auto& reading) { reading.setValue(0.7 * reading.Y(), reading.x(), reading.y()); },
         Code::INSTRUMENT_BAD_READING}, // slipped
        {[&](auto&) { application.cancel(110); }, 110},
        {[&](auto&) { monitor.operate("unplug"); }, Code::DEFAULT_LUMINANCE_FAILED},
    };
    for (const auto& mishap : mishaps) {
        aimAt();
        application.onReading = [&, count = 0](CVAL::YxyColorValue& reading) mutable {
            // The first reading of the phase stays true, so the mishap falls into a search that is
            // under way and has something to contradict.
            if (application.phases.back() == Phase::CAL_SET_LUMINANCE && ++count > 1)
                mishap.first(reading);
            return true;
        };
        EXPECT_EQ(calibrate(), mishap.second);
        expectAsBefore(before);
    }
}

TEST_F(Runs, UniformityDimsAllButTheDarkestCell) {
    aimAt();
    calibrator.setWhitePointNative();
    ColorCalibrator::Table scaling;
    EXPECT_EQ(failureOf([&] { calibrator.uniformityComputeScaling(scaling); }),
              "Primary measurements for uniformity have not been set.");
    const simulation::Display panel;
    // A list, because its elements do not move as it grows, and the pointers from ykUpdate() are
    // used after more have been added.
    std::list<CVAL::ColorValue> kept;
    const auto measured = [&](std::vector<simulation::Triple> colors, double backlight) {
        std::pair<QVector<_YKColor*>, QVector<_YKColor*>> lists;
        for (const auto& rgb : colors) {
            const auto xyz = simulation::xyz(panel.emission(rgb, backlight));
            lists.first << kept.emplace_back(YK_RGB, std::vector(rgb.begin(), rgb.end())).ykUpdate();
            lists.second << kept.emplace_back(YK_XYZ, std::vector(xyz.begin(), xyz.end())).ykUpdate();
        }
        return lists;
    };
    calibrator.uniformitySetGridSize(1, 3);
    auto [rgb, xyz] = measured({{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {255, 255, 255}, {0, 0, 0}}, 1);
    ASSERT_TRUE(calibrator.uniformitySetPrimaryMeasurements(rgb, xyz));
    for (int column = 0; column < 3; ++column) {
        auto [white, light] = measured({{255, 255, 255}}, column == 2 ? 0.8 : 1);
        ASSERT_TRUE(calibrator.uniformitySetGridMeasurements(0, column, white, light));
    }
    ASSERT_TRUE(calibrator.uniformityComputeScaling(scaling));
    ASSERT_EQ(scaling.size(), 3u * 7 * 3);
    // In the middle row of seven columns, 1 is a bright cell and 5 the one measured at 80 percent.
    // The bright cell comes down to 0.8 x 8191, about 6553, while the dark one stays near 8191.
    EXPECT_NEAR(scaling[3 * (7 + 1)], 0.8 * 8191, 80);
    EXPECT_NEAR(scaling[3 * (7 + 5)], 8191, 10);
    EXPECT_FALSE(calibrator.uniformitySetScaling(scaling)) << "these monitors take none";
}

} // namespace
