/*
 * Drives the application's pages through the Workshop fixture and checks that what a user sets,
 * measures and creates survives being saved, loaded, dropped on another step or refused. A typical
 * test begins a workflow, measures its chart with the simulated printer, acts through named
 * controls or emits the signals that stand for a dropped or opened file, and then reads both the
 * controls and the models. Messages collect in one list, so what a test expects of it depends on
 * what the test did before. In several tests runAgain() parts the half that saves from the half
 * that loads.
 */
#include "Workshop.h"

#include "colour/MeasuredColorValue.h"
#include "engine/CxfWrapper.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/FileUtility.h"
#include "foundation/FullDisk.h"
#include "support/PrintedPage.h"
#include "widgets/FittedPicture.h"
#include "workflow/WorkflowLayouts.h"
#include "workflow/WorkspaceUtilities.h"

#include <QGraphicsView>
#include <QScrollArea>
#include <QScrollBar>

using namespace testing;

namespace {

// Adds no state to the fixture, so each helper works on whatever workflow the window has at that
// moment.
class Pages : public Workshop {
protected:
    // What every control of the settings page shows, for each extra ink.
    QMap<QString, QString> shownSettings() const {
        // Leaves the settings page open with the last extra ink chosen.
        go(WorkflowStep_ProfileSettings);
        QMap<QString, QString> shown;
        const QWidget* const controls = control("_controlWidget");
        // An empty cbInk still gives one pass. The keys therefore end in an index for charts
        // without extra inks too, as in tssInkLimit0.
        for (int ink = 0; ink < std::max(part<QComboBox>("cbInk")->count(), 1); ++ink) {
            choose("cbInk", ink);
            // The pattern takes the sliders, lists and check boxes by the start of their names and
            // leaves out those that end in Row. A property that a widget doesn't have gives an
            // empty string, so joining all three yields just what this kind of widget shows.
            for (const QWidget* const widget :
                 controls->findChildren<QWidget*>(QRegularExpression("^(tss|cb|ckb)(?!.*Row$)")))
                for (const char* const value : {"data", "currentText", "checked"})
                    shown[widget->objectName() + QString::number(ink)] += widget->property(value).toString();
        }
        return shown;
    }

    // Changes the light first and then the settings, and ends on the settings page. It doesn't
    // touch cbInk, so settings kept for each extra ink change for one ink only.
    void changeEverySetting() const {
        go(WorkflowStep_LightingParameters);
        chooseText("cbIlluminantType", "Daylight Temperature...");
        slide("tssDaylight", 6200);
        go(WorkflowStep_ProfileSettings);
        float value = 55;
        // The values go up by 3 from 58 for tssMaximumBlack to 79 for tssNeutralizeGray. As no two
        // are equal, a file that mixes up two of these sliders is noticed.
        for (const char* const slider : {"tssMaximumBlack", "tssBlackWidth", "tssNeutralAmount", "tssHueLikeness",
                                         "tssSaturation", "tssContrast", "tssSmoothness", "tssNeutralizeGray"})
            slide(slider, value += 3);
        slide("tssInkLimit", 270);
        slide("tssBlackStart", 10);
        for (const char* const list : {"cbBlackCurve", "cbInkCurve", "cbWhitePoint", "cbChromaticAdaptation"})
            choose(list, 1);
        slide("tssWhiteL", 93.5);
        slide("tssWhiteA", 1.25);
        slide("tssWhiteB", -3);
        for (const char* const list : {"cbBitDepth", "cbIccVersion"})
            choose(list, 0);
        chooseText("cbTableType", "Optimize Size");
        for (const char* const box : {"ckbIntelligentBlack", "ckbUseMaximumBlack", "ckbIntelligentInk"})
            press(box);
    }

