/*
 * Plays the automatic adjustment of a display from the profiling page to the finished profile on
 * simulated monitors, and checks the monitor's controls, the messages and the profile.
 * PlayedMonitor puts one monitor into the simulated world, OtherMonitorRun opens the workflow on
 * it, and three small fixtures choose the kind. A run begins with start, passes the adjustment
 * page and the test patches, and ends with finishRun or Escape; its message texts gather in boxes
 * until a test clears them. The world, the options and the instrument outlast a run, so tests put
 * back what later steps need.
 */
#include "display/measurement/DisplayUtility.h"
#include "display/othermonitors/BulwarkMeasureThread.h"
#include "display/othermonitors/EizoUtil.h"
#include "display/othermonitors/MonitorPoint.h"
#include "display/othermonitors/TessaryDDCCalibratorThread.h"
#include "display_measurement/MonitorLife.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"

#include <simulation/scene.h>
#include <simulation/world.h>

#include <QAbstractButton>
#include <QLabel>
#include <QSignalSpy>

#include <algorithm>
#include <cmath>

// "Automatic" for a monitor of another maker, from the start page to the profile.

namespace {

using simulation::OtherMonitor;
using testing::HasSubstr;
using Kind = std::unique_ptr<OtherMonitor> simulation::World::*;

// Only this monitor is there, before the window looks for displays.
struct PlayedMonitor {
    // The slots are emptied before the chosen one is filled, so a monitor left by an earlier test
    // can't be found in place of this one. Pointers to members of World let a fixture name its
    // slot as an argument.
    PlayedMonitor(Kind kind, const char* maker) {
        simulation::World& world = simulation::world();
        world.monitor.reset();
        for (const Kind other :
             {&simulation::World::ddcMonitor, &simulation::World::vendorMonitor, &simulation::World::builtInDisplay})
            (world.*other).reset();
        auto& made = world.*kind;
        made = std::make_unique<OtherMonitor>(simulation::OtherMonitorSettings{maker, maker, "1"});
        monitor = made.get();
    }

    // Without the curves of the graphics card
    simulation::Triple grey(double level) const {
        // Levels run from 0 to 255 and are equal in the three channels. The monitor turns them
        // into panel values and a backlight, the simulated display turns those into XYZ, and index
        // 1 of the result is the luminance.
        const simulation::PanelDrive panel = monitor->drive({level, level, level});
        return simulation::xyz(
            simulation::Display(simulation::world().settings.display).emission(panel.rgb, panel.backlight));
    }
    simulation::Triple white() const { return grey(255); }
    // The exponent that leads through black, level 128 and white, with black taken off first. At
    // gamma 2.2, level 128 gives 0.2195 of the range, and log 0.2195 / log 0.502 is 2.2 again.
    double gamma() const {
        const double black = grey(0)[1];
        return std::log((grey(128)[1] - black) / (white()[1] - black)) / std::log(128 / 255.0);
    }

    // Not owned: the unique_ptr in the world's slot keeps the monitor, and this pointer is dead
    // once that slot is reset or filled again.
    OtherMonitor* monitor;
};

// The order of the bases matters. PlayedMonitor is constructed first, so the monitor stands in the
// world by the time RunTest is constructed.
class OtherMonitorRun : protected PlayedMonitor, public RunTest {
protected:
    OtherMonitorRun(Kind kind, const char* maker)
        : PlayedMonitor(kind, maker) {
        adjustsByHand = false;
        DisplaySelector::getInstance()->setDisplayList({}); // as when screens have changed
        options._displayName.clear();
        goToMeasurement("btnDisplayProfiling");
        // The runs rely on this choice being made for them, since no test here clicks rbAutomatic.
        EXPECT_TRUE(part<QAbstractButton>("rbAutomatic")->isChecked());
        // The aims, set once the page is open. expectLuminanceAndWhite and finishRun hold fixed
        // numbers for these same aims, so they don't suit a test that aims elsewhere.
        options._luminance = 120;
        options._cieIlluminant = CIEIlluminant_D50;
    }
    // The options are one instance for the whole program, so D50 would otherwise reach the tests
    // that follow.
    ~OtherMonitorRun() override { options._cieIlluminant = CIEIlluminant_D65; }

