// A monitor's own tables and matrix, judged by the true light of a panel behind them.

#include "ProfileRoad.h"

namespace {

using Primaries = std::array<std::array<double, 2>, 3>;
using MatchingParams = std::unique_ptr<_YKDisplayMatchingParams, CloseWith<YKDisplayMatchingParamsRelease>>;
using Matcher = std::unique_ptr<_YKDisplayMatchingObject, CloseWith<YKDisplayMatchingObjectRefRelease>>;

constexpr Primaries widePrimaries{{{0.678, 0.322}, {0.196, 0.732}, {0.143, 0.037}}};
constexpr Primaries adobePrimaries{{{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}}};
constexpr Primaries customPrimaries{{{0.66, 0.325}, {0.27, 0.65}, {0.148, 0.055}}};
constexpr std::array<double, 2> d65{0.3127, 0.3290}, panelWhite{0.3084, 0.3246}; // 6800 K

// The three exponents differ, so a single curve for all channels would tint the greys; red, green
// and blue need tables of their own. White has a luminance of 220 and black 0.15, about 1470 to 1.
const SyntheticDisplay widePanel{
    "wide",
    [](const Triple& v) { return Triple{std::pow(v[0], 2.4), std::pow(v[1], 2.35), std::pow(v[2], 2.45)}; },
    primariesOf(widePrimaries, panelWhite, 220),
    {0.145, 0.15, 0.19},
    0.002};

// Takes over the reference that newColour made. In `xy(...).get()` the temporary holds the colour
// until the full expression ends, long enough for the setter's call.
Ref<_YKColor> xy(const std::array<double, 2>& chromaticity) {
    return Ref<_YKColor>::adopt(newColour(YK_CHROMATICITY_XY, chromaticity));
}

// The hardware, with its few bits.
struct Monitor {
    // Red, green and blue, with entries from 0 to 1. build() sets the lengths, 256 and 1024;
    // through() needs at least one entry.
    std::array<std::vector<double>, 3> pre, post;
    Matrix3 matrix;

    // Looks values up with linear interpolation. The matrix can give results below 0 or above 1,
    // so they are clamped before they become an index. In a table of 1024, 0.5 lies at 511.5,
    // halfway between entries 511 and 512; 1 lies at 1023, where floor and ceil meet, so nothing
    // past the end is read.
    static Triple through(const std::array<std::vector<double>, 3>& tables, Triple values, double codes) {
        for (int i = 0; i < 3; ++i) {
            // Entries are cut down to whole codes before the interpolation: with 4094 codes,
            // 0.5001 becomes 2047 / 4094. An entry of 1 stays exactly 1.
            const auto entry = [&](double at) { return std::floor(tables[i][std::size_t(at)] * codes) / codes; };
            const double place = std::clamp(values[i], 0.0, 1.0) * double(tables[i].size() - 1);
            values[i] = std::lerp(entry(std::floor(place)), entry(std::ceil(place)), place - std::floor(place));
        }
        return values;
    }
    // Pre tables, matrix, post tables, in that order. The matrix is rounded in a copy to steps of
    // 1/1024, so that tests of `matrix` still see the values the library gave.
    Triple drive(const Triple& rgb) const {
        Matrix3 held = matrix;
        for (double& entry : held.m)
            entry = std::round(entry * 1024) / 1024;
        return through(post, held * through(pre, rgb, 4094), 16383);
    }
};

class Matching : public testing::Test {
protected:
    // Settings stay from one calibration to the next within a test, so a later step changes just
    // what it names.
    MatchingParams params{YKDisplayMatchingParamsCreate()};
    // Holds the result of the latest build(); another calibration overwrites it.
    Monitor monitor;

