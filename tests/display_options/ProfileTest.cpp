/*
 * Checks how a display profile is named, made, installed and judged, first through the model alone
 * and then through the page built on it. The model tests set fields of the options and read the
 * texts derived from them. The page tests add simulated readings, click the create button to write
 * a real ICC file, and compare labels, files, loaded curves and messages. The fixture with its
 * model and page is new for each test, but the profile folder and the display list outlive it, so
 * tests that change these put them back.
 */
#include "Program.h"

#include "colour/MeasuredColorValue.h"
#include "colour/ProfilesDirectory.h"
#include "colour/XYZColorValue.h"
#include "display/options/DisplayIccProfileModel.h"
#include "display/options/DisplayIccProfileView.h"
#include "display/options/DisplayPatchSetModel.h"
#include "engine/DisplayProfileWrapper.h"
#include "foundation/Customization.h"
#include "foundation/SavedFiles.h"
#include "profile/LutsPlot.h"
#include "records/DeviceProfileRecordManager.h"
#include "records/DisplayProfileUtil.h"
#include "records/DisplaySelector.h"
#include "support/SimulatedInstruments.h"
#include "workflow/WorkspaceUtilities.h"

#include <QApplication>
#include <QColorSpace>
#include <QDialog>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>
#include <QSignalSpy>
#include <QStackedWidget>
#include <QTest>
#include <QTimer>
#include <gmock/gmock.h>
#include <lcms2.h>

using testing::ElementsAre;
using WhitePoint = DisplayIccProfileModel::WhitePoint;

