/*
 * Works the page on which a printer workflow's patches are generated, edited, saved and loaded,
 * and compares what its widgets show with what the chart in the services holds. A test begins with
 * start(), which selects a workflow and colour space, then moves controls or drops files and reads
 * the device values back through patches(). Where a profile or a linearization is needed,
 * measure() fills the chart with readings of a simulated press and makeProfile() turns them into a
 * file. Ink definitions outlive a chart, so tests that change one put the usual one back at their
 * end.
 */
#include "Pages.h"

#include "colour/LabColorValue.h"
#include "colour/PatchVec.h"
#include "colour/ProfilesDirectory.h"
#include "colour/SpectralColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FullDisk.h"
#include "patches/DropAreaWidget.h"
#include "printer/charts/TestChartView.h"
#include "printer/charts/TestChartWrapper.h"
#include "printer/patchsets/PatchSetModel.h"
#include "printer/patchsets/PatchSetView.h"
#include "printer/settings/LinearizationModel.h"
#include "widgets/ColorChartView.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <simulation/ink.h>

#include <QGraphicsView>
#include <QLineEdit>

#include <cmath>
#include <numeric>

using namespace testing;

namespace {

class PatchSetPage : public PrinterPagesTest {
protected:
    void start(eWorkflowType type, TestChartColorSpace space) { window->selectWorkflow(type, space); }
    PatchSetView& page() const { return *part<PatchSetView>("_patchSetView"); }
    int tiles(const char* view = "_allPatchView") const { return part<QGraphicsView>(view)->scene()->items().size(); }

    // The chart as it is, printed on a simulated press.
    void measure(double gamma = 1) {
        // Every patch needs device values, for front() is taken unchecked. They are percentages:
        // with a gamma of 2, 50 becomes 0.5 and then 0.25 of ink, so another gamma acts as another
        // press while the chart's own values stay as they are.
        for (YKCT::Patch& patch : chart().getTestChartPatches()) {
            QVector<double> inks = valuesOf({patch}).front();
            for (double& ink : inks)
                ink = std::pow(ink / 100, gamma);
            const auto light = simulation::Printer().reflectance(std::span(inks.constData(), inks.size()));
            auto* const spectrum =
                new YKCT::SpectralColorValue(QVector<double>(light.begin(), light.end()), CalibrationStandard_YKGA);
            patch.setMeasuredColor(IlluminationMode_M2, spectrum);
        }
        chart().updateIlluminationMode();
        chart().setMeasurementCalibration(CalibrationStandard_YKGA, WorkflowType_PrinterProfilePro);
    }

    // From that, and installed.
    QString makeProfile() {
        // The chart keeps these readings afterwards. The file goes to the user's profile folder,
        // so an optimisation started later offers it in cbSourceProfiles, where the tests pick it
        // as entry 1.
        measure();
        const QString path = WorkspaceUtilities::getUserProfilePath() + "Press.icc";
        RFStatus status = YK_OK;
        ModelFactory& records = services->printerModels;
        records.profileSettings().setColorSpace(chart().colorSpace);
        records.lighting().reset(YK_ILLUMINANT_D50);
        EXPECT_TRUE(RefraxSDKWrapper::getInstance()->createPrinterProfile(
            path, records.profileSettings(), records.lighting(), chart(), chart().getTestChartPatches(), status));
        return path;
    }
};

// The highest sum of inks on one patch, in percent: a patch of 60, 50, 30 and 0 counts as 140.
// Without patches it is 0.
double mostInk(const DeviceColors& patches) {
    double most = 0;
    for (const auto& inks : patches)
        most = std::max(most, std::accumulate(inks.begin(), inks.end(), 0.0));
    return most;
}

} // namespace

