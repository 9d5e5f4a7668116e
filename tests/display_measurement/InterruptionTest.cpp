/*
 * Starts display measurements through the user interface, disturbs them with text commands to an
 * instrument, and checks what the user is told and what state is left. The Interrupted fixture
 * loads recognizable curves and starts the run in its constructor, so its tests begin on the first
 * page; the two tests on RunTest choose the Sondor instrument and start by themselves. A typical
 * test leads the run to a known page, interferes, and ends with endsMeasured for a completed run
 * or expectAsBefore for one given up. Message boxes get their reply from answer and are collected
 * in boxes, so a reply has to be in place before the step that asks.
 */
#include "Run.h"

#include "binding/DeviceControllerConstants.h"
#include "desktop/Utilities.h"
#include "foundation/WorkflowSettings.h"
#include "instruments/DeviceErrors.h"
#include "instruments/SondorDeviceController.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QDir>
#include <QRegularExpression>

// Whatever happens in the middle of a run, it goes on where it was, or the display is as before.

namespace {

using Curves = std::array<unsigned short, 3 * 256>;

Curves curves() {
    Curves table;
    // Counts the values of all three tables together, 3 * 256 = 768, not the entries of one.
    int count = int(table.size());
    YKGetLUTs(0, table.data(), &count);
    return table;
}

class Interrupted : public RunTest {
protected:
    Interrupted() {
        goToMeasurement("btnDisplayProfiling");
        // Three equal ramps: index 255 gives 255 * 200 = 51000, which fits an unsigned short and
        // stays below its top of 65535, and index 256 begins again at 0.
        for (std::size_t i = 0; i < formerCurves.size(); ++i) // of no profile: another program has dimmed the screen
            formerCurves[i] = i % 256 * 200;
        // Has to come before start(), because the run replaces the loaded curves and must later
        // find these to put back.
        YKSetLUTs(0, formerCurves.data(), int(formerCurves.size()));
        start();
    }
    // Runs even when an ASSERT has ended the test early, so a fixed screen colour does not reach
    // the next test. It does not plug the instrument in again; a test that unplugs it does that
    // itself.
    ~Interrupted() override { operate("lucern3", "screen probe"); }

    // The run is among its test patches.
    bool isMeasuring() {
        // The space after the number keeps "Patch 50" from matching. The page is tested first
        // because it is gone once a run has ended.
        return goOn([] { return page() && instruction().contains("Patch 5 "); });
    }
    // The end of goOn() alone does not tell a completed run from a cancelled one; the label does,
    // since it reads "Remeasure" when there is a measurement to keep.
    bool endsMeasured() { return goOn() && text("btnStartMeasurement") == "Remeasure"; }
    // The run has ended; the display has its profile and the user can start anew.
    void expectAsBefore() {
        // The page has to be gone before the display is compared. A failing ASSERT leaves this
        // helper, not the test that calls it.
        ASSERT_TRUE(waitFor([] { return !page(); }));
        EXPECT_EQ(profile(), former);
        EXPECT_EQ(curves(), formerCurves);
        EXPECT_FALSE(options._profileBuilt);
        EXPECT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
        EXPECT_EQ(text("btnStartMeasurement"), "Start Measurement...");
    }

