/*
 * Follows a finished profile from the temporary file of its build to the folders it is saved in.
 * Most tests call build(), which starts the model and writes the file a real build would leave,
 * and then finish(), which reports the end of the build and returns the status the model signals.
 * Between the two a test can change settings, remove folders or fill the disk. Afterwards it
 * compares the files, the messages, the signals and the path the model remembers.
 */
#include "Fixtures.h"

#include "foundation/FullDisk.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "vocabulary/Provided.h"

#include <QSignalSpy>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// What becomes of a finished profile.
class Keeping : public ProfileTest {
protected:
    // The model is started first, as it settles then where the profile is to go. The file is
    // written by hand, since the tests need only its bytes.
    void build() {
        model.createProfile(model.name);
        write(model.profileTempOutputPath(), profile);
    }
    // Returns the third argument of the signal, which is the status. Taking the signal off the spy
    // lets the next call expect exactly one again.
    int finish(bool result = true, int status = 0) {
        model.onProfilingThreadFinished(result, status);
        EXPECT_EQ(finished.size(), 1);
        return finished.takeFirst()[2].toInt();
    }
    int buildAndFinish(bool result = true, int status = 0) {
        build();
        return finish(result, status);
    }
    // True after a failure, when the temporary file is all that is left of the new profile, and
    // false once it has been saved.
    bool isStillAtItsPlaceOfBirth() const { return read(model.profileTempOutputPath()) == profile; }

    // Its size matters to the tests with a full disk, which allow 10000 and 25000 bytes.
    const QByteArray profile = QByteArray(20000, 'p');
    QSignalSpy finished{&model, &IccProfileModel::sgProfileCreationFinish};
    QSignalSpy loaded{&model, &IccProfileModel::sgProfileLoaded};
    Messages messages;
};

// A monitor that keeps its calibration, or fails to.
struct Monitor : CalibrationSaver, CalibrationSaverSource {
    explicit Monitor(bool works)
        : works(works) {}
    CalibrationSaver* ofCurrentDisplay() override { return this; }
    bool isSaveCalibrationSupported() override { return true; }
    bool setCalibrationPath(const QString& folder) override { return QDir(folder).exists(); }
    // Keeps the path even when it fails, then answers with the value after the comma.
    bool saveCalibration(const QString& path) override { return saved = path, works; }

    const Provision<CalibrationSaverSource> provision{*this};
    const bool works;
    QString saved;
};

} // namespace

TEST_F(Keeping, PutsTheProfileWhereOtherProgramsLook) {
    WorkflowSettings::getInstance()->setSaveToSystemFodler(true);
    EXPECT_FALSE(model.isProfileNameTaken("Paper"));
    EXPECT_EQ(buildAndFinish(), 0);
    // Spelled out from the environment instead of taken from userFolder, so that the place itself
    // is tested.
    EXPECT_EQ(read(qEnvironmentVariable("XDG_DATA_HOME") + "/icc/Paper.icc"), profile);
    EXPECT_EQ(read(machineFolder + "Paper.icc"), profile);
    EXPECT_FALSE(isStillAtItsPlaceOfBirth());
    // Of the two places the user's is remembered, and the profile is announced once, not once for
    // each copy.
    EXPECT_EQ(model.getLastProfileCreatedFileName(), userFolder + "Paper.icc");
    EXPECT_EQ(loaded.size(), 1);
    EXPECT_TRUE(model.isProfileNameTaken("Paper"));
    EXPECT_THAT(messages.take(), IsEmpty());
}

TEST_F(Keeping, GoesWhereItWasToGoWhenItsBuildBegan) {
    write(machineFolder + "Paper.icc", "another"); // nobody was asked about that one
    build();
    // These changes come after the build began, so they count only for the next one. The profile
    // still goes to the user's folder, and the machine's file stays as it was.
    WorkflowSettings::getInstance()->setSaveToSystemFodler(true);
    WorkflowSettings::getInstance()->setSaveToUserFodler(false);
    EXPECT_EQ(finish(), 0);
    EXPECT_EQ(read(userFolder + "Paper.icc"), profile);
    EXPECT_EQ(read(machineFolder + "Paper.icc"), "another");

    // This build begins with the machine's folder as its only place, and replaces the file there
    // although the setting is gone when it ends.
    build();
    WorkflowSettings::getInstance()->setSaveToSystemFodler(false); // now there is none at all
    EXPECT_EQ(finish(), 0);
    EXPECT_EQ(read(machineFolder + "Paper.icc"), profile);
}

TEST_F(Keeping, LeavesNoFolderByWayOfTheName) {
    model.name = "../../Paper 24/7";
    EXPECT_EQ(buildAndFinish(), 0);
    // The slashes are dropped and the dots stay, so the file remains inside the folder. Its name
    // begins with a dot, which makes it hidden on Unix, hence the filter.
    EXPECT_THAT(QDir(userFolder).entryList(QDir::Files | QDir::Hidden), ElementsAre("....Paper 247.icc"));
}

