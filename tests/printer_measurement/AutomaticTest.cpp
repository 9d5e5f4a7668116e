/*
 * Measures charts of several pages with a simulated table and a simulated sheet reader, and checks
 * which readings remain after wrong sheets, questions, failures and changes of instrument. A run
 * starts with begin(), which sets up the chart; then the Measure button locks the window until the
 * sheet is done or given up. buttonsToPress holds the answers to expected questions, messages
 * collects what was asked, and whileAsked runs while a question is open. Results are judged by the
 * shared record: its number of readings, their lights and their spectra.
 */
#include "Measuring.h"

#include "colour/MeasuredColorValue.h"
#include "patches/PatchGridScene.h"
#include "printer/charts/TestChartModel.h"
#include "records/OBCInfo.h"
#include "workflow/UnsavedWorkKeeper.h"

namespace {

using enum eIlluminationMode;
using testing::Contains;

// What a dual scan leaves in each patch, on the table and on the reader. A single scan leaves M0
// on the table but M2 on the reader.
const QList<eIlluminationMode> allLights{IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2};

class Table : public MeasuringTest {
protected:
    // Once the corners are found the program asks how to go on. This answer lets the table read
    // the page.
    Table() { buttonsToPress = QStringList{"Read all Patches"}; }

    static MeasurementDevice device() {
        return isFirstGeneration() ? MeasurementDevice_Gantrel : MeasurementDevice_Gantrel2;
    }

