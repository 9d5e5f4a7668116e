#include "Run.h"

#include "binding/DeviceControllerConstants.h"
#include "colour/RgbColorValue.h"
#include "display/measurement/BaseDisplayController.h"
#include "display/measurement/DisplayDeviceFactory.h"
#include "display/measurement/DisplayMeasureTestPatchesView.h"
#include "display/measurement/LuminanceCompletion.h"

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
        painted = page()->grab().toImage().pixelColor(page()->rect().center());
        QMetaObject::invokeMethod(
            this, [this] { _luminanceCompletion->execute(1); }, Qt::QueuedConnection);
    }
    static DisplayStepView* page() {
        for (QWidget* const window : QApplication::topLevelWidgets())
            if (auto* const found = qobject_cast<DisplayStepView*>(window); found && found->isVisible())
                return found;
        return nullptr;
    }

    double luminance = 0;
    QColor painted;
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
    EXPECT_EQ(controller.painted, QColor(10, 20, 30));
    EXPECT_TRUE(says("Patch 3 of"));
    testPatches->detachInstrument();
    testPatches->hidePage();
}

} // namespace
