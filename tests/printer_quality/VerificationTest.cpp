/*
 * Checks how a printed control wedge is judged against a reference: how patches are paired, which
 * tolerance lines fail and when there is no verdict at all. A test chooses a wedge, fills the
 * chart through measure() or the simulated instruments, gives a reference with dropReference() or
 * the import button and asks for verdict(), which opens the report page. The chart, the quality
 * records and WorkFlow::getInstance() are the state that the pages share. Imported references go
 * to a folder that outlasts the test, so the tests that import one remove it.
 */
#include "analysis/Pages.h"
#include "printer_measurement/Measuring.h"

#include "analysis/StandardCriteria.h"
#include "engine/CxfWrapper.h"
#include "files/XMLIDEAllianceFile.h"
#include "files/cgats/CGATSOptionsInfo.h"
#include "foundation/FileUtility.h"
#include "foundation/SavedFiles.h"
#include "printer/charts/TabDelimitedFile.h"
#include "printer/quality/ReferenceQASettingsModel.h"
#include "records/ControlWedges.h"
#include "records/IDEAllianceOptionsInfo.h"
#include "records/PrintingConditions.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowView.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDir>
#include <QDomDocument>
#include <QLabel>

namespace {

using testing::AllOf;
using testing::ElementsAre;
using testing::IsEmpty;

constexpr auto MediaWedge = ControlWedgeType_UgraFograV3AED;
constexpr auto M0 = IlluminationMode_M0, M2 = IlluminationMode_M2;

class Verifying : public WithReport<MeasuringTest> {
protected:
    Verifying() {
        window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
        chooseWedge(ControlWedgeType_IDEAlliance2009); // each choice of another brings its instrument
    }

    // The entry is found by the wedge's number, kept as item data, so the order of the list
    // doesn't matter.
    void chooseWedge(ControlWedgeType type) const {
        go(WorkflowStep_PatchSet);
        choose("_controlWedgeComboBox", part<QComboBox>("_controlWedgeComboBox")->findData(int(type)));
    }
    // As an instrument would leave it.
    void measure(const Press& press, const QList<eIlluminationMode>& conditions = {M0}) const {
        // Old readings go first. Then the chart's patches are replaced by their printed copies,
        // and finalizeMeasurement() comes last, when the readings are in place.
        go(WorkflowStep_Measurement);
        chart().clearMeasuredColor();
        chart().getTestChartPatches() = press.print(chart().getTestChartPatches(), conditions);
        model().finalizeMeasurement();
    }
    void dropReference(const QString& path) {
        go(WorkflowStep_PrinterQAReference);
        emit window->findChild<WorkflowView*>()->getPrinterQAReferenceButton()->sgMeasurementDropped(path);
        // The offer of a copy isn't what the tests are after, so its text is taken out and
        // messages can be compared as a whole.
        std::erase_if(messages, [](const std::string& text) { return text.starts_with("Would you like to copy"); });
    }
    QString goodPrint(ControlWedgeType type, const QList<eIlluminationMode>& conditions = {M0}) const {
        Patches patches = ControlWedges::patches(type);
        // The reference is in reverse order, so a comparison by position would go wrong; patches
        // have to be paired by their colours. The markup in the file name shows whether reports
        // escape it.
        std::ranges::reverse(patches);
        return save("Good <i>.mxf", Press().print(patches, conditions));
    }

