/*
 * Takes a simulated compact instrument through a whole job: print a chart, calibrate, read its two
 * columns, then the same for the second chart that follows. print() ends on the measurement page,
 * and calibrate() and readColumns() work there, in that order. Between commands the tests wait for
 * the instrument's state or the page's message, because the device answers in its own time.
 */
#include "binding/DeviceControllerConstants.h"
#include "instruments/PindleDeviceController.h"
#include "printer_settings/Workshop.h"
#include "support/SimulatedInstruments.h"

#include <QLabel>

using namespace testing;

namespace {

const auto* const instruments =
    SimulatedInstruments::install("Sheet=$XDG_DATA_HOME/Corvane\n[ColorPindle]\nSerial=5000001\n");

class SimulatedPindle : public Workshop {
protected:
    SimulatedPindle()
        : Workshop(true) {}

    void print() const {
        go(WorkflowStep_EasyModePrinterSelect);
        QAbstractButton* const save = control<QAbstractButton>("_btnSaveAs");
        save->setObjectName("saveImage");
        // Counts on through the calls, so the second print gets chart2.eps and doesn't meet the
        // file of the first.
        static int count = 0;
        pressAndName("saveImage", folder.filePath(QStringLiteral("chart%1.eps").arg(++count)), "eps");
        // The next print() looks for the button under this name again.
        save->setObjectName("_btnSaveAs");
        go(WorkflowStep_Measurement);
    }

    static void calibrate() {
        const auto* const instrument = CorvaneDevice::DeviceController::sharedDeviceControllerWithName(
            CorvaneDevice::DeviceControllerConstants::DevicePindle);
        ASSERT_TRUE(waitFor([&] { return instrument->currentStep() == CorvaneDevice::Step_CalibrationNeeded; }));
        operate("ColorPindle", "dial WhiteTile");
        // On the white tile no mode is offered. Waiting for that shows that the turned dial has
        // been noticed before the button is pressed.
        ASSERT_TRUE(waitFor([&] { return instrument->getAvailableModes().empty(); }));
        operate("ColorPindle", "press");
        ASSERT_TRUE(waitFor([&] { return instrument->calibrationStatus() == 1; }));
        operate("ColorPindle", "dial Substrate"); // which is for spots until the page asks for rows
        ASSERT_TRUE(waitFor([&] {
            return !instrument->getAvailableModes().empty() &&
                   instrument->mode() == CorvaneDevice::DeviceControllerConstants::DeviceModeScanningReflectance &&
                   instrument->currentStep() == CorvaneDevice::Step_MeasureRows;
        }));
    }
    bool says(const char* words) const {
        return waitFor([&] { return part<QLabel>("_messageLabel")->text().contains(words); });
    }
    void readColumns() const {
        ASSERT_EQ(chart().getNumberColumns(), 2);
        for (const char* const column : {"column A on", "column B on"}) {
            ASSERT_TRUE(says(column)) << column;
            // The first press fails and the page must ask for the same column again; the second
            // press reads it.
            operate("ColorPindle", "fail 9\npress");
            ASSERT_TRUE(says("rescan"));
            operate("ColorPindle", "press");
        }
    }
};

} // namespace

TEST_F(SimulatedPindle, ReadsBothCharts) {
    if (!qEnvironmentVariableIsSet("TW_BEHIND_SERVICE"))
        GTEST_SKIP() << "only the device service has this instrument";
    click("btnPindlePrinterProfiling");
    print();
    photograph("compactWaits");
    ASSERT_NO_FATAL_FAILURE(calibrate());
    ASSERT_NO_FATAL_FAILURE(readColumns());
    ASSERT_TRUE(says("print the second chart"));
    EXPECT_FALSE(chart().hasAtLeastOneMeasuredColor());

    go(WorkflowStep_EasyModePrinterSelect);
    go(WorkflowStep_Measurement);
    ASSERT_TRUE(says("column A on"));
    // The old sheet is still under the instrument while the page expects the new one. Both scans
    // must be refused, each with its own message, and leave no reading.
    for (const char* const refusal : {"not the colors of column A", "could not be read"}) { // of the first chart
        operate("ColorPindle", "press");
        ASSERT_TRUE(says(refusal));
    }
    EXPECT_FALSE(chart().hasAtLeastOneMeasuredColor());

    print();
    // Each patch gets the same gray here. The page must still begin with column A and not take the
    // chart for finished.
    for (YKCT::Patch& patch : MeasurementModel::current().getPatchesInMeasureOrder()) // as an earlier print was read
        patch.addMeasuredColor(IlluminationMode_M0,
                               new YKCT::SpectralColorValue(Press().spectrum({0, 0, 0, 50}), CalibrationStandard_YKGA));
    photograph("compactBegins");
    ASSERT_NO_FATAL_FAILURE(readColumns());
    ASSERT_TRUE(says("completed successfully"));
    photograph("compactMeasured");
    const Press press;
    // Gray readings left over in the patches would give a profile far worse than this.
    EXPECT_LT(mean(press.errors(build(), press.colours(3, 300))), 1);
    EXPECT_THAT(messages, IsEmpty());
}