namespace {

// The model is built on the fixture's options and measurements and reads them when it is asked. A
// test can therefore set a field after construction and expect the next call to reflect it.
class ProfileModel : public DisplayWorkflowTest {
protected:
    DisplayIccProfileModel model{options, measurements};
};

TEST_F(ProfileModel, SaysWhatTheWhitePointIsAimedAt) {
    // Only the type differs between the cases, while the stored values stay. An illuminant brings
    // its own coordinates, hence y 0.358 for D50, where the entered 0.35853 is rounded to 0.359.
    // The value 7 stands for an unknown type: it makes the call return false and the temperature
    // n/a, yet the coordinates are still filled in.
    struct {
        eWhitePointType type;
        const char *temperature, *xy, *uv;
    } const cases[] = {
        {WhitePointType_CIEIlluminant, "CIE Illuminant D50", "x: 0.346, y: 0.358", "u': 0.209, v': 0.488"},
        {WhitePointType_Native, "Native", "", ""},
        {WhitePointType_uv, "CCT: 5001K", "x: 0.346, y: 0.359", "u': 0.209, v': 0.488"},
        {WhitePointType_Temperature, "CCT: 6500K", "x: 0.313, y: 0.329", "u': 0.198, v': 0.468"},
        {eWhitePointType(7), "n/a", "x: 0.346, y: 0.359", "u': 0.209, v': 0.488"},
    };
    options._cieIlluminant = CIEIlluminant_D50;
    options._colorTemperature = 6500;
    options.setWhitePoint(0.2092, 0.4881);
    // This is the same white as above, now in x and y. The divisor is -2x + 12y + 3 = 6.611, so u'
    // = 4x / 6.611 = 0.209 and v' = 9y / 6.611 = 0.488.
    options.setWhitePoint(1.0, 0.3457, 0.35853);
    for (const auto& its : cases) {
        SCOPED_TRACE(its.type);
        options._whitePointType = its.type;
        WhitePoint texts;
        EXPECT_EQ(model.getTargetWhitePoint(texts), its.type != eWhitePointType(7));
        EXPECT_EQ(texts.temperature, its.temperature);
        EXPECT_EQ(texts.xy, its.xy);
        EXPECT_EQ(texts.uv, its.uv);
    }
}

TEST_F(ProfileModel, SaysWhatElseIsAimedAt) {
    options._luminance = 95.5;
    EXPECT_EQ(model.getTargetLuminance(), "95.5 cd/m²");
    options._luminanceSourceType = LuminanceSourceType_Native;
    options._nativeLuminance = 120;
    EXPECT_EQ(model.getTargetLuminance(), "Native (120 cd/m²)");
    // This resets the options, so the native luminance of 120 is gone and the text carries no
    // figure. It has to be set again for the cases below.
    begin(WorkflowType_ProjectorProfile);
    EXPECT_EQ(model.getTargetLuminance(), "Native");

    options._nativeLuminance = 120;
    options._contrastRatio = 287;
    options._customBlackLuminance = 0.5;
    options._measuredBlackLuminance = 0.25;
    // Types 1 to 3 derive black from the ratio: 120 / 287 = 0.418. Type 4 takes the custom black
    // and type 5 the measured one, although the ratio text stays 287:1 for both. The values -1 and
    // 6 lie outside the range and must give n/a and an empty black instead of a figure.
    struct {
        int type;
        const char *ratio, *black;
    } const cases[] = {{-1, "n/a", ""},
                       {0, "Native", "Native"},
                       {1, "287:1", "0.418 cd/m²"},
                       {2, "287:1", "0.418 cd/m²"},
                       {3, "287:1", "0.418 cd/m²"},
                       {4, "287:1", "0.500 cd/m²"},
                       {5, "287:1", "0.250 cd/m²"},
                       {6, "n/a", ""}};
    for (const auto& its : cases) {
        SCOPED_TRACE(its.type);
        options._contrastRatioType = eContrastRatioType(its.type);
        EXPECT_EQ(model.getTargetContrastRatio(), its.ratio);
        EXPECT_EQ(model.getTargetBlackLuminance(), its.black);
    }
}

TEST_F(ProfileModel, SaysWhatWasAchieved) {
    EXPECT_FALSE(model.computeResults()); // nothing was measured
    EXPECT_EQ(model.results().luminance, "n/a");
    // The expected texts follow from these numbers: x = 114.43 / 365.93 = 0.313, and the contrast
    // is 120.4 / 0.149 = 808.05, shown as 808:1. The luminance 120.4 appears as 120, with three
    // significant digits like the black of 0.149.
    options._measuredWhite = {114.43, 120.4, 131.1};
    options._measuredBlack = {0.14, 0.149, 0.16};
    ASSERT_TRUE(model.computeResults());
    EXPECT_EQ(model.results().whitePoint.temperature, "CCT: 6504K");
    EXPECT_EQ(model.results().whitePoint.xy, "x: 0.313, y: 0.329");
    EXPECT_EQ(model.results().luminance, "120 cd/m²");
    EXPECT_EQ(model.results().blackLuminance, "0.149 cd/m²");
    EXPECT_EQ(model.results().contrastRatio, "808:1");
    // A black of zero would make the contrast a division by zero. The readings still count as
    // results, so the call succeeds and the ratio is n/a.
    options._measuredBlack = {0, 0, 0};
    ASSERT_TRUE(model.computeResults());
    EXPECT_EQ(model.results().contrastRatio, "n/a");
}

TEST_F(ProfileModel, IsReadyWhenEverythingIsMeasured) {
    // The answer is a text that names what is lacking, and empty means ready. Each need is met
    // before the next option is turned on: patches first, then a lux value for the ambient
    // control. Flare correction then asks for a reading of its own.
    DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
    EXPECT_TRUE(model.missingData().contains("the display"));
    measure(measurements);
    EXPECT_EQ(model.missingData(), "");
    options._ambientSmartControl = true;
    EXPECT_TRUE(model.missingData().contains("ambient light"));
    options._lux = 300;
    EXPECT_EQ(model.missingData(), "");
    options._flareCorrect = true;
    EXPECT_TRUE(model.missingData().contains("flare"));
}

TEST_F(ProfileModel, FindsAName) {
    options._displayName = "Studio";
    options._profileName.clear();
    EXPECT_EQ(model.getProfileName(), "Studio.icc");
    // A slash cannot be part of a file name, so it is dropped rather than replaced.
    model.onDisplayNameChanged("Left/Right");
    EXPECT_EQ(model.getProfileName(), "LeftRight.icc");
    // With an empty display name the former proposal stays. The default measurement name does not
    // replace it either, while a name of its own like Office does, and that one is taken without
    // an .icc suffix.
    model.onDisplayNameChanged({});
    model.onDisplayMeasurementsUpdated("Default Measurement");
    EXPECT_EQ(model.getProfileName(), "LeftRight.icc");
    model.onDisplayMeasurementsUpdated("Office");
    EXPECT_EQ(model.getProfileName(), "Office");
}

// The display's own profile may be renewed.
TEST_F(ProfileModel, ProposesNamesThatAreFree) {
    options._displayName = "Taken";
    const QString folder = WorkspaceUtilities::getUserProfilePath(),
                  sRGB = ProfilesDirectory::getInstance()->getRGBProfilePath();
    // Both names have to be occupied, so that the first free number is 3; counting starts at 2, as
    // the plain name is the first. QFile::copy does not overwrite, so a leftover file of either
    // name would fail the assertion.
    for (const char* const name : {"Taken.icc", "Taken(2).icc"})
        ASSERT_TRUE(QFile::copy(sRGB, folder + name));
    model.onDisplayNameChanged("Taken");
    EXPECT_EQ(model.getProfileName(), "Taken(3).icc");
    QString error;
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(folder + "Taken(2).icc", options._displayId, error));
    // Taken(2).icc still exists, but now it belongs to this display. The proposal is worked out
    // anew and goes back from 3 to 2 instead of adding another file.
    model.resetProfileName();
    EXPECT_EQ(model.getProfileName(), "Taken(2).icc");
    // The folder outlives the test, and files left there would shift the names proposed later.
    for (const char* const name : {"Taken.icc", "Taken(2).icc"})
        QFile::remove(folder + name);
}