    std::string verdict() const {
        // Opens the report by way of the reference page, so the label isn't left over from an
        // earlier visit.
        go(WorkflowStep_PrinterQAReference);
        go(WorkflowStep_QAReport);
        return text("_resultsPassFailValLabel");
    }
    std::vector<int> failedLines() const {
        // Relies on the lines from AverageLine1 to DeltaHLine3 being numbered without gaps, since
        // the number is part of a widget's name, such as line3Mark.
        std::vector<int> lines;
        for (int line = AverageLine1; line <= DeltaHLine3; ++line)
            if (part(("line" + std::to_string(line) + "Mark").c_str())->accessibleName() == "Fail")
                lines.push_back(line);
        return lines;
    }
    PrinterQAInfo& quality() const { return services->printerModels.printerQA(); }
};

TEST_F(Verifying, AGoodPrintPassesAndAWeakInkFailsWhereItShould) {
    chooseWedge(MediaWedge);
    look("wedge");
    dropReference(goodPrint(MediaWedge));
    EXPECT_EQ(verdict(), "N/A") << "nothing was measured";
    measure({.magenta = 0.99, .paper = 0.89});
    EXPECT_EQ(verdict(), "PASS");
    EXPECT_EQ(text("_referenceFileLbl"), "Good <i>.mxf");
    EXPECT_EQ(count(AverageLine3), 4);
    EXPECT_THAT(report("good.html"), testing::AllOf(HasSubstr("Passed."), HasSubstr("Good &lt;i&gt;.mxf"),
                                                    HasSubstr("Ugra/Fogra Media Wedge CMYK V3 AED")));

    // Just the magenta is weaker while the paper is that of the reference, so lines about inks
    // must fail and the one about paper must show exactly 0.
    measure({.magenta = 0.75});
    EXPECT_EQ(verdict(), "FAIL");
    look("failed");
    EXPECT_THAT(failedLines(), testing::IsSupersetOf({AverageLine3, MaximumLine1}));
    EXPECT_EQ(value(AverageLine2), 0) << "the paper is the same";
    // The pattern lets no line break come between Paper White and Pass or between Primaries and
    // Fail, so each result belongs to its own row.
    EXPECT_THAT(report("weak.pdf", "PDF"),
                testing::ContainsRegex("Failed\\..*Paper White[^\n]*Pass.*Primaries[^\n]*Fail"));
    EXPECT_THAT(messages, IsEmpty());
}

TEST_F(Verifying, ASavedWedgeIsMeasuredByHandAndHeldAgainstAPrintingCondition) {
    chooseWedge(ControlWedgeType_UgraFograV3ED);
    go(WorkflowStep_TestChart);
    pressAndName("_btnSaveAs", folder.filePath("wedge.eps"));
    look("layout");
    choose("deviceTypeComboBox", 1); // else it is the instrument that answered last
    chart().measurementMode = MeasurementMode_SingleScan;
    go(WorkflowStep_Measurement);
    calibrateHandHeld();
    for (const char* const row : {"row=1", "row=2", "row=3"})
        stroke(row);
    ASSERT_TRUE(isMeasuredTruly({M0})) << message();
    look("measured");

    dropReference(save("FOGRA39L (Fogra).mxf", chart().getTestChartPatches())); // it only has the name
    // Choosing the entry must bring the published values in place of the file dropped before,
    // whose name is the same.
    choose("_referenceMeasurementComboBox",
           part<QComboBox>("_referenceMeasurementComboBox")->findText("FOGRA39L (Fogra).mxf"));
    look("reference");
    EXPECT_NE(verdict(), "N/A");
    EXPECT_EQ(count(AverageLine1), 72);
    EXPECT_THAT(report("fogra.html"),
                testing::AllOf(HasSubstr("V3 ED"),
                               HasSubstr(asShown("<span>55.00</span> <span>-37.00</span> <span>-50.00</span>"))));
    EXPECT_FALSE(isShown("calibrationWarningWidget"));
    EXPECT_THAT(messages, IsEmpty());
}

using EitherGenerationVerifying = Verifying;

// Also when nobody has looked at the page of its layout, with other instruments beside it.
TEST_F(EitherGenerationVerifying, AWedgeIsMeasuredWithTheHandHeldThatIsThere) {
    // Ready means that calibration is offered within the waiting time and that the dual scan
    // button is hidden just for the first generation.
    const auto isReady = [this] {
        go(WorkflowStep_Measurement);
        return waitFor([this] { return control("calibrateButton")->isEnabled(); }) &&
               control("dualScan")->isHidden() == isFirstGeneration();
    };
    window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
    EXPECT_TRUE(isReady()) << "for the wedge that a workflow begins with";
    chooseWedge(ControlWedgeType_IDEAlliance2009);
    EXPECT_TRUE(isReady());
    const MeasurementDevice device = isFirstGeneration() ? MeasurementDevice_Sondor : MeasurementDevice_Sondor2;
    EXPECT_EQ(chart().getMeasurementDevice(), device) << "as reports name it";

    // Picks entry 0, Sondor, by hand on the layout page; the measurement page must then keep it
    // instead of going by what is plugged in.
    const auto takeFormer = [this] {
        go(WorkflowStep_TestChart);
        choose("deviceTypeComboBox", 0);
        go(WorkflowStep_Measurement);
        EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Sondor) << "as the user wants";
    };
    takeFormer();
    // A choice made by hand lasts for its wedge alone: another wedge goes back to the instrument
    // that is there.
    chooseWedge(MediaWedge);
    EXPECT_TRUE(isReady()) << "who wanted that for the other wedge";
    takeFormer();
    operate("Sondor", "unplug");
    EXPECT_TRUE(waitFor([this] { return !control("calibrateButton")->isEnabled(); }));
    go(WorkflowStep_Measurement); // as who misses it may press
    operate("Sondor", "plug");    // as if it were another
    // Coming back counts as a new instrument, so the choice made by hand before the unplugging no
    // longer holds.
    EXPECT_TRUE(waitFor([=] { return chart().getMeasurementDevice() == device; }));
    measureWithoutInstrument();
    // With readings in the chart, the device is a record of what took them, so opening the page
    // must not exchange it for the connected one.
    chart().setMeasurementDevice(MeasurementDevice_Gantrel2);
    go(WorkflowStep_PrinterQAReference);
    go(WorkflowStep_Measurement);
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Gantrel2) << "which has read it";
}

TEST_F(Verifying, ARowMeasuredAgainCountsAtOnce) {
    chooseWedge(MediaWedge);
    go(WorkflowStep_TestChart);
    // Saving also puts the wedge's layout into the workspace, as the .txf that is changed further
    // down.
    pressAndName("_btnSaveAs", folder.filePath("wedge.tif"));
    chart().setMeasurementDevice(MeasurementDevice_Sondor2);
    chart().measurementMode = MeasurementMode_SingleScan;
    go(WorkflowStep_Measurement);
    calibrateHandHeld();
    const auto measureRows = [this] {
        go(WorkflowStep_Measurement);
        for (const char* const row : {"row=1", "row=2", "row=3"})
            stroke(row);
    };
    measureRows();
    // The reference is a copy of the print's own readings, which would agree perfectly and mean
    // nothing, so no verdict is given.
    dropReference(save("first.mxf", chart().getTestChartPatches()));
    EXPECT_EQ(verdict(), "N/A");
    EXPECT_THAT(messages, ElementsAre(HasSubstr("the very ones of the reference")));
    // The same strokes once more give readings of their own, and the same reference now counts.
    measureRows();
    EXPECT_EQ(verdict(), "PASS");

    // The instrument now lies on a print with half the magenta.
    QFile print(WorkspaceUtilities::getWedgeLayoutPath(TestChartColorSpace_CMYK) +
                "Ugra_Fogra Media Wedge CMYK V3 AED.txf");
    ASSERT_TRUE(print.open(QFile::ReadOnly));
    // Halves the solid magenta alone: patches with 100 get 50, tints keep their values.
    const QByteArray weak = print.readAll().replace("<cc:Magenta>100<", "<cc:Magenta>50<");
    // Closed so that it can be opened again for writing, and closed once more below so that the
    // new content is on disk before the next stroke.
    print.close();
    ASSERT_TRUE(print.open(QFile::WriteOnly) && print.write(weak) > 0);
    print.close();
    go(WorkflowStep_Measurement);
    // One row is enough to turn the verdict; the other two keep their good readings.
    stroke("row=1");
    QCoreApplication::processEvents();
    EXPECT_EQ(verdict(), "FAIL");
    EXPECT_GT(value(MaximumLine1), 20);
}

