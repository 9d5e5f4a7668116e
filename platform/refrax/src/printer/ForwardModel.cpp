/*
 * Predicts the Lab colour of a print and its slopes by each ink. Amounts become layers, with the
 * hidden black where there is one, and tone gains turn these into coverages. Mixing the solids'
 * roots by coverage yields Lab, to which the pillars add a correction. mostCoverage and
 * pureCoverage go the other way, from a colour to one ink's coverage; mixtureShares and terms lay
 * out the model's parts for a regression.
 */
#include "printer/ForwardModel.h"

#include "core/Colour.h"

#include <algorithm>

Triple ForwardModel::lab(const DeviceValues& device) const {
    return xyzToLab(labToXyz(labOnPaper(device), paper));
}

Triple ForwardModel::labOnPaper(const DeviceValues& device) const {
    return print(inksFor(device)).lab;
}

Triple ForwardModel::rootsBeneathSurface(const Triple& labOnPaper) const {
    // With a white of 1, XYZ are shares of the paper's light. For surface 0.04, a share of 0.28
    // gives 0.24 / 0.96 = 0.25 and the root 0.5. What is darker than the surface counts as 0, as
    // it has no real root.
    Triple roots = labToXyz(labOnPaper, {1, 1, 1});
    for (double& light : roots)
        light = std::sqrt(std::max((light - surface) / (1 - surface), 0.0));
    return roots;
}

double ForwardModel::mostCoverage(int ink, const Triple& labOnPaper) const {
    const Triple &solid = solids[std::size_t(1) << ink], roots = rootsBeneathSurface(labOnPaper);
    double most = 1;
    // Alone, the ink lowers a root from 1 to 1 - coverage * (1 - solid), so a solid of 0.2 and a
    // root of 0.6 allow 0.4 / 0.8 = 0.5. The strictest axis decides; one that the solid doesn't
    // darken sets no limit.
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
    // Solid roots of 0.2 and 0.9 at half coverage leave 0.6 and 0.95. Black that halves both keeps
    // their ratio of 0.632, and 0.368 / (0.8 - 0.063) gives 0.5 again.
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
            // The new half is taken before the old one shrinks. Coverages 0.5 and 0.2 turn 1 into
            // 0.5, 0.5 and then 0.4, 0.4, 0.1, 0.1: bit i of an index stands for ink i, and the
            // sum stays 1.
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
            // The nearness of addCorrectionOf without the heights; the two have to stay alike.
            terms.push_back(1 / (1 + distance));
        }
    return terms;
}

ForwardModel::Print ForwardModel::print(const InkAmounts& amounts) const {
    const InkAmounts layers = layersOf(amounts);
    const Coverage coverage = coverageOf(layers);
    Print print = mixture(coverage);
    addCorrection(coverage, print);
    // Up to here slopes are by coverage, and the gain's slope makes them by amount. That of the
    // black needs this too before shareHiddenBlack hands it on.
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
    // Amounts 0.30, 0.32 and 0.50 give 1, 0.37 and nearly 0, so the first two take 73 and 27
    // percent of the black's slope. Giving it all to the least would make slopes jump at greys.
    for (int ink = 0; ink < channels; ++ink)
        shares[ink] = std::exp((least - amounts[ink]) / near);
    const double all = shares[0] + shares[1] + shares[2];
    for (int ink = 0; ink < channels; ++ink)
        for (int axis = 0; axis < 3; ++axis)
            print.slopes[ink][axis] += shares[ink] / all * print.slopes[hiddenBlack][axis];
}

