/*
 * Checks the conversions between colour spaces, and from spectra to colours, against known
 * numbers. A conversion writes into a target that the caller passes and answers whether it
 * succeeded, so tests look at both, and mostly expect a refused conversion to leave the target
 * alone. The spectrum tests share one concern: samples belong to wavelengths, and a change of
 * range or the way through the engine must not move them. The last tests add the viewing light and
 * a display's white.
 */
#include "ColorLog.h"

#include "colour/DensityColorValue.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/UVPrimeColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "records/LightingInfo.h"

#include <gmock/gmock.h>

#include <numeric>

using namespace YKCT;
using Numbers = QVector<double>;

namespace {

// The size is asserted first, so the loop can't read past the end. A mismatch ends this helper but
// not the calling test. The tolerance is absolute, for each coordinate.
void expectNear(const ColorValue& value, const Numbers& expected, double tolerance) {
    ASSERT_EQ(value.coordinates().size(), expected.size());
    for (int i = 0; i < expected.size(); ++i)
        EXPECT_NEAR(value.coordinates()[i], expected[i], tolerance) << "coordinate " << i;
}

// A grey that reflects the same at all wavelengths. The samples are made to fit the range, so
// their number is always right.
SpectralColorValue flat(double factor, const SpectralRange& range = standardRange) {
    return SpectralColorValue(Numbers(int(range.count), factor), range, CalibrationStandard_YKGA);
}

// Gives 0, 0.01, 0.02 and so on: each sample tells its index, so a shift by one place is noticed.
Numbers countedSamples(int count) {
    Numbers samples(count);
    std::iota(samples.begin(), samples.end(), 0.0);
    for (double& sample : samples)
        sample /= 100;
    return samples;
}

} // namespace

TEST(Conversion, Chromaticities) {
    XYZColorValue xyz;
    // X = x * Y / y = 0.3127 * 20 / 0.3290 = 19.0091, and Z = (1 - x - y) * Y / y = 21.7812.
    ASSERT_TRUE(YxyColorValue(20, 0.3127, 0.3290).convertTo(xyz));
    expectNear(xyz, {19.0091, 20, 21.7812}, 1e-4);

    UVPrimeColorValue uv;
    ASSERT_TRUE(xyz.convertTo(uv));
    // The divisor X + 15Y + 3Z is 384.353, so u' = 4X / 384.353 = 0.1978 and v' = 9Y / 384.353 =
    // 0.4683.
    expectNear(uv, {0.1978, 0.4683}, 1e-4);
    double x = 0, y = 0;
    ASSERT_TRUE(uv.convertToxy(x, y));
    // Much tighter than the four digits above: the way back must lose nothing to rounding.
    EXPECT_NEAR(x, 0.3127, 1e-9);
    EXPECT_NEAR(y, 0.3290, 1e-9);
    UVPrimeColorValue fromxy;
    ASSERT_TRUE(fromxy.fromxy(0.3127, 0.3290));
    expectNear(fromxy, uv.coordinates(), 1e-9);

    YxyColorValue yxy;
    ASSERT_TRUE(xyz.convertTo(yxy));
    expectNear(yxy, {20, 0.3127, 0.3290}, 1e-6);
}

TEST(Conversion, AnswersWhatTheTargetAnswers) {
    ColorLog log;
    UVPrimeColorValue uv(Numbers{0.2, 0.4});
    // Black has no chromaticity, as the sum to divide by is zero. Neither this nor the next
    // refusal may touch `uv`.
    EXPECT_FALSE(XYZColorValue(0, 0, 0).convertTo(uv));
    EXPECT_FALSE(XYZColorValue(1, 0, 0).convertTo(uv)); // u' would be 4
    EXPECT_EQ(uv.coordinates(), Numbers({0.2, 0.4}));

    LabColorValue lab(50, 1, 2);
    // The source has no coordinates, so there is nothing to convert and `lab` keeps its numbers.
    EXPECT_FALSE(LchColorValue().convertTo(lab));
    EXPECT_EQ(lab.coordinates(), Numbers({50, 1, 2}));

    XYZColorValue xyz(1, 2, 3);
    log.takeLines();
    // A y of 0.0009 is already treated as zero, while 0.001 below still converts. The log is
    // emptied first, so the line checked is from this call.
    EXPECT_FALSE(YxyColorValue(20, 0.3, 0.0009).convertTo(xyz));
    EXPECT_THAT(log.lines.join("").toStdString(), testing::EndsWith(" -> Cannot convert Yxy to XYZ when y == 0."));
    EXPECT_EQ(xyz.coordinates(), Numbers({1, 2, 3}));
    EXPECT_TRUE(YxyColorValue(20, 0.3, 0.001).convertTo(xyz));
}