TEST_F(Verifying, TheChartReaderTakesTheWedgeMadeForIt) {
    chooseWedge(ControlWedgeType_IDEAlliance2013Feedra);
    go(WorkflowStep_TestChart);
    pressAndName("_btnSaveAs", folder.filePath("wedge.eps"));
    look("layout-reader");
    go(WorkflowStep_Measurement);
    push("measureButton");
    operate("Feedra", "insert");
    // The page stays locked during the reading, so its release marks the end, and the chart is
    // ejected after that.
    ASSERT_TRUE(waitFor([&] { return !isLocked(); })) << message();
    operate("Feedra", "eject");
    EXPECT_TRUE(isMeasuredTruly(quality().measuredPatches.value(0).mConditionList())) << message();
    // This condition lacks some colours of the wedge made for the chart reader, so dropping it
    // ends in a message.
    dropReference(ReferenceQASettingsModel::pathOfReference("FOGRA39L (Fogra).mxf"));
    EXPECT_THAT(messages, ElementsAre(HasSubstr("does not include all colors")));
}

TEST_F(Verifying, TheScanningTableTakesTheWedgeForLargeFormats) {
    // The button that is pressed for the user when a box asks how to go on; it has to be set
    // before the scan begins.
    buttonsToPress = QStringList{"Read all Patches"};
    chooseWedge(ControlWedgeType_UgraFograV3LFP);
    go(WorkflowStep_TestChart);
    pressAndName("_btnSaveAs", folder.filePath("wedge.tif"));
    chart().setMeasurementDevice(MeasurementDevice_Gantrel2);
    chart().measurementMode = MeasurementMode_SingleScan;
    go(WorkflowStep_Measurement);
    push("measureButton");
    showCorners();
    ASSERT_TRUE(waitFor([&] { return !isLocked(); })) << message();
    EXPECT_TRUE(isMeasuredTruly({M0})) << message();
    EXPECT_EQ(quality().controlWedgeType, ControlWedgeType_UgraFograV3LFP);
}

TEST_F(Verifying, ADroppedWedgeGoesByItsOwnName) {
    chooseWedge(MediaWedge);
    go(WorkflowStep_TestChart);
    pressAndName("_btnSaveAs", folder.filePath("wedge.tif"));
    // The slash of the wedge's title is an underscore in the file name. The copy is called
    // renamed.txf, so its title can come from the content alone.
    const QString layout =
        WorkspaceUtilities::getWedgeLayoutPath(TestChartColorSpace_CMYK) + "Ugra_Fogra Media Wedge CMYK V3 AED.txf";
    ASSERT_TRUE(QFile::copy(layout, folder.filePath("renamed.txf")));
    chooseWedge(ControlWedgeType_IT8_7_4Feedra);
    emit window->findChild<WorkflowView*>()->getTestChartButton()->sgTestChartDropped(folder.filePath("renamed.txf"));
    EXPECT_EQ(text("_patchWedgeTitleLabel"), "Ugra/Fogra Media Wedge CMYK V3 AED");
    EXPECT_EQ(chart().getTitleString(), "Ugra/Fogra Media Wedge CMYK V3 AED");

    go(WorkflowStep_Measurement);
    // Readings of a third wedge switch the page over as well, though the file is just called
    // job.mxf.
    view()->onMeasurementDropped(
        save("job.mxf", Press{.paper = 0.89}.print(ControlWedges::patches(ControlWedgeType_IDEAlliance2009))));
    dropReference(goodPrint(ControlWedgeType_IDEAlliance2009));
    EXPECT_EQ(verdict(), "PASS");
    EXPECT_EQ(text("_pageTitleLbl"), "IDEAlliance ISO 12647-7 2009 Color Control Wedge");
}

TEST_F(Verifying, AWedgeInATextFileIsJudged) {
    chooseWedge(MediaWedge);
    measure({.magenta = 0.75});
    // The condition is added to the name, so weak.txt becomes weak_M0.txt, the file dropped below.
    ASSERT_TRUE(model().saveCGATSMeasurements(folder.filePath("weak.txt"), {}, model().testChartInfo()));
    // A good print has to pass first; after that, it is the readings from the text file that turn
    // the verdict.
    measure({.paper = 0.89});
    dropReference(goodPrint(MediaWedge));
    ASSERT_EQ(verdict(), "PASS");
    go(WorkflowStep_Measurement);
    view()->onMeasurementDropped(folder.filePath("weak_M0.txt"));
    EXPECT_EQ(verdict(), "FAIL");
    EXPECT_THAT(messages, IsEmpty());
}

