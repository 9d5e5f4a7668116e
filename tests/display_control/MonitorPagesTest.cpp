/*
 * Drives the main window against a simulated monitor and checks three things after user actions:
 * what the pages show, what the monitor's presets hold, and which display profile is active. Tests
 * go from the home page into a workflow, wait for the display to connect, choose files or presets,
 * and compare the simulated monitor with snapshots taken earlier. The load tests start from
 * calibrate(), which leaves a stored calibration behind but puts the monitor and the active
 * profile out of step with it, so a successful load has something to change. Message boxes are
 * cleared just before the step whose messages matter.
 */
#include "MonitorTest.h"

#include "display/measurement/BaseDisplayController.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "foundation/Delay.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "shell/UsbCables.h"
#include "widgets/RowanStyleSliderWidget.h"
#include "workflow/LoadCalibrationWorkflow.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkspaceUtilities.h"

#include <QAbstractButton>
#include <QDir>
#include <QLineEdit>
#include <QScopeGuard>
#include <QSignalSpy>
#include <QSlider>
#include <QThread>

namespace {

using testing::HasSubstr;

// Initialised at namespace scope so that the variable is set before main() runs and thus before a
// fixture builds its window; the bool itself merely tells whether qputenv succeeded.
const bool isWatchful = qputenv("YK_WAITS", "watch=0.02"); // while cables are plugged in

class MonitorPages : public MonitorTest {
protected:
    // Goes by way of the home page, so it works from whichever page is open. The wait is needed
    // because the button's parent may still be hidden. A failed ASSERT leaves this helper but not
    // the calling test, which goes on with the failure recorded.
    void open(const char* workflowButton) {
        window->onHomeButtonClicked();
        ASSERT_TRUE(waitFor([&] { return !part(workflowButton)->parentWidget()->isHidden(); }));
        QTest::mouseClick(part(workflowButton), Qt::LeftButton);
    }
    // Returns the result instead of asserting it, so that the caller can stop its own test with
    // ASSERT_TRUE.
    bool connects() {
        return waitFor([&] { return shown("edConnectedDisplay"); });
    }
    void push(const char* button) { QTest::mouseClick(shown(button), Qt::LeftButton); }
    // Leaves a calibration and its profile behind, and the monitor with other settings.
    void calibrate() {
        // Starts from an empty folder, so that the calibration measured here is the one a test
        // later finds first in it.
        QDir(folder).removeRecursively();
        goToMeasurement("btnDisplayProfiling");
        measure();
        saveProfile();
        // The snapshot must come after measuring and before the brightness command below, or it
        // would not hold the calibrated state that the tests compare with.
        calibrated = monitor.preset(1);
        calibratedProfile = profile();
        QString error;
        // With the earlier profile active again, a later load has to activate calibratedProfile
        // itself; otherwise the checks on profile() would pass without it.
        DisplayProfileUtil::installAndActivateProfile(firstProfile, 0, error);
        monitor.operate("brightness 3");
    }
    // QDir::filePath() returns an absolute name unchanged, so callers may pass a bare name for the
    // calibration folder or a full path elsewhere. The file is closed, and so flushed, when the
    // method returns.
    void write(const QString& name, const QByteArray& contents) {
        QFile file(QDir(folder).filePath(name));
        ASSERT_TRUE(file.open(QFile::WriteOnly));
        file.write(contents);
    }

