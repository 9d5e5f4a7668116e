/*
 * Makes the spectra of the simulated light sources. A Display is fitted once, when it is built:
 * its bell-shaped primaries are scaled so that full drive plus the black leak gives the white of
 * its model. Afterwards emission only adds up primaries. Ambient light is a black body scaled to
 * the wanted illuminance.
 */
#include <simulation/light.h>

#include <algorithm>
#include <cmath>
#include <numbers>

namespace simulation {
namespace {

using Matrix = std::array<Triple, 3>; // columns

double determinant(const Matrix& m) {
    return m[0][0] * (m[1][1] * m[2][2] - m[2][1] * m[1][2]) - m[1][0] * (m[0][1] * m[2][2] - m[2][1] * m[0][2]) +
           m[2][0] * (m[0][1] * m[1][2] - m[1][1] * m[0][2]);
}

// How much of each column makes the wanted sum.
Triple solve(const Matrix& columns, const Triple& wanted) {
    // Cramer's rule: the determinant of the columns must not be zero, so the three primaries have
    // to be independent.
    Triple amounts;
    for (int i = 0; i < 3; ++i) {
        Matrix replaced = columns;
        replaced[i] = wanted;
        amounts[i] = determinant(replaced) / determinant(columns);
    }
    return amounts;
}

} // namespace

// Black leaks through in the colour of white, so the primaries only make up what it lacks.
Display::Display(const DisplayModel& model)
    : _gamma(model.gamma) {
    Matrix columns;
    for (int i = 0; i < 3; ++i) {
        const auto [centre, width] = model.primaries[i];
        _primaries[i] = sampled([=](double nm) { return bell(nm, centre, width); });
        columns[i] = xyz(_primaries[i]);
    }
    // Black is taken off here and added again in emission, so rgb 255, 255, 255 at full backlight
    // reaches model.luminance and not more.
    const double scale = (model.luminance - model.black) / model.whiteY;
    const Triple gains =
        solve(columns, {model.whiteX * scale, model.whiteY * scale, (1 - model.whiteX - model.whiteY) * scale});
    for (int i = 0; i < 3; ++i)
        _primaries[i] = gains[i] * _primaries[i];
    _black = withLuminance(_primaries[0] + _primaries[1] + _primaries[2], model.black);
}

Spectrum Display::emission(const Triple& rgb, double backlight) const {
    Spectrum light = _black;
    for (int i = 0; i < 3; ++i)
        light = light + std::pow(std::clamp(rgb[i] / 255, 0., 1.), _gamma) * _primaries[i];
    return backlight * light;
}

Spectrum ambientLight(double lux, double kelvin) {
    constexpr double secondRadiationConstant = 1.4388e7; // nm K
    // Planck's law without its constant factors, since withLuminance sets the level anyway.
    const Spectrum blackBody = sampled(
        [=](double nm) { return std::pow(nm / 560, -5) / std::expm1(secondRadiationConstant / (nm * kelvin)); });
    // A perfect matt white under E lux has a luminance of E / pi, so 314 lux make about 100 cd/m².
    return withLuminance(blackBody, lux / std::numbers::pi);
}

} // namespace simulation
