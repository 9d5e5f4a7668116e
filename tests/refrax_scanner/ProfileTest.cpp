/*
 * Builds scanner profiles from simulated scans of charts and judges them by colours whose true
 * values the simulation knows. The fixture's read() fills two parallel lists, the Lab values of
 * the patches and what the scanner makes of them; a test may then spoil the RGB list before
 * build() hands both to the engine. Results come back in three places: the status, the figures in
 * params and profile, and the profile file, which ScannerJudge reads on its own. Each build
 * replaces the profile and the figures of the one before, so they have to be asked for in between.
 */
#include "refrax_scanner/ScratchFile.h"
#include "support/ScannerJudge.h"

#include <refrax/colour.h>
#include <refrax/scanner.h>

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace {

using simulation::Scanner;
using simulation::Triple;
using Target = simulation::ScannerTarget;

class ScannerProfile : public testing::Test {
protected:
    // The profile is still null if a test never built one, and releasing it has to allow that.
    ~ScannerProfile() override {
        YKInputProfileRelease(profile);
        YKProfileInputParamsRelease(params);
    }

    // With the noise that is left in a mean of 16 pixels.
    void read(const Scanner& scanner, const Target& target) {
        std::minstd_rand random;
        // The mean of 16 values has a quarter of their noise, the square root of 16 being 4. The
        // generator starts from the same seed in every call, so that scans repeat exactly.
        std::normal_distribution<double> noise(0, scanner.noise / 4);
        labs.clear();
        rgbs.clear();
        for (const auto& patch : target.patches) {
            labs.push_back(simulation::labOf(patch.reflectance));
            rgbs.push_back(scanner.rgb(patch.reflectance));
            // A clipped 255 gets no noise, since it would then no longer look clipped.
            for (double& value : rgbs.back())
                value = std::clamp(value + (value < 255 ? noise(random) : 0), 0.0, 255.0);
        }
    }

    // Without places the lists are paired by their order. With them, both arrays hold a row and a
    // column for each patch, and the order no longer matters.
    RFStatus build(const int* labPlaces = nullptr, const int* rgbPlaces = nullptr) {
        std::vector<_YKColor*> lab, rgb;
        const int count = int(labs.size());
        for (int i = 0; i < count; ++i) {
            lab.push_back(YKColorCreate(labs[i].data(), 3, YK_LAB, 0));
            rgb.push_back(YKColorCreate(rgbs[i].data(), 3, YK_RGB, 0));
        }
        RFStatus status = -1;
        // Tests build more than once, so the profile of the last time has to go first.
        YKInputProfileRelease(profile);
        profile = labPlaces
                      ? YKProfileScannerGenericCreate(lab.data(), rgb.data(), count, count, labPlaces, rgbPlaces,
                                                      params, file.text, &status)
                      : YKProfileScannerCreate(10, lab.data(), rgb.data(), count, count, params, file.text, &status);
        // The handles are the caller's own, whether the build succeeded or not.
        std::ranges::for_each(lab, YKColorRelease);
        std::ranges::for_each(rgb, YKColorRelease);
        return status;
    }

    const ScratchFile file;
    std::vector<Triple> labs, rgbs;
    _YKProfileInputParams* const params = YKProfileInputParamsCreate();
    _YKInputProfile* profile = nullptr;
};

TEST_F(ScannerProfile, GivesTheOriginalsColours) {
    // The last two numbers are the largest mean errors allowed, on the chart itself and on colours
    // the profile has not seen. With only 24 patches the second one is looser.
    const struct {
        Target::Kind kind;
        Scanner scanner;
        int version;
        double onChart, unseen;
    } cases[] = {{Target::IT8, {}, 4, 1, 1.5},
                 {Target::IT8, {.gamma = 1, .noise = 0.1}, 2, 1, 1.5},
                 {Target::Chart140, {.gamma = 1.8, .exposure = 0.6}, 2, 1, 1.5},
                 {Target::Chart24, {}, 4, 1, 2.5}};
    for (const auto& [kind, scanner, version, onChart, unseen] : cases) {
        SCOPED_TRACE(testing::Message() << kind << " at gamma " << scanner.gamma);
        read(scanner, Target(kind));
        YKProfileInputParamsSetProfileVersion(params, version);
        ASSERT_EQ(build(), YK_OK);
        const ScannerJudge judge(file.path);
        EXPECT_EQ(judge.version, version);
        EXPECT_LE(judge.meanDeltaE2000(scanner, Target(kind)), onChart);
        // Another chart than the one the profile was built from, which shows whether the colours
        // in between are right too.
        EXPECT_LE(judge.meanDeltaE2000(scanner, Target(Target::HCT, 1)), unseen);

        // Goes up the greys level by level; each has to be lighter than the one before.
        for (double level = 1; level <= 255; ++level) {
            const double below = judge.lab({level - 1, level - 1, level - 1}).L;
            // Flat only where L* has come to the ends of its scale
            ASSERT_GE(judge.lab({level, level, level}).L, below + (below > 2 && below < 98 ? 0.01 : 0)) << level;
        }

        // Works out the mean error again from the written file and the same noisy values the
        // engine was given. The figure it reports must describe the profile that it saved.
        double sum = 0, reported = -1;
        for (std::size_t i = 0; i < labs.size(); ++i) {
            const cmsCIELab truth{labs[i][0], labs[i][1], labs[i][2]}, given = judge.lab(rgbs[i]);
            sum += cmsDeltaE(&truth, &given);
        }
        EXPECT_TRUE(YKInputProfileGetAverageDeltaEAll(profile, &reported));
        EXPECT_NEAR(reported, sum / double(labs.size()), 0.01);
        EXPECT_NEAR(YKProfileInputParamsGetAverageGamma(params), scanner.gamma, 0.1);
        EXPECT_LT(YKProfileInputParamsGetInitialDeltaE(params), 4);
        EXPECT_EQ(YKProfileInputParamsGetNeutralRampBumps(params), 0);
        EXPECT_EQ(YKProfileInputParamsGetHighlightClipPercent(params), 0);
    }
}

TEST_F(ScannerProfile, NamesWhatIsWrongWithAScan) {
    const Target target(Target::IT8);
    read({.exposure = 2.2}, target);
    EXPECT_EQ(build(), YK_SCAN_OVEREXPOSED);
    EXPECT_GT(YKProfileInputParamsGetHighlightClipPercent(params), 10);
    // The profile is there in spite of the status: overexposure is a warning here, and its figures
    // can be asked for.
    double inside = 0, outside = 0, inGamut = 99;
    EXPECT_TRUE(YKInputProfileGetPercentInAndOutGamut(profile, &inside, &outside));
    EXPECT_GT(outside, 20);
    // Despite the call's name these are numbers of patches, not percentages: the two add up to the
    // 288 of the chart.
    EXPECT_EQ(inside + outside, 288);
    YKInputProfileGetAverageDeltaEInGamut(profile, &inGamut);
    EXPECT_LT(inGamut, 2); // the clipped ones have no say

    read({}, target);
    // Lowers everything by 70, so that whatever was below that is lost at 0. The status isn't
    // looked at here, only the figure.
    for (Triple& rgb : rgbs)
        for (double& value : rgb)
            value = std::max(value - 70, 0.0);
    build();
    EXPECT_GT(YKProfileInputParamsGetShadowClipPercent(params), 17);

    read({}, target);
    // Turns round the RGB values of the last 24 patches, the chart's grey scale, while their Lab
    // values stay. Greys that should get darker now get lighter.
    std::reverse(rgbs.end() - 24, rgbs.end());
    build();
    EXPECT_GT(YKProfileInputParamsGetNeutralRampBumps(params), 6);

    read({}, target);
    std::rotate(rgbs.begin(), rgbs.begin() + 1, rgbs.end() - 24); // one patch off
    build();
    EXPECT_GT(YKProfileInputParamsGetInitialDeltaE(params), 6);

    read({}, target);
    // Triples compare by their first value, L*, so this is the darkest patch. One light grey in
    // its place must stand out in the maximum without spoiling the mean.
    rgbs[std::ranges::min_element(labs) - labs.begin()] = {220, 220, 220}; // a scratch
    build();
    EXPECT_LT(YKProfileInputParamsGetInitialDeltaE(params), 6);
    EXPECT_GT(YKProfileInputParamsGetMaximumInitialDeltaE(params), 45);
}

TEST_F(ScannerProfile, RefusesWhatIsNoColourScan) {
    read({}, Target(Target::Chart24));
    // All channels equal to green: a grey scan, from which no colour can be learnt.
    for (Triple& rgb : rgbs)
        rgb.fill(rgb[1]);
    EXPECT_EQ(build(), YK_TARGET_DATA_INVALID);
    read({.exposure = 50}, Target(Target::Chart24));
    EXPECT_EQ(build(), YK_TARGET_DATA_INVALID);
    // The figures are set even when the build is refused, so that the user can be told why.
    EXPECT_GT(YKProfileInputParamsGetHighlightClipPercent(params), 10);
    EXPECT_FALSE(std::filesystem::exists(file.path));
}

TEST_F(ScannerProfile, PairsPatchesByTheirPlaces) {
    read({}, Target(Target::Chart24));
    // The value at index i now belongs to patch 23 - i.
    std::ranges::reverse(rgbs);
    std::vector<int> forward, backward;
    for (int i = 0; i < 24; ++i) {
        forward.insert(forward.end(), {i / 6, i % 6});
        // Index 8 stands at row 1, column 2 in the first list. In the second it gets row 2, column
        // 3, which is patch 15, just where its reversed value comes from.
        backward.insert(backward.end(), {3 - i / 6, 5 - i % 6});
    }
    EXPECT_EQ(build(forward.data(), backward.data()), YK_OK);
    EXPECT_LT(YKProfileInputParamsGetInitialDeltaE(params), 4);
    // No patch of the chart lies in row 9, so this value finds no partner.
    backward[0] = 9;
    EXPECT_EQ(build(forward.data(), backward.data()), YK_TARGET_DATA_INVALID);
}

} // namespace
