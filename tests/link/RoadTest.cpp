/*
 * Builds device links by working the pages of the main window, then judges each link by the colors
 * and ink sums it gives when applied. The fixture begins a new workflow for each test, and its
 * helpers follow the user's order: load two profiles, choose settings, create. After that the link
 * lies at linkPath, where AppliedLink reads it. Dialogs are answered by a hook in the fixture, and
 * messages collects what the user would have been told. Other tests reopen settings, workflows and
 * links, or feed the window files that it must refuse.
 */
#include "Presses.h"

#include "engine/CxfWrapper.h"
#include "foundation/Delay.h"
#include "gamut/GamutDescription.h"
#include "link/LinkProfileWorkflow.h"
#include "printer_patchsets/Pages.h"
#include "widgets/SelectMeasurementConditionDialog.h"
#include "workflow/ResolveMismatchDialog.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <QAbstractItemView>
#include <QLineEdit>
#include <QScrollArea>

#include <numeric>

using testing::DoubleNear;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// thinPaper repeats the first two values of second and adds a fourth, 225, so a link to it can be
// held against a lower ink limit on a press that is otherwise described alike.
const Press first{0.02, 0.0}, second{0.08, 0.03}, photo{0.05, 0.0, true}, thinPaper{0.08, 0.03, false, 225};

// The window at the beginning of a device-link workflow.
class Linking : public PrinterPagesTest {
protected:
    Linking() {
        // Dialogs that run through this hook are accepted at once, with no user. The question
        // about the measurement condition first gets the value of condition, read at that moment,
        // so a test may change its answer halfway. The count shows how often the question came up.
        CxfWrapper::runDialog = [this](QDialog& dialog) {
            if (auto* const question = qobject_cast<SelectMeasurementConditionDialog*>(&dialog)) {
                question->selectedCondition = condition;
                ++timesAsked;
            }
            return QDialog::Accepted;
        };
        WorkflowSettings::getInstance()->setSaveToUserFodler(true);
        WorkflowSettings::getInstance()->setSaveToSystemFodler(false);
        begin();
        // A new workflow takes over the settings of the one before, even from an earlier window,
        // so they are reset after begin() to keep one test's choices out of the next.
        workflow().info() = {};
        // A link left at this path by an earlier test could be taken for the result of this one.
        QFile::remove(linkPath);
    }

    // Each is made once, when a test first asks for it.
    static QString profile(const QString& name) {
        // The folder is static, so the profiles are shared by the tests of one run. A test that
        // wants to replace or delete a profile must work on a copy in its own folder.
        static const QTemporaryDir profiles;
        const QString path = profiles.filePath(name + ".icc");
        if (QFile::exists(path))
            return path;
        // First and Second have just M2 in common, and the test about differing conditions needs
        // that: M1 exists in Second alone. A name that isn't listed here ends in the last branch.
        // There "Photo" is written from photo and other names, such as "Foreign", from second, so
        // Second and Foreign describe the same press.
        if (name == "First")
            first.writeOwnProfile(path, {IlluminationMode_M0, IlluminationMode_M2});
        else if (name == "Second")
            second.writeOwnProfile(path, {IlluminationMode_M1, IlluminationMode_M2});
        else if (name == "ThinPaper")
            thinPaper.writeOwnProfile(path, {IlluminationMode_M2});
        else if (name == "OwnPhoto")
            photo.writeOwnProfile(path, {IlluminationMode_M2});
        else
            (name == "Photo" ? photo : second).writeForeignProfile(path);
        return path;
    }

    static LinkProfileWorkflow& workflow() { return *WorkFlow::getLinkProfileInstance(); }
    void begin() const { window->selectWorkflow(WorkflowType_DeviceLinkProfile, TestChartColorSpace_CMYK); }
    void goTo(eWorkflowStep step) const { window->onWorkflowButtonPressed(step); }
    WorkflowButton& step(const char* name) const { return *part<WorkflowButton>(name); }
    WorkflowModel& workflowFiles() const { return static_cast<WorkflowModel&>(*provided<WorkflowDocumentModel>()); }

