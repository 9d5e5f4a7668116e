/*
 * Runs the display profiling pages against a monitor and an instrument that obey commands such as
 * "unplug", and checks the monitor's presets, the messages shown and the resulting ICC profile. A
 * typical test goes to the measurement page, sets options, starts a run, lets goOn() carry it to
 * some condition or to its end, and then creates the profile. Message boxes collect in boxes, from
 * which said() gets its text, so tests clear them before the step whose messages matter. Automatic
 * covers single runs; EditionMonitor builds on it to follow profiles and calibrations through
 * restarts, changes of preset and reloading. Some choices land in settings singletons that outlive
 * a test and have to be put back.
 */
#include "MonitorTest.h"
#include "display_measurement/MonitorLife.h"

#include "colour/DisplayChanges.h"
#include "foundation/ChromaforgeSettings.h"
#include "records/CalibratedMonitors.h"
#include "shell/OutdatedProfiles.h"
#include "widgets/RowanStyleSliderWidget.h"
#include "workflow/WorkspaceUtilities.h"

#include <calvera/calibrator.h>
#include <refrax/display.h>

#include <QAbstractButton>
#include <QDateTime>
#include <QDir>
#include <QLabel>
#include <QProgressBar>
#include <QTemporaryDir>
#include <lcms2.h>

namespace {

using testing::HasSubstr;
using namespace MonitorLight;

// Starts runs, stops them at a named step and compares the outcome with the monitor's state at the
// beginning or with its measured light. The ASSERT macros in these helpers leave only the helper,
// so the calling test goes on after such a failure.
class Automatic : public MonitorTest {
protected:
    using MonitorTest::MonitorTest;

    // Until the monitor is being calibrated and the panel says this.
    void startAndReach(const QString& step) {
        start();
        // The page is asked for first because there may be none while the panel changes, and only
        // then is its instruction read.
        ASSERT_TRUE(goOn([&] { return page() && instruction().contains(step); })) << said();
    }
    void expectAsBefore() {
        // Only preset 1 is compared. A run in another preset may therefore succeed and still pass
        // this check, which some tests use to show that the first preset was left alone.
        EXPECT_TRUE(monitor.preset(1) == before);
        EXPECT_FALSE(monitor.locked() || monitor.calibrating());
    }
    bool isBackAtTheInstructions() {
        // A box must have appeared and the adjustment page must have given way to another one.
        // Boxes left from an earlier step would satisfy the first half at once, so clear them
        // beforehand.
        return waitFor([&] { return !boxes.isEmpty() && page() && !page()->inherits("DisplayDDCPageView"); });
    }

    // The video table does nothing, and the profile says what the monitor shows.
    void expectProfileToAgree() {
        unsigned short table[3 * 256];
        int count = 3 * 256;
        YKGetLUTs(0, table, &count);
        // The table holds three ramps of 256 entries one after the other. Entry 1 should be 257,
        // entry 255 should be 65535, and entry 256 starts the next channel at 0. Anything else
        // would mean that the video card corrects what the monitor should do by itself.
        for (int i = 0; i < count; ++i)
            ASSERT_NEAR(table[i], i % 256 * 257, 1);

        const cmsHPROFILE read = cmsOpenProfileFromFile(profile().toLocal8Bit(), "r"), xyz = cmsCreateXYZProfile();
        ASSERT_TRUE(read);
        // Without optimisation lcms evaluates the profile's own steps instead of a precomputed
        // approximation, whose error would add to the difference measured here.
        const cmsHTRANSFORM toXyz =
            cmsCreateTransform(read, TYPE_RGB_8, xyz, TYPE_XYZ_DBL, INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_NOOPTIMIZE);
        const Triple white = of({255, 255, 255});
        // Scaled so that Y is 1, because the profile speaks of colours relative to its white. The
        // light of each colour below is divided by the same luminance.
        const cmsCIEXYZ ownWhite{white[0] / white[1], 1, white[2] / white[1]};
        // The fixed seed gives the same hundred colours in each run, so a changed mean comes from
        // the code and not from the draw.
        std::mt19937 random(2);
        double mean = 0;
        for (int i = 0; i < 100; ++i) {
            const uchar rgb[] = {uchar(random()), uchar(random()), uchar(random())};
            const Triple light = of({double(rgb[0]), double(rgb[1]), double(rgb[2])});
            const cmsCIEXYZ relative{light[0] / white[1], light[1] / white[1], light[2] / white[1]};
            cmsCIEXYZ said, adapted;
            cmsDoTransform(toXyz, rgb, &said, 1);
            // Profiles describe colours under D50, so the measured light is adapted from the
            // monitor's white to D50 before the two are compared.
            cmsAdaptToIlluminant(&adapted, &ownWhite, cmsD50_XYZ(), &relative);
            mean +=
                deltaE2000({said.X, said.Y, said.Z}, {adapted.X, adapted.Y, adapted.Z}, {cmsD50X, 1, cmsD50Z}) / 100;
        }
        EXPECT_LT(mean, 0.5);
        std::printf("profile against light %.2f\n", mean);
        cmsDeleteTransform(toXyz);
        cmsCloseProfile(xyz);
        cmsCloseProfile(read);
    }

