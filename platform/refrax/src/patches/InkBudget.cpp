/*
 * Finds the largest sum of inks that a printer profile's own separations ask for, and scales
 * mixtures down to such a sum. The constructor searches once over a grid of Lab colours; limit
 * then hands the result to limitInk, which also works alone with a sum from elsewhere.
 */
#include "patches/InkBudget.h"

#include "profile/Transform.h"

#include <algorithm>
#include <array>
#include <limits>
#include <numeric>

namespace {

constexpr int black = 3; // of printers with four inks and more

double sumOf(std::span<const double> inks) {
    return std::accumulate(inks.begin(), inks.end(), 0.0);
}

} // namespace

InkBudget::InkBudget(const Ref<_YKProfile>& profile)
    : most(std::numeric_limits<double>::infinity()) {
    const int channels = fixedCoordinateCount(profile->colorSpace());
    const bool separates = profile->has(signature("B2A0")) || profile->has(signature("B2A1"));
    // Infinity stays as the limit here, so limit leaves mixtures as they are.
    if (channels <= black || !separates)
        return;
    const auto separation = _YKTransform::fromLab(profile, INTENT_RELATIVE_COLORIMETRIC);
    std::vector<double> inks(channels);
    most = fullValue(separation->outputSpace); // any ink may be printed alone
    for (double lightness = 0; lightness <= 100; lightness += 5)
        for (double a = -120; a <= 120; a += 15)
            for (double b = -120; b <= 120; b += 15) {
                const std::array lab{lightness, a, b};
                separation->apply(lab.data(), inks.data());
                most = std::max(most, sumOf(inks));
            }
}

void InkBudget::limit(std::span<double> inks) const {
    limitInk(inks, most);
}

void limitInk(std::span<double> inks, double most) {
    const double sum = sumOf(inks);
    if (sum <= most)
        return;
    // With 100, 80, 60 and 90 of black and a limit of 300, the share is 210 / 240 = 0.875, which
    // gives 87.5, 70, 52.5 and 90.
    const double kept = std::min(inks[black], most), share = (most - kept) / (sum - inks[black]);
    for (double& ink : inks)
        ink *= share;
    inks[black] = kept;
}