    // The profiles arrive as drops on the workflow buttons. The settings page must be open before
    // its table size can be chosen. Index 1 keeps creation short: from RGB to CMYK it means 7
    // points per channel instead of the 33 of index 4. A test that needs another size has to
    // choose it after this call.
    void load(const QString& source, const QString& destination) const {
        emit step("_btnSourceProfile").sgSourceProfileDropped(source);
        emit step("_btnDestinationProfile").sgDestinationProfileDropped(destination);
        goTo(WorkflowStep_DeviceLinkProfileSettings);
        choose("cbTableSize", 1);
    }
    void chooseType(const char* words) const {
        // A part of the caption is enough, so "Source" finds "Color, Use Source Black Generation".
        // findText returns the first entry that contains the words, or -1 if there is none, so the
        // words must fit one entry only.
        choose("cbLinkType", part<QComboBox>("cbLinkType")->findText(words, Qt::MatchContains));
    }
    void create(bool cancel = false) const {
        // With the old link gone, a file found here afterwards must come from this run.
        QFile::remove(linkPath);
        goTo(WorkflowStep_DeviceLinkProfile);
        press("createProfileButton");
        // Creation goes on after the button press returns. This check also makes sure that a
        // cancel which follows meets a running job.
        ASSERT_TRUE(workflow().linkProfileModel().isProfileCreationInProgress());
        if (cancel)
            press("cancelProfileButton");
        // Events are still handled during the wait, which lasts 200 seconds at most. It ends when
        // the job does, whether that succeeded, failed or was cancelled, so the tests have to look
        // at the file or the messages to tell which.
        ASSERT_TRUE(
            QTest::qWaitFor([] { return !workflow().linkProfileModel().isProfileCreationInProgress(); }, 200000));
    }

    eIlluminationMode condition = IlluminationMode_M2; // what the user says of foreign profiles
    int timesAsked = 0;
    // This is the default name. A test that sets linkProfileName finds its link under that name
    // instead.
    const QString linkPath = WorkspaceUtilities::getUserProfilePath() + "DeviceLinkProfile.icc";
    const Delay::ScopedScale hurry{0};
};

// Gives the mean CIEDE2000 difference between what the first press prints from some inks and what
// the second prints from the linked inks. It fits only links from First to a profile of the second
// press.
double meanDifference(const AppliedLink& link) {
    double sum = 0;
    for (int i = 0; i < 54; ++i) {
        // The index is split into digits that walk a grid of 3 x 3 x 3 x 2 = 54 inks. Cyan,
        // magenta and yellow take 15, 37 or 59 and black takes 10 or 30. For i = 31 the digits are
        // 1, 1, 0 and 1, which gives 37, 37, 15, 30.
        const Inks inks{15.0 + 22 * (i % 3), 15.0 + 22 * (i / 3 % 3), 15.0 + 22 * (i / 9 % 3), 10.0 + 20 * (i / 27)};
        const cmsCIELab meant = first.print(inks), printed = second.print(link(inks));
        sum += cmsCIE2000DeltaE(&meant, &printed, 1, 1, 1);
    }
    return sum / 54;
}

double total(const Inks& inks) {
    // The start value has to be 0.0: with a plain 0 the sum would be kept as an int and lose its
    // fractions at every step.
    return std::accumulate(inks.begin(), inks.end(), 0.0);
}

} // namespace

TEST_F(Linking, EveryTypePrintsTheColorsOfTheSource) {
    load(profile("First"), profile("Second"));
    // Five types are offered between two CMYK profiles of our own. Other tests find four from our
    // own RGB profile and two between foreign ones.
    ASSERT_EQ(part<QComboBox>("cbLinkType")->count(), 5);
    QMap<QString, double> blackOfGray;
    int version = 0;
    for (const char* const type : {"Destination", "Source", "Save Ink", "Custom", "Spectral"}) {
        SCOPED_TRACE(type);
        goTo(WorkflowStep_DeviceLinkProfileSettings);
        chooseType(type);
        choose("cbColorMapping", 3);
        // The exclusive or flips the index between 1 and 0, so the five types are written in turn
        // as version 4, 2, 4, 2 and 4, and both versions are covered without a second loop.
        choose("cbVersion", version ^= 1);
        create();
        const AppliedLink link(linkPath);
        EXPECT_EQ(link.version, version ? 4 : 2);
        EXPECT_LT(meanDifference(link), 1.0);
        // Bare paper has to stay bare: no ink in, no ink out.
        EXPECT_LT(total(link({0, 0, 0, 0})), 0.01);
        // Index 3 is black. This gray is made of the three colored inks alone, so any black in the
        // result was put there by the link type.
        blackOfGray[type] = link({50, 40, 40, 0})[3];
    }
    // The source's gray has no black, so the type that follows the source may add next to none.
    // Save Ink has to replace colored ink by black, and by over 5 points more than Custom does
    // with its settings untouched.
    EXPECT_LT(blackOfGray["Source"], 1);
    EXPECT_GT(blackOfGray["Save Ink"], blackOfGray["Custom"] + 5);
    EXPECT_TRUE(isShown("linkResultsPage"));
    EXPECT_EQ(text("lblDestinationProfile"), "Destination Profile: Second.icc");
    EXPECT_EQ(text("profileNameLineEdit"), "DeviceLinkProfile.icc");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("matches colors only"))); // these charts have no spectra

    // That link doesn't have the settings which are chosen now.
    EXPECT_TRUE(step("_btnICCLinkProfile").property("isGreen").toBool());
    goTo(WorkflowStep_DeviceLinkProfileSettings);
    choose("cbColorMapping", 1);
    EXPECT_FALSE(step("_btnICCLinkProfile").property("isGreen").toBool());
    goTo(WorkflowStep_DeviceLinkProfile);
    EXPECT_FALSE(isShown("linkResultsPage"));
}