// Before, there was a wedge for the chart reader.
TEST_F(Verifying, AWedgeInATextFileCanBeMeasuredAgain) {
    const Patches print = Press().print(ControlWedges::patches(MediaWedge), {M0});
    chooseWedge(MediaWedge);
    measure({});
    const QString named = folder.filePath("named_M0.txt"), numbers = folder.filePath("numbers.txt");
    ASSERT_TRUE(model().saveCGATSMeasurements(named, {}, chart()));
    ASSERT_TRUE(TabDelimitedFile::write(
        numbers, print, {.inkColorSpace = TestChartColorSpace_CMYK, .inkValues = true, .lab = true, .light = M0}));
    QTimer light; // which isn't named there
    // The question opens a modal dialog inside onMeasurementDropped(), which doesn't return until
    // it is answered. The timer goes on firing in the dialog's event loop and accepts it.
    light.callOnTimeout([] {
        if (auto* const dialog = qobject_cast<QDialog*>(QApplication::activeModalWidget()))
            dialog->accept();
    });
    light.start(5);
    for (const QString& text : {named, numbers}) {
        SCOPED_TRACE(text.toStdString());
        // Both rounds begin with the reader's wedge, so the switch away from it is tried for each
        // file and not inherited from the first.
        chooseWedge(ControlWedgeType_IDEAlliance2013Feedra);
        ASSERT_TRUE(model().isChartReader());
        go(WorkflowStep_Measurement);
        view()->onMeasurementDropped(text);
        EXPECT_EQ(quality().controlWedgeType, MediaWedge);
        EXPECT_FALSE(model().isChartReader());
        EXPECT_EQ(chart().getNumberColumns(), ControlWedges::grid(MediaWedge).columns);
        const MeasurementModel::Page page = model().patchesOfPage(1);
        ASSERT_EQ(page.size(), print.size());
        // Places count from 0, so row 2 and column 23 end a grid of 3 by 24, which holds the
        // wedge's 72 patches.
        EXPECT_EQ(page.rbegin()->first, MeasurementModel::Place(2, 23));
    }
}

TEST_F(Verifying, EachSideIsReadUnderItsOwnCondition) {
    chooseWedge(MediaWedge);
    measure({.paper = 0.899}, {M2});
    WorkFlow::getInstance()->_resolveDialogBlocked = true;
    dropReference(goodPrint(MediaWedge, {M0, M2}));
    // Entry 0 takes M0 from the reference, which has both conditions, while the print has M2
    // alone. The pair is mixed, so the warning is shown and the paper line rises above 1.
    choose("_dualConditionCbx", 0);
    EXPECT_TRUE(isShown("illumWarningWidget"));
    verdict();
    EXPECT_GT(value(AverageLine2), 1) << "the paper glows only in the reference";
    EXPECT_THAT(report("mixed.html"), HasSubstr("The reference was measured under M0, the print under M2."));

    go(WorkflowStep_PrinterQAReference);
    // Entry 1 compares M2 with M2, so the warning goes and hardly any difference is left.
    choose("_dualConditionCbx", 1);
    EXPECT_FALSE(isShown("illumWarningWidget"));
    EXPECT_EQ(verdict(), "PASS");
    EXPECT_LT(value(MaximumLine1), 0.1);

    // Back to the mixed pair, so that there is a warning to remove when readings of another wedge
    // take the reference away.
    go(WorkflowStep_PrinterQAReference);
    choose("_dualConditionCbx", 0);
    go(WorkflowStep_Measurement);
    EXPECT_TRUE(control("illumWarningWidget")->isVisible());
    view()->onMeasurementDropped(
        save("other wedge.mxf", Press().print(ControlWedges::patches(ControlWedgeType_IDEAlliance2009), {M2})));
    EXPECT_FALSE(control("illumWarningWidget")->isVisible()) << "the reference is gone";
    EXPECT_EQ(control<QLabel>("_measurementTitleLabel")->text(), "other wedge");
}

TEST_F(Verifying, NoVerdictOutlivesWhatItWasMadeOf) {
    // Pairs of a description and a change; after each of them a verdict of PASS must give way to
    // N/A.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"the page's readings cleared",
         [] {
             chart().clearMeasuredColor();
             // The patches were changed directly in the chart, so the pages have to be told.
             emit model().sgUpdateView();
         }},
        {"another wedge", [&] { chooseWedge(ControlWedgeType_UgraFograV3LFP); }},
        {"readings given up for another mode",
         [&] {
             // The Yes goes to the question that pushing dualScan brings up; the list is emptied
             // afterwards so that it answers nothing else.
             buttonsToPress = QStringList{"Yes"};
             chart().setMeasurementDevice(MeasurementDevice_Sondor2);
             chart().measurementMode = MeasurementMode_SingleScan;
             go(WorkflowStep_Measurement);
             push("dualScan");
             buttonsToPress.clear();
             EXPECT_EQ(measuredCount(), 0);
         }},
        {"a new workflow", [&] { window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK); }},
        {"patches in another order", [&] { quality().measuredPatches.swapItemsAt(0, 1); }},
        {"the print's own readings as its reference",
         [&] { dropReference(save("own.mxf", chart().getTestChartPatches())); }},
        {"a workflow file that lacks a patch",
         [&] {
             // The shortened wedge travels through a workflow file: loading keeps its 71 readings,
             // yet they must not be judged.
             quality().measuredPatches.removeLast();
             emit window->sgSaveWorkFlow(folder.filePath("short.pwxf"));
             emit window->sgLoadWorkFlow(folder.filePath("short.pwxf"));
             EXPECT_EQ(quality().measuredPatches.size(), 71);
         }},
        {"a patch without a reading", [&] { quality().measuredPatches[9].clearMeasurements(); }},
        // The print has it, and must not stand in for the reference.
        {"a condition that the reference lacks",
         [] { WorkFlow::getInstance()->recordMeasurementCondition(MConditionChoice_B, M2); }},
    };
    for (const auto& [what, change] : changes) {
        SCOPED_TRACE(what);
        // Each change starts from a newly selected workflow with a good print, so none depends on
        // what the one before left behind.
        window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
        WorkFlow::getInstance()->_resolveDialogBlocked = true;
        chooseWedge(MediaWedge);
        measure({.magenta = 0.99}, {M0, M2});
        dropReference(goodPrint(MediaWedge));
        // Without a PASS at this point the N/A below would prove nothing.
        ASSERT_EQ(verdict(), "PASS");
        change();
        EXPECT_EQ(verdict(), "N/A");
        // Switches between entries 0 and 1, as 1 - 0 is 1 and 1 - 1 is 0. Another formula must not
        // bring the verdict back.
        choose("_cbxQADeltaE", 1 - part<QComboBox>("_cbxQADeltaE")->currentIndex());
        EXPECT_EQ(text("_resultsPassFailValLabel"), "N/A");
    }
}