    const QString folder = WorkspaceUtilities::getDisplayCalibrationPath();
    // Read while the fixture is constructed, before the test body can measure or load something,
    // so it is the profile to go back to.
    const QString firstProfile = profile();
    simulation::Preset calibrated;
    QString calibratedProfile;
};

// A folder plays the kernel's list of USB devices.
TEST_F(MonitorPages, TheEditorComesWithTheCable) {
    const QTemporaryDir usb;
    QDir(usb.path()).mkdir("1-1");
    qputenv("YK_USB_DEVICES", QFile::encodeName(usb.path()));
    // Runs on a failed ASSERT too, so the variable does not leak into later tests.
    const auto end = qScopeGuard([] { qunsetenv("YK_USB_DEVICES"); });
    const auto isOffered = [&] { return !part("btnAdvancedEditor")->parentWidget()->isHidden(); };
    ASSERT_TRUE(waitFor(isOffered));
    int looks = 0;
    // Declared after looks and so destroyed before it: the connection ends while the counter it
    // refers to still exists.
    QObject context;
    QObject::connect(Customization::instance(), &Customization::sgShowAdvancedEditorWorkflow, &context,
                     [&] { ++looks; });
    for (const char* const workflow : {"", "btnDisplayProfiling", "btnLoadCalibration"}) { // that is open meanwhile
        SCOPED_TRACE(workflow);
        monitor.operate("unplug");
        // Takes away what the round before wrote; in the first round there is nothing to remove
        // yet.
        QFile::remove(usb.filePath("1-1/idProduct"));
        window.reset();
        // Reset between the two windows, so that signals of the old one don't count as a look by
        // the new one.
        looks = 0;
        window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
        window->show();
        // Without this wait a hidden button could merely mean that the window had not looked for
        // the cable yet.
        ASSERT_TRUE(waitFor([&] { return looks > 0; }));
        EXPECT_FALSE(isOffered());
        // The empty name stands for staying on the home page.
        if (*workflow)
            click(workflow);
        // The spy has to exist before the cable is plugged in, or it could miss the signal.
        const QSignalSpy heard(window->findChild<UsbCables*>(), &UsbCables::pluggedIn);
        monitor.operate("plug");
        for (const char* const id : {"1-1/idVendor", "1-1/idProduct"})
            write(usb.filePath(id), "1234\n");
        ASSERT_TRUE(waitFor([&] { return !heard.isEmpty(); }));
        // From within a workflow, open() goes home and waits for the editor's button itself; on
        // the home page the same wait is made directly.
        if (*workflow)
            open("btnAdvancedEditor");
        else
            EXPECT_TRUE(waitFor(isOffered));
    }
}

TEST_F(MonitorPages, AStoredCalibrationComesBackWithItsProfile) {
    calibrate();
    // value(0) yields an empty QFileInfo for an empty folder, so a missing calibration fails at
    // the ASSERT below instead of reading past the list.
    QFile good(QDir(folder).entryInfoList(QDir::Files).value(0).filePath());
    ASSERT_TRUE(good.open(QFile::ReadOnly));
    const QByteArray bytes = good.readAll();
    // Adds three neighbours to the good file: one cut to half its length, one complete but with a
    // different serial number, and one that is XML of another kind.
    write("Cut.icc.xml", bytes.left(bytes.size() / 2));
    write("Other display.icc.xml", QByteArray(bytes).replace("SIM00000001", "SIM00000002"));
    write("Anything.xml", "<notes/>");

    // As after a restart.
    window.reset();
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    window->show();
    open("btnLoadCalibration");
    ASSERT_TRUE(connects());
    EXPECT_EQ(shown<QComboBox>("cbxCalFile")->count(), 3);
    choose("cbxCalFile", "Cut.icc");
    EXPECT_THAT(shownText("txtSelectedFileData"), HasSubstr("File format error."));
    // Searched for inside loadPage because the home page's button, which open() clicks, has the
    // same object name.
    EXPECT_FALSE(shown("loadPage")->findChild<QWidget*>("btnLoadCalibration")->isEnabled());

    choose("cbxCalFile", QFileInfo(calibratedProfile).fileName());
    choose("cbxCalPreset", "Calibration 2");
    EXPECT_THAT(QString::fromStdString(shownText("txtSelectedFileData")).simplified().toStdString(),
                HasSubstr("White Point: D65 Luminance: 120 cd/m² Gamma: 2.2"));
    QWidget* const button = shown("loadPage")->findChild<QWidget*>("btnLoadCalibration");
    // The button has another text while a load runs, so the return of this one marks the end, be
    // it success, failure or cancellation.
    const auto ends = [&] { return waitFor([&] { return button->property("text") == "Load Calibration"; }); };

    const simulation::Preset second = monitor.preset(2);
    // The first click starts the load and the second, on the same button, cancels it.
    QTest::mouseClick(button, Qt::LeftButton);
    QTest::mouseClick(button, Qt::LeftButton);
    ASSERT_TRUE(ends());
    EXPECT_EQ(shownText("lblLoadingStatusMessage"), "Load canceled by user.");
    monitor.operate("unplug F0 30");
    QTest::mouseClick(button, Qt::LeftButton);
    ASSERT_TRUE(ends());
    EXPECT_EQ(shownText("lblLoadingStatusMessage"), "Load Calibration error. Status code = 20.");
    // Neither the cancelled nor the failed load may leave traces: preset 2 still equals the
    // snapshot taken before both, and the profile is unchanged.
    EXPECT_TRUE(monitor.preset(2).pipeline == second.pipeline && monitor.preset(2).brightness == second.brightness);
    EXPECT_EQ(profile(), firstProfile);

    monitor.operate("plug");
    QTest::mouseClick(button, Qt::LeftButton);
    // A load has to reach its end in a minimised window too; the window is restored before the
    // labels are read.
    window->showMinimized();
    ASSERT_TRUE(ends());
    window->showNormal();
    EXPECT_EQ(shownText("lblLoadingStatusMessage"), "Calibration loaded successfully.");
    EXPECT_EQ(shown<QComboBox>("cbxCalFile")->count(), 3);
    // The snapshot came from preset 1 and the load went into preset 2, so a calibration is not
    // bound to the preset it was measured in.
    EXPECT_TRUE(monitor.preset(2).pipeline == calibrated.pipeline);
    EXPECT_EQ(monitor.preset(2).brightness, calibrated.brightness);
    EXPECT_EQ(monitor.preset(2).contrast, calibrated.contrast);
    EXPECT_EQ(profile(), calibratedProfile);
    EXPECT_FALSE(monitor.locked());

    // Whoever leaves has the display as its profile describes it, not in the preset that was being loaded.
    choose("cbxCalPreset", "Calibration 1");
    boxes.clear();
    {
        const Delay::ScopedScale full(1); // or all would be loaded before, on a busy machine
        QTest::mouseClick(button, Qt::LeftButton);
        // Leaves only once the monitor has switched to preset 1, so that there is a switch to take
        // back: the number goes from 2 to 1 and, after leaving, to 2 again.
        ASSERT_TRUE(waitFor([&] { return monitor.presetNumber() == 1; }));
        window->onHomeButtonClicked();
    }
    EXPECT_TRUE(waitFor([&] { return monitor.presetNumber() == 2 && !monitor.locked(); }));
    EXPECT_EQ(said(), "");
    EXPECT_EQ(profile(), calibratedProfile);
}

// Whoever closes the window then is asked nothing at the next start.
TEST_F(MonitorPages, TheWindowMayBeClosedWhileACalibrationLoads) {
    calibrate();
    const QString monitorId = options._displayHardwareId;
    const simulation::Preset second = monitor.preset(2);
    // The order matters: the stopped load must find preset 2 untouched, while the completed one
    // leaves the calibration in it for good.
    for (const bool isTooLate : {false, true}) { // to stop it
        SCOPED_TRACE(isTooLate);
        open("btnLoadCalibration");
        ASSERT_TRUE(connects());
        choose("cbxCalFile", QFileInfo(calibratedProfile).fileName());
        choose("cbxCalPreset", "Calibration 2");
        boxes.clear();
        const Delay::ScopedScale slowly(0.03);
        QTest::mouseClick(shown("loadPage")->findChild<QWidget*>("btnLoadCalibration"), Qt::LeftButton);
        ASSERT_TRUE(waitFor([&] { return monitor.calibrating(); }));
        // Sleeping runs no event loop, so what the load reports to this thread stays queued and
        // the window is closed still believing that it runs. In the first round the condition is
        // false at once and the window closes in the middle of the load.
        while (isTooLate && monitor.calibrating())
            QThread::msleep(1); // nobody hears of the end
        EXPECT_TRUE(window->close());
        window.reset();
        EXPECT_EQ(said(), "");
        EXPECT_FALSE(monitor.locked() || monitor.calibrating());
        // Stopped in time, preset 2 keeps its old pipeline and the first profile stays active; too
        // late, both belong to the calibration. Either way preset and profile must match, which
        // fitOf() confirms below.
        EXPECT_TRUE(monitor.preset(2).pipeline == (isTooLate ? calibrated : second).pipeline);
        EXPECT_EQ(profile(), isTooLate ? calibratedProfile : firstProfile);
        EXPECT_EQ(CalibratedMonitors::fitOf(monitorId, profile()), CalibratedMonitors::Fit::True);
        window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
        window->show();
    }
}

// Nothing stops its last steps: the monitor has it then.
TEST_F(MonitorPages, ACalibrationGetsItsProfileWhicheverWorkflowIsOpenByTheEnd) {
    calibrate();
    const QString monitorId = options._displayHardwareId, another = "another one's";
    for (const char* const next : {"btnDisplayQA", "btnDisplayProfiling", "btnLoadCalibration"}) {
        SCOPED_TRACE(next);
        QString error;
        // Undoes the activation of the round before, or the wait for calibratedProfile below would
        // succeed immediately.
        DisplayProfileUtil::installAndActivateProfile(firstProfile, 0, error);
        open("btnLoadCalibration");
        ASSERT_TRUE(connects());
        choose("cbxCalFile", QFileInfo(calibratedProfile).fileName());
        choose("cbxCalPreset", "Calibration 2");
        boxes.clear();
        QTest::mouseClick(shown("loadPage")->findChild<QWidget*>("btnLoadCalibration"), Qt::LeftButton);
        ASSERT_TRUE(waitFor([&] { return monitor.calibrating(); }));
        // Blocks this thread until the monitor is done, so that the end of the load is handled
        // after the next workflow has been opened.
        while (monitor.calibrating())
            QThread::msleep(1); // nobody hears of the end
        window->onHomeButtonClicked();
        click(next);
        // The result must be recorded under the monitor the load was started for, not under the id
        // that the options hold when it ends; the checks below look at both ids.
        options._displayHardwareId = another; // which was chosen there
        EXPECT_TRUE(waitFor([&] { return profile() == calibratedProfile; }));
        EXPECT_EQ(said(), "");
        EXPECT_EQ(CalibratedMonitors::fitOf(monitorId, profile()), CalibratedMonitors::Fit::True);
        EXPECT_EQ(CalibratedMonitors::shownPreset(monitorId), DisplayProfileOptionsInfo::DisplayPreset_Calibration2);
        EXPECT_EQ(CalibratedMonitors::shownSetting(another), "");
    }
}

// Either may be called otherwise by now, and another profile have the name.
TEST_F(MonitorPages, ACalibrationAndItsProfileGoByThatOnesName) {
    calibrate();
    const QString renamed = QFileInfo(calibratedProfile).path() + "/Photo.icc";
    // QFile::copy() doesn't overwrite, so the rename has to free the name first. Afterwards the
    // old name belongs to a different profile, and the calibrated one is Photo.icc.
    ASSERT_TRUE(QFile::rename(calibratedProfile, renamed) && QFile::copy(firstProfile, calibratedProfile));
    open("btnLoadCalibration");
    ASSERT_TRUE(connects());
    choose("cbxCalFile", "Photo.icc");
    QWidget* const button = shown("loadPage")->findChild<QWidget*>("btnLoadCalibration");
    const auto load = [&] {
        QTest::mouseClick(button, Qt::LeftButton);
        ASSERT_TRUE(
            waitFor([&] { return shownText("lblLoadingStatusMessage") == "Calibration loaded successfully."; }));
    };
    load();
    EXPECT_EQ(profile(), renamed);
    ASSERT_TRUE(QFile::remove(renamed));
    boxes.clear();
    load();
    // A file with the original name still exists, but its contents are the first profile's;
    // picking it by name would be wrong, so the user is told instead.
    EXPECT_NE(profile(), calibratedProfile);
    EXPECT_THAT(said(), HasSubstr("no longer fits"));
}

TEST_F(MonitorPages, ProfilesOfOneCalibrationAreTakenForNoOther) {
    calibrate();
    auto* const name = window->findChild<QLineEdit*>("profileNameLineEdit");
    name->setText("Desk");
    // setText() doesn't emit editingFinished, so it is emitted by hand as if the user had left the
    // field.
    emit name->editingFinished();
    click("createProfileButton");
    ASSERT_TRUE(waitFor([&] { return QFileInfo(profile()).fileName() == "Desk.icc" && isShown("resultsButton"); }));
    const QString second = profile(), place = QFileInfo(second).path();
    // Both profiles stem from one measurement, and with new names neither can be told by the name
    // it was saved under. Choosing one must still lead to its own file.
    ASSERT_TRUE(QFile::rename(calibratedProfile, place + "/One.icc") && QFile::rename(second, place + "/Two.icc"));
    open("btnLoadCalibration");
    ASSERT_TRUE(connects());
    for (const char* const renamed : {"One.icc", "Two.icc"}) {
        choose("cbxCalFile", renamed);
        EXPECT_EQ(QFileInfo(WorkFlow::getLoadCalibrationInstance()->profilePath).fileName(), renamed);
    }
}

TEST_F(MonitorPages, WithoutTheCableTheyOfferToTryAgain) {
    monitor.operate("unplug");
    open("btnLoadCalibration");
    ASSERT_TRUE(waitFor([&] { return shown("txtErrorHelp"); }));
    EXPECT_THAT(shownText("txtErrorHelp"), HasSubstr("No matching displays found."));
    monitor.operate("plug");
    // The display is back before the retry, so the same page has to get from the error to the
    // connected state without being reopened.
    push("btnConnectRetry");
    EXPECT_TRUE(connects());
}

// Whatever is sent goes to the monitor on the cable.
TEST_F(MonitorPages, TheCableOfAnotherScreenIsRefused) {
    DisplaySelector* const selector = DisplaySelector::getInstance();
    goToMeasurement("btnDisplayProfiling");
    const QList<DisplayInfo> connected = selector->getDisplayList();
    // The selector is shared beyond this test, so the real list and choice are restored however
    // the test ends.
    const auto putBack = qScopeGuard([&] {
        selector->setDisplayList(connected);
        options.setDisplay(connected.first());
    });
    // The cable leads to SIM00000001. A display is refused when the other one's serial number
    // matches the cable: choosing SIM00000002 or "0" beside SIM00000001 fails. If neither matches,
    // as with "33" and "1", nothing proves the choice wrong and it is opened.
    const struct {
        const char *selected, *other;
        bool isOpened;
    } cases[] = {
        {"SIM00000002", "SIM00000001", false},
        {"SIM00000001", "SIM00000002", true},
        {"0", "SIM00000001", false},
        {"", "", true}, // nobody knows
        {"33", "1", true},
    };
    for (const auto& [selected, other, isOpened] : cases) {
        // Both start as copies of the same display, which leaves the serial number as the telling
        // difference between the cases.
        DisplayInfo first = connected.first(), second = connected.first();
        first.serialNumber = selected;
        second.serialNumber = other;
        second.displayName += "(2)";
        second.displayId = 1;
        selector->setDisplayList({first, second});
        options.setDisplay(first);
        Customization::eConnectStatus status{};
        BaseDisplayController* const controller = Customization::instance()->getDDCController();
        EXPECT_EQ(controller->openSelectedDisplay(status), isOpened) << selected;
        EXPECT_EQ(status, isOpened ? Customization::ConnectStatus_Connected
                                   : Customization::ConnectStatus_SeveralDisplaysFound);
        // A refused display must not receive commands either, so sending fails along with opening.
        EXPECT_EQ(controller->sendCurrentPreset(), isOpened);
        controller->closeSelectedDisplay();
    }
}

TEST_F(MonitorPages, TheEditorReadsAndSetsEachPresetOnEveryVisit) {
    const auto slider = [&](const char* name) { return shown<RowanStyleSliderWidget>(name); };
    open("btnAdvancedEditor");
    ASSERT_TRUE(connects());
    choose("cbxCalPreset", "Calibration 2");
    EXPECT_TRUE(monitor.locked());
    slider("tssSaturationMagenta")->on_btnUp_clicked();
    slider("tssHueGreen")->on_btnDown_clicked();
    // Index 1 is the green hue, 50 - 1 = 49, and index 10 the magenta saturation, 50 + 1 = 51; the
    // other ten values must stay at 50.
    EXPECT_THAT(monitor.preset(2).hueSaturation, testing::ElementsAre(50, 49, 50, 50, 50, 50, 50, 50, 50, 50, 51, 50));
    choose("cbxCalPreset", "Calibration 1");
    // Preset 1 was not edited, so a slider still at 51 here would show the value of preset 2.
    EXPECT_EQ(slider("tssSaturationMagenta")->data(), 50);
    open("btnDisplayProfiling");
    EXPECT_FALSE(monitor.locked());

    open("btnAdvancedEditor");
    ASSERT_TRUE(connects());
    choose("cbxCalPreset", "Calibration 2");
    // The 51 was set on the previous visit, so the page must have read it back from the monitor.
    EXPECT_EQ(slider("tssSaturationMagenta")->data(), 51);
    push("btnSetDefaultValues");
    EXPECT_THAT(monitor.preset(2).hueSaturation, testing::Each(50));
    push("btnEditingDone");
    EXPECT_FALSE(monitor.locked());

    monitor.operate("unplug");
    QSlider* const hue = slider("tssHueRed")->findChild<QSlider*>();
    // Clicks near the right end of the groove, away from the handle, to make the slider move while
    // the monitor can't receive the value.
    QTest::mouseClick(hue, Qt::LeftButton, {}, {hue->width() - 5, hue->height() / 2});
    EXPECT_TRUE(waitFor([&] { return shown("txtErrorHelp"); })) << "a value that didn't arrive isn't shown as set";
    // QSlider repeats a groove step on a timer for as long as it takes the mouse to be pressed, by
    // default after half a second; 700 ms of silence covers that delay.
    EXPECT_FALSE(QSignalSpy(hue, &QSlider::actionTriggered).wait(700)) << "the slider steps on by itself";
}

TEST_F(MonitorPages, WhoeverLeavesTheEditorInAnotherPresetHearsThatItHasNoProfile) {
    goToMeasurement("btnDisplayProfiling");
    measure();
    saveProfile();
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    // Visits the presets in the order given; the last one is the preset the editor is left in.
    const auto leaveIn = [&](const std::vector<const char*>& presets) {
        open("btnAdvancedEditor");
        ASSERT_TRUE(connects());
        for (const char* const preset : presets)
            choose("cbxCalPreset", preset);
        boxes.clear();
        window->onHomeButtonClicked();
    };
    // Passing through preset 2 is no reason for a message, since the editor is left in preset 1,
    // where the profile was made.
    leaveIn({"Calibration 2", "Calibration 1"});
    EXPECT_EQ(said(), "");
    leaveIn({"Calibration 2"});
    EXPECT_THAT(said(), HasSubstr("no longer fits"));
}

TEST_F(MonitorPages, APresetThatIsNotChangedKeepsItsProfile) {
    goToMeasurement("btnDisplayProfiling");
    measure();
    saveProfile();
    answer = [](const QMessageBox&) { return QMessageBox::No; };
    const auto leaveAfter = [&](const std::function<void()>& edit) {
        open("btnAdvancedEditor");
        ASSERT_TRUE(connects());
        choose("cbxCalPreset", "Calibration 1");
        edit();
        boxes.clear();
        window->onHomeButtonClicked();
    };
    const auto red = [&] { return shown<RowanStyleSliderWidget>("tssHueRed"); };
    // The three visits build on one another: the defaults change nothing, one step up moves red
    // from 50 to 51 and draws the message, and one step down returns it to 50, where the profile
    // fits again.
    leaveAfter([&] { push("btnSetDefaultValues"); });
    EXPECT_EQ(said(), "");
    leaveAfter([&] { red()->on_btnUp_clicked(); });
    EXPECT_THAT(said(), HasSubstr("no longer fits"));
    leaveAfter([&] { red()->on_btnDown_clicked(); });
    EXPECT_EQ(said(), "");
}

TEST_F(MonitorPages, TheEditorMayBeLeftWhileItSendsTheDefaults) {
    open("btnAdvancedEditor");
    ASSERT_TRUE(connects());
    choose("cbxCalPreset", "Calibration 1");
    for (const char* const slider : {"tssHueRed", "tssSaturationYellow"})
        shown<RowanStyleSliderWidget>(slider)->on_btnUp_clicked();
    // Makes sure that there is something to reset; otherwise the check for 50 throughout would
    // pass even if no defaults were sent.
    EXPECT_THAT(monitor.preset(1).hueSaturation, testing::Contains(51));
    // A timer of zero fires when events are next processed, so leaving the editor is meant to fall
    // into the sending that the push below starts.
    QTimer::singleShot(0, [&] { open("btnDisplayProfiling"); });
    push("btnSetDefaultValues");
    EXPECT_THAT(monitor.preset(1).hueSaturation, testing::Each(50)) << "all the same";
    EXPECT_EQ(text("_titleLabel"), "Display Settings");
    EXPECT_FALSE(monitor.locked());
}

class BasicMonitorPages : public MonitorTest {
protected:
    BasicMonitorPages()
        : MonitorTest(true) {}
};

TEST_F(BasicMonitorPages, APresetLeavesTheAdjustmentToTheMonitor) {
    // The path is joined without a separator, so the folder's path must end in one. The preset is
    // selected further down by this name without its extension.
    const QString preset = WorkspaceUtilities::getDisplayProfileOptionsPath() + "Studio.dpxf";
    // Enters the workflow anew and goes home again, so each call sees the choice as a fresh visit
    // sets it up.
    const auto isAutomatic = [&] {
        goToMeasurement("_displayProfilingButton");
        const bool is = part<QAbstractButton>("rbAutomatic")->isChecked();
        window->onHomeButtonClicked();
        return is;
    };
    EXPECT_TRUE(isAutomatic());
    ASSERT_TRUE(DisplayProfileOptionsModel(options, services->displayMeasurements).saveProfileOptionsToFile(preset));
    WorkflowSettings::getInstance()->setSelectedPreset("Studio");
    EXPECT_TRUE(isAutomatic());
    // Asked twice because the first visit with the preset selected could itself change what the
    // next one finds.
    EXPECT_TRUE(isAutomatic());
    QFile::remove(preset);
}

} // namespace