TEST_F(Linking, ToAForeignProfileTakesTheTypeShownAndKeepsInksPure) {
    load(profile("First"), profile("Foreign"));
    // No type is chosen in this test. The one shown at first must also be the one used, which the
    // metadata in the finished link confirms.
    EXPECT_EQ(part<QComboBox>("cbLinkType")->currentText(), "Color, Use Source Black Generation");
    press("btnYellow");
    press("chkPreserveColor");
    slide("sliderTotalInkCoverage", 260);
    create();

    AttributeMap metadata;
    RefraxSDKWrapper::getAttachedMetadata(linkPath, metadata);
    EXPECT_EQ(metadata["LinkBlackGenerationType"], "2");
    const AppliedLink link(linkPath);
    const auto none = DoubleNear(0, 0.01);
    // A single ink must stay single: 50 of yellow comes out as more than 30 of yellow with the
    // other three within 0.01 of nothing. The next line asks the same of black.
    EXPECT_THAT(link({0, 0, 50, 0}), ElementsAre(none, none, testing::Gt(30), none));
    EXPECT_THAT(link({0, 0, 0, 50}), ElementsAre(none, none, none, testing::Gt(30)));
    // Four full inks sum to 400, far over the 260 set on the slider. The half point leaves room
    // for rounding in the table.
    EXPECT_LT(total(link({100, 100, 100, 100})), 260.5);

    // A limit that isn't a number must not stop creation or lift the limit. Full coverage then has
    // to come out below 140.5, well under the 260 from before.
    workflow().info().updateFromAttributeMap({{"TotalInkCoverage", "damaged"}});
    create();
    EXPECT_LT(total(AppliedLink(linkPath)({100, 100, 100, 100})), 140.5);
}

TEST_F(Linking, ExtendsTheRangeThatStandsBeforeTheSlider) {
    load(profile("First"), profile("Second"));
    press("chkPreserveColor");
    // Makes a link with one slider moved and returns its magenta for 30 cyan with 50 black, an
    // input without any magenta. The slider is looked up from its caption through their common
    // parent, so a caption that stands before the wrong slider makes the test fail.
    const auto colorNearBlackWith = [&](const char* caption, float range) {
        goTo(WorkflowStep_DeviceLinkProfileSettings);
        const auto* const slider = part(caption)->parentWidget()->findChild<RowanStyleSliderWidget*>();
        slide(slider->objectName().toUtf8(), range);
        create();
        return AppliedLink(linkPath)({30, 0, 0, 50})[1];
    };
    const double usual = colorNearBlackWith("lblToneRange", 0);
    // The full tone range must leave this color alone. It is still at 100 when the last link is
    // made, so the fall of more than 3 there comes from the color range.
    EXPECT_NEAR(colorNearBlackWith("lblToneRange", 100), usual, 0.1);
    EXPECT_LT(colorNearBlackWith("lblColorRange", 100), usual - 3);
}