TEST_F(Keeping, MakesTheUsersFolderAnewWhenItHasVanished) {
    build();
    // The folder still existed when the build began, so it has to be made at the time of saving.
    QDir(userFolder).removeRecursively();
    EXPECT_EQ(finish(), 0);
    EXPECT_EQ(read(userFolder + "Paper.icc"), profile);
}

TEST_F(Keeping, LeavesTheOldProfileWhenTheDiskIsFull) {
    write(userFolder + "Paper.icc", "old");
    build();
    {
        // Half of what the profile needs. The limit ends with the block, so the checks below run
        // without it.
        const FullDisk disk(10000);
        EXPECT_EQ(finish(), 1);
    }
    EXPECT_EQ(read(userFolder + "Paper.icc"), "old");
    EXPECT_TRUE(isStillAtItsPlaceOfBirth());
    EXPECT_EQ(model.getLastProfileCreatedFileName(), ""); // the old one isn't taken for it
    EXPECT_THAT(loaded, IsEmpty());
    const QString message = messages.take().join('|');
    EXPECT_TRUE(message.startsWith("Error saving the profile to:\n" + userFolder + "Paper.icc"));
    EXPECT_TRUE(message.contains(model.profileTempOutputPath())); // where the user still finds it
}

// Which must get another name first, and there is room for the new profile only.
TEST_F(Keeping, LeavesTheOldCalibrationWhenTheDiskIsFull) {
    const QString calibration = QDir(WorkspaceUtilities::getDisplayCalibrationPath()).filePath("Paper.icc.xml");
    write(userFolder + "Paper.icc", "old");
    write(calibration, QByteArray(30000, 'c'));
    build();
    {
        // The profile's 20000 bytes fit, but the 5000 left are too few for another copy of the
        // calibration's 30000.
        const FullDisk disk(25000);
        EXPECT_EQ(finish(), 1);
    }
    EXPECT_EQ(read(userFolder + "Paper.icc"), "old");
    EXPECT_EQ(read(calibration).size(), 30000);
    // Only the old profile is there, with no half-finished file beside it.
    EXPECT_EQ(QDir(userFolder).entryList(QDir::Files).size(), 1);
    EXPECT_TRUE(messages.take().join('|').startsWith("Error saving the profile to:\n" + userFolder + "Paper.icc"));
    // The fixture empties only the user's folder of profiles, so this would stay for later tests.
    QFile::remove(calibration);
}

TEST_F(Keeping, NeedsAHotFolderOnlyWhenThereIsNoOtherPlace) {
    // The missing folder does no harm as long as the user's folder takes the profile.
    model.hotFolder = "/gone";
    EXPECT_EQ(buildAndFinish(), 0);
    EXPECT_THAT(messages.take(), IsEmpty());

    WorkflowSettings::getInstance()->setSaveToUserFodler(false);
    // The first build has announced its profile, which mustn't be counted below.
    loaded.clear();
    EXPECT_EQ(buildAndFinish(), 1);
    EXPECT_TRUE(isStillAtItsPlaceOfBirth());
    EXPECT_THAT(loaded, IsEmpty());
    const QString message = messages.take().join('|');
    EXPECT_TRUE(message.startsWith("Error saving the profile to:\n/gone/Paper.icc"));
    // A missing folder mustn't be explained to the user as a lack of space.
    EXPECT_FALSE(message.contains("disk")) << message.toStdString();
}

// Which is what the folder is for.
TEST_F(Keeping, StaysMadeWhenItIsTakenFromItsHotFolder) {
    const QTemporaryDir hotFolder;
    model.hotFolder = hotFolder.path();
    WorkflowSettings::getInstance()->setSaveToUserFodler(false);
    EXPECT_EQ(buildAndFinish(), 0);
    const QString path = hotFolder.filePath("Paper.icc");
    model.hotFolder.clear(); // the next one goes elsewhere
    // The path was remembered when the profile was saved, so it doesn't follow the setting.
    EXPECT_EQ(model.profileFile(), path);
    ASSERT_TRUE(QFile::remove(path));
    model.followProfile();
    // The name survives the removal from a hot folder, while profileFile() admits that there is no
    // file. Only when the data have changed does the next call forget the name too.
    EXPECT_EQ(model.getLastProfileCreatedFileName(), path);
    EXPECT_EQ(model.profileFile(), "");
    model.haveChanged = true;
    model.followProfile();
    EXPECT_EQ(model.getLastProfileCreatedFileName(), "");

    model.haveChanged = false;
    WorkflowSettings::getInstance()->setSaveToUserFodler(true);
    EXPECT_EQ(buildAndFinish(), 0);
    // In the user's folder a missing file means that the profile is gone, so the name is forgotten
    // at once, without any change of the data.
    ASSERT_TRUE(QFile::remove(userFolder + "Paper.icc"));
    model.followProfile();
    EXPECT_EQ(model.getLastProfileCreatedFileName(), "") << "the user has deleted it";
}