TEST_F(Verifying, AReferenceOfAnotherStandardIsTakenBeforeAndAfterTheMeasurement) {
    const QString reference =
        saveMeasurements(folder.filePath("Standard.mxf"), Press().print(ControlWedges::patches(MediaWedge), {M0}),
                         CalibrationStandard_NIST);
    // The foreign standard brings one message and no refusal, whether the reference meets a
    // finished measurement or the measurement comes later.
    for (const bool isMeasuredFirst : {false, true}) {
        SCOPED_TRACE(isMeasuredFirst);
        window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
        chooseWedge(MediaWedge);
        if (isMeasuredFirst)
            measure({.magenta = 0.99});
        messages.clear();
        dropReference(reference);
        if (!isMeasuredFirst) {
            model().uponMeasurementTaken();
            measure({.magenta = 0.99});
        }
        EXPECT_THAT(messages, ElementsAre(HasSubstr("cannot be converted"))); // and the pages go on saying so
        EXPECT_EQ(quality().referenceFileName, "Standard.mxf");
        EXPECT_EQ(verdict(), "PASS");
    }
}

TEST_F(Verifying, AFileThatCannotServeLeavesWedgeAndReference) {
    chooseWedge(MediaWedge);
    measure({.magenta = 0.99});
    go(WorkflowStep_PrinterQAReference);
    pressAndName("_importButton", goodPrint(MediaWedge));
    const std::string good = "Good <i>.mxf";
    // Import copies the file into the reference folder, and this copy is what a failed attempt
    // could damage.
    const QString kept = ReferenceQASettingsModel::referenceFolder() + QString::fromStdString(good);
    const QString damaged = write("damaged.mxf", "<CxF");
    const QTemporaryDir elsewhere;
    // A broken file with the name of the good reference, from another folder: copied before it is
    // read, it would overwrite the good one.
    const QString namesake = elsewhere.filePath(QString::fromStdString(good));
    ASSERT_TRUE(QFile::copy(damaged, namesake));
    const std::pair<const char*, std::function<void()>> attempts[] = {
        {"does not include all", [&] { dropReference(save("other.mxf", Press().print(chartOf(100)))); }},
        {"Error reading CxF", [&] { dropReference(damaged); }},
        {"Unable to open", [&] { dropReference("gone.mxf"); }},
        {"supported control wedge",
         [&] {
             go(WorkflowStep_Measurement);
             view()->onMeasurementDropped(save("chart.mxf", Press().print(chartOf(72))));
         }},
        {"No valid control wedge",
         [&] {
             // A chart of 72 patches has the size of the wedge but not its colours, so the count
             // alone must not make it one.
             TestChartInfo layout;
             layout.colorSpace = TestChartColorSpace_CMYK;
             layout.setCorePatches(chartOf(72));
             const QString path =
                 write("chart.txf", CxfWrapper::serializeTestChartInfoToCxf(layout, CxFileType_TestChart).toUtf8());
             emit window->findChild<WorkflowView*>()->getTestChartButton()->sgTestChartDropped(path);
         }},
        {"Error reading CxF", [&] { pressAndName("_importButton", namesake); }},
    };
    for (const auto& [message, attempt] : attempts) {
        SCOPED_TRACE(message);
        messages.clear();
        // Imports are started from this page, so it is opened before the attempt, and again
        // afterwards because some attempts end on other pages.
        go(WorkflowStep_PrinterQAReference);
        attempt();
        EXPECT_THAT(messages, ElementsAre(testing::ContainsRegex(message)));
        go(WorkflowStep_PrinterQAReference);
        EXPECT_EQ(part<QComboBox>("_referenceMeasurementComboBox")->currentText().toStdString(), good);
        // The damaged file has just 4 bytes, so a size above 1000 shows that the good copy is
        // still there.
        EXPECT_GT(QFileInfo(kept).size(), 1000);
        EXPECT_EQ(verdict(), "PASS");
    }
    QFile::remove(kept);
}

TEST_F(Verifying, ImportingAReferenceOverItselfKeepsIt) {
    chooseWedge(MediaWedge);
    go(WorkflowStep_PrinterQAReference);
    EXPECT_EQ(text("_importButton"), "Import Reference");
    EXPECT_FALSE(isShown("_settingsLabel")) << "it is no page's data";
    pressAndName("_importButton", goodPrint(MediaWedge));
    const QString kept = ReferenceQASettingsModel::referenceFolder() + "Good <i>.mxf";
    // Source and target are the same file here; copying by deleting the target first would lose
    // it.
    pressAndName("_importButton", kept);
    EXPECT_EQ(text("lblPrinterInformation"), "Press 2");
    EXPECT_THAT(messages, IsEmpty());

    // The next import has the same name but holds two conditions, so the size would give away that
    // it replaced the kept file.
    const qint64 size = QFileInfo(kept).size();
    pressAndName("_importButton", goodPrint(MediaWedge, {M0, M2})); // and doesn't overwrite
    EXPECT_THAT(messages, ElementsAre(HasSubstr("already exists"), HasSubstr("Unable to copy")));
    EXPECT_EQ(QFileInfo(kept).size(), size);
    QFile::remove(kept);
}