    // Between two pages there is none, hence the test for null. The class is compared by its name
    // in the meta-object, and a page of a derived class counts too.
    static bool isOn(const char* pageClass) { return page() && page()->inherits(pageClass); }
    // Until the monitor is set and the test patches are measured.
    bool isAdjusted() {
        return goOn([] { return isOn("DisplayMeasureTestPatchesView"); });
    }
    // As the monitor stands before it is profiled, within the tolerances of its search
    void expectLuminanceAndWhite() const {
        // Read from the monitor without the graphics card's curves, so this shows what the
        // monitor's own controls have reached. The luminance may lie between 116.4 and 123.6, and
        // the chromaticity has to be that of D50 within 0.0025.
        const auto [X, Y, Z] = white();
        const double x = X / (X + Y + Z), y = Y / (X + Y + Z);
        EXPECT_NEAR(Y, 120, 0.03 * 120);
        EXPECT_NEAR(x, 0.3457, 0.0025);
        EXPECT_NEAR(y, 0.3585, 0.0025);
        std::printf("%.2f cd/m2, white %.4f %.4f\n", Y, x, y);
    }
    // To be called once the monitor is adjusted. A failed ASSERT leaves this function alone and
    // not the test that calls it.
    void finishRun() {
        ASSERT_TRUE(goOn()) << instruction().toStdString();
        EXPECT_EQ(said(), "");
        // 118.5 to 121.5, which is narrower than the 3.6 to either side that the monitor is
        // allowed before it is profiled.
        EXPECT_NEAR(options._measuredWhite.Y(), 120, 1.5);
        std::printf("%.2f cd/m2 with its profile\n", options._measuredWhite.Y());
        EXPECT_TRUE(options._profileBuilt);
    }
    void createProfile() {
        click("createProfileButton");
        // The label is compared with the text for 120 cd/m2, so a run with another aim would wait
        // here in vain.
        ASSERT_TRUE(waitFor([&] { return text("lblAchievedLuminance") == "120 cd/m²"; })) << said();
    }
    // One text for all messages since the last clear: a part can be looked for in any of them, and
    // an empty string means that none came.
    std::string said() const { return boxes.join('\n').toStdString(); }
    // One run that ends in this message, back on the page before. The fault comes when the search begins.
    void expectFailure(const char* message, const std::function<void()>& fault = [] {}) {
        SCOPED_TRACE(message);
        // Needs an empty list of messages, for an older one would end the wait below too early and
        // spoil the count. The list is cleared at the end, so calls can follow one another.
        start();
        ASSERT_TRUE(goOn([] { return isOn("DisplayDDCPageView"); })) << said();
        // The default does nothing. It serves failures that are prepared beforehand, such as an
        // unplugged monitor or an aim out of reach.
        fault();
        ASSERT_TRUE(waitFor([&] { return !boxes.isEmpty() && isOn("DisplayInstructionPageView"); }));
        // A failure has to be told once; a second message about the same cause would be counted
        // here.
        EXPECT_EQ(boxes.size(), 1);
        EXPECT_THAT(said(), HasSubstr(message));
        press(Qt::Key_Escape);
        ASSERT_TRUE(waitFor([] { return !page(); }));
        boxes.clear();
    }
    static constexpr char atTarget[] = "screen 183 183 183"; // 120 cd/m2, whatever the monitor does
    // A brightness below 1 is taken as the sign that the search has begun to set the monitor. That
    // holds as long as the monitor starts at full brightness; from a lower one this is true as
    // soon as the page is there.
    bool isUnderWay() const {
        return goOn([&] { return isOn("DisplayDDCPageView") && monitor->controls().brightness < 1; });
    }
};

struct DdcMonitor : OtherMonitorRun {
    DdcMonitor()
        : OtherMonitorRun(&simulation::World::ddcMonitor, "DDC") {}
};

TEST_F(DdcMonitor, GetsTheLuminanceAndTheWhitePoint) {
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    expectLuminanceAndWhite();
    finishRun();
}

TEST_F(DdcMonitor, EveryFailureEndsInItsMessageAndTheNextRunWorks) {
    // The state that the monitor must have again after a run that failed or was stopped. It also
    // serves to put the monitor back by hand where a step has left it otherwise.
    const OtherMonitor::Controls before = monitor->controls();
    // Delays a fault until the search has changed the brightness. The returned function holds its
    // own copy of the fault, since the argument is gone when expectFailure calls it.
    const auto amidst = [&](const std::function<void()>& fault) {
        return [=, this] {
            ASSERT_TRUE(isUnderWay());
            fault();
        };
    };
    expectFailure("The device encountered an error", amidst([] { operate("lucern3", "fail Measure 63"); }));
    // The instrument failed but the monitor could still be reached, so its controls have to be
    // back.
    EXPECT_TRUE(monitor->controls() == before);
    expectFailure("The display no longer answers.", amidst([&] { monitor->operate("unplug"); }));
    // The monitor is still unplugged from the line before, so this run needs no fault of its own.
    expectFailure("The display cannot be adjusted automatically.");
    monitor->operate("plug");
    // Puts the controls back by hand after the unplugged run. isUnderWay would otherwise see the
    // brightness of the broken search and let the next fault come too early.
    monitor->set(before);
    // The instrument now reads one fixed grey whatever the monitor shows, as if it lay elsewhere.
    // "screen probe" below makes it follow the monitor again.
    expectFailure("The instrument doesn't lie on the display.", [] { operate("lucern3", "screen 90 90 90"); });
    operate("lucern3", "screen probe");
    monitor->set(before);
    // The harder case: the fixed reading is just what is aimed at, so a search that looks at the
    // luminance alone would be content with it.
    expectFailure("The instrument doesn't lie on the display.", amidst([] { operate("lucern3", atTarget); }));
    operate("lucern3", "screen probe");
    // More than this monitor can give. The aim goes back to 120 afterwards, because the complete
    // runs below are checked against it.
    options._luminance = 400;
    expectFailure("Could not achieve the desired luminance.");
    options._luminance = 120;

    // Stopped while the search is under way, the run has to leave the controls as they were.
    start();
    ASSERT_TRUE(isUnderWay());
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_TRUE(monitor->controls() == before);
    boxes.clear();
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    press(Qt::Key_Escape);
    // Stopped after the adjustment, this monitor keeps its new settings. So there is one message
    // more than VendorMonitor gets at the same point, where the former settings come back.
    ASSERT_TRUE(waitFor([&] { return boxes.size() == 2; }));
    EXPECT_THAT(said(), HasSubstr("no longer fit")) << "nobody puts its settings back";
    boxes.clear();
    // After all these failures a whole run still has to succeed, on the same window and the same
    // monitor.
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    finishRun();
}

// Its library knows first that the desktop has moved.
TEST_F(DdcMonitor, IsAwaitedAtItsNewPlace) {
    // Declared before the calibrator, which works with both, so that they are destroyed after it.
    QMutex mutex;
    QWaitCondition measured;
    TessaryDDCCalibratorThread calibrator(mutex, measured);
    CalTargetDisplayBulwark target;
    ASSERT_TRUE(TessaryDDCWrapper::tessaryDDCInit(&target, &calibrator));
    QSignalSpy begun(&calibrator, &TessaryDDCCalibratorThread::sgTakeMeasurement);
    QSignalSpy finished(&calibrator, &TessaryDDCCalibratorThread::sgFinished);
    // A place where the monitor isn't. The calibration below has to wait for the right one instead
    // of failing.
    calibrator.setPlace({-500, 0});
    calibrator.startThread({-1, 120, 0.3457, 0.3585});
    // The calibration blocks while it waits, so it gets a thread of its own and the test stays
    // free to move the place.
    const std::unique_ptr<QThread> run(QThread::create([&] { calibrator.onPerformDDCCalibration(); }));
    run->start();
    // wait gives false while the thread still runs: after 200 ms it has neither failed nor
    // finished.
    EXPECT_FALSE(run->wait(200));
    calibrator.setPlace(monitorPoint(options._displayId));
    // Either signal ends the wait. A calibration that fails at the new place is then seen at once
    // in the next line, not after a timeout.
    EXPECT_TRUE(waitFor([&] { return !begun.isEmpty() || !finished.isEmpty(); }));
    EXPECT_EQ(finished.size(), 0);
    // Has to come before the wait. Nobody here takes the measurement that the calibrator asks for,
    // so without it the thread wouldn't end, and a QThread must not be destroyed while it runs.
    calibrator.giveUp();
    run->wait();
}

struct BuiltInDisplay : OtherMonitorRun {
    BuiltInDisplay()
        : OtherMonitorRun(&simulation::World::builtInDisplay, "APP") {}
};

// Its curves make the white point, for which it has light to spare.
TEST_F(BuiltInDisplay, GetsTheLuminance) {
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    // The monitor is left brighter than the aim, since the curves take light away to make the
    // white point. 120 of 133 is about 0.9, and finishRun then finds 120 with the curves in place.
    EXPECT_NEAR(white()[1], 133, 3);
    finishRun();
}

TEST_F(BuiltInDisplay, EveryFailureEndsInItsMessageAndTheNextRunWorks) {
    expectFailure("The device encountered an error", [] { operate("lucern3", "fail Measure 63"); });
    monitor->operate("unplug");
    expectFailure("The display cannot be adjusted automatically.");
    monitor->operate("plug");
    // Away from full brightness, so that a monitor with its settings back can be told from one
    // that was just turned up.
    monitor->operate("brightness 25");
    const OtherMonitor::Controls before = monitor->controls();
    options._luminance = 400;
    // The message names the limit, and the controls are untouched afterwards.
    expectFailure("The monitor can only go as high as 250");
    EXPECT_TRUE(monitor->controls() == before);
    options._luminance = 120;
    start();
    // isUnderWay would be of no use here, since the brightness of 0.25 is below 1 from the start.
    // A change from the former controls is awaited instead.
    ASSERT_TRUE(goOn([&] { return !(monitor->controls() == before); }));
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_TRUE(monitor->controls() == before);
    boxes.clear();
    expectFailure("Could not achieve the desired luminance.", [&] { // by an instrument that stands still
        // The second condition makes up for the start at 0.25: the brightness must have been
        // raised before the instrument is made to stand still.
        ASSERT_TRUE(goOn([&] { return isUnderWay() && monitor->controls().brightness > 0.25; }));
        operate("lucern3", "screen 255 255 255");
    });
    operate("lucern3", "screen probe");
    // With the native white point there is no white to miss, so the fixed reading at the aimed
    // luminance has to be noticed by its standing still. The type is put back below for the
    // complete run.
    options._whitePointType = WhitePointType_Native;
    expectFailure("The instrument doesn't lie on the display.", [&] {
        ASSERT_TRUE(goOn([&] { return isUnderWay() && monitor->controls().brightness > 0.25; }));
        operate("lucern3", atTarget);
    });
    options._whitePointType = WhitePointType_CIEIlluminant;
    operate("lucern3", "screen probe");
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    finishRun();
}

TEST_F(RunTest, AThreadHasOneReadingTakenAndSaysWhenTheInstrumentEndsIt) {
    BulwarkMeasureThread thread("lucern3");
    QSignalSpy finished(&thread, &BulwarkMeasureThread::sgFinished);
    operate("lucern3", "screen 255 255 255");
    thread.startThread();
    // The reading is there before the thread ends: the thread stays alive with it until allDone.
    ASSERT_TRUE(waitFor([&] { return thread.reading().has_value(); }));
    EXPECT_NEAR(thread.reading()->Y(), 250, 1);
    EXPECT_TRUE(thread.isRunning());
    thread.allDone();
    ASSERT_TRUE(waitFor([&] { return finished.size() == 1; }));
    // The argument of the signal tells a fault from a regular end, false being the regular one.
    // takeFirst also empties the spy, so the loop below can wait for a size of 1 again.
    EXPECT_FALSE(finished.takeFirst().first().toBool());

    for (const char* const fault : {"fail Measure 63", "unplug"}) {
        operate("lucern3", fault);
        thread.startThread();
        ASSERT_TRUE(waitFor([&] { return finished.size() == 1; })) << fault;
        EXPECT_TRUE(finished.takeFirst().first().toBool()) << fault;
        // The same thread object is started again, so the reading of 250 from the first start must
        // be gone.
        EXPECT_FALSE(thread.reading());
    }
    // Both commands are needed, for the loop has left the instrument unplugged and it was reading
    // a fixed white before that.
    operate("lucern3", "plug");
    operate("lucern3", "screen probe");
}

struct VendorMonitor : OtherMonitorRun {
    VendorMonitor()
        : OtherMonitorRun(&simulation::World::vendorMonitor, "VEN") {}
};

TEST_F(VendorMonitor, KeepsItsSettingsFromBeforeAndAfter) {
    const OtherMonitor::Controls before = monitor->controls();
    // A gamma that this monitor doesn't take over. The checks below expect that it stays at 2.2
    // and that the page says so.
    options._gammaType = GammaType_Custom;
    options._gammaValue = 1.8;
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    expectLuminanceAndWhite();
    finishRun();
    click("_nextButton");
    // Making the profile needs the monitor's settings of this run. Unplugged, it can't get them,
    // so no luminance may be claimed as achieved.
    monitor->operate("unplug");
    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME); // for which monitors are looked for again
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return !boxes.isEmpty(); }));
    EXPECT_EQ(said(), "Failed to restore the calibration settings.");
    EXPECT_EQ(text("lblAchievedLuminance"), "n/a");
    monitor->operate("plug");
    createProfile();
    expectLuminanceAndWhite(); // as the page says
    // The 1.8 asked for would lie far outside this tolerance.
    EXPECT_NEAR(gamma(), 2.2, 0.02);
    const QList<QLabel*> labels = window->findChildren<QLabel*>();
    EXPECT_TRUE(std::ranges::any_of(labels, [](const QLabel* label) {
        return label->isVisible() && label->text() == "Tone curve: the display has kept its own, gamma 2.2.";
    }));

    QString error;
    EXPECT_FALSE(EizoUtil::getInstance().setDisplayLutsFromProfile(1, profile(), error)) << "there is no second screen";

    const OtherMonitor::Controls after = monitor->controls();
    EXPECT_EQ(after.tables[1].back(), 1) << "those of the profile";
    // Switches between the settings from before the calibration and those of the profile, and
    // gives back what the monitor then has.
    const auto show = [&](bool isBefore) {
        QString error;
        EXPECT_TRUE(DisplayUtility::installProfileAndSetDisplayLuts(profile(), 0, isBefore, error))
            << error.toStdString();
        return monitor->controls();
    };
    EXPECT_TRUE(show(true) == before);
    EXPECT_TRUE(show(false) == after);
    // Left at the former settings on purpose: going home and back has to bring the monitor to
    // those of its profile.
    show(true);
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    EXPECT_TRUE(monitor->controls() == after) << "the profile that the display has belongs to them";

    boxes.clear();
    options._luminance = 80;
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    // Shows that the run at 80 did change the monitor. Otherwise the comparison after Escape would
    // hold even if nothing were put back.
    EXPECT_FALSE(monitor->controls() == after);
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_TRUE(monitor->controls() == after);
    EXPECT_EQ(said(), "Stop measuring?");
}

