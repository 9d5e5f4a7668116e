/*
 * Computes which light the simulated monitor sends out for a colour and compares it with what a
 * colour space demands. The function of() drives the monitor and yields absolute XYZ, while
 * Space::xyz yields the ideal relative to a white of 1; expectToBe() brings both to the same scale
 * and judges them by deltaE2000. The monitor and its settings come from the simulation's shared
 * world, so the results depend on its state at the time of the call.
 */
#pragma once

#include <refrax/colour.h>
#include <refrax/science.h>
#include <simulation/scene.h>
#include <simulation/world.h>

#include <cmath>
#include <gtest/gtest.h>
#include <random>

// The light that the simulated monitor really gives, held against a colour space.
namespace MonitorLight {

using simulation::Triple;
using Chromaticity = std::array<double, 2>;

// XYZ in cd/m2 of a colour (0 to 255).
inline Triple of(const Triple& rgb, const simulation::AnyMonitor& monitor = *simulation::world().monitor) {
    // Built at the first call and kept: later changes to the world's settings don't reach this
    // scene, but the monitor is asked afresh each time.
    static const simulation::Scene scene(simulation::world().settings);
    return simulation::xyz(scene.screen(monitor.drive(rgb)));
}

inline Chromaticity chromaticity(const Triple& xyz) {
    const double sum = xyz[0] + xyz[1] + xyz[2];
    return {xyz[0] / sum, xyz[1] / sum};
}

struct Space {
    std::array<Chromaticity, 3> primaries;
    Chromaticity white{0.3127, 0.3290};
    double gamma = 2.2; // 0: the curve of sRGB
    double luminance = 120;
    double black = 0; // share of the white at which the tone curve begins

    // With gamma 2.2 a code of 127.5 gives 0.218. With gamma 0 a code of 10 is 0.039, still on the
    // straight part, and gives 0.0030.
    double linear(double code) const {
        const double value = code / 255;
        return gamma              ? std::pow(value, gamma)
               : value <= 0.04045 ? value / 12.92
                                  : std::pow((value + 0.055) / 1.055, 2.4);
    }

    // With white at Y = 1. The primaries' strengths follow from the white by Cramer's rule.
    Triple xyz(const Triple& rgb) const {
        // Twice the signed area of the triangle. The sign cancels out in the quotient below.
        const auto area = [](const Chromaticity& a, const Chromaticity& b, const Chromaticity& c) {
            return (b[0] - a[0]) * (c[1] - a[1]) - (c[0] - a[0]) * (b[1] - a[1]);
        };
        Triple sum{};
        for (int i = 0; i < 3; ++i) {
            const auto &next = primaries[(i + 1) % 3], &last = primaries[(i + 2) % 3];
            // Black lifts each channel alike, so code 0 gives the share black, code 255 gives 1,
            // and black has the hue of the white. Dividing by the white's y brings the sum for
            // full white to Y = 1.
            const double share = std::lerp(black, 1, linear(rgb[i])) * area(white, next, last) /
                                 area(primaries[i], next, last) / white[1];
            const auto [x, y] = primaries[i];
            sum = {sum[0] + share * x, sum[1] + share * y, sum[2] + share * (1 - x - y)};
        }
        return sum;
    }
};

// Both spaces keep the default gamma of 2.2; the real sRGB curve needs gamma set to 0.
constexpr Space sRGB{{{{0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}}}};
constexpr Space adobeRGB{{{{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}}}};

// Of the panel itself, whatever its tables hold.
inline Space native() {
    simulation::DisplayModel model = simulation::world().settings.display;
    // Light from the black would pull the primaries towards the white.
    model.black = 0;
    const simulation::Display panel(model);
    const auto primary = [&](const Triple& rgb) { return chromaticity(simulation::xyz(panel.emission(rgb))); };
    return {{primary({255, 0, 0}), primary({0, 255, 0}), primary({0, 0, 255})}};
}

inline double deltaE2000(const Triple& one, const Triple& other, const Triple& white) {
    const auto lab = [&](const Triple& xyz) {
        const auto f = [&](int i) {
            const double t = xyz[i] / white[i];
            // Both branches meet at the limit: the cube root of 216/24389 is 6/29, and so is (8 +
            // 16) / 116.
            return t > 216. / 24389 ? std::cbrt(t) : (24389. / 27 * t + 16) / 116;
        };
        const double values[] = {116 * f(1) - 16, 500 * (f(0) - f(1)), 200 * (f(1) - f(2))};
        return std::unique_ptr<_YKColor, void (*)(_YKColor*)>(YKColorCreate(values, 3, YK_LAB, 0), YKColorRelease);
    };
    return YKCalculateDeltaE2000(lab(one).get(), lab(other).get(), 1, 1, 1);
}

// White within 0.002 and 1 cd/m2, every grey, counted from the panel's own black, within 0.7, other colours within 1.0
// on average.
inline void expectToBe(Space space) {
    const Triple white = of({255, 255, 255});
    const simulation::DisplayModel& panel = simulation::world().settings.display;
    // The panel's black as a share of the measured white: 0.25 at a backlight of 0.5 against a
    // white of 100 gives 0.00125. Only the local copy of the space is changed.
    space.black = panel.black * simulation::world().monitor->drive({}).backlight / white[1];
    const double whiteError =
        std::hypot(chromaticity(white)[0] - space.white[0], chromaticity(white)[1] - space.white[1]);
    EXPECT_LT(whiteError, 0.002);
    EXPECT_NEAR(white[1], space.luminance, 1);

    const auto error = [&](const Triple& rgb) {
        Triple shown = of(rgb);
        for (double& value : shown)
            value /= white[1];
        return deltaE2000(space.xyz(rgb), shown, space.xyz({255, 255, 255}));
    };
    double worstGrey = 0, mean = 0;
    for (double grey = 0; grey <= 255; ++grey)
        worstGrey = std::max(worstGrey, error({grey, grey, grey}));
    // The fixed seed gives the same 100 colours in each run. The braces below matter too: they fix
    // the order in which the three numbers are drawn.
    std::mt19937 random(1);
    for (int i = 0; i < 100; ++i)
        mean += error({double(random() % 256), double(random() % 256), double(random() % 256)}) / 100;
    EXPECT_LT(worstGrey, 0.7);
    EXPECT_LT(mean, 1.0);
    std::printf("white off by %.4f at %.2f cd/m2, worst grey %.2f, colours %.2f\n", whiteError, white[1], worstGrey,
                mean);
}

} // namespace MonitorLight