TEST(Conversion, LabAndItsPolarForm) {
    LabColorValue lab;
    // a = C * cos(h) and b = C * sin(h): a hue of 90 degrees puts the chroma of 20 into b, 180
    // degrees makes a = -20.
    ASSERT_TRUE(LchColorValue(50, 20, 90).convertTo(lab));
    expectNear(lab, {50, 0, 20}, 1e-9);
    ASSERT_TRUE(LchColorValue(50, 20, 180).convertTo(lab));
    expectNear(lab, {50, -20, 0}, 1e-9);
    LchColorValue lch;
    ASSERT_TRUE(lab.convertTo(lch));
    expectNear(lch, {50, 20, 180}, 1e-9);

    XYZColorValue xyz;
    ASSERT_TRUE(LabColorValue(100, 0, 0).convertTo(xyz));
    // Lab's white is the D50 white here, on a scale where Y of white is 1, not 100.
    expectNear(xyz, {0.9642, 1, 0.8249}, 1e-4);
}

TEST(Conversion, ColorDifferences) {
    ColorLog log;
    const LabColorValue grey(50, 0, 0), other(50, 3, 4);
    // The square root of 3 * 3 + 4 * 4 is 5.
    EXPECT_DOUBLE_EQ(grey.deltaE(DeltaEType_1976, &other), 5.0);
    // First pair of the published test data.
    const LabColorValue first(50, 2.6772, -79.7751), second(50, 0, -82.7485);
    EXPECT_NEAR(first.deltaE(DeltaEType_2000, &second), 2.0425, 1e-4);
    // An unknown formula gives -1, which no real difference can be, and a line in the log.
    EXPECT_EQ(grey.deltaE(eDeltaEType(7), &other), -1.0);
    EXPECT_EQ(log.takeLines(), QStringList{"LabColorValue::deltaE(): 7: Unknown DeltaE type = 7."});

    // Any number would do: it must still be there after lists of different length were refused.
    double difference = 42;
    EXPECT_FALSE(LabColorValue::getDeltaEAB({50, 0}, {50, 0, 0}, difference));
    EXPECT_EQ(difference, 42);
}

TEST(Spectrum, TakesPercentagesAsSuch) {
    Numbers samples(36, 0.5);
    // One sample of 50 marks the whole spectrum as percentages, so its neighbours of 0.5 become
    // 0.005. A highest sample of 2 doesn't, and the numbers stay as they are.
    samples[7] = 50;
    EXPECT_DOUBLE_EQ(SpectralColorValue(samples, CalibrationStandard_YKGA).coordinates()[0], 0.005);
    samples[7] = 2;
    EXPECT_EQ(SpectralColorValue(samples, CalibrationStandard_YKGA).coordinates(), samples);

    ColorLog log;
    // Without a range the constructor expects 36 samples; 31 leave a value without coordinates
    // instead of a partly filled one.
    EXPECT_FALSE(SpectralColorValue(Numbers(31, 0.5), CalibrationStandard_YKGA).hasCoordinates());
    EXPECT_EQ(log.lines, QStringList({"SpectralColorValue: Expected 36 coordinates, got 31.",
                                      "SpectralColorValue::setCoordinates() failed.",
                                      "SpectralColorValue: Expected 36 coordinates, got 0."}));
}