TEST_F(Verifying, AMeasuredReferenceChartIsAReference) {
    chooseWedge(MediaWedge);
    const QString measured = folder.filePath("My proof.rmxf");
    // The kept copy gets the ending of the other references: My proof.rmxf is listed as My
    // proof.mxf, and this is the name to remove at the end.
    ASSERT_TRUE(QFile::copy(goodPrint(MediaWedge), measured));
    go(WorkflowStep_PrinterQAReference);
    pressAndName("_importButton", measured);
    EXPECT_EQ(text("lblPrinterInformation"), "Press 2");
    EXPECT_EQ(part<QComboBox>("_referenceMeasurementComboBox")->currentText(), "My proof.mxf");
    EXPECT_THAT(messages, IsEmpty());
    QFile::remove(ReferenceQASettingsModel::referenceFolder() + "My proof.mxf");
}

TEST_F(Verifying, AWorkflowFileBringsTheVerdictBack) {
    chooseWedge(MediaWedge);
    // Saved before anything was measured; loaded last, it has to clear what the other files
    // brought.
    emit window->sgSaveWorkFlow(folder.filePath("early.pwxf"));
    measure({.magenta = 0.75}, {M0, M2});
    dropReference(goodPrint(MediaWedge, {M0, M2}));
    verdict();
    const double average = value(AverageLine1);
    emit window->sgSaveWorkFlow(folder.filePath("job.pwxf"));
    // With its own file gone, the reference has to come from the workflow file.
    QFile::remove(folder.filePath("Good <i>.mxf"));

    // A workflow of another kind and colour space lies in between, so the verdict can't simply
    // remain from before.
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    emit window->sgLoadWorkFlow(folder.filePath("job.pwxf"));
    EXPECT_EQ(verdict(), "FAIL");
    // Exactly equal: readings and reference must come through the file without loss.
    EXPECT_EQ(value(AverageLine1), average);
    EXPECT_EQ(text("_referenceFileLbl"), "Good <i>.mxf");
    EXPECT_FALSE(isShown("calibrationWarningWidget"));

    // Two of its three rows are measured.
    for (int patch = 48; patch < 72; ++patch)
        chart().getTestChartPatches()[patch].clearMeasurements();
    // The loop cleared patches 48 to 71, the third row of 24, directly in the chart, so the pages
    // have to be told. 48 readings remain.
    emit model().sgUpdateView();
    emit window->sgSaveWorkFlow(folder.filePath("unfinished.pwxf"));
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    emit window->sgLoadWorkFlow(folder.filePath("unfinished.pwxf"));
    EXPECT_EQ(measuredCount(), 48);
    EXPECT_EQ(verdict(), "N/A");
    // The reference came with the unfinished job, so measuring the wedge again is enough for a
    // verdict.
    measure({.magenta = 0.75}, {M0, M2});
    EXPECT_EQ(verdict(), "FAIL");

    emit window->sgLoadWorkFlow(folder.filePath("early.pwxf"));
    EXPECT_EQ(verdict(), "N/A");
    EXPECT_EQ(patches(), valuesOf(ControlWedges::patches(MediaWedge)));
    EXPECT_THAT(messages, IsEmpty());
}

// Users measure their standard anew and save it under its name.
TEST_F(Verifying, TheReportJudgesByTheReferenceAsItIsByNow) {
    chooseWedge(MediaWedge);
    // Overwrites the same file each time. A magenta of 1 makes a standard close to the print's
    // 0.99, and 0.7 one that is too far from it.
    const auto saveStandard = [this](double magenta) {
        return save("House standard.mxf",
                    Press{.magenta = magenta}.print(ControlWedges::patches(MediaWedge), {M0, M2}));
    };
    // Unlike verdict(), goes straight to the report, so it can't rely on the reference page to
    // read the file again.
    const auto judged = [this] {
        go(WorkflowStep_QAReport);
        return text("_resultsPassFailValLabel");
    };
    measure({.magenta = 0.99}, {M2});
    WorkFlow::getInstance()->_resolveDialogBlocked = true;
    dropReference(saveStandard(1));
    choose("_dualConditionCbx", 1);
    EXPECT_EQ(judged(), "PASS");
    go(WorkflowStep_Measurement);
    saveStandard(0.7);
    EXPECT_EQ(judged(), "FAIL");
    EXPECT_EQ(quality().referencePatches.size(), 72);
    EXPECT_EQ(WorkFlow::getInstance()->measurementCondition(MConditionChoice_B), M2) << "as the user chose";

    saveStandard(1);
    // The signal announces a saved file, so the open page follows without being opened again.
    emit SavedFiles::instance()->changed();
    EXPECT_EQ(text("_resultsPassFailValLabel"), "PASS") << "while the page is open";
    saveStandard(0.7); // by another program
    // No signal was sent this time, so making a report has to look at the file by itself.
    EXPECT_THAT(report("changed.html"), HasSubstr("Failed."));
    // Fires in the event loop of the dialog that asks for the report's name, so the standard
    // changes after the report was asked for but before it is written.
    QTimer::singleShot(0, window.get(), [&] { saveStandard(1); });
    EXPECT_THAT(report("named.html"), HasSubstr("Passed.")) << "while the user was naming it";
    saveStandard(0.7);
    emit SavedFiles::instance()->changed();
    ASSERT_TRUE(QFile::rename(folder.filePath("House standard.mxf"), folder.filePath("Former standard.mxf")));
    EXPECT_THAT(report("renamed.html"), AllOf(HasSubstr("Failed."), HasSubstr("Former standard.mxf")));
    EXPECT_EQ(text("_referenceFileLbl"), "Former standard.mxf");

    dropReference(saveStandard(0.7));
    emit window->sgSaveWorkFlow(folder.filePath("job.pwxf"));
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
    QFile::remove(folder.filePath("Former standard.mxf"));
    // The job was saved with a standard of 0.7. When it is loaded, the file under that name has 1,
    // and this is what counts.
    saveStandard(1);
    emit window->sgLoadWorkFlow(folder.filePath("job.pwxf"));
    EXPECT_EQ(judged(), "PASS") << "opened again";
    EXPECT_THAT(messages, IsEmpty());

    // The name now belongs to a chart of 100 patches that lacks colours of the wedge, so there is
    // nothing left to judge by.
    save("House standard.mxf", Press().print(chartOf(100)));
    go(WorkflowStep_Measurement);
    EXPECT_EQ(judged(), "N/A") << "nothing is judged by what the file no longer holds";
    EXPECT_THAT(messages, ElementsAre(AllOf(HasSubstr("House standard.mxf has changed"), HasSubstr("all colors"))));
    EXPECT_EQ(judged(), "N/A");
    EXPECT_EQ(messages.size(), 1) << "said once";
}