TEST_F(PatchSetPage, BeginsEachWorkflowWithItsOwnPatchesAndControls) {
    const struct {
        eWorkflowType type;
        TestChartColorSpace space;
        int patches, channels, least;
        bool limitsInk, editsInks;
    } cases[] = {
        {WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus4, 2033, 8, 1000, true, true},
        {WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB, 2033, 3, 400, false, false},
        {WorkflowType_PrinterProfileLinearization, TestChartColorSpace_CMYK, 217, 4, 28, false, false},
        {WorkflowType_PrinterProfileOBC, TestChartColorSpace_CMYK, 2033, 4, 1400, true, false},
    };
    // One window goes through all cases, so the RGB case, which comes after CMYK with four more
    // inks, also shows that the limit slider and the ink editor are hidden again.
    for (const auto& expected : cases) {
        start(expected.type, expected.space);
        ASSERT_EQ(tiles(), expected.patches);
        EXPECT_EQ(patches().back().size(), expected.channels);
        EXPECT_EQ(text("_patchSetLabel"), "Chart " + std::to_string(expected.patches) + " Patches");
        EXPECT_EQ(part<RowanStyleSliderWidget>("_numberPatchesTss")->lowerLimit(), expected.least);
        EXPECT_TRUE(isShown("_numberPatchesTss"));
        EXPECT_EQ(isShown("_inkLimitingTss"), expected.limitsInk);
        EXPECT_EQ(isShown("_plusNColorWidget"), expected.editsInks);
        EXPECT_FALSE(isShown("cbSourceProfiles"));
    }
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(PatchSetPage, HasTheControlsOfAWorkflowThatComesFromAFile) {
    auto& files = static_cast<WorkflowModel&>(*provided<WorkflowDocumentModel>());
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    files.onSaveWorkFlow(folder.filePath("press.pwxf"));
    // RGB has no ink limit, so the slider must vanish first; only then does its return prove that
    // loading a file sets up the controls.
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    ASSERT_FALSE(isShown("_inkLimitingTss"));
    files.onWorkflowDropped(folder.filePath("press.pwxf"));
    EXPECT_TRUE(isShown("_inkLimitingTss"));
    EXPECT_FALSE(isShown("cbSourceProfiles"));
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(PatchSetPage, ItsControlsMakeOtherPatches) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 3001);
    EXPECT_EQ(tiles(), 3001);
    EXPECT_TRUE(isShown("_patchAmountWarningLabel"));
    slide("_numberPatchesTss", 500);
    EXPECT_FALSE(isShown("_patchAmountWarningLabel"));
    slide("_darkLightRatioTss", 20);
    EXPECT_EQ(chart().darkLightRatio, 70);
    slide("_inkLimitingTss", 120); // the slider tells the limit that counts
    EXPECT_EQ(part<RowanStyleSliderWidget>("_inkLimitingTss")->data(), 140);
    // Equality, not just a bound: the generator must use the limit to the full on at least one
    // patch.
    EXPECT_EQ(mostInk(patches()), 140);

    const DeviceColors ordered = patches();
    press("_scrambleCheckBox");
    const DeviceColors scrambled = patches();
    EXPECT_NE(scrambled, ordered);
    // Mixing may change the order alone: no patch may be lost, doubled or altered.
    EXPECT_TRUE(std::ranges::is_permutation(scrambled, ordered));
    // Indexes follow the new order; they don't travel with the patch.
    EXPECT_EQ(chart().getTestChartPatches().at(7).index(), 7);
    // The same count again must give the same mixture, so the order is repeatable rather than
    // drawn anew.
    slide("_numberPatchesTss", 500);
    EXPECT_EQ(patches(), scrambled);
}

TEST_F(PatchSetPage, ShowsPatchesWithTheInksAsEdited) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    // Finds the patch that is printed with the first extra ink alone: channels 0 to 3 are CMYK and
    // 4 is extra ink 1.
    const auto solid = [&] {
        const DeviceColors all = patches();
        const auto found = std::ranges::find(all, QVector<double>{0, 0, 0, 0, 100, 0});
        YKCT::ColorValue* target = nullptr;
        // The position found in patches() is used in the collection "All", which fits as long as
        // both hold the same patches in the same order. The solid patch has to be in the chart,
        // because the position is used as it is.
        chart().getPatchCollection("All").at(int(found - all.begin())).targetColor(target);
        return target->displayRGB(0);
    };
    EXPECT_GT(solid().red(), solid().blue() + 100); // orange
    EXPECT_FALSE(isShown("_7Button"));
    part<QLineEdit>("_plusNColorNameLineEdit")->setText("Violet");
    slide("_BSlider", -60);
    press("_6Button"); // applies the first
    EXPECT_EQ(chart().getPlusNColor(1).getName(), "Violet");
    EXPECT_GT(solid().blue(), solid().red());
    // This edit goes to the second ink, which _6Button selected, and is thrown away, so the
    // lightness stays above 50 instead of falling to 5.
    slide("_LSlider", 5);
    press("_cancelButton");
    EXPECT_GT(chart().getPlusNColor(2).labValue.L(), 50);
    chart().setPlusNColor(1, {1, "Orange", 68.02, 43.06, 68.15}); // the next run would begin with this one
}