    // Taken while the fixture is built, before the test body can touch the monitor.
    const simulation::Preset before = monitor.preset(1);
};

// Hands true on to the constructor of MonitorTest. TEST_F needs a fixture that can be built
// without arguments, hence a type of its own.
struct Newcomer : Automatic {
    Newcomer()
        : Automatic(true) {}
};

TEST_F(Newcomer, GetsACalibratedMonitorWithItsProfile) {
    goToMeasurement("btnDisplayProfiling");
    // Nothing has been clicked yet: the automatic way has to be the one offered at first.
    EXPECT_TRUE(part<QAbstractButton>("rbAutomatic")->isChecked());
    startAndReach("[Step 2 of 6] Measuring calibration patches...");
    EXPECT_TRUE(waitFor([] { return page()->findChild<QProgressBar*>()->value() > 0; }));
    ASSERT_TRUE(goOn()) << said();
    saveProfile();
    // A run that succeeds needs no message box at all, from the start to the saved profile.
    EXPECT_EQ(said(), "");
    expectToBe(adobeRGB);
    expectProfileToAgree();
    EXPECT_FALSE(monitor.locked());
    // The calibration is stored under the full name of the profile with .xml added, so Name.icc
    // goes with Name.icc.xml. Later tests rely on this pairing.
    EXPECT_TRUE(QDir(WorkspaceUtilities::getDisplayCalibrationPath()).exists(QFileInfo(profile()).fileName() + ".xml"));
}

TEST_F(Automatic, TheMonitorBecomesTheChosenSpace) {
    const auto calibrateTo = [&](eRGBPrimaries primaries, const Space& space) {
        // Removes the profile of the previous round, but only if it lies in the user's own folder.
        // One from elsewhere has to stay.
        QFile::remove(profile().startsWith(WorkspaceUtilities::getUserProfilePath()) ? profile() : QString());
        goToMeasurement("btnDisplayProfiling");
        options.setRGBColorSpace(primaries);
        options.setRedPrimary(space.primaries[0][0], space.primaries[0][1]);
        options.setGreenPrimary(space.primaries[1][0], space.primaries[1][1]);
        options.setBluePrimary(space.primaries[2][0], space.primaries[2][1]);
        // A gamma of 0 in the Space means the sRGB curve. The value 2.2 then only fills the field.
        options._gammaType = space.gamma ? GammaType_Custom : GammaType_sRGB;
        options._gammaValue = space.gamma ? space.gamma : 2.2;
        options._luminance = space.luminance;
        options._whitePointType = WhitePointType_xy;
        options.setWhitePoint(1, space.white[0], space.white[1]);
        measure();
        saveProfile();
        expectToBe(space);
        expectProfileToAgree();
        window->onHomeButtonClicked();
    };
    calibrateTo(RGBPrimaries_sRGB, {sRGB.primaries, sRGB.white, 0});
    // The monitor's own primaries, white and gamma with just the luminance replaced, so the native
    // target differs from the untouched state in one respect.
    Space own = native();
    own.luminance = 160;
    calibrateTo(RGBPrimaries_Native, own);
    calibrateTo(RGBPrimaries_Custom_xy, {{{{0.66, 0.325}, {0.25, 0.66}, {0.16, 0.08}}}, {0.3457, 0.3585}, 1.8, 80});
}

TEST_F(Automatic, TheChosenPresetIsTheOneThatChanges) {
    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME);
    goToMeasurement("btnDisplayProfiling");
    choose("cbCalibrationPreset", "Calibration 2");
    part<QAbstractButton>("chbUniformity")->click();
    measure();
    EXPECT_EQ(said(), "");
    EXPECT_EQ(monitor.presetNumber(), 2);
    // Compared with the box after the click, whichever state that left it in, so the test does not
    // depend on the box's initial state.
    EXPECT_EQ(monitor.preset(2).uniformity, part<QAbstractButton>("chbUniformity")->isChecked());
    EXPECT_NEAR(of({255, 255, 255})[1], 120, 1);
    // The run worked in preset 2. This looks at preset 1, which must not have changed.
    expectAsBefore();
}

// None of these monitors takes a correction, and so no edition offers one.
TEST_F(Automatic, AMonitorThatCannotEvenOutItsScreenIsProfiledAsItIs) {
    ChromaforgeSettings::getInstance()->setUniformityCalibration(true);
    goToMeasurement("btnDisplayProfiling");
    EXPECT_FALSE(isShown("cbUniformityGrid"));
    // The box is hidden, so no user could choose this. Setting the index directly makes the run
    // try the correction all the same.
    part<QComboBox>("cbUniformityGrid")->setCurrentIndex(1);
    start();
    std::vector<std::string> pages;
    // The condition also keeps the record. It is asked again and again while the run proceeds and
    // notes a page only when its class differs from the last one noted, so a page that stays for
    // long appears once. The run is over when there is no page left.
    ASSERT_TRUE(goOn([&] {
        if (page() && (pages.empty() || pages.back() != page()->metaObject()->className()))
            pages.push_back(page()->metaObject()->className());
        return !page();
    }));
    // After the failed correction the run returns to an instruction page and measures the patches
    // a second time, as the profile is now to describe the monitor without a correction.
    EXPECT_THAT(pages, testing::ElementsAre("DisplayInstructionPageView", "DisplayDDCPageView",
                                            "DisplayMeasureTestPatchesView", "DisplayUniformityPageView",
                                            "UniformityCorrectionView", "DisplayInstructionPageView",
                                            "DisplayMeasureTestPatchesView"));
    EXPECT_EQ(said(), "The uniformity correction failed.");
    // The query reports its own success and puts the state into the variable, so both have to be
    // true. The initial false keeps a failed query from passing.
    bool isCompensating = false;
    EXPECT_TRUE(ColorCalibrator::getInstance()->getUniformity(isCompensating) && isCompensating)
        << "its own compensation is still on";
    saveProfile();
    expectProfileToAgree();
}

