/*
 * Plays a user with a scripted hand-held instrument against the measurement page and checks which
 * readings are kept, what the page says and what it asks. A test usually calls begin for a chart,
 * then calibrateHandHeld, then sends strokes that name the page and row under the instrument. The
 * outcome is read from measuredCount, from message for the status text and from messages for the
 * dialogs. Answers have to be queued in buttonsToPress before the stroke that raises a question;
 * the tests count on No where nothing is queued. EitherGenerationHandHeld is an alias of HandHeld,
 * so both suites share one fixture and differ only in suite name.
 */
#include "Measuring.h"

#include "colour/CmykColorValue.h"
#include "printer/charts/TestChartModel.h"
#include "printer/measurement/SondorBaseMeasurementView.h"
#include "records/OBCInfo.h"

#include <QGraphicsView>
#include <QLabel>
#include <QWindow>

namespace {

using enum eIlluminationMode;

class HandHeld : public MeasuringTest {
protected:
    using MeasuringTest::MeasuringTest;

    // Tests take the device from here instead of naming one, so the same body can run against
    // either generation.
    static MeasurementDevice device() {
        return isFirstGeneration() ? MeasurementDevice_Sondor : MeasurementDevice_Sondor2;
    }
    // Page and row count from 1. Callers append further options such as " drop=1", each with its
    // own leading blank.
    static QByteArray place(int page, int row) { return QStringLiteral("page=%1 row=%2").arg(page).arg(row).toUtf8(); }

    // Every other row from the right.
    void scanChart(int strokes, int firstRow = 1) {
        // firstRow holds for page 1 only; later pages start at row 1. With one stroke a row, row 2
        // gets dir=rl and row 3 does not; with two strokes a row, none is reversed. Rows are
        // counted page by page because a last page may be shorter.
        for (int page = 1; page <= chart().getPrintablePageCount(); ++page)
            for (int row = page == 1 ? firstRow : 1; row <= chart().numberRowsForPage(page); ++row)
                for (int i = 0; i < strokes; ++i)
                    stroke(place(page, row) + (row % 2 || strokes > 1 ? "" : " dir=rl"));
    }
    // Scene coordinates are mapped to the viewport because the mouse event needs those. Row 1 is
    // hit at y = 140 and row 3 at y = 340; x = 340 falls into column 3.
    void click(int row) {
        auto* const grid = control<QGraphicsView>("_colorChartView");
        QTest::mouseClick(grid->viewport(), Qt::LeftButton, {}, grid->mapFromScene(340, 100 * row + 40));
    }
    // Begins a measurement of its own, so a test has to call it before the begin it wants to work
    // with. The sheet is returned as bytes, which no longer depend on the file, and is handed to
    // print later.
    QByteArray sheetOfAnotherChart() {
        begin(device(), MeasurementMode_SingleScan, 301, TestChartColorSpace_CMYK);
        QFile sheet(printedSheet());
        EXPECT_TRUE(sheet.open(QFile::ReadOnly));
        return sheet.readAll();
    }
    // The division drops an unfinished row: with 10 columns, 20 or 25 readings both give row 3. A
    // gap in the rows would make the result wrong.
    static int nextRow() { return measuredCount() / chart().getNumberColumns() + 1; } // of a first page in order
};
using EitherGenerationHandHeld = HandHeld;

TEST_F(EitherGenerationHandHeld, ScansSeveralPagesInBothDirections) {
    for (const auto space : {TestChartColorSpace_RGB, TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus2}) {
        begin(device(), MeasurementMode_SingleScan, 251, space);
        // With a single page the test would say nothing about turning pages, so it stops here.
        ASSERT_GT(chart().getPrintablePageCount(), 1);
        calibrateHandHeld();
        EXPECT_THAT(control<QLabel>("lblStatusMessage")->text().toStdString(), HasSubstr("white before a row"));
        scanChart(1);
        EXPECT_THAT(message(), HasSubstr("completed successfully"));
        // One stroke a row yields M0 alone; the tests with two strokes expect M0, M1 and M2.
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0})) << space;
        EXPECT_EQ(chart().getMeasurementDeviceSerialNumber(), 1000001);
        EXPECT_EQ(chart().selectedMeasurementCondition, IlluminationMode_M0);
        EXPECT_EQ(chart().measurementCalibration, CalibrationStandard_YKGA);
    }
    look("handheld-done");
}

