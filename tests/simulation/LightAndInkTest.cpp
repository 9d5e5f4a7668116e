/*
 * Measures simulated light and ink with the engine's own colour functions and holds the results
 * against expected numbers. Spectra of displays and ambient light go through engineXyz,
 * reflectances of printed inks through lab, so simulation and engine have to agree on how a
 * spectrum is laid out. The last test is about storage instead: it wants a scan to report that it
 * couldn't be written.
 */
#include <gtest/gtest.h>
#include <refrax/refrax.h>
#include <simulation/ink.h>
#include <simulation/light.h>
#include <simulation/scanner.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

using namespace simulation;

namespace {

// Owns a colour that the engine has handed out and releases it at the end of the expression or
// scope, so the coordinates are copied out by values() before that.
struct Colour {
    explicit Colour(_YKColor* color)
        : color(color, &YKColorRelease) {}
    Triple values() const {
        Triple result{};
        YKColorGetCoordinates(color.get(), result.data());
        return result;
    }
    std::unique_ptr<_YKColor, void (*)(_YKColor*)> color;
};

Triple lab(const Spectrum& reflectance) {
    return Colour(YKConvertSpectralToLabWithIlluminant(reflectance.data(), "D50", 2, 380, 730, 10)).values();
}

Triple engineXyz(const Spectrum& radiance) {
    return Colour(YKConvertSpectralToXyz(radiance.data(), 0, 0, int(radiance.size()))).values();
}

// What the engine makes of the light is what the display was asked for.
TEST(DisplayLight, GivesTheWantedWhiteAndPrimaries) {
    const struct {
        Triple rgb;
        // A Y of -1 means that no luminance is expected: only the chromaticity is checked then, on
        // the display that has almost no black. The light of a real black would mix into a primary
        // and shift its x and y. The middle grey is black plus the rest at 0.5 to the power of
        // 2.2: 0.25 + 119.75 * 0.217638 = 26.31.
        double x, y, Y;
    } cases[] = {
        {{255, 255, 255}, 0.3127, 0.3290, 120}, {{127.5, 127.5, 127.5}, 0.3127, 0.3290, 0.25 + 119.75 * 0.217638},
        {{0, 0, 0}, 0.3127, 0.3290, 0.25},      {{255, 0, 0}, 0.678, 0.322, -1},
        {{0, 255, 0}, 0.196, 0.732, -1},        {{0, 0, 255}, 0.143, 0.037, -1},
    };
    const Display display({.luminance = 120}), withoutBlack({.luminance = 120, .black = 1e-9});
    for (const auto& c : cases) {
        const auto [X, Y, Z] = engineXyz((c.Y < 0 ? withoutBlack : display).emission(c.rgb));
        EXPECT_NEAR(X / (X + Y + Z), c.x, 1e-3);
        EXPECT_NEAR(Y / (X + Y + Z), c.y, 1e-3);
        if (c.Y > 0) {
            EXPECT_NEAR(Y, c.Y, 1e-3 * c.Y);
        }
    }
    EXPECT_NEAR(engineXyz(display.emission({255, 255, 255}, 0.6))[1], 72, 0.1);
}

TEST(AmbientLight, HasItsIlluminance) {
    const Spectrum light = ambientLight(500, 5000);
    // A diffuse surface's luminance times pi is its illuminance, so 500 lux show up here as a Y of
    // about 159.
    EXPECT_NEAR(engineXyz(light)[1] * std::numbers::pi, 500, 0.01);
    EXPECT_NEAR(*std::max_element(light.begin(), light.end()), 0.0022, 0.0001);
    EXPECT_NEAR(YKGetColorTempFromXYZ(engineXyz(light).data()), 5000, 20);
}

TEST(InkOnPaper, HasItsColors) {
    const struct {
        // Amounts by the ink's position, with missing ones at the end left out: {0, 1} is the
        // second ink alone, and {} is bare paper.
        std::vector<double> inks;
        Triple lab;
    } cases[] = {
        {{}, {96, 0, 0}},
        {{1}, {58, -37, -42}},
        {{0, 1}, {52, 72, 1}},
        {{0, 0, 1}, {93, -10, 84}},
        {{0, 0, 0, 1}, {19, 0, 0}},
        {{0, 1, 1}, {50, 67, 58}},
        {{1, 0, 1}, {54, -69, 31}},
        {{1, 1, 0}, {19, 25, -43}},
        {{0, 0, 0, 0, 1}, {67, 57, 74}},
        {{0, 0, 0, 0, 0, 1}, {55, -81, 27}},
        {{0, 0, 0, 0, 0, 0, 1}, {48, 67, 42}},
        {{0, 0, 0, 0, 0, 0, 0, 1}, {25, 33, -64}},
    };
    const Printer printer;
    for (const auto& c : cases) {
        const Triple measured = lab(printer.reflectance(c.inks));
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(measured[i], c.lab[i], 1.5) << c.inks.size() << " " << i;
    }
    const auto grey = inksOfRgb({128, 128, 128});
    const Triple measured = lab(printer.reflectance(grey));
    EXPECT_NEAR(measured[0], 55, 1);
    EXPECT_NEAR(measured[1], 5, 1);
    EXPECT_NEAR(measured[2], 8, 1);
}

TEST(InkOnPaper, GlowsOnlyWithBrightenerUnderUltraviolet) {
    const auto difference = [](double brightener) {
        const Printer printer{.brightener = brightener};
        const Triple a = lab(printer.reflectance({}, true)), b = lab(printer.reflectance({}, false));
        return std::hypot(a[0] - b[0], a[1] - b[1], a[2] - b[2]);
    };
    EXPECT_NEAR(difference(1), 3.5, 0.3);
    // Compared exactly: without brightener both reflectances must give the very same numbers.
    EXPECT_EQ(difference(0), 0);
}

TEST(Scan, IsNotSavedOnAFullDisk) {
    Scan scan;
    scan.samples.resize(100'000);
    // The device /dev/full can be opened, but writing to it fails with ENOSPC, so the error
    // appears only when data reach it.
    EXPECT_FALSE(scan.saveTiff("/dev/full"));
}

} // namespace