TEST_F(Automatic, WithoutTheCableThePageSaysSo) {
    goToMeasurement("btnDisplayProfiling");
    monitor.operate("unplug");
    start();
    // Without the cable the run does not even open a page, and the panel carries the message. If
    // the cable goes during a run, further down, a message box has to say it.
    EXPECT_FALSE(page());
    EXPECT_THAT(shownText("lblInstructions"), HasSubstr("No matching displays found."));

    monitor.operate("plug");
    start();
    ASSERT_TRUE(page());
    monitor.operate("unplug");
    ASSERT_TRUE(goOn([&] { return !boxes.isEmpty(); }));
    EXPECT_THAT(said(), HasSubstr("No matching displays found."));
}

// Nothing but its own hardware changes a monitor's primaries. Whoever does without hears of it before and after.
TEST_F(Automatic, WithoutItChosenPrimariesAreNotBroughtAbout) {
    goToMeasurement("btnDisplayProfiling");
    part<QAbstractButton>("rbNone")->click();
    // The notice before the measurement. The sentence checked at the end is the one that appears
    // once the profile exists.
    EXPECT_THAT(shownText("lblInstructions"), HasSubstr("Otherwise the display keeps its own."));
    click("btnStartMeasurement");
    ASSERT_TRUE(page()) << said();
    ASSERT_TRUE(goOn()) << said();
    saveProfile();
    // The sentence is looked for in all visible labels, so the test does not depend on the name of
    // the label or on its place.
    const QList<QLabel*> labels = window->findChildren<QLabel*>();
    EXPECT_TRUE(std::any_of(labels.begin(), labels.end(), [](const QLabel* label) {
        return label->isVisible() && label->text() == "RGB primaries: the display has kept its own.";
    }));
}

TEST_F(Automatic, EveryFailureEndsInItsMessageAndTheNextTryWorks) {
    // Each row says who gets the fault, the command that causes it, a part of the expected message
    // and the command that ends it. The first has no remedy: the following round has to work
    // without one.
    const struct {
        const char *whom, *fault, *message, *remedy;
    } cases[] = {
        {"lucern3", "fail Measure 63", "The measurement device encountered an error.", ""},
        {"lucern3", "diffuser on", "failed to take a measurement correctly.", "diffuser off"},
        {"lucern3", "unplug", "The measurement device is not connected.", "plug"},
        {"lucern3", "screen 90 90 90", "Could not build the color transforms.", "screen probe"},
        {"Monitor", "unplug", "Please verify the USB connection.", "plug"},
        {"Monitor", "refuse F0 20", "Error sending the color matrix to the display.", "accept"},
    };
    goToMeasurement("btnDisplayProfiling");
    start();
    // start() is called once, before the loop. Each further round sets out from the instruction
    // page on which the last failure ended, so reaching step 2 again proves that the failure left
    // nothing behind.
    for (const auto& [whom, fault, message, remedy] : cases) {
        SCOPED_TRACE(fault);
        // isBackAtTheInstructions() waits for a box, and one from the previous round would satisfy
        // it too early.
        boxes.clear();
        ASSERT_TRUE(goOn([&] { return instruction().contains("[Step 2 of 6]"); })) << said();
        operate(whom, fault);
        ASSERT_TRUE(isBackAtTheInstructions());
        EXPECT_THAT(said(), HasSubstr(message));
        expectAsBefore();
        operate(whom, remedy);
        // A monitor that has just been plugged in takes a while to be connected. Going on sooner
        // would make the next round fail for the wrong reason.
        ASSERT_TRUE(waitFor([&] { return monitor.connection() != 0; }));
    }
    boxes.clear();
    ASSERT_TRUE(goOn());
    EXPECT_EQ(said(), "");
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
}

TEST_F(Automatic, StoppingLeavesMonitorAndProfileAsTheyWere) {
    goToMeasurement("btnDisplayProfiling");
    const QString former = profile();
    // Records that the monitor shows its first preset. The runs below are for the second, and
    // after each stop the first has to be active again.
    CalibratedMonitors::show(options._displayHardwareId, DisplayProfileOptionsInfo::DisplayPreset_Calibration1);
    choose("cbCalibrationPreset", "Calibration 2");
    // One stop before the patches of the calibration are measured and one in the midst of them.
    for (const char* step : {"[Step 1 of 6]", "[Step 2 of 6]"}) {
        startAndReach(step);
        press(Qt::Key_Escape);
        ASSERT_TRUE(waitFor([] { return !page(); }));
        expectAsBefore();
        EXPECT_EQ(monitor.presetNumber(), 1);
        EXPECT_EQ(profile(), former);
    }
    // One question for each stop and nothing more: as the old state was restored, there is no word
    // about a profile that no longer fits.
    EXPECT_EQ(said(), "Stop measuring?\nStop measuring?");
}

// The monitor still is what it was measured as.
TEST_F(Automatic, StoppingBeforeTheNextCalibrationKeepsTheMeasurement) {
    goToMeasurement("btnDisplayProfiling");
    measure();
    saveProfile();
    click("_backButton");
    start();
    ASSERT_TRUE(page());
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    // The button's text shows that the earlier measurements are still held. Had the stopped run
    // thrown them away, no profile could be made from them below.
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");

    boxes.clear();
    // The profile may be written again under the same name, so its time of change tells that it is
    // new.
    const QDateTime made = QFileInfo(profile()).lastModified();
    click("_nextButton");
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return QFileInfo(profile()).lastModified() != made; })) << said();
    // A new file alone does not mean that the page has finished. The button has to be usable again
    // and the results on offer.
    ASSERT_TRUE(waitFor([&] { return part("createProfileButton")->isEnabled() && isShown("resultsButton"); }));
    EXPECT_THAT(said(), testing::Not(HasSubstr("calibration"))) << "it is stored";
    expectProfileToAgree();
}

