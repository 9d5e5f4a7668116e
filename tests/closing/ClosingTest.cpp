/*
 * Drives the main window through a measurement and then tries to leave it: by closing it, by
 * changing to another workflow or by ending the user's session. A test sets `answer` to reply to
 * the message boxes and reads `boxes`, the texts shown since the last clear(), so its size is the
 * number of questions asked. For the end of a session, logOut() hands a command to the session
 * manager's process and returns what the application did, up to "saved" or "not saved". What
 * profile() returned before is kept as `former`, to tell whether a profile has been made since.
 */
#include "Session.h"
#include "display_measurement/Run.h"

#include "foundation/ChromaforgeSettings.h"
#include "records/CalibratedMonitors.h"
#include "workflow/WorkspaceUtilities.h"

#include <simulation/world.h>

#include <QDir>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QTimer>

// The window closes only when nothing gets lost.
namespace {

// Stands at namespace scope so that its constructor has set SESSION_MANAGER before main() runs and
// an application can look for it.
Session session;

class Closing : public RunTest {
protected:
    explicit Closing(bool isBasic = false)
        : RunTest(isBasic) {}

    // Boxes that the run itself raised are dropped, so tests count from zero. A failed ASSERT_TRUE
    // returns from this method alone: the calling test goes on, with `boxes` uncleared.
    void measure(const char* workflowButton) {
        goToMeasurement(workflowButton);
        start();
        ASSERT_TRUE(goOn());
        boxes.clear();
    }
};

// TEST_F default-constructs its fixture, so the mode needs a type of its own.
struct ClosingInBasicMode : Closing {
    ClosingInBasicMode()
        : Closing(true) {}
};

} // namespace

TEST_F(Closing, AsksAboutMeasurementsThatAreInNoFile) {
    measure("btnDisplayProfiling");
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    EXPECT_FALSE(window->close());
    EXPECT_EQ(boxes.size(), 1);

    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    EXPECT_TRUE(window->close());
    EXPECT_FALSE(ChromaforgeSettings::getInstance()->value("geometry").toByteArray().isEmpty());
}

// There is no way back to them.
TEST_F(Closing, AnotherWorkflowAsksTheSame) {
    const QTemporaryDir folder;
    const QString file = folder.filePath("early.dwxf");
    click("btnDisplayProfiling");
    // Saved before anything is measured, so loading it later would put a workflow without the
    // measurements in their place.
    emit window->sgSaveWorkFlow(file);
    window->onHomeButtonClicked();
    measure("btnDisplayProfiling");

    answer = [](const QMessageBox&) { return QMessageBox::No; };
    const std::function<void()> ways[] = {[&] { window->onHomeButtonClicked(); },
                                          [&] { emit window->sgLoadWorkFlow(file); },
                                          [&] { window->onIterativeDisplayQA(); }};
    // A refused attempt must ask once and stay on the measurement page, which also gives the next
    // way the same starting point.
    for (const auto& leave : ways) {
        boxes.clear();
        leave();
        EXPECT_EQ(boxes.size(), 1);
        EXPECT_EQ(text("_titleLabel"), "Measurement");
    }
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    // Yes gives the measurements up, so starting anew and closing have nothing left to ask about.
    window->onHomeButtonClicked();
    boxes.clear();
    click("btnDisplayProfiling");
    EXPECT_TRUE(window->close());
    EXPECT_THAT(boxes, testing::IsEmpty());
}

TEST_F(Closing, WaitsForTheProfile) {
    measure("btnDisplayProfiling");
    const QString former = profile();
    click("_nextButton");
    click("createProfileButton");
    // Refused without a question: `boxes` is still empty at the end of the test.
    EXPECT_FALSE(window->close()); // it is being built
    EXPECT_TRUE(window->isVisible());
    // A new profile alone isn't enough: the workflow frame must be enabled again too before the
    // next close() is tried.
    ASSERT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
    EXPECT_TRUE(window->close()); // the profile holds the measurements
    EXPECT_THAT(boxes, testing::IsEmpty());
}

TEST_F(Closing, AsksWhenTheProfileCouldNotBeSaved) {
    measure("btnDisplayProfiling");
    click("_nextButton");
    click("createProfileButton");
    // The folder takes the very path of the profile and is made ahead of the wait, because it must
    // be there when the profile gets written.
    const QString place = WorkspaceUtilities::getUserProfilePath() + part<QLineEdit>("profileNameLineEdit")->text();
    QDir().mkpath(place); // a folder can't be replaced
    ASSERT_TRUE(waitFor([&] { return part("_workflowFrame")->isEnabled(); }));
    // Drops what was shown while the profile failed, so that the count below is that of close()
    // alone.
    boxes.clear();
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    EXPECT_FALSE(window->close());
    EXPECT_EQ(boxes.size(), 1);
    // Otherwise the folder would stay among the user's profiles and could disturb later tests.
    QDir().rmdir(place);
}

TEST_F(ClosingInBasicMode, OffersToMakeTheProfileFirst) {
    measure("_displayProfilingButton");
    const QString former = profile();
    answer = [](const QMessageBox&) { return QMessageBox::Cancel; };
    EXPECT_FALSE(window->close());
    EXPECT_EQ(profile(), former);
    // With Yes, close() returns when the new profile is already there, so no wait is needed before
    // comparing.
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    EXPECT_TRUE(window->close());
    EXPECT_NE(profile(), former);
    EXPECT_EQ(boxes.size(), 2);
}