    void measurePage() {
        push("measureButton");
        EXPECT_TRUE(isLocked());
        EXPECT_TRUE(isKeptAwake());
        // The corners can be shown only after the run has begun. The window then stays locked
        // until the page is finished or has failed.
        showCorners();
        ASSERT_TRUE(waitFor([&] { return !isLocked(); })) << message();
    }
    void measurePages(int first = 1) {
        for (int page = first; page <= chart().getPrintablePageCount(); ++page) {
            // Nobody turns the page here: finishing one must bring up the next by itself. A caller
            // that has measured some pages already passes the first open one.
            ASSERT_EQ(view()->currentPageNumber(), page) << message() << testing::PrintToString(messages);
            measurePage();
        }
        EXPECT_THAT(message(), HasSubstr("completed successfully")) << testing::PrintToString(messages);
    }
};
using EitherGenerationTable = Table;

// EitherGenerationTable is the same fixture under a second suite name, for tests that also allow
// for the first generation of the table. That one has no dual modes, so they are passed over.
TEST_F(EitherGenerationTable, MeasuresSeveralPagesInEachMode) {
    const std::pair<const char*, bool> modes[] = {
        {"singleScan", false}, {"spotMode", false}, {"dualScan", true}, {"dualSpotMode", true}};
    for (const auto& [button, isDual] : modes) {
        if (isDual && isFirstGeneration())
            continue;
        SCOPED_TRACE(button);
        // The chart begins in single scan in each turn, and the mode comes from the button, as for
        // a user who changes it after printing. 301 patches need more than one page.
        begin(device(), MeasurementMode_SingleScan, 301, TestChartColorSpace_CMYK);
        ASSERT_GT(chart().getPrintablePageCount(), 1);
        push(button);
        measurePages();
        EXPECT_TRUE(isMeasuredTruly(isDual ? allLights : QList{IlluminationMode_M0}));
        EXPECT_EQ(chart().selectedMeasurementCondition, IlluminationMode_M0);
        EXPECT_THAT(messages, testing::Each("The corner patches have been located."));
    }
    look("table-done");
}

TEST_F(EitherGenerationTable, SaysCompletedOnlyAsLongAsThereAreReadings) {
    begin(device(), MeasurementMode_SingleScan);
    measurePages();
    ASSERT_TRUE(model().saveMeasurements(folder.filePath("complete.mxf")));
    buttonsToPress += "Yes";
    // With the readings gone, the message must fall back to page 1.
    dropPatchSet();
    EXPECT_EQ(measuredCount(), 0);
    EXPECT_TRUE(says("place page 1")) << testing::PrintToString(messages);
    // The saved readings complete the chart again without the table.
    view()->onMeasurementDropped(folder.filePath("complete.mxf"));
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    if (isFirstGeneration())
        return;
    begin(device(), MeasurementMode_SingleScan);
    measurePages();
    // Dual scan needs lights that a single scan didn't give, so after the Yes the finished chart
    // is empty and starts over.
    push("dualScan");
    EXPECT_EQ(measuredCount(), 0);
    EXPECT_TRUE(says("place page 1")) << testing::PrintToString(messages);
}

// Whatever is chosen, connected or looked at after printing: the sheets stay as they are.
TEST_F(Table, APrintedChartKeepsItsLayoutAndGoesOnWhereItWas) {
    // What is fixed once the sheets are on paper. Another value here would send the table to the
    // wrong places.
    const auto layout = [] {
        return std::tuple(chart().getMeasurementDevice(), chart().getPrintablePageCount(), chart().getNumberRows(),
                          chart().getNumberColumns(), chart().getPatchSizeWidthValue());
    };
    begin(device(), MeasurementMode_DualScan, 301, TestChartColorSpace_CMYK);
    const auto printed = layout();
    // The chart was laid out for a dual scan. Going over to a single scan must not lay it out
    // anew.
    push("singleScan");
    measurePage();
    for (const bool isReopened : {false, true}) {
        SCOPED_TRACE(isReopened);
        if (isReopened) {
            emit window->sgSaveWorkFlow(folder.filePath("half.pwxf"));
            // A smaller chart for another instrument comes in between, so the layout and the page
            // can only come back from the saved workflow.
            begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 70);
            emit window->sgLoadWorkFlow(folder.filePath("half.pwxf"));
        }
        window->onWorkflowButtonPressed(WorkflowStep_TestChart);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        EXPECT_EQ(layout(), printed);
        EXPECT_EQ(view()->currentPageNumber(), 2);
    }
    begin(device(), MeasurementMode_DualScan, 301, TestChartColorSpace_CMYK); // the same sheets
    EXPECT_EQ(layout(), printed);
    emit window->sgLoadWorkFlow(folder.filePath("half.pwxf"));
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    // Page 1 was measured before the workflow was saved, so the run goes on with page 2 and the
    // whole chart must be true at the end.
    measurePages(2);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(Table, MissedCornersErrorsAndMinimisingCostNoReadings) {
    begin(device(), MeasurementMode_SingleScan, 301, TestChartColorSpace_CMYK);
    measurePage();
    const int firstPage = measuredCount();

    // Answers for both questions to come: Try again when the corner is 30 off, Start Over when the
    // corners are right.
    buttonsToPress = QStringList{"Try again", "Start Over"};
    push("measureButton");
    ASSERT_TRUE(says("Set position 1"));
    look("table-corner");
    showCorners("dx=30");
    ASSERT_TRUE(waitFor([&] { return messages.back() == "Incorrect corner point selection"; }));
    showCorners();
    EXPECT_TRUE(says("Press \"Measure\" to begin"));

    push("measureButton");
    ASSERT_TRUE(says("Set position 1"));
    // Unplugged while the table waits for a corner, the run must unlock the window and leave the
    // finished first page alone.
    operate("Gantrel", "unplug");
    EXPECT_TRUE(says("Device not connected"));
    EXPECT_FALSE(isLocked());
    look("table-offline");
    operate("Gantrel", "plug");
    EXPECT_EQ(measuredCount(), firstPage);

    buttonsToPress = QStringList{"Read all Patches"};
    // From here on the window is minimised and restored while a question is open. The run must get
    // through that with its readings complete.
    whileAsked = [this] { minimiseAndRestore(); };
    measurePages(2);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

// The user takes long enough over the question for the table to finish, or answers at once.
TEST_F(Table, AWrongPageIsQuestionedAndOnlyItsReadingsAreDropped) {
    for (const bool isSlow : {false, true}) {
        begin(device(), MeasurementMode_SingleScan, 301);
        measurePage();
        const int firstPage = measuredCount();
        for (const auto& [place, patch] : model().patchesOfPage(2)) { // now the sheet is none of this chart's
            YKCT::ColorValue* target = nullptr;
            patch->targetColor(target);
            QVector<double> rgb = target->coordinates();
            // Each channel goes to the far end: 100 becomes 255 and 200 becomes 0. The sheet
            // itself is unchanged, so its readings now lie far from the targets.
            std::ranges::transform(rgb, rgb.begin(), [](double value) { return value < 128 ? 255 : 0; });
            target->setCoordinates(rgb);
        }
        buttonsToPress += "Cancel";
        whileAsked = [&] {
            // Only this question is held open. The one about the corners comes before the
            // readings, and waiting for them there would be in vain.
            if (isSlow && messages.back().starts_with("The test chart colors"))
                waitFor([&] { return measuredCount() == firstPage + int(model().patchesOfPage(2).size()); });
        };
        measurePage();
        // The callback refers to variables of this turn of the loop, so it must be gone before
        // they are.
        whileAsked = {};
        EXPECT_THAT(messages.back(), HasSubstr("differ significantly"));
        // The whole second page may have been read by the time of the answer. Cancel drops it all
        // the same, and the view stays on page 2 for another try.
        EXPECT_EQ(measuredCount(), firstPage);
        EXPECT_EQ(view()->currentPageNumber(), 2);
    }
}

TEST_F(Table, ReadingsOfAnotherStandardKeepItsNameUntilANewOneComes) {
    begin(device(), MeasurementMode_SingleScan);
    measureWithoutInstrument();
    chart().setMeasurementCalibration(CalibrationStandard_YKDI, WorkflowType_PrinterProfilePro);
    // Set before the run starts, so that the first measuring command fails and no new reading
    // arrives.
    operate("Gantrel", "fail Measure 25");
    push("measureButton");
    ASSERT_TRUE(says("Set position 1"));
    // A few rounds of the event loop, so that whatever the start of the run has queued is done
    // before the corner is shown.
    for (int turn = 0; turn < 5; ++turn)
        QCoreApplication::processEvents();
    operate("Gantrel", "corner 1");
    ASSERT_TRUE(waitFor([&] { return !isLocked() && !messages.empty(); }));
    // The name of the standard belongs to the readings. As the 130 old ones are still there, a run
    // that gave none must not change it.
    EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKDI);
    EXPECT_EQ(measuredCount(), 130);
}

TEST_F(Table, AnotherLightIsChosenOnlyAfterAQuestion) {
    begin(device(), MeasurementMode_DualScan, 301, TestChartColorSpace_CMYK);
    measurePage();
    const int firstPage = measuredCount();
    messages.clear();
    // Dual scan and dual spot read under the same lights, so the page already measured remains
    // valid and there is nothing to ask.
    push("dualSpotMode"); // has the same lights
    EXPECT_THAT(messages, testing::IsEmpty());
    push("singleScan"); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("All measured data will be lost")));
    // The No must undo the click as well: the checked button, the chart's mode and the readings
    // still have to agree.
    EXPECT_TRUE(control<QAbstractButton>("dualSpotMode")->isChecked());
    EXPECT_EQ(chart().measurementMode, MeasurementMode_DualSpot);
    EXPECT_EQ(measuredCount(), firstPage);
    buttonsToPress += "Yes";
    push("singleScan");
    EXPECT_EQ(measuredCount(), 0);
    // After the Yes the first page is empty too, so measuring starts at page 1 again.
    measurePages();
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