TEST_F(ProfileModel, ReadsTheReminderOfEachDisplay) {
    if (Customization::isNorvik())
        GTEST_SKIP() << "There is none in this edition.";
    options._displayName = "With a record";
    DeviceProfileRecordManager* const records = DeviceProfileRecordManager::getInstance();
    records->updateDisplaySpecificSetting(DeviceProfileRecordManager::REMINDER_KEY, 10, options._displayName);
    records->updateDisplaySpecificSetting(DeviceProfileRecordManager::AMBIENT_MONITORING_MODE, -1,
                                          options._displayName);
    // The stored 10 is read back as 1 and the stored -1 as the automatic mode. No check interval
    // was stored, so the 60 minutes are a default.
    EXPECT_EQ(model.monitoring().reminder, 1);
    EXPECT_EQ(model.monitoring().checkInterval, AmbientLightReminderPeriod_60Minutes);
    EXPECT_EQ(model.monitoring().ambientMode, AmbientMonitoringMode_Automatic);
    // monitoring() gives access to the settings themselves, chosen by the present display name.
    // The 3 written here must stay with its display, so another one shows 0 and the return to the
    // first finds 3 again.
    model.monitoring().reminder = 3;
    options._displayName = "Another";
    EXPECT_EQ(model.monitoring().reminder, 0);
    options._displayName = "With a record";
    EXPECT_EQ(model.monitoring().reminder, 3);
}

// --- The page

class ProfilePage : public ProfileModel {
protected:
    // The order matters. The patches are reset before measure() fills them, and loadData needs the
    // filled ones. White and black are set after loadData so that nothing it does to the options
    // can replace the numbers behind the expected 120 cd/m² and 808:1. The page is shown last,
    // because clicks and visibility checks need a visible widget.
    ProfilePage() {
        DisplaySelector::getInstance()->setDisplayList({});
        options._displayName = "Studio";
        options.setProfileName({});
        DisplayPatchSetModel(options, measurements).resetDisplayMeasurementInfo();
        measure(measurements);
        DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile);
        options._measuredWhite = {114.43, 120.4, 131.1};
        options._measuredBlack = {0.14, 0.149, 0.16};
        page.resize(1000, 700);
        page.show();
    }

    QString text(const char* label) { return find<QLabel>(page, label)->text(); }
    QWidget* shown(const char* stack) { return find<QStackedWidget>(page, stack)->currentWidget(); }
    // Clicks the button and waits until the model reports the end; the result is the first
    // argument of that signal. The spy is connected before the click so that an early signal is
    // not missed. If the wait fails, the && keeps the empty spy from being indexed.
    bool create() {
        QSignalSpy finished(&model, &IccProfileModel::sgProfileCreationFinish);
        QTest::mouseClick(find<QPushButton>(page, "createProfileButton"), Qt::LeftButton);
        return waitFor([&] { return finished.size() == 1; }) && finished[0][0].toBool();
    }
    // Without this the next test would be asked whether to overwrite Studio.icc. Tests that rename
    // the profile remove it under its new name themselves.
    ~ProfilePage() override { QFile::remove(profile); }
    // Takes a snapshot of the curves that are loaded now, 256 entries for each of three channels,
    // 768 in all. Tests compare two snapshots to see whether a profile was really loaded, which
    // the installed path alone does not tell.
    static std::vector<unsigned short> curves() {
        std::vector<unsigned short> table(3 * 256);
        int count = int(table.size());
        YKGetLUTs(0, table.data(), &count);
        return table;
    }
    QString installedProfile() { return ProfilesDirectory::getInstance()->getCurrentProfilePath(options._displayId); }

    // Declared in the derived class, the page is built after the model it points to and destroyed
    // before it.
    DisplayIccProfileView page{&model};
    const QString profile = WorkspaceUtilities::getUserProfilePath() + "Studio.icc";
};