TEST_F(PatchSetPage, SavesAndLoadsEveryFormat) {
    const struct {
        const char *name, *filter;
        bool comesBackProtected;
    } cases[] = {{"Set.pxf", "Patch set", false},
                 {"Set.cxf", "Cxf", true},
                 {"Ours.txt", "Chromaforge", true},
                 {"Theirs.TXT", "Gamutsmith5", true}};
    for (const auto& [name, filter, comesBackProtected] : cases) {
        SCOPED_TRACE(name);
        start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
        // 401 patches and a limit of 150 are what the file must bring back; the later change to
        // 600 makes sure that the count doesn't simply remain from before the save.
        slide("_numberPatchesTss", 401);
        slide("_inkLimitingTss", 150);
        const DeviceColors saved = patches();
        pressAndName("_saveButton", folder.filePath(name), filter);
        EXPECT_EQ(chart().getTitleString(), QFileInfo(name).baseName());
        slide("_numberPatchesTss", 600);

        page().onPatchSetDropped(folder.filePath(name));
        // A format may store the patches in another order, so the comparison ignores it.
        EXPECT_TRUE(std::ranges::is_permutation(patches(), saved));
        EXPECT_EQ(chart().getNumberOfCorePatches(), 401);
        EXPECT_EQ(chart().getInkLimit(), 150);
        EXPECT_EQ(tiles(), 401);
        // Of the four formats, the .pxf set comes back editable. The others are locked, and then
        // the lock label is shown and the number slider hidden, so exactly one of the two is
        // visible.
        EXPECT_EQ(isShown("_lblWriteProtect"), comesBackProtected);
        EXPECT_NE(isShown("_numberPatchesTss"), comesBackProtected);
    }
    EXPECT_THAT(messages, IsEmpty());
    // The set loaded last, Theirs.TXT, is one of the locked ones, so the attempt to unlock it ends
    // in a message.
    page().onLockButtonToggled(false);
    EXPECT_THAT(messages, ElementsAre("This file is locked against editing"));
}

TEST_F(PatchSetPage, LocationCodesAreThoseOfThePrintedChart) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    const auto codesIn = [&](const char* name, const char* filter) {
        pressAndName("_saveButton", folder.filePath(name), filter);
        QFile file(folder.filePath(name));
        EXPECT_TRUE(file.open(QFile::ReadOnly));
        QStringList codes;
        // The location code is the second field between tabs, as section() counts from 0. A line
        // without a tab adds an empty entry, in both lists alike.
        for (const QString& line : QString(file.readAll()).section("\nBEGIN_DATA\n", 1).split('\n'))
            codes += line.section('\t', 1, 1);
        return codes;
    };
    const QStringList printed = codesIn("first.txt", "Gamutsmith5");
    // Also guards the comparison below: if BEGIN_DATA weren't found, both lists would hold no code
    // and still be equal.
    ASSERT_EQ(printed.value(0), "A1");
    page().onPatchSetDropped(folder.filePath("first.txt"));
    EXPECT_EQ(codesIn("second.txt", "Chromaforge"), printed);
}

TEST_F(PatchSetPage, WrongFilesEndInAMessageWithNothingLost) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    for (const auto& [name, filter] :
         {std::pair{"rgb.pxf", "Patch set"}, {"rgb.cxf", "Cxf"}, {"rgb.txt", "Chromaforge"}})
        pressAndName("_saveButton", folder.filePath(name), filter);
    // From here on the workflow is CMYK, so the three RGB files are whole but of the wrong colour
    // space, while the next two have the right space and lose half their bytes.
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    pressAndName("_saveButton", folder.filePath("half.pxf"));
    pressAndName("_saveButton", folder.filePath("half.txt"), "Chromaforge");
    for (const char* name : {"half.pxf", "half.txt"})
        QFile::resize(folder.filePath(name), QFileInfo(folder.filePath(name)).size() / 2);
    for (const char* name : {"abc.pxf", "abc.cxf", "abc.txt"})
        write(name, "abc");

    page().onLockButtonToggled(true);
    const auto state = [&] { return std::pair(patches(), chart().getAttributeMap()); };
    const auto before = state();
    // Takes whatever the steps above left in the folder, so a file added there becomes a case by
    // itself; absent.pxf is a path where nothing is.
    for (const QString& name : QDir(folder.path()).entryList(QDir::Files) + QStringList{"absent.pxf"}) {
        messages.clear();
        page().onPatchSetDropped(folder.filePath(name));
        EXPECT_THAT(messages, Contains("Cannot load patch set file")) << name.toStdString();
        EXPECT_TRUE(state() == before) << name.toStdString();
    }
}