// Nobody has touched a control: another instrument is there.
TEST_F(EitherGenerationTable, PagesUnderNoCommonLightAreMeasuredOnlyAfterAQuestion) {
    begin(device(), MeasurementMode_SingleScan, 301, TestChartColorSpace_CMYK);
    measurePage();
    const int firstPage = measuredCount();
    // The page now counts as measured under M2, which the M0 readings of a single scan can't be
    // joined with.
    turnIntoM2();
    messages.clear();
    push("measureButton"); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("measured under M2")));
    EXPECT_FALSE(isLocked());
    EXPECT_EQ(measuredCount(), firstPage);
    buttonsToPress += "Yes";
    measurePage();
    // The Yes costs the first page its readings; just those of page 2 are there.
    EXPECT_EQ(measuredCount(), model().patchesOfPage(2).size());
    // The dropped page has to be measured again as well, so the loop goes by the number of
    // readings and not by page numbers.
    while (measuredCount() < chart().getTotalNumberOfPatches())
        measurePage();
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(Table, ASheetThatBreaksOffLeavesMatchedGrays) {
    begin(device(), MeasurementMode_DualScan, 301, TestChartColorSpace_RGB, {}, WorkflowType_PrinterProfileOBC);
    measureWithoutInstrument();
    matchGrays();
    const OBCInfo& obc = services->printerModels.obc();
    messages.clear();
    push("measureButton"); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("matched by eye")));
    EXPECT_FALSE(isLocked());
    buttonsToPress += "Yes";
    push("measureButton");
    showCorners();
    // A lower count shows that the sheet has begun and its former readings are set aside.
    // Unplugged any earlier, there would be nothing to restore.
    ASSERT_TRUE(waitFor([&] { return measuredCount() < 301; }));
    operate("Gantrel", "unplug");
    EXPECT_TRUE(says("Device not connected"));
    QCoreApplication::processEvents();
    EXPECT_EQ(measuredCount(), 301);
    // With the old readings back, the grays are again those that were matched, and the match stays
    // valid.
    EXPECT_TRUE(obc.hasGraysOf(chart().getTestChartPatches()));
    EXPECT_TRUE(obc.isMunsellIndexValid());
    operate("Gantrel", "plug");
    messages.clear();
    measurePages();
    // The question comes once for the whole chart and not with each page. When the chart is
    // measured anew, the match by eye is gone.
    EXPECT_THAT(messages, testing::Contains(HasSubstr("matched by eye")).Times(1));
    EXPECT_FALSE(obc.isGrayPatchesAvailable());
}

