// Runs in which something goes wrong, and panels that don't follow all drives: a profile is right or there is none.

#include "ProfileRoad.h"

namespace {

struct Outcome {
    RFStatus status = YK_OK;
    Differences greys{}, colours{}; // from the wanted ones; from what the profile says of them
};

// The smallest sets, 45 and 64 patches, in which each reading weighs most.
Outcome run(
    const SyntheticDisplay& display, const Mishap& mishap, bool nativeWhite = false,
    const std::function<void(Readings&)>& change = [](Readings&) {}) {
    const TemporaryFolder folder;
    const Params params = newParams();
    YKProfileDisplayParamsSetNumInitialPatchSet(params.get(), 11);
    YKProfileDisplayParamsSetNumIterativeGridPoints(params.get(), 4);
    if (!nativeWhite)
        YKProfileDisplayParamsSetWhitePointCIEIlluminant(params.get(), 2);
    const Profiler profiler = newProfiler(params);
    Instrument instrument(display, mishap);
    for (const bool second : {false, true}) {
        Readings readings = read(instrument, patchesOf(profiler, second));
        change(readings);
        EXPECT_EQ(readings.giveTo(profiler), YK_OK);
        // Pages ask after the first set already.
        if (const RFStatus status = YKDiplayProfileObjectBuildProfile(profiler.get()))
            return {status};
    }
    const std::string path = folder / "Display.icc";
    const SavedProfile profile = save(profiler, path);
    Outcome outcome;
    const double luminance = profile.shownBy(display, {1, 1, 1})[1];
    const Triple native = display.xyz({1, 1, 1}), white = nativeWhite ? native : luminance * whiteD65;
    EXPECT_GT(luminance, 0.8 * native[1]);
    for (int i = 0; i < 256; i += 3) {
        const double value = i / 255.0;
        const Triple wanted = display.nearest(std::lerp(display.black[1] / white[1], 1, std::pow(value, 2.2)) * white);
        outcome.greys.add(
            deltaE2000(xyzToLab(wanted, white), xyzToLab(profile.shownBy(display, {value, value, value}), white)));
    }
    for (int i = 0; i < 125; ++i) {
        const Triple rgb = 0.25 * Triple{double(i % 5), double(i / 5 % 5), double(i / 25)};
        const Triple shown = profile.shownBy(display, rgb), labOfWhite = profile.shownBy(display, {1, 1, 1});
        outcome.colours.add(
            deltaE2000(xyzToLab(adaptation(labOfWhite, whiteD50) * (1 / luminance * shown)), profile.labOfRgb(rgb)));
    }
    return outcome;
}

void expectRight(const Outcome& outcome) {
    ASSERT_EQ(outcome.status, YK_OK);
    EXPECT_LT(outcome.greys.mean, 0.7);
    EXPECT_LT(outcome.greys.largest, 2);
    EXPECT_LT(outcome.colours.mean, 1);
}

const SyntheticDisplay& noisy = syntheticDisplays()[2];
constexpr int lastReading = 108;
constexpr Triple desk{30, 31, 24};

} // namespace

TEST(BadDay, AFewBadReadingsArePassedBy) {
    // The whites, black, a primary, the lightest grey of the ramps, and the second set's middle and end.
    for (const int place : {0, 1, 3, 40, 44, 70, lastReading}) {
        SCOPED_TRACE(place);
        expectRight(run(noisy, stale(place)));
    }
    for (const int first : {0, 2, 20, 42, lastReading - 2}) {
        SCOPED_TRACE(first);
        expectRight(run(noisy, blind(first, first + 2, noisy.black)));
    }
    expectRight(run(noisy, blind(60, 62, desk)));
    expectRight(run(syntheticDisplays()[1], stale(9))); // in the dark, where its curve is far from the usual one
    // Greys next to black that read as black are what a panel with video levels shows.
    for (const int first : {45, 46, lastReading - 2})
        expectRight(run(syntheticDisplays()[1], blind(first, first + 2, syntheticDisplays()[1].black)));
    expectRight(run(noisy, none(), false, [](Readings& set) { std::swap(set.xyz[2], set.xyz[36]); }));
    expectRight(run(noisy, drifting(0.02 / lastReading)));
    expectRight(run(noisy, swinging(0.01, 60)));
}