    // Gives the button a name of its own during the press, so that pressAndName meets the very one
    // that control() found. The former name has to be put back, or later calls with it would no
    // longer find the button.
    void clickAndName(const char* button, const QString& path) const {
        const QString name = control(button)->objectName();
        control(button)->setObjectName("this one");
        pressAndName("this one", path);
        part("this one")->setObjectName(name);
    }
    // The cast is unchecked, so the name must be that of a FittedPicture. The result is a QImage
    // because two of those compare by their pixels.
    QImage picture(const char* name) const { return static_cast<FittedPicture*>(control(name))->picture().toImage(); }
    // Waits, since the layout may settle only after some events. A maximum of 0 means that there
    // is nothing to scroll sideways.
    bool fits() const {
        return QTest::qWaitFor([&] { return part<QScrollArea>("_scrollArea")->horizontalScrollBar()->maximum() == 0; });
    }
};

} // namespace

// The same choices are stored in a settings file, a workflow file and a profile. Each is then
// brought into a fresh run, the profile both on its own step and on the settings step.
TEST_F(Pages, EverySettingComesBackInAnotherRun) {
    // The extra ink is set again for each run, so that the settings are compared with the same
    // inks as when they were saved.
    const auto start = [&] {
        runAgain();
        services->printerModels.extraInks().setPlusNColor(1, PlusNColor(1, "Orange", 65, 58, 88));
        window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    };
    start();
    slide("_numberPatchesTss", 400);
    measure();
    const auto defaults = shownSettings();
    // Before anyone moves the slider, the limit is the most ink that a patch of the measured chart
    // has.
    EXPECT_EQ(defaults["tssInkLimit0"].toInt(), chart().mostInk());
    changeEverySetting();
    const auto chosen = shownSettings();
    // The points of the black curve are compared on their own, since shownSettings reads just
    // data, currentText and checked.
    const auto curve = settings().buildBlackCoordinatesString();
    // Only one ink's amount was moved. If both inks shared one value, these two would be equal and
    // the comparisons below would miss a mix-up of inks.
    EXPECT_NE(chosen["tssNeutralAmount0"], chosen["tssNeutralAmount1"]);
    pressAndName("_saveButton", folder.filePath("mine.sxf"));
    // Saved while the settings page is open, because the test expects to come back to that page
    // after loading.
    emit window->sgSaveWorkFlow(folder.filePath("mine.pwxf"));
    const QString profile = build();
    const int patchCount = chart().getTotalNumberOfPatches();

    // Goes by the keys of the chosen settings. A control that has gone gives an empty string here
    // and so counts as a difference, unless it showed nothing before either.
    const auto expectSettings = [&](const char* from) {
        const auto shown = shownSettings();
        for (const QString& name : chosen.keys())
            EXPECT_EQ(shown[name].toStdString(), chosen[name].toStdString()) << from << ' ' << qPrintable(name);
        EXPECT_EQ(settings().buildBlackCoordinatesString(), curve) << from;
    };
    // For files that bring the whole job: beside the settings also the light, the chart's size and
    // complete readings.
    const auto expectAll = [&](const char* from) {
        expectSettings(from);
        EXPECT_EQ(light().getColorTempDayLight(), 6200) << from;
        EXPECT_EQ(chart().getTotalNumberOfPatches(), patchCount) << from;
        EXPECT_TRUE(profiles().isDataComplete()) << from;
    };
    start();
    emit navigator().getIccProfileButton()->sgIccProfileDropped(profile);
    expectAll("profile");
    start();
    window->onHomeButtonClicked();
    emit window->sgLoadWorkFlow(folder.filePath("mine.pwxf"));
    EXPECT_EQ(text("_titleLabel"), "Profile Settings");
    expectAll("workflow");
    start();
    // On this button the profile is asked for its settings alone, so neither light nor readings
    // are expected here.
    emit navigator().getProfileSettingsButton()->sgIccProfileDropped(profile);
    expectSettings("profile on the page");

    // This user doesn't want the file's white point.
    start();
    emit navigator().getProfileSettingsButton()->sgProfileSettingsDropped(folder.filePath("mine.sxf"));
    EXPECT_EQ(shownSettings()["tssBlackWidth0"], chosen["tssBlackWidth0"]);
    // The file was saved with entry 1 of cbWhitePoint. The black width comes over from it while
    // the white point stays at the measured one.
    EXPECT_EQ(settings().profileWhitePointType, ProfileWhitePointType_Measurement);
    EXPECT_THAT(messages, IsEmpty());

    // Two files that must be refused: one for inks that this workflow doesn't have, and one that
    // isn't complete XML.
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    emit navigator().getProfileSettingsButton()->sgProfileSettingsDropped(folder.filePath("mine.sxf"));
    emit navigator().getProfileSettingsButton()->sgProfileSettingsDropped(write("bad.sxf", "<no"));
    EXPECT_THAT(messages, ElementsAre(StartsWith("These profile settings are for CMYK"),
                                      "Cannot load profile settings from bad.sxf."));
    // The refused file holds a saturation of 70, the fifth value that changeEverySetting gives
    // out. Staying at 50 shows that nothing of it was taken over before the refusal.
    EXPECT_EQ(settings().getSaturation(), 50);
}

