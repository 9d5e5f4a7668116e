#include "Run.h"

#include "foundation/Utilities.h"
#include "instruments/DeviceErrors.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QDir>

// Whatever happens in the middle of a run, it goes on where it was, or the display is as before.

namespace {

class Interrupted : public RunTest {
protected:
    Interrupted() {
        goToMeasurement("btnDisplayProfiling");
        start();
    }
    ~Interrupted() override { operate("lucern3", "screen probe"); }

    // The run is among its test patches.
    bool isMeasuring() {
        return goOn([] { return page() && instruction().contains("Patch 5 "); });
    }
    bool endsMeasured() { return goOn() && text("btnStartMeasurement") == "Remeasure"; }
    // The run has ended; the display has its profile and the user can start anew.
    void expectAsBefore() {
        ASSERT_TRUE(waitFor([] { return !page(); }));
        EXPECT_EQ(profile(), former);
        EXPECT_FALSE(options._profileBuilt);
        EXPECT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
        EXPECT_EQ(text("btnStartMeasurement"), "Start Measurement...");
    }

    const QString former = profile();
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

TEST_F(Interrupted, RepeatsFailedReadingsWithoutAWord) {
    operate("lucern3", "fail Measure 63 times=2");
    EXPECT_TRUE(endsMeasured());
    EXPECT_TRUE(boxes.isEmpty());
}

TEST_F(Interrupted, AsksWhenReadingsGoOnFailing) {
    answer = [this](const QMessageBox&) { return boxes.size() == 1 ? QMessageBox::Retry : QMessageBox::Cancel; };
    operate("lucern3", "fail Measure 63 times=6");
    goOn();
    expectAsBefore();
    EXPECT_EQ(boxes, QStringList({DeviceErrors::decodeError(63), DeviceErrors::decodeError(63)}));
}

TEST_F(Interrupted, StopsOnlyIfTheUserMeansIt) {
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    ASSERT_TRUE(isMeasuring());
    press(Qt::Key_Escape);
    EXPECT_TRUE(endsMeasured());

    start();
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    ASSERT_TRUE(isMeasuring());
    page()->close();
    expectAsBefore();
    EXPECT_EQ(boxes, QStringList({"Stop measuring?", "Stop measuring?"}));
}

TEST_F(Interrupted, KeepsOnlyWholeListsOfPatches) {
    DisplayMeasurementInfo& measurements = services->displayMeasurements;
    const int first = measurements.getDisplayPatches(DisplayPatchType_Default).size();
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
    EXPECT_EQ(boxes, QStringList("The display profile could not be built."));
}

TEST_F(Interrupted, KeepsTheReadingsWithoutAProfile) {
    const QString built = Utilities::getInstance()->getProfileTempPath(
        0, WorkspaceUtilities::removeIllegalCharFromFileName(options._displayName));
    ASSERT_TRUE(QDir().mkpath(built)); // a folder is in the way
    EXPECT_TRUE(endsMeasured());
    EXPECT_EQ(boxes, QStringList("The display profile could not be built."));
    EXPECT_EQ(profile(), former);
    EXPECT_FALSE(options._profileBuilt);
    EXPECT_NEAR(options._measuredWhite.Y(), 250, 2) << "of the display as it is";
    QDir().rmdir(built);
}

TEST_F(Interrupted, GoesBackFromTheFirstPage) {
    EXPECT_NE(profile(), former) << "measured without it";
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
    const auto curves = [] {
        std::array<unsigned short, 3 * 256> table;
        int count = int(table.size());
        YKGetLUTs(0, table.data(), &count);
        return table;
    };
    const auto straight = curves();
    ASSERT_TRUE(endsMeasured());
    EXPECT_EQ(profile(), former);
    EXPECT_NE(curves(), straight);
    window->onHomeButtonClicked();
    click("btnDisplayProfiling"); // the former workflow ends when another one begins
    EXPECT_EQ(curves(), straight);
    EXPECT_EQ(profile(), former);
}

TEST_F(Interrupted, PutsTheProfileBackWhenTheProgramEnds) {
    ASSERT_TRUE(isMeasuring());
    QMetaObject::invokeMethod(qApp, "aboutToQuit");
    EXPECT_EQ(profile(), former);
    press(Qt::Key_Escape);
    expectAsBefore();
}

TEST_F(Interrupted, SeesWhetherTheInstrumentIsOnTheScreen) {
    operate("lucern3", "screen 128 128 128");
    press(Qt::Key_Space);
    ASSERT_TRUE(says("The instrument does not see the screen. Please check its position."));
    operate("lucern3", "screen probe");
    EXPECT_TRUE(endsMeasured());
}

} // namespace
