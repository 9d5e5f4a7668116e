/*
 * Checks how CalibratedMonitors judges whether a profile still fits its monitor while presets are
 * changed, interrupted, edited and shown again. The records are kept in a settings store on disk,
 * which the tests also read and alter directly. A change starts with beginChange and gets its new
 * state with hold; endRun breaks off one that is still open, and endWorkflow closes a workflow.
 * The verdict from fit() is True, Changing, Doubtful or Outdated.
 */
#include "records/CalibratedMonitors.h"
#include "foundation/DeviceSettings.h"
#include "foundation/SettingsFormat.h"

#include <QElapsedTimer>
#include <QSettings>
#include <QTemporaryFile>
#include <QThread>
#include <csignal>
#include <functional>
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

using Monitors = CalibratedMonitors;
using Fit = Monitors::Fit;

const QString monitor = "KMN 1 2";
constexpr auto first = DisplayProfileOptionsInfo::DisplayPreset_Calibration1,
               second = DisplayProfileOptionsInfo::DisplayPreset_Calibration2;

class CalibratedMonitorsTest : public testing::Test {
protected:
    // The store outlives a test, so it is emptied before and after each one. The flush matters as
    // the profile is read by its file name, not through this object.
    CalibratedMonitorsTest() {
        store.clear();
        EXPECT_TRUE(file.open() && file.write("a profile") && file.flush());
    }
    ~CalibratedMonitorsTest() override { store.clear(); }

    Fit fit() const { return Monitors::fitOf(monitor, file.fileName()); }

    QSettings store{settingsFormat(), QSettings::UserScope, "Corvane", "Monitors"};
    QTemporaryFile file;
};

TEST_F(CalibratedMonitorsTest, AChangeIsItsProgramsAsLongAsThatRuns) {
    // The child begins a change and then sleeps, so that the change belongs to a program that is
    // running but isn't this one.
    const pid_t program = fork();
    if (program == 0) {
        Monitors::beginChange(monitor, file.fileName());
        pause();
    }
    QElapsedTimer time;
    time.start();
    // The child writes in its own time. Until its record appears the empty store gives True, so
    // the loop polls, for a minute at most.
    while (fit() == Fit::True && time.elapsed() < 60000)
        QThread::msleep(1);
    EXPECT_EQ(fit(), Fit::Changing);
    EXPECT_FALSE(Monitors::isInDoubt(monitor));
    Monitors::endRun(); // of this program, which has none
    EXPECT_EQ(fit(), Fit::Changing);
    // SIGKILL leaves the child no chance to tidy up its record. waitpid is needed too, as a dead
    // child keeps its process number until it has been waited for.
    kill(program, SIGKILL);
    waitpid(program, nullptr, 0);
    EXPECT_EQ(fit(), Fit::Doubtful);
    EXPECT_TRUE(Monitors::isInDoubt(monitor));

    // Another program has its number.
    Monitors::beginChange(monitor, file.fileName());
    EXPECT_EQ(fit(), Fit::Changing);
    store.sync();
    const QString key = monitor + "/Owner";
    QStringList owner = store.value(key).toString().split(' ');
    // Only the second word of the owner is altered. That is enough for the change to count as
    // another program's, although this one is still running.
    owner[1] += '0';
    store.setValue(key, owner.join(' '));
    store.sync();
    EXPECT_EQ(fit(), Fit::Doubtful);
}

TEST_F(CalibratedMonitorsTest, AProfileFitsWhereverItsSettingIsShown) {
    const QString white = "120.0 0.3127 0.3290";
    Monitors::hold(monitor, first, white);
    Monitors::setProfiled(monitor, file.fileName());
    EXPECT_EQ(fit(), Fit::True);

    Monitors::beginChange(monitor, file.fileName(), second);
    Monitors::hold(monitor, second, "abc:50:70");
    Monitors::endRun();
    // The display now shows the second preset, while the profile still belongs to the first.
    // Showing the first again makes it fit once more.
    EXPECT_EQ(fit(), Fit::Outdated);
    EXPECT_EQ(Monitors::presetOf(monitor, file.fileName()), first);
    EXPECT_FALSE(Monitors::mayShow(monitor, white));
    Monitors::show(monitor, first);
    Monitors::endWorkflow();
    EXPECT_EQ(fit(), Fit::True);
    EXPECT_TRUE(Monitors::mayShow(monitor, white));

    // Broken off, it has spoilt the preset that it was for, and no other.
    Monitors::beginChange(monitor, file.fileName(), second);
    Monitors::endRun();
    EXPECT_EQ(fit(), Fit::Doubtful);
    Monitors::show(monitor, first);
    Monitors::endWorkflow();
    EXPECT_EQ(fit(), Fit::True);
}

