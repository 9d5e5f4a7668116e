/*
 * Turns spectra into CIE L*a*b*. A surface's reflectance is summed with weights that already
 * contain the illuminant, while light goes through xyz; both then pass through labOf and are held
 * against the same white.
 */
#include "Lab.h"

#include <cmath>

using namespace simulation;

namespace pindle {
namespace {

// ASTM E308, table 5, for D50 and the 2 degree observer. The weights beyond 380 and 730 nm are added to those two.
constexpr Triple weights[std::tuple_size_v<Spectrum>] = {
    {0.004, 0.000, 0.019},  {0.012, 0.000, 0.057},  {0.060, 0.002, 0.285},  {0.234, 0.006, 1.113},
    {0.775, 0.023, 3.723},  {1.610, 0.066, 7.862},  {2.453, 0.162, 12.309}, {2.777, 0.313, 14.647},
    {2.500, 0.514, 14.346}, {1.717, 0.798, 11.299}, {0.861, 1.239, 7.309},  {0.283, 1.839, 4.128},
    {0.040, 2.948, 2.466},  {0.088, 4.632, 1.447},  {0.593, 6.587, 0.736},  {1.590, 8.308, 0.401},
    {2.799, 9.197, 0.196},  {4.207, 9.650, 0.085},  {5.657, 9.471, 0.037},  {7.132, 8.902, 0.020},
    {8.540, 8.112, 0.015},  {9.255, 6.829, 0.010},  {9.835, 5.838, 0.007},  {9.469, 4.753, 0.004},
    {8.009, 3.573, 0.002},  {5.926, 2.443, 0.001},  {4.171, 1.629, 0.000},  {2.609, 0.984, 0.000},
    {1.541, 0.570, 0.000},  {0.855, 0.313, 0.000},  {0.434, 0.158, 0.000},  {0.194, 0.070, 0.000},
    {0.097, 0.035, 0.000},  {0.050, 0.018, 0.000},  {0.022, 0.008, 0.000},  {0.022, 0.007, 0.000},
};

// Gives XYZ on a scale where white has a Y of about 100: the middle weights add up to 99.997, so a
// flat reflectance of 0.5 gives about 50.
Triple weighted(const Spectrum& reflectance) {
    Triple sum{};
    for (std::size_t i = 0; i < reflectance.size(); ++i)
        for (int axis = 0; axis < 3; ++axis)
            sum[axis] += reflectance[i] * weights[i][axis];
    return sum;
}

// CIE 1976 L*a*b*
Triple labOf(const Triple& xyz) {
    // Made from the same table, so a reflectance of 1 in every band has ratios of 1 and comes out
    // as L* 100 with a* and b* 0.
    static const Triple white = weighted(sampled([](double) { return 1.; }));
    const auto f = [&](int axis) {
        // Near black a straight line replaces the cube root; a ratio of 0 gives 16/116 and so an
        // L* of 0.
        const double ratio = xyz[axis] / white[axis];
        return ratio > 216. / 24389 ? std::cbrt(ratio) : (24389. / 27 * ratio + 16) / 116;
    };
    return {116 * f(1) - 16, 500 * (f(0) - f(1)), 200 * (f(1) - f(2))};
}

} // namespace

Triple labOfSurface(const Spectrum& reflectance) {
    return labOf(weighted(reflectance));
}

// Nothing is clipped: a Y of 200 gives an L* of about 130.
Triple labOfLight(const Spectrum& radiance) {
    return labOf(xyz(radiance));
}

} // namespace pindle