TEST_F(Linking, FromRgbFollowsTheBlackAndTheLimitThatThePageShows) {
    load(profile("Photo"), profile("Foreign"));
    EXPECT_EQ(part<QComboBox>("cbLinkType")->count(), 2);
    create();
    // True goes with a link from RGB, whose inputs run from 0 to 1 instead of 0 to 100. The
    // results are still inks, with black at index 3.
    const double savingBlack = AppliedLink(linkPath, true)({0.5, 0.5, 0.5})[3];

    goTo(WorkflowStep_DeviceLinkProfileSettings);
    chooseType("Custom");
    choose("cbBlackCurve", 1);
    slide("sliderTotalInkCoverage", 200);
    create();
    const AppliedLink link(linkPath, true);
    EXPECT_LT(link({0.5, 0.5, 0.5})[3], savingBlack - 5);
    // Zero in all three channels is the darkest RGB color and so asks for the most ink, which
    // makes it the place to test the limit of 200.
    EXPECT_LT(total(link({0, 0, 0})), 200.5);
}

TEST(LinkProfileInfo, HasAsManyPointsAsItsInksAllow) {
    const auto pointsOf = [](YKColorSpace source, YKColorSpace destination) {
        LinkProfileInfo info;
        info.inputs[LinkInput_Source].colorSpace = source;
        info.inputs[LinkInput_Destination].colorSpace = destination;
        std::vector<int> points;
        // The loop counts with the setting itself, so it runs through the five table sizes from 0
        // to 4.
        for (info.tableSize = 0; info.tableSize < 5; ++info.tableSize)
            points.push_back(info.tableDimensions());
        return points;
    };
    EXPECT_THAT(pointsOf(YK_RGB, YK_CMYK), ElementsAre(3, 7, 17, 25, 33));
    // A table has as many nodes as its points raised to the number of source channels. From eight
    // inks, 6 points already make 6^8 = 1,679,616 nodes, more than the 33^4 = 1,185,921 of a CMYK
    // source, hence the small numbers.
    EXPECT_THAT(pointsOf(YK_8COLOR, YK_8COLOR), ElementsAre(2, 3, 4, 5, 6));
    EXPECT_THAT(pointsOf(YK_8COLOR, YK_5COLOR), ElementsAre(6, 7, 10, 12, 17));
    EXPECT_THAT(pointsOf(YK_CMYK, YK_8COLOR), ElementsAre(3, 7, 17, 25, 33));
    EXPECT_THAT(pointsOf(YK_RGB, YK_5COLOR), ElementsAre(6, 17, 33, 37, 45));
    // Without a known destination there is no table to size, so every setting gives 0.
    EXPECT_THAT(pointsOf(YK_RGB, YK_UNDEFINED), testing::Each(0));
}

TEST_F(Linking, LaysNoMoreInkThanWasMeasured) {
    load(profile("First"), profile("ThinPaper"));
    // Nobody has moved the slider yet: the limit has to come from the destination profile.
    EXPECT_EQ(part<RowanStyleSliderWidget>("sliderTotalInkCoverage")->data(), thinPaper.inkLimit);
    create();
    const AppliedLink link(linkPath);
    // These inks sum to 400, 340, 310 and 260, all above the 225 of thinPaper, so the limit has to
    // act on each of them.
    for (const Inks& dark : {Inks{100, 100, 100, 100}, {100, 80, 80, 80}, {80, 70, 70, 90}, {100, 100, 40, 20}})
        EXPECT_LT(total(link(dark)), thinPaper.inkLimit + 0.5);
}

TEST_F(Linking, FromOurOwnRgbProfileIntoAHotFolder) {
    load(profile("OwnPhoto"), profile("Second"));
    ASSERT_EQ(part<QComboBox>("cbLinkType")->count(), 4);
    choose("cbColorMapping", 3);
    workflow().linkProfileModel().addNewHotFolder(folder.path());
    for (const char* const type : {"Destination", "Spectral"}) {
        goTo(WorkflowStep_DeviceLinkProfileSettings);
        chooseType(type);
        // The link is read from the hot folder and not from linkPath, so the test fails if the
        // copy isn't delivered there.
        const QString hot = folder.filePath("DeviceLinkProfile.icc");
        create();
        const AppliedLink link(hot, true);
        for (const Inks rgb : {Inks{0.7, 0.4, 0.5}, {0.5, 0.5, 0.5}, {0.45, 0.7, 0.8}}) {
            const cmsCIELab meant = photo.printDevice(rgb.data()), printed = second.print(link(rgb));
            EXPECT_LT(cmsCIE2000DeltaE(&meant, &printed, 1, 1, 1), 1.0) << type;
        }
        // Otherwise the second type could be judged by the first one's copy.
        QFile::remove(hot);
    }
    workflow().linkProfileModel().removeNewHotFolder(folder.path());
    EXPECT_THAT(messages, ElementsAre(HasSubstr("matches colors only"))); // these charts have no spectra
}