    // Initialized before the constructor body, so it holds the profile from before the run starts.
    const QString former = profile();
    Curves formerCurves;
};

TEST_F(Interrupted, WaitsForTheInstrumentToComeBack) {
    ASSERT_TRUE(isMeasuring());
    operate("lucern3", "unplug");
    ASSERT_TRUE(says("The instrument is not connected. Please connect it."));
    EXPECT_FALSE(isButtonEnabled("nextButton"));
    operate("lucern3", "plug");
    ASSERT_TRUE(says("Put the instrument back in its place and press Next."));
    EXPECT_TRUE(endsMeasured());
    EXPECT_TRUE(boxes.isEmpty());
}

TEST_F(Interrupted, AsksForTheDiffuser) {
    ASSERT_TRUE(isMeasuring());
    operate("lucern3", "diffuser on");
    ASSERT_TRUE(says("Please turn the diffuser away from the lens."));
    operate("lucern3", "diffuser off");
    ASSERT_TRUE(says("Put the instrument back in its place and press Next."));
    EXPECT_TRUE(endsMeasured());
}

// What the last readings say must be what the new profile says.
TEST_F(Interrupted, DoesNotBelieveAnInstrumentThatHasSlipped) {
    // Lets the run reach its check before the screen reads as one fixed grey, so that the patches
    // before it are measured properly and the mismatch appears in the check. Each call needs a run
    // in progress.
    const auto slips = [] {
        ASSERT_TRUE(goOn([] { return page() && instruction().contains("Checking the display"); }));
        operate("lucern3", "screen 180 180 180");
    };
    // Puts the screen back before Retry is returned, so the repeated readings agree with the
    // profile and a single question is enough.
    answer = [](const QMessageBox&) {
        operate("lucern3", "screen probe");
        return QMessageBox::Retry;
    };
    slips();
    EXPECT_TRUE(endsMeasured());
    EXPECT_EQ(boxes.size(), 1);
    EXPECT_NEAR(options._measuredWhite.Y(), 120, 1);

    answer = [](const QMessageBox&) { return QMessageBox::Yes; }; // without the first ones
    start();
    // Replaced after start(), so that Yes meets what is asked at the beginning and Cancel meets
    // the mismatch.
    answer = [](const QMessageBox&) { return QMessageBox::Cancel; };
    slips();
    ASSERT_TRUE(waitFor([] { return !page(); }));
    EXPECT_EQ(text("btnStartMeasurement"), "Start Measurement...");
    EXPECT_EQ(profile(), former);
    operate("lucern3", "screen probe");
}

TEST_F(RunTest, CalibratesTheInstrumentInTheMiddle) {
    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME);
    goToMeasurement("btnDisplayProfiling");
    start();
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Patch 5 "); }));
    // Taken off the tile before calibration is demanded, so that the first attempt fails.
    operate("Sondor", "sheet"); // not on its tile
    WorkflowSettings::getInstance()->setNeedToClearCalibration(true);
    static_cast<CorvaneDevice::SondorDeviceController*>(CorvaneDevice::DeviceController::sharedDeviceControllerWithName(
                                                            CorvaneDevice::DeviceControllerConstants::DeviceSondor))
        ->restartWorkflow();
    const QString request = "Put the instrument on its white tile and press Next to calibrate it.";
    ASSERT_TRUE(says(request));
    press(Qt::Key_Space);
    // The leading blank line matches only when some text stands before the request, which tells
    // this second prompt from the first.
    ASSERT_TRUE(says("\n\n" + request)) << "after the reason";
    operate("Sondor", "tile");
    press(Qt::Key_Space);
    ASSERT_TRUE(says("Put the instrument back in its place and press Next."));
    EXPECT_TRUE(goOn());
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
}

TEST_F(Interrupted, RepeatsFailedReadingsWithoutAWord) {
    // Two failures are few enough to be retried silently; the next test uses six, which last for
    // two questions.
    operate("lucern3", "fail Measure 63 times=2");
    EXPECT_TRUE(endsMeasured());
    EXPECT_TRUE(boxes.isEmpty());
}

TEST_F(Interrupted, AsksWhenReadingsGoOnFailing) {
    // A box is already in the list when its answer is fetched, so size 1 means the first question.
    // Retry there runs into further failures, and Cancel ends the run at the second.
    answer = [this](const QMessageBox&) { return boxes.size() == 1 ? QMessageBox::Retry : QMessageBox::Cancel; };
    operate("lucern3", "fail Measure 63 times=6");
    goOn();
    expectAsBefore();
    EXPECT_EQ(boxes, QStringList({DeviceErrors::decodeError(63), DeviceErrors::decodeError(63)}));
}

TEST_F(RunTest, AsksWhenTheInstrumentNeverGetsReady) {
    answer = [](const QMessageBox&) { return QMessageBox::Cancel; };
    chooseInstrument(DeviceSettings::SONDOR_DEVICE_NAME);
    goToMeasurement("btnDisplayProfiling");
    options._flareCorrect = true; // begins with the light in the room, for which the instrument changes its mode
    // Armed before start(), because the mode change comes at the very beginning; Interrupted would
    // have started too early for this.
    operate("Sondor", "fail SetMode 63 times=100");
    start();
    EXPECT_TRUE(goOn());
    EXPECT_EQ(boxes, QStringList(DeviceErrors::decodeError(63)));
    options._flareCorrect = false;
    EXPECT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); })) << "once it works again";
}

TEST_F(Interrupted, StopsOnlyIfTheUserMeansIt) {
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    ASSERT_TRUE(isMeasuring());
    press(Qt::Key_Escape);
    EXPECT_TRUE(endsMeasured());

    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    start();
    ASSERT_TRUE(isMeasuring());
    // Closing the window has to ask the same question as Escape.
    page()->close();
    expectAsBefore();
    // The filter matches part of a text, so a longer form of the question counts too.
    EXPECT_EQ(boxes.filter("Stop measuring?").size(), 2);
}