TEST_F(CalibratedMonitorsTest, AnotherInstrumentReadsAnotherWhite) {
    DeviceSettings* const settings = DeviceSettings::getInstance();
    // Stores a white as the given instrument reads it, and returns the verdict on the profile.
    const auto read = [&](const QString& instrument, const char* white) {
        settings->setDefaultDisplayDeviceName(instrument);
        Monitors::hold(monitor, DisplayProfileOptionsInfo::DisplayPreset_None, white);
        Monitors::endWorkflow();
        return fit();
    };
    read(DeviceSettings::Lucern3_DEVICE_NAME, "120.0 0.3127 0.3290");
    Monitors::setProfiled(monitor, file.fileName());
    // The first white from the other instrument differs, 129.0 against 120.0, but there is nothing
    // of its own to compare it with. The next reading is judged against that 129.0 and not against
    // the first instrument's equal 120.0, so it counts as a change.
    EXPECT_EQ(read(DeviceSettings::SONDOR_DEVICE_NAME, "129.0 0.3140 0.3300"), Fit::True);
    EXPECT_EQ(read(DeviceSettings::SONDOR_DEVICE_NAME, "120.0 0.3127 0.3290"), Fit::Outdated) << "it was dimmed";
    // The settings are one shared instance, so the device is put back for other tests.
    settings->setDefaultDisplayDeviceName(DeviceSettings::Lucern3_DEVICE_NAME);
}

// Nobody knows what the other one has, but it isn't what this one had.
TEST_F(CalibratedMonitorsTest, AProfileDoesNotFollowToAnUnknownPreset) {
    // Two ways to lose the first preset's state: its values are edited, or a change of it is
    // broken off.
    const std::function<void()> spoil[] = {[&] { Monitors::edit(monitor, first, "32", "33"); },
                                           [&] {
                                               Monitors::beginChange(monitor, file.fileName(), first);
                                               Monitors::endRun();
                                           }};
    for (const auto& change : spoil) {
        Monitors::hold(monitor, first, "abc:50:70");
        Monitors::setProfiled(monitor, file.fileName());
        change();
        Monitors::show(monitor, second);
        Monitors::endWorkflow();
        // Outdated and not Doubtful, since the display has moved on to a preset that the profile
        // wasn't made for.
        EXPECT_EQ(fit(), Fit::Outdated);
        EXPECT_FALSE(Monitors::mayShow(monitor, "abc:50:70"));
    }
}

// Whatever another preset gets afterwards.
TEST_F(CalibratedMonitorsTest, AnInterruptedPresetStaysSpoilt) {
    Monitors::hold(monitor, first, "120.0 0.3127 0.3290");
    Monitors::setProfiled(monitor, file.fileName());
    Monitors::beginChange(monitor, file.fileName());
    Monitors::endRun();
    Monitors::beginChange(monitor, file.fileName(), second);
    // Undoing takes back only the change of the second preset. The doubt from the earlier
    // interruption remains.
    Monitors::undoChange(monitor);
    EXPECT_EQ(fit(), Fit::Doubtful);
    Monitors::beginChange(monitor, file.fileName(), second);
    Monitors::hold(monitor, second, "abc:50:70");
    // Even after the second preset was finished properly, going back to the first brings its doubt
    // back.
    Monitors::show(monitor, first);
    Monitors::endWorkflow();
    EXPECT_EQ(fit(), Fit::Doubtful);
    EXPECT_TRUE(Monitors::isInDoubt(monitor));
    EXPECT_FALSE(Monitors::mayShow(monitor, "120.0 0.3127 0.3290"));
}

