#include "printer/ForwardModel.h"

#include "core/Colour.h"

#include <algorithm>

Triple ForwardModel::lab(const DeviceValues& device) const {
    return xyzToLab(labToXyz(labOnPaper(device), paper));
}

Triple ForwardModel::labOnPaper(const DeviceValues& device) const {
    return print(inksFor(device)).lab;
}

Triple ForwardModel::rootsBelowSurface(const Triple& labOnPaper) const {
    Triple roots = labToXyz(labOnPaper, {1, 1, 1});
    for (double& light : roots)
        light = std::sqrt(std::max((light - _surface) / (1 - _surface), 0.0));
    return roots;
}

double ForwardModel::mostCoverage(int ink, const Triple& labOnPaper) const {
    const Triple &solid = _primaries[std::size_t(1) << ink], roots = rootsBelowSurface(labOnPaper);
    double most = 1;
    for (int axis = 0; axis < 3; ++axis)
        if (solid[axis] < 1)
            most = std::min(most, (1 - roots[axis]) / (1 - solid[axis]));
    return std::max(most, 0.0);
}

// Black changes all three roots by the same share, so that their ratio tells the coverage.
double ForwardModel::pureCoverage(int ink, const Triple& labOnPaper) const {
    constexpr double tiny = 1e-3;
    const Triple &solid = _primaries[std::size_t(1) << ink], roots = rootsBelowSurface(labOnPaper);
    const std::ptrdiff_t dark = std::ranges::min_element(solid) - solid.begin(),
                         light = std::ranges::max_element(solid) - solid.begin();
    const double ratio = roots[dark] / std::max(roots[light], tiny);
    return std::clamp((1 - ratio) / std::max(1 - solid[dark] - ratio * (1 - solid[light]), tiny), 0.0, 1.0);
}

InkAmounts ForwardModel::withHiddenBlack(InkAmounts amounts) const {
    if (hasHiddenBlack())
        amounts[hiddenBlack] = std::min({amounts[0], amounts[1], amounts[2]});
    return amounts;
}

InkAmounts ForwardModel::coverageOf(const InkAmounts& allInks) const {
    InkAmounts coverage{};
    for (int ink = 0; ink < inkCount(); ++ink)
        coverage[ink] = _gains[ink](allInks[ink]);
    return coverage;
}

std::vector<double> ForwardModel::primaryAreas(const InkAmounts& amounts) const {
    const InkAmounts coverage = coverageOf(withHiddenBlack(amounts));
    std::vector<double> areas{1};
    for (int ink = 0; ink < inkCount(); ++ink)
        for (std::size_t primary = 0, known = areas.size(); primary < known; ++primary) {
            areas.push_back(coverage[ink] * areas[primary]);
            areas[primary] *= 1 - coverage[ink];
        }
    return areas;
}

std::vector<double> ForwardModel::regressors(const InkAmounts& amounts) const {
    std::vector<double> all = primaryAreas(amounts);
    for (const RadialCorrection& correction : _corrections) {
        const std::vector<double> values = correction.values(coverageOf(withHiddenBlack(amounts)));
        all.insert(all.end(), values.begin(), values.end());
    }
    return all;
}

Print ForwardModel::print(const InkAmounts& amounts) const {
    const InkAmounts inks = withHiddenBlack(amounts), coverage = coverageOf(inks);
    Print print = neugebauer(coverage);
    for (const RadialCorrection& correction : _corrections)
        correction.addTo(print, coverage);
    for (int ink = 0; ink < inkCount(); ++ink)
        print.slopes[ink] = _gains[ink].slope(inks[ink]) * print.slopes[ink];
    if (hasHiddenBlack())
        shareHiddenBlack(amounts, print);
    return print;
}

// The hidden black changes with the least of the three inks. Near greys each of them may be that the next moment: the
// derivative is that of a smooth minimum.
void ForwardModel::shareHiddenBlack(const InkAmounts& amounts, Print& print) const {
    constexpr double near = 0.02;
    const double least = *std::min_element(amounts.begin(), amounts.begin() + channels);
    Triple shares;
    for (int ink = 0; ink < channels; ++ink)
        shares[ink] = std::exp((least - amounts[ink]) / near);
    const double all = shares[0] + shares[1] + shares[2];
    for (int ink = 0; ink < channels; ++ink)
        for (int axis = 0; axis < 3; ++axis)
            print.slopes[ink][axis] += shares[ink] / all * print.slopes[hiddenBlack][axis];
}

Print ForwardModel::neugebauer(const InkAmounts& coverage) const {
    // The areas of the primaries of the first inks: of none at 1, of one from 2 on, of two from 4 on, and so forth.
    std::array<double, 1 << mostChannels> areas;
    areas[1] = 1;
    for (int ink = 0; ink + 1 < inkCount(); ++ink)
        for (int half = 1 << ink, primary = half; primary < 2 * half; ++primary) {
            areas[half + primary] = (1 - coverage[ink]) * areas[primary];
            areas[2 * half + primary] = coverage[ink] * areas[primary];
        }
    // One ink after the other is mixed in, from the last to the first, which halves the number of colours.
    std::array<Triple, 1 << (mostChannels - 1)> mixed;
    std::array<Triple, mostChannels> slopes; // by coverage
    const Triple* colours = _primaries.data();
    for (int ink = inkCount() - 1; ink >= 0; --ink) {
        const int half = 1 << ink;
        Triple slope{};
        for (int i = 0; i < half; ++i) {
            Triple colour;
            for (int axis = 0; axis < 3; ++axis) {
                const double change = colours[half + i][axis] - colours[i][axis];
                slope[axis] += areas[half + i] * change;
                colour[axis] = colours[i][axis] + coverage[ink] * change;
            }
            mixed[i] = colour;
        }
        slopes[ink] = slope;
        colours = mixed.data();
    }

    Triple root, rootSlope; // of the function that Lab is made of
    for (int axis = 0; axis < 3; ++axis) {
        const double below = std::max(mixed[0][axis], 0.0), light = std::lerp(below * below, 1.0, _surface);
        root[axis] = cie::root(light);
        rootSlope[axis] =
            2 * below * (1 - _surface) * (light > cie::epsilon ? root[axis] / (3 * light) : cie::kappa / 116);
    }
    const auto labOf = [](const Triple& root) {
        return Triple{116 * root[1], 500 * (root[0] - root[1]), 200 * (root[1] - root[2])};
    };
    Print print;
    print.lab = labOf(root);
    print.lab[0] -= 16;
    for (int ink = 0; ink < inkCount(); ++ink) {
        const auto& [x, y, z] = slopes[ink];
        print.slopes[ink] = labOf({rootSlope[0] * x, rootSlope[1] * y, rootSlope[2] * z});
    }
    return print;
}