using DdcMonitorsLife = MonitorLife<DdcMonitor>;
using VendorMonitorsLife = MonitorLife<VendorMonitor>;
using BuiltInDisplaysLife = MonitorLife<BuiltInDisplay>;

TEST_F(DdcMonitorsLife, KeepsItsProfileTrue) {
    live();
}

TEST_F(DdcMonitorsLife, AnAdjustmentToTheSameAimsLeavesItsProfileTrue) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    // The run is stopped at two points: right after the adjustment, and in the midst of the
    // patches. A step is either the class of a page or a part of its instruction, so both are
    // tried. The space after 30 keeps 300 from matching.
    for (const char* const step : {"DisplayMeasureTestPatchesView", "Patch 30 "}) {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        options._luminance = 120;
        options._cieIlluminant = CIEIlluminant_D65;
        boxes.clear();
        start();
        ASSERT_TRUE(goOn([&] { return isOn(step) || (page() && instruction().contains(step)); })) << said();
        press(Qt::Key_Escape);
        ASSERT_TRUE(waitFor([] { return !page(); }));
        EXPECT_THAT(said(), testing::Not(HasSubstr("no longer fit")));
        expectTruth(step);
    }
}

// On the way from one page to the next, and without a page that would see it.
TEST_F(DdcMonitorsLife, ControlsMayBeTurnedAtAnyTime) {
    // Once the run is stopped after the turn, and once it goes on to its end.
    for (const bool isStopped : {true, false}) {
        calibrateTo(CIEIlluminant_D65, 120);
        createProfile();
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        click("rbManual");
        boxes.clear();
        start();
        ASSERT_TRUE(goOn([] { return isOn("DisplayManualPageView"); }));
        // A first reading has come, so the manual page is at work before its text is noted.
        ASSERT_TRUE(waitFor([&] { return options._currentLuminance > 0; }));
        const QString first = instruction().section('\n', 0, 2);
        // The first three lines stand for the page. When they change, the next page has just come,
        // and that is the moment at which the control is turned.
        ASSERT_TRUE(goOn([&] { return !instruction().startsWith(first); }));
        PlayedMonitor::monitor->operate("brightness 20");
        ASSERT_TRUE(goOn([&] { return !page() || (isStopped && instruction().contains("Patch 30 ")); }));
        if (isStopped) {
            press(Qt::Key_Escape);
            ASSERT_TRUE(waitFor([] { return !page(); }));
        }
        window->onHomeButtonClicked();
        EXPECT_THAT(said(), HasSubstr("no longer fit"));
        boxes.clear();
        // Back to full brightness, so that the second pass can calibrate as the first did.
        PlayedMonitor::monitor->operate("brightness 100");
    }
}