TEST(BadDay, WhatNoOneDisplayHasShownIsRefused) {
    const std::pair<const char*, Mishap> mishaps[] = {
        {"dark from patch 100 on", blind(99, lastReading, noisy.black)},
        {"switched off in the first set", blind(20, lastReading, {})},
        {"off all the time", blind(0, lastReading, {})},
        {"instrument lifted", blind(70, lastReading, desk)},
        {"instrument never on the screen", blind(0, lastReading, desk)},
        {"light switched on after the first reading", changing(1, 1, 4)},
        {"light switched on", changing(2, 1, 4)},
        {"light switched on later", changing(30, 1, 1)},
        {"dimmed between the sets", changing(45, 0.9, 0)},
        {"the screen turns warmer for the evening",
         [](int number, const Triple& right, const Triple&) {
             return Triple{right[0], right[1], (number < 25 ? 1 : 0.93) * right[2]};
         }},
        {"backlight drifts", drifting(-0.12 / lastReading)},
        {"backlight swings", swinging(0.05, 60)},
        {"backlight swings quickly", swinging(0.05, 20)},
        {"every reading one late", [](int, const Triple&, const Triple& before) { return before; }},
        {"red and blue crossed",
         [](int, const Triple& right, const Triple&) { return Triple{right[2], right[1], right[0]}; }},
    };
    const SyntheticDisplay projector = projectorLike(noisy);
    for (const auto& [name, mishap] : mishaps) {
        EXPECT_NE(run(noisy, mishap).status, YK_OK) << name;
        EXPECT_NE(run(projector, mishap).status, YK_OK) << name << ", on a projector";
    }

    // Light that falls on most of the dark patches isn't their noise.
    const Mishap bluishLight = [](int number, const Triple& right, const Triple&) {
        return number < 20 ? right : Triple{right[0] + 12, right[1] + 12, right[2] + 48};
    };
    EXPECT_NE(run(projectorLike(syntheticDisplays()[0]), bluishLight, true).status, YK_OK);
}

// It looks like a panel that dims itself, but the colours that are dimmed are others.
TEST(BadDay, AnInstrumentThatReadsBrightPatchesTooDarkIsRefused) {
    const auto above = [](double limit, const std::function<double(double)>& read) {
        return [=](int, const Triple& right, const Triple&) {
            return right[1] > limit ? read(right[1]) / right[1] * right : right;
        };
    };
    for (const SyntheticDisplay& display : syntheticDisplays()) {
        const double white = display.xyz({1, 1, 1})[1];
        for (const double limit : {0.5 * white, 0.8 * white}) {
            SCOPED_TRACE(display.name + ", from " + std::to_string(limit));
            EXPECT_NE(run(display, above(limit, [=](double) { return limit; })).status, YK_OK) << "nothing brighter";
            EXPECT_NE(run(display, above(limit, [=](double y) { return std::lerp(limit, y, 0.4); })).status, YK_OK);
            EXPECT_NE(run(display, above(limit, [](double y) { return 0.8 * y; })).status, YK_OK) << "another range";
        }
        const auto eachSensor = [limit = 0.9 * white](int, Triple xyz, const Triple&) {
            for (double& value : xyz)
                value = std::min(value, limit);
            return xyz;
        };
        EXPECT_NE(run(display, eachSensor).status, YK_OK) << display.name;
    }
}