// The two destinations describe one press, and ours was made with the usual saturation and contrast.
TEST_F(Linking, GivesPicturesTheSameLookThroughAForeignProfile) {
    // Makes a link from First to the given destination and returns what the second press prints
    // from three inks sent through it. The colors are worked out before returning, because the
    // next call replaces the file at linkPath.
    const auto printedThrough = [&](const QString& destination) {
        load(profile("First"), profile(destination));
        chooseType("Save Ink");
        choose("cbColorMapping", 1);
        create();
        const AppliedLink link(linkPath);
        return std::array{second.print(link({15, 55, 55, 0})), second.print(link({20, 15, 15, 0})),
                          second.print(link({70, 45, 45, 40}))};
    };
    const auto ours = printedThrough("Second"), foreign = printedThrough("Foreign");
    for (size_t i = 0; i < ours.size(); ++i)
        EXPECT_LT(cmsCIE2000DeltaE(&ours[i], &foreign[i], 1, 1, 1), 1.0) << i;
}

TEST_F(Linking, ToRgbHasNoBlackToChoose) {
    goTo(WorkflowStep_DeviceLinkProfileSettings);
    EXPECT_FALSE(part("btnBlack")->isEnabled()) << "before there are profiles";
    load(profile("Photo"), profile("Foreign"));
    EXPECT_TRUE(part("btnBlack")->isEnabled());
    // Black is the chosen channel when the destination turns from CMYK to RGB, where it doesn't
    // exist. The page has to move to a channel that does, which is red.
    press("btnBlack");
    load(profile("Photo"), profile("Photo"));
    EXPECT_EQ(part<QComboBox>("cbLinkType")->currentText(), "Color");
    EXPECT_FALSE(isShown("totalInkCoverageWidget"));
    EXPECT_EQ(text("lblPreserveChannel"), "Preserve Red:");
    choose("cbTableSize", 0);
    // The slashes must be dropped from the name, which turns "x/../../y" into "x....y". With them
    // the link would land outside the user's profile folder.
    workflow().info().linkProfileName = "x/../../y";
    create();
    EXPECT_TRUE(QFile::remove(WorkspaceUtilities::getUserProfilePath() + "x....y.icc"));
}

