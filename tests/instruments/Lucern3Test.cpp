// The display colorimeter and a page that measures the screen with it.
#include "Page.h"

#include "instruments/Lucern3DeviceController.h"

#include <gmock/gmock.h>

using namespace testing;

namespace {

// A page and the shared colorimeter, started afresh with a white screen before each test. Nothing
// is driven from the page's steps here; the tests call the colorimeter themselves.
class Lucern3 : public Test {
protected:
    void SetUp() override {
        ASSERT_TRUE(waitFor([&] { return colorimeter.device() != nullptr; }));
        page.open();
        colorimeter.restartWorkflow();
        operate("lucern3", "screen 255 255 255");
    }
    // Waits for exactly one reading and uses it up, so that the next call waits for a new one. The
    // answer -1 on a timeout is far from any value the tests expect.
    double luminance() {
        if (!waitFor([&] { return page.measurements.size() == 1; }))
            return -1;
        // Copied, because the list it lies in is cleared before it is read. In XYZ the value at
        // index 1 is Y, the luminance.
        const Measurement reading = page.measurements.front().front();
        page.measurements.clear();
        return reading.representationForColorspace("XYZ").values()[1];
    }
    std::string attribute(const std::string& key) const { return colorimeter.device()->stringAttributeForKey(key); }

    Lucern3DeviceController& colorimeter =
        dynamic_cast<Lucern3DeviceController&>(*DeviceController::sharedDeviceControllerWithName(DeviceLucern3));
    Lucern3Page page;
};

} // namespace

TEST_F(Lucern3, MeasuresTheScreen) {
    EXPECT_TRUE(colorimeter.isLucernDevice());
    EXPECT_EQ(colorimeter.calibrationStatus(), 1);
    colorimeter.runNextStep();
    colorimeter.measure();
    EXPECT_NEAR(luminance(), 250, 0.5);

    operate("lucern3", "diffuser on");
    // The mode must change by itself when the diffuser is moved, and once for each move.
    EXPECT_TRUE(waitFor([&] { return page.modes == std::vector<std::string>{DeviceModeSingleAmbient}; }));
    operate("lucern3", "diffuser off");
    EXPECT_TRUE(waitFor([&] { return page.modes.size() == 2; }));
}

TEST_F(Lucern3, ChoosesAFactoryCalibrationBeforeItMeasures) {
    colorimeter.queryCalibrationMatrices();
    ASSERT_TRUE(waitFor([&] { return page.matrices.size() == 23; }));
    EXPECT_EQ(page.matrices.front(), "Generic Type 1");

    colorimeter.runNextStep();
    // One call does both: no measure() follows, and yet a reading arrives.
    EXPECT_TRUE(colorimeter.setCalibrationMatrixAndMeasure("Generic Type 12"));
    EXPECT_NEAR(luminance(), 250, 0.5);
    EXPECT_EQ(colorimeter.currentCalibrationMatrix(), "Generic Type 12");
    EXPECT_EQ(attribute(AttributeScreenMeasureMode), ScreenMeasureModeLCD);
    // Choosing the matrix in use again is answered with false.
    EXPECT_FALSE(colorimeter.setCalibrationMatrixAndMeasure("Generic Type 12")) << "it has that one";

    for (const auto& [matrix, mode] : std::map<std::string, std::string>{{"Generic Type 2", ScreenMeasureModeCRT},
                                                                         {"Generic Type 17", ScreenMeasureModeBurst},
                                                                         {"__Generic CMF__", ScreenMeasureModeLCD}}) {
        colorimeter.setScreenMeasureMode(matrix);
        // C++17 lambdas cannot capture a structured binding by its name, hence the copy made in
        // the capture.
        EXPECT_TRUE(waitFor([&, mode = mode] { return attribute(AttributeScreenMeasureMode) == mode; })) << matrix;
    }
}

// A measurement that was about to follow must not come with a later command.
TEST_F(Lucern3, TroubleEndsWhatWasPlanned) {
    colorimeter.runNextStep();
    // Sends another light command and proves that no reading comes after it. The step is put back
    // to measuring, so that a measurement left over from before would be free to start.
    const auto light = [&] {
        page.measurements.clear();
        colorimeter.setCurrentStep(Step_MeasureSpots, false);
        colorimeter.setLEDIdle();
        colorimeter.queryCalibrationMatrices(); // answered after anything that the light would start
        // Emptied after the query is sent, so that only its answer can end the wait.
        page.matrices.clear();
        EXPECT_TRUE(waitFor([&] { return !page.matrices.empty(); }));
        EXPECT_THAT(page.measurements, IsEmpty());
    };
    // The order fails the light command that measure() sends first, so the measurement planned
    // after it must be dropped.
    operate("lucern3", "fail SetLED 3");
    colorimeter.measure();
    EXPECT_TRUE(page.reaches(Step_Error));
    EXPECT_THAT(page.errors, ElementsAre(3));
    light();

    colorimeter.measure();
    // The same with the instrument gone between the command and its answer.
    operate("lucern3", "unplug");
    EXPECT_TRUE(page.reaches(Step_Offline));
    // Asked for while offline, this one must not be made up for when the instrument returns.
    colorimeter.measure();
    operate("lucern3", "plug");
    EXPECT_TRUE(page.reaches(Step_Online));
    light();
}
