/*
 * Takes one reading of another display or of the ambient light through the measuring widget, and
 * checks how raw XYZ readings become colours. The parametrized tests run once for each of the two
 * instruments: the constructor sets the instrument up, open builds the widget and brings it to the
 * point where it can measure, and measure takes the reading that a test then keeps or saves. The
 * two Readings tests use neither widget nor instrument and hand computed values straight to the
 * conversions.
 */
#include "Run.h"

#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"
#include "colour/RgbColorValue.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/Readings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkspaceUtilities.h"

#include <QInputDialog>
#include <QLabel>
#include <QPushButton>
#include <QSignalSpy>
#include <QTimer>
#include <cmath>

// One reading for a target: of another display, of the light at the desk.

namespace {

class SingleMeasurement : public testing::TestWithParam<MeasurementDevice> {
protected:
    SingleMeasurement() { operate(isColorimeter() ? "lucern3" : "Sondor", isColorimeter() ? "diffuser off" : "tile"); }

    static bool isColorimeter() { return GetParam() == MeasurementDevice_Lucern3; }

    void open(DisplayPatchMeasureDelegate& request, eMeasureMode mode) {
        widget.reset(DeviceDisplayMeasurementBase::factory(&request, GetParam(), mode));
        ready = std::make_unique<QSignalSpy>(widget.get(), &DeviceDisplayMeasurementBase::sgDeviceCalibrationChanged);
        widget->init();
        widget->show();
        // The constructor left the diffuser off, which suits a display. For ambient light it has
        // to be on before the wait below begins.
        if (mode == MeasureMode_Ambient && isColorimeter())
            operate("lucern3", "diffuser on");
        // The button for calibration may appear at any moment while this waits, so the condition
        // itself clicks it whenever it shows. The wait ends once measuring is possible.
        ASSERT_TRUE(waitFor([this] {
            if (button("btnCalibrate")->isVisible())
                button("btnCalibrate")->click();
            return button("btnMeasure")->isEnabled();
        }));
    }
    QPushButton* button(const char* name) const { return widget->findChild<QPushButton*>(QLatin1String(name)); }
    static bool showsPatch() {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return std::any_of(windows.begin(), windows.end(), [](const QWidget* window) {
            return window->isVisible() && window->objectName() == "DisplayPatchWindow";
        });
    }
    // A reading is complete when it can be kept and another one can begin. After a failure the
    // button for keeping stays disabled, so this would wait in vain; the test of a failure clicks
    // the button itself for that reason.
    bool measure() {
        button("btnMeasure")->click();
        return waitFor([this] { return button("btnKeep")->isEnabled() && button("btnMeasure")->isEnabled(); });
    }