// All that the record knows of a page's readings.
QByteArray readingsOf(int page) {
    // A page without readings gives an empty array, so a comparison also works when nothing was
    // measured. Place, light and spectrum all count: the same spectrum under another light gives
    // other bytes.
    QByteArray bytes;
    QDataStream stream(&bytes, QIODevice::WriteOnly);
    for (const auto& [place, patch] : MeasurementModel::current().patchesOfPage(page))
        for (const auto& reading : patch->measurements()) {
            YKCT::ColorValue* spectrum = nullptr;
            reading->colorValue(YK_SPECTRAL, spectrum);
            stream << place.first << place.second << int(reading->measurementCondition()) << spectrum->coordinates();
        }
    return bytes;
}

// Until the reader has noticed, and given up whatever it still read.
void takeSheetOut() {
    const auto* const reader = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Feedra");
    // The next sheet needs an empty reader. The attribute says when the paper is out, and the
    // extra rounds of events let the program act on it.
    operate("Feedra", "eject");
    ASSERT_TRUE(waitFor([&] { return reader->device()->stringAttributeForKey("IsChartInDevice") == "NO"; }));
    for (int turn = 0; turn < 5; ++turn)
        QCoreApplication::processEvents();
}

class Reader : public MeasuringTest {
protected:
    Reader() { // else an unprinted chart would be for an instrument that comes sooner
        const auto* const reader = CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Feedra");
        EXPECT_TRUE(waitFor([&] { return reader->currentStep() != CorvaneDevice::Step_Offline; }));
    }
    void feed(int page) {
        push("measureButton");
        // The number says which printed page goes in, not which one is asked for. Tests pass
        // another one on purpose to feed a wrong sheet.
        operate("Feedra", "insert page=" + QByteArray::number(page));
        ASSERT_TRUE(waitFor([&] { return !isLocked(); })) << message();
        takeSheetOut();
    }
    // A chart whose last page has only three patches.
    void beginWithShortPage(eMeasurementMode mode, const QString& savedAs = {}) {
        begin(MeasurementDevice_Feedra2, mode, 400, TestChartColorSpace_CMYK);
        // The first chart is made only to learn how many patches this instrument takes on a page.
        // With 10 rows and 20 columns the second would have 2 * 200 + 3 = 403.
        const int perPage = chart().getNumberRows() * chart().getNumberColumns();
        begin(MeasurementDevice_Feedra2, mode, 2 * perPage + 3, TestChartColorSpace_CMYK, savedAs);
        ASSERT_EQ(chart().getPrintablePageCount(), 3);
    }
};

TEST_F(Reader, MeasuresSeveralPagesUpToAShortOne) {
    for (const eMeasurementMode mode : {MeasurementMode_SingleScan, MeasurementMode_DualScan}) {
        beginWithShortPage(mode);
        feed(1);
        EXPECT_THAT(message(), HasSubstr("insert page 2"));
        look("reader-page");
        // Between two pages the window is minimised and restored, which must not disturb the count
        // of pages.
        minimiseAndRestore();
        feed(2);
        feed(3);
        EXPECT_THAT(message(), HasSubstr("completed successfully"));
        EXPECT_TRUE(isMeasuredTruly(mode == MeasurementMode_DualScan ? allLights : QList{IlluminationMode_M2}));
    }
}

