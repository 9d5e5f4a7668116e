/*
 * Builds the reflectance spectrum of a print from its ink amounts. White paper comes first, then
 * each ink multiplies it by a mix of bare paper and full tone, and last the surface adds its
 * constant. The other way in is inksOfRgb, which turns a screen colour into four such amounts,
 * with the share common to the first three feeding the fourth.
 */
#include <simulation/ink.h>

#include <algorithm>
#include <cmath>

namespace simulation {
namespace {

// Transmittance of a full tone.
double transmittance(int ink, double nm) {
    switch (ink) {
    case 0:
        return 0.03 + 0.67 * (1 - rise(nm, 545, 18));
    case 1:
        return 0.03 + 0.92 * rise(nm, 600, 9) + 0.28 * (1 - rise(nm, 470, 18));
    case 2:
        return 0.05 + 0.93 * rise(nm, 496, 11);
    case 3:
        return 0.025;
    case 4:
        return 0.04 + 0.93 * rise(nm, 572, 10);
    case 5:
        return 0.03 + 0.55 * bell(nm, 520, 27);
    case 6:
        return 0.04 + 0.90 * rise(nm, 605, 9);
    default:
        return 0.03 + 0.42 * bell(nm, 440, 30);
    }
}

// What light keeps that crosses a full tone once. Both ways through it make the reflectance.
const std::array<Spectrum, mostInks>& singlePass() {
    static const auto table = [] {
        std::array<Spectrum, mostInks> inks;
        // The root of the transmittance is stored because reflectance squares the mixed factor.
        for (int ink = 0; ink < mostInks; ++ink)
            inks[ink] = sampled([=](double nm) { return std::sqrt(std::min(1., transmittance(ink, nm))); });
        return inks;
    }();
    return table;
}

} // namespace

Spectrum Printer::reflectance(std::span<const double> inks, bool ultraviolet) const {
    const double glow = ultraviolet ? 0.10 * brightener : 0;
    Spectrum result = sampled([=](double nm) { return 0.90 * rise(nm, 385, 9) + glow * bell(nm, 440, 16); });
    for (std::size_t ink = 0; ink < std::min<std::size_t>(inks.size(), mostInks); ++ink) {
        const double wanted = std::clamp(inks[ink], 0., 1.) * strength[ink];
        // Dot gain is largest at the half tone and leaves 0 and 1 alone: with a dotGain of 0.2, a
        // wanted 0.5 prints as 0.7.
        const double printed = std::min(1., wanted + 4 * dotGain * wanted * (1 - wanted));
        for (int i = 0; i < refrax::emissiveCount; ++i)
            result[i] *= std::pow(1 - printed + printed * singlePass()[ink][i], 2);
    }
    for (double& sample : result)
        sample += 0.004; // the surface itself
    return result;
}

std::array<double, 4> inksOfRgb(const Triple& rgb) {
    std::array<double, 4> inks;
    for (int i = 0; i < 3; ++i)
        inks[i] = std::pow(1 - std::clamp(rgb[i] / 255, 0., 1.), 1.6);
    // The cube keeps the fourth ink out of light colours: a common share of 0.5 gives only 0.125.
    inks[3] = std::pow(std::min({inks[0], inks[1], inks[2]}), 3);
    return inks;
}

} // namespace simulation
