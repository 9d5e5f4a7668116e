// The scanning table and a page that measures charts with it.
#include "Chart.h"
#include "Page.h"

#include "foundation/MessageBox.h"
#include "instruments/GantrelDeviceController.h"
#include "vocabulary/WorkflowEnums.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

constexpr double PATCH = 8; // mm, width and height

// The page answers the steps for calibration, modes and target, and the tests press the corners
// through showCorners. The table is shared between tests and keeps its state; the page and the
// settings below are new for each.
class Gantrel : public Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(waitFor([&] { return table.device() && table.device()->usable(); }));
        // From one step to the next, as the page goes.
        page.open([this](int step) {
            if (step == Step_CalibrationNeeded) {
                table.calibrate();
            } else if (step == Step_TableSpotMode) {
                table.setMode(DeviceModeSingleReflectance);
                table.runNextStep();
            } else if (step == Step_TableTargetInfo) {
                table.setTargetInfo(Chart::ROWS, Chart::COLUMNS, false, measurementsPerSpot, 0);
            } else if (step == Step_TableScanMode) {
                table.setMode(mode);
                table.runNextStep();
            }
        });
    }

    // Up to the corners, which are pressed as the lines say.
    void showCorners(const QByteArray& first = "corner 1", const QByteArray& second = "corner 2",
                     const QByteArray& third = "corner 3") {
        // Starts from the beginning each time, so it also leads out of an error or a refused
        // chart. A failed ASSERT in here leaves only this function; the calling test goes on.
        table.restart();
        table.runNextStep();
        // The table may be calibrated already from an earlier run, so this part is done only when
        // it is asked for. The page starts the calibration itself; here it is awaited and the
        // workflow pushed on.
        if (table.currentStep() == Step_CalibrationNeeded) {
            ASSERT_TRUE(waitFor([&] { return page.calibrations.size() == 2; }));
            EXPECT_THAT(page.calibrations, ElementsAre("begun", "by button: 0"));
            table.runNextStep();
        }
        ASSERT_TRUE(page.reaches(Step_TableCorner1));
        // The foil must be on before the first corner is pressed; measurePage checks that it is
        // off again afterwards.
        ASSERT_TRUE(waitFor([&] {
            return table.device()->stringAttributeForKey(DeviceAttributesGantrelEnableElectrostaticFoil) == "yes";
        }));
        // Each press waits for the step that asks for it, so that it counts for its own corner.
        operate("Gantrel", first);
        ASSERT_TRUE(page.reaches(Step_TableCorner2));
        operate("Gantrel", second);
        ASSERT_TRUE(page.reaches(Step_TableCorner3));
        operate("Gantrel", third);
        ASSERT_TRUE(page.reaches(Step_MeasureRows));
    }
    bool isRectangle(eWorkflowType type = WorkflowType_PrinterProfilePro) {
        // Beside the answer, the call leaves its reason in dimensionError, which the tests look at
        // afterwards.
        return table.pointsFormRectangle(PATCH, PATCH, type, dimensionError);
    }
    // Measures the page that lies on the table, and answers which one it is.
    int measurePage(const QVector<eIlluminationMode>& lights) {
        showCorners();
        EXPECT_TRUE(isRectangle());
        // Older rows are dropped, since the count and the row numbers below start from 0.
        page.measurements.clear();
        table.measure();
        EXPECT_TRUE(page.reaches(Step_TableMeasured));
        EXPECT_EQ(page.measurements.size(), unsigned(Chart::ROWS));
        // No two patches look alike, so the first one tells the pages apart. Anything but page 1
        // is taken for page 2, and the checks of the rows then show whether that holds. The calls
        // to at() throw if nothing arrived, as the EXPECT before them does not stop.
        const int number = Chart::isPatch(page.measurements.at(0).at(0), 1, 0, 0, lights) ? 1 : 2;
        for (int row = 0; row < Chart::ROWS; ++row) {
            const std::vector<Measurement>& readings = page.measurements.at(row);
            // Stricter than isRow, which allows surplus readings: here the last row of page 2 must
            // have exactly 2.
            EXPECT_EQ(int(readings.size()), Chart::columnsOf(number, row));
            EXPECT_TRUE(Chart::isRow(readings, number, row, lights));
            EXPECT_EQ(readings.back().representationAtIndex(0).intAttributeForKey("Row"), row);
        }
        EXPECT_TRUE(waitFor([&] { return page.attributes[DeviceAttributesGantrelEnableElectrostaticFoil] == "no"; }));
        return number;
    }

    GantrelDeviceController& table =
        dynamic_cast<GantrelDeviceController&>(*DeviceController::sharedDeviceControllerWithName(DeviceGantrel));
    Page<IDeviceControllerListener> page{DeviceGantrel};
    std::string mode = DeviceModeScanningReflectance;
    int measurementsPerSpot = 0;
    DeviceController::DeviceDimensionError dimensionError{};
};

} // namespace

