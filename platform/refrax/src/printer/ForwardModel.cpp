#include "printer/ForwardModel.h"

#include "core/Colour.h"

#include <algorithm>
#include <numeric>

Triple ForwardModel::lab(const DeviceValues& device) const {
    return xyzToLab(labToXyz(labOnPaper(device), paper));
}

Triple ForwardModel::labOnPaper(const DeviceValues& device) const {
    return print(inksFor(device)).lab;
}

Triple ForwardModel::rootsBeneathSurface(const Triple& labOnPaper) const {
    Triple roots = labToXyz(labOnPaper, {1, 1, 1});
    for (double& light : roots)
        light = std::sqrt(std::max((light - surface) / (1 - surface), 0.0));
    return roots;
}

double ForwardModel::mostCoverage(int ink, const Triple& labOnPaper) const {
    const Triple &solid = solids[std::size_t(1) << ink], roots = rootsBeneathSurface(labOnPaper);
    double most = 1;
    for (int axis = 0; axis < 3; ++axis)
        if (solid[axis] < 1)
            most = std::min(most, (1 - roots[axis]) / (1 - solid[axis]));
    return std::max(most, 0.0);
}

// Black changes all three roots by the same share, so that their ratio tells the coverage.
double ForwardModel::pureCoverage(int ink, const Triple& labOnPaper) const {
    constexpr double tiny = 1e-3;
    const Triple &solid = solids[std::size_t(1) << ink], roots = rootsBeneathSurface(labOnPaper);
    const std::ptrdiff_t dark = std::ranges::min_element(solid) - solid.begin(),
                         light = std::ranges::max_element(solid) - solid.begin();
    const double ratio = roots[dark] / std::max(roots[light], tiny);
    return std::clamp((1 - ratio) / std::max(1 - solid[dark] - ratio * (1 - solid[light]), tiny), 0.0, 1.0);
}

// What drivers of RGB printers give to black follows from what all three colours have in common.
InkAmounts ForwardModel::layersOf(InkAmounts amounts) const {
    if (hasHiddenBlack())
        amounts[hiddenBlack] = std::min({amounts[0], amounts[1], amounts[2]});
    return amounts;
}

ForwardModel::Coverage ForwardModel::coverageOf(const InkAmounts& layers) const {
    Coverage coverage{};
    for (int i = 0; i < layerCount(); ++i)
        coverage[i] = gains[i](layers[i]);
    return coverage;
}

std::vector<double> ForwardModel::mixtureShares(const InkAmounts& amounts) const {
    const Coverage coverage = coverageOf(layersOf(amounts));
    std::vector<double> terms{1};
    for (int ink = 0; ink < layerCount(); ++ink)
        for (std::size_t mixture = 0, known = terms.size(); mixture < known; ++mixture) {
            terms.push_back(coverage[ink] * terms[mixture]);
            terms[mixture] *= 1 - coverage[ink];
        }
    return terms;
}

std::vector<double> ForwardModel::terms(const InkAmounts& amounts) const {
    const Coverage coverage = coverageOf(layersOf(amounts));
    std::vector<double> terms = mixtureShares(amounts);
    for (const Pillars& some : pillars)
        for (int i = 0; i < lanes; ++i) {
            double distance = 0;
            for (int ink = 0; ink < layerCount(); ++ink)
                distance += (coverage[ink] - some.coverage[ink][i]) * (coverage[ink] - some.coverage[ink][i]);
            terms.push_back(1 / (1 + distance));
        }
    return terms;
}

ForwardModel::Print ForwardModel::print(const InkAmounts& amounts) const {
    const InkAmounts layers = layersOf(amounts);
    const Coverage coverage = coverageOf(layers);
    Print print = mixture(coverage);
    addCorrection(coverage, print);
    for (int i = 0; i < layerCount(); ++i)
        print.slopes[i] = gains[i].slope(layers[i]) * print.slopes[i];
    if (hasHiddenBlack())
        shareHiddenBlack(amounts, print);
    return print;
}

