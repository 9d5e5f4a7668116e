/*
 * Checks the colour value classes on their own: which coordinates they take, how they compare and
 * calculate, and whether they come through the engine unchanged. Many tests run a table of cases
 * through one loop. A ColorLog catches the messages, which are compared word for word, so changing
 * a text in the classes breaks tests here. What is refused must leave the value as it was.
 */
#include "ColorLog.h"

#include "colour/DensityColorValue.h"
#include "colour/EngineHandles.h"
#include "colour/LabColorValue.h"
#include "colour/LchColorValue.h"
#include "colour/Patch.h"
#include "colour/PlusColorValues.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "colour/UVPrimeColorValue.h"
#include "colour/XYZColorValue.h"
#include "colour/YxyColorValue.h"
#include "colour/xyColorValue.h"

#include <refrax/colour.h>

#include <gtest/gtest.h>

using namespace YKCT;
using Numbers = QVector<double>;

namespace {

// The chromaticities and the density are constructed directly; the factory gives nullptr for
// YK_CHROMATICITY_XY, as a test below shows. Its raw pointer goes straight into a unique_ptr, so
// the caller owns the value either way.
std::unique_ptr<ColorValue> valueOf(YKColorSpace space) {
    switch (space) {
    case YK_CHROMATICITY_XY:
        return std::make_unique<xyColorValue>();
    case YK_CHROMATICITY_UV:
        return std::make_unique<UVPrimeColorValue>();
    case YK_DENSITY_T:
        return std::make_unique<DensityColorValue>(YK_DENSITY_T);
    default:
        return std::unique_ptr<ColorValue>(ColorValue::colorValueFactory(space));
    }
}

// Tests mostly call get() on the returned temporary, which lives to the end of that full
// expression, so the pointer must not be kept longer.
EngineColor engineColor(YKColorSpace space, const Numbers& numbers) {
    return EngineColor(YKColorCreate(numbers.data(), numbers.size(), space, 0));
}

} // namespace

TEST(ColorValue, TakesOnlyCoordinatesOfItsSpace) {
    // Many cases lie at or just past a limit: a hue of 360 passes and 361 doesn't, x = 0.75 passes
    // and 0.76 doesn't, 255 passes and 255.1 doesn't. Limits themselves are allowed. Others have a
    // wrong number of coordinates.
    const struct {
        YKColorSpace space;
        Numbers numbers;
        const char* refusal; // nullptr: accepted; "": refused in silence
    } cases[] = {
        {YK_LAB, {120, 300, -300}, nullptr},
        {YK_LAB, {50, 0}, "LabColorValue: Expected 3 coordinates, got 2."},
        {YK_LAB, {-1, 0, 0.5}, "LabColorValue: bad coordinate value(s) = (-1, 0, 0.5)."},
        {YK_LCH, {50, 100, 360}, nullptr},
        {YK_LCH, {50, 100.5, 10}, "LchColorValue: bad coordinate value(s) = (50, 100.5, 10)."},
        {YK_LCH, {50, 10, 361}, "LchColorValue: bad coordinate value(s) = (50, 10, 361)."},
        {YK_XYZ, {200, 300, 0}, nullptr},
        {YK_XYZ, {0.1, -0.001, 0}, ""},
        {YK_YXY, {100, 1.5, 0.3}, nullptr},
        {YK_YXY, {1, 0.3, -0.3}, "YxyColorValue: bad coordinate value(s) = (1, 0.3, -0.3)."},
        {YK_CHROMATICITY_XY, {0.75, 0.85}, nullptr},
        {YK_CHROMATICITY_XY, {0.76, 0.3}, "Bad coordinate value(s) = (0.76, 0.3)."},
        {YK_CHROMATICITY_XY, {0.3, 0.86}, "Bad coordinate value(s) = (0.3, 0.86)."},
        {YK_CHROMATICITY_UV, {0.6, 0.6}, nullptr},
        {YK_CHROMATICITY_UV, {0.61, 0.2}, "Bad coordinate value(s) = (0.61, 0.2)."},
        {YK_DENSITY_T, {0.1, 0, 3.5}, nullptr},
        {YK_DENSITY_T, {0.1, -0.01, 1.2}, "DensityColorValue: bad coordinate value(s) = (0.1, -0.01, 1.2)."},
        {YK_RGB, {0, 255, 127.5}, nullptr},
        {YK_RGB, {0, 255.1, 0}, "RgbColorValue: bad coordinate value(s) = (0, 255.1, 0)."},
        {YK_CMYK, {10, 120, 0, 5}, "Bad CMYK value in coordinate 2 of 4: (10 120 0 5)."},
        {YK_CMYK, {10, 20, 0}, "Expected 4 coordinates, got 3."},
        {YK_5COLOR, {1, 2, 3, 4, 5}, nullptr},
        {YK_5COLOR, {1, 2, 3, 4}, "Expected 5 coordinates, got 4."},
        {YK_8COLOR, {1, 2, 3, 4, 5, 6, 7, 100}, nullptr},
        {YK_SPECTRAL, Numbers(35, 0.5), "SpectralColorValue: Expected 36 coordinates, got 35."},
    };
    ColorLog log;
    for (const auto& test : cases) {
        SCOPED_TRACE(testing::PrintToString(test.space) + " " + testing::PrintToString(test.numbers));
        const auto value = valueOf(test.space);
        const Numbers before = value->coordinates();
        // Drops anything logged while the value was set up, so that `lines` holds what
        // setCoordinates() reports.
        log.takeLines();
        EXPECT_EQ(value->setCoordinates(test.numbers), !test.refusal);
        EXPECT_EQ(value->coordinates(), test.refusal ? before : test.numbers);
        // Both nullptr and "" expect an empty log; they differ in whether the coordinates were
        // taken.
        EXPECT_EQ(log.lines, test.refusal && *test.refusal ? QStringList{test.refusal} : QStringList());
    }
}