TEST_F(Pages, AWorkflowGoesOnInTheMiddleOfMeasuring) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    // One cleared patch is enough to make the data incomplete, while the readings of the others
    // have to come back from the file.
    chart().getTestChartPatches().first().clearMeasurements();
    go(WorkflowStep_Measurement);
    emit window->sgSaveWorkFlow(folder.filePath("half.pwxf"));

    runAgain();
    emit window->sgLoadWorkFlow(folder.filePath("half.pwxf"));
    EXPECT_EQ(text("_titleLabel"), "Measurement");
    EXPECT_FALSE(profiles().isDataComplete());
    // Only the cleared patch is read again. The profile built below can therefore be right only if
    // the rest of the chart was restored.
    read(chart().getTestChartPatches().first(), {}, patches().front());
    MeasurementModel::current().finalizeMeasurement();
    const QString profile = buildSmall();
    EXPECT_LT(difference(predict(profile, {120, 60, 200}), Press().print({120, 60, 200})), 2);
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Pages, AFinishedWorkflowIsDoneInEachStepWhenItComesBack) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    buildSmall();
    emit window->sgSaveWorkFlow(folder.filePath("finished.pwxf"));
    // Selected afresh before loading, as otherwise green marks left from before the save could
    // satisfy the loop.
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    emit window->sgLoadWorkFlow(folder.filePath("finished.pwxf"));
    // The search also finds hidden buttons, and these pass whatever their colour.
    for (const WorkflowButton* const button : navigator().findChildren<WorkflowButton*>())
        EXPECT_TRUE(button->isHidden() || button->isGreen()) << button->step();
}

TEST_F(Pages, AFileForAnotherStepChangesTheOpenPage) {
    // Gives each case the same start: 800 measured patches for Sondor2 and the given page open.
    // The instrument is set before measuring.
    const auto open = [&](eWorkflowStep page, eWorkflowType type = WorkflowType_PrinterProfilePro) {
        begin(type, TestChartColorSpace_RGB, 800);
        chart().setMeasurementDevice(MeasurementDevice_Sondor2);
        measure();
        go(page);
    };
    open(WorkflowStep_TestChart);
    const QString patchSet =
        write("set.pxf", CxfWrapper::serializeTestChartInfoToCxf(chart(), CxFileType_PatchSet).toUtf8());
    // The patch set is already written at this point. The table gets another instrument than the
    // one that open() sets, so dropping it later has to swap the measuring page and not just the
    // chart.
    chart().setMeasurementDevice(MeasurementDevice_Gantrel2);
    const QString table =
        write("table.txf", CxfWrapper::serializeTestChartInfoToCxf(chart(), CxFileType_TestChart).toUtf8());
    const QString profile = buildSmall();

    open(WorkflowStep_TestChart);
    // A profile dropped here serves as the source of a chart, and the open page names that chart
    // after the profile's file.
    emit navigator().getPatchSetButton()->sgIccProfileDropped(profile);
    EXPECT_EQ(text("_testChartLabel"), QFileInfo(profile).fileName().toStdString());

    open(WorkflowStep_Measurement);
    emit navigator().getTestChartButton()->sgTestChartDropped(table);
    EXPECT_NO_THROW(control("measureButton")) << "the page is still that of the hand-held instrument";

    // Both buttons need readings. A dropped patch set brings none, so each must go grey while its
    // page stays open. The type of the list follows from the first entry, which is why that one
    // spells out std::tuple.
    for (const auto& [page, type, button] :
         {std::tuple{WorkflowStep_IccProfile, WorkflowType_PrinterProfilePro, "createProfileButton"},
          {WorkflowStep_OBC, WorkflowType_PrinterProfileOBC, "_btnCreateGrayChart"}}) {
        open(page, type);
        EXPECT_TRUE(control(button)->isEnabled());
        emit navigator().getPatchSetButton()->sgPatchSetDropped(patchSet);
        EXPECT_FALSE(control(button)->isEnabled()) << "nothing is measured";
    }
}