TEST_F(PatchSetPage, ASaveThatFailsSaysSo) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    TestChartWrapper generator;
    // The model is used without its page, so that the result of savePatchSet() is seen directly.
    PatchSetModel model(&generator, chart());
    const QString old = write("Old", "abc");
    for (const char* filter : {"Patch set files (*.pxf)", "Chromaforge CGATS(*.txt)"}) {
        EXPECT_FALSE(model.savePatchSet(folder.filePath("absent/Set"), filter)) << filter;
        EXPECT_FALSE(model.savePatchSet({}, filter)) << filter;
        // The comma keeps the FullDisk object alive until the end of the whole expression, so it
        // covers the save and is gone before the results are checked.
        const bool isSaved = (FullDisk(20'000), model.savePatchSet(old, filter));
        EXPECT_FALSE(isSaved) << filter;
        // Old still holds the three bytes of "abc": a failed save must not have emptied or cut the
        // file that was there.
        EXPECT_EQ(QFileInfo(old).size(), 3);
    }
    EXPECT_FALSE(model.savePatchSet(folder.filePath("Set.doc"), "Documents (*.doc)"));
    // Answers 0, which is QDialog::Rejected, as when the user cancels. The function is shared by
    // the whole program, so the former one is put back below.
    const auto runDialog = std::exchange(CxfWrapper::runDialog, [](QDialog&) { return 0; });
    EXPECT_FALSE(model.savePatchSet(old, "Custom CGATS(*.txt)"));
    // savePatchSet() returns false for a failure and for a cancelled dialog alike; this tells them
    // apart.
    EXPECT_TRUE(model.wasSaveGivenUp());
    CxfWrapper::runDialog = runDialog;
    EXPECT_EQ(chart().getTitleString(), "Chart 2033 Patches");
}

TEST_F(PatchSetPage, OnlyALoadedSetBringsItsInks) {
    // A newly made PlusNColorInfo shows what a chart begun from now on would get as its first
    // extra ink.
    const auto defaultInk = [] { return PlusNColorInfo().getPlusNColor(1).getName(); };
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    const PlusNColor usual = chart().getPlusNColor(1);
    chart().setPlusNColor(1, {1, "Violet", 30, 40, -60});
    pressAndName("_saveButton", folder.filePath("violet.pxf"));
    pressAndName("_saveButton", folder.filePath("violet.txt"), "Chromaforge");
    chart().setPlusNColor(1, usual);

    // The sets have six channels and the workflow four, so their Violet must not become the
    // default.
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    for (const char* name : {"violet.pxf", "violet.txt"}) {
        page().onPatchSetDropped(folder.filePath(name));
        EXPECT_EQ(defaultInk(), usual.getName()) << name;
    }
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    // In a workflow with two extra inks the set fits: its ink reaches the defaults and the profile
    // settings too, not just the chart.
    page().onPatchSetDropped(folder.filePath("violet.pxf"));
    EXPECT_EQ(defaultInk(), "Violet");
    EXPECT_EQ(services->printerModels.profileSettings().getPlusNColor(1).getName(), "Violet");
    chart().setPlusNColor(1, usual);
}

// Other programs' documents only name the inks, and no limit.
TEST_F(PatchSetPage, ACxfSetBringsWhatItSays) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    const PlusNColor usual = chart().getPlusNColor(2);
    chart().setPlusNColor(2, {2, "Violet", 30, 40, -60});
    slide("_inkLimitingTss", 210);
    pressAndName("_saveButton", folder.filePath("Ours.cxf"), "Cxf");
    QFile ours(folder.filePath("Ours.cxf"));
    ASSERT_TRUE(ours.open(QFile::ReadOnly));
    QByteArray text = ours.readAll();
    // Theirs.cxf is the same document without the section from the opening to the closing tag; 21
    // is the length of the closing tag, which has to go too.
    const int own = text.indexOf("<cc:CustomResources>"), end = text.indexOf("</cc:CustomResources>");
    ASSERT_GT(own, 0);
    write("Theirs.cxf", text.remove(own, end + 21 - own));
    for (const char* name : {"Ours", "Theirs"}) {
        start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
        chart().setPlusNColor(2, usual);
        // Far from 210, so that the limit found after loading can't be the one left over. Theirs
        // has lost the section that could state it, so there it has to come from the patches,
        // within a tolerance of 1.
        slide("_inkLimitingTss", 400);
        page().onPatchSetDropped(folder.filePath(name) + ".cxf");
        EXPECT_EQ(chart().getPlusNColor(2).getName(), "Violet") << name;
        EXPECT_EQ(chart().getPlusNColor(1).getName(), "Orange");
        EXPECT_EQ(chart().getTitleString(), name);
        EXPECT_NEAR(chart().getInkLimit(), 210, 1);
    }
    chart().setPlusNColor(2, usual); // the next run would begin with this one
}