TEST_F(Verifying, NoFileOfTheUsersStandsInForAPublishedCondition) {
    const QString name = "FOGRA39L (Fogra).mxf", ownName = "FOGRA39L (Fogra) (2).mxf";
    const QDir references(ReferenceQASettingsModel::referenceFolder());
    QFile::remove(references.filePath(name)); // as before it was first chosen
    // The user's own print takes the name of a published condition, in the very folder where
    // references are kept.
    ASSERT_TRUE(QFile::rename(save("own.mxf", Press{.magenta = 0.7}.print(ControlWedges::patches(MediaWedge), {M0})),
                              references.filePath(name)));
    const QString own = FileUtility::sumOf(references.filePath(name));
    chooseWedge(MediaWedge);
    // Close to the user's 0.7 and far from the published values, so the verdict tells which of the
    // two was used.
    measure({.magenta = 0.71});
    dropReference(references.filePath(name));
    EXPECT_EQ(verdict(), "PASS");
    emit window->sgSaveWorkFlow(folder.filePath("by my own.pwxf"));

    // The first choice moves the user's file aside to the name with (2); the second finds the
    // published one in place, so there is one message in all.
    for (int time = 0; time < 2; ++time) {
        go(WorkflowStep_PrinterQAReference);
        choose("_referenceMeasurementComboBox", part<QComboBox>("_referenceMeasurementComboBox")->findText(name));
        EXPECT_EQ(quality().referencePatches.size(), PrintingConditions::patches("FOGRA39L (Fogra)").size());
        EXPECT_EQ(verdict(), "FAIL");
    }
    EXPECT_THAT(messages, ElementsAre(HasSubstr(ownName.toStdString())));
    EXPECT_EQ(FileUtility::sumOf(references.filePath(ownName)), own);

    // The job was saved while the user's file still had the published name, so the file has to be
    // recognised by more than its name.
    emit window->sgLoadWorkFlow(folder.filePath("by my own.pwxf"));
    EXPECT_EQ(verdict(), "PASS") << "by the one that it was judged by";
    EXPECT_EQ(text("_referenceFileLbl"), ownName.toStdString());
    QFile::remove(references.filePath(ownName));
}

TEST_F(Verifying, TheQualityReportHoldsEveryPair) {
    measure({.magenta = 0.75}, {M0, M2});
    dropReference(goodPrint(ControlWedgeType_IDEAlliance2009));
    verdict();
    const QString path = folder.filePath("report.xml");
    // The first condition is the reference's, the second the print's. The reference has M0 alone,
    // so asking it for M2 fails, while both conditions of the print work with M0.
    EXPECT_FALSE(XMLIDEAllianceFile(quality(), M2, M0).saveFile(path, chart(), {}));
    IDEAllianceOptionsInfo job;
    // Characters that XML would take for markup; the attribute must give them back unchanged.
    job.client = "A & <B>";
    QDomDocument document;
    for (const auto& [condition, hasFilter] : {std::pair{M2, "true"}, {M0, "false"}}) {
        ASSERT_TRUE(XMLIDEAllianceFile(quality(), M0, condition).saveFile(path, chart(), job));
        QFile file(path);
        ASSERT_TRUE(document.setContent(&file));
        const QDomElement light = document.elementsByTagName("MeasurementCondition").at(0).toElement();
        EXPECT_EQ(light.attribute("UVFilter"), hasFilter);
    }
    // The document is that of the last round, so what follows checks the report for M0.
    EXPECT_EQ(document.elementsByTagName("PrintedFor").at(0).toElement().attribute("CompanyName"), job.client);
    const QDomNodeList samples = document.elementsByTagName("Sample");
    ASSERT_EQ(samples.size(), 54);
    double sum = 0;
    QStringList kinds;
    for (int i = 0; i < samples.size(); ++i) {
        const QDomElement sample = samples.at(i).toElement();
        sum += sample.attribute("DeltaE").toDouble();
        kinds += sample.attribute("Name") + '/' + sample.attribute("Type") + '/' + sample.attribute("Tint");
        QVector<double> spectrum;
        for (const QString& value : sample.attribute("Spectrum").split(' '))
            spectrum += value.toDouble();
        YKCT::LabColorValue lab;
        // Works out L*a*b* anew from the spectrum in the same sample, under D50; b has to agree
        // with the written one within 0.02.
        ASSERT_TRUE(YKCT::SpectralColorValue(spectrum, CalibrationStandard_YKGA).convertTo(lab, YK_ILLUMINANT_D50, 0));
        EXPECT_NEAR(lab.b(), sample.attribute("b").toDouble(), 0.02) << "anybody can calculate it";
    }
    // The average of the 54 written differences must match the page's, with room for rounding.
    EXPECT_NEAR(sum / 54, value(AverageLine1), 0.006);
    EXPECT_THAT(kinds,
                testing::IsSupersetOf({"C3.1 M2.2 Y2.2 K0/G7_GRAY/0", "Cyan/Solid/100", "C100 M0 Y0 K60/Overprint/0"}));
}

