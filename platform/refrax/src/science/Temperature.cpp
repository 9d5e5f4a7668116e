/*
 * Finds the colour temperature of a colour from the nearest entry of a table of black body
 * chromaticities, refined between the entries, and gives the chromaticity of daylight for a
 * temperature.
 */
#include "core/Guard.h"
#include "science/ColourMath.h"
#include "science/Tables.h"

#include <algorithm>

namespace {

constexpr double firstMired = 40, miredStep = 5;

} // namespace

double colourTemperature(const Triple& xyz) {
    const auto [u, vPrime] = xyzToUvPrime(xyz);
    const double v = vPrime * 2 / 3;
    const auto distance = [&](const std::array<double, 2>& point) {
        return (point[0] - u) * (point[0] - u) + (point[1] - v) * (point[1] - v);
    };
    const auto& locus = tables::planckianLocus;
    const auto nearest = std::ranges::min_element(locus, {}, distance);
    // Both neighbours of the middle are read, so it keeps off the ends. If the first entry is
    // nearest, the search starts at t = -1 instead.
    const auto middle = std::clamp(nearest, locus.begin() + 1, locus.end() - 2);

    // Through three neighbours runs a parabola p + q t + r t2; the nearest point on it is where the connection to the
    // colour stands upright on the curve.
    std::array<double, 2> offset, q, r;
    for (int axis : {0, 1}) {
        offset[axis] = middle[0][axis] - (axis == 0 ? u : v);
        q[axis] = (middle[1][axis] - middle[-1][axis]) / 2;
        r[axis] = (middle[1][axis] + middle[-1][axis]) / 2 - middle[0][axis];
    }
    double t = double(nearest - middle);
    for (int i = 0; i < 8; ++i) {
        double slope = 0, bend = 0; // derivatives of half the squared distance
        for (int axis : {0, 1}) {
            const double position = offset[axis] + t * (q[axis] + t * r[axis]), speed = q[axis] + 2 * t * r[axis];
            slope += position * speed;
            bend += speed * speed + 2 * position * r[axis];
        }
        // Here a Newton step would no longer lead towards a minimum, so t stays where it is.
        if (bend <= 0)
            break;
        t = std::clamp(t - slope / bend, -1.0, 1.0);
    }
    // Entries are evenly spaced in mired, not in kelvin: entry 32 with t = 0 is 200 mired, or 5000
    // K. The limits of t keep the result at 25000 K or below.
    return 1e6 / (firstMired + miredStep * (double(middle - locus.begin()) + t));
}

std::array<double, 2> daylightChromaticity(double kelvin) {
    const double k = 1000 / kelvin;
    const double x = kelvin <= 7000 ? 0.244063 + k * (0.09911 + k * (2.9678 - k * 4.6070))
                                    : 0.237040 + k * (0.24748 + k * (1.9018 - k * 2.0064));
    return {x, -3 * x * x + 2.870 * x - 0.275};
}