    // Two rounds, the second with all patches of the first. `mishap` counts the readings of both.
    RFStatus calibrate(const SyntheticDisplay& panel, const Mishap& mishap = none()) {
        // A new matcher for each calibration, made from the settings as they are now: set `params`
        // first.
        const Matcher matcher(YKDisplayMatchingObjectRefCreate(params.get()));
        // One instrument for both rounds, or the count of readings that `mishap` goes by would
        // start again.
        Instrument instrument(panel, mishap);
        std::vector<Triple> patches;
        for (int round = 0; round < 2; ++round) {
            std::ranges::copy(next(matcher), std::back_inserter(patches));
            // The readings have to be given before the next targets are asked for. The check is
            // not a fatal one, as those don't compile in a function that returns a value.
            EXPECT_EQ(give(matcher, read(instrument, patches)), YK_OK);
        }
        EXPECT_THAT(next(matcher), testing::IsEmpty());
        return build(matcher);
    }
    // Status and count start at -1, so a call that leaves them unwritten can't pass for a success.
    static std::vector<Triple> next(const Matcher& matcher) {
        RFStatus status = -1;
        int count = -1;
        _YKColor** colours = YKDisplayMatchingObjectGetNextTarget(matcher.get(), &count, &status);
        EXPECT_EQ(status, YK_OK);
        return takePatches(colours, count);
    }
    static RFStatus give(const Matcher& matcher, const Readings& readings) {
        return readings.give([&](auto... lists) { return YKDisplayMatchingObjectSetPatches(matcher.get(), lists...); });
    }
    // Builds the transforms and fetches them into `monitor`, even after a failure: then the three
    // getters must answer YK_NOT_INITIALISED, which checks that no tables come out of a failed
    // build.
    RFStatus build(const Matcher& matcher) {
        const RFStatus status = YKDisplayMatchingObjectBuildMatchingTransforms(matcher.get());
        const RFStatus tables = status == YK_OK ? YK_OK : YK_NOT_INITIALISED;
        auto& [pre, post, matrix] = monitor;
        // The getters write through plain pointers to the first entries, so the vectors need their
        // full length beforehand.
        pre.fill(std::vector<double>(256));
        post.fill(std::vector<double>(1024));
        EXPECT_EQ(YKDisplayMatchingGetPreLuts(matcher.get(), &pre[0][0], &pre[1][0], &pre[2][0], 256), tables);
        EXPECT_EQ(YKDisplayMatchingGetPostLuts(matcher.get(), &post[0][0], &post[1][0], &post[2][0], 1024), tables);
        EXPECT_EQ(YKDisplayMatchingGetMatrix(matcher.get(), matrix.m.data()), tables);
        for (int i = 0; status == YK_OK && i < 3; ++i) {
            EXPECT_TRUE(std::ranges::is_sorted(pre[i]) && std::ranges::is_sorted(post[i]));
            // Post tables may start above 0, as a lifted black needs, while pre tables must start
            // at exactly 0. Both end at 1; white is brought down by the matrix instead.
            EXPECT_TRUE(pre[i].front() == 0 && pre[i].back() == 1 && post[i].front() >= 0 && post[i].back() == 1);
        }
        return status;
    }

    // Sends colours through the monitor to the panel and compares the light with that of an ideal
    // display with these primaries, white and tone curve. Luminance is taken relative to the
    // panel's own corrected white, so a loss of light goes unnoticed here and has to be tested
    // apart.
    void expectSpace(
        const SyntheticDisplay& panel, const Primaries& primaries, const std::array<double, 2>& white,
        const std::function<double(double)>& tone = [](double v) { return std::pow(v, 2.2); }) const {
        const auto shown = [&](const Triple& rgb) { return panel.xyz(monitor.drive(rgb)); };
        const Triple lightest = shown({1, 1, 1}), wantedWhite = xyzFromChromaticity(white[0], white[1]);
        EXPECT_NEAR(xyzToChromaticity(lightest)[0], white[0], 0.002);
        EXPECT_NEAR(xyzToChromaticity(lightest)[1], white[1], 0.002);
        // The wanted colours are lifted to the black that is really shown, which no table can go
        // below. At a contrast of 250, black is 0.004, and 0.5 with gamma 1.8 becomes 0.004 +
        // 0.996 × 0.287 = 0.290.
        const double black = shown({})[1] / lightest[1];
        const auto difference = [&](Triple rgb) {
            // Must come before the loop, which overwrites `rgb` with linear light.
            const Triple lab = xyzToLab(1 / lightest[1] * shown(rgb), wantedWhite);
            for (double& value : rgb)
                value = std::lerp(black, 1, tone(value));
            return deltaE2000(xyzToLab(rgbToXyzMatrix(primaries, white) * rgb, wantedWhite), lab);
        };
        Differences greys, colours;
        for (int i = 0; i < 256; ++i)
            greys.add(difference(i / 255.0 * Triple{1, 1, 1}));
        // A fixed seed, so that a failure comes back with the same colours.
        std::mt19937 random(5);
        std::uniform_real_distribution<double> any(0, 1);
        for (int i = 0; i < 100; ++i)
            colours.add(difference({any(random), any(random), any(random)}));
        EXPECT_LT(greys.largest, 0.7);
        EXPECT_LT(colours.mean, 0.5);
        EXPECT_LT(colours.largest, 1.5);
    }
};

} // namespace