// --- Wedges whose colours we don't have

// Made-up tables stand in for them.
class WithOwnTables : public Verifying {
protected:
    // Qt looks up paths with the prefix "wedges:" in this folder too, so tables written by a test
    // are found there. The folder is deleted with the fixture, and the search path then leads
    // nowhere.
    WithOwnTables() { QDir::addSearchPath("wedges", folder.path()); }

    void makeUp(const char* table, int count) const {
        // Counts through a grid so that no two rows have the same inks: cyan changes fastest in
        // steps of 10, magenta moves on after 11 rows and yellow by 5 after 121. For i = 135, 135
        // % 11 is 3, giving 30; 135 / 11 is 12 and 12 % 11 is 1, giving 10; 135 / 121 is 1, giving
        // 5. The row reads 136,30,10,5,0.
        QByteArray text = "sample,C,M,Y,K\n";
        for (int i = 0; i < count; ++i)
            text += QString("%1,%2,%3,%4,0\n")
                        .arg(i + 1)
                        .arg(i % 11 * 10)
                        .arg(i / 11 % 11 * 10)
                        .arg(i / 121 * 5)
                        .toLatin1();
        write(QString(table) + ".csv", text);
    }
};

TEST_F(Verifying, AnAbsentWedgeSaysSo) {
    // The fixture began with IDEAlliance2009. A wedge without a table is refused, and both the
    // records and the list stay with that one.
    chooseWedge(ControlWedgeType_JapanColorStripSondor);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("not included")));
    EXPECT_EQ(quality().controlWedgeType, ControlWedgeType_IDEAlliance2009);
    EXPECT_EQ(part<QComboBox>("_controlWedgeComboBox")->currentIndex(), 0);
}

// Whoever prints the first one can judge it, whatever he prints for.
TEST_F(Verifying, BeginsWithAWedgeThatEverySuppliedReferenceJudges) {
    // Selecting the workflow again undoes the constructor's choice and brings the wedge that a
    // workflow begins with.
    window->selectWorkflow(WorkflowType_PrinterQA, TestChartColorSpace_CMYK);
    EXPECT_THAT(text("_referencesLabel"), AllOf(HasSubstr("FOGRA39L"), HasSubstr("SWOP 2006 Coated 5")));
    go(WorkflowStep_PrinterQAReference);
    auto* const references = part<QComboBox>("_referenceMeasurementComboBox");
    // One entry comes before the supplied conditions, so the loop over them starts at 1.
    EXPECT_EQ(references->count(), 1 + PrintingConditions::names().size());
    for (int index = 1; index < references->count(); ++index) {
        choose("_referenceMeasurementComboBox", index);
        EXPECT_EQ(references->currentIndex(), index);
    }
    EXPECT_THAT(messages, IsEmpty());
    chooseWedge(ControlWedgeType_IDEAlliance2009);
    EXPECT_THAT(text("_referencesLabel"), HasSubstr("No supplied one has all colors of this wedge."));
    go(WorkflowStep_PrinterQAReference);
    // The condition that was accepted a moment ago lacks colours of this wedge, so the outcome
    // depends on the wedge and not on the reference alone.
    choose("_referenceMeasurementComboBox", 1);
    EXPECT_THAT(messages, ElementsAre(HasSubstr("does not include all colors")));
}

TEST_F(WithOwnTables, EachIsLaidOutSavedRecognisedAndJudged) {
    // The tables have to exist before their wedges are chosen, since a wedge without one is
    // refused.
    makeUp("japan_color_strip_cmyk", 54);
    makeUp("p2p25xa_cmyk", 300);
    makeUp("tc2011_cmyk", 1650);
    makeUp("japan_color_proof_gantrel_cmyk", 1674);
    makeUp("japan_color_proof_feedra_cmyk", 1680);
    const std::pair<int, const char*> files[] = {{3, "3.tif"},   {5, "5.tif"},     {11, "11.tif"},
                                                 {12, "12.tif"}, {13, "13 2.tif"}, {14, "14 2.tif"}};
    for (const auto& [number, file] : files) {
        SCOPED_TRACE(number);
        const auto type = ControlWedgeType(number);
        chooseWedge(type);
        go(WorkflowStep_TestChart);
        pressAndName("_btnSaveAs", folder.filePath(QString::number(number)));
        EXPECT_TRUE(QFile::exists(folder.filePath(file)));
        EXPECT_EQ(chart().getNumberRows(), ControlWedges::grid(type).rows);
        EXPECT_EQ(chart().getNumberColumns(), ControlWedges::grid(type).columns);
        WorkFlow::getInstance()->_resolveDialogBlocked = true;
        measure({.magenta = 0.99});
        const Patches printed = ControlWedges::patches(type);
        // After the measurement the patches must still lie where the wedge's layout puts them, by
        // page, row and column.
        for (int i = 0; i < printed.size(); ++i) {
            const YKCT::PatchLocation &a = printed[i].location(), &b = chart().getTestChartPatches().at(i).location();
            ASSERT_EQ(std::tie(a.page, a.row, a.column), std::tie(b.page, b.row, b.column)) << i;
        }
        dropReference(goodPrint(type));
        EXPECT_EQ(verdict(), "PASS");
        EXPECT_EQ(quality().controlWedgeType, type);
    }
    EXPECT_EQ(count(SigmaLine1), 1639) << "without the blanks";
}

} // namespace