TEST_F(Interrupted, KeepsTheFormerMeasurementUntilItChangesTheDisplay) {
    const auto stop = [this] {
        ASSERT_TRUE(page());
        press(Qt::Key_Escape);
        ASSERT_TRUE(waitFor([] { return !page(); }));
    };
    ASSERT_TRUE(endsMeasured());
    // Returns the values as a pair, so measured stays a snapshot while later runs may change the
    // options.
    const auto results = [this] { return std::pair(options._measuredWhite.Y(), options._nativeLuminance); };
    const auto measured = results();
    // From here on, a run that is given up has to restore these new curves, not formerCurves.
    const Curves shown = curves();
    start();
    stop();
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
    EXPECT_EQ(results(), measured);

    click("_nextButton");
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return profile() != former && isShown("resultsButton"); }))
        << qPrintable(boxes.join('|'));
    EXPECT_EQ(curves(), shown) << "the same profile as without the run that was given up";
    click("_backButton");
    start();
    stop();
    EXPECT_EQ(text("btnStartMeasurement"), "Remeasure");
    EXPECT_EQ(curves(), shown);

    start();
    // Unlike the two runs before, this one goes on to its patches, and that is what costs the
    // former measurement.
    ASSERT_TRUE(isMeasuring());
    stop();
    EXPECT_EQ(text("btnStartMeasurement"), "Start Measurement...");
    EXPECT_EQ(
        boxes.filter("Stop measuring?"),
        QStringList({"Stop measuring?", "Stop measuring?",
                     "Stop measuring?\n\nThis page has already given up the former measurement. Saved files stay."}));
}

// The instrument covers the middle of the screen.
TEST_F(Interrupted, AsksBesideTheInstrument) {
    ASSERT_TRUE(isMeasuring());
    QRect question;
    const MessageBox::ScopedAnswer no([&](QMessageBox& box) {
        // Shown first, so that the box has its final size and place when the geometry is read.
        box.show();
        question = box.geometry();
        return QMessageBox::No;
    });
    press(Qt::Key_Escape);
    // A default QRect is invalid, so this also proves that the question was asked.
    ASSERT_TRUE(question.isValid());
    EXPECT_TRUE(page()->geometry().contains(question));
    EXPECT_FALSE(question.contains(page()->geometry().center()));
    EXPECT_TRUE(endsMeasured());
}

// Patches hide the pointer, but a pause has buttons.
TEST_F(Interrupted, ShowsThePointerOverThePanel) {
    ASSERT_TRUE(isMeasuring());
    EXPECT_EQ(page()->cursor().shape(), Qt::BlankCursor);
    // A child widget takes over its parent's cursor unless it has its own, so the button needs an
    // arrow set.
    EXPECT_EQ(page()->findChild<QWidget*>("nextButton")->cursor().shape(), Qt::ArrowCursor);
    EXPECT_TRUE(endsMeasured());
}

// These instruments answer at once.
TEST_F(Interrupted, LearnsHowLongItTakes) {
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Patch 20 "); }));
    const QRegularExpressionMatch time = QRegularExpression("Remaining time: (\\d+):(\\d\\d)").match(instruction());
    ASSERT_TRUE(time.hasMatch());
    // Patch 20 is still to be measured: of 100 patches, 100 - 19 = 81 remain.
    const int patches = QRegularExpression("Patch 20 of (\\d+)").match(instruction()).captured(1).toInt() - 19;
    // Minutes and seconds become milliseconds, 1:05 giving 65000. Less than half of the general
    // estimate shows that the time comes from the readings so far.
    EXPECT_LT(1000 * (60 * time.captured(1).toInt() + time.captured(2).toInt()),
              Utilities::getInstance()->getDisplayEstimationTime(patches) / 2);
    EXPECT_TRUE(endsMeasured());
}

TEST_F(Interrupted, KeepsOnlyWholeListsOfPatches) {
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    const int first = measurements.getDisplayPatches(DisplayPatchType_Default).size();
    // Patches are numbered across the lists: with 30 in the first, this stops at patch 35, when
    // the second list is begun but not complete.
    ASSERT_TRUE(goOn([=] { return page() && instruction().contains(QString("Patch %1 ").arg(first + 5)); }));
    press(Qt::Key_Escape);
    expectAsBefore();
    EXPECT_TRUE(measurements.hasMeasuredColor(DisplayPatchType_Default));
    for (const YKCT::Patch& patch : measurements.getDisplayPatches(DisplayPatchType_Optimization))
        EXPECT_TRUE(patch.mConditionList().isEmpty());
}