TEST_F(Matching, MakesTheMonitorTheChosenSpace) {
    YKDisplayMatchingParamsSetSRGBGamma(params.get());
    ASSERT_EQ(calibrate(widePanel), YK_OK);
    expectSpace(widePanel, srgbPrimaries, d65, srgbDecoded);
    // D65 isn't the panel's own white, so some channels have to be lowered; the strongest one
    // should still be fully on.
    EXPECT_GT(std::ranges::max(monitor.drive({1, 1, 1})), 0.995) << "no light is given away";
    EXPECT_LT(widePanel.xyz(monitor.drive({}))[1], 1.3 * widePanel.black[1]);

    YKDisplayMatchingParamsSetGamma(params.get(), 2.2);
    YKDisplayMatchingParamsSetRGBColorSpace(params.get(), 1);
    ASSERT_EQ(calibrate(widePanel), YK_OK);
    expectSpace(widePanel, adobePrimaries, d65);

    // Space 6 is the panel's own, so the expected primaries and white are those of widePanel.
    YKDisplayMatchingParamsSetRGBColorSpace(params.get(), 6);
    ASSERT_EQ(calibrate(widePanel), YK_OK);
    expectSpace(widePanel, widePrimaries, panelWhite);
    // Nobody set this green: the calibration has put the measured primaries into the settings.
    EXPECT_NEAR((*Ref<_YKColor>::adopt(YKDisplayMatchingParamsGetGreenChromaticity(params.get())))[1], 0.732, 0.002);

    // Own primaries take the place of the chosen space. Standard white 1 is D50, as the
    // chromaticity expected below shows.
    YKDisplayMatchingParamsSetRedChromaticity(params.get(), xy(customPrimaries[0]).get());
    YKDisplayMatchingParamsSetGreenChromaticity(params.get(), xy(customPrimaries[1]).get());
    YKDisplayMatchingParamsSetBlueChromaticity(params.get(), xy(customPrimaries[2]).get());
    YKDisplayMatchingParamsSetWhiteChromaticityToStandard(params.get(), 1);
    YKDisplayMatchingParamsSetGamma(params.get(), 1.8);
    YKDisplayMatchingParamsSetContrastRatio(params.get(), 250);
    ASSERT_EQ(calibrate(widePanel), YK_OK);
    expectSpace(widePanel, customPrimaries, {0.3457, 0.3585}, [](double v) { return std::pow(v, 1.8); });
    EXPECT_NEAR(widePanel.xyz(monitor.drive({1, 1, 1}))[1] / widePanel.xyz(monitor.drive({}))[1], 250, 5);
}

