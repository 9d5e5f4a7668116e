// The chart reader and a page that measures charts with it.
#include "Chart.h"
#include "Page.h"

#include "instruments/FeedraDeviceController.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

// The page answers each step it hears of with the matching call to the reader, and the tests push
// on with runNextStep where the workflow waits for the user. The reader is shared between tests,
// while the page and the chart's description are new for each.
class Feedra : public Test {
protected:
    void SetUp() override {
        // The reader may still hold the sheet of the test before, so it is emptied, and the test
        // waits until the controller knows that.
        operate("Feedra", "eject");
        ASSERT_TRUE(waitFor([&] { return reader.device() && reader.device()->usable() && !reader.isChartInDevice(); }));
        chart.numberOfRows = Chart::ROWS;
        chart.numberOfColumns = Chart::COLUMNS;
        chart.chartWidth = 60.5;
        chart.patchWidth = chart.patchHeight = 8;
        // From one step to the next, as the page goes.
        page.open([this](int step) {
            if (step == Step_ReaderDescribeChart)
                reader.setTargetAttributes(chart);
            else if (step == Step_ReaderPrescan)
                reader.prescan();
            else if (step == Step_ReaderReady)
                reader.setMode(chart.multiPass ? DeviceModeScanningReflectanceDual : DeviceModeScanningReflectance);
            else if (step == Step_MeasureRows)
                reader.measure();
        });
    }

    // Up to the prescan, then up to the measured rows.
    void start() {
        reader.restart();
        reader.runNextStep();
    }
    void measure() {
        // The counts are taken before each push, because a second chart in the same test finds
        // those of the first. Waiting for more than before makes sure that the event belongs to
        // this chart.
        const int prescans = page.prescans;
        start();
        ASSERT_TRUE(waitFor([&] { return page.prescans > prescans; }));
        const std::size_t modes = page.modes.size();
        reader.runNextStep();
        ASSERT_TRUE(waitFor([&] { return page.modes.size() > modes; }));
        // Cleared before the last push, so that only the readings of this chart are collected.
        page.measurements.clear();
        reader.runNextStep();
    }
    // The reader sends several rows at once, and everything again for each lamp.
    void expectPage(int number, const QVector<eIlluminationMode>& passes) {
        ASSERT_TRUE(page.reaches(Step_ReaderMeasured));
        // How the rows are grouped on arrival doesn't matter, so the readings are joined into one
        // list. The order in it does: lamp by lamp, then row by row, then column by column. Page 2
        // has 4 + 4 + 2 = 10 patches, so three lamps make 30 readings.
        std::vector<Measurement> all;
        for (const auto& readings : page.measurements)
            all.insert(all.end(), readings.begin(), readings.end());
        auto reading = all.begin();
        for (const eIlluminationMode light : passes)
            for (int row = 0; row < Chart::ROWS; ++row)
                for (int column = 0; column < Chart::columnsOf(number, row); ++column, ++reading) {
                    // Stops before the end is dereferenced when there are too few readings; the
                    // check after the loops finds those too many.
                    ASSERT_NE(reading, all.end());
                    // Each reading must hold this one light, even when the chart is read under
                    // several.
                    EXPECT_TRUE(Chart::isPatch(*reading, number, row, column, {light}));
                    EXPECT_EQ(reading->representationAtIndex(0).intAttributeForKey("Column"), column);
                }
        EXPECT_EQ(reading, all.end());
    }

    // A cast to a reference throws if the controller is of another class, so the fixture never
    // works with a wrong one.
    FeedraDeviceController& reader =
        dynamic_cast<FeedraDeviceController&>(*DeviceController::sharedDeviceControllerWithName(DeviceFeedra));
    FeedraPage page;
    FeedraDeviceController::FeedraParameters chart;
};

} // namespace

