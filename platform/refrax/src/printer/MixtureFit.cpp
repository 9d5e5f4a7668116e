// How a chart tells the tone gains of the inks and what their solids make of each other.

#include "printer/ForwardModel.h"

#include <Eigen/Dense>

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <limits>
#include <tuple>

namespace {

using Eigen::MatrixX3d;
using Eigen::MatrixXd;
using Eigen::VectorXd;

// Luminance, as a share of the paper's. Below that of the deepest black there is nothing but noise.
double lightOf(const Triple& labOnPaper) {
    constexpr double deepest = 0.0025;
    return std::max(labToXyz(labOnPaper, {1, 1, 1})[1], deepest);
}

// The solids follow from the tone gains by plain equations, and the other way round nearly so: in turns both settle.
class MixtureFit {
public:
    MixtureFit(int inks, std::size_t count)
        : gains(inks)
        , solids(Eigen::Index(1) << inks, 3)
        , shares(Eigen::Index(count), solids.rows())
        , roots(Eigen::Index(count), 3)
        , weights(Eigen::Index(count)) {
        constexpr double usualSolid = 0.6; // what an ink leaves of the root, before anything is known
        for (ToneGain& gain : gains)
            gain = ToneGain::usual();
        for (Eigen::Index mixture = 0; mixture < solids.rows(); ++mixture)
            solids.row(mixture).setConstant(std::pow(usualSolid, std::popcount(std::size_t(mixture))));
    }

    void add(const InkAmounts& amounts, const Triple& rootsOfLight, double weight) {
        const auto patch = Eigen::Index(layers.size());
        layers.push_back(amounts);
        weights[patch] = weight;
        for (int axis = 0; axis < 3; ++axis)
            roots(patch, axis) = weight * rootsOfLight[axis];
    }

    // How much of each patch every mixture of solids covers.
    void cover() {
        for (Eigen::Index patch = 0; patch < shares.rows(); ++patch) {
            shares(patch, 0) = weights[patch];
            for (int ink = 0; ink < inkCount(); ++ink) {
                const double coverage = gains[ink](layers[patch][ink]);
                const Eigen::Index known = Eigen::Index(1) << ink;
                shares.row(patch).segment(known, known) = coverage * shares.row(patch).head(known);
                shares.row(patch).head(known) *= 1 - coverage;
            }
        }
    }

    // Solids over each other: each one lets its share of the light through, unless the patches know better.
    void findSolids() {
        constexpr double trustInRule = 0.05; // against that in the patches
        for (Eigen::Index mixture = 1; isSettled && mixture < solids.rows(); ++mixture)
            if (const Eigen::Index rest = mixture & (mixture - 1); rest != 0)
                solids.row(mixture) = solids.row(rest).cwiseProduct(solids.row(mixture ^ rest));
        isSettled = true;
        MatrixXd normal = MatrixXd::Identity(solids.rows(), solids.rows()) * trustInRule;
        normal.selfadjointView<Eigen::Lower>().rankUpdate(shares.transpose());
        solver.compute(normal);
        solids += solver.solve(shares.transpose() * (roots - shares * solids));
    }

    // By what other gains would change that the solids can't make up for.
    void findGains() {
        constexpr double trustInUsual = 0.01;
        constexpr int freedoms = ToneGain::freedoms;
        const Eigen::Index bends = inkCount() * freedoms;
        MatrixXd normal = MatrixXd::Identity(bends, bends) * trustInUsual;
        VectorXd side = VectorXd::Zero(bends);
        for (int ink = 0; ink < inkCount(); ++ink)
            for (int i = 0; i < freedoms; ++i)
                side[ink * freedoms + i] = trustInUsual * (ToneGain::usual().bends()[i] - gains[ink].bends()[i]);
        const MatrixX3d missing = roots - shares * solids;
        for (int axis = 0; axis < 3; ++axis) {
            MatrixXd effects(shares.rows(), bends);
            for (int ink = 0; ink < inkCount(); ++ink) {
                const VectorXd effect = effectOf(ink, axis);
                for (Eigen::Index patch = 0; patch < shares.rows(); ++patch) {
                    const ToneGain::Bends slopes = gains[ink].bendSlopes(layers[patch][ink]);
                    for (int i = 0; i < freedoms; ++i)
                        effects(patch, ink * freedoms + i) = slopes[i] * effect[patch];
                }
            }
            effects -= shares * solver.solve(shares.transpose() * effects);
            normal.noalias() += effects.transpose() * effects;
            side.noalias() += effects.transpose() * missing.col(axis);
        }
        const VectorXd change = normal.ldlt().solve(side);
        for (int ink = 0; ink < inkCount(); ++ink) {
            ToneGain::Bends changed = gains[ink].bends();
            for (int i = 0; i < freedoms; ++i)
                changed[i] += change[ink * freedoms + i];
            gains[ink].setBends(changed);
        }
    }