TEST_F(PatchSetPage, RefusesALinearizationThatIsNone) {
    // The file must be in the folder before the workflow begins, so that the combo box lists it.
    // Entry 0 is None, which makes this one entry 1.
    QFile::copy(write("x", "abc"),
                WorkspaceUtilities::getLinearizationResultsPath(TestChartColorSpace_CMYK) + "Bad.rxf");
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    choose("_linearizationComboBox", 1);
    EXPECT_THAT(messages, Contains(HasSubstr("The linearization file selected is invalid")));
    EXPECT_EQ(part<QComboBox>("_linearizationComboBox")->currentText(), "None");
}

// Whatever the file was called when the workflow was saved.
TEST_F(PatchSetPage, FindsARenamedLinearizationAndSaysWhenOneIsGone) {
    start(WorkflowType_PrinterProfileLinearization, TestChartColorSpace_CMYK);
    LinearizationModel ramps(chart());
    // Two presses that differ in gamma give two linearizations that differ, so patches made with
    // one can be told from those made with the other.
    measure(2);
    ASSERT_TRUE(ramps.create("Former"));
    measure();
    ASSERT_TRUE(ramps.create("Press A"));
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    const auto* const chosen = part<QComboBox>("_linearizationComboBox");
    // Hiding and showing the page is what makes it look into the folder again.
    const auto look = [&] {
        page().hide();
        page().show();
        return chosen->currentText();
    };
    look();
    const QString present = folder.filePath("present");
    // Exchanges the contents: the linearization of Former now goes by the name Press A, and the
    // true one waits outside the folder.
    ASSERT_TRUE(QFile::rename(ramps.pathOf("Press A"), present) &&
                QFile::rename(ramps.pathOf("Former"), ramps.pathOf("Press A")));
    choose("_linearizationComboBox", chosen->findText("Press A"));
    const DeviceColors former = patches();
    ASSERT_TRUE(QFile::remove(ramps.pathOf("Press A")) && QFile::rename(present, ramps.pathOf("Press A")));
    choose("_linearizationComboBox", chosen->findText("Press A")); // as it is by now
    // The same name was chosen twice with different contents, so the second choice must read the
    // file again rather than reuse what was known by that name.
    const DeviceColors spread = patches();
    EXPECT_NE(spread, former);

    ASSERT_TRUE(QFile::rename(ramps.pathOf("Press A"), ramps.pathOf("Press B")));
    EXPECT_EQ(look(), "Press B");
    slide("_numberPatchesTss", 500);
    // Going to 500 and back to 400 generates the chart anew; it matches if the renamed file is
    // still applied.
    slide("_numberPatchesTss", 400);
    EXPECT_EQ(patches(), spread);

    ASSERT_TRUE(QFile::remove(ramps.pathOf("Press B")));
    EXPECT_EQ(look(), "Press B (not found)");
    EXPECT_THAT(messages, IsEmpty());
    // Looking at the page merely marks the loss. The message waits until patches have to be made
    // again, and they are then made without a linearization.
    slide("_numberPatchesTss", 500);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("The linearization \"Press B\" isn't there any more.")));
    EXPECT_EQ(chosen->currentText(), "None");
    EXPECT_EQ(patches().size(), 500);
}