TEST_F(VendorMonitorsLife, KeepsItsProfileTrue) {
    live();
}

TEST_F(VendorMonitorsLife, TriedTwiceInVainItIsAsItWas) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    const OtherMonitor::Controls before = PlayedMonitor::monitor->controls();
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    options._luminance = 400;
    boxes.clear();
    start();
    // The first failure leads back to the instruction page, from where goOn tries again. Had the
    // second try noted the monitor as it found it after the first, Escape might bring back the
    // wrong settings.
    for (const int tries : {1, 2})
        ASSERT_TRUE(goOn([&] { return boxes.size() == tries && isOn("DisplayInstructionPageView"); })) << said();
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_TRUE(PlayedMonitor::monitor->controls() == before);
    EXPECT_THAT(said(), testing::Not(HasSubstr("no longer fit")));
}

// Each measurement is profiled with the monitor as it was for that one.
TEST_F(VendorMonitorsLife, AReopenedWorkflowGetsNoOtherRunsSettings) {
    const QTemporaryDir folder;
    calibrateTo(CIEIlluminant_D65, 120);
    // Saved before the profile is made, so the file has the measurements and each reopening makes
    // the profile from them.
    emit window->sgSaveWorkFlow(folder.filePath("First.dwxf"));
    createProfile();
    const auto profileAgain = [&](const char* when) {
        boxes.clear();
        emit window->sgLoadWorkFlow(folder.filePath("First.dwxf"));
        createProfile();
        EXPECT_THAT(said(), testing::Not(HasSubstr("Failed")));
        expectTruth(when);
    };
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    // Another run sets the monitor to 60. Its settings must not be used for the first workflow's
    // profile.
    options._luminance = 60;
    start();
    ASSERT_TRUE(isAdjusted()) << said();
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    profileAgain("after a run that was given up");
    // A new window alone would still find the settings in this instance. Forgetting them leaves
    // what a freshly started program would have.
    EizoUtil::getInstance().forgetSettings(); // which lives as long as the program
    restart();
    profileAgain("after a restart");
}