TEST(BadDay, DisplaysWhoseLightDoesNotAddUpAreNoMishap) {
    SyntheticDisplay projector = noisy, limited = noisy;
    projector.light = [](const Triple& drive) { // a white segment comes in from the middle on
        const double segment = 3 * std::pow(std::max(std::ranges::min(drive) - 0.5, 0.0), 2);
        return Triple{std::pow(drive[0], 2.2) + segment, std::pow(drive[1], 2.2) + segment,
                      std::pow(drive[2], 2.2) + segment};
    };
    limited.light = [](const Triple& drive) { // its power supply gives way
        const Triple light = noisy.light(drive);
        return 1 / (1 + 0.1 * (light[0] + light[1] + light[2])) * light;
    };
    // Panels that give light of their own dim large bright patches, from a certain power on.
    const auto dimming = [](const Triple& powers, const std::function<double(double)>& dimmed) {
        SyntheticDisplay display = syntheticDisplays()[0];
        display.black = {0.001, 0.001, 0.001};
        display.light = [=, light = display.light](const Triple& drive) {
            const Triple full = light(drive);
            return dimmed(powers[0] * full[0] + powers[1] * full[1] + powers[2] * full[2]) * full;
        };
        return display;
    };
    constexpr Triple even{1.0 / 3, 1.0 / 3, 1.0 / 3}, mostlyBlue{0.28, 0.28, 0.44};
    const auto capped = [](double power) { return power > 0.8 ? 0.8 / power : 1; };
    const auto softly = [](double power) { return 1 - 0.4 * std::max(power - 0.5, 0.0); };
    for (const SyntheticDisplay& display : {projector, limited, dimming(even, capped), dimming(mostlyBlue, capped),
                                            dimming(even, softly), dimming(mostlyBlue, softly)}) {
        const Outcome outcome = run(display, none());
        EXPECT_EQ(outcome.status, YK_OK);
        EXPECT_LT(outcome.greys.mean, 1);
        EXPECT_LT(outcome.colours.mean, 1);
    }

    // Another white than its own is there where more drive gives no more light.
    const Params warm = newParams();
    YKProfileDisplayParamsSetNumInitialPatchSet(warm.get(), 11);
    YKProfileDisplayParamsSetNumIterativeGridPoints(warm.get(), 4);
    YKProfileDisplayParamsSetWhitePointCIEIlluminant(warm.get(), 0);
    const Profiler ofWarmWhite = newProfiler(warm);
    measure(ofWarmWhite, dimming(even, [](double power) { return power > 0.65 ? 0.65 / power : 1; }));
    EXPECT_EQ(YKDiplayProfileObjectBuildProfile(ofWarmWhite.get()), YK_OK);

    // A matrix tells nothing of a white segment.
    const Params params = newParams();
    YKProfileDisplayParamsSetProfileType(params.get(), 1);
    const Profiler profiler = newProfiler(params);
    measure(profiler, projector);
    EXPECT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_NOT_SUPPORTED);
    YKProfileDisplayParamsSetProfileType(params.get(), 0);
    YKDisplayProfileObjectModifyParameters(profiler.get(), params.get());
    EXPECT_EQ(YKDiplayProfileObjectBuildProfile(profiler.get()), YK_OK);
}

TEST(BadDay, PanelsThatClipAreCalibrated) {
    const auto& all = syntheticDisplays();
    for (const SyntheticDisplay& display :
         {clipping(all[0], 16, 235), clipping(all[2], 16, 235), clipping(all[1], 0, 235), clipping(all[2], 0, 235),
          clipping(all[1], 0, 243), clipping(all[0], 0, 251)})
        for (const bool nativeWhite : {false, true}) {
            SCOPED_TRACE(display.name + (nativeWhite ? ", native white" : ", D65"));
            expectRight(run(display, none(), nativeWhite));
        }
}