// Only what was generated is generated anew unasked.
TEST_F(PatchSetPage, ALoadedSetIsMixedButReplacedOnlyAfterAQuestion) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    pressAndName("_saveButton", folder.filePath("Mine.pxf"));
    // Starting over and loading makes the chart a loaded one, though the same patches were
    // generated a moment ago.
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    page().onPatchSetDropped(folder.filePath("Mine.pxf"));
    const DeviceColors mine = patches();
    press("_scrambleCheckBox");
    EXPECT_NE(patches(), mine);
    EXPECT_TRUE(std::ranges::is_permutation(patches(), mine));
    // Mixing is undone exactly, so the original order is still known while the patches are
    // scrambled.
    press("_scrambleCheckBox");
    EXPECT_EQ(patches(), mine);

    const std::pair<const char*, float> sliders[] = {
        {"_numberPatchesTss", 500}, {"_darkLightRatioTss", 20}, {"_inkLimitingTss", 260}};
    for (const auto& [slider, value] : sliders) {
        const float before = part<RowanStyleSliderWidget>(slider)->data();
        slide(slider, value); // and No to the question
        EXPECT_EQ(patches(), mine) << slider;
        // The control goes back as well, else it would show a setting that the patches don't have.
        EXPECT_EQ(part<RowanStyleSliderWidget>(slider)->data(), before);
    }
    int questions = 0;
    // Takes over from the fixture's answer until the end of the test; the comma counts the
    // question and then returns Yes.
    const MessageBox::ScopedAnswer agreeing([&](QMessageBox&) { return ++questions, QMessageBox::Yes; });
    choose("_linearizationComboBox", part<QComboBox>("_linearizationComboBox")->currentIndex());
    EXPECT_EQ(questions, 0) << "for a look into the list";
    slide("_numberPatchesTss", 500);
    slide("_inkLimitingTss", 260);
    // The first Yes turns the set into a generated one, so the limit that follows is applied
    // without asking again.
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(patches().size(), 500);
    EXPECT_EQ(mostInk(patches()), 260);
    EXPECT_EQ(text("_patchSetLabel"), "Chart 500 Patches");
}

TEST_F(PatchSetPage, AnOptimisationKeepsItsProfileAndTheUsersPatches) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    makeProfile();
    // In the editor three patches are added by hand. Saved as Typed.pxf they are the user's own
    // set, unlike the 60 that are generated for the profile.
    window->selectWorkflow(WorkflowType_PatchSetEditor, TestChartColorSpace_CMYK);
    for (int i = 0; i < 3; ++i)
        press("_btnAddPatch");
    pressAndName("_saveButton", folder.filePath("Typed.pxf"));

    start(WorkflowType_PrinterProfileOptimization, TestChartColorSpace_CMYK);
    const auto* const profiles = part<QComboBox>("cbSourceProfiles");
    choose("cbSourceProfiles", 1);
    slide("_numberPatchesTss", 60);
    measure();
    // Choosing the current entry again must not generate anything, as new patches would have no
    // readings.
    choose("cbSourceProfiles", 1); // a look into the list
    EXPECT_TRUE(chart().hasMeasuredColor());
    page().onPatchSetDropped(folder.filePath("Typed.pxf"));
    EXPECT_EQ(profiles->currentText(), "Press.icc");
    EXPECT_EQ(patches().size(), 3);
    measure();
    choose("cbSourceProfiles", 0); // and No to the question
    EXPECT_EQ(profiles->currentText(), "Press.icc");
    choose("cbSourceProfiles", 1);
    EXPECT_EQ(patches().size(), 3);
    EXPECT_TRUE(chart().hasMeasuredColor());
    EXPECT_EQ(text("_patchSetLabel"), "Typed");
}

TEST_F(PatchSetPage, SpotColoursJoinThoseOfALoadedChart) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    const QString press = makeProfile();
    start(WorkflowType_PrinterProfileOptimization, TestChartColorSpace_CMYK);
    choose("cbSourceProfiles", 1);
    // Drops one spot colour, the spectrum of a print with the given share of magenta; shares run
    // from 0 to 1 here, not to 100.
    const auto drop = [&](double magenta) {
        const auto light = simulation::Printer().reflectance(std::array{0.2, magenta, 0.4, 0.0});
        YKCT::SpectralColorValue spot(QVector<double>(light.begin(), light.end()), CalibrationStandard_YKGA);
        QVector<_YKColor*> dropped{spot};
        emit part<DropAreaWidget>("_spotDropAreaWidget")->colorsDropped(dropped);
    };
    for (const double magenta : {0.1, 0.3, 0.5, 0.7})
        drop(magenta);
    ASSERT_EQ(tiles(), 4);
    pressAndName("_saveButton", folder.filePath("Four.pxf"));
    drop(0.2); // of a former chart
    page().onPatchSetDropped(folder.filePath("Four.pxf"));
    const DeviceColors four = patches();
    // The loaded patches don't count as dropped spots, nor does the one dropped before loading, so
    // the slider has nothing to vary.
    slide("_spotColorSlider", 1);
    ASSERT_EQ(patches(), four);
    drop(0.9);
    // With the slider at 1 a single spot makes 5 patches, and they follow the four loaded ones,
    // which keep their places.
    EXPECT_EQ(tiles(), 4 + 5);
    const DeviceColors now = patches();
    EXPECT_EQ(DeviceColors(now.begin(), now.begin() + 4), four);
}

