// The hand-held spectrophotometer and a page that measures charts with it.
#include "Chart.h"
#include "Page.h"

#include "foundation/MessageBox.h"
#include "instruments/SondorDeviceController.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

// What a row must carry after a plain scan, and after the forward pass of a dual one.
const QVector<eIlluminationMode> M0{IlluminationMode_M0};
// What a row must carry once the backward pass of a dual scan is in.
const QVector<eIlluminationMode> ALL{IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2};

// The controller is shared by name and not built for each test, so calibration and mode can carry
// over. prepare() brings it to a known step, and press() then yields readings or an error.
class Sondor : public Test {
protected:
    void SetUp() override {
        // The fixture binds to the real controller, whose device appears some time later. If it
        // does not, this ASSERT keeps the test body from running.
        ASSERT_TRUE(waitFor([&] { return sondor.device() && sondor.device()->usable(); }));
        // From one step to the next, as the page goes.
        page.open([this](int step) {
            // Only these three steps are answered. At any other, such as calibration, measuring or
            // an error, the workflow rests until the test itself goes on.
            if (step == Step_Online)
                sondor.runNextStep();
            else if (step == Step_ClearCalibration)
                sondor.clearCalibration(false);
            else if (step == Step_SetMode)
                sondor.setMeasurementMode(mode);
        });
    }

    // Until the instrument waits for its button.
    void prepare(const std::string& wanted) {
        // Must be set before the restart, because the reaction to Step_SetMode reads it.
        mode = wanted;
        page.steps.clear();
        sondor.restartWorkflow();
        const auto isReady = [&] { return sondor.currentStep() >= 2 && sondor.currentStep() <= 4; };
        ASSERT_TRUE(waitFor(isReady));
        if (sondor.currentStep() != Step_CalibrationNeeded)
            return;
        operate("Sondor", "tile");
        // Cleared so that two entries can only mean this calibration, begun and finished.
        page.calibrations.clear();
        sondor.calibrate();
        ASSERT_TRUE(waitFor([&] { return page.calibrations.size() == 2; }));
        EXPECT_THAT(page.calibrations, ElementsAre("begun", "by page: 0"));
        operate("Sondor", "sheet");
        // Calibrating does not leave Step_CalibrationNeeded by itself here; this call moves on to
        // the measuring step.
        sondor.runNextStep();
    }

    // One press of the instrument's button, and what comes of it: readings, or none and an error.
    std::vector<Measurement> press(const QByteArray& action) {
        // Old readings or errors would end the wait below before the instrument has answered this
        // press.
        page.measurements.clear();
        page.errors.clear();
        operate("Sondor", action);
        EXPECT_TRUE(waitFor([&] { return !page.measurements.empty() || !page.errors.empty(); }));
        // Only the first set of readings is returned. An error gives an empty vector, and the code
        // is then found in page.errors.
        return page.measurements.empty() ? std::vector<Measurement>() : page.measurements.front();
    }
    std::vector<Measurement> pressOnRow(int page, int row) {
        // Rows count from 0 in the tests and from 1 in the action, so row 0 becomes "row=1"; pages
        // count from 1 in both. The parameter hides the member named page.
        return press("press page=" + QByteArray::number(page) + " row=" + QByteArray::number(row + 1));
    }
    void scanNext(eScanningDirection direction) {
        sondor.setOBCScanningDirection(direction);
        // A press before the controller reports the new direction could still count for the old
        // one.
        ASSERT_TRUE(waitFor([&] { return sondor.scanningDirection() == direction; }));
    }

    // A cast to a reference throws std::bad_cast if the controller is of another class, so the
    // fixture cannot be built with a wrong one.
    SondorGen2DeviceController& sondor =
        dynamic_cast<SondorGen2DeviceController&>(*DeviceController::sharedDeviceControllerWithName(DeviceSondor));
    SondorPage page;
    std::string mode = DeviceModeSingleReflectance;
};

} // namespace