TEST_F(Gantrel, MeasuresAWholeChart) {
    EXPECT_TRUE(table.isGantrelGen2() && table.supportDualScan());
    EXPECT_FALSE(table.hasUVCutFilter());
    const int first = measurePage({IlluminationMode_M0});

    // The next one row by row, under all lamps
    mode = DeviceModeScanningReflectanceDual;
    measurementsPerSpot = 2;
    // The second call must find the other page on the table; its rows are checked inside the call.
    EXPECT_NE(measurePage({IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2}), first);
}

TEST_F(Gantrel, CancelsAfterTheRow) {
    // With one measurement for each spot the table goes row by row, which gives the cancelling a
    // place to take effect.
    measurementsPerSpot = 1;
    showCorners();
    table.measure();
    // Called while the first row is under way. That row is still finished and delivered, and the
    // next is not begun, so exactly one arrives.
    table.cancelMeasure();
    EXPECT_TRUE(page.reaches(Step_TableCancelled));
    EXPECT_THAT(page.measurements, SizeIs(1));
    EXPECT_THAT(page.steps, IsSupersetOf({int(Step_Cancelling)}));
}

TEST_F(Gantrel, RefusesWrongCorners) {
    // The offsets move a pressed corner away from its mark. A chart of the profile workflow is
    // held to its expected size: 20.9 passes and 21.1 is refused with error 1. In the other
    // workflow any size will do, but the corners must still form a rectangle, or the error is 0.
    struct {
        const char* what;
        const char *second, *third;
        eWorkflowType type;
        bool fits;
        int error;
    } const cases[] = {
        {"right", "corner 2", "corner 3", WorkflowType_PrinterProfilePro, true, -1},
        {"less than 20 mm off", "corner 2 dy=20.9", "corner 3 dy=20.9", WorkflowType_PrinterProfilePro, true, -1},
        {"too long", "corner 2 dy=21.1", "corner 3 dy=21.1", WorkflowType_PrinterProfilePro, false, 1},
        {"too wide", "corner 2", "corner 3 dx=21.1", WorkflowType_PrinterProfilePro, false, 1},
        {"any size for foreign charts", "corner 2 dy=50", "corner 3 dy=50", WorkflowType_MeasureChart, true, -1},
        {"askew", "corner 2", "corner 3 dy=6", WorkflowType_MeasureChart, false, 0},
        {"sharp: a side is longer than the diagonal", "corner 2 dy=76", "corner 3 dx=14 dy=-4",
         WorkflowType_MeasureChart, false, 0},
        {"all the same", "corner 1", "corner 1", WorkflowType_MeasureChart, false, 0},
    };
    for (const auto& corners : cases) {
        SCOPED_TRACE(corners.what);
        showCorners("corner 1", corners.second, corners.third);
        // Set to -1 before the check, so that a corner set that fits can be seen to leave it
        // untouched.
        dimensionError = DeviceController::DeviceDimensionError(-1);
        EXPECT_EQ(isRectangle(corners.type), corners.fits);
        EXPECT_EQ(dimensionError, corners.error);
        // A refusal sends the workflow back to the target's description, while a good rectangle
        // leaves it ready to measure.
        EXPECT_EQ(table.currentStep(), corners.fits ? Step_MeasureRows : Step_TableTargetInfo);
    }
}