TEST_F(Pages, ThePreviewFollowsTheSettings) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYKPlus2);
    measure();
    go(WorkflowStep_ProfileSettings);
    photograph("settings");
    for (const char* const section :
         {"btnPerceptual", "btnWhitePoint", "btnTables", "btnAdvanced", "btnExtraInks", "_previewBtn"})
        press(section);
    // Starts as a null image, so the first call of changes() waits for any picture at all.
    QImage last;
    // Waits for a picture that differs from the last one seen and then remembers it. Call it once
    // after each change: a call left out would let the next one succeed on the older difference.
    // The width rules out a preview that has merely become blank or tiny.
    const auto changes = [&] {
        const bool hasChanged = QTest::qWaitFor([&] { return picture("_previewLabel") != last; }, patience);
        last = picture("_previewLabel");
        return hasChanged && last.width() > 100;
    };
    EXPECT_TRUE(changes());
    slide("tssSaturation", 90);
    EXPECT_TRUE(changes());
    EXPECT_TRUE(fits());
    photograph("preview");
    chooseText("cbChannel", "K");
    EXPECT_TRUE(changes());
    photograph("black");
    // Moved while the preview shows the K channel, so the effect on black has to be visible there.
    slide("tssBlackStart", 70);
    EXPECT_TRUE(changes());

    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    go(WorkflowStep_ProfileSettings);
    // Without a black ink the page hides the control for it, and the preview must still be drawn
    // anew.
    EXPECT_FALSE(isShown("tssBlackStart"));
    EXPECT_TRUE(changes());
    photograph("settingsRgb");
}

TEST_F(Pages, ALightIsSavedAndLoaded) {
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    go(WorkflowStep_LightingParameters);
    EXPECT_EQ(light().getStandardIlluminant(), YK_ILLUMINANT_D50);
    photograph("lighting");
    EXPECT_TRUE(fits());
    chooseText("cbCieIlluminant", "F11");
    // The name has no ending here, yet office.lxf is imported below, so saving has to add it.
    pressAndName("_saveButton", folder.filePath("office"));
    chooseText("cbIlluminantType", "Daylight Temperature...");
    EXPECT_EQ(light().getColorTempDayLight(), 5000);

    pressAndName("_importButton", write("bad.lxf", "<no"));
    EXPECT_THAT(messages, ElementsAre("Cannot load lighting settings from bad.lxf."));
    // The temperature is still that from before the bad file, so a failed import changes nothing.
    EXPECT_EQ(light().getColorTempDayLight(), 5000);
    pressAndName("_importButton", folder.filePath("office.lxf"));
    // This is the whole text of the entry, of which chooseText was given just the end.
    EXPECT_EQ(control<QComboBox>("cbCieIlluminant")->currentText(), "CIE Illuminant F11");
}