    const Delay::ScopedScale noWaiting{0};
    std::unique_ptr<DeviceDisplayMeasurementBase> widget;
    std::unique_ptr<QSignalSpy> ready;
};

TEST_P(SingleMeasurement, HandsOverTheWhiteOfAnotherDisplay) {
    WhitePatchMeasureDelegate request;
    // Stays 0 unless keeping the reading emits the signal, so the comparison with 100 also proves
    // that a value was handed over.
    double luminance = 0;
    QObject::connect(&request, &DisplayPatchMeasureDelegate::sgKeepMeasurement,
                     [&](const YKCT::MeasuredColorValue& value) { luminance = Readings::yxy(value)->Y(); });
    open(request, MeasureMode_SecondDisplay);
    button("btnPatch")->click();
    ASSERT_TRUE(measure());
    EXPECT_TRUE(widget->findChild<QLabel*>("valueLabel")->text().contains("x: 0.31")) << "seen by the user";
    button("btnKeep")->click();
    EXPECT_GT(luminance, 100);
    EXPECT_FALSE(showsPatch());
}

TEST_P(SingleMeasurement, LeavesNoPatchOverOtherPages) {
    WhitePatchMeasureDelegate request;
    open(request, MeasureMode_SecondDisplay);
    button("btnPatch")->click();
    // Makes sure that there is a patch to begin with; otherwise the check after hiding would pass
    // without one.
    EXPECT_TRUE(showsPatch());
    widget->hide();
    EXPECT_FALSE(showsPatch());
}

TEST_P(SingleMeasurement, MeasuresAgainAfterAFailure) {
    WhitePatchMeasureDelegate request;
    open(request, MeasureMode_SecondDisplay);
    operate(isColorimeter() ? "lucern3" : "Sondor", "fail Measure 63");
    button("btnMeasure")->click();
    ASSERT_TRUE(waitFor([this] { return button("btnMeasure")->isEnabled(); })) << "it can be tried again";
    EXPECT_FALSE(button("btnKeep")->isEnabled());
}

TEST_P(SingleMeasurement, SavesTheLightAtTheDesk) {
    WhiteLuminanceMeasureDelegate request;
    open(request, MeasureMode_Ambient);
    ASSERT_TRUE(measure());
    EXPECT_TRUE(widget->findChild<QLabel*>("valueLabel")->text().contains("200 lux"));

    QSignalSpy saved(widget.get(), &DeviceDisplayMeasurementBase::sgSavedMeasurements);
    // The click below opens a modal dialog and returns only after it is closed. The timer has to
    // be set beforehand, so that it fires in the dialog's own event loop and fills it in.
    QTimer::singleShot(0, [] {
        auto* const dialog = qobject_cast<QInputDialog*>(QApplication::activeModalWidget());
        dialog->setTextValue("My/Desk");
        dialog->accept();
    });
    button("btnSave")->click();
    ASSERT_EQ(saved.size(), 1);
    // The slash can't be part of a file name and is dropped: "My/Desk" becomes "MyDesk.cxf".
    EXPECT_EQ(saved.first(), QVariantList({"MyDesk.cxf", false}));
    const QString folder = isColorimeter() ? WorkspaceUtilities::getLucernAmbientMeasurementsPath()
                                           : WorkspaceUtilities::getAmbientMeasurementsPath();
    EXPECT_TRUE(QFile::exists(folder + "MyDesk.cxf"));
}

// Instruments that give nothing but XYZ. A covered lens must not pass for a white of D50.
TEST(Readings, HaveNoColorInTheDark) {
    // For the first light x is 95.047 / (95.047 + 100 + 108.883) = 0.3127 and y is 100 / 303.93 =
    // 0.3290. In the dark the sum is 0, so there is nothing to divide by and both have to come out
    // as 0.
    struct {
        YKCT::XYZColorValue light;
        double x, y;
    } const cases[] = {{{95.047, 100, 108.883}, 0.3127, 0.3290}, {{0, 0, 0}, 0, 0}};
    for (const auto& its : cases) {
        YKCT::MeasuredColorValue value(IlluminationMode_Emissive, nullptr);
        value.addColorValue(new YKCT::XYZColorValue(its.light));
        ASSERT_TRUE(Readings::complete(value));
        EXPECT_NEAR(Readings::yxy(value)->x(), its.x, 1e-4);
        EXPECT_NEAR(Readings::yxy(value)->y(), its.y, 1e-4);
    }
}

// A display of another gamma, or a projector with a white segment, isn't off because of that.
TEST(Readings, LookAsTheyWereSentWhateverTheDisplay) {
    for (const auto& [gamma, segment] : {std::pair(1.8, 0.0), {2.2, 0.0}, {2.4, 0.0}, {2.2, 1.0}}) {
        QList<YKCT::Patch> patches;
        for (const QColor& shown : {QColor(0, 0, 0), QColor(255, 255, 255), QColor(255, 0, 0), QColor(0, 255, 0),
                                    QColor(0, 0, 255), QColor(128, 128, 128), QColor(200, 90, 40)}) {
            // The white segment adds light for the part that all three channels share, which is
            // the smallest of them. With a segment of 1, grey 128 comes out twice as bright, pure
            // red gains nothing because its least channel is 0, and (200, 90, 40) gains 40/255 to
            // the power of gamma in each channel.
            const auto light = [&](int channel) {
                const int least = std::min({shown.red(), shown.green(), shown.blue()});
                return std::pow(channel / 255.0, gamma) + segment * std::pow(least / 255.0, gamma);
            };
            const double r = light(shown.red()), g = light(shown.green()), b = light(shown.blue());
            YKCT::Patch patch;
            patch.addTargetColor(YKCT::RgbColorValue(shown.red(), shown.green(), shown.blue()));
            // The constants at the end are the light that is left at black: with r, g and b at 0
            // the reading is 0.2, 0.2, 0.25 and not zero.
            patch.addMeasuredColor(IlluminationMode_Emissive,
                                   new YKCT::XYZColorValue(49.5 * r + 42.9 * g + 21.7 * b + 0.2,
                                                           25.5 * r + 85.8 * g + 8.7 * b + 0.2,
                                                           2.3 * r + 14.3 * g + 114 * b + 0.25));
            patches += patch;
        }
        const auto mixture = Readings::mixture(patches);
        for (const QColor& shown : {QColor(128, 128, 128), QColor(200, 90, 40)})
            EXPECT_EQ(mixture(*Readings::of(patches, shown)), shown) << gamma << ", segment " << segment;
    }
}

INSTANTIATE_TEST_SUITE_P(All, SingleMeasurement, testing::Values(MeasurementDevice_Lucern3, MeasurementDevice_Sondor));

} // namespace