// On the page that shows its name. The start page leads to no measurements.
TEST_F(ClosingInBasicMode, HomeAsksAtOnce) {
    measure("_displayProfilingButton");
    const QString former = profile();
    answer = [](const QMessageBox&) { return QMessageBox::Cancel; };
    window->onHomeButtonClicked();
    EXPECT_EQ(text("_titleLabel"), "Measurement");
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    window->onHomeButtonClicked();
    EXPECT_EQ(text("_titleLabel"), "ICC Profile");
    // Going home, unlike close(), leads to the profile page, and the test has to wait there for
    // the new profile.
    EXPECT_TRUE(waitFor([&] { return profile() != former && part("_workflowFrame")->isEnabled(); }));
    EXPECT_EQ(boxes.size(), 2);
    window->onHomeButtonClicked();
    EXPECT_TRUE(comesToFront("basicPage"));

    // Replies by the text of the box: No to the one with "has not yet", Yes to others, so an
    // unexpected second question shows up in the count and doesn't block the test.
    answer = [](const QMessageBox& box) {
        return box.text().contains("has not yet") ? QMessageBox::No : QMessageBox::Yes;
    };
    for (const bool isHome : {true, false}) {
        measure("_displayProfilingButton");
        boxes.clear();
        // This step and the leaving after it may raise one box between them, whether the page is
        // left by home or by the next button.
        window->onWorkflowButtonPressed(WorkflowStep_IccDisplayProfile);
        isHome ? window->onHomeButtonClicked() : click("_nextButton");
        EXPECT_TRUE(comesToFront("basicPage"));
        EXPECT_EQ(boxes.size(), 1) << isHome; // the answer holds
    }
    // Still the one box of the last round: starting again asks nothing.
    click("_displayProfilingButton");
    EXPECT_EQ(boxes.size(), 1);
}

// --- The session ends

TEST_F(Closing, AsksBeforeTheSessionEnds) {
    measure("btnDisplayProfiling");
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    ASSERT_THAT(session.logOut(), testing::ElementsAre("asks", "cancels", "not saved"));
    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    EXPECT_THAT(session.logOut(), testing::ElementsAre("asks", "saved"));
    EXPECT_EQ(boxes.size(), 2);

    // Once the logout is called off, the Yes given to it no longer counts, and close() asks again.
    session.tell("stay"); // another program's user has work to save
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    EXPECT_FALSE(window->close());
    EXPECT_EQ(boxes.size(), 3);

    answer = [](const QMessageBox&) { return QMessageBox::Yes; };
    ASSERT_THAT(session.logOut(), testing::ElementsAre("asks", "saved"));
    // Sent from a timer so that the event loop is already running when the end arrives. exec()
    // returns when the application quits; if it didn't, the test would hang here.
    QTimer::singleShot(0, [] { session.tell("end"); });
    QApplication::exec();
    EXPECT_FALSE(window->isVisible());
    // Two from the first logouts, one from close() and one from the last logout; the end itself
    // adds none.
    EXPECT_EQ(boxes.size(), 4);
}

TEST_F(Closing, HoldsTheSessionUpForUnsavedWorkOnly) {
    EXPECT_THAT(session.logOut(), testing::ElementsAre("saved"));
    EXPECT_THAT(session.logOut("force"), testing::ElementsAre("saved"));
    measure("btnDisplayProfiling");
    // A forced logout leaves no room for a question, so unsaved measurements are reported as "not
    // saved" without a box.
    EXPECT_THAT(session.logOut("force"), testing::ElementsAre("not saved"));
    EXPECT_THAT(boxes, testing::IsEmpty());
}

TEST_F(Closing, EndsARunBeforeTheSession) {
    const simulation::Monitor& monitor = *simulation::world().monitor;
    adjustsByHand = false;
    goToMeasurement("btnDisplayProfiling");
    const QString former = profile();
    // Copied before the run, to show below that stopping it leaves the monitor's preset as it was.
    const simulation::Preset preset = monitor.preset(1);
    CalibratedMonitors::show(options._displayHardwareId, DisplayProfileOptionsInfo::DisplayPreset_Calibration1);
    // Stops two kinds of run midway: one without adjustment by hand at its second step, one with
    // it at a patch.
    for (const auto& [byHand, place] : {std::pair(false, "[Step 2 of"), {true, "Patch "}}) {
        adjustsByHand = byHand;
        start();
        // `place` is copied by an init-capture because lambdas can't capture structured bindings
        // before C++20.
        ASSERT_TRUE(goOn([place = place] { return page() && instruction().contains(place); }));
        boxes.clear();
        answer = [](const QMessageBox&) { return QMessageBox::No; };
        ASSERT_THAT(session.logOut(), testing::ElementsAre("asks", "cancels", "not saved"));
        EXPECT_TRUE(page());
        answer = [](const QMessageBox&) { return QMessageBox::Yes; };
        EXPECT_THAT(session.logOut(), testing::ElementsAre("asks", "saved"));
        EXPECT_FALSE(page());
        EXPECT_EQ(profile(), former);
        EXPECT_FALSE(monitor.calibrating());
        EXPECT_EQ(monitor.preset(1), preset);
        // One question for the refused logout and one for the accepted; a stopped run brings no
        // further question about saving.
        EXPECT_EQ(boxes.join(' ').toStdString(), "Stop measuring? Stop measuring?");
    }
}

TEST_F(ClosingInBasicMode, LetsTheSessionWaitForTheProfile) {
    measure("_displayProfilingButton");
    const QString former = profile();
    EXPECT_THAT(session.logOut(), testing::ElementsAre("asks", "saved"));
    // The new profile is there as soon as logOut() returns, so it was made before the application
    // reported "saved".
    EXPECT_NE(profile(), former);
    EXPECT_EQ(boxes.size(), 1);
}