TEST(Spectrum, MovesToAnotherRange) {
    const SpectralRange visible(31, 400, 10), wide(41, 380, 10);
    // From 400-700 nm to the standard 380-730 nm, two copies of the first sample go before and
    // three of the last go after: 2 + 31 + 3 = 36. From 380-780 nm to 400-700 nm, the first two
    // samples are skipped and those past 700 nm fall away.
    const struct {
        SpectralRange from, to;
        int skipped, before, after; // own samples left out; copies of the end samples
    } cases[] = {
        {wide, visible, 2, 0, 0},
        {wide, standardRange, 0, 0, 0},
        {visible, standardRange, 0, 2, 3},
        {standardRange, standardRange, 0, 0, 0},
    };
    for (const auto& test : cases) {
        const Numbers own = countedSamples(int(test.from.count));
        // The -1 stands for earlier content: coordinates() appends to the list and doesn't replace
        // it.
        Numbers expected{-1};
        expected += Numbers(test.before, own.first());
        expected += own.mid(test.skipped, int(test.to.count) - test.before - test.after);
        expected += Numbers(test.after, own.last());
        Numbers moved{-1}; // what is there stays
        EXPECT_TRUE(SpectralColorValue(own, test.from, CalibrationStandard_YKGA).coordinates(test.to, moved));
        EXPECT_EQ(moved, expected);
    }

    ColorLog log;
    Numbers out;
    // Samples from 410 to 690 nm are too few to be extended, though those from 400 to 700 nm above
    // were accepted.
    EXPECT_FALSE(flat(0.5, {29, 410, 10}).coordinates(standardRange, out));
    EXPECT_FALSE(flat(0.5).coordinates({4097, 380, 10}, out));
    EXPECT_FALSE(SpectralColorValue().coordinates(standardRange, out));
    EXPECT_EQ(log.lines, QStringList({"SpectralColorValue::coordinates(): Bad spectral data: start=410, end=690",
                                      "SpectralColorValue::coordinates(): Bad range: count=4097.",
                                      "SpectralColorValue::coordinates(): No spectral data."}));
    // None of the three refusals left anything behind in the list.
    EXPECT_TRUE(out.isEmpty());
}

// Data never carry the name of a standard that they weren't measured or converted in.
TEST(Spectrum, KeepsItsCalibrationStandardUnlessConverted) {
    ColorLog log;
    for (const auto target : {CalibrationStandard_Unknown, CalibrationStandard_YKGA, CalibrationStandard_NIST,
                              CalibrationStandard_YKDI, eDeviceCalibrationStandard(6)}) {
        // Made anew in every round, so that one attempt can't influence the next. Even its own
        // standard as the target is answered with false.
        SpectralColorValue spectrum = flat(0.5);
        EXPECT_FALSE(spectrum.convertCalibration(target));
        EXPECT_EQ(spectrum.calibrationStandard(), CalibrationStandard_YKGA);
        EXPECT_EQ(spectrum.coordinates(), flat(0.5).coordinates());
    }
    // Only the pair that the library was asked for is a failure worth a line.
    EXPECT_EQ(log.lines, QStringList{"SpectralColorValue::convertCalibration(): Transform failed."});

    SpectralColorValue out;
    // The standard stays the same, so changing the range is all there is to do.
    EXPECT_TRUE(flat(0.5).convertTo(out, {31, 400, 10}, CalibrationStandard_YKGA));
    EXPECT_EQ(out.coordinates().size(), 31);
    EXPECT_EQ(out.calibrationStandard(), CalibrationStandard_YKGA);
    // Here the target does change on failure: it already has the samples in the new range, still
    // under the old standard. The answer has to be checked before `out` is used.
    EXPECT_FALSE(flat(0.5).convertTo(out, standardRange, CalibrationStandard_NIST));
    EXPECT_EQ(out.coordinates().size(), 36);
    EXPECT_EQ(out.calibrationStandard(), CalibrationStandard_YKGA);
}