TEST_F(Automatic, StoppingBetweenCalibrationAndProfileSaysWhatIsLeft) {
    goToMeasurement("btnDisplayProfiling");
    start();
    // By the time this page appears the monitor has already been adjusted, but no profile for its
    // new state exists. Stopping here therefore leaves the old profile wrong, unlike a stop during
    // the adjustment.
    ASSERT_TRUE(goOn([] { return page() && page()->inherits("DisplayMeasureTestPatchesView"); }));
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_THAT(said(), HasSubstr("no longer fit"));
}

TEST_F(Automatic, WhoeverStopsIsHeardThoughTheAdjustmentEndsMeanwhile) {
    goToMeasurement("btnDisplayProfiling");
    startAndReach("[Step 2 of 6]");
    // Called while the box is open. It holds back the answer until the adjustment has finished and
    // its events have been handled, so the Yes arrives when there is nothing left to interrupt.
    // Boxes without a Yes button are closed with Ok.
    answer = [&](const QMessageBox& box) {
        EXPECT_TRUE(waitFor([&] { return options._ddcCalibrationDone; }));
        QCoreApplication::processEvents();
        return box.standardButtons() & QMessageBox::Yes ? QMessageBox::Yes : QMessageBox::Ok;
    };
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_THAT(said(), testing::StartsWith("Stop measuring?"));
    // The stop still counts, but the finished adjustment stays, so the user has to learn about the
    // profile.
    EXPECT_THAT(said(), HasSubstr("no longer fits"));
}

TEST_F(Automatic, ALuminanceOutOfReachMayBeAccepted) {
    goToMeasurement("btnDisplayProfiling");
    options._luminance = 400;
    // Keeps the usual answer for the second run and refuses in the first.
    const auto accept = std::exchange(answer, [](const QMessageBox&) { return QMessageBox::Cancel; });
    start();
    ASSERT_TRUE(goOn([&] { return !boxes.isEmpty(); }));
    ASSERT_TRUE(isBackAtTheInstructions());
    expectAsBefore();
    answer = accept;
    ASSERT_TRUE(goOn());
    // The text ends with the first digit of the achieved luminance, so anything that begins with 1
    // will do.
    EXPECT_THAT(said(), HasSubstr("Target Luminance:\t 400\nLuminance Achieved:\t 1"));
    // The boxes were not cleared between the runs, so the count covers the refused one and the
    // accepted one.
    EXPECT_EQ(boxes.size(), 2) << "one question in each run";
    saveProfile();
    expectProfileToAgree();
}

// The video card can't do what only the monitor can.
TEST_F(Automatic, OtherTargetsAskForAnotherCalibration) {
    goToMeasurement("btnDisplayProfiling");
    measure();
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    // A copy to put back after each change, whereas the reference above is the live set from which
    // a change is meant to remove the measurement.
    const DisplayMeasurementInfo measured = measurements;
    const auto isMeasured = [&] { return measurements.hasMeasuredColor(DisplayPatchType_Default); };
    const DisplayProfileOptionsInfo targets(options);
    while (text("_titleLabel") != "Display Settings")
        click("_backButton");
    const auto nudge = [&](const char* slider) { shown<RowanStyleSliderWidget>(slider)->on_btnUp_clicked(); };
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"contrast", [&] { choose("cbContrastRatio", "287"); }},
        {"gamma", [&] { choose("gammaComboBox", "sRGB"); }},
        {"gamma's value", [&] { nudge("gammaTss"); }},
        {"primaries", [&] { choose("primariesComboBox", "Native"); }},
        {"luminance",
         [&] {
             // Choosing Custom brings out the slider but may itself discard the measurements. They
             // are put back here so that the loss found afterwards comes from the three steps of
             // the slider.
             choose("luminanceComboBox", "Custom");
             measurements = measured;
             for (int i = 0; i < 3; ++i)
                 nudge("luminanceSliderTss");
         }},
    };
    for (const auto& [name, change] : changes) {
        EXPECT_TRUE(isMeasured()) << name;
        change();
        EXPECT_FALSE(isMeasured()) << name;
        // Targets and measurements go back before the view is updated, so that the next change
        // starts from a matching pair. fitsMeasurements() confirms this, as otherwise a later row
        // could pass because of an earlier one.
        options.copyFromAnotherInstance(targets);
        options.setRGBColorSpace(RGBPrimaries_AdobeRGB);
        measurements = measured;
        QMetaObject::invokeMethod(part("_displayProfileOptionsView"), "onUpdateView");
        EXPECT_TRUE(options.fitsMeasurements()) << name;
    }
    WorkflowSettings* const settings = WorkflowSettings::getInstance(); // of the tests to come
    settings->setLuminanceTypeSelected(-1);
    settings->setLuminanceValueSelected(-1);
    settings->setLuminanceSourceSelected(-1);
}