TEST_F(ProfilePage, MakesInstallsAndJudgesAProfile) {
    EXPECT_EQ(find<QLineEdit>(page, "profileNameLineEdit")->text(), "Studio.icc");
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    EXPECT_TRUE(messages.isEmpty());
    ASSERT_TRUE(QFile::exists(profile));
    EXPECT_EQ(installedProfile(), profile);
    EXPECT_TRUE(model.isInUse());

    EXPECT_EQ(shown("viewStackedWidget")->objectName(), "resultsPage");
    EXPECT_EQ(text("lblTargetLuminance"), "120 cd/m²");
    EXPECT_EQ(text("lblAchievedLuminance"), "120 cd/m²");
    EXPECT_EQ(text("lblAchievedContrastRatio"), "808:1");
    EXPECT_EQ(text("lblAchievedWhitexy"), "x: 0.313, y: 0.329");
    // The same white in the other notation: x 0.3127 and y 0.3290 give a divisor of 6.323, so u' =
    // 1.2508 / 6.323 = 0.198 and v' = 2.9612 / 6.323 = 0.468.
    page.onChromaticityCoordinatesChanged(true);
    EXPECT_EQ(text("lblAchievedWhitexy"), "u': 0.198, v': 0.468");

    EXPECT_TRUE(DeviceProfileRecordManager::getInstance()->getDisplayProfileNames().contains("Studio.icc"));

    // The file says what was measured, and brings the targets back.
    const std::unique_ptr<void, decltype(&cmsCloseProfile)> icc(
        cmsOpenProfileFromFile(profile.toLocal8Bit().constData(), "r"), cmsCloseProfile);
    // A failed open gives null, for which unique_ptr does not call cmsCloseProfile. The test stops
    // here then, before the handle is used.
    ASSERT_TRUE(icc);
    EXPECT_EQ(cmsGetColorSpace(icc.get()), cmsSigRgbData);
    EXPECT_TRUE(page.loadNewProfile(profile, true));

    // A second one of that name asks first.
    answer = QMessageBox::No;
    // The button is clicked directly, because create() waits for a finished profile and here the
    // answer No must keep one from being started.
    QTest::mouseClick(find<QPushButton>(page, "createProfileButton"), Qt::LeftButton);
    EXPECT_THAT(messages, ElementsAre("<Studio.icc> already exists.\nOverwite?"));
    EXPECT_FALSE(model.isProfileCreationInProgress());
}