// One of them has a spectrum, the other only L*a*b*.
TEST_F(PatchSetPage, SpotColoursFollowAnotherProfile) {
    QList<YKCT::Patch> spots(2);
    const auto light = simulation::Printer().reflectance(std::array{0.2, 0.7, 0.4, 0.0});
    spots[0].addTargetColor(
        new YKCT::SpectralColorValue(QVector<double>(light.begin(), light.end()), CalibrationStandard_YKGA));
    spots[1].addTargetColor(new YKCT::LabColorValue(50, 20, 20));
    const QString profile = ProfilesDirectory::getInstance()->getCMYKProfilePath();
    EXPECT_TRUE(YKCT::PatchVec(spots).updateTargetsWithProfile(profile));
    for (const YKCT::Patch& spot : spots)
        EXPECT_EQ(spot.deviceDependentCount(), 1);
    // Patches with no target give the profile nothing to convert, so the update reports failure.
    spots += YKCT::Patch();
    spots[0].clearTargets();
    EXPECT_FALSE(YKCT::PatchVec(spots).updateTargetsWithProfile(profile));
}

TEST_F(PatchSetPage, ShowsThePictureThatItsPatchesAreOf) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    const QString profile = makeProfile();
    start(WorkflowType_PrinterProfileOptimization, TestChartColorSpace_CMYK);
    choose("cbSourceProfiles", 1);
    QImage picture(90, 60, QImage::Format_RGB32);
    // Column i % 90 gives hues from 0 to 356 and row i / 90 saturations from 255 down to 78: pixel
    // 91 is column 1, row 1, with hue 4 and saturation 252.
    for (int i = 0; i < 90 * 60; ++i)
        picture.setPixelColor(i % 90, i / 90, QColor::fromHsv(4 * (i % 90), 255 - 3 * (i / 90), 220));
    ASSERT_TRUE(picture.save(folder.filePath("Hues.png")));
    pressAndName("_loadImgBtn", folder.filePath("Hues.png"));
    const DeviceColors colours = patches();
    pressAndName("_loadImgBtn", write("Broken.png", "abc"));
    EXPECT_THAT(messages, Contains(HasSubstr("Broken.png")));
    EXPECT_EQ(patches(), colours);
    EXPECT_EQ(text("_imgFilenameLbl"), "Hues.png");
    slide("_imagesSlider", 8);
    EXPECT_EQ(tiles(), 8);

    picture.fill(Qt::darkCyan); // and saved under the same name
    ASSERT_TRUE(picture.save(folder.filePath("Hues.png")));
    // Another number of patches makes the page pick them again, and with that it must read the
    // changed file rather than show a picture it kept.
    slide("_imagesSlider", 9);
    auto* const shown = part<QGraphicsView>("_imgImageView");
    EXPECT_EQ(shown->grab().toImage().pixelColor(shown->rect().center()), QColor(Qt::darkCyan));

    picture.fill(Qt::darkYellow);
    ASSERT_TRUE(picture.save(folder.filePath("Hues.png")));
    QFile other(profile);
    ASSERT_TRUE(other.open(QFile::ReadOnly));
    QByteArray content = other.readAll();
    constexpr int second = 35; // in which it was made
    // 59 is odd, so 59 minus a second is a different one and still within 0 to 59: 20 becomes 39.
    // The profile differs from Press.icc in this byte alone.
    content[second] = char(59 - content[second]);
    page().onProfileDropped(write("Other.icc", content));
    EXPECT_EQ(shown->grab().toImage().pixelColor(shown->rect().center()), QColor(Qt::darkYellow));

    ASSERT_TRUE(QFile::rename(folder.filePath("Hues.png"), folder.filePath("Cyan.png")));
    page().hide();
    page().show();
    EXPECT_EQ(text("_imgFilenameLbl"), "Cyan.png");

    // Fewer pixels make a different picture under the known name, so it must not be shown as the
    // source of the patches.
    ASSERT_TRUE(picture.scaled(30, 30).save(folder.filePath("Cyan.png")));
    page().onUpdateColorGroupsView(); // as when a workflow is opened
    EXPECT_TRUE(shown->sceneRect().isEmpty()) << "its patches are of another one";
}