// It has its former settings back when the run is left. Whatever its controls did meanwhile is gone with it.
TEST_F(VendorMonitorsLife, FitsAgainAfterARunInWhichItWasTurned) {
    calibrateTo(CIEIlluminant_D50, 160);
    createProfile();
    for (const bool isTurnedBack : {true, false}) {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        options._luminance = 80;
        start();
        ASSERT_TRUE(isAdjusted()) << said();
        const OtherMonitor::Controls set = PlayedMonitor::monitor->controls();
        PlayedMonitor::monitor->operate("brightness 20");
        // The turn has to be noticed before it is undone, otherwise the first pass would test
        // nothing.
        ASSERT_TRUE(waitFor([&] { return options._isTurned; }));
        if (isTurnedBack)
            PlayedMonitor::monitor->set(set);
        ASSERT_TRUE(goOn()) << said();
        boxes.clear();
        window->onHomeButtonClicked();
        restart();
        EXPECT_FALSE(heard("no longer fit"));
        expectTruth("left without a profile");
    }
}

TEST_F(VendorMonitorsLife, SaysSoWhenItWasKilledWhileBeforeWasShown) {
    calibrateTo(CIEIlluminant_D50, 80);
    createProfile();
    boxes.clear();
    QString error;
    ASSERT_TRUE(DisplayUtility::installProfileAndSetDisplayLuts(profile(), 0, true, error)) << error.toStdString();
    // Taken while the former settings are shown, as they would be found after the program was
    // killed at this moment.
    const QByteArray noted = notes();
    const OtherMonitor::Controls shown = PlayedMonitor::monitor->controls();
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    EXPECT_EQ(said(), "");
    EXPECT_FALSE(PlayedMonitor::monitor->controls() == shown);
    // Leaving the page has put the monitor right, so the state at the kill is made again: first
    // the controls, then the notes from that time.
    PlayedMonitor::monitor->set(shown);
    startAgainWith(noted);
    expectTruth("killed");
}