TEST(Spectrum, BecomesLab) {
    LabColorValue lab;
    // A perfect white is (100, 0, 0) under any of these lights, since Lab is relative to the
    // light's own white. The result also records which light and observer it holds for.
    for (const YKIlluminantType illuminant :
         {YK_ILLUMINANT_D50, YK_ILLUMINANT_D65, YK_ILLUMINANT_A, YK_ILLUMINANT_F11}) {
        ASSERT_TRUE(flat(1.0).convertTo(lab, illuminant, 1));
        expectNear(lab, {100, 0, 0}, 1e-3);
        EXPECT_EQ(lab.illuminant(), illuminant);
        EXPECT_EQ(lab.observer(), 1);
    }
    // L = 116 * cbrt(0.184187) - 16 = 66 - 16 = 50. The 31 samples are fewer than the standard
    // range has, and this must not darken the result.
    ASSERT_TRUE(flat(0.184187, {31, 400, 10}).convertTo(lab, YK_ILLUMINANT_D50, 0));
    expectNear(lab, {50, 0, 0}, 1e-3);

    ColorLog log;
    EXPECT_FALSE(flat(1.0).convertTo(lab, YK_ILLUMINANT_D50, 2));
    EXPECT_FALSE(flat(1.0).convertTo(lab, YK_ILLUMINANT_D55, 0));
    EXPECT_FALSE(SpectralColorValue().convertTo(lab, YK_ILLUMINANT_D50, 0));
    EXPECT_EQ(
        log.lines,
        QStringList({"SpectralColorValue::convertTo(Lab): Unsupported observer 2.",
                     "SpectralColorValue::convertTo(Lab): Unsupported illuminant 2.",
                     "SpectralColorValue::convertTo(Lab): YKConvertSpectralToLabWithIlluminant() failed. Error=27."}));
    // Still the grey from before: the three refused conversions didn't write to `lab`.
    expectNear(lab, {50, 0, 0}, 1e-3);
}

// A spectrum that starts at 400 nm must not be read as if it started at 380.
TEST(Spectrum, IsReadAtItsOwnWavelengths) {
    Numbers step(36, 0.05); // red: reflects from 600 nm on
    // Sample 22 lies at 380 + 22 * 10 = 600 nm.
    std::fill(step.begin() + 22, step.end(), 0.9);
    const SpectralColorValue full(step, CalibrationStandard_YKGA);
    // Cuts out 400 to 700 nm. The samples dropped at either end equal their neighbours, so
    // extending the ends restores the full spectrum and the results can be compared to 1e-9.
    const SpectralColorValue part(step.mid(2, 31), {31, 400, 10}, CalibrationStandard_YKGA);

    for (const YKColorSpace kind : {YK_DENSITY_VISUAL, YK_DENSITY_T}) {
        DensityColorValue expected(kind), density(kind);
        ASSERT_TRUE(full.convertTo(expected));
        ASSERT_TRUE(part.convertTo(density));
        expectNear(density, expected.coordinates(), 1e-9);
        // Makes sure that the densities compared are real ones: two values of zero would agree as
        // well.
        EXPECT_GT(kind == YK_DENSITY_T ? density.green() : density.blue(), 0.3);
    }
    LightingInfo lighting;
    lighting.viewingIlluminant = ViewingIlluminant(YK_ILLUMINANT_D65);
    LabColorValue expected, lab;
    ASSERT_TRUE(full.convertTo(expected, lighting, ChromaticAdaptationType_Bradford));
    ASSERT_TRUE(part.convertTo(lab, lighting, ChromaticAdaptationType_Bradford));
    expectNear(lab, expected.coordinates(), 1e-9);

    DensityColorValue density(YK_DENSITY_VISUAL);
    EXPECT_FALSE(flat(0.5, {71, 380, 5}).convertTo(density)); // not one value per 10 nm
    // Density is the negative decimal logarithm of the reflectance: -log10(0.1) = 1.
    ASSERT_TRUE(flat(0.1).convertTo(density));
    expectNear(density, {1, 1, 1}, 1e-6);
}