TEST_F(EitherGenerationHandHeld, OtherPatchesAreMeasuredFromTheirFirstRow) {
    begin(device(), MeasurementMode_SingleScan, 60);
    calibrateHandHeld();
    scanChart(1);
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    // Assigned and not appended, so that Yes is the only answer waiting when the patch set is
    // dropped.
    buttonsToPress = QStringList{"Yes"};
    dropPatchSet();
    EXPECT_EQ(measuredCount(), 0);
    EXPECT_EQ(chart().getTotalNumberOfPatches(), 70);
    EXPECT_TRUE(says("Measuring row 1 on page 1"));
}

// The last rows are short, and the last patch of the list stands in none of them.
TEST_F(EitherGenerationHandHeld, ReadsSpotsOfSeveralPages) {
    begin(device(), MeasurementMode_SingleSpot, 251);
    calibrateHandHeld();
    EXPECT_TRUE(says("Measuring row 1 column A on page 1"));
    for (int page = 1; page <= chart().getPrintablePageCount(); ++page) {
        // Nothing in the test turns the page: the view has to move on by itself after the last
        // patch of the page before.
        ASSERT_EQ(view()->currentPageNumber(), page);
        // The keys count row and column from 0 and the instrument from 1, so key (0, 0) becomes
        // row=1 column=1, which the page calls row 1 column A.
        for (const auto& [at, patch] : model().patchesOfPage(page))
            stroke(place(page, at.first + 1) + " column=" + QByteArray::number(at.second + 1));
    }
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    // For a spot the first generation delivers one condition, the second all three from the same
    // press.
    EXPECT_TRUE(isFirstGeneration() ? isMeasuredTruly({IlluminationMode_M0})
                                    : isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}));
    // Columns count from 0 here, so 26 is the first one after Z and the alphabet starts over with
    // a 2 in front.
    EXPECT_EQ(SondorBaseMeasurementView::convertToLetter(26), "2A");
}

// The instrument answers late, and is told how many patches a row has only where it has said another number.
TEST_F(HandHeld, AChartThatIsShownForAMomentDoesNotSpoilTheNext) {
    begin(device(), MeasurementMode_SingleScan, 251);
    calibrateHandHeld();
    stroke(place(1, 1));
    const int columns = chart().getNumberColumns();
    EXPECT_EQ(measuredCount(), columns);
    // The chart of 60 is replaced without a calibration in between, so an answer that belongs to
    // it can arrive when the chart of 251 is already up. The row must still come out as long as it
    // did before.
    for (const int patches : {60, 251})
        begin(device(), MeasurementMode_SingleScan, patches);
    calibrateHandHeld();
    stroke(place(1, 1));
    EXPECT_EQ(measuredCount(), columns) << message();
}

TEST_F(HandHeld, DualScanStoresARowAfterItsSecondStroke) {
    begin(device(), MeasurementMode_DualScan, 251);
    calibrateHandHeld();
    stroke(place(1, 1));
    EXPECT_THAT(message(), HasSubstr("Forward scan complete"));
    EXPECT_EQ(measuredCount(), 0);
    stroke(place(1, 1) + " drop=1"); // spoils the row: it begins again
    EXPECT_EQ(measuredCount(), 0);
    // Counts as a first stroke again, because the spoilt one ended the pair. The stroke along row
    // 2 is then taken for the second of row 1 and refused.
    stroke(place(1, 1));
    stroke(place(1, 2)); // the ruler slipped between the strokes
    EXPECT_THAT(message(), HasSubstr("Make sure you are scanning row 1"));
    EXPECT_EQ(measuredCount(), 0);
    // Nothing has been stored so far, so the scan starts at row 1 and gives each row both of its
    // strokes.
    scanChart(2);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}));
    EXPECT_TRUE(model().isOpticalBrightenerPresent());
    look("handheld-dual");

    push("singleScan"); // and No to the question
    // messages is not cleared earlier in this test, so the single entry also shows that the spoilt
    // strokes raised no dialog and were reported in the status text only.
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("All measured data will be lost")));
    EXPECT_TRUE(control<QAbstractButton>("dualScan")->isChecked());
    EXPECT_EQ(measuredCount(), 251);

    // The refused close leaves the window and its readings in place for the save below, after
    // which closing needs no question.
    EXPECT_FALSE(window->close());
    EXPECT_THAT(messages.back(), HasSubstr("have not been saved"));
    pressAndName("_saveButton", folder.filePath("chart.mxf"), "(*.mxf)");
    EXPECT_TRUE(window->close());
}

