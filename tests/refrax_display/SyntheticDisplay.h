#pragma once

// Displays whose truth is known, and an instrument that reads them.

#include "science/ColourMath.h"

#include <algorithm>
#include <functional>
#include <numbers>
#include <random>
#include <string>
#include <utility>
#include <vector>

struct SyntheticDisplay {
    std::string name;
    std::function<Triple(const Triple&)> light; // of each channel, for their drives
    Matrix3 primaries;                          // from that light to XYZ in cd/m2
    Triple black;
    double noise = 0; // of a reading, as a share of it

    // What a drive from 0 to 1 looks like.
    Triple xyz(const Triple& drive) const {
        Triple sum = primaries * light(drive);
        std::ranges::transform(sum, black, sum.begin(), std::plus());
        return sum;
    }
    // The nearest to a dark colour that it can show as bright: light can be added to its black, but not taken away.
    Triple nearest(const Triple& wanted) const {
        Triple more;
        std::ranges::transform(wanted, black, more.begin(), std::minus());
        const double luminance = more[1];
        more = primaries.inverse() * more;
        for (double& channel : more)
            channel = std::max(channel, 0.0);
        more = primaries * more;
        if (more[1] > 0)
            more = std::max(luminance, 0.0) / more[1] * more;
        std::ranges::transform(more, black, more.begin(), std::plus());
        return more;
    }

    friend void PrintTo(const SyntheticDisplay& display, std::ostream* stream) { *stream << display.name; }
};

inline Matrix3 primariesOf(const std::array<std::array<double, 2>, 3>& primaries, const std::array<double, 2>& white,
                           double luminance) {
    Matrix3 matrix = rgbToXyzMatrix(primaries, white);
    for (double& number : matrix.m)
        number *= luminance;
    return matrix;
}

inline const std::vector<SyntheticDisplay>& syntheticDisplays() {
    constexpr std::array<std::array<double, 2>, 3> wide{{{0.68, 0.31}, {0.21, 0.69}, {0.15, 0.05}}};
    // A panel's own curve: steep in the middle, flat at both ends.
    constexpr auto bent = [](double drive, double bend) {
        return std::pow(std::lerp(drive, drive * drive * (3 - 2 * drive), bend), 2.2);
    };
    static const std::vector<SyntheticDisplay> displays{
        {"srgb",
         [](const Triple& v) { return Triple{srgbDecoded(v[0]), srgbDecoded(v[1]), srgbDecoded(v[2])}; },
         primariesOf(srgbPrimaries, {0.3127, 0.3290}, 120),
         {0.19, 0.2, 0.218}},
        {"bluish",
         [](const Triple& v) { return Triple{std::pow(v[0], 1.8), std::pow(v[1], 1.9), std::pow(v[2], 1.7)}; },
         primariesOf(srgbPrimaries, {0.2990, 0.3149}, 180),
         {0.28, 0.3, 0.36}},
        {"bent",
         [=](const Triple& v) {
             constexpr double crosstalk = 0.01;
             Triple pulled;
             for (int i = 0; i < 3; ++i)
                 pulled[i] = std::lerp(v[i], (v[(i + 1) % 3] + v[(i + 2) % 3]) / 2, crosstalk);
             return Triple{bent(pulled[0], 0.5), bent(pulled[1], 0.4), bent(pulled[2], 0.6)};
         },
         primariesOf(wide, {0.3127, 0.3290}, 250),
         {0.24, 0.25, 0.29},
         0.003},
    };
    return displays;
}

// Half of its white is a clear segment's, whose light follows that of the least channel by a curve.
inline SyntheticDisplay projectorLike(SyntheticDisplay display,
                                      const std::function<double(double)>& curve = std::identity()) {
    display.light = [=](const Triple& drive) {
        const double segment = curve(std::pow(std::ranges::min(drive), 2.2));
        return Triple{(std::pow(drive[0], 2.2) + segment) / 2, (std::pow(drive[1], 2.2) + segment) / 2,
                      (std::pow(drive[2], 2.2) + segment) / 2};
    };
    return display;
}

// The same panel, following only the drives from one level (of 255) to another.
inline SyntheticDisplay clipping(SyntheticDisplay display, double lowest, double highest) {
    display.name += " from " + std::to_string(int(lowest)) + " to " + std::to_string(int(highest));
    display.light = [=, light = display.light](Triple drive) {
        for (double& value : drive)
            value = std::clamp((255 * value - lowest) / (highest - lowest), 0.0, 1.0);
        return light(drive);
    };
    return display;
}

// What goes wrong in a run: from the number of a reading, what should have been read and what was shown before it, to
// what is read.
using Mishap = std::function<Triple(int number, const Triple& right, const Triple& before)>;

inline Mishap none() {
    return [](int, const Triple& right, const Triple&) { return right; };
}

// The patch before still shows.
inline Mishap stale(int place) {
    return [=](int number, const Triple& right, const Triple& before) { return number == place ? before : right; };
}

// Readings from `first` to `last` see this light and nothing of their patches.
inline Mishap blind(int first, int last, const Triple& light) {
    return [=](int number, const Triple& right, const Triple&) {
        return number >= first && number <= last ? light : right;
    };
}

// From a reading on, the backlight has another strength and the room adds its light.
inline Mishap changing(int first, double backlight, double room) {
    return [=](int number, const Triple& right, const Triple&) {
        return number < first ? right
                              : Triple{backlight * right[0] + room, backlight * right[1] + room,
                                       backlight * right[2] + 0.8 * room};
    };
}

inline Mishap drifting(double eachReading) {
    return [=](int number, const Triple& right, const Triple&) { return (1 + eachReading * number) * right; };
}

// The backlight goes up and down by a share of its light, once in so many readings.
inline Mishap swinging(double share, double readings, double phase = 0) {
    return [=](int number, const Triple& right, const Triple&) {
        return (1 + share * std::sin(2 * std::numbers::pi * number / readings + phase)) * right;
    };
}

// Reads patches of whole numbers from 0 to 255, with the display's noise; the same readings in every run.
class Instrument {
public:
    explicit Instrument(const SyntheticDisplay& display, Mishap mishap = none())
        : _display(display)
        , _mishap(std::move(mishap)) {}

    Triple read(const Triple& patch) {
        const Triple shown = _display.xyz(1.0 / 255 * patch);
        Triple xyz = _mishap(_count++, shown, std::exchange(_before, shown));
        for (double& value : xyz)
            value *= 1 + _display.noise * _error(_random);
        return xyz;
    }

private:
    const SyntheticDisplay& _display;
    Mishap _mishap;
    int _count = 0;
    Triple _before{20, 21, 22}; // the page that was there
    std::mt19937 _random{20};
    std::normal_distribution<double> _error;
};