TEST_F(Reader, CancellingInALaterPassDropsThatPageOnly) {
    beginWithShortPage(MeasurementMode_DualScan);
    feed(1);
    const int firstPage = measuredCount();
    const auto cancel = QObject::connect(view()->findChild<PatchGridScene*>(), &PatchGridScene::sgColorSelected, [&] {
        // A dual scan reads the sheet in several passes and adds a reading to each patch in each.
        // Two readings in the first patch mean that the second pass has begun.
        if (model().patchesOfPage(2).begin()->second->measurements().count() == 2)
            control<QAbstractButton>("cancelButton")->click();
    });
    feed(2);
    // Still connected, it would cancel the next feed(2) as well.
    QObject::disconnect(cancel);
    EXPECT_EQ(measuredCount(), firstPage);
    feed(2);
    feed(3);
    EXPECT_TRUE(isMeasuredTruly(allLights));

    // A page that was complete before is so again.
    push("measureButton");
    // Here Cancel comes with the first patch, when page 3 has just begun to lose its old readings.
    const auto cancelAtOnce = QObject::connect(view()->findChild<PatchGridScene*>(), &PatchGridScene::sgColorSelected,
                                               [&] { control<QAbstractButton>("cancelButton")->click(); });
    operate("Feedra", "insert page=3");
    EXPECT_TRUE(waitFor([&] { return !isLocked(); }));
    QObject::disconnect(cancelAtOnce);
    EXPECT_TRUE(isMeasuredTruly(allLights));
}

TEST_F(Reader, AnotherPageIsQuestionedAndItsReadingsAreDropped) {
    buttonsToPress = QStringList{"Cancel"};
    for (const auto space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus2}) {
        begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 400, space);
        messages.clear();
        // Page 2 goes in while page 1 is expected. The targets must tell the two apart in each of
        // these colour spaces.
        feed(2);
        EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("differ significantly")));
        EXPECT_THAT(message(), HasSubstr("insert page 1"));
        EXPECT_EQ(measuredCount(), 0);
        for (int page = 1; page <= chart().getPrintablePageCount(); ++page)
            feed(page);
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}));
        // Still the one question about the wrong sheet: the right pages have raised none.
        EXPECT_EQ(messages.size(), 1);
    }
}

TEST_F(Reader, TheBarcodeNamesChartAndPage) {
    beginWithShortPage(MeasurementMode_SingleScan, "chart_1");
    const int count = chart().getTotalNumberOfPatches();
    // The chart on the page is now another one, so chart_1 can come back only through the barcode
    // on its sheet.
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK); // other patches
    chart().setMeasurementDevice(MeasurementDevice_Feedra2);
    chart().measurementMode = MeasurementMode_SingleScan;
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("barcodeCheckBox");
    // The first sheet fed is page 2, so a chart must be found from any of its pages.
    feed(2);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), count);
    feed(1);
    const int soFar = measuredCount();

    // A sheet that was printed but never saved, twice.
    print("chart 1 1 8 8 Stranger\n1 0 0 0 0 0 0\n");
    buttonsToPress = QStringList{"Cancel"};
    // The second attempt must end like the first: an unknown name is neither remembered as known
    // nor allowed to cost readings.
    for (int attempt = 0; attempt < 2; ++attempt) {
        feed(1);
        EXPECT_THAT(message(), HasSubstr("File not found: 'Stranger'"));
        EXPECT_EQ(measuredCount(), soFar);
    }
    look("reader-unknown");
    // The sheet of the unknown chart has to go, or the reader would get it once more in place of
    // page 3.
    QFile::remove(printedSheet());
    feed(3);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}));
}

// The page before was complete, under lights that this instrument doesn't have.
TEST_F(Reader, ABarcodeChartIsAskedForPageByPageWhateverWasThere) {
    begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 301, TestChartColorSpace_CMYK);
    measureWithoutInstrument();
    for (YKCT::Patch& patch : chart().getTestChartPatches()) {
        YKCT::MeasuredColorValue* m0 = nullptr;
        ASSERT_TRUE(patch.measuredColor(IlluminationMode_M0, m0));
        // A measured colour that holds the M0 reading alone replaces what the patch had, so the
        // other lights are gone. A single scan of the reader gives M2, which none of these patches
        // has.
        YKCT::MeasuredColor kept;
        kept = m0;
        patch.setMeasuredColor(kept);
    }
    emit window->sgSaveWorkFlow(folder.filePath("former.pwxf"));
    beginWithShortPage(MeasurementMode_SingleScan, "next");
    const int count = chart().getTotalNumberOfPatches();
    emit window->sgLoadWorkFlow(folder.filePath("former.pwxf"));
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    ASSERT_EQ(measuredCount(), 301);
    push("barcodeCheckBox");
    feed(3);
    // The readings of the former chart are saved, so the change to another chart needs no
    // question.
    EXPECT_THAT(messages, testing::IsEmpty());
    EXPECT_EQ(chart().getTotalNumberOfPatches(), count);
    // The search for open pages starts at the front of the new chart, whatever was complete in the
    // one before.
    EXPECT_THAT(message(), HasSubstr("insert page 1"));
}