TEST_F(Linking, ComesBackFromItsLinkAndItsFiles) {
    load(profile("Photo"), profile("Foreign"));
    chooseType("Custom");
    for (const char* const list : {"cbBlackCurve", "cbColorMapping"})
        choose(list, 1);
    for (const char* const list : {"cbTableSize", "cbVersion"})
        choose(list, 0);
    for (const char* const button : {"chkIntelligentBlack", "btnMagenta", "chkPreserveColor"})
        press(button);
    choose("cbSolidInkMapping", 1);
    // The value is raised before each use, so the sliders get 61, 62, 63, 64 and 65 in this order.
    // Different numbers reveal two settings that were swapped on their way through a file.
    float value = 60;
    for (const char* const slider :
         {"sliderBlackStart", "sliderMaxiumBlack", "sliderBlackWidth", "sliderToneRange", "sliderColorRange"})
        slide(slider, ++value);
    // The name is given without an extension; the file is read back below as mine.lsxf.
    pressAndName("_saveButton", folder.filePath("mine"));
    goTo(WorkflowStep_SelectDestinationProfile);
    choose("cbSmoothingType", 3);
    slide("sliderSmoothing", 17);
    create();
    const auto isDone = [&] { return step("_btnICCLinkProfile").property("isGreen").toBool(); };
    EXPECT_TRUE(isDone());
    goTo(WorkflowStep_SelectDestinationProfile);
    slide("sliderSmoothing", 17);
    EXPECT_FALSE(isDone()) << "that link had other settings";
    workflowFiles().onSaveWorkFlow(folder.filePath("mine.lwxf"));

    const auto settings = [] {
        AttributeMap all;
        workflow().info().getAttributeMap(all);
        return all;
    };
    const AttributeMap chosen = settings();
    // Whoever adds a setting to the attribute map has to raise this count.
    EXPECT_EQ(chosen.size(), 41);
    // These are strings joined end to end: "63" from the third slider, "64" from the fourth and
    // "17.000000" from the smoothing. The tone range belongs to magenta because btnMagenta was
    // pressed before the sliders moved.
    EXPECT_EQ(chosen["BlackWidth"] + chosen["ToneRangeMagenta"] + chosen["DestinationSmoothing"], "636417.000000");
    begin();
    EXPECT_EQ(settings(), chosen); // the next workflow begins with them
    // The settings pass to the next workflow, the profiles don't.
    EXPECT_EQ(workflow().profileName(LinkInput_Source), "");

    workflow().info() = {};
    emit step("_btnLinkProfileSettings").sgDeviceLinkProfileSettingsDropped(folder.filePath("mine.lsxf"));
    // A single value is compared, since this file was saved before the smoothing was chosen and
    // needn't match all of chosen.
    EXPECT_EQ(workflow().info().blackStart, 61);

    workflow().info() = {};
    // The link alone must bring back the settings and its profiles, with info emptied just before
    // so that nothing can be left over.
    emit step("_btnICCLinkProfile").sgIccProfileDropped(linkPath);
    EXPECT_EQ(settings(), chosen);
    EXPECT_EQ(workflow().profileName(LinkInput_Destination), profile("Foreign"));

    workflow().info() = {};
    goTo(WorkflowStep_SelectSourceProfile);
    const QAbstractItemModel& assets = *part<QAbstractItemView>("assetTreeView")->model();
    // The match starts at the first top row and goes down into the folders of the tree. One hit is
    // enough.
    const QModelIndexList rows = assets.match(assets.index(0, 0), Qt::DisplayRole, QFileInfo(linkPath).fileName(), 1,
                                              Qt::MatchExactly | Qt::MatchRecursive);
    ASSERT_FALSE(rows.isEmpty());
    emit part<QAbstractItemView>("assetTreeView")->doubleClicked(rows.first());
    EXPECT_EQ(settings(), chosen) << "from a double click on another page";

    workflow().info() = {};
    // The profiles are loaded the other way round first, so the workflow file has to replace both
    // of them and the gamut drawn for the source.
    load(profile("Foreign"), profile("Photo"));
    workflowFiles().onWorkflowDropped(folder.filePath("mine.lwxf"));
    EXPECT_EQ(settings(), chosen);
    ASSERT_TRUE(workflow().gamuts[LinkInput_Source]);
    EXPECT_EQ(workflow().gamuts[LinkInput_Source]->name, "Source:  Photo.icc");
    goTo(WorkflowStep_SelectDestinationProfile);
    EXPECT_EQ(part<RowanStyleSliderWidget>("sliderSmoothing")->data(), 17);
}

TEST_F(Linking, KeepsItsSettingsForTheNextStart) {
    workflow().info().blackWidth = 12;
    window.reset();
    // The workflow goes away with its window, so a reference from workflow() must not be kept
    // beyond the reset. The value was never confirmed on a page, and closing the window has to be
    // enough to keep it.
    EXPECT_FALSE(WorkFlow::getLinkProfileInstance());
    window = std::make_unique<MainFrame>(services->printerModels, services->displayModels);
    begin();
    EXPECT_EQ(workflow().info().blackWidth, 12);
}

TEST_F(Linking, AsksOnceAboutConditionsThatDiffer) {
    load(profile("First"), profile("Second"));
    int dialogs = 0;
    // The dialog holds chooseMeasurementCondition in an event loop of its own, so the answer must
    // come from inside that loop. A timer without an interval fires whenever the loop runs idle,
    // and it does nothing until the dialog is the active one.
    QTimer user;
    QObject::connect(&user, &QTimer::timeout, [&] {
        if (auto* const dialog = qobject_cast<ResolveMismatchDialog*>(QApplication::activeModalWidget())) {
            ++dialogs;
            // The numbers are places in each profile's list of conditions. First has M0 and M2, so
            // 0 picks M0; Second has M1 and M2, so 1 picks M2.
            dialog->setChoice(eResolveChoiceA, 0);
            dialog->setChoice(eResolveChoiceB, 1);
            dialog->accept();
        }
    });
    user.start();
    workflow().chooseMeasurementCondition(LinkInput_Destination, IlluminationMode_M1);
    // The answers still differ from each other, yet they must not bring up the dialog again.
    EXPECT_EQ(dialogs, 1);
    EXPECT_EQ(workflow().testChartInfo(LinkInput_Source).selectedMeasurementCondition, IlluminationMode_M0);
    EXPECT_EQ(workflow().testChartInfo(LinkInput_Destination).selectedMeasurementCondition, IlluminationMode_M2);
}