TEST_F(PatchSetPage, GathersPatchesForAProfileToOptimise) {
    start(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK);
    slide("_numberPatchesTss", 400);
    const DeviceColors measured = patches();
    const QString profile = makeProfile();
    // The 500 new patches take the place of the measured 400, so the profile has to bring the 400
    // back. The same is then tried on the chart page.
    slide("_numberPatchesTss", 500);
    page().onProfileDropped(profile);
    EXPECT_EQ(patches(), measured);
    slide("_numberPatchesTss", 500);
    window->onWorkflowButtonPressed(WorkflowStep_TestChart);
    auto* const chartPage = part<TestChartView>("_testChartView");
    chartPage->onProfileDropped(profile);
    EXPECT_EQ(patches(), measured);

    start(WorkflowType_PrinterProfileOptimization, TestChartColorSpace_CMYK);
    EXPECT_EQ(tiles(), 0);
    EXPECT_FALSE(part("_numberPatchesTss")->isEnabled());
    choose("cbSourceProfiles", 1);
    EXPECT_EQ(text("_patchSetLabel"), "Optimization of Press");
    EXPECT_EQ(chart().anchorCalibration, CalibrationStandard_YKGA);
    slide("_numberPatchesTss", 60);

    QImage picture(90, 60, QImage::Format_RGB32);
    for (int i = 0; i < 90 * 60; ++i)
        picture.setPixelColor(i % 90, i / 90, QColor::fromHsv(4 * (i % 90), 255 - 3 * (i / 90), 220));
    ASSERT_TRUE(picture.save(folder.filePath("Hues.png")));
    pressAndName("_loadImgBtn", folder.filePath("Hues.png"));
    slide("_imagesSlider", 8);

    const auto light = simulation::Printer().reflectance(std::array{0.2, 0.7, 0.4, 0.0});
    YKCT::SpectralColorValue spot(QVector<double>(light.begin(), light.end()), CalibrationStandard_YKGA);
    QVector<_YKColor*> dropped{spot};
    emit part<DropAreaWidget>("_spotDropAreaWidget")->colorsDropped(dropped);
    slide("_spotColorSlider", 1);
    // 60 generated for the profile, 8 from the picture and 5 from the one spot make 73.
    EXPECT_EQ(tiles(), 60 + 8 + 5);
    EXPECT_THAT(patches(), Each(SizeIs(4)));

    const DeviceColors gathered = patches();
    TestChartWrapper layout;
    ASSERT_TRUE(TestChartModel(&layout, chart()).saveTestChart(folder.filePath("More.txf"), "*.txf"));
    choose("cbSourceProfiles", 0);
    {
        // Yes holds for this block alone, to let the dropped chart be copied.
        const MessageBox::ScopedAnswer yes{QMessageBox::Yes};
        chartPage->onTestChartDropped(folder.filePath("More.txf"));
    }
    EXPECT_TRUE(QFile::exists(WorkspaceUtilities::getOptTestChartPath(TestChartColorSpace_CMYK) + "More.txf"))
        << "the copy is among this workflow's charts";
    const DeviceColors loaded = patches();
    ASSERT_EQ(loaded.size(), gathered.size());
    // Compared with a tolerance, as values can come back from a file slightly rounded.
    for (std::size_t i = 0; i < loaded.size(); ++i)
        EXPECT_THAT(loaded[i], Pointwise(DoubleNear(1e-4), gathered[i])) << i;
    EXPECT_EQ(part<QComboBox>("cbSourceProfiles")->currentText(), "Press.icc");

    pressAndName("_saveButton", folder.filePath("More.pxf"));
    const MessageBox::ScopedAnswer agreeing([&](QMessageBox&) { return QMessageBox::Yes; });
    slide("_numberPatchesTss", 0);
    // The slider governs the 60 generated patches; those of the picture and the spot stay.
    EXPECT_EQ(tiles(), 8 + 5);
    // Without a profile there is nothing to optimise, so even the picture and spot patches go.
    choose("cbSourceProfiles", 0);
    EXPECT_EQ(tiles(), 0);
    // The set brings back its profile and which patches came from the picture: 8 are shown there,
    // and removing them leaves 65.
    page().onPatchSetDropped(folder.filePath("More.pxf"));
    EXPECT_EQ(part<QComboBox>("cbSourceProfiles")->currentText(), "Press.icc");
    press("_imgBtn");
    EXPECT_EQ(tiles("_imgPatchView"), 8);
    press("_removeImgBtn");
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 60 + 5);
    EXPECT_THAT(messages, IsEmpty());

    page().onProfileDropped(write("Broken.icc", "abc"));
    EXPECT_EQ(part<QComboBox>("cbSourceProfiles")->currentText(), "Press.icc");
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 60 + 5);
}