// The sheets keep the name that they were printed with.
TEST_F(Reader, ABarcodeChartMayBeRenamedBetweenItsPages) {
    beginWithShortPage(MeasurementMode_SingleScan, "bars");
    push("barcodeCheckBox");
    feed(1);
    const int firstPage = measuredCount();
    chart().setTitleString("renamed");
    feed(2);
    // Pages 1 and 2 are both full, so twice the first count means that page 2 was added to the
    // same chart in spite of its new title.
    EXPECT_EQ(measuredCount(), 2 * firstPage);
    chart().setPrintedTitle("renamed"); // a spoiled sheet was printed again
    emit window->sgSaveWorkFlow(folder.filePath("Friday.pwxf"));
    emit window->sgLoadWorkFlow(folder.filePath("Friday.pwxf"));
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    // Pushing the box toggles it. It is pushed only if it came up unticked, so that barcodes are
    // on either way.
    if (!control<QAbstractButton>("barcodeCheckBox")->isChecked())
        push("barcodeCheckBox");
    feed(3);
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}));
}

TEST_F(Reader, APageThatWasLeftOutIsAskedForAtTheEnd) {
    beginWithShortPage(MeasurementMode_SingleScan);
    // Turns past page 1 before anything is measured. The gap must be asked for when the pages
    // behind it are done.
    push("_pageForwardButton");
    feed(2);
    EXPECT_THAT(message(), HasSubstr("insert page 3"));
    feed(3);
    EXPECT_THAT(message(), HasSubstr("insert page 1"));
    feed(1);
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}));
}

TEST_F(Reader, AChartThatIsNotInItsFolderIsLocatedByTheUser) {
    beginWithShortPage(MeasurementMode_SingleScan);
    const int count = chart().getTotalNumberOfPatches();
    const QString elsewhere = folder.filePath("elsewhere.txf");
    TestChartWrapper generator;
    // Saved outside the test chart folder, where the name on the barcode can't lead to it.
    ASSERT_TRUE(TestChartModel(&generator, chart()).saveTestChart(elsewhere, "*.txf"));
    window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_CMYK); // other patches
    chart().setMeasurementDevice(MeasurementDevice_Feedra2);
    chart().measurementMode = MeasurementMode_SingleScan;
    window->onWorkflowButtonPressed(WorkflowStep_Measurement);
    push("barcodeCheckBox");

    buttonsToPress = QStringList{"Locate Reference"};
    // The button opens a file dialog, and this gives it the path of the chart.
    whileAsked = [&] { nameFile(elsewhere); };
    feed(2);
    whileAsked = {};
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("could not be found in the test chart folder")));
    EXPECT_EQ(chart().getTotalNumberOfPatches(), count);
    EXPECT_EQ(view()->currentPageNumber(), 3) << message();
    // Page 3 has just three patches, so more readings than that must be those of page 2.
    EXPECT_GT(measuredCount(), 3);
}

TEST_F(Reader, ErrorsAndUnpluggingUnlockTheWindow) {
    beginWithShortPage(MeasurementMode_SingleScan);
    // The failure holds for one scan: the first feed(1) runs into it and the second one succeeds.
    operate("Feedra", "fail Prescan 43");
    feed(1);
    EXPECT_THAT(message(), HasSubstr("Unable to read the chart"));
    feed(1);
    const int firstPage = measuredCount();
    push("measureButton");
    // At this point the reader waits for paper and has read nothing, so pulling the cable must
    // only unlock the window.
    ASSERT_TRUE(says("Please insert test chart paper"));
    operate("Feedra", "unplug");
    EXPECT_TRUE(waitFor([&] { return !isLocked(); }));
    EXPECT_EQ(measuredCount(), firstPage);
    operate("Feedra", "plug");
    feed(2);
    EXPECT_EQ(measuredCount(), 2 * firstPage);
}