TEST_F(VendorMonitorsLife, GetsAnotherProfileThoughBeforeIsShown) {
    calibrateTo(CIEIlluminant_D50, 80);
    createProfile();
    const OtherMonitor::Controls after = PlayedMonitor::monitor->controls();
    part<QAbstractButton>("baButton")->click();
    part<QAbstractButton>("beforeButton")->click();
    // Makes sure that the former settings are really shown when the second profile is made.
    EXPECT_FALSE(PlayedMonitor::monitor->controls() == after);
    boxes.clear();
    createProfile();
    EXPECT_THAT(said(), testing::Not(HasSubstr("set differently")));
    expectTruth("made once more");
}

// It was dimmed while nobody measured it.
TEST_F(DdcMonitorsLife, ALittleDimmerItHasNoProfile) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    window->onHomeButtonClicked();
    const double white = PlayedMonitor::white()[1];
    // Goes down from 100 in steps of one percent and stops once the white has at most 93 % of its
    // calibrated luminance, whatever brightness the calibration had chosen.
    for (int percent = 100; PlayedMonitor::white()[1] > 0.93 * white; --percent)
        PlayedMonitor::monitor->operate("brightness " + std::to_string(percent));
    goToMeasurement("btnDisplayProfiling");
    click("rbNone");
    click("btnStartMeasurement");
    ASSERT_TRUE(goOn()) << said();
    boxes.clear();
    window->onHomeButtonClicked();
    EXPECT_THAT(said(), HasSubstr("no longer fit"));
    expectTruth("dimmed");
}