TEST_F(ProfilePage, ShowsResultsOfThePresentTargetsOnly) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    const DisplayProfileOptions made = options;
    // Tells whether the profile still counts as in use, and checks that the results agree: figures
    // if so, n/a if not. It then puts the options back to those the profile was made with, so each
    // case starts from the same targets and the results must return.
    const auto isShown = [&] {
        const bool isInUse = model.isInUse();
        EXPECT_EQ(model.results().luminance, isInUse ? "120 cd/m²" : "n/a");
        static_cast<DisplayProfileOptions&>(options) = made;
        EXPECT_TRUE(model.isInUse());
        return isInUse;
    };
    options._luminance = 80;
    EXPECT_FALSE(isShown());
    options._gammaType = GammaType_sRGB;
    EXPECT_FALSE(isShown());
    // Version and type describe the file and not what the display is aimed at, so changing them
    // must leave the results in place.
    options._profileVersion = IccProfileVersion_2;
    options._profileType = DisplayProfileType_Table;
    options._customBlackLuminance = 0.5; // tried, but the contrast is native again
    EXPECT_TRUE(isShown());

    options._useLinearVideoLuts = true; // a monitor was calibrated to these primaries
    options.setMeasured();
    const eRGBPrimaries primaries = options.colorSpace()->primaries();
    options.setRGBColorSpace(RGBPrimaries_DCI_P3);
    EXPECT_FALSE(isShown());
    options.setRGBColorSpace(primaries);
}

// With the same targets, but its own controls may have been turned since.
TEST_F(ProfilePage, ShowsNoResultsOfFormerReadings) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    EXPECT_EQ(text("lblAchievedLuminance"), "120 cd/m²");
    model.onDisplayMeasurementsUpdated({});
    // Hiding and showing makes the page ask the model again. The targets have not changed, so the
    // n/a can only come from the notice of new readings.
    page.hide();
    page.show();
    EXPECT_EQ(text("lblAchievedLuminance"), "n/a");
}

TEST_F(ProfilePage, SaysThatNoColourHasTheTargetWhite) {
    options._whitePointType = WhitePointType_xy;
    // x and y add up to 1.8, which leaves z = 1 - 1.8 = -0.8. No real colour has a negative share,
    // so the button must be disabled before a profile is tried.
    options.setWhitePoint(1, 0.9, 0.9);
    model.notifyReadyToMakeProfile();
    EXPECT_FALSE(find<QPushButton>(page, "createProfileButton")->isEnabled());
    EXPECT_EQ(text("label_5"), "No color has the target white point. Please choose another one.");
}

TEST_F(ProfilePage, NoDisplayGetsTheProfileOfAnother) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    QString error;
    // The profile just made is installed already, so installing it once more would go unnoticed.
    // With another one in its place, a wrong installation changes the path that is compared below.
    ASSERT_TRUE(DisplayProfileUtil::installAndActivateProfile(ProfilesDirectory::getInstance()->getRGBProfilePath(),
                                                              options._displayId, error));
    const QString former = installedProfile();
    DisplayInfo another;
    another.displayId = options._displayId + 1;
    DisplaySelector::getInstance()->setDisplayList({another});
    // The timer is set before the call, because a modal dialog keeps onProfileCreationFinished
    // from returning until somebody closes it. The cast allows for the case that no dialog is
    // open.
    QTimer::singleShot(100, [] {
        if (auto* const explanation = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            explanation->accept();
    });
    model.onProfileCreationFinished();
    EXPECT_EQ(installedProfile(), former);
    // The selector is shared by the whole program, so the invented display must not stay for later
    // tests.
    DisplaySelector::getInstance()->setDisplayList({});
}

TEST_F(ProfilePage, FitsIntoTheWindowWhateverItShows) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    for (const char* view : {"gamutButton", "lutsButton", "baButton", "resultsButton"}) {
        find<QAbstractButton>(page, view)->click();
        // heightForWidth gives -1 for a widget whose height does not depend on its width, and that
        // would pass any limit. The minimum size hint is therefore checked as well.
        EXPECT_LE(page.heightForWidth(1000), 530) << view;
        EXPECT_LE(page.minimumSizeHint().height(), 530) << view;
    }
}