TEST_F(Feedra, MeasuresAWholeChart) {
    EXPECT_TRUE(reader.hasM1());
    EXPECT_FALSE(reader.isXL());
    operate("Feedra", "insert page=1");
    measure();
    expectPage(1, {IlluminationMode_M2});
    // The width of 60.5 from the description must have reached the instrument as text.
    EXPECT_EQ(reader.device()->stringAttributeForKey(DeviceFeedraAttributeChartWidth), "60.5");

    // The same reader goes on with the other page, now with one pass for each lamp in the order
    // given below.
    chart.multiPass = true;
    operate("Feedra", "insert page=2");
    measure();
    expectPage(2, {IlluminationMode_M0, IlluminationMode_M2, IlluminationMode_M1});
}

TEST_F(Feedra, WaitsForAPageThatComesLateAndReadsItsBarCode) {
    // All that the fixture filled in is dropped, so the description sent holds just the wish to
    // use the bar code.
    chart = FeedraDeviceController::FeedraParameters();
    chart.useBarCode = true;
    start();
    EXPECT_TRUE(page.reaches(Step_ReaderInsertChart));
    operate("Feedra", "insert page=2");
    // Nobody pushes here: the inserted sheet alone must set the prescan going.
    ASSERT_TRUE(waitFor([&] { return page.prescans == 1; }));
    EXPECT_EQ(reader.barcodeChartName(), "2 chart");
    // The test gave no number of rows, and yet the reader knows the 3 rows of the sheet.
    EXPECT_EQ(reader.numberOfRowsInTarget(), Chart::ROWS);
}

// The reader is set back before an error is reported.
TEST_F(Feedra, Troubles) {
    // Each case orders its failure together with the sheet, and the error is the one the page must
    // get. A code of 0 is reported as well, and a second failure while setting back must not hide
    // the first or add to it.
    struct {
        const char* what;
        const char* action;
        int error;
    } const cases[] = {
        {"the paper is jammed", "insert page=1\nfail Measure 41", 41},
        {"an answer without readings", "insert page=1\nfail Measure 0", 0},
        {"no marks on the paper", "insert page=1\nfail Prescan 43", 43},
        {"the chart was pulled out", "insert page=1\nfail Prescan 19", 19},
        {"the setting back fails too", "insert page=1\nfail Measure 41\nfail SetAttribute 3", 41},
    };
    for (const auto& trouble : cases) {
        SCOPED_TRACE(trouble.what);
        // One page serves all cases, so what it heard in the round before is thrown away.
        page.errors.clear();
        page.steps.clear();
        operate("Feedra", trouble.action);
        ASSERT_TRUE(waitFor([&] { return reader.isChartInDevice(); }));
        start();
        // The condition also drives the workflow: each time it is asked, it may push one step on.
        // Resetting the count or the modes first makes sure that one event gives one push only,
        // and a failure at any stage ends the wait.
        EXPECT_TRUE(waitFor([&] {
            if (reader.currentStep() == Step_ReaderPrescan && page.prescans > 0) {
                page.prescans = 0;
                reader.runNextStep();
            } else if (reader.currentStep() == Step_ReaderReady && !page.modes.empty()) {
                page.modes.clear();
                reader.runNextStep();
            }
            return reader.currentStep() == Step_Error;
        }));
        // Exactly one error for each case, and no step may follow the error step.
        EXPECT_THAT(page.errors, ElementsAre(trouble.error));
        EXPECT_EQ(page.steps.back(), Step_Error);
    }

    // Nothing is known of the chart.
    chart = FeedraDeviceController::FeedraParameters();
    reader.setTargetAttributes(chart);
    page.errors.clear();
    // Without a description the error is there when the call returns, so nothing is waited for.
    reader.measure();
    EXPECT_THAT(page.errors, ElementsAre(-1));
}

TEST_F(Feedra, Cancels) {
    operate("Feedra", "insert page=1");
    ASSERT_TRUE(waitFor([&] { return reader.isChartInDevice(); }));
    // The page no longer answers the steps, so it cannot start a prescan or a measurement that
    // would mix with the cancelling.
    page.atStep = [](int) {};
    reader.cancelMeasure();
    EXPECT_TRUE(page.reaches(Step_ReaderCancelled));
    // The matcher ignores the order and all other steps; it only asks that the reader went through
    // the cancelling.
    EXPECT_THAT(page.steps, IsSupersetOf({int(Step_Cancelling)}));
}