TEST_F(Reader, ASheetOfAnotherChartCostsNoReadingsWithoutAYes) {
    // Made just to have a chart saved as "other". The one to be measured is the next, with 130
    // patches and readings that are not saved.
    begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 70, TestChartColorSpace_CMYK, "other");
    begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 130, TestChartColorSpace_CMYK);
    feed(1);
    const QByteArray readings = readingsOf(1);
    push("barcodeCheckBox");
    print("chart 1 1 8 8 other\n1 0 0 0 0 0 0\n");
    // The sheet leads to a chart that could be opened, but the readings of page 1 would be lost.
    // No Yes is prepared, so the open chart and its readings must come through byte for byte.
    feed(1);
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("not been saved")));
    EXPECT_THAT(message(), HasSubstr("belongs to another test chart: 'other'"));
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 130);
    EXPECT_EQ(readingsOf(1), readings);
}

// Also when nobody has looked at the page of its chart.
TEST_F(Reader, AChartIsMeasuredWithWhatIsThere) {
    const auto plug = [](const QString& name, bool in) {
        const auto* const its = CorvaneDevice::DeviceController::sharedDeviceControllerWithName(name.toStdString());
        operate(name, in ? "plug" : "unplug");
        // Only when the controller itself has gone online or offline may the test go on; the pages
        // choose by that state.
        ASSERT_TRUE(waitFor([&] { return (its->currentStep() != CorvaneDevice::Step_Offline) == in; }));
    };
    const auto open = [this](eWorkflowType type) {
        // Goes straight to measuring and leaves out the page where an instrument could be chosen.
        window->selectWorkflow(type, TestChartColorSpace_CMYK);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        return chart().getMeasurementDevice();
    };
    constexpr auto profile = WorkflowType_PrinterProfilePro, brightened = WorkflowType_PrinterProfileOBC,
                   linearization = WorkflowType_PrinterProfileLinearization, quality = WorkflowType_PrinterQA;
    // With all three online first, each later plug or unplug is a real change.
    for (const char* const name : {"Sondor", "Gantrel", "Feedra"})
        plug(name, true);
    plug("Sondor", false);
    plug("Gantrel", false);
    for (const auto type : {profile, linearization})
        EXPECT_EQ(open(type), MeasurementDevice_Feedra2) << type;
    EXPECT_TRUE(control("measureButton")->isEnabled());
    plug("Feedra", false);
    plug("Gantrel", true); // while the page is shown
    // Nothing was reopened: the page on screen has to take the new instrument for its chart and
    // say that it is ready.
    EXPECT_EQ(chart().getMeasurementDevice(), MeasurementDevice_Gantrel2);
    EXPECT_TRUE(says("Press \"Measure\""));
    for (const auto type : {profile, brightened, linearization, quality})
        EXPECT_EQ(open(type), MeasurementDevice_Gantrel2) << type;
    plug("Feedra", true);
    plug("Sondor", true);
    EXPECT_EQ(open(profile), MeasurementDevice_Sondor2) << "what a chart is for at first";
}

class Interrupted : public MeasuringTest {
protected:
    struct Instrument {
        const char* name;
        MeasurementDevice device;
        eMeasurementMode mode;
        // How often the sheet is read for all lights: 3 times in the reader's dual scan, once on
        // the table.
        int passes;
        const char* failing; // a command that comes after the first readings
    };
    struct Moment {
        int page, pass;
        // The order lets a std::set hold moments and drop equal ones.
        auto operator<=>(const Moment&) const = default;
    };

    void laySheet(const Instrument& instrument, int page) {
        // Returns while the sheet is being read. The caller waits for the window to unlock, so
        // that an interruption can come in between.
        push("measureButton");
        if (instrument.device == MeasurementDevice_Feedra2)
            operate("Feedra", "insert page=" + QByteArray::number(page));
        else
            showCorners();
    }
    // Interrupts when the first patch of the page has so many readings of this run.
    void measureUntil(const Instrument& instrument, const Moment& moment, const std::function<void()>& interrupt) {
        // The signal comes on with further patches after the right moment. This flag keeps the
        // interruption to one.
        bool isOver = false;
        const auto watching =
            QObject::connect(view()->findChild<PatchGridScene*>(), &PatchGridScene::sgColorSelected, [&] {
                const auto page = model().patchesOfPage(moment.page);
                // A patch can also be selected when no sheet is read, so the signal alone doesn't
                // count.
                if (!isOver && view()->isReadingSheet() && view()->currentPageNumber() == moment.page &&
                    page.begin()->second->measurements().count() == moment.pass) {
                    isOver = true;
                    interrupt();
                }
            });
        // The pages before the chosen one run to their end. The last one ends through the
        // interruption, which unlocks the window as well.
        for (int page = 1; page <= moment.page; ++page) {
            laySheet(instrument, page);
            ASSERT_TRUE(waitFor([&] { return !isLocked(); })) << message();
        }
        QObject::disconnect(watching);
        // If the moment had never come, the sheet would simply have been finished, and the checks
        // after it would be about something else.
        EXPECT_TRUE(isOver);
    }
};