TEST_F(Linking, AsksOnceUnderWhichLightAForeignProfileWasMeasured) {
    const QString source = folder.filePath("source.icc"), destination = profile("Foreign");
    // This test replaces its source later, so it needs a copy; the shared Photo must stay as it is
    // for other tests.
    ASSERT_TRUE(QFile::copy(profile("Photo"), source));
    const auto askedBy = [&](const std::function<void()>& action) {
        timesAsked = 0;
        action();
        return timesAsked;
    };
    const auto conditions = [] {
        return std::pair(workflow().testChartInfo(LinkInput_Source).selectedMeasurementCondition,
                         workflow().testChartInfo(LinkInput_Destination).selectedMeasurementCondition);
    };
    const std::pair M0(IlluminationMode_M0, IlluminationMode_M0), M2(IlluminationMode_M2, IlluminationMode_M2);
    // One question for each of the two foreign profiles.
    EXPECT_EQ(askedBy([&] { load(source, destination); }), 2);
    create();
    workflowFiles().onSaveWorkFlow(folder.filePath("foreign.lwxf"));

    condition = IlluminationMode_M0; // as the question proposes
    begin();
    const auto reopen = [&] { workflowFiles().onWorkflowDropped(folder.filePath("foreign.lwxf")); };
    // The workflow file keeps the answers. They come back as M2 although the hook would now say
    // M0.
    EXPECT_EQ(askedBy(reopen), 0);
    EXPECT_EQ(conditions(), M2);

    begin();
    // A link doesn't keep them, so both questions return and the new answer M0 holds.
    EXPECT_EQ(askedBy([&] { emit step("_btnICCLinkProfile").sgIccProfileDropped(linkPath); }), 2);
    EXPECT_EQ(conditions(), M0);

    condition = IlluminationMode_M2;
    // The path stays the same but the content is now another profile's, so the kept answer no
    // longer counts for the source. The one for the untouched destination does, which leaves one
    // question.
    ASSERT_TRUE(QFile::remove(source) && QFile::copy(destination, source));
    EXPECT_EQ(askedBy(reopen), 1) << "about the profile that was made anew";
}