TEST_F(EitherGenerationHandHeld, MishapsCostNoReadings) {
    begin(device(), MeasurementMode_SingleScan, 251);
    calibrateHandHeld();
    stroke(place(1, 1));
    const int first = measuredCount();
    ASSERT_GT(first, 0);

    // Row 2 of page 1 is due during all of these: a patch too few, a patch too many, and a row of
    // another page. None may add a reading or move on to row 3, or the next entry would meet the
    // wrong words.
    const std::pair<QByteArray, const char*> mishaps[] = {
        {place(1, 2) + " drop=2", "row number 2 at a slower speed"},
        {place(1, 2) + " extra=1", "row number 2 again"},
        {place(2, 3), "Make sure you are scanning row 2"},
    };
    for (const auto& [how, words] : mishaps) {
        stroke(how);
        EXPECT_THAT(message(), HasSubstr(words));
        EXPECT_EQ(measuredCount(), first);
    }
    look("handheld-wrong-row");
    // The failure is set up ahead of the press so that this very measurement runs into it.
    // Afterwards the page must be unlocked and still ask for row 2.
    operate("Sondor", "fail Measure 63\npress");
    EXPECT_TRUE(says("Please scan row 2 again"));
    EXPECT_FALSE(isLocked());

    minimiseAndRestore();
    stroke(place(1, 2));
    EXPECT_THAT(message(), HasSubstr("Measuring row 3"));

    // Unplugged between the press and its readings.
    const int soFar = measuredCount();
    // The cable is pulled from within the signal that the measurement has started, which puts it
    // ahead of the readings. The connection is removed after this one press, or each later row
    // would lose the instrument too.
    const auto unplug = QObject::connect(view(), &MeasurementViewBase::sgMeasurementInProgress,
                                         [](bool on) { on ? operate("Sondor", "unplug") : void(); });
    operate("Sondor", "press " + place(1, 3));
    ASSERT_TRUE(waitFor([&] { return !control("calibrateButton")->isEnabled(); }));
    QObject::disconnect(unplug);
    EXPECT_FALSE(isLocked());
    // Whether row 3 still got through is left open; only the earlier readings must survive. That
    // is why the next row is worked out from the count below: 3 if it was lost, 4 if it was
    // stored.
    EXPECT_GE(measuredCount(), soFar);
    look("handheld-offline");
    operate("Sondor", "plug");
    calibrateHandHeld();
    EXPECT_TRUE(says(QStringLiteral("Measuring row %1 on").arg(nextRow())));
    // nextRow is evaluated once, before the first stroke, so the start does not shift while
    // readings come in.
    scanChart(1, nextRow());
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(EitherGenerationHandHeld, ARowThatWasLeftOutIsAskedForAtTheEnd) {
    begin(device(), MeasurementMode_SingleScan, 251);
    calibrateHandHeld();
    stroke(place(1, 1));
    click(3);
    scanChart(1, 3);
    // Asked only after the last page has been scanned, so the view has to come back to page 1 for
    // the gap.
    EXPECT_THAT(message(), HasSubstr("Measuring row 2 on page 1"));
    look("handheld-left-out");
    stroke(place(1, 2));
    EXPECT_THAT(message(), HasSubstr("completed successfully"));
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

// Whoever holds the instrument goes on where the page is.
TEST_F(EitherGenerationHandHeld, RowsUnderNoCommonLightAreTakenOnlyAfterAQuestion) {
    begin(device(), MeasurementMode_SingleScan);
    calibrateHandHeld();
    stroke(place(1, 1));
    // For a row of n patches the count runs n, then n after row 1 is replaced, 2n with row 2,
    // still 2n when row 3 is refused, and n when it is accepted, since the rows under M2 alone
    // then give way to it.
    turnIntoM2();
    messages.clear();
    click(1);
    stroke(place(1, 1)); // nothing else is there
    EXPECT_THAT(messages, testing::IsEmpty());
    stroke(place(1, 2));
    turnIntoM2();
    stroke(place(1, 3)); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("measured under M2")));
    EXPECT_EQ(measuredCount(), 2 * chart().getNumberColumns());
    buttonsToPress += "Yes";
    // The same row can be read again at once, because the refusal left row 3 as the one that is
    // due.
    stroke(place(1, 3));
    EXPECT_EQ(measuredCount(), chart().getNumberColumns());
}