// Readings that no profile can come of: the instrument has slipped off the screen.
TEST_F(Interrupted, SaysThatTheReadingsAreOfNoUse) {
    ASSERT_TRUE(isMeasuring());
    operate("lucern3", "screen 128 128 128");
    goOn();
    expectAsBefore();
    EXPECT_TRUE(boxes.join('|').endsWith("Please measure again.")) << qPrintable(boxes.join('|'));
}

TEST_F(Interrupted, MakesNoProfileOfADisplayThatWentDark) {
    // The patches before this one were read properly, so good early readings must not be enough
    // for a profile.
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Patch 98 "); }));
    operate("lucern3", "screen 0 0 0");
    goOn();
    EXPECT_TRUE(boxes.join('|').endsWith("Please measure again.")) << qPrintable(boxes.join('|'));
    EXPECT_FALSE(options._profileBuilt);
    EXPECT_EQ(curves(), formerCurves);
}

TEST_F(Interrupted, KeepsTheReadingsWithoutAProfile) {
    const QString built = Utilities::getInstance()->getProfileTempPath(
        0, WorkspaceUtilities::removeIllegalCharFromFileName(options._displayName));
    // The folder has the very path of the profile file, so writing that file fails although all
    // the readings succeed.
    ASSERT_TRUE(QDir().mkpath(built)); // a folder is in the way
    EXPECT_TRUE(endsMeasured());
    EXPECT_TRUE(boxes.join("|").endsWith("It may be full."));
    EXPECT_EQ(profile(), former);
    EXPECT_FALSE(options._profileBuilt);
    EXPECT_TRUE(services->displayMeasurements.hasMeasuredColor(DisplayPatchType_Optimization));
    EXPECT_EQ(options._measuredWhite.Y(), 0) << "nobody has seen the display with a profile";
    // Removed again, or later runs could not write their profile either.
    QDir().rmdir(built);
}

// The first list told how the display was without the new curves.
TEST_F(Interrupted, ClaimsNothingOfCurvesThatItHasNotSeen) {
    ASSERT_TRUE(goOn([] { return page() && instruction().contains("Checking"); }));
    operate("lucern3", "unplug");
    ASSERT_TRUE(says("The instrument is not connected."));
    press(Qt::Key_Escape);
    EXPECT_TRUE(waitFor([] { return !page(); }));
    operate("lucern3", "plug");
    // The profile is built before the check begins, so stopping here keeps it, while the white
    // stays 0 for want of a reading with it.
    EXPECT_TRUE(options._profileBuilt);
    EXPECT_EQ(options._measuredWhite.Y(), 0);
}

TEST_F(Interrupted, GoesBackFromTheFirstPage) {
    EXPECT_NE(curves(), formerCurves) << "measured without them";
    EXPECT_EQ(profile(), former) << "which a killed program could not put back";
    press(Qt::Key_Left);
    expectAsBefore();
}

TEST_F(Interrupted, GoesOnWithoutTheMainWindow) {
    ASSERT_TRUE(isMeasuring());
    window->showMinimized();
    EXPECT_TRUE(endsMeasured());
}

// A run loads the new curves, but the profile that they belong to may never be made.
TEST_F(Interrupted, LeavesTheWorkflowWithoutATrace) {
    // Taken during the run, so it differs both from formerCurves and from the curves that the
    // finished run leaves loaded.
    const Curves straight = curves();
    ASSERT_TRUE(endsMeasured());
    EXPECT_EQ(profile(), former);
    EXPECT_NE(curves(), straight);
    window->onHomeButtonClicked();
    click("btnDisplayProfiling"); // the former workflow ends when another one begins
    EXPECT_EQ(curves(), formerCurves);
    EXPECT_EQ(profile(), former);
}

TEST_F(Interrupted, PutsTheProfileBackWhenTheProgramEnds) {
    ASSERT_TRUE(isMeasuring());
    // Emits the signal by name without ending the program. The slots run within this call, so the
    // curves can be compared at once, without waiting.
    QMetaObject::invokeMethod(qApp, "aboutToQuit");
    EXPECT_EQ(curves(), formerCurves);
    // The page is still open, so the run is stopped as well, and restoring a second time must give
    // the same result.
    press(Qt::Key_Escape);
    expectAsBefore();
}

TEST_F(Interrupted, SeesWhetherTheInstrumentIsOnTheScreen) {
    // A fixed grey does not follow what the screen shows, which is how the run can tell that the
    // instrument looks elsewhere.
    operate("lucern3", "screen 128 128 128");
    EXPECT_TRUE(says("Escape stops the run."));
    press(Qt::Key_Return);
    ASSERT_TRUE(says("The instrument does not see the screen. Please check its position."));
    operate("lucern3", "screen probe");
    EXPECT_TRUE(endsMeasured());
}

} // namespace