ForwardModel::Print ForwardModel::mixture(const Coverage& coverage) const {
    // How much the mixtures of the first inks cover, were there no others: of none at 1, of one from 2 on, of two from
    // 4 on, and so forth.
    std::array<double, 1 << mostChannels> shares;
    // Coverages 0.5 and 0.2 of the first two of three inks put 0.4, 0.4, 0.1, 0.1 at 4 to 7. The
    // last ink needs no block, as only the others weigh its change.
    shares[1] = 1;
    for (int ink = 0; ink + 1 < layerCount(); ++ink)
        for (int half = 1 << ink, mixture = half; mixture < 2 * half; ++mixture) {
            shares[half + mixture] = (1 - coverage[ink]) * shares[mixture];
            shares[2 * half + mixture] = coverage[ink] * shares[mixture];
        }
    // One ink after the other halves the mixtures, from the last to the first.
    std::array<Triple, 1 << (mostChannels - 1)> roots;
    std::array<Triple, mostChannels> changes; // by each ink
    const Triple* mixtures = solids.data();
    for (int ink = layerCount() - 1; ink >= 0; --ink) {
        const int half = 1 << ink;
        Triple sum{};
        for (int i = 0; i < half; ++i) {
            Triple mixed;
            for (int axis = 0; axis < 3; ++axis) {
                const double change = mixtures[half + i][axis] - mixtures[i][axis];
                // Later inks are mixed in already and the shares weigh the earlier ones, so the
                // sum is the root's slope by this ink's coverage.
                sum[axis] += shares[half + i] * change;
                mixed[axis] = mixtures[i][axis] + coverage[ink] * change;
            }
            // After the first round this overwrites the array being read: entry i is used up by
            // now, and half + i lies beyond what the round writes.
            roots[i] = mixed;
        }
        changes[ink] = sum;
        mixtures = roots.data();
    }

    Triple root, slope; // of the function that Lab is made of
    for (int axis = 0; axis < 3; ++axis) {
        const double beneath = std::max(roots[0][axis], 0.0), light = std::lerp(beneath * beneath, 1.0, surface);
        root[axis] = cie::root(light);
        // Chain rule: the slope of light by the root beneath, times that of the cube root or, in
        // the darkest colours, of CIE's straight piece.
        slope[axis] =
            2 * beneath * (1 - surface) * (light > cie::epsilon ? root[axis] / (3 * light) : cie::kappa / 116);
    }
    const auto labOf = [](const Triple& root) {
        return Triple{116 * root[1], 500 * (root[0] - root[1]), 200 * (root[1] - root[2])};
    };
    Print print;
    print.lab = labOf(root);
    // The offset is for lightness only; slopes go through labOf too and must not get it.
    print.lab[0] -= 16;
    for (int ink = 0; ink < layerCount(); ++ink) {
        const Triple& change = changes[ink];
        print.slopes[ink] = labOf({slope[0] * change[0], slope[1] * change[1], slope[2] * change[2]});
    }
    return print;
}

// Every pillar holds up its height where it stands, and the less the further away.
template<int inks>
[[gnu::always_inline]] inline void ForwardModel::addCorrectionOf(const Coverage& coverage, Print& print) const {
    std::array<Lanes, 3> lab{};
    std::array<std::array<Lanes, 3>, inks> slopes{};
    for (const Pillars& some : pillars) {
        std::array<Lanes, inks> way;
        Lanes distance{};
        for (int ink = 0; ink < inks; ++ink) {
            way[ink] = float(coverage[ink]) - some.coverage[ink];
            distance += way[ink] * way[ink];
        }
        const Lanes nearness = 1 / (1 + distance);
        for (int axis = 0; axis < 3; ++axis) {
            // The slope of height / (1 + distance) is -2 * fall * way; the -2 follows after the
            // loop. A height of 2 at a way of 0.5 along one ink holds 1.6 and slopes by -1.28.
            const Lanes held = some.height[axis] * nearness, fall = held * nearness;
            lab[axis] += held;
            for (int ink = 0; ink < inks; ++ink)
                slopes[ink][axis] += fall * way[ink];
        }
    }
    const auto total = [](const Lanes& numbers) {
        double sum = 0;
        for (int i = 0; i < lanes; ++i)
            sum += numbers[i];
        return sum;
    };
    for (int axis = 0; axis < 3; ++axis) {
        print.lab[axis] += total(lab[axis]);
        for (int ink = 0; ink < inks; ++ink)
            print.slopes[ink][axis] -= 2 * total(slopes[ink][axis]);
    }
}

// A third of the time that a profile takes is spent here. (Under the thread sanitizer, clones end the program.)
#if defined(__x86_64__) && !defined(__SANITIZE_THREAD__)
[[gnu::target_clones("avx2", "default")]]
#endif
void ForwardModel::addCorrection(const Coverage& coverage, Print& print) const {
    // A constant ink count gives the inner loops a fixed length. Counts without a case run with
    // eight, where coverageOf has left the surplus coverages at 0.
    switch (layerCount()) {
    case 4:
        return addCorrectionOf<4>(coverage, print);
    case 5:
        return addCorrectionOf<5>(coverage, print);
    case 6:
        return addCorrectionOf<6>(coverage, print);
    case 7:
        return addCorrectionOf<7>(coverage, print);
    default:
        return addCorrectionOf<8>(coverage, print);
    }
}