TEST_F(HandHeld, ARowAmongReadingsOfAnotherStandardIsTakenOnlyAfterAQuestion) {
    begin(device(), MeasurementMode_SingleScan);
    measureWithoutInstrument();
    // Strokes of the instrument are stored under YKGA, so marking the finished readings as YKDI
    // makes the next row clash with them. On Yes that row alone remains.
    chart().setMeasurementCalibration(CalibrationStandard_YKDI, WorkflowType_PrinterProfilePro);
    calibrateHandHeld();
    messages.clear();
    click(2);
    stroke(place(1, 2)); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("another calibration standard")));
    EXPECT_EQ(measuredCount(), 130);
    buttonsToPress += "Yes";
    stroke(place(1, 2));
    EXPECT_EQ(measuredCount(), chart().getNumberColumns());
}

// With inks each of its rows may pass for the one that is asked for. The page was begun before, or complete.
TEST_F(EitherGenerationHandHeld, AnotherSheetIsQuestionedAtItsEndAndOnlyItsRowsAreDropped) {
    const QByteArray otherSheet = sheetOfAnotherChart();
    // Starting at 1, the page is already complete without the instrument; starting at 3, rows 1
    // and 2 come from the right sheet and the loop below supplies them.
    for (const int firstRow : {1, 3}) {
        SCOPED_TRACE(firstRow);
        begin(device(), MeasurementMode_SingleScan, 251, TestChartColorSpace_CMYK);
        calibrateHandHeld();
        if (firstRow == 1)
            measureWithoutInstrument();
        for (int row = 1; row < firstRow; ++row)
            stroke(place(1, row));
        const int former = measuredCount();
        // Leaving the step and entering it again parts the former readings from those that follow.
        // Cancel has to drop the latter and leave the former.
        window->onWorkflowButtonPressed(WorkflowStep_TestChart);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        calibrateHandHeld();
        print(otherSheet);
        const auto scanPage = [&] {
            messages.clear();
            for (int row = firstRow; row <= chart().numberRowsForPage(1); ++row) {
                // Checked before each stroke, so the question may come neither early nor twice:
                // only the last row of the page may raise it.
                EXPECT_THAT(messages, testing::IsEmpty());
                stroke(place(1, row));
            }
            EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("differ significantly")));
        };
        buttonsToPress = QStringList{"Cancel"};
        scanPage();
        EXPECT_EQ(measuredCount(), former);
        // On the complete chart the count alone would not show that overwritten readings came
        // back. Their conditions do, as the instrument's single strokes would have left M0 only.
        EXPECT_TRUE(former < 251 || isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M2}));
        EXPECT_TRUE(says(QStringLiteral("Measuring row %1 on page 1").arg(firstRow)));
        buttonsToPress = QStringList{"Continue"};
        scanPage();
        EXPECT_EQ(view()->currentPageNumber(), 2);
        // The complete chart stays at 251 because its rows are merely replaced; the begun one
        // grows to the patches of page 1.
        EXPECT_EQ(measuredCount(), std::max(former, int(model().patchesOfPage(1).size())));
    }
}

TEST_F(HandHeld, ARowThatWasReadAheadIsJudgedWithItsSheet) {
    const QByteArray otherSheet = sheetOfAnotherChart();
    begin(device(), MeasurementMode_SingleScan, 130, TestChartColorSpace_CMYK);
    calibrateHandHeld();
    print(otherSheet);
    messages.clear();
    buttonsToPress += "Cancel";
    const int last = chart().numberRowsForPage(1);
    // The last row is read first, so the page becomes full with the row before it. Cancel must
    // then take the row read ahead as well, which leaves 0 readings.
    click(last);
    stroke(place(1, last));
    for (int row = 1; row < last; ++row)
        stroke(place(1, row));
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("differ significantly")));
    EXPECT_EQ(measuredCount(), 0);
}