// "Continue anyway"
TEST_F(Gantrel, MeasuresAlthoughTheCornersWereRefused) {
    measurementsPerSpot = 1;
    showCorners("corner 1", "corner 2", "corner 3 dx=40");
    // This refusal moves the step back, and measuring must still work from there.
    ASSERT_FALSE(isRectangle());
    // Runs whenever readings arrive. The table's row must agree with the number of rows that the
    // page holds, and the step must be that of measuring again despite the refusal.
    page.atReadings = [&] {
        EXPECT_EQ(table.currentMeasureRow(), int(page.measurements.size()));
        EXPECT_EQ(table.currentStep(), Step_MeasureRows);
    };
    table.measure();
    EXPECT_TRUE(page.reaches(Step_TableMeasured));
    EXPECT_THAT(page.measurements, SizeIs(Chart::ROWS));
}

TEST_F(Gantrel, Troubles) {
    showCorners();
    operate("Gantrel", "fail Measure 36");
    table.measure();
    // The failure of the only measurement ordered must end in the error step and be reported once.
    EXPECT_TRUE(page.reaches(Step_Error));
    EXPECT_THAT(page.errors, ElementsAre(36));

    // Unplugged between two rows
    measurementsPerSpot = 1;
    showCorners();
    page.measurements.clear();
    // Pulls the plug from within the first delivery, so the rest of the chart cannot come.
    page.atReadings = [] { operate("Gantrel", "unplug"); };
    // The page must not answer the steps any more, or it would lead the table on as soon as it is
    // back.
    page.atStep = [](int) {};
    table.measure();
    EXPECT_TRUE(page.reaches(Step_Offline));
    EXPECT_LT(page.measurements.size(), unsigned(Chart::ROWS));
    // Plugged in again also for the tests that follow, which wait for a usable table.
    operate("Gantrel", "plug");
    EXPECT_TRUE(page.reaches(Step_Online));
}

TEST_F(Gantrel, WarnsOfOldFirmwareOnce) {
    int boxes = 0;
    // Answers the box while this object lives, so that the test doesn't wait for a click.
    const MessageBox::ScopedAnswer answer([&](QMessageBox& box) {
        EXPECT_EQ(box.text(), "Your Gantrel table runs firmware version 1.06\n");
        ++boxes;
        return QMessageBox::Ok;
    });
    // Makes up an answer to a question that was never sent: the command is built only to create a
    // response from it. It carries the name and path of the table in use, so that the controller
    // takes the answer for its own, and one turn of the loop delivers it.
    const auto tableAnswers = [&](const std::string& firmware) {
        Command question("GetOption");
        YKDeviceCommandSetDeviceName(question.object<YKDeviceCommandRef>(), constant(DeviceGantrel));
        YKDeviceCommandSetDevicePath(question.object<YKDeviceCommandRef>(), constant(table.device()->path()));
        const Owned<YKDeviceCommandResponseRef> response(
            YKDeviceCommandResponseCreate(question.object<YKDeviceCommandRef>()));
        const Data data = Data::dataWithBytes(firmware.data(), YKIndex(firmware.size()));
        YKDeviceCommandResponseSetData(response.get(), data.object<YKDataRef>());
        YKDeviceCommandResponsePost(response.get());
        YKDeviceCenterRunLoopOnce(YKDeviceCenterGetDistributedCenter());
    };
    // Four answers, and one box in all: the repeated "262" must not bring up another.
    for (const char* firmware : {"263", "26", "262", "262"})
        tableAnswers(firmware);
    EXPECT_EQ(boxes, 1);
}