TEST_F(Sondor, CalibratesChangesModesAndMeasures) {
    EXPECT_EQ(sondor.getSerialNumber(), "1000001");
    EXPECT_TRUE(sondor.isSondorGen2() && sondor.supportDualScan() && sondor.hasAmbientLight());
    EXPECT_FALSE(sondor.hasUVCutFilter());
    EXPECT_EQ(sondor.getIlluminationMode(), IlluminationMode_M0);

    // Forces the calibration branch of prepare(), so that the complete list of steps can be
    // checked after it.
    sondor.clearCalibration(true);
    ASSERT_TRUE(waitFor([&] { return sondor.needsCalibration() && sondor.currentStep() == Step_CalibrationNeeded; }));
    prepare(DeviceModeSingleReflectance);
    // The list starts at the restart, as prepare() clears it just before. The page answers the
    // first three steps, prepare() the fourth.
    EXPECT_THAT(page.steps, ElementsAre(Step_Online, Step_ClearCalibration, Step_SetMode, Step_CalibrationNeeded,
                                        Step_MeasureSpots));
    // A spot mode gives one reading for a press, a scanning mode one for each column of the chart.
    struct {
        std::string mode;
        int step;
        std::string kind;
        unsigned readings;
    } const cases[] = {
        {DeviceModeSingleReflectance, Step_MeasureSpots, "Reflective", 1},
        {DeviceModeSingleDual, Step_MeasureSpots, "Reflective", 1},
        {DeviceModeSingleEmission, Step_MeasureSpots, "Emissive", 1},
        {DeviceModeSingleAmbient, Step_MeasureSpots, "Ambient", 1},
        {DeviceModeScanningReflectance, Step_MeasureRows, "Reflective", Chart::COLUMNS},
    };
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.mode);
        prepare(expected.mode);
        EXPECT_EQ(page.modes.back(), expected.mode);
        EXPECT_EQ(sondor.currentStep(), expected.step);
        const std::vector<Measurement> readings = press("press");
        ASSERT_EQ(readings.size(), expected.readings);
        EXPECT_EQ(readings.front().mode(), expected.kind);
    }
    // Five cases, five presses: calibrations started by the page do not count as pressed.
    EXPECT_EQ(page.pressed, int(std::size(cases)));
}

TEST_F(Sondor, ScansAWholeChart) {
    prepare(DeviceModeScanningReflectance);
    for (int sheet = 1; sheet <= Chart::PAGES; ++sheet)
        for (int row = 0; row < Chart::ROWS; ++row)
            EXPECT_TRUE(Chart::isRow(pressOnRow(sheet, row), sheet, row, M0));
}

// Each row is drawn forward, then backward. The way back fails once: the row starts over.
TEST_F(Sondor, ScansAWholeChartTwiceWithAFailure) {
    prepare(DeviceModeScanningDual);
    bool failed = false;
    for (int sheet = 1; sheet <= Chart::PAGES; ++sheet)
        for (int row = 0; row < Chart::ROWS; ++row) {
            // The forward pass is expected to bring M0 alone, and the backward pass all three
            // conditions.
            scanNext(ScanningDirection_Forward);
            EXPECT_TRUE(Chart::isRow(pressOnRow(sheet, row), sheet, row, M0));
            scanNext(ScanningDirection_Backward);
            // std::exchange runs only when row is 1 and returns the old value, so the failure
            // happens on the first sheet and not again when the row is repeated.
            if (row == 1 && !std::exchange(failed, true)) {
                EXPECT_THAT(press("fail Measure 63\npress"), IsEmpty());
                EXPECT_THAT(page.errors, ElementsAre(63));
                EXPECT_TRUE(page.reaches(Step_Error));
                // The test does not ask for this direction: the controller has to go back to
                // forward by itself after the failure.
                EXPECT_TRUE(waitFor([&] { return sondor.scanningDirection() == ScanningDirection_Forward; }));
                sondor.runNextStep();
                ASSERT_TRUE(page.reaches(Step_MeasureRows));
                // Together with the loop's increment this repeats the row: 1 becomes 0 and then 1
                // again.
                --row;
                continue;
            }
            EXPECT_TRUE(Chart::isRow(pressOnRow(sheet, row), sheet, row, ALL));
        }
}

// Every case ends back at Step_MeasureRows, which is where the next one has to start.
TEST_F(Sondor, Troubles) {
    prepare(DeviceModeScanningReflectance);
    struct {
        const char* what;
        const char* action;
        int error;
    } const cases[] = {
        {"the strip can't be read", "fail Measure 25\npress", 25},
        {"the button was released too early", "press drop=4", 25},
        {"the instrument lies on a dirty tile", "fail Calibrate 11\ntile\npress\nsheet", 11},
        {"the diffuser is in the way", "fail Measure 54\npress", 54},
    };
    for (const auto& trouble : cases) {
        SCOPED_TRACE(trouble.what);
        EXPECT_THAT(press(trouble.action), IsEmpty());
        EXPECT_THAT(page.errors, ElementsAre(trouble.error));
        EXPECT_TRUE(page.reaches(Step_Error));
        sondor.runNextStep(); // the page tries again
        EXPECT_TRUE(page.reaches(Step_MeasureRows));
    }

    // The wrong row is no error of the instrument's: the page sees it by the colours, and says so on the instrument.
    EXPECT_TRUE(Chart::isRow(pressOnRow(1, 2), 1, 2, M0));
    sondor.setLedStatus(LedStatus_WrongRow);
    EXPECT_TRUE(waitFor([&] { return page.attributes[DeviceAttributesSondorIndicatorLed] == "MeasureWrongRow"; }));

    // Not calibrated any more
    sondor.clearCalibration(true);
    EXPECT_TRUE(page.reaches(Step_CalibrationNeeded));
    // Without a calibration the press must end in error 11, the same code as for the dirty tile
    // above.
    EXPECT_THAT(press("press"), IsEmpty());
    EXPECT_THAT(page.errors, ElementsAre(11));
}