TEST_F(HandHeld, NoRowIsLeftOutWhenItsCableSlipsOutDuringTheQuestion) {
    const QByteArray otherSheet = sheetOfAnotherChart();
    begin(device(), MeasurementMode_SingleScan, 251, TestChartColorSpace_CMYK);
    calibrateHandHeld();
    print(otherSheet);
    buttonsToPress += "Continue";
    // Runs while the question is open, so the instrument is lost, found and calibrated before
    // Continue takes effect. Neither the reconnection nor the answer may skip a row.
    whileAsked = [&] {
        operate("Sondor", "unplug");
        EXPECT_TRUE(waitFor([&] { return !control("calibrateButton")->isEnabled(); }));
        operate("Sondor", "plug");
        calibrateHandHeld();
    };
    for (int row = 1; row <= chart().numberRowsForPage(1); ++row)
        stroke(place(1, row));
    EXPECT_TRUE(says("Continue with test chart page 2"));
    // Page, row and column, each counted from 1: the very first patch of page 2.
    EXPECT_EQ(static_cast<SondorBaseMeasurementView*>(view())->placeToMeasure(), QList({2, 1, 1}));
}

// All of them are off in the same way, and further from their targets than these are from each other. Equal ones show
// how even a print is.
TEST_F(HandHeld, PatchesAroundOneColourAreNoOtherSheet) {
    for (const double step : {4, 0}) {
        SCOPED_TRACE(step);
        begin(device(), MeasurementMode_SingleScan, 75, TestChartColorSpace_CMYK);
        int i = 0;
        for (YKCT::Patch& patch : chart().getTestChartPatches()) {
            // Adding a target does not replace those already there, so they are cleared first.
            // With step 4, patch 7 gets 20 + 2 * 4 = 28 and 50 + 1 * 4 = 54; the 25 combinations
            // repeat three times over 75 patches. With step 0 all patches are equal.
            patch.clearTargets();
            patch.addTargetColor(
                YKCT::CmykColorValue(QVector<double>{20 + i % 5 * step, 50 + i / 5 % 5 * step, 40, 0}));
            ++i;
        }
        // The targets were changed after begin, so the chart has to be printed anew or the sheet
        // would still show the former colours.
        TestChartWrapper generator;
        TestChartModel(&generator, chart())
            .saveTestChartImages(folder.filePath("print.eps"), TestChartImageFileFormat_EPS);
        window->onWorkflowButtonPressed(WorkflowStep_TestChart);
        window->onWorkflowButtonPressed(WorkflowStep_Measurement);
        messages.clear();
        calibrateHandHeld();
        scanChart(1);
        EXPECT_THAT(messages, testing::IsEmpty());
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
    }
}

// Whoever is asked may go on with the instrument in hand.
TEST_F(EitherGenerationHandHeld, ARowThatIsReadDuringAQuestionIsNotTaken) {
    begin(device(), MeasurementMode_SingleScan);
    calibrateHandHeld();
    stroke(place(1, 1));
    turnIntoM2();
    messages.clear();
    buttonsToPress += "Yes";
    // The row is read once more while the question about it is open. The size check limits this to
    // the first question, so that a further one does not set off yet another stroke.
    whileAsked = [&] {
        if (messages.size() == 1)
            stroke(place(1, 2));
    };
    stroke(place(1, 2));
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("measured under M2")));
    EXPECT_EQ(measuredCount(), chart().getNumberColumns());
    // Had the inner stroke been taken as a row of its own, the page would be past row 3 by now.
    EXPECT_THAT(message(), HasSubstr("Measuring row 3"));
}