// A picture is made anew for every profile, and once for each.
TEST_F(ProfilePage, ShowsPicturesBeforeAndAfter) {
    const QString picture = QDir::homePath() + "/preview.tif";
    QImage image(40, 30, QImage::Format_RGB888);
    image.fill(QColor(200, 90, 40));
    image.setColorSpace(QColorSpace::AdobeRgb);
    ASSERT_TRUE(image.save(picture));

    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    const QPixmap after = model.transformImage(picture, true, false);
    ASSERT_FALSE(after.isNull());
    // Equal cache keys mean the same pixmap, so the second call did not compute the picture again.
    EXPECT_EQ(model.transformImage(picture, true, false).cacheKey(), after.cacheKey());
    EXPECT_FALSE(model.transformImage(picture, false, true).isNull());
    image.fill(QColor(20, 90, 140)); // in the user's picture editor
    ASSERT_TRUE(image.save(picture));
    // The path is the same, but the file now has a blue of 140 where it had 40. A value above 100
    // shows that the picture was read again and not taken from the cache.
    EXPECT_GT(model.transformImage(picture, true, false).toImage().pixelColor(9, 9).blue(), 100);

    const QString installed = installedProfile();
    const auto newCurves = curves();
    // Looking at the state before loads the former curves without installing the former profile.
    // Leaving the page has to bring the new curves back, or the display would stay in the wrong
    // state.
    find<QRadioButton>(page, "beforeButton")->click();
    EXPECT_NE(curves(), newCurves);
    EXPECT_EQ(installedProfile(), installed) << "the former one is only looked at";
    page.hide();
    EXPECT_EQ(curves(), newCurves);

    model.onProfileCreationFinished();
    EXPECT_NE(model.transformImage(picture, true, false).cacheKey(), after.cacheKey());
}

TEST_F(ProfilePage, BeforeAndAfterBelongToTheDisplayThatTheProfileWasMadeFor) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    const QString made = installedProfile();
    // Ends on the after button, so that each round finishes with the profile in question loaded.
    const auto lookAtBoth = [&] {
        find<QRadioButton>(page, "beforeButton")->click();
        find<QRadioButton>(page, "afterButton")->click();
    };
    find<QPushButton>(page, "baButton")->click();
    options._displayId = 77; // chosen since. Were anything loaded there, it would fail
    lookAtBoth();
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
    // The path of the installed profile is asked for by this id, so it must be the real display
    // again.
    options._displayId = 0;

    const QString another = QDir::homePath() + "/Another.icc";
    ASSERT_TRUE(QFile::copy(made, another));
    model.loadProfile(another);
    find<QPushButton>(page, "baButton")->click();
    lookAtBoth();
    EXPECT_EQ(installedProfile(), made) << "the other one is only looked at";

    model.setWorkflowType();
    find<QPushButton>(page, "baButton")->click();
    EXPECT_FALSE(find<QRadioButton>(page, "beforeButton")->isEnabled()) << "nothing was made";
}

// The proposed name is the monitor's, which invites to rename the file, and the display keeps it.
TEST_F(ProfilePage, BeforeAndAfterFollowTheProfileToItsNewName) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    find<QPushButton>(page, "baButton")->click();
    const auto newCurves = curves();
    // Going to the former state first makes the later click on the after button load something.
    // The assertion makes sure that the curves differ, since otherwise their equality after the
    // renaming would prove nothing.
    find<QRadioButton>(page, "beforeButton")->click();
    ASSERT_NE(curves(), newCurves);
    const QString renamed = WorkspaceUtilities::getUserProfilePath() + "Desk.icc";
    ASSERT_TRUE(QFile::rename(profile, renamed));
    find<QRadioButton>(page, "afterButton")->click();
    EXPECT_EQ(curves(), newCurves);
    EXPECT_EQ(installedProfile(), renamed);

    find<QRadioButton>(page, "beforeButton")->click();
    ASSERT_TRUE(QFile::remove(renamed));
    // Now there is no file left to go back to. The click must pass quietly, without a message.
    find<QRadioButton>(page, "afterButton")->click();
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
}

TEST_F(ProfilePage, SaysNothingOfAFormerProfileOnceAnotherIsOpened) {
    // value(0) yields an empty curve if nothing is plotted, so the comparison fails instead of the
    // access.
    const auto curve = [this] { return find<LutsPlot>(page, "lutsWidget")->plot().curves.value(0).points; };
    const QString soft = QDir::homePath() + "/Soft.icc";
    options._gammaType = GammaType_Custom;
    options._gammaValue = 1.8;
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    const auto softCurve = curve();
    // The copy is taken now because the second profile is written under the same name. At half
    // drive a gamma of 1.8 gives 0.287 and one of 2.2 gives 0.218, so the two curves can be told
    // apart.
    ASSERT_TRUE(QFile::copy(profile, soft));
    options._gammaValue = 2.2;
    answer = QMessageBox::Yes;
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    ASSERT_NE(curve(), softCurve);
    EXPECT_EQ(text("lblAchievedLuminance"), "120 cd/m²");

    model.loadProfile(soft);
    // The achieved values belong to the profile made last and must vanish, while the plot has to
    // follow the file that was opened.
    EXPECT_EQ(text("lblAchievedLuminance"), "n/a");
    EXPECT_EQ(curve(), softCurve);
}