// What a display shows by itself says nothing of the same one as a projector.
TEST_F(DdcMonitorsLife, AsAProjectorItHasAProfileOfItsOwn) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    window->onHomeButtonClicked();
    // Far from the calibrated brightness, so the display measured below can't agree with its first
    // profile by chance.
    PlayedMonitor::monitor->operate("brightness 40");
    goToMeasurement("btnProjectorProfiling");
    start();
    ASSERT_TRUE(goOn()) << said();
    createProfile();
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    click("rbNone");
    click("btnStartMeasurement");
    ASSERT_TRUE(goOn()) << said();
    boxes.clear();
    window->onHomeButtonClicked();
    // The profile made last is the projector's, and the measurement of the display isn't held
    // against it.
    EXPECT_THAT(said(), testing::Not(HasSubstr("no longer fit")));
}

// Its maker's library may know a monitor and not be able to set it.
TEST_F(DdcMonitorsLife, KeepsWhatItIsProfiledWithAlthoughItsMakersLibraryHasTried) {
    auto& makers = simulation::world().vendorMonitor;
    // A second slot is filled beside the DDC monitor, so two libraries know the same screen.
    makers = std::make_unique<OtherMonitor>(simulation::OtherMonitorSettings{"VEN", "VEN", "1"});
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    expectTruth("calibrated");
    makers->operate("brightness 34"); // it is one monitor
    QString error;
    for (const bool isBefore : {true, false})
        EXPECT_TRUE(DisplayUtility::installProfileAndSetDisplayLuts(profile(), 0, isBefore, error))
            << error.toStdString();
    window->onHomeButtonClicked();
    // Switching between before and after has gone through DDC alone. A change by the maker's
    // library would show in this value.
    EXPECT_EQ(makers->controls().brightness, 0.34);
    // The world outlasts the test, and the slot was filled by hand.
    makers.reset();
}