TEST_F(Keeping, NamesEveryPlaceThatFailed) {
    WorkflowSettings::getInstance()->setSaveToSystemFodler(true);
    QDir().mkpath(userFolder + "Paper.icc"); // a folder can't be replaced
    // One failure is enough for status 1, yet the other place still gets its copy, and that one is
    // remembered.
    EXPECT_EQ(buildAndFinish(), 1);
    EXPECT_EQ(messages.take(), QStringList("Error saving the profile to:\n" + userFolder + "Paper.icc\n"));
    EXPECT_EQ(read(machineFolder + "Paper.icc"), profile);
    EXPECT_EQ(model.getLastProfileCreatedFileName(), machineFolder + "Paper.icc");
}

TEST_F(Keeping, ReportsWhatTheBuildAnswers) {
    // A failed build saves nothing and passes its status on. With a good result and a status other
    // than 0, as below, the profile is saved and the status still comes through.
    EXPECT_EQ(buildAndFinish(false, 129), 129);
    EXPECT_FALSE(QFile::exists(userFolder + "Paper.icc"));
    EXPECT_TRUE(isStillAtItsPlaceOfBirth());
    EXPECT_EQ(buildAndFinish(true, 79), 79); // an overexposed scan
    EXPECT_TRUE(QFile::exists(userFolder + "Paper.icc"));
    TestedWorkflow::type = WorkflowType_ScannerProfile;
    EXPECT_EQ(buildAndFinish(), 0);
    // The spy was never cleared, so this holds for all three builds: neither the failed one, nor
    // the one with status 79, nor the scanner's was announced.
    EXPECT_THAT(loaded, IsEmpty());
}

TEST_F(Keeping, SavesTheMonitorsCalibrationWithTheProfile) {
    {
        Monitor monitor(true);
        EXPECT_EQ(buildAndFinish(), 0);
        EXPECT_EQ(monitor.saved, userFolder + "Paper.icc");
        EXPECT_THAT(messages.take(), IsEmpty());
    }
    Monitor monitor(false);
    // The profile itself is saved, so this status tells of the calibration alone.
    EXPECT_EQ(buildAndFinish(), 53);
    EXPECT_TRUE(messages.take().join('|').contains("calibration couldn't be saved"));
    EXPECT_TRUE(QFile::exists(userFolder + "Paper.icc"));

    auto& options = *DisplayProfileOptionsInfo::getInstance();
    // With white point, luminance and primaries all native there is nothing to calibrate, so even
    // the monitor that fails to save can't spoil the result.
    options._whitePointType = WhitePointType_Native;
    options._luminanceSourceType = LuminanceSourceType_Native;
    options.setRGBColorSpace(RGBPrimaries_Native);
    const QString former = QDir(WorkspaceUtilities::getDisplayCalibrationPath()).filePath("Paper.icc.xml");
    write(former, "a calibration");
    EXPECT_EQ(buildAndFinish(), 0); // there was nothing to calibrate
    EXPECT_FALSE(QFile::exists(former)) << "it would be loaded together with the new profile";
}

// --- Names, and when a build may start

TEST_F(ProfileTest, ProposesAName) {
    const struct {
        eWorkflowType type;
        const char *name, *proposal;
    } cases[] = {
        {WorkflowType_PrinterProfilePro, "", "Default Profile Name.icc"},
        {WorkflowType_PrinterProfilePro, "My.Profile", "My.Profile"},
        {WorkflowType_PrinterProfileOptimization, "Paper", "Paper_opt.icc"},
        {WorkflowType_PrinterProfileOptimization, "Paper_opt", "Paper_opt.icc"},
    };
    for (const auto& [type, name, proposal] : cases) {
        TestedWorkflow::type = type;
        EXPECT_EQ(model.getInitialProfileName(name), proposal);
    }
}

TEST_F(ProfileTest, BuildsOnlyCompleteDataAndOnlyOnceAtATime) {
    EXPECT_TRUE(model.isAllowedToMakeProfile());
    // The fixture has switched the machine's folder off, so this leaves no place to save to. A
    // partly checked box doesn't count as chosen.
    model.saveToUserFolder(Qt::PartiallyChecked);
    EXPECT_FALSE(model.isAllowedToMakeProfile()) << "no place";
    model.saveToUserFolder(Qt::Checked);
    model.isComplete = false;
    EXPECT_FALSE(model.isAllowedToMakeProfile());
    model.isComplete = true;
    // The build is never reported as finished here, so it still counts as running.
    model.createProfile("Paper");
    EXPECT_FALSE(model.isAllowedToMakeProfile()) << "another build runs";
}