TEST_F(Pages, ADocumentsLightGoesByASavedNameOnlyWhileItIsThatLight) {
    const QString path = WorkspaceUtilities::getAmbientMeasurementsPath() + "Booth.cxf";
    // Writes a light with 36 samples of 1, of which those from index 20 on are replaced by red.
    // The last sample thus tells which version of the file is in use. An ASSERT inside a lambda
    // leaves the lambda and not the test.
    const auto measureBooth = [&](double red) {
        QVector<double> samples(36, 1);
        std::fill(samples.begin() + 20, samples.end(), red);
        YKCT::MeasuredColorValue measured(IlluminationMode_Ambient, nullptr);
        measured.addColorValue(new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
        QString text;
        ASSERT_TRUE(CxfWrapper::serializeAmbientMeasurementToCxf(measured, text));
        ASSERT_EQ(FileUtility::replaceFile(path, text.toUtf8()), FileUtility::Replaced);
    };
    // Joins the kind of light, the saved name if that list is shown, and the last sample, as in
    // "Saved Measurements...Booth 1". It goes to the lighting page and leaves it open.
    const auto shown = [&] {
        go(WorkflowStep_LightingParameters);
        const QString kind = control<QComboBox>("cbIlluminantType")->currentText();
        return kind + (isShown("cbSavedMeasurements") ? control<QComboBox>("cbSavedMeasurements")->currentText() : "") +
               ' ' + QString::number(light().spectrum().coordinates().last());
    };
    measureBooth(1);
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    go(WorkflowStep_LightingParameters);
    emit navigator().getLightingParametersButton()->sgLightingParametersDropped(path);
    // Both this file and the profile built next hold the light with 1 as its last sample, whatever
    // Booth.cxf holds later.
    pressAndName("_saveButton", folder.filePath("prints.lxf"));
    const QString profile = buildSmall();
    const auto isDone = [&] { return navigator().getIccProfileButton()->property("isGreen").toBool(); };
    EXPECT_TRUE(isDone());

    auto* const button = navigator().getLightingParametersButton();
    // Two lambdas have different types, so std::function gives both a common one that a list can
    // hold.
    for (const auto& bring :
         {std::function([&] { emit button->sgLightingParametersDropped(folder.filePath("prints.lxf")); }),
          std::function([&] { emit button->sgIccProfileDropped(profile); })}) {
        // Each round puts the file back to 1 and chooses another light, so that the name Booth has
        // to come from what is brought.
        measureBooth(1);
        go(WorkflowStep_LightingParameters);
        chooseText("cbIlluminantType", "Standard Illuminants");
        bring();
        EXPECT_EQ(shown(), "Saved Measurements...Booth 1");
        // Built again so that the step is done with this light. Otherwise isDone() could be false
        // below because of the change to standard illuminants.
        buildSmall();
        measureBooth(0.5);
        go(WorkflowStep_IccProfile);
        EXPECT_FALSE(isDone());
        // While the light is chosen by its name it follows the file, so the new 0.5 shows up and
        // the profile counts as outdated.
        EXPECT_EQ(shown(), "Saved Measurements...Booth 0.5");
        bring();
        // The document still holds the light with 1 while Booth now holds 0.5. Showing the name
        // would be wrong, so the light appears as a measurement without one.
        EXPECT_EQ(shown(), "From Measurement 1");
    }
}

TEST_F(Pages, GreysAreChosenSavedAndLoaded) {
    begin(WorkflowType_PrinterProfileOBC, TestChartColorSpace_CMYK);
    go(WorkflowStep_OBC);
    EXPECT_FALSE(part("_btnCreateGrayChart")->isEnabled());
    photograph("obcEmpty");
    measure();
    go(WorkflowStep_Measurement);
    go(WorkflowStep_OBC);
    chooseText("_glossComboBox", "Matte");
    createGrays();
    // Four rows of 19 steps each, so that an index is 19 * row + step.
    ASSERT_EQ(obc().getGrayPatches().size(), 76);
    EXPECT_TRUE(fits());
    photograph("obcPage");

    // Each grey is neutral under the light that its row stands for.
    const DeviceColors grays = valuesOf(obc().getGrayPatches());
    // The remainder by 19 is the step, and step 9 is a shine of 1. Index 23 is step 4 of the
    // second row with a shine of 4/9, and index 52 is step 14 of the third with 14/9, beyond the
    // instrument's lamp.
    for (const int index : {0, 9, 18, 19 + 4, 38 + 14}) {
        const Lab gray = Press().print(grays[index], index % 19 / 9.0);
        EXPECT_LT(std::hypot(gray[1], gray[2]), 2.5) << index;
    }

    press("_choosePatchBtn");
    const auto* const view = control<QGraphicsView>("_grayChartView");
    // Lets pending events run first, so that the view has its layout before a point of the scene
    // is mapped to it.
    QCoreApplication::processEvents();
    // In the view the steps run downwards, 28 units each, so 5 * 28 + 14 is the middle of the
    // sixth. The place right of the centre belongs to the third row: 2 * 19 + 5 = 43, shown as F,
    // the sixth letter.
    QTest::mouseClick(view->viewport(), Qt::LeftButton, {},
                      view->mapFromScene(view->sceneRect().center().x() + 40, 5 * 28 + 14));
    EXPECT_EQ(obc().getN5Index(), 43);
    EXPECT_EQ(part<QComboBox>("_N5ComboBox")->currentText(), "F");
    chooseText("_N8ComboBox", "C");
    photograph("obcChoice");
    chooseText("_glossComboBox", "High Gloss"); // and No to the question
    press("_btnCreateGrayChart");
    // After No nothing is being created, so the navigation stays free, the list goes back to Matte
    // and the chosen greys remain. C is step 2 of the first row, hence index 2, and -1 stands for
    // a row without a choice.
    EXPECT_TRUE(navigator().isEnabled());
    EXPECT_EQ(control<QComboBox>("_glossComboBox")->currentText(), "Matte");
    EXPECT_THAT(obc().getChosenMunsellIndices(), ElementsAre(2, -1, 43, -1));
    // The ending in capitals has to be accepted as it is, since the file is opened below under
    // exactly this name.
    clickAndName("_btnSaveAs", folder.filePath("grays.PDF"));
    QFile pdf(folder.filePath("grays.PDF"));
    EXPECT_TRUE(pdf.open(QFile::ReadOnly) && pdf.read(4) == "%PDF");
    pressAndName("_saveButton", folder.filePath("mine.oxf"));
    emit window->sgSaveWorkFlow(folder.filePath("mine.pwxf"));
    MeasurementModel::current().saveMeasurements(folder.filePath("plain.oxf"));
    // Comes after the files are saved, because another gloss makes the data incomplete.
    chooseText("_glossComboBox", "High Gloss");
    EXPECT_FALSE(profiles().isDataComplete());

    // Compares value by value with room for rounding. A different number of inks also counts as a
    // difference.
    const auto isSame = [](const Inks& some, const Inks& others) {
        return std::ranges::equal(some, others, [](double one, double other) { return std::abs(one - other) < 0.01; });
    };
    const auto expectGrays = [&] {
        EXPECT_EQ(obc().getGlossLevel(), GlossLevel_Matte);
        EXPECT_THAT(obc().getChosenMunsellIndices(), ElementsAre(2, -1, 43, -1));
        EXPECT_TRUE(std::ranges::equal(valuesOf(obc().getGrayPatches()), grays, isSame)); // files round them
        EXPECT_TRUE(profiles().isDataComplete());
    };
    runAgain();
    emit window->sgLoadWorkFlow(folder.filePath("mine.pwxf"));
    expectGrays();
    // No profile was built, so the profile step isn't among those expected to be done.
    for (const WorkflowButton* const step :
         {navigator().getTestChartButton(), navigator().getMeasurementButton(), navigator().getOBCParametersButton()})
        EXPECT_TRUE(step->property("isGreen").toBool()) << step->step();
    window->selectWorkflow(WorkflowType_PrinterProfileOBC, TestChartColorSpace_CMYK);
    emit navigator().getOBCParametersButton()->sgMeasurementDropped(folder.filePath("mine.oxf"));
    expectGrays();
    EXPECT_THAT(messages, IsEmpty());
    // Written by the measurement model and not by the page's save button. It is refused with one
    // message, and the greys loaded before stay.
    emit navigator().getOBCParametersButton()->sgMeasurementDropped(folder.filePath("plain.oxf"));
    EXPECT_THAT(messages, SizeIs(1));
    expectGrays();
}

TEST_F(Pages, GreysGoWithTheReadingsThatTheyFollowFrom) {
    begin(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    measure();
    go(WorkflowStep_OBC);
    chooseText("_glossComboBox", "Matte");
    createGrays();
    chooseText("_N8ComboBox", "C");
    const auto isDone = [&] { return navigator().getOBCParametersButton()->property("isGreen").toBool(); };
    // The first round works on the document just saved, the second on the same one opened from its
    // file. Saving has to come first, since each round ends with the greys gone.
    for (const bool isOpened : {false, true}) {
        SCOPED_TRACE(isOpened);
        if (isOpened)
            emit window->sgLoadWorkFlow(folder.filePath("greys.pwxf"));
        else
            emit window->sgSaveWorkFlow(folder.filePath("greys.pwxf"));
        for (const eWorkflowStep step : WorkflowLayout::find(WorkflowType_PrinterProfileOBC)->steps)
            go(step); // looked at, but not changed
        EXPECT_TRUE(isDone());
        EXPECT_TRUE(profiles().isDataComplete());
        // A slightly higher dot gain gives other readings for the same chart. Greys worked out
        // from the former readings no longer hold, and neither does the choice among them.
        Press other;
        other.dotGain += 0.04;
        measure(other);
        EXPECT_FALSE(isDone());
        EXPECT_FALSE(profiles().isDataComplete());
        EXPECT_FALSE(obc().isGrayPatchesAvailable());
        EXPECT_EQ(obc().chosenRow(0), -1);
        EXPECT_EQ(obc().getGlossLevel(), GlossLevel_Matte); // of the paper, as the user said
    }
}

TEST_F(Pages, NoGreysWithoutWhite) {
    begin(WorkflowType_PrinterProfileOBC, TestChartColorSpace_RGB);
    measure();
    QList<YKCT::Patch>& all = chart().getTestChartPatches();
    // Goes backwards, so that removing a patch doesn't shift those still to be looked at. In RGB
    // three times 255 is bare paper.
    for (int i = all.size() - 1; i >= 0; --i)
        if (valuesOf({all[i]}).front() == Inks{255, 255, 255})
            all.removeAt(i);
    createGrays();
    EXPECT_THAT(messages, ElementsAre(EndsWith("White patch is missing.")));
    EXPECT_FALSE(obc().isGrayPatchesAvailable());
}

TEST_F(Pages, ALinearizationLeadsToTheNextWorkflow) {
    window->selectWorkflow(WorkflowType_PrinterProfileLinearization, TestChartColorSpace_CMYK);
    go(WorkflowStep_Linearization);
    control<QLineEdit>("_nameLineEdit")->setText("Press A");
    press("_btnCreate");
    EXPECT_THAT(messages, ElementsAre("Measure the linearization chart first."));
    measure();
    press("_btnCreate");
    EXPECT_EQ(control("_messageLabel")->property("text"), "Linearization created: Press A");
    photograph("linearization");

    // A chart without linear steps makes a results file that has to be refused when it is dropped.
    // The steps are set back to 11 before the next file is saved.
    chart().setNumLinearSteps(0);
    const QString other = WorkspaceUtilities::getLinearizationResultsPath(TestChartColorSpace_CMYK) + "other.rxf";
    MeasurementModel::current().saveMeasurements(other);
    emit navigator().getLinearizationButton()->sgLinearizationResultsDropped(other);
    EXPECT_THAT(messages, ElementsAre(_, HasSubstr("invalid")));

    // Another of that name, which doesn't take the place of the one in the assets
    chart().setNumLinearSteps(11);
    const QString namesake = folder.filePath("Press A.rxf");
    ASSERT_TRUE(MeasurementModel::current().saveMeasurements(namesake));
    {
        // Agrees to the copy and refuses to overwrite. The handler stores the texts itself, so
        // both questions appear in the list expected below.
        const MessageBox::ScopedAnswer copiesWithoutOverwriting([&](QMessageBox& box) {
            messages.push_back(box.text().toStdString());
            return box.text().contains("copy") ? QMessageBox::Yes : QMessageBox::No;
        });
        emit navigator().getLinearizationButton()->sgLinearizationResultsDropped(namesake);
    }
    EXPECT_THAT(messages, ElementsAre(_, _, HasSubstr("copy"), HasSubstr("overwrite"), StartsWith("Only")));

    press("_iterativeProcessButton");
    EXPECT_EQ(WorkflowModel::getWorkflowType(), WorkflowType_PrinterProfilePro);
    // The next workflow takes the linearization by its name, and after the refusal that name still
    // belongs to the one created above.
    EXPECT_EQ(chart().getLinearMeasurementsFileName(), "Press A");
    EXPECT_THAT(messages, SizeIs(5));
}

TEST_F(Pages, TheProofChartHasTheTargetsColoursInThePrintersInks) {
    begin(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    measure();
    // Set before building, so that the profile is made for this light. The printed grey is judged
    // under the same light below.
    services->printerModels.lighting().reset(YK_ILLUMINANT_A);
    const QString profile = buildSmall();
    press("_linkToHoleySwatchButton");
    EXPECT_EQ(control("lblProfileColorSpace")->property("text"), "RGB");
    EXPECT_TRUE(fits());
    const QImage plain = picture("_previewLabel");
    press("_outOfGamutCkb");
    EXPECT_NE(picture("_previewLabel"), plain);
    photograph("proof");
    // Switches the marks off again, since plain is compared with the preview once more after the
    // failed save.
    press("_outOfGamutCkb");
    {
        // With so little room the save has to fail, and the preview must not change as if there
        // were a saved chart to compare with.
        const FullDisk disk(1000);
        clickAndName("_btnSaveAs", folder.filePath("chart"));
    }
    EXPECT_THAT(messages, ElementsAre(StartsWith("Unable to save images")));
    EXPECT_EQ(picture("_previewLabel"), plain);
    clickAndName("_btnSaveAs", folder.filePath("chart"));
    EXPECT_NE(picture("_previewLabel"), plain);
    photograph("proofCompared");

    // The fourth patch of the third row is a flat grey of 47 %.
    const QString tiff = folder.filePath("chart.tif");
    EXPECT_TRUE(RefraxSDKWrapper::extractProfileFromImage(tiff, folder.filePath("embedded.icc")));
    const PrintedPage page(tiff.toStdString());
    // Half of 41 to the right and below the middle of the page. The middle is a corner where
    // patches meet, so this point is the centre of the one beyond it.
    const std::vector<int> gray = page.at(page.width() / 2 + 41 / 2.0, page.height() / 2 + 41 / 2.0);
    // Prints the file's own ink values on the simulated printer and looks at the result under
    // illuminant A. This checks the colour on paper and not just the numbers in the file.
    EXPECT_LT(difference(Press().print(Inks(gray.begin(), gray.end()), 0, YK_ILLUMINANT_A), {74.19, 0, 0}), 1.0);

    const QString sum = FileUtility::sumOf(tiff);
    {
        // Says Yes where a box offers it, as the question about overwriting does, and Ok to the
        // message about the failure.
        const MessageBox::ScopedAnswer overwrite{[&](QMessageBox& box) {
            messages.push_back(box.text().toStdString());
            return box.standardButtons() & QMessageBox::Yes ? QMessageBox::Yes : QMessageBox::Ok;
        }};
        const FullDisk disk(QFileInfo(tiff).size() - 1000); // there is room for the picture, but not for its profile
        clickAndName("_btnSaveAs", folder.filePath("chart"));
    }
    EXPECT_THAT(messages.back(), StartsWith("Unable to save images"));
    EXPECT_EQ(FileUtility::sumOf(tiff), sum) << "the former one stays";

    // One that only leads from inks to colours prints nothing, and doesn't take the place of the one before.
    QFile file(profile);
    ASSERT_TRUE(file.open(QFile::ReadOnly));
    QByteArray bytes = file.readAll();
    // The new name is as long as the old one, so the offsets in the profile's tag table still
    // hold. Only the first 1000 bytes are searched, which leaves the data further on as it was.
    bytes = bytes.left(1000).replace("B2A", "x2A") + bytes.mid(1000);
    emit navigator().getHoleySwatchButton()->sgIccProfileDropped(write("oneway.icc", bytes));
    EXPECT_EQ(messages.back(), "Cannot load profile");
    EXPECT_EQ(control("lblProfileColorSpace")->property("text"), "RGB");
    EXPECT_TRUE(control("_btnPrint")->isEnabled() && control("_btnSaveAs")->isEnabled());
}