TEST_F(Linking, AWorkflowIsKeptWithItsSourceAlone) {
    emit step("_btnSourceProfile").sgSourceProfileDropped(profile("First"));
    // Both conditions of First are tried, so neither can pass just by being the default. The loop
    // variable hides the fixture's condition, which plays no part here.
    for (const eIlluminationMode condition : {IlluminationMode_M0, IlluminationMode_M2}) {
        workflow().chooseMeasurementCondition(LinkInput_Source, condition);
        workflowFiles().onSaveWorkFlow(folder.filePath("source.lwxf"));
        begin();
        workflowFiles().onWorkflowDropped(folder.filePath("source.lwxf"));
        EXPECT_EQ(workflow().profileName(LinkInput_Source), profile("First"));
        EXPECT_EQ(workflow().testChartInfo(LinkInput_Source).selectedMeasurementCondition, condition);
    }
    EXPECT_TRUE(workflow().profileName(LinkInput_Destination).isEmpty());
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Linking, RefusesWhatIsUnfitAndLeavesNoFile) {
    QFile whole(profile("Foreign"));
    ASSERT_TRUE(whole.open(QFile::ReadOnly));
    const QByteArray bytes = whole.readAll();
    const QString copy = write("copy.icc", bytes);
    load(copy, profile("Foreign"));
    // The unfit files are plain text, a profile cut after 2000 bytes, one of the wrong class and
    // one that doesn't exist. Bytes 12 to 15 of an ICC header name the device class, and "mntr"
    // stands for a display.
    for (const QString& unfit : {write("text.icc", "no profile"), write("cut.icc", bytes.left(2000)),
                                 write("screen.icc", QByteArray(bytes).replace(12, 4, "mntr")), QString("/none.icc")}) {
        messages.clear();
        emit step("_btnSourceProfile").sgSourceProfileDropped(unfit);
        EXPECT_THAT(messages, testing::Contains("Cannot load profile")) << unfit.toStdString();
        // The profile loaded before must survive each refusal.
        EXPECT_EQ(workflow().profileName(LinkInput_Source), copy);
    }
    messages.clear();
    emit step("_btnLinkProfileSettings").sgDeviceLinkProfileSettingsDropped(write("bad.lsxf", "<no/>"));
    EXPECT_THAT(messages, testing::Contains("Error loading device link settings file"));

    // This mark would be lost if a refused file had changed the settings before it was found
    // unfit.
    workflow().info().blackStart = 9;
    for (const QString& noLink : {copy, folder.filePath("cut.icc")}) {
        messages.clear();
        emit step("_btnICCLinkProfile").sgIccProfileDropped(noLink);
        EXPECT_THAT(messages, ElementsAre(HasSubstr("no device link")));
        EXPECT_EQ(workflow().info().blackStart, 9);
    }

    // After a failed or cancelled run neither the link nor its temporary file may remain, and the
    // page must offer to create again.
    const auto leftNoFile = [&] {
        return !QFile::exists(linkPath) && !QFile::exists(workflow().linkProfileModel().profileTempOutputPath()) &&
               isShown("profileNotGenPage") && isShown("createProfileButton");
    };
    messages.clear();
    // The largest table keeps the job busy long enough for the cancel to reach it. A cancel is the
    // user's own wish, so it brings no message.
    choose("cbTableSize", 4);
    create(true);
    EXPECT_TRUE(leftNoFile());
    EXPECT_THAT(messages, IsEmpty());
    workflow().info().colorMapping = 9; // as a damaged file might say
    create();
    EXPECT_TRUE(leftNoFile());
    EXPECT_THAT(messages, ElementsAre("Error creating profile"));

    workflow().info().tableSize = workflow().info().colorMapping = 0;
    create();
    workflowFiles().onSaveWorkFlow(folder.filePath("a.lwxf"));
    // The link and the workflow file both point to this source, so from here on neither can be
    // opened. Each must say so and leave the settings as they were.
    QFile::remove(copy);
    workflow().info().blackStart = 7;
    messages.clear();
    emit step("_btnICCLinkProfile").sgIccProfileDropped(linkPath);
    workflowFiles().onWorkflowDropped(folder.filePath("a.lwxf"));
    EXPECT_THAT(messages, testing::IsSupersetOf({HasSubstr("Cannot load source"), HasSubstr("Source Profile not")}));
    EXPECT_EQ(workflow().info().blackStart, 7);
    EXPECT_FALSE(part("createProfileButton")->isEnabled());

    // The same file is now refused while another kind of workflow is open. Its settings must not
    // wait somewhere and turn up when the next link workflow begins.
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    workflowFiles().onWorkflowDropped(folder.filePath("a.lwxf"));
    begin();
    EXPECT_EQ(workflow().info().blackStart, 7) << "left by a file that was refused";
}

TEST_F(Linking, TellsAPrintersNameFromItsType) {
    load(profile("First"), profile("Second"));
    for (const eLinkInput input : {LinkInput_Source, LinkInput_Destination})
        workflow().testChartInfo(input).printerName = "Press 2";
    goTo(WorkflowStep_SelectSourceProfile);
    goTo(WorkflowStep_SelectDestinationProfile);
    EXPECT_EQ(text("lblPrinterInfo"), "Press 2");
    // Just the name was filled in, so the paper type must show its own default and not borrow the
    // name.
    EXPECT_EQ(text("lblPaperType"), "Not Specified (default)");
}

TEST_F(Linking, PagesFitTheWindowAndHaveTheirHelp) {
    window->showNormal();
    window->resize(1085, 828); // its first size, where the screen has room
    load(profile("First"), profile("Foreign"));
    chooseType("Custom");
    for (const eWorkflowStep shown : {WorkflowStep_SelectSourceProfile, WorkflowStep_SelectDestinationProfile,
                                      WorkflowStep_DeviceLinkProfileSettings, WorkflowStep_DeviceLinkProfile}) {
        goTo(shown);
        // The page gets its layout while events are handled; before that the widths below would
        // mean little.
        QCoreApplication::processEvents();
        const auto* const area = part<QScrollArea>("_scrollArea");
        EXPECT_LE(area->widget()->minimumSizeHint().width(), area->viewport()->width()) << shown;
        // A topic is the name of a help page without its extension. Each step has one of its own,
        // and each visible control with a "what's this" text adds another.
        QStringList topics{WorkflowModel::workflowStepString(shown)};
        for (const QWidget* const control : area->widget()->findChildren<QWidget*>())
            if (control->isVisible() && !control->whatsThis().isEmpty())
                topics += control->whatsThis();
        for (const QString& topic : topics)
            EXPECT_TRUE(QFile::exists(QCoreApplication::applicationDirPath() + "/Help/en/" + topic + ".htm"))
                << topic.toStdString();
    }
}