// A correction compares the lights: a chart that was read under one alone has to be read anew.
TEST_F(HandHeld, BrightenersAreMeasuredInTwoStrokesWhateverTheChartHas) {
    begin(device(), MeasurementMode_SingleScan, 60);
    calibrateHandHeld();
    scanChart(1);
    ASSERT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
    // The drop below needs this file, so the test ends here if it cannot be written.
    ASSERT_TRUE(model().saveMeasurements(folder.filePath("single.mxf")));
    begin(device(), MeasurementMode_DualScan, 60, TestChartColorSpace_RGB, {}, WorkflowType_PrinterProfileOBC);
    view()->onMeasurementDropped(folder.filePath("single.mxf"));
    EXPECT_THAT(messages, testing::Contains(HasSubstr("containing M0 and M2")));
    calibrateHandHeld();
    EXPECT_TRUE(control<QAbstractButton>("dualScan")->isChecked());
    scanChart(2);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}));
}

// They follow from the readings, and took a print and a look under the lamp.
TEST_F(HandHeld, ARowReadAgainTakesMatchedGraysOnlyAfterAQuestion) {
    begin(device(), MeasurementMode_DualScan, 130, TestChartColorSpace_RGB, {}, WorkflowType_PrinterProfileOBC);
    measureWithoutInstrument();
    matchGrays();
    calibrateHandHeld();
    const OBCInfo& obc = services->printerModels.obc();
    // Two strokes, because a dual scan stores a row only after the second. Pending events are then
    // handled so that a question they raise is in messages before it is checked.
    const auto readAgain = [&](int row) {
        messages.clear();
        click(row);
        stroke(place(1, row));
        stroke(place(1, row));
        QCoreApplication::processEvents();
    };
    readAgain(1); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("matched by eye")));
    EXPECT_TRUE(obc.hasGraysOf(chart().getTestChartPatches()));
    EXPECT_TRUE(obc.isMunsellIndexValid());
    EXPECT_THAT(message(), HasSubstr("Measuring row 1"));
    buttonsToPress += "Yes";
    readAgain(1);
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("matched by eye")));
    EXPECT_FALSE(obc.isGrayPatchesAvailable());
    // The matched grays went with the Yes before, so there is nothing left to ask about.
    readAgain(2);
    EXPECT_THAT(messages, testing::IsEmpty());
}

TEST_F(EitherGenerationHandHeld, NeedsNobodyToNameTheRows) {
    for (const int patches : {90, 251}) {
        begin(device(), MeasurementMode_SingleScan, patches, TestChartColorSpace_CMYK);
        calibrateHandHeld();
        // The product counts every page as full, so a chart with a shorter last page gets strokes
        // after its end. They must not disturb the finished readings.
        for (int row = 1; row <= chart().getNumberRows() * chart().getPrintablePageCount(); ++row)
            stroke("");
        EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0})) << message();
    }
}