// A panel of 6 bits that doesn't dither errs by up to half a step or a whole one, which shows most where it is much
// brighter than wanted. That excuses nothing else.
TEST(BadDay, APanelOfFewStepsIsNoMishap) {
    const struct {
        const SyntheticDisplay& like;
        std::array<double, 2> white;
        double (*stepOf)(double);
    } panels[] = {
        {syntheticDisplays()[0], {0.300, 0.315}, [](double drive) { return std::round(63 * drive); }},
        {noisy, {0.3283, 0.3370}, [](double drive) { return std::floor(std::round(255 * drive) / 4); }},
    };
    for (const auto& panel : panels) {
        SCOPED_TRACE(panel.like.name);
        SyntheticDisplay display = panel.like;
        display.primaries = primariesOf(srgbPrimaries, panel.white, 340);
        display.light = [&](Triple drive) {
            for (double& value : drive)
                value = panel.stepOf(value) / 63;
            return panel.like.light(drive);
        };
        const auto statusAfter = [&](const Mishap& mishap) {
            const Params params = newParams();
            YKProfileDisplayParamsSetWhitePointCIEIlluminant(params.get(), 0);
            YKProfileDisplayParamsSetLuminanceType(params.get(), 0);
            YKProfileDisplayParamsSetHitTargetLuminosity(params.get(), true);
            YKProfileDisplayParamsSetTargetLuminosity(params.get(), 80);
            const Profiler profiler = newProfiler(params);
            Instrument instrument(display, mishap);
            for (const bool second : {false, true})
                EXPECT_EQ(read(instrument, patchesOf(profiler, second)).giveTo(profiler), YK_OK);
            return YKDiplayProfileObjectBuildProfile(profiler.get());
        };
        EXPECT_EQ(statusAfter(none()), YK_OK);
        EXPECT_NE(statusAfter(blind(150, 170, desk)), YK_OK);
        EXPECT_NE(statusAfter(changing(77, 0.9, 0)), YK_OK);
    }
}

// In the dark an instrument's noise looks like a colour, and may even be darker than black.
TEST(BadDay, NoiseIsNoMishap) {
    SyntheticDisplay display = syntheticDisplays()[0];
    display.black = {0.114, 0.12, 0.131}; // 1000:1
    display.noise = 0.002;
    const auto statusOf = [](const SyntheticDisplay& display, double noise, unsigned seed, bool nativeWhite) {
        std::mt19937 random(seed);
        std::normal_distribution<double> error(0, noise);
        const Mishap mishap = [&](int, Triple xyz, const Triple&) {
            for (double& value : xyz)
                value = std::max(value + error(random), 0.0);
            return xyz;
        };
        return run(display, mishap, nativeWhite).status;
    };
    for (const unsigned seed : {9, 10, 12, 30}) // with a dark reading far off
        EXPECT_EQ(statusOf(display, 0.03, seed, false), YK_OK) << seed;

    SyntheticDisplay dimming = display; // large bright patches, so that it looks a little like an instrument's fault
    dimming.black = {0.001, 0.001, 0.001};
    dimming.light = [](const Triple& v) {
        const Triple full{std::pow(v[0], 2.2), std::pow(v[1], 2.2), std::pow(v[2], 2.2)};
        const double power = (full[0] + full[1] + full[2]) / 3;
        return (power > 0.77 ? 0.77 / power : 1) * full;
    };
    for (const unsigned seed : {1, 2})
        EXPECT_EQ(statusOf(dimming, 0.015, seed, false), YK_OK) << seed;

    SyntheticDisplay projector = display; // so dim that noise gives many readings another colour
    projector.primaries = primariesOf(srgbPrimaries, {0.3127, 0.3290}, 30);
    projector.black = {0.019, 0.02, 0.022};
    projector.noise = 0.001;
    for (const unsigned seed : {2, 11, 12})
        EXPECT_EQ(statusOf(projector, 0.02, seed, true), YK_OK) << seed;
    for (const unsigned seed : {1, 2, 4})
        EXPECT_EQ(statusOf(projectorLike(projector), 0.02, seed, true), YK_OK) << seed;
}