// Each calibration keeps a file of its own, and measurements know theirs.
TEST_F(Automatic, AWorkflowIsOnlyProfiledOnTheMonitorAsItWasCalibrated) {
    QDir calibrations(WorkspaceUtilities::getDisplayCalibrationPath());
    // Emptied so that the two files counted later are the ones from this test.
    calibrations.removeRecursively();
    const QTemporaryDir folder;
    const QString workflow = folder.filePath("Prints.dwxf");
    const auto calibrateTo = [&](eCIEIlluminant white, double luminance) {
        goToMeasurement("btnDisplayProfiling");
        options._whitePointType = WhitePointType_CIEIlluminant;
        options._cieIlluminant = white;
        options._luminance = luminance;
        measure();
    };
    const auto create = [&] { // under the name that the first one had
        while (text("_titleLabel") != "ICC Profile")
            click("_nextButton");
        boxes.clear();
        // Name and time together: a profile made again under the old name still counts as new.
        const auto file = [&] { return std::pair(profile(), QFileInfo(profile()).lastModified()); };
        const auto former = file();
        click("createProfileButton");
        // There are two ways to end, a new profile with its results or the refusal. Waiting for
        // the first alone would run into the time limit in the cases where the refusal is
        // expected.
        const auto hasEnded = [&] {
            return (file() != former && isShown("resultsButton")) ||
                   said().find("set differently") != std::string::npos;
        };
        ASSERT_TRUE(waitFor(hasEnded)) << said();
    };
    calibrateTo(CIEIlluminant_D50, 100);
    // Saved while the monitor still matches, before the second calibration changes it. Loading it
    // later gives measurements of a state that is gone.
    emit window->sgSaveWorkFlow(workflow);
    create();
    const QString first = profile();
    window->onHomeButtonClicked();
    calibrateTo(CIEIlluminant_D65, 160);
    create();
    // QDir remembers its listing, so without this it could miss the files written meanwhile.
    calibrations.refresh();
    ASSERT_EQ(calibrations.entryList(QDir::Files).size(), 2);
    EXPECT_NEAR(of({255, 255, 255})[1], 160, 2);

    const QString present = profile();
    const QDateTime made = QFileInfo(present).lastModified();
    emit window->sgLoadWorkFlow(workflow);
    // The targets come back with the workflow, but the monitor itself is still at D65 and 160,
    // which is why creating the profile has to be refused.
    EXPECT_EQ(options._cieIlluminant, CIEIlluminant_D50);
    EXPECT_EQ(options._luminance, 100);
    create();
    EXPECT_THAT(said(), HasSubstr("set differently since it was measured"));
    // The refusal must leave the profile in use alone, both its name and its content.
    EXPECT_EQ(profile(), present);
    EXPECT_EQ(QFileInfo(present).lastModified(), made);

    // It comes back, and then the workflow's profile is right.
    const QString name = QString::fromStdString(said()).section('"', 1, 1);
    window->onHomeButtonClicked();
    QTest::mouseClick(part("btnLoadCalibration"), Qt::LeftButton);
    ASSERT_TRUE(waitFor([&] { return shown("edConnectedDisplay"); }));
    choose("cbxCalFile", name);
    // The home page has a button of the same name, so this one is looked up below the load page.
    QTest::mouseClick(shown("loadPage")->findChild<QWidget*>("btnLoadCalibration"), Qt::LeftButton);
    ASSERT_TRUE(waitFor([&] { return shownText("lblLoadingStatusMessage") == "Calibration loaded successfully."; }));
    EXPECT_NEAR(of({255, 255, 255})[1], 100, 1);
    emit window->sgLoadWorkFlow(workflow);
    // Remembered so that the state can be restored exactly. A single control turned by hand is
    // enough for a refusal, and turning it back is enough to lift it.
    const std::string brightness = std::to_string(monitor.preset(1).brightness);
    monitor.operate("brightness 3");
    create();
    EXPECT_THAT(said(), HasSubstr("set differently since it was measured")) << "by hand";
    monitor.operate("brightness " + brightness);
    create();
    EXPECT_THAT(said(), testing::Not(HasSubstr("set differently")));
    EXPECT_GT(QFileInfo(profile()).lastModified(), made);
    expectProfileToAgree();
}

// Nobody knows which preset the monitor showed, so its user is asked whether older measurements are still true.
TEST_F(Automatic, AfterABrokenRunTheUserDecides) {
    const QTemporaryDir folder;
    const QString workflow = folder.filePath("Before.dwxf");
    goToMeasurement("btnDisplayProfiling");
    // Measured without adjusting the monitor, so no calibration goes with the measurements in this
    // workflow. Nothing on record can settle whether they are still true after the broken run.
    part<QAbstractButton>("rbNone")->click();
    click("btnStartMeasurement");
    ASSERT_TRUE(goOn()) << said();
    emit window->sgSaveWorkFlow(workflow);
    part<QAbstractButton>("rbAutomatic")->click();
    startAndReach("[Step 2 of 6]");
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));

    emit window->sgLoadWorkFlow(workflow);
    while (text("_titleLabel") != "ICC Profile")
        click("_nextButton");
    const QString former = profile();
    boxes.clear();
    // The first question is answered with No, which has to leave the former profile in place. The
    // usual answer is kept and then lets the same click succeed.
    const auto yes = std::exchange(answer, [](const QMessageBox&) { return QMessageBox::No; });
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return !boxes.isEmpty() && part("createProfileButton")->isVisible(); }));
    EXPECT_THAT(said(), HasSubstr("may have been set differently since it was measured"));
    EXPECT_EQ(profile(), former);
    answer = yes;
    click("createProfileButton");
    EXPECT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); })) << said();
}