// Which this one can't read. Without its profile nobody could bring the monitor back to it.
TEST_F(DdcMonitorsLife, KeepsTheProfileOfAnotherEditionsCalibration) {
    const QString calibration = "abc:50:70";
    // Measures the monitor without adjusting it and makes a profile, which carries the foreign
    // calibration if asked for.
    const auto profileAsItIs = [&](bool isCalibrated) {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        click("rbNone");
        click("btnStartMeasurement");
        ASSERT_TRUE(goOn()) << said();
        if (isCalibrated) {
            CalibratedMonitors::hold(options._displayHardwareId, DisplayProfileOptionsInfo::DisplayPreset_Calibration1,
                                     calibration);
            options._monitorCalibration = calibration;
            options._useLinearVideoLuts = true;
        }
        createProfile();
    };
    profileAsItIs(true);
    ASSERT_EQ(DisplayProfileUtil::monitorCalibration(profile()), calibration);
    // Noted before the second profile is made, which takes over this file name.
    const QFileInfo former(profile());
    profileAsItIs(false);
    EXPECT_EQ(QFileInfo(profile()).fileName(), former.fileName());
    // The former profile has moved aside: a file X.icc is now found as X (2).icc, with its
    // calibration still in it.
    EXPECT_EQ(DisplayProfileUtil::monitorCalibration(former.path() + '/' + former.completeBaseName() + " (2).icc"),
              calibration);
}

TEST_F(BuiltInDisplaysLife, KeepsItsProfileTrue) {
    live();
}

} // namespace