TEST_F(Interrupted, ASheetHasItsFormerReadingsAndFinishedOnesStay) {
    buttonsToPress = QStringList{"Read all Patches"};
    const Instrument instruments[] = {
        {"Feedra", MeasurementDevice_Feedra2, MeasurementMode_DualScan, 3, "CancelMeasure"},
        {"Gantrel", MeasurementDevice_Gantrel2, MeasurementMode_SingleSpot, 1, "Measure"},
    };
    for (const Instrument& instrument : instruments) {
        const std::pair<const char*, std::function<void()>> ways[] = {
            {"the cable is pulled", [&] { operate(instrument.name, "unplug"); }},
            {"a jam", [] { print({}); }},
            {"Cancel", [&] { control<QAbstractButton>("cancelButton")->click(); }},
            {"a failure",
             [&] {
                 operate(instrument.name, QByteArray("fail ") + instrument.failing + " 25");
                 // The command that fails on the reader is the one that Cancel sends, so Cancel
                 // has to be clicked to bring it about. On the table the next Measure fails by
                 // itself.
                 if (instrument.passes > 1)
                     control<QAbstractButton>("cancelButton")->click();
             }},
        };
        // The start and the last pass of page 1, and the start of page 2. With 3 passes these are
        // three moments; with one pass the first two are equal and the set keeps two. Four ways,
        // each with and without former readings, make 24 runs on the reader and 16 on the table.
        for (const Moment moment : std::set<Moment>{{1, 1}, {1, instrument.passes}, {2, 1}})
            for (const auto& [way, interrupt] : ways)
                for (const bool isMeasuredAgain : {false, true}) {
                    SCOPED_TRACE(testing::Message() << instrument.name << ", page " << moment.page << ", pass "
                                                    << moment.pass << ", " << way << ", again: " << isMeasuredAgain);
                    begin(instrument.device, instrument.mode, 301, TestChartColorSpace_CMYK);
                    ASSERT_GT(chart().getPrintablePageCount(), 1);
                    // These readings differ from what the sheets give, so old and new ones can be
                    // told apart below.
                    if (isMeasuredAgain)
                        measureWithoutInstrument(0.5);
                    // 3 - page is the other of the first two pages: 2 for page 1, and 1 for page
                    // 2.
                    const QByteArray former = readingsOf(moment.page), other = readingsOf(3 - moment.page);
                    const auto condition = chart().selectedMeasurementCondition;
                    measureUntil(instrument, moment, interrupt);
                    EXPECT_EQ(readingsOf(moment.page), former);
                    // Interrupted on page 1, page 2 hasn't been touched. Interrupted on page 2,
                    // page 1 was finished in this run and must keep its new readings.
                    EXPECT_EQ(readingsOf(3 - moment.page) == other, moment.page == 1);
                    EXPECT_EQ(chart().selectedMeasurementCondition, condition);
                    // Complete again only if it was complete before, because the broken sheet gets
                    // back just what it had.
                    EXPECT_EQ(model().isDoneMeasuringColors(), isMeasuredAgain);
                    // A broken first sheet leaves nothing new to save. After a break on page 2 the
                    // new readings of page 1 are unsaved.
                    EXPECT_EQ(mayLoseUnsavedWork(), moment.page == 1) << "of a finished sheet";

                    // Done after each way, not just after the pulled cable, so the next turn
                    // starts with an instrument that is there.
                    operate(instrument.name, "plug");
                    EXPECT_TRUE(waitFor([&] { return control("measureButton")->isEnabled(); }));
                    EXPECT_THAT(message(), testing::Not(HasSubstr("completed")));
                    if (instrument.device == MeasurementDevice_Feedra2)
                        takeSheetOut();
                }
    }
}

// They were another print's.
TEST_F(Reader, ANewSheetLeavesNoReadingsUnderOtherLights) {
    begin(MeasurementDevice_Feedra2, MeasurementMode_SingleScan, 130, TestChartColorSpace_CMYK);
    measureWithoutInstrument(0.5);
    // The sheets give M2 alone. The earlier readings under other lights must go as each page is
    // read, or a patch would hold the colours of two prints.
    for (int page = 1; page <= chart().getPrintablePageCount(); ++page)
        feed(page);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M2}));
}

} // namespace