TEST_F(Sondor, UnpluggedInTheMiddleOfARow) {
    prepare(DeviceModeScanningReflectance);
    // Emptied here so that the check after plugging in again shows that the interrupted row has
    // delivered nothing.
    page.measurements.clear();
    operate("Sondor", "press\nunplug");
    EXPECT_TRUE(page.reaches(Step_Offline));
    EXPECT_EQ(sondor.getSerialNumber(), "");
    EXPECT_EQ(sondor.calibrationStatus(), 0);
    sondor.measure(); // is dropped, and nothing waits for its answer

    operate("Sondor", "plug");
    // No one calls calibrate() here: the page's reaction takes the workflow through its first
    // steps, and the calibration from before must still hold.
    ASSERT_TRUE(page.reaches(Step_MeasureRows));
    EXPECT_THAT(page.measurements, IsEmpty());
    EXPECT_TRUE(Chart::isRow(pressOnRow(1, 0), 1, 0, M0));
}

TEST_F(Sondor, SeveralPages) {
    prepare(DeviceModeScanningReflectance);
    SondorPage late;
    late.open();
    EXPECT_THAT(late.steps, ElementsAre(Step_MeasureRows)) << "it finds the instrument as it is";
    // A second registration must neither report the step again nor lead to readings arriving
    // twice.
    sondor.registerDeviceControllerObserver(&late);
    EXPECT_THAT(late.steps, SizeIs(1)) << "it is registered once";

    pressOnRow(1, 0);
    EXPECT_THAT(late.measurements, SizeIs(1));

    // A page closes itself, and another one, when it hears a step.
    auto other = std::make_unique<SondorPage>();
    // This changes the controller's list of observers while the controller is going through it:
    // one page takes itself out and destroys another, whose destructor unregisters it too.
    late.atStep = [&](int) {
        sondor.unRegisterDeviceControllerObserver(&late);
        other.reset();
    };
    other->open();
    late.steps.clear();
    // The step is the current one already, and true has it reported all the same. The second call
    // must not reach the page that has left, hence one entry in late.steps.
    sondor.setCurrentStep(Step_MeasureRows, true);
    sondor.setCurrentStep(Step_MeasureRows, true);
    EXPECT_THAT(late.steps, SizeIs(1));
    EXPECT_FALSE(other);
}

TEST_F(Sondor, ItsLightAndItsOwnAttributes) {
    prepare(DeviceModeScanningDual);
    EXPECT_EQ(sondor.device()->stringAttributeForKey(IndicatorLedUnderAppControl), "true");
    sondor.setLedStatus(LedStatus_WaitForLeftScan);
    sondor.setRecognitionToPosition();
    sondor.setRecognitionColumnNumbers(Chart::COLUMNS);
    sondor.setAcceleratedMeasurementMode(true);
    // Waiting for the last setting is enough; the changes made before it are then expected to have
    // been reported.
    EXPECT_TRUE(waitFor([&] { return sondor.isAcceleratedMeasurementModeEnabled(); }));
    EXPECT_EQ(page.attributes[DeviceAttributesSondorIndicatorLed], "WaitForScanLeft");
    EXPECT_EQ(page.attributes[DeviceSondorRecognitionKey], DeviceSondorRecognitionPosition);
    EXPECT_EQ(page.attributes[DeviceSondorPatchesPerLine], "4");
    // Put back because the controller is shared with the other tests.
    sondor.setAcceleratedMeasurementMode(false);
    sondor.setRecognitionColumnNumbers(0);

    int boxes = 0;
    // Answers the message box in place of a user, who would otherwise have to close it, for as
    // long as this object lives.
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        EXPECT_EQ(box.text(), "A precision calibration is necessary.\n This process can take several minutes.");
        ++boxes;
        return QMessageBox::Ok;
    });
    sondor.simulateLampRestore();
    EXPECT_TRUE(waitFor([&] { return boxes == 1; }));
}