// Joins the helpers of Automatic with those of MonitorLife and supplies the way to load a
// calibration through this program's own pages.
class EditionMonitor : public MonitorLife<Automatic> {
protected:
    // Loads the first listed calibration whose data mention D65, so a test that uses it has to
    // make its wanted calibration with D65 and the others with D50. If none matches, the last
    // entry stays selected and gets loaded.
    void loadFirst() override {
        window->onHomeButtonClicked();
        QTest::mouseClick(part("btnLoadCalibration"), Qt::LeftButton);
        ASSERT_TRUE(waitFor([&] { return shown("edConnectedDisplay"); }));
        QComboBox* const files = shown<QComboBox>("cbxCalFile");
        for (int i = 1; i < files->count(); ++i) {
            files->setCurrentIndex(i);
            // QComboBox emits activated only when a user chooses, not on setCurrentIndex(), so it
            // is sent by hand to have the data of the entry shown.
            emit files->activated(i);
            if (QString::fromStdString(shownText("txtSelectedFileData")).contains("D65"))
                break;
        }
        QTest::mouseClick(shown("loadPage")->findChild<QWidget*>("btnLoadCalibration"), Qt::LeftButton);
        ASSERT_TRUE(
            waitFor([&] { return shownText("lblLoadingStatusMessage") == "Calibration loaded successfully."; }));
    }
    // Calibrates the second preset to other targets than the tests use for the first, so a mix-up
    // of the two profiles shows. The options keep pointing to the second preset afterwards.
    void leaveInSecondPreset() {
        options.setCalibrationPreset(DisplayProfileOptionsInfo::DisplayPreset_Calibration2);
        calibrateTo(CIEIlluminant_D50, 180);
        window->onHomeButtonClicked();
        expectTruth("left in the second preset");
    }
};

TEST_F(EditionMonitor, KeepsItsProfileTrueAllItsLife) {
    live();
}

TEST_F(EditionMonitor, ARunUnderWayIsNoInterruptedOne) {
    // Announces a change of screens and handles whatever events that queues, so a message it
    // causes would already be in said().
    const auto changeScreens = [&] {
        emit DisplayChanges::instance()->changed();
        QCoreApplication::processEvents();
        EXPECT_EQ(said(), "");
    };
    goToMeasurement("btnDisplayProfiling");
    startAndReach("[Step 2 of 6]");
    changeScreens();
    OutdatedProfiles(*window).tell(); // as when the other edition starts
    EXPECT_EQ(said(), "");
    ASSERT_TRUE(goOn([] { return page()->inherits("DisplayMeasureTestPatchesView"); }));
    changeScreens();
    ASSERT_TRUE(goOn()) << said();
    changeScreens();
    // Only now is the warning due. While the run or its measurements were there, a matching
    // profile could still follow; leaving the page gives that up.
    window->onHomeButtonClicked();
    EXPECT_THAT(said(), HasSubstr("no longer fits")) << "no profile comes any more";
}

TEST_F(EditionMonitor, ACalibrationComesBackWhileScreensChange) {
    QDir(WorkspaceUtilities::getDisplayCalibrationPath()).removeRecursively();
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    // The user has renamed the profile. Loading the calibration later has to find it under its new
    // name, although the calibration was stored under the old one.
    ASSERT_TRUE(QFile::rename(profile(), QFileInfo(profile()).path() + "/Photo.icc"));
    calibrateTo(CIEIlluminant_D50, 180);
    createProfile();
    boxes.clear();
    // Reports changed screens every 50 ms for as long as the calibration is being loaded. The
    // timer fires while loadFirst() waits and handles events, so the signals fall right into the
    // loading.
    QTimer screens;
    QObject::connect(&screens, &QTimer::timeout, DisplayChanges::instance(), &DisplayChanges::changed);
    screens.start(50);
    loadFirst();
    screens.stop();
    EXPECT_EQ(said(), "");
    EXPECT_EQ(QFileInfo(profile()).fileName().toStdString(), "Photo.icc");
    expectTruth("loaded");
}

TEST_F(EditionMonitor, WhoeverWantsACalibrationBackAtTheEndGetsToItsPage) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    const QString former = profile();
    calibrateTo(CIEIlluminant_D50, 180);
    boxes.clear();
    // The window refuses to close because the usual answer accepts the offer to bring the
    // calibration back. It stays open on the page for that.
    EXPECT_FALSE(window->close());
    EXPECT_TRUE(window->isVisible());
    EXPECT_EQ(text("_titleLabel"), "Load Calibration");
    EXPECT_EQ(boxes.size(), 2) << said(); // whether to lose the measurements, and that
    loadFirst();
    EXPECT_EQ(profile(), former);
    boxes.clear();
    // With the former calibration and its profile back in use, there is nothing left to ask and
    // the window closes silently.
    EXPECT_TRUE(window->close());
    EXPECT_EQ(said(), "");
}

// Without its file nobody could bring the monitor back to it.
TEST_F(EditionMonitor, AReopenedWorkflowStoresItsCalibration) {
    QDir calibrations(WorkspaceUtilities::getDisplayCalibrationPath());
    calibrations.removeRecursively();
    const QTemporaryDir folder;
    calibrateTo(CIEIlluminant_D65, 120);
    // Saved after the calibration but before a profile exists, and then the program starts anew.
    // What is needed to store the calibration has to come out of the workflow file.
    emit window->sgSaveWorkFlow(folder.filePath("First.dwxf"));
    restart();
    emit window->sgLoadWorkFlow(folder.filePath("First.dwxf"));
    createProfile();
    calibrations.refresh();
    const QString stored = QFileInfo(profile()).fileName() + ".xml";
    // Exactly one file, named after the profile just created.
    EXPECT_THAT(calibrations.entryList(QDir::Files), testing::ElementsAre(stored));
    ASSERT_TRUE(QFile::rename(profile(), QFileInfo(profile()).path() + "/Photo.icc"));
    calibrateTo(CIEIlluminant_D50, 180);
    createProfile();
    loadFirst();
    expectTruth("loaded");

    // Without its profile it goes by the name that this one had.
    ASSERT_TRUE(QFile::remove(profile()));
    QComboBox* const files = shown<QComboBox>("cbxCalFile");
    // Selects the same entry again, since its data were put together while the profile still
    // existed.
    emit files->activated(files->currentIndex());
    // Cutting off .xml leaves the name that the profile had when the calibration was stored, and
    // not Photo.icc.
    EXPECT_THAT(shownText("txtSelectedFileData"), HasSubstr("/" + stored.chopped(4).toStdString() + "\n"));
}