// Other makers' files begin at 360 or 400 nm: saved again, no colour may have moved along the spectrum.
TEST(Spectrum, ReachesTheEngineAtItsOwnWavelengths) {
    // Depends on the wavelength alone, so the expected sample can be computed for whatever range
    // comes back.
    const auto reflectance = [](double wavelength) { return wavelength < 600 ? 0.05 : 0.9; };
    for (const SpectralRange& range : {SpectralRange(31, 400, 10), standardRange, SpectralRange(41, 380, 10),
                                       SpectralRange(36, 400, 10), SpectralRange(40, 360, 10)}) {
        SCOPED_TRACE(testing::Message() << range.count << " from " << range.first);
        Numbers samples;
        for (int i = 0; i < range.count; ++i)
            samples += reflectance(range.first + i * range.interval);
        SpectralColorValue value(samples, range, CalibrationStandard_YKGA);
        const std::unique_ptr<ColorValue> back(ColorValue::colorValueFactory(value.ykUpdate()));
        SpectralColorValue* spectrum = nullptr;
        ASSERT_TRUE(back && back->toSpectral(spectrum));
        // The engine may return another range than it was given, so the number of samples has only
        // a lower bound, and the loop starts from the returned range.
        ASSERT_GE(spectrum->coordinates().size(), 31);
        for (int i = 0; i < spectrum->coordinates().size(); ++i)
            EXPECT_EQ(spectrum->coordinates()[i], reflectance(spectrum->range().first + 10 * i));
    }
    ColorLog log;
    SpectralColorValue coarse(Numbers(16, 0.5), {16, 400, 20}, CalibrationStandard_YKGA);
    const std::unique_ptr<ColorValue> nothing(ColorValue::colorValueFactory(coarse.ykUpdate()));
    // Samples 20 nm apart can't be handed over. Either no value or one without coordinates will
    // do, but not a wrong spectrum.
    EXPECT_FALSE(nothing && nothing->hasCoordinates());
}

TEST(ViewingLight, WhitePaperStaysWhite) {
    LightingInfo lighting;
    LabColorValue lab;
    // Covers three ways to describe a light: by name, by a temperature of 6500 K and by its
    // spectrum.
    for (const ViewingIlluminant& light :
         {ViewingIlluminant(YK_ILLUMINANT_A), ViewingIlluminant(6500.0), ViewingIlluminant(flat(0.3))}) {
        lighting.viewingIlluminant = light;
        // These four adapt to the light, so white stays neutral; 4, used below, means no
        // adaptation.
        for (int adaptation = 0; adaptation < 4; ++adaptation) {
            ASSERT_TRUE(flat(1.0).convertTo(lab, lighting, ChromaticAdaptationType(adaptation)));
            expectNear(lab, {100, 0, 0}, 1e-3);
        }
    }
    // XYZ seen under A: adapted it is white, without adaptation it is the yellow of the lamp.
    lighting.viewingIlluminant = ViewingIlluminant(YK_ILLUMINANT_A);
    XYZColorValue lamp(1.0985, 1.0, 0.3558);
    ASSERT_TRUE(lamp.convertTo(lab, lighting, ChromaticAdaptationType_Bradford));
    expectNear(lab, {100, 0, 0}, 0.1);
    ASSERT_TRUE(lamp.convertTo(lab, lighting, ChromaticAdaptationType(4)));
    EXPECT_GT(lab.b(), 40);

    ColorLog log;
    // A light that was never set is refused and reported; no default light takes its place.
    lighting.viewingIlluminant = ViewingIlluminant();
    EXPECT_FALSE(lamp.convertTo(lab, lighting, ChromaticAdaptationType_Bradford));
    EXPECT_EQ(log.lines, QStringList{"Unknown illuminant type"});
}

TEST(Display, MeasurementsAgainstTheDisplaysWhite) {
    // The unit matrix, nine numbers row by row, leaves XYZ as it is, so the result depends on the
    // white alone.
    const Numbers identity{1, 0, 0, 0, 1, 0, 0, 0, 1};
    XYZColorValue white(96.42, 100, 82.49);
    LabColorValue lab;
    // The measurement equals the display's white, so it must become Lab white. This white has Y =
    // 100, unlike the 1 used elsewhere.
    ASSERT_TRUE(XYZColorValue(white).convertToD50(lab, white, identity));
    expectNear(lab, {100, 0, 0}, 0.01);
    // A matrix of three numbers in place of nine is refused.
    EXPECT_FALSE(XYZColorValue(white).convertToD50(lab, white, {1, 0, 0}));

    double kelvin = 0;
    // The white of D65, whose correlated colour temperature is about 6504 K.
    ASSERT_TRUE(XYZColorValue(95.047, 100, 108.883).colorTemperature(kelvin));
    EXPECT_NEAR(kelvin, 6504, 5);
}