    std::vector<ToneGain> gains;
    MatrixX3d solids; // roots of XYZ by mixture

private:
    int inkCount() const { return int(gains.size()); }

    // What full coverage by one ink would change in each patch.
    VectorXd effectOf(int ink, int axis) const {
        const Eigen::Index bit = Eigen::Index(1) << ink;
        VectorXd effect = VectorXd::Zero(shares.rows());
        for (Eigen::Index mixture = 0; mixture < solids.rows(); ++mixture)
            if (!(mixture & bit))
                effect += (solids(mixture | bit, axis) - solids(mixture, axis)) *
                          (shares.col(mixture) + shares.col(mixture | bit));
        return effect;
    }

    std::vector<InkAmounts> layers;
    MatrixXd shares; // as the roots, by the weight of each patch
    MatrixX3d roots;
    VectorXd weights;
    Eigen::LLT<MatrixXd> solver;
    bool isSettled = false;
};

} // namespace

// What the driver does shows in how well inks explain the patches. From the best of a few guesses the search goes on in
// ever smaller steps.
void ForwardModel::fitDriver(std::span<const ChartPatch> chart, const Reached& reached) {
    constexpr double usualSurface = 0.004, mostOfOne = 10; // Delta E, so that a misread patch decides nothing
    constexpr double clearlyBetter = 0.95, firstStep = 0.08, lastStep = 0.005, darknessInStep = 4;
    const auto errorWith = [&](const Driver& driver) {
        reached(0);
        _driver = driver;
        const std::vector<Patch> patches = patchesOf(chart);
        fitInks(patches, usualSurface);
        double sum = 0;
        for (const double error : errorsAt(patches))
            sum += std::min(error, mostOfOne);
        return sum;
    };
    Driver best;
    const double plain = errorWith(best);
    double least = plain;
    const auto attempt = [&](double strength, double darkness) {
        const Driver driver{std::max(strength, 1.0), std::clamp(darkness, 0.0, 1.0)};
        if (const double error = errorWith(driver); error < least) {
            least = error;
            best = driver;
        }
    };
    for (const double strength : {1.1, 1.25, 1.4})
        for (const double darkness : {0, 1})
            attempt(strength, darkness);
    for (double step = firstStep; step > lastStep; step /= 2)
        for (const double way : {step, -step}) {
            attempt(best.strength + way, best.darkness);
            attempt(best.strength, best.darkness + darknessInStep * way);
        }
    _driver = least < clearlyBetter * plain ? best : Driver();
}

void ForwardModel::fitMixture(std::vector<Patch> patches, const Reached& reached) {
    // From glossy to very matte paper. Which one it is shows in how well the inks explain the patches, above all the
    // dark ones.
    constexpr std::array surfaces{0.002, 0.004, 0.008, 0.015, 0.025, 0.04};
    fitInks(patches, surfaces.front());
    distrust(patches);
    double least = std::numeric_limits<double>::max(), done = 0;
    std::tuple best(surface, gains, solids);
    for (const double light : surfaces) {
        reached(done += 0.1);
        fitInks(patches, light);
        const std::vector<double> errors = errorsAt(patches);
        double sum = 0;
        for (std::size_t i = 0; i < patches.size(); ++i)
            sum += patches[i].weight * errors[i] * errors[i] / lightOf(patches[i].lab);
        if (sum >= least)
            break;
        least = sum;
        best = {surface, gains, solids};
    }
    std::tie(surface, gains, solids) = best;
}

void ForwardModel::fitInks(const std::vector<Patch>& patches, double lightOfSurface) {
    constexpr int rounds = 6;
    surface = lightOfSurface;
    MixtureFit fit(layerCount(), patches.size());
    for (const Patch& patch : patches) {
        const Triple roots = rootsBeneathSurface(patch.lab);
        // Errors count as the eye sees them: by what lightness gains from a little more of the root.
        const double visibility = std::max(roots[1], 0.05) / std::pow(lightOf(patch.lab), 2.0 / 3);
        fit.add(patch.layers, roots, std::sqrt(patch.weight) * visibility);
    }
    for (int round = 0; round < rounds; ++round) {
        fit.cover();
        fit.findSolids();
        if (round + 1 < rounds)
            fit.findGains();
    }
    gains = fit.gains;
    for (std::size_t mixture = 0; mixture < solids.size(); ++mixture)
        for (int axis = 0; axis < 3; ++axis)
            solids[mixture][axis] = fit.solids(Eigen::Index(mixture), axis);
}