TEST(ColorValue, ComparesWithinToleranceAndMatchesEngineColors) {
    ColorLog log;
    const LabColorValue lab(50, 10, -10);
    // The tolerance itself is already too far: 0.49 is within 0.5, but 50.5 - 50 = 0.5 is not.
    const LabColorValue near(50.49, 10, -10), edge(50.5, 10, -10);
    EXPECT_TRUE(lab.withinTolerance(&near, 0.5));
    EXPECT_FALSE(lab.withinTolerance(&edge, 0.5));
    // Different spaces never match, however large the tolerance, even with the same number of
    // coordinates.
    const XYZColorValue xyz;
    EXPECT_FALSE(lab.withinTolerance(&xyz, 1000));
    EXPECT_EQ(log.takeLines(), QStringList{"ColorValue::withinTolerance(): Attempted to compare incompatible "
                                           "ColorValues (colorspace1=1, colorspace2=0) (size1=3, size2=3)."});

    // A difference of 0.00003 still matches, one of 0.00016 doesn't, and equal numbers in another
    // space don't either.
    LabColorValue value(50.00004, 0, 0);
    EXPECT_TRUE(value.match(engineColor(YK_LAB, {50.00001, 0, 0}).get()));
    EXPECT_FALSE(value.match(engineColor(YK_LAB, {50.0002, 0, 0}).get()));
    EXPECT_FALSE(value.match(engineColor(YK_XYZ, {50.00004, 0, 0}).get()));
    SpectralColorValue spectrum(Numbers(36, 0.5), CalibrationStandard_YKGA);
    EXPECT_FALSE(spectrum.match(engineColor(YK_SPECTRAL, Numbers(41, 0.5)).get())); // longer than the value
}

TEST(ColorValue, AddsAndDividesOnlyWhatFits) {
    ColorLog log;
    // (50 + 60) / 2 = 55, (10 + 20) / 2 = 15 and (0 + 1) / 2 = 0.5.
    LabColorValue sum(50, 10, 0);
    sum += LabColorValue(60, 20, 1);
    sum /= 2;
    EXPECT_EQ(sum.coordinates(), Numbers({55, 15, 0.5}));
    // Both steps are refused and leave the sum alone: the first for its other space, the second
    // because a divisor as small as 0.00009 counts as zero.
    sum += XYZColorValue(1, 1, 1);
    sum /= 0.00009;
    EXPECT_EQ(sum.coordinates(), Numbers({55, 15, 0.5}));
    EXPECT_EQ(log.lines, QStringList({"ColorValue::operator+=(): colorspace mismatch (1, 0).",
                                      "ColorValue::operator/=(): Attempted to divide by zero."}));
}