TEST_F(ProfilePage, KnowsItsProfileByItsNewName) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    const QString renamed = WorkspaceUtilities::getUserProfilePath() + "Desk.icc";
    ASSERT_TRUE(QFile::rename(profile, renamed));
    // The signal is sent by hand to announce the renaming.
    emit SavedFiles::instance()->changed();
    for (const bool isVisited : {false, true}) {
        SCOPED_TRACE(isVisited);
        // In the first round the page stays visible and must have updated itself in place. In the
        // second it is hidden and shown again, and must not fall back to the old name on entry.
        page.setVisible(!isVisited);
        page.show();
        EXPECT_TRUE(find<QLabel>(page, "_titleLabel")->text() == "Desk");
        EXPECT_EQ(find<QLineEdit>(page, "profileNameLineEdit")->text(), "Desk.icc");
        EXPECT_TRUE(model.isInUse());
        QStringList texts = textsOn(page);
        EXPECT_EQ(texts.filter("Your display uses it now").size(), 1) << texts.join('\n').toStdString();
    }
    EXPECT_TRUE(DeviceProfileRecordManager::getInstance()->getDisplayProfileNames().contains("Desk.icc"));
    // What the page names is what is made anew.
    answer = QMessageBox::Yes;
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    EXPECT_THAT(messages, ElementsAre("<Desk.icc> already exists.\nOverwite?"));
    EXPECT_EQ(installedProfile(), renamed);
    EXPECT_FALSE(QFile::exists(profile));

    // Created only now, so that it records nothing of the steps above. Removing the file must
    // produce exactly one mark, which takes the profile step back.
    StepMarks marks(page);
    ASSERT_TRUE(QFile::remove(renamed));
    emit SavedFiles::instance()->changed();
    EXPECT_THAT(marks, ElementsAre(QPair(WorkflowStep_IccDisplayProfile, false)));
    EXPECT_FALSE(model.isInUse());
}

TEST_F(ProfilePage, KeepsTheNameThatIsBeingTypedWhateverBecomesOfItsProfile) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    auto* const field = find<QLineEdit>(page, "profileNameLineEdit");
    // The selection makes the typed text replace the proposed name. From here on the title may
    // follow the file, but the field belongs to the user, even when the file is gone.
    field->selectAll();
    QTest::keyClicks(field, "Next");
    const QString renamed = WorkspaceUtilities::getUserProfilePath() + "Desk.icc";
    ASSERT_TRUE(QFile::rename(profile, renamed)); // in a file manager
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(find<QLabel>(page, "_titleLabel")->text(), "Desk");
    EXPECT_EQ(field->text(), "Next");
    ASSERT_TRUE(QFile::remove(renamed));
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(field->text(), "Next");
}

TEST_F(ProfilePage, TakesOnlyPicturesThatItCanShow) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    find<QPushButton>(page, "baButton")->click();
    EXPECT_EQ(shown("viewStackedWidget")->objectName(), "baPage"); // with a picture of the program's own

    QComboBox* const pictures = find<QComboBox>(page, "cbPreviewImages");
    // Setting an index from code does not emit activated, which Qt reserves for a choice by the
    // user, so the signal is sent here. The last entry has no picture yet, and there is nothing to
    // compare before and after.
    emit pictures->activated(pictures->count() - 1);                        // "Custom..."
    EXPECT_EQ(shown("viewStackedWidget")->objectName(), "customImagePage"); // there is none yet
    EXPECT_FALSE(find<QPushButton>(page, "btnLoadImage")->isHidden());
    EXPECT_FALSE(find<QRadioButton>(page, "beforeButton")->isEnabled());

    // drop() asserts that the page accepts the drag on entry, so the refusal comes with the drop
    // itself, as a message.
    drop(page, "file:///a/b.png");
    EXPECT_EQ(messages.last(), "There was an error loading the specified image. Only tiff images are supported.");
}