TEST_F(CalibratedMonitorsTest, ABrokenRunLeavesItsPresetOnTheScreen) {
    Monitors::hold(monitor, first, "abc:50:70");
    Monitors::setProfiled(monitor, file.fileName());
    Monitors::beginChange(monitor, file.fileName(), second);
    Monitors::endRun();
    EXPECT_EQ(Monitors::shownPreset(monitor), second);
    Monitors::beginChange(monitor, file.fileName()); // by hand
    // The change by hand names no preset, so its white goes to the one that the broken run left on
    // the screen, and the new profile with it.
    Monitors::hold(monitor, Monitors::shownPreset(monitor), "120.0 0.3127 0.3290");
    Monitors::setProfiled(monitor, file.fileName());
    EXPECT_EQ(Monitors::presetOf(monitor, file.fileName()), second);
}

TEST_F(CalibratedMonitorsTest, AWhiteTellsLittleOfAnInterruptedPreset) {
    Monitors::hold(monitor, first, "abc:50:70");
    Monitors::setProfiled(monitor, file.fileName());
    // After an interruption a new white isn't enough to settle the doubt. In the second round the
    // change runs through with a new state, "def:50:70", which is known to differ from the
    // profile's, so the verdict becomes definite.
    for (const bool isInterrupted : {true, false}) {
        Monitors::beginChange(monitor, file.fileName(), first);
        if (isInterrupted)
            Monitors::endRun();
        Monitors::hold(monitor, first, isInterrupted ? "120.0 0.3127 0.3290" : "def:50:70");
        Monitors::endWorkflow();
        EXPECT_EQ(fit(), isInterrupted ? Fit::Doubtful : Fit::Outdated);
    }
}

TEST_F(CalibratedMonitorsTest, APresetWithItsFormerValuesIsWhatItWas) {
    Monitors::hold(monitor, first, "abc:50:70");
    Monitors::setProfiled(monitor, file.fileName());
    // Reports the preset's values before and after an edit.
    const auto edit = [&](const char* former, const char* values) {
        Monitors::edit(monitor, first, former, values);
        Monitors::endWorkflow();
        return fit();
    };
    // The edits go from 3232 over 3332, 3334 and 3234 back to 3232. Only the last step restores
    // what the profile was made with; after 3234 a part still differs.
    EXPECT_EQ(edit("3232", "3232"), Fit::True) << "sent once more";
    EXPECT_EQ(edit("3232", "3332"), Fit::Outdated);
    EXPECT_EQ(edit("3332", "3334"), Fit::Outdated);
    EXPECT_EQ(edit("3334", "3234"), Fit::Outdated);
    EXPECT_EQ(edit("3234", "3232"), Fit::True);
    EXPECT_EQ(edit("", ""), Fit::Outdated) << "nobody knows them";
}

TEST_F(CalibratedMonitorsTest, ADisplayWithoutAProfileHasNoneThatCouldBeWrong) {
    // The empty path stands for a display without a profile, and not even a broken-off change
    // makes that doubtful.
    Monitors::beginChange(monitor, {});
    Monitors::endRun();
    EXPECT_EQ(Monitors::fitOf(monitor, {}), Fit::True);
}

// Of earlier versions.
TEST_F(CalibratedMonitorsTest, StoredRecordsStayReadable) {
    // Lets the class write its own mark for this file and reads it back, so the test needn't know
    // how the mark is formed.
    const QString sum = [&] {
        Monitors::setUnprofiled(monitor, file.fileName());
        store.sync();
        return store.value(monitor + "/Unprofiled").toString();
    }();
    EXPECT_EQ(fit(), Fit::Outdated);
    store.clear();
    // A record with the file's mark but no owner can't belong to a running program, so it counts
    // as broken off.
    store.setValue(monitor + "/Changing", sum);
    store.sync();
    EXPECT_EQ(fit(), Fit::Doubtful);
    Monitors::setProfiled(monitor, file.fileName());
    EXPECT_EQ(fit(), Fit::True);
}

} // namespace