// Every class survives the way into the engine and back; copies are independent and know no patch.
TEST(ColorValue, FactoriesKeepClassAndNumbers) {
    // Samples rise from 0 to 0.35 and are all different, so a shifted or swapped one would show.
    const Numbers spectrum = [] {
        Numbers samples;
        for (int i = 0; i < 36; ++i)
            samples << 0.01 * i;
        return samples;
    }();
    const QMap<YKColorSpace, Numbers> cases{
        {YK_XYZ, {0.1, 0.2, 0.3}},     {YK_LAB, {50, -20, 30}},    {YK_YXY, {0.2, 0.3127, 0.329}},
        {YK_RGB, {1, 2, 3}},           {YK_CMYK, {1, 2, 3, 4}},    {YK_5COLOR, {1, 2, 3, 4, 5}},
        {YK_6COLOR, Numbers(6, 50.5)}, {YK_7COLOR, Numbers(7, 1)}, {YK_8COLOR, Numbers(8, 99)},
        {YK_LCH, {50, 20, 90}},        {YK_SPECTRAL, spectrum},
    };
    Patch patch;
    for (auto it = cases.begin(); it != cases.end(); ++it) {
        SCOPED_TRACE(it.key());
        const std::unique_ptr<ColorValue> value(ColorValue::colorValueFactory(engineColor(it.key(), it.value()).get()));
        ASSERT_TRUE(value);
        EXPECT_EQ(value->colorSpace(), it.key());
        EXPECT_EQ(value->coordinates(), it.value());

        // Gives the original a patch first, since otherwise a missing patch in the copy would
        // prove nothing.
        value->setParentPatch(&patch);
        const std::unique_ptr<ColorValue> copy(ColorValue::colorValueFactory(value.get()));
        ASSERT_TRUE(copy);
        // Applied to the objects, typeid compares their dynamic classes, not the declared
        // ColorValue.
        EXPECT_EQ(typeid(*copy), typeid(*value));
        EXPECT_EQ(copy->parentPatch(), nullptr);
        *copy /= 2;
        // The copy was halved just before; the original must not follow.
        EXPECT_EQ(value->coordinates(), it.value());

        // Goes the other way: the value becomes an engine colour, and assigning that to the halved
        // copy must bring the full numbers back.
        const EngineColor engine(YKColorCopy(*value));
        EXPECT_TRUE(copy->checkColorSpace(engine.get()));
        *copy = engine.get();
        EXPECT_EQ(copy->coordinates(), it.value());
    }

    ColorLog log;
    // The factory has no class for this space. It returns nullptr and logs the space's number, so
    // callers must check the result.
    EXPECT_EQ(ColorValue::colorValueFactory(engineColor(YK_CHROMATICITY_XY, {0.3, 0.3}).get()), nullptr);
    EXPECT_EQ(log.lines, QStringList{"ColorValue::colorValueFactory: Create class failed for colorspace 18."});
}

TEST(ColorValue, IsSeenAsItsClassOnly) {
    SixColorValue six(Numbers(6, 10));
    CmykColorValue* cmyk = nullptr;
    // Deliberately not null at the start, to show that a failed toRgb() resets the pointer. It is
    // never dereferenced.
    RgbColorValue* rgb = reinterpret_cast<RgbColorValue*>(&six);
    // Six colours are also seen as CMYK, and the pointer leads to the same object, not to a
    // converted copy.
    EXPECT_TRUE(six.toCmyk(cmyk));
    EXPECT_EQ(cmyk, &six);
    EXPECT_FALSE(six.toRgb(rgb));
    EXPECT_EQ(rgb, nullptr);
    EXPECT_EQ(six.plus2(), 10);
    // A value without coordinates answers with this marker and not with 0, which would be a real
    // coordinate.
    EXPECT_EQ(RgbColorValue().R(), ColorValue::NOT_A_COORDINATE);
}

TEST(DeviceColorValue, KnowsWhiteAndToolkitColors) {
    // White allows for small deviations in ink: 0.009 passes, 0.011 doesn't. RGB passes slightly
    // above 255 but not at 254.999, and without coordinates it counts as white. Inks beyond the
    // first four count as well: 3 in the sixth is enough to lose white.
    const struct {
        YKColorSpace space;
        Numbers numbers;
        bool isWhite;
    } cases[] = {
        {YK_RGB, {255, 255, 255.004}, true},
        {YK_RGB, {255, 255, 254.999}, false},
        {YK_RGB, {}, true},
        {YK_CMYK, {0, 0, 0.009, 0}, true},
        {YK_CMYK, {0, 0, 0.011, 0}, false},
        {YK_6COLOR, {0, 0, 0, 0, 0, 3}, false},
    };
    // The numbers arrive through an engine colour, not through setCoordinates().
    for (const auto& test : cases) {
        const auto value = valueOf(test.space);
        *value = engineColor(test.space, test.numbers).get();
        EXPECT_EQ(value->isWhite(), test.isWhite) << testing::PrintToString(test.numbers);
    }

    // Qt's red has full magenta and yellow: ink runs to 100 where RGB runs to 255.
    EXPECT_EQ(CmykColorValue(QColor(Qt::red)).coordinates(), Numbers({0, 100, 100, 0}));
    EXPECT_EQ(RgbColorValue(QColor(Qt::red)).coordinates(), Numbers({255, 0, 0}));
    EXPECT_EQ(QColor(RgbColorValue(255, 128, 0)).rgba(), QColor(255, 128, 0).rgba());
}