// The hidden black changes with the least of the three inks. Near greys each of them may be that the next moment.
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

ForwardModel::Print ForwardModel::mixture(const Coverage& coverage) const {
    // One ink after the other halves the mixtures, from the last to the first. What each ink changes is carried along.
    std::array<Triple, 1 << mostChannels> roots;
    std::array<std::array<Triple, 1 << (mostChannels - 1)>, mostChannels> changes;
    const auto mix = [](const Triple& without, const Triple& with, double share) {
        Triple mixed;
        for (int axis = 0; axis < 3; ++axis)
            mixed[axis] = without[axis] + share * (with[axis] - without[axis]);
        return mixed;
    };
    std::ranges::copy(solids, roots.begin());
    for (int ink = layerCount() - 1; ink >= 0; --ink)
        for (int with = 1 << ink, without = 0; without < 1 << ink; ++with, ++without) {
            for (int other = ink + 1; other < layerCount(); ++other)
                changes[other][without] = mix(changes[other][without], changes[other][with], coverage[ink]);
            for (int axis = 0; axis < 3; ++axis)
                changes[ink][without][axis] = roots[with][axis] - roots[without][axis];
            roots[without] = mix(roots[without], roots[with], coverage[ink]);
        }

    Triple root, slope; // of the function that Lab is made of
    for (int axis = 0; axis < 3; ++axis) {
        const double beneath = std::max(roots[0][axis], 0.0), light = std::lerp(beneath * beneath, 1.0, surface);
        root[axis] = cie::root(light);
        slope[axis] =
            2 * beneath * (1 - surface) * (light > cie::epsilon ? root[axis] / (3 * light) : cie::kappa / 116);
    }
    const auto labOf = [](const Triple& root) {
        return Triple{116 * root[1], 500 * (root[0] - root[1]), 200 * (root[1] - root[2])};
    };
    Print print;
    print.lab = labOf(root);
    print.lab[0] -= 16;
    for (int ink = 0; ink < layerCount(); ++ink) {
        const Triple& change = changes[ink][0];
        print.slopes[ink] = labOf({slope[0] * change[0], slope[1] * change[1], slope[2] * change[2]});
    }
    return print;
}

// Every pillar holds up its height where it stands, and the less the further away.
void ForwardModel::addCorrection(const Coverage& coverage, Print& print) const {
    using Lanes = std::array<float, lanes>; // worked on at once
    std::array<Lanes, 3> lab{};
    std::array<std::array<Lanes, 3>, mostChannels> slopes{};
    for (const Pillars& some : pillars) {
        std::array<Lanes, mostChannels> way;
        Lanes distance{};
        for (int ink = 0; ink < layerCount(); ++ink)
            for (int i = 0; i < lanes; ++i) {
                way[ink][i] = float(coverage[ink]) - some.coverage[ink][i];
                distance[i] += way[ink][i] * way[ink][i];
            }
        Lanes nearness;
        for (int i = 0; i < lanes; ++i)
            nearness[i] = 1 / (1 + distance[i]);
        for (int axis = 0; axis < 3; ++axis) {
            Lanes fall;
            for (int i = 0; i < lanes; ++i) {
                const float held = some.height[axis][i] * nearness[i];
                lab[axis][i] += held;
                fall[i] = held * nearness[i];
            }
            for (int ink = 0; ink < layerCount(); ++ink)
                for (int i = 0; i < lanes; ++i)
                    slopes[ink][axis][i] += fall[i] * way[ink][i];
        }
    }
    const auto total = [](const Lanes& numbers) { return std::accumulate(numbers.begin(), numbers.end(), 0.0); };
    for (int axis = 0; axis < 3; ++axis) {
        print.lab[axis] += total(lab[axis]);
        for (int ink = 0; ink < layerCount(); ++ink)
            print.slopes[ink][axis] -= 2 * total(slopes[ink][axis]);
    }
}