// What goes wrong while the profile is made leaves the display and the measurements as they were.
TEST_F(ProfilePage, TellsWhenAProfileCannotBeMade) {
    const QString installed = installedProfile();
    // The slot is called directly, so no profile is really attempted. The reason is put below the
    // general message after an empty line, and the button stays enabled for another try.
    page.onProfileCreationFinish(false, "No more ink.", 7);
    EXPECT_THAT(messages, ElementsAre("Error creating profile.\n\nNo more ink."));
    EXPECT_EQ(installedProfile(), installed);
    EXPECT_TRUE(model.isDataComplete());
    EXPECT_TRUE(find<QPushButton>(page, "createProfileButton")->isEnabled());
}

// Projectors with a clear segment add white light to what the channels give.
TEST_F(ProfilePage, SaysThatATableIsNeeded) {
    for (const eDisplayPatchType type : {DisplayPatchType_Default, DisplayPatchType_Optimization}) {
        for (YKCT::Patch& patch : measurements.getDisplayPatches(type)) {
            YKCT::ColorValue *rgb = nullptr, *xyz = nullptr;
            YKCT::MeasuredColorValue* measured = nullptr;
            // The checks run from left to right, so measured is used only once it has been filled
            // in.
            ASSERT_TRUE(patch.targetColor(YK_RGB, rgb) && patch.measuredColor(IlluminationMode_Emissive, measured) &&
                        measured->colorValue(YK_XYZ, xyz));
            const QVector<double> drive = rgb->coordinates(), light = xyz->coordinates();
            // The clear segment can give only what the three channels have in common. Pure red has
            // a minimum of 0 and gains nothing; white has 255, so the factor is 1 and its
            // luminance grows from 120.2 to 240.2. The channels then no longer add up to white,
            // which a matrix cannot describe.
            const double segment = std::pow(*std::min_element(drive.begin(), drive.end()) / 255, 2.2);
            // drive and light are copies taken beforehand, so the old reading can be dropped
            // before its replacement is computed from them.
            patch.clearMeasurements();
            patch.addMeasuredColor(
                IlluminationMode_Emissive,
                new YKCT::XYZColorValue(light[0] + 114 * segment, light[1] + 120 * segment, light[2] + 130 * segment));
        }
    }
    // The fixture loaded the readings before they were changed, so they have to be loaded again.
    ASSERT_TRUE(DisplayProfileWrapper::loadData(options, measurements, WorkflowType_DisplayProfile));
    options._profileType = DisplayProfileType_Matrix;
    EXPECT_FALSE(create());
    EXPECT_THAT(messages.join('\n').toStdString(), testing::HasSubstr("choose a table-based profile"));
    options._profileType = DisplayProfileType_Table;
    EXPECT_TRUE(create()) << messages.join('\n').toStdString();
}

// The model has told why by then.
TEST_F(ProfilePage, TellsNothingTwice) {
    // A status can silence the page both after a success and after a failure, whereas a failure
    // with a text of its own is reported.
    page.onProfileCreationFinish(true, {}, IccProfileModel::CreationStatus_NotSavedEverywhere);
    page.onProfileCreationFinish(false, {}, IccProfileModel::CreationStatus_CalibrationNotSaved); // stopped
    EXPECT_TRUE(messages.isEmpty()) << messages.join('\n').toStdString();
}

TEST_F(ProfilePage, ClaimsNoResultsForAProfileThatIsNotInstalled) {
    ASSERT_TRUE(create()) << messages.join('\n').toStdString();
    EXPECT_EQ(model.results().luminance, "120 cd/m²");
    options._displayId = 77;
    // The timer fires once the dialog runs its event loop. It has to be started first, as the call
    // below does not return while the dialog is open.
    QTimer::singleShot(0, [] { QApplication::activeModalWidget()->close(); }); // the reason
    model.onProfileCreationFinished();
    // The id is put back before the checks, so the n/a is due to the failed installation and not
    // to a different display being asked about.
    options._displayId = 0;
    EXPECT_EQ(model.results().luminance, "n/a");
    EXPECT_FALSE(model.isInUse());
}

} // namespace