TEST_F(EditionMonitor, FitsAgainInThePresetThatItsProfileIsFor) {
    const QTemporaryDir folder;
    calibrateTo(CIEIlluminant_D65, 120);
    emit window->sgSaveWorkFlow(folder.filePath("First.dwxf"));
    createProfile();
    leaveInSecondPreset();
    goToMeasurement("btnDisplayProfiling");
    // The options still name the second preset, so this run works there and spoils what its
    // profile described. After the stop the monitor has to show the first preset, whose
    // calibration is untouched.
    startAndReach("[Step 2 of 6]");
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_EQ(MonitorTest::monitor.presetNumber(), 1);
    window->onHomeButtonClicked();
    boxes.clear();
    restart();
    EXPECT_EQ(said(), "");
    expectTruth("back in the first one");

    goToMeasurement("btnDisplayProfiling");
    // Goes through a manual adjustment in which no control is moved. The measurements of the saved
    // workflow therefore still hold, and creating their profile must raise no question.
    click("rbManual");
    start();
    ASSERT_TRUE(goOn()) << said();
    emit window->sgLoadWorkFlow(folder.filePath("First.dwxf"));
    boxes.clear();
    createProfile();
    EXPECT_EQ(said(), "") << "nothing was turned";
}

// Nothing was sent.
TEST_F(EditionMonitor, ARunThatCannotBeginLeavesItInItsPreset) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    leaveInSecondPreset();

    goToMeasurement("btnDisplayProfiling");
    click("rbAutomatic");
    options._whitePointType = WhitePointType_Temperature;
    // CIE daylight is defined from 4000 K upwards, so no white point can be worked out and the run
    // ends with a message before the monitor is addressed.
    options._colorTemperature = 3000; // no daylight is like that
    start();
    boxes.clear();
    ASSERT_TRUE(goOn([this] { return !boxes.isEmpty(); }));
    // The condition itself presses Escape each time it is asked, as long as a page is there,
    // because it may take more than one to get out.
    ASSERT_TRUE(waitFor([] {
        if (page())
            press(Qt::Key_Escape);
        return !page();
    }));
    // A stopped run would have gone back to the first preset. This one changed nothing, so the
    // second preset and its profile still belong together.
    EXPECT_EQ(MonitorTest::monitor.presetNumber(), 2);
    window->onHomeButtonClicked();
    boxes.clear();
    restart();
    expectTruth("still there");
}

// It was left in the other one when a calibration of that was broken off. Giving up another run brings it back.
TEST_F(EditionMonitor, IsProfiledInThePresetThatItShows) {
    const auto begin = [this](const char* adjustment) {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        click(adjustment);
        boxes.clear();
    };
    const auto giveUp = [&] {
        begin("rbAutomatic");
        startAndReach("[Step 2 of 6]");
        press(Qt::Key_Escape);
        ASSERT_TRUE(waitFor([] { return !page(); }));
    };
    // The first round profiles the monitor in the preset where the broken run left it. The second
    // gives up another run beforehand, which brings back preset 1.
    for (const bool isBroughtBack : {false, true}) {
        options.setCalibrationPreset(DisplayProfileOptionsInfo::DisplayPreset_Calibration1);
        calibrateTo(CIEIlluminant_D65, 120);
        createProfile();
        options.setCalibrationPreset(DisplayProfileOptionsInfo::DisplayPreset_Calibration2);
        begin("rbAutomatic");
        startAndReach("[Step 2 of 6]");
        // Taken in the middle of the run and handed to the restarted program, which thus finds the
        // notes that a killed one would leave.
        const QByteArray noted = notes();
        // With the cable out, breaking off the run cannot put the first preset back, so the
        // monitor stays in the second.
        MonitorTest::monitor.operate("unplug"); // nor can a program put it back that is killed
        ASSERT_TRUE(waitFor([] {
            if (page())
                press(Qt::Key_Escape);
            return !page();
        })) << said();
        MonitorTest::monitor.operate("plug");
        startAgainWith(noted);
        if (isBroughtBack)
            giveUp();
        EXPECT_EQ(MonitorTest::monitor.presetNumber(), isBroughtBack ? 1 : 2);

        // Profiled without an adjustment in whichever preset is showing. The profile has to be
        // true there, and still be the right one after another run is given up.
        begin("rbNone");
        click("btnStartMeasurement");
        ASSERT_TRUE(goOn()) << said();
        createProfile();
        expectTruth("as it is");
        giveUp();
        expectTruth("given up");
    }
}

TEST_F(EditionMonitor, WhatWasADoubtAndIsAFactIsSaidOnceMore) {
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    const QString monitor = options._displayHardwareId;
    OutdatedProfiles profiles(*window);
    // Asks twice: the first time the words have to appear, the second time there must be silence,
    // as the user has already been told.
    const auto expectToHear = [&](const char* words) {
        boxes.clear();
        profiles.tell();
        EXPECT_THAT(said(), HasSubstr(words));
        boxes.clear();
        profiles.tell();
        EXPECT_EQ(said(), "");
    };
    // A change that begins and whose run ends without a result leaves only a doubt. Showing the
    // other preset then makes it certain, and that is new enough to be said although the doubt was
    // already mentioned.
    CalibratedMonitors::beginChange(monitor, profile(), DisplayProfileOptionsInfo::DisplayPreset_Calibration1);
    CalibratedMonitors::endRun();
    expectToHear("may no longer fit");
    CalibratedMonitors::show(monitor, DisplayProfileOptionsInfo::DisplayPreset_Calibration2);
    CalibratedMonitors::endWorkflow();
    expectToHear("no longer fits");
}

