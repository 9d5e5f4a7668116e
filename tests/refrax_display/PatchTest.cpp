/*
 * Checks which colours a profiler asks to have measured, and which it gives for chosen Lab
 * colours. The patches come in two sets: the second can be had before any reading, but changes
 * once the readings of the first have been given. Likewise, chosen colours are answered for an
 * sRGB display until a real one is measured. Arrays that come from the library are released after
 * their values have been copied.
 */
#include "ProfileRoad.h"

#include <set>

namespace {

std::set<Triple> distinct(const std::vector<Triple>& patches) {
    return {patches.begin(), patches.end()};
}

} // namespace

TEST(DisplayPatches, ComeInTwoSetsOfThreeSizes) {
    struct {
        int steps, gridPoints;
        // The first set has 4 × steps + 1 patches, as in 4 × 11 + 1 = 45, and the second
        // gridPoints cubed, as in 4³ = 64. Zeros give the same counts as 19 and 5.
        std::size_t first, second;
    } const sizes[] = {{11, 4, 45, 64}, {19, 5, 77, 125}, {0, 0, 77, 125}, {27, 7, 109, 343}};
    const SyntheticDisplay& display = syntheticDisplays()[2];
    for (const auto& size : sizes) {
        const Params params = newParams();
        YKProfileDisplayParamsSetNumInitialPatchSet(params.get(), size.steps);
        YKProfileDisplayParamsSetNumIterativeGridPoints(params.get(), size.gridPoints);
        YKProfileDisplayParamsSetWhitePointCIEIlluminant(params.get(), 0);
        const Profiler profiler = newProfiler(params);
        // Both are asked for before any reading, so `preview` is the second set without a
        // calibration.
        const std::vector<Triple> first = patchesOf(profiler, false), preview = patchesOf(profiler, true);
        EXPECT_EQ(first.size(), size.first);
        EXPECT_EQ(distinct(first).size(), size.first - 1) << "white comes twice";
        EXPECT_EQ(first.front(), Triple{});
        EXPECT_EQ(first[1], (Triple{255, 255, 255}));
        EXPECT_EQ(first.back(), first[1]);

        Instrument instrument(display);
        ASSERT_EQ(read(instrument, first).giveTo(profiler), YK_OK);
        const std::vector<Triple> second = patchesOf(profiler, true);
        EXPECT_NE(second, preview) << "they follow the calibration";
        for (const auto& patches : {preview, second}) {
            EXPECT_EQ(patches.size(), size.second);
            std::set<Triple> all = distinct(patches);
            all.insert(first.begin(), first.end());
            // The repeated white counts once: 45 - 1 + 64 = 108 different colours for the smallest
            // size.
            EXPECT_EQ(all.size(), size.first - 1 + size.second) << "none is measured twice";
            for (const Triple& patch : patches)
                for (const double value : patch)
                    EXPECT_TRUE(value >= 0 && value <= 255 && value == std::floor(value));
        }
    }
}

TEST(DisplayPatches, ShowGivenColours) {
    const std::vector<Triple> wanted{{50, 0, 0}, {60, 30, -20}, {30, -10, 15}, {100, 0, 0}};
    const auto patchesFor = [&](const Profiler& profiler) {
        std::vector<_YKColor*> colours;
        for (const Triple& lab : wanted)
            colours.push_back(newColour(YK_LAB, lab));
        RFStatus status = -1;
        _YKColor** patches =
            YKDisplayProfileObjectGetTargetForColors(profiler.get(), colours.data(), int(colours.size()), &status);
        EXPECT_EQ(status, YK_OK);
        std::vector<Triple> result;
        // The values are copied out before YKReleaseChart gives the patches back.
        for (const auto& patch : shareColours(patches, int(wanted.size())))
            result.push_back(patch->triple());
        YKReleaseChart(patches, int(wanted.size()));
        std::ranges::for_each(colours, YKColorRelease);
        return result;
    };

    const SyntheticDisplay& display = syntheticDisplays()[1];
    const Params params = newParams();
    YKProfileDisplayParamsSetWhitePointCIEIlluminant(params.get(), 1);
    const Profiler profiler = newProfiler(params);
    // L* 50 is a luminance of 0.184, which sRGB encodes as 0.466, and 0.466 × 255 gives 119.
    EXPECT_EQ(patchesFor(profiler).front(), (Triple{119, 119, 119}))
        << "of an sRGB display, as long as nobody measured";

    measure(profiler, display);
    double luminance = 0;
    EXPECT_EQ(YKDisplayProfileObjectGetTargetLuminance(profiler.get(), 1000, &luminance), YK_OK);
    // 1000 is more than the display can do, so the answer is what it reaches at the chosen white,
    // less than at its own.
    EXPECT_LT(luminance, display.xyz({1, 1, 1})[1]);
    const Triple white = luminance * xyzFromChromaticity(0.3324, 0.3474);
    const std::vector<Triple> patches = patchesFor(profiler);
    for (std::size_t i = 0; i < wanted.size(); ++i) {
        const Triple xyz = display.xyz(1.0 / 255 * patches[i]);
        // The light is taken relative to the target luminance and adapted from the chosen white to
        // D50, to which the wanted Lab values refer.
        EXPECT_LT(deltaE2000(wanted[i], xyzToLab(adaptation(white, whiteD50) * (1 / luminance * xyz))), 0.7);
    }
    EXPECT_EQ(YKDisplayProfileObjectGetTargetLuminance(profiler.get(), 80, &luminance), YK_OK);
    // A luminance within reach comes back as it was asked for.
    EXPECT_EQ(luminance, 80);
}