// So that other programs can have it.
TEST_F(EitherGenerationHandHeld, OnlyTheFirstGenerationIsLetGoInTheBackground) {
    begin(device(), MeasurementMode_SingleScan, 251);
    calibrateHandHeld();
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    control("measurementPage")->setFocus();
    stroke(place(1, 1));
    const int first = measuredCount();
    // A plain QWindow is no widget, so QApplication has no active window while it is in front,
    // just as with a foreign program.
    QWindow other; // none of the application's, as far as widgets know
    other.show();
    other.requestActivate();
    ASSERT_TRUE(QTest::qWaitForWindowActive(&other));
    operate("Sondor", "press " + place(1, 2));
    // The wait ends as soon as a reading arrives, so the long limit costs the second generation
    // little. The first must stay silent and always waits to the end, hence the short limit.
    EXPECT_EQ(QTest::qWaitFor([&] { return measuredCount() > first; }, isFirstGeneration() ? 300 : 60000),
              !isFirstGeneration());
    EXPECT_FALSE(isLocked());
    other.close();
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    calibrateHandHeld();
    // Starts at row 2 for the first generation and at row 3 for the second, which took a row in
    // the background.
    scanChart(1, nextRow());
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(HandHeld, ASlipOfTheRulerIsNoticedOnChartsWithInks) {
    begin(device(), MeasurementMode_SingleScan, 251, TestChartColorSpace_CMYK);
    calibrateHandHeld();
    // No entry equals the one before it, because the same stroke given twice is accepted. Row 2
    // from the right and row 2 from the left count as different, so the last entry is still
    // refused and only its repetition below goes through.
    for (const QByteArray& wrong : {place(1, 3), place(2, 1), place(1, 2) + " dir=rl", place(1, 2)}) {
        stroke(wrong);
        EXPECT_THAT(message(), HasSubstr("Make sure you are scanning row 1")) << wrong.toStdString();
    }
    EXPECT_EQ(measuredCount(), 0);
    stroke(place(1, 2)); // the user knows better
    EXPECT_GT(measuredCount(), 0);
}

TEST_F(HandHeld, LookingAtAPatchDoesNotStopTheRows) {
    begin(device(), MeasurementMode_SingleScan);
    calibrateHandHeld();
    stroke(place(1, 1));
    ASSERT_TRUE(comesToFront("assetsPage"));
    window->activateWindow();
    ASSERT_TRUE(QTest::qWaitForWindowActive(window.get()));
    auto* const grid = control<QGraphicsView>("_colorChartView");
    QTest::mouseDClick(grid->viewport(), Qt::LeftButton, {}, grid->mapFromScene(340, 140));
    EXPECT_TRUE(comesToFront("patchViewerPage"));
    EXPECT_EQ(text("_locationLabel"), "Row: 1    Column: 3    Page:1");
    look("viewer");
    // Begins at row 1 again although that row has readings, and must complete the chart after the
    // viewer has come to the front.
    scanChart(1);
    EXPECT_TRUE(isMeasuredTruly({IlluminationMode_M0}));
}

TEST_F(HandHeld, LeavingDuringACalibrationRestoresTheCursor) {
    begin(device(), MeasurementMode_SingleScan);
    calibrateHandHeld();
    auto* const page = static_cast<SondorBaseMeasurementView*>(view());
    // Called directly, so a calibration begins that never reports its end. The check that follows
    // makes sure that there is a cursor to restore; Qt keeps override cursors for the whole
    // application, so one left behind would show on every page.
    page->deviceControllerDidBeginCalibration(
        CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor"));
    ASSERT_NE(QApplication::overrideCursor(), nullptr);
    window->onWorkflowButtonPressed(WorkflowStep_TestChart);
    EXPECT_EQ(QApplication::overrideCursor(), nullptr);
}

class BasicHandHeld : public HandHeld {
protected:
    // HandHeld has no constructor of its own; the flag goes to the one it inherits from
    // MeasuringTest.
    BasicHandHeld()
        : HandHeld(true) {}
};

TEST_F(BasicHandHeld, LeadsFromConnectingToMeasuring) {
    // Pulled before begin, so that the sequence opens with the page for connecting.
    operate("Sondor", "unplug");
    begin(device(), MeasurementMode_SingleScan, 130, TestChartColorSpace_RGB, {}, WorkflowType_PrinterProfileEasy);
    const auto comes = [&](const char* page) {
        const bool hasCome = waitFor([&] { return control(page)->isVisible(); });
        look(page);
        return hasCome;
    };
    EXPECT_TRUE(comes("connectionPage"));
    operate("Sondor", "plug\ntile");
    ASSERT_TRUE(waitFor([&] { return control("calibrateButton")->isEnabled(); }));
    // Sets the step by hand on the shared controller, so the page for calibrating is due whatever
    // the instrument reports. The wait above makes sure that it is connected by then.
    CorvaneDevice::DeviceController::sharedDeviceControllerWithName("Sondor")->setCurrentStep(
        CorvaneDevice::Step_CalibrationNeeded, true);
    EXPECT_TRUE(comes("calibrationPage"));
    push("calibrateBtn");
    EXPECT_TRUE(comes("instructionsPage"));
    operate("Sondor", "sheet");
    // The stroke itself leads from the instructions to the measurement, and its readings must not
    // be lost on the way.
    stroke(place(1, 1));
    EXPECT_TRUE(comes("measurementPage"));
    EXPECT_GT(measuredCount(), 0);

    window->onHomeButtonClicked(); // and No to the question
    EXPECT_THAT(messages, testing::ElementsAre(HasSubstr("have not been saved")));
    EXPECT_TRUE(view()->isVisible());
}

} // namespace