TEST_F(EditionMonitor, DimmedByItsOwnControlsItIsNotAsItWasCalibrated) {
    for (const char* const cable : {"plug", "unplug"}) {
        calibrateTo(CIEIlluminant_D65, 120);
        createProfile();
        window->onHomeButtonClicked();
        // The undimmed pass comes first and has to stay silent, which shows that the message in
        // the second is due to the brightness.
        for (const bool isDimmed : {false, true}) {
            if (isDimmed)
                MonitorTest::monitor.operate("brightness 15");
            // Measured once with the cable in and once with it out: the verdict has to be the same
            // either way.
            MonitorTest::monitor.operate(cable);
            goToMeasurement("btnDisplayProfiling");
            click("rbNone");
            click("btnStartMeasurement");
            ASSERT_TRUE(goOn()) << said();
            boxes.clear();
            window->onHomeButtonClicked();
            EXPECT_EQ(heard("no longer fits"), isDimmed) << cable;
            MonitorTest::monitor.operate("plug");
        }
        expectTruth(cable);
    }
}

TEST_F(EditionMonitor, ItsLightMayDriftWhileItIsMeasured) {
    const auto measureDrifting = [&](const char* adjustment) {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        options._luminance = 120;
        click(adjustment);
        click("btnStartMeasurement");
        const auto reach = [&](const char* patch) {
            return goOn([&] { return page() && instruction().contains(patch); });
        };
        ASSERT_TRUE(reach("Patch 10 ")) << said();
        // Read during the measurement, so in the automatic run it is the value the calibration
        // arrived at. The light then falls by a twentieth, from 40 to 38 for example, and returns
        // after patch 60.
        const int brightness = MonitorTest::monitor.preset(1).brightness;
        MonitorTest::monitor.operate("brightness " + std::to_string(brightness * 95 / 100));
        ASSERT_TRUE(reach("Patch 60 ")) << said();
        MonitorTest::monitor.operate("brightness " + std::to_string(brightness));
        ASSERT_TRUE(goOn()) << said();
        // Cleared so that only what is said about the finished measurement counts.
        boxes.clear();
    };
    measureDrifting("rbAutomatic");
    createProfile();
    EXPECT_THAT(said(), testing::Not(HasSubstr("set differently")));
    expectTruth("calibrated");
    // The same drift once more, this time in a check of the calibrated monitor. It must not be
    // taken for a change of its settings.
    measureDrifting("rbNone");
    window->onHomeButtonClicked();
    EXPECT_THAT(said(), testing::Not(HasSubstr("no longer fit")));
}

TEST_F(EditionMonitor, ProfiledAsItIsLeavesNoCopiesAndNoDoubt) {
    // The names of all profiles in the folder as one text, so one additional copy makes two
    // listings differ.
    const auto profiles = [&] { return QFileInfo(profile()).dir().entryList({"*.icc"}).join('\n').toStdString(); };
    const auto profileAsItIs = [&] {
        goToMeasurement("btnDisplayProfiling");
        click("rbNone");
        click("btnStartMeasurement");
        EXPECT_TRUE(goOn()) << said();
        createProfile();
        return profiles();
    };
    const std::string first = profileAsItIs();
    window->onHomeButtonClicked();
    // The second profile replaces the first under the same name instead of getting a number.
    EXPECT_EQ(profileAsItIs(), first);
    window->onHomeButtonClicked();
    QTest::mouseClick(part("btnAdvancedEditor"), Qt::LeftButton);
    ASSERT_TRUE(waitFor([&] { return shown("edConnectedDisplay"); }));
    // Only a preset is chosen in the editor and nothing altered, so after the restart there must
    // be no doubt about the profile.
    choose("cbxCalPreset", "Calibration 1");
    boxes.clear();
    window->onHomeButtonClicked();
    restart();
    EXPECT_EQ(said(), "");
    expectTruth("edited in no way");

    // The one that goes with a calibration stays with it.
    QDir(WorkspaceUtilities::getDisplayCalibrationPath()).removeRecursively();
    calibrateTo(CIEIlluminant_D65, 120);
    createProfile();
    window->onHomeButtonClicked();
    const std::string both = profileAsItIs();
    EXPECT_THAT(both, HasSubstr(" (2).icc"));
    // Further runs without an adjustment may replace their own profile but add no more files.
    for (int i = 0; i < 2; ++i) {
        window->onHomeButtonClicked();
        EXPECT_EQ(profileAsItIs(), both);
    }
    loadFirst();
    // The numbered file is the one that belongs to the calibration, and it is still true after all
    // the other profiles were made beside it.
    EXPECT_THAT(profile().toStdString(), testing::EndsWith(" (2).icc"));
    expectTruth("loaded");

    // To its own white and luminance, which is stored nowhere.
    const auto calibrate = [&] {
        window->onHomeButtonClicked();
        goToMeasurement("btnDisplayProfiling");
        options._whitePointType = WhitePointType_Native;
        options._luminanceSourceType = LuminanceSourceType_Native;
        options.setRGBColorSpace(RGBPrimaries_Native);
        measure();
        createProfile();
        return profiles();
    };
    // Kept because calibrate() switches white, luminance and primaries to native in the options
    // that the fixture shares.
    DisplayProfileOptionsInfo targets;
    targets.copyFromAnotherInstance(options);
    const std::string native = calibrate();
    // A repeated native calibration has to reuse the names as well.
    EXPECT_EQ(calibrate(), native);
    options.copyFromAnotherInstance(targets);
    // The settings are a singleton and would carry the native luminance source into later tests.
    WorkflowSettings::getInstance()->setLuminanceSourceSelected(-1);
}

} // namespace
