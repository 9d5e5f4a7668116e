/*
 * Opens the patch viewer from the main window and compares the numbers in its labels with expected
 * figures. The fixture builds a chart of three core patches, two with a reflectance spectrum and
 * one with only a Lab reading, and shows the second. One test switches light, observer, notation
 * and density standard and reads the labels after each choice; the other moves between the patches
 * by index and looks at which sections are shown. Both depend on the order of the patches in the
 * fixture.
 */
#include "Measuring.h"

#include "colour/LabColorValue.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "printer/viewer/PatchViewerWidget.h"

#include <QLabel>
#include <cmath>

namespace {

using testing::DoubleNear;
using testing::Pointwise;
using Numbers = std::vector<double>;

YKCT::Patch patchOf(const YKCT::RgbColorValue& target, double (*reflectance)(double)) {
    QVector<double> samples;
    // Steps of 10 are exact in a double, so 730 is included and the spectrum has 36 samples.
    for (double at = 380; at <= 730; at += 10)
        samples += reflectance(at);
    YKCT::Patch patch;
    patch.addTargetColor(target);
    patch.setMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
    return patch;
}

class Viewer : public MeasuringTest {
protected:
    Viewer() {
        window->selectWorkflow(WorkflowType_PrinterProfilePro, TestChartColorSpace_RGB);
        YKCT::Patch onlyLab;
        onlyLab.addTargetColor(YKCT::LabColorValue(50, 1, 2)); // what was aimed at, before what is sent
        onlyLab.addTargetColor(YKCT::RgbColorValue(119, 119, 119));
        onlyLab.setMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(50, 0, 0));
        // The viewer is opened by index into this list: 0 is the paper white, 1 the magenta, 2 the
        // patch without a spectrum. Index 3 is past the end.
        chart().setCorePatches(
            {patchOf({255, 255, 255}, [](double at) { return 0.9 / (1 + std::exp(-(at - 385) / 9)); }),
             patchOf({230, 0, 120},
                     [](double at) {
                         // A rise around 590 plus a bump at 440. At 590 the rise is halfway, 0.05
                         // + 0.4, and the bump has vanished, so about 0.45; at 440 only the bump
                         // counts, so about 0.30.
                         return 0.05 + 0.8 / (1 + std::exp(-(at - 590) / 14)) +
                                0.25 * std::exp(-0.5 * std::pow((at - 440) / 25, 2));
                     }),
             onlyLab});
        EXPECT_TRUE(comesToFront("assetsPage"));
        window->onShowPatchViewerDialog(1);
    }

    Numbers shown(std::initializer_list<const char*> rows) const {
        Numbers numbers;
        for (const char* row : rows)
            numbers.push_back(part<QLabel>("_label" + QByteArray(row) + "_val")->text().toDouble());
        return numbers;
    }
    Numbers lab() const { return shown({"M1L", "M1a", "M1b"}); }
    Numbers densities() const { return shown({"M1VISUAL", "M1RED", "M1GREEN", "M1BLUE"}); }
};

// The figures were summed by hand from the weights of ASTM E308 (table 5) and the spectral products of ISO 5-3.
TEST_F(Viewer, AgreesWithThePublishedTables) {
    EXPECT_EQ(shown({"1Color", "2Color", "3Color"}), (Numbers{230, 0, 120}));
    const struct {
        int illuminant, observer;
        Numbers lab;
    } lights[] = {{1, 1, {56.63, 59.86, 3.05}},
                  {2, 0, {64.59, 58.05, 21.00}},
                  {10, 1, {60.41, 57.39, 6.34}},
                  {0, 0, {58.92, 63.81, 8.88}}};
    // The last light stays chosen after the loop, and the next check converts its Lab values: the
    // chroma of 63.81 and 8.88 is about 64.43, their hue angle about 7.9.
    for (const auto& light : lights) {
        choose("_cbCieIlluminants", light.illuminant);
        choose("_cbCieObservers", light.observer);
        EXPECT_THAT(lab(), Pointwise(DoubleNear(0.035), light.lab));
        // The same figures are expected in each round: the choice of light and observer must
        // change Lab and leave XYZ alone.
        EXPECT_THAT(shown({"M1X", "M1Y", "M1Z"}), Pointwise(DoubleNear(0.01), Numbers{44.622, 26.943, 17.955}));
    }
    choose("_cbLabLch", 1);
    EXPECT_THAT(lab(), Pointwise(DoubleNear(0.025), Numbers{58.92, 64.43, 7.93}));
    choose("_cbXYZxyY", 1);
    // x is 44.622 / (44.622 + 26.943 + 17.955), about 0.4985.
    EXPECT_THAT(shown({"M1X", "M1Y"}), Pointwise(DoubleNear(0.001), Numbers{0.4985, 0.3010}));

    // StatusT comes last because the subtraction of the paper below starts from its densities:
    // visual 0.474 less about 0.045 for the paper gives 0.429.
    const std::pair<DensityOffsetType, Numbers> standards[] = {
        {DensityOffsetType_StatusE, {0.474, 0.177, 1.069, 0.615}},
        {DensityOffsetType_StatusA, {0.474, 0.106, 1.132, 0.560}},
        {DensityOffsetType_StatusM, {0.474, 0.079, 1.016, 0.611}},
        {DensityOffsetType_Type1, {0.911, 0, 0, 0}},
        {DensityOffsetType_Type2, {0.727, 0, 0, 0}},
        {DensityOffsetType_StatusT, {0.474, 0.177, 1.069, 0.705}},
    };
    for (const auto& [type, expected] : standards) {
        choose("_cbDensityStandards", type);
        EXPECT_THAT(densities(), Pointwise(DoubleNear(0.006), expected)) << type;
    }
    press("_checkBoxMinusPaper");
    EXPECT_THAT(densities(), Pointwise(DoubleNear(0.006), Numbers{0.429, 0.131, 1.024, 0.656}));
    press("_checkBoxMinusPaper");
}

TEST_F(Viewer, ShowsWhatThePatchHas) {
    ASSERT_TRUE(comesToFront("patchViewerPage"));
    EXPECT_FALSE(isShown("_widgetLabM0"));
    press("_cieLabButton"); // folded by the user
    if (qEnvironmentVariableIsSet("TW_PICTURES"))
        part("_patchViewerWidget")
            ->findChild<QWidget*>("scrollAreaWidgetContents")
            ->grab()
            .save(qEnvironmentVariable("TW_PICTURES") + "/viewer-whole.png");

    window->onShowPatchViewerDialog(2);
    // The section folded on the former patch has to stay folded on this one.
    EXPECT_FALSE(isShown("_cieLabWidget"));
    EXPECT_FALSE(isShown("_densityButton") || isShown("_reflectanceButton"));
    EXPECT_FALSE(part("_cbCieIlluminants")->isEnabled());
    EXPECT_EQ(shown({"1Color", "2Color", "3Color"}), (Numbers{119, 119, 119}));
    EXPECT_EQ(shown({"M0L", "M0a", "M0b"}), (Numbers{50, 0, 0}));
    // Y follows from L = 50: ((50 + 16) / 116) cubed, times 100, is 18.419.
    EXPECT_NEAR(shown({"M0Y"}).front(), 18.419, 0.001);

    window->onShowPatchViewerDialog(0);
    EXPECT_TRUE(isShown("_densityWidget"));
    // There is no fourth patch, so the page behind has to come to the front.
    window->onShowPatchViewerDialog(3);
    EXPECT_TRUE(comesToFront("assetsPage"));
}

} // namespace
