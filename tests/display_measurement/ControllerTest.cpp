/*
 * Checks what the program asks of a display controller, with a small controller that records calls
 * in place of real hardware. It notes the wanted luminance, the colour the page shows meanwhile
 * and the readings for the uniformity correction, and the tests compare these with what they put
 * in. One test has the instrument fail, one runs the patch page and one fills a 3x3 grid without
 * measuring.
 */
#include "Run.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/RgbColorValue.h"
#include "display/control/UniformityCorrectionModel.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayDeviceFactory.h"
#include "display/measurement/DisplayMeasureTestPatchesView.h"
#include "display/measurement/LuminanceCompletion.h"
#include "records/DisplayMeasurementInfo.h"

#include <QSignalSpy>

namespace {

// Can do what every monitor must, and sets its luminance at once.
class PlainController : public BaseDisplayController {
public:
    explicit PlainController(DisplayProfileOptionsInfo& options)
        : BaseDisplayController(options, CorvaneDevice::DeviceControllerConstants::DeviceLucern3) {}

    bool initializeCalibration() override { return true; }
    void startCalibration() override {}
    void calibrateLuminance(double wanted) override {
        luminance = wanted;
        YKCT::RgbColorValue color(10, 20, 30);
        emit sgDisplayColor(color);
        // The grab relies on the signal being handled by the time emit returns, so that the page
        // already shows the colour. A page must be visible here, as the result of page() is used
        // directly.
        painted = page()->grab().toImage().pixelColor(page()->rect().center());
        // Completion is posted to the event loop, so it runs only after this call has returned to
        // its caller.
        QMetaObject::invokeMethod(this, [this] { _luminanceCompletion->execute(1); }, Qt::QueuedConnection);
    }
    static DisplayStepView* page() {
        for (QWidget* const window : QApplication::topLevelWidgets())
            if (auto* const found = qobject_cast<DisplayStepView*>(window); found && found->isVisible())
                return found;
        return nullptr;
    }

    bool setUniformityPrimaryMeasurements(QVector<_YKColor*>&, QVector<_YKColor*>& measured) override {
        primaries = luminances(measured);
        return true;
    }
    bool setUniformityGridMeasurements(unsigned long, unsigned long, QVector<_YKColor*>&,
                                       QVector<_YKColor*>& measured) override {
        grid = luminances(measured);
        return true;
    }
    bool applyUniformityCorrection() override { return true; }
    // Takes the second coordinate, which is the luminance Y for the XYZ values stored by the
    // tests. The unique_ptr takes over the object that the factory returns and deletes it once the
    // number is read.
    static std::vector<double> luminances(const QVector<_YKColor*>& colors) {
        std::vector<double> found;
        for (_YKColor* const color : colors)
            found.push_back(
                std::unique_ptr<YKCT::ColorValue>(YKCT::ColorValue::colorValueFactory(color))->coordinates()[1]);
        return found;
    }

    double luminance = 0;
    QColor painted;
    std::vector<double> primaries, grid;
};

class MonitorController : public RunTest {
protected:
    PlainController controller{options};
};

TEST_F(MonitorController, TellsOnceThatTheInstrumentIsGone) {
    QSignalSpy gone(&controller, &BaseDisplayController::sgDeviceOffScreen);
    controller.attachInstrument();
    operate("lucern3", "fail SetLED 61");
    operate("lucern3", "unplug");
    ASSERT_TRUE(waitFor([&] { return !gone.isEmpty(); }));
    // The same failure is reported a second time by hand. The wait afterwards lets a signal that
    // is still queued arrive before they are counted.
    controller.deviceControllerDidReceiveError(nullptr, 61);
    QTest::qWait(20);
    EXPECT_EQ(gone.size(), 1);
    operate("lucern3", "plug");
    controller.detachInstrument();
}

TEST_F(MonitorController, SetsTheLuminanceBeforeTheFirstPatch) {
    goToMeasurement("btnDisplayProfiling");
    const std::unique_ptr<DisplayDeviceFactory> pages =
        std::make_unique<DisplayDeviceFactory>(&services->displayModels);
    auto* const testPatches = static_cast<DisplayMeasureTestPatchesView*>(pages->DisplayMeasureTestPatchesPage());
    options._useLinearVideoLuts = true;
    testPatches->restoreLuminance(&controller);
    testPatches->showPage(PageAction_Forward);
    testPatches->attachInstrument();
    EXPECT_EQ(controller.luminance, 120);
    // The middle of the page had the controller's colour and not a patch when the luminance was
    // set.
    EXPECT_EQ(controller.painted, QColor(10, 20, 30));
    EXPECT_TRUE(says("Patch 3 of"));
    testPatches->detachInstrument();
    testPatches->hidePage();
}

TEST_F(MonitorController, LearnsWhereTheScreenIsDark) {
    const auto measured = [](YKCT::Patch patch, double luminance) {
        patch.setMeasuredColor(IlluminationMode_Emissive,
                               new YKCT::XYZColorValue(0.95 * luminance, luminance, 1.09 * luminance));
        return patch;
    };
    YKCT::Patch white;
    white.addTargetColor(YKCT::RgbColorValue(255, 255, 255));
    DisplayMeasurementInfo measurements;
    UniformityCorrectionModel correction(options, measurements);
    options._uniformityCorrection = UniformityGrid_3x3;
    DisplayUniformityModel& grid = correction.emptyGrid();
    ASSERT_EQ(grid.cellCount(), 9);
    // Each cell gets a luminance of its own, 100 for the first to 108 for the ninth, so the
    // comparison below also shows that their order is kept.
    for (int i = 0; i < 9; ++i)
        grid.storeCell(i, {{GrayLevel_White, measured(grid.record().uniformityPatches[i][GrayLevel_White], 100 + i)}});
    // The refused attempt must leave the wanted grid set, otherwise the second attempt, with the
    // white of 120 added, would have nothing to correct.
    EXPECT_FALSE(correction.applyUniformityCorrection(&controller)) << "the primaries are missing";

    measurements.setUniformityMeasurements({measured(white, 120)});
    EXPECT_TRUE(correction.applyUniformityCorrection(&controller));
    EXPECT_THAT(controller.primaries, testing::ElementsAre(120));
    EXPECT_THAT(controller.grid, testing::ElementsAre(100, 101, 102, 103, 104, 105, 106, 107, 108));
    EXPECT_EQ(options._uniformityCorrection, UniformityGrid_None) << "it is made once";
}

} // namespace