TEST_F(Matching, PassesByBadReadingsAndClipping) {
    // The second round's readings are those from 45 on; a first round that is all dark is made up for.
    for (const Mishap& mishap : {stale(45), stale(48), stale(102), blind(47, 49, widePanel.black), blind(0, 44, {})}) {
        // The settings are untouched, so these runs also cover the defaults: sRGB primaries, D65
        // and gamma 2.2.
        ASSERT_EQ(calibrate(widePanel, mishap), YK_OK);
        expectSpace(widePanel, srgbPrimaries, d65);
    }
    const SyntheticDisplay video = clipping(widePanel, 16, 235);
    ASSERT_EQ(calibrate(video), YK_OK);
    expectSpace(video, srgbPrimaries, d65);
}

TEST_F(Matching, GivesNoTablesForWhatMakesNoSense) {
    for (const Mishap& mishap : {blind(80, 200, widePanel.black), blind(0, 200, {30, 31, 24}), changing(70, 0.7, 0)})
        EXPECT_NE(calibrate(widePanel, mishap), YK_OK);
    // Only green moves. At D65's x of 0.3127, the edge from sRGB blue to this green lies at y =
    // 0.06 + 0.1627 × 0.644, about 0.165, far below the white's 0.329.
    YKDisplayMatchingParamsSetGreenChromaticity(params.get(), xy({0.6, 0.35}).get());
    EXPECT_EQ(calibrate(widePanel), YK_BAD_PARAMETER) << "white lies outside the primaries";

    RFStatus status = YK_OK;
    YKDisplayMatchingParamsSetGamma(params.get(), 100, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    YKDisplayMatchingParamsSetRGBColorSpace(params.get(), 7, &status);
    EXPECT_EQ(status, YK_BAD_PARAMETER);
    // This matcher has had no readings. The impossible green is still set, yet the missing
    // readings are what gets reported.
    EXPECT_EQ(build(Matcher(YKDisplayMatchingObjectRefCreate(params.get()))), YK_NOT_INITIALISED);
}

TEST_F(Matching, KeepsTheMatrixWithinBounds) {
    // A space wider than the panel's costs light, so that its red doesn't end early.
    const SyntheticDisplay& narrow = syntheticDisplays()[0];
    YKDisplayMatchingParamsSetRGBColorSpace(params.get(), 1);
    ASSERT_EQ(calibrate(narrow), YK_OK);
    EXPECT_NEAR(monitor.matrix.m[0], 1, 0.005);
    // The wanted green lies outside the panel's triangle, so green input has to take red away.
    EXPECT_LT(monitor.matrix.m[1], -0.2);

    YKDisplayMatchingParamsSetMinimumMatrixNonDiagonalValue(params.get(), -0.1);
    YKDisplayMatchingParamsSetMaximumMatrixDiagonalValue(params.get(), 0.9);
    ASSERT_EQ(calibrate(narrow), YK_OK);
    // Holds for the exact entries, not for the rounded ones in drive(): 0.9 × 1024 = 921.6 becomes
    // 922 / 1024, a little over 0.9.
    EXPECT_GE(std::ranges::min(monitor.matrix.m), -0.1);
    EXPECT_LE(std::ranges::max(monitor.matrix.m), 0.9);
    // Bounds like these spoil saturated colours, so white alone is judged.
    EXPECT_NEAR(xyzToChromaticity(narrow.xyz(monitor.drive({1, 1, 1})))[0], d65[0], 0.002);
}

TEST_F(Matching, TakesPatchesThatItDidNotAskFor) {
    std::vector<Triple> patches;
    // Twenty patches, four of them the same black, given in one round without asking for targets.
    for (const double value : {0, 64, 128, 192, 255})
        patches.insert(patches.end(), {{value, value, value}, {value, 0, 0}, {0, value, 0}, {0, 0, value}});
    Instrument instrument(widePanel);
    const Matcher matcher(YKDisplayMatchingObjectRefCreate(params.get()));
    ASSERT_EQ(give(matcher, read(instrument, patches)), YK_OK);
    ASSERT_EQ(build(matcher), YK_OK);
    expectSpace(widePanel, srgbPrimaries, d65);
}

TEST(Uniformity, MakesAScreenEven) {
    const std::unique_ptr<_YKDisplayUniformObject, CloseWith<YKDisplayUniformObjectRefRelease>> object(
        YKDisplayUniformObjectRefCreate(nullptr));
    // Darker to the right, bluer further down.
    const auto shown = [](const Triple& light, double across, double down) {
        // Linear light, without tone curve or black. The factors are 1.1 at the left edge and 0.9
        // at the right, and both terms are 1 in the middle, which therefore shows the plain panel.
        return (1.1 - 0.2 * across) *
               (widePanel.primaries * Triple{light[0], light[1], light[2] * (0.97 + 0.06 * down)});
    };
    // Gives the white reading of one cell; a second reading at the same place replaces the first.
    const auto setCell = [&](double across, double down, const Triple& xyz) {
        return Readings{{{255, 255, 255}}, {xyz}}.give([&](auto... lists) {
            return YKDisplayUniformityObjectSetSecondaryPatches(object.get(), lists..., across, down);
        });
    };
    RFStatus status = -1;
    // Scales white by the factors for a place and returns the light shown there. Each call
    // overwrites the shared `status`; without factors the result is black.
    const auto corrected = [&](double across, double down) {
        const auto factors =
            Ref<_YKColor>::adopt(YKDisplayUniformityObjectGetScalingValues(object.get(), across, down, &status));
        return factors ? shown(factors->triple(), across, down) : Triple{};
    };
    corrected(0, 0);
    EXPECT_EQ(status, YK_NOT_INITIALISED);

    // White comes last, since `centre.xyz.back()` is used as white further down.
    Readings centre{{{255, 0, 0}, {0, 255, 0}, {0, 0, 255}, {255, 255, 255}}, {}};
    for (const Triple& patch : centre.patches)
        centre.xyz.push_back(shown(1.0 / 255 * patch, 0.5, 0.5));
    ASSERT_EQ(centre.give([&](auto... lists) {
        return YKDisplayUniformityObjectSetPrimaryTarget(object.get(), lists..., 1, 1);
    }),
              YK_OK);
    for (const double across : {1.0 / 6, 0.5, 5.0 / 6})
        for (const double down : {1.0 / 6, 0.5, 5.0 / 6})
            ASSERT_EQ(setCell(across, down, shown({1, 1, 1}, across, down)), YK_OK);

    YKDisplayUniformityObjectSetWhiteChromaticity(object.get(), xy({0.33, 0.34}).get(), nullptr);
    for (const bool custom : {false, true}) {
        YKDisplayUniformityObjectSetWhitePointType(object.get(), custom, nullptr);
        const Triple middle = corrected(0.5, 0.5);
        EXPECT_NEAR(xyzToChromaticity(middle)[0], custom ? 0.33 : panelWhite[0], 1e-4);
        // At the top right cell, blue reaches (1.1 - 0.2 × 5/6) × 0.98 = 0.915 of the middle's. An
        // even screen of the same white can't be brighter than that, so 0.91 leaves almost nothing
        // to waste.
        EXPECT_GT(middle[1], (custom ? 0.8 : 0.91) * 220);
        // 0.3, 0.7 and 0.4 lie between the measured cells and test the interpolation.
        for (const double across : {1.0 / 6, 0.3, 0.7, 5.0 / 6})
            for (const double down : {1.0 / 6, 0.4, 5.0 / 6})
                for (int axis = 0; axis < 3; ++axis)
                    EXPECT_NEAR(corrected(across, down)[axis] / middle[axis], 1, 0.01);
    }

    YKDisplayUniformityObjectSetWhitePointType(object.get(), false, nullptr);
    // Evening out to this corner would halve the light; the limit of 0.7 leaves 154.
    setCell(1.0 / 6, 1.0 / 6, 0.5 * centre.xyz.back());
    EXPECT_NEAR(corrected(0.5, 0.5)[1], 0.7 * 220, 0.1) << "a dark corner dims the rest only so far";
    setCell(1.0 / 6, 1.0 / 6, widePanel.black);
    // Called for its `status` alone.
    corrected(0.5, 0.5);
    EXPECT_EQ(status, YK_TARGET_DATA_INVALID);
}
