/*
 * Checks how the user is led through setting brightness, contrast and gains by hand, and the
 * calculations behind that advice. The first tests tick boxes, start a run and turn the simulated
 * monitor's controls while they read the page's instruction. The later ones give fixed colours to
 * the models directly, without window or instrument. The controls keep their position between
 * runs, so the fixture turns them back afterwards.
 */
#include "Run.h"

#include "colour/RgbColorValue.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/PreCalModels.h"

#include <QAbstractButton>

// The user sets the monitor by its own controls before it is measured.

namespace {

class Adjusting : public RunTest {
protected:
    Adjusting() { goToMeasurement("btnDisplayProfiling"); }

    // The boxes may still be ticked from an earlier choice, so only those that differ from the
    // wanted state are clicked. With brightness ticked and only contrast wanted, brightness and
    // contrast are clicked and the gains are left alone.
    void beginWith(std::initializer_list<const char*> choices) {
        for (const char* const box : {"chbBrightness", "chbContrast", "chbRgbGains"}) {
            const bool isWanted = std::find_if(choices.begin(), choices.end(), [&](const char* choice) {
                                      return qstrcmp(choice, box) == 0;
                                  }) != choices.end();
            if (part<QAbstractButton>(box)->isChecked() != isWanted)
                click(box);
        }
        start();
    }
    // Goes on to the page with that title.
    static bool comesTo(const char* title) {
        return goOn([=] { return page() && instruction().contains(QLatin1String(title)); });
    }
    ~Adjusting() override {
        operate("Monitor", "contrast 80");
        operate("Monitor", "brightness 100");
    }
};

TEST_F(Adjusting, SaysHowFarTheBrightnessIs) {
    beginWith({"chbBrightness"});
    ASSERT_TRUE(comesTo("Brightness"));
    ASSERT_TRUE(says("Set the brightness: 250 cd/m², wanted 120 cd/m²"));
    operate("Monitor", "brightness 35");
    ASSERT_TRUE(says("Set the brightness: 120 cd/m², wanted 120 cd/m²"));
    ASSERT_TRUE(goOn());
    EXPECT_EQ(options._currentLuminance, 120);
    // After the adjustment 120 cd/m² is also the most that the display gives, no longer the 250 it
    // began with.
    EXPECT_EQ(options._nativeLuminance, 120);
    EXPECT_NEAR(options._measuredWhite.Y(), 120, 1);
}

// Making white warmer costs light, which the backlight has to bring along.
TEST_F(Adjusting, JudgesTheBrightnessOfTheWantedWhite) {
    options._cieIlluminant = CIEIlluminant_D50;
    beginWith({"chbBrightness"});
    ASSERT_TRUE(comesTo("Brightness"));
    operate("Monitor", "brightness 35"); // the monitor's own white has 120 cd/m²
    // 108 is nine tenths of 120. The readings 120 at 35 and 250 at 100 make 2 cd/m² a step, so 42
    // gives about 134 for the monitor's own white, and nine tenths of that are about 121.
    ASSERT_TRUE(says("Set the brightness: 108 cd/m²"));
    operate("Monitor", "brightness 42");
    ASSERT_TRUE(says("Set the brightness: 121 cd/m²"));
    ASSERT_TRUE(goOn());
    EXPECT_NEAR(options._measuredWhite.Y(), 120, 1);
    options._cieIlluminant = CIEIlluminant_D65;
}

TEST_F(Adjusting, LowersTheContrastOnlyWhereHighlightsAreClipped) {
    beginWith({"chbContrast"});
    ASSERT_TRUE(comesTo("Highlights"));
    ASSERT_TRUE(says("The highlights are fine."));
    ASSERT_TRUE(comesTo("Patch 1 of"));
    press(Qt::Key_Escape);
    // The contrast is changed only after the abandoned run has closed its page, so that the next
    // run starts with the clipped highlights.
    ASSERT_TRUE(waitFor([] { return !page(); }));

    operate("Monitor", "contrast 100");
    ASSERT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
    start();
    ASSERT_TRUE(comesTo("Highlights"));
    ASSERT_TRUE(says("The highlights are clipped."));
    ASSERT_TRUE(comesTo("Set the contrast control of the display to its maximum."));
    ASSERT_TRUE(comesTo("Lower the contrast"));
    operate("Monitor", "contrast 80");
    ASSERT_TRUE(says("The highlights are fine."));
    press(Qt::Key_Left);
    EXPECT_TRUE(says("Set the contrast control of the display to its maximum."));
}

TEST_F(Adjusting, RemembersTheChoiceForTheDisplay) {
    beginWith({"chbRgbGains"});
    press(Qt::Key_Left);
    options._displayName.clear(); // another one
    window->onHomeButtonClicked();
    goToMeasurement("btnDisplayProfiling");
    EXPECT_TRUE(part<QAbstractButton>("chbRgbGains")->isChecked());
    EXPECT_FALSE(part<QAbstractButton>("chbContrast")->isChecked());
    click("rbNone");
    EXPECT_FALSE(isShown("chbRgbGains"));
    start();
    EXPECT_TRUE(comesTo("Patch 1 of"));
    press(Qt::Key_Escape);
    ASSERT_TRUE(waitFor([] { return !page(); }));
    click("rbManual");
    click("chbBrightness");
    click("chbContrast");
    click("chbRgbGains");
}

TEST_F(Adjusting, FollowsTheChoiceOfInstrument) {
    const QWidget* const page = part("DisplayMeasurementForm");
    for (const QString& instrument : {DeviceSettings::SONDOR_DEVICE_NAME, DeviceSettings::Lucern3_DEVICE_NAME}) {
        chooseInstrument(instrument);
        // findChildren counts hidden widgets too, so a control left over from the former
        // instrument would make it two.
        EXPECT_EQ(page->findChildren<DeviceStatusControlBase*>().size(), 1);
        EXPECT_EQ(page->findChildren<DeviceDisplayMeasurementBase*>().size(), 1);
        EXPECT_EQ(part("btnRecalibrate")->isHidden(), instrument == DeviceSettings::Lucern3_DEVICE_NAME);
    }
    EXPECT_TRUE(waitFor([this] { return isShown("btnStartMeasurement"); }));
}

// --- What the pages' advice is made of

YKCT::MeasuredColorValue light(double X, double Y, double Z) {
    YKCT::MeasuredColorValue value(IlluminationMode_Emissive, nullptr);
    value.addColorValue(new YKCT::XYZColorValue(X, Y, Z));
    return value;
}

// The primaries of sRGB at 100 cd/m2
constexpr double Primaries[3][3] = {{41.24, 21.26, 1.93}, {35.76, 71.52, 11.92}, {18.05, 7.22, 95.05}};

TEST(Advice, KnowsHowBrightAWhiteCanBe) {
    DisplayProfileOptionsInfo options;
    PreCalBrightnessModel model(options);
    double luminance = 0;
    // The sum of the three primaries above: X is 41.24 + 35.76 + 18.05 = 95.05, and likewise Y 100
    // and Z 108.9.
    const YKCT::MeasuredColorValue white = light(95.05, 100, 108.9);
    EXPECT_FALSE(model.getTargetLuminance(white, &luminance)) << "no primaries yet";

    QList<YKCT::Patch> patches = model.getPrimaryPatches();
    for (int i = 0; i < 3; ++i)
        patches[i].setMeasuredColor(
            new YKCT::MeasuredColorValue(light(Primaries[i][0], Primaries[i][1], Primaries[i][2])));
    model.setPrimariesMeasurements(patches);
    options._whitePointType = WhitePointType_CIEIlluminant;
    options._cieIlluminant = CIEIlluminant_D65;
    ASSERT_TRUE(model.getTargetLuminance(white, &luminance));
    EXPECT_NEAR(luminance, 100, 0.5);
    options._cieIlluminant = CIEIlluminant_D50;
    ASSERT_TRUE(model.getTargetLuminance(white, &luminance));
    // D50 needs about 1.18 times the red that this display has at full white. Red cannot go
    // higher, so green and blue come down instead and about 85 cd/m² remain.
    EXPECT_LT(luminance, 95);
    EXPECT_FALSE(model.getTargetLuminance(YKCT::MeasuredColorValue(), &luminance));
}

TEST(Advice, NamesTheGainThatIsOff) {
    DisplayProfileOptionsInfo options;
    options._whitePointType = WhitePointType_CIEIlluminant;
    options._cieIlluminant = CIEIlluminant_D65;
    const PreCalWhitePointModel model(options);
    EXPECT_LT(model.distance({95.05, 100, 108.9}), 0.001);
    // A tenth of the blue primary is added: 1.8, 0.7 and 9.5 of 18.05, 7.22 and 95.05.
    const YKCT::XYZColorValue bluish(95.05 + 1.8, 100 + 0.7, 108.9 + 9.5); // a tenth more blue
    EXPECT_GT(model.distance(bluish), 0.003);
    const PreCalWhitePointModel::Gains gains = model.advice(bluish);
    EXPECT_NEAR(gains.red, 1, 0.01);
    EXPECT_NEAR(gains.green, 1, 0.01);
    // The gain tells how much of a primary there is compared with what is wanted, not the factor
    // to correct it by: 1.1 means that blue is a tenth too strong.
    EXPECT_NEAR(gains.blue, 1.1, 0.01);
}

} // namespace
