// How a chart tells the tone gains of the inks and what their solids make of each other.

#include "printer/ForwardModel.h"
#include "printer/Parallel.h"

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
using Eigen::RowVector3d;
using Eigen::VectorXd;

// Luminance, as a share of the paper's. Below that of the deepest black there is nothing but noise.
double lightOf(const Triple& labOnPaper) {
    constexpr double deepest = 0.0025;
    return std::max(labToXyz(labOnPaper, {1, 1, 1})[1], deepest);
}

// The solids follow from the tone gains by plain equations, and the other way round nearly so: in turns both settle.
class MixtureFit {
public:
    explicit MixtureFit(int inks)
        : gains(inks, ToneGain::usual())
        , solids(Eigen::Index(1) << inks, 3) {
        constexpr double usualSolid = 0.6; // what an ink leaves of the root, before anything is known
        for (Eigen::Index mixture = 0; mixture < solids.rows(); ++mixture)
            solids.row(mixture).setConstant(std::pow(usualSolid, std::popcount(std::size_t(mixture))));
    }

    void add(const InkAmounts& layers, const Triple& roots, double weight) {
        patches.push_back({layers, weight * RowVector3d(roots[0], roots[1], roots[2]), weight});
    }

    // Solids over each other: each one lets its share of the light through, unless the patches know better.
    void findSolids() {
        for (Eigen::Index mixture = 1; mixture < solids.rows(); ++mixture)
            if (const Eigen::Index rest = mixture & (mixture - 1); rest != 0)
                solids.row(mixture) = solids.row(rest).cwiseProduct(solids.row(mixture ^ rest));
        MatrixXd normal = MatrixXd::Zero(solids.rows(), solids.rows()); // its lower half
        MatrixX3d side = MatrixX3d::Zero(solids.rows(), 3);
        for (const Patch& patch : patches) {
            const Shares shares(gains, patch);
            for (std::size_t one = 0; one < shares.count; ++one) {
                for (std::size_t other = one; other < shares.count; ++other)
                    normal(shares.mixture[other], shares.mixture[one]) += shares.share[one] * shares.share[other];
                side.row(shares.mixture[one]) += shares.share[one] * patch.roots;
            }
        }
        side -= normal.selfadjointView<Eigen::Lower>() * solids;
        normal.diagonal().array() += trustInRule;
        solver.compute(normal);
        solids += solver.solve(side);
    }

    // By what other gains would change that the solids can't make up for.
    void findGains() {
        constexpr double trustInUsual = 0.01;
        constexpr int freedoms = ToneGain::freedoms;
        const Eigen::Index bends = Eigen::Index(gains.size()) * freedoms;
        MatrixXd normal = MatrixXd::Zero(bends, bends); // its lower half
        VectorXd side = VectorXd::Zero(bends);
        MatrixX3d sharedMissing = MatrixX3d::Zero(solids.rows(), 3); // what solids make of it
        std::array<MatrixXd, 3> sharedEffects;                       // the same by axis
        sharedEffects.fill(MatrixXd::Zero(bends, solids.rows()));
        for (const Patch& patch : patches) {
            const Shares shares(gains, patch);
            RowVector3d missing = patch.roots;
            for (std::size_t one = 0; one < shares.count; ++one)
                missing -= shares.share[one] * solids.row(shares.mixture[one]);
            for (std::size_t one = 0; one < shares.count; ++one)
                sharedMissing.row(shares.mixture[one]) += shares.share[one] * missing;
            std::array<Eigen::Matrix<double, freedoms, 3>, mostChannels> effects; // of each bend
            for (std::size_t place = 0; place < shares.inkCount; ++place) {
                const int ink = shares.inks[place];
                const std::size_t bit = std::size_t(1) << place;
                RowVector3d ofCoverage = RowVector3d::Zero();
                for (std::size_t one = 0; one < shares.count; ++one)
                    if (!(one & bit))
                        ofCoverage += (shares.share[one] + shares.share[one | bit]) *
                                      (solids.row(shares.mixture[one | bit]) - solids.row(shares.mixture[one]));
                const ToneGain::Bends slopes = gains[ink].bendSlopes(patch.layers[ink]);
                effects[place] = Eigen::Map<const Eigen::Matrix<double, freedoms, 1>>(slopes.data()) * ofCoverage;
                const Eigen::Index row = ink * freedoms;
                side.segment<freedoms>(row) += effects[place] * missing.transpose();
                for (std::size_t other = 0; other <= place; ++other)
                    normal.block<freedoms, freedoms>(row, shares.inks[other] * freedoms) +=
                        effects[place] * effects[other].transpose();
                for (std::size_t axis = 0; axis < 3; ++axis)
                    for (std::size_t one = 0; one < shares.count; ++one)
                        sharedEffects[axis].block<freedoms, 1>(row, shares.mixture[one]) +=
                            shares.share[one] * effects[place].col(Eigen::Index(axis));
            }
        }
        for (int axis = 0; axis < 3; ++axis) {
            const MatrixXd bySolids = solver.solve(sharedEffects[axis].transpose());
            normal -= sharedEffects[axis] * bySolids + trustInRule * bySolids.transpose() * bySolids;
            side -= bySolids.transpose() * sharedMissing.col(axis);
        }
        normal.diagonal().array() += trustInUsual;
        for (std::size_t ink = 0; ink < gains.size(); ++ink)
            for (int i = 0; i < freedoms; ++i)
                side[Eigen::Index(ink) * freedoms + i] +=
                    trustInUsual * (ToneGain::usual().bends()[i] - gains[ink].bends()[i]);
        const VectorXd change = normal.selfadjointView<Eigen::Lower>().ldlt().solve(side);
        for (std::size_t ink = 0; ink < gains.size(); ++ink) {
            ToneGain::Bends changed = gains[ink].bends();
            for (int i = 0; i < freedoms; ++i)
                changed[i] += change[Eigen::Index(ink) * freedoms + i];
            gains[ink].setBends(changed);
        }
    }

    std::vector<ToneGain> gains;
    MatrixX3d solids; // roots of XYZ by mixture

private:
    struct Patch {
        InkAmounts layers;
        RowVector3d roots; // by weight
        double weight;
    };

    // How much of a patch every mixture of solids covers, by its weight. Only of inks that cover a part of it there are
    // two ways, so that most patches of many inks have but few mixtures.
    struct Shares {
        Shares(const std::vector<ToneGain>& gains, const Patch& patch) {
            int everywhere = 0;
            share[0] = patch.weight;
            mixture[0] = 0;
            for (int ink = 0; ink < int(gains.size()); ++ink) {
                const double amount = patch.layers[ink];
                if (amount == 1)
                    everywhere |= 1 << ink;
                if (amount == 0 || amount == 1)
                    continue;
                const double coverage = gains[ink](amount);
                inks[inkCount++] = ink;
                for (std::size_t one = 0; one < count; ++one) {
                    share[count + one] = coverage * share[one];
                    mixture[count + one] = mixture[one] | 1 << ink;
                    share[one] *= 1 - coverage;
                }
                count *= 2;
            }
            for (std::size_t one = 0; one < count; ++one)
                mixture[one] |= everywhere;
        }

        std::size_t count = 1, inkCount = 0;
        std::array<double, 1 << mostChannels> share;
        std::array<int, 1 << mostChannels> mixture;
        std::array<int, mostChannels> inks;
    };

    static constexpr double trustInRule = 0.05; // of overprints, against that in the patches
    std::vector<Patch> patches;
    Eigen::LLT<MatrixXd> solver;
};

} // namespace

// What the driver does shows in how well inks explain the patches. From the best of a few guesses the search goes on in
// ever smaller steps.
void ForwardModel::fitDriver(std::span<const ChartPatch> chart, const Reached& reached) {
    constexpr double usualSurface = 0.004, mostOfOne = 10; // Delta E, so that a misread patch decides nothing
    constexpr double clearlyBetter = 0.95, firstStep = 0.08, lastStep = 0.005, darknessInStep = 4;
    const auto errorWith = [&](const Driver& driver) {
        reached(0);
        ForwardModel model(*this);
        model._driver = driver;
        const std::vector<Patch> patches = model.patchesOf(chart);
        model.fitInks(patches, usualSurface);
        double sum = 0;
        for (const double error : model.errorsAt(patches))
            sum += std::min(error, mostOfOne);
        return sum;
    };
    constexpr std::array guesses{Driver(),        Driver{1.1, 0}, Driver{1.1, 1}, Driver{1.25, 0},
                                 Driver{1.25, 1}, Driver{1.4, 0}, Driver{1.4, 1}};
    std::array<double, guesses.size()> errors;
    inParallel(guesses.size(), [&](std::size_t i) { errors[i] = errorWith(guesses[i]); });
    const double plain = errors.front();
    double least = std::ranges::min(errors);
    Driver best = guesses[std::ranges::find(errors, least) - errors.begin()];
    const auto attempt = [&](double strength, double darkness) {
        const Driver driver{std::max(strength, 1.0), std::clamp(darkness, 0.0, 1.0)};
        if (const double error = errorWith(driver); error < least) {
            least = error;
            best = driver;
        }
    };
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
    std::vector<ForwardModel> models(surfaces.size(), *this);
    std::array<double, surfaces.size()> errors{};
    inParallel(surfaces.size(), [&](std::size_t i) {
        reached(0.1);
        models[i].fitInks(patches, surfaces[i]);
        const std::vector<double> ofPatches = models[i].errorsAt(patches);
        for (std::size_t patch = 0; patch < patches.size(); ++patch)
            errors[i] += patches[patch].weight * std::pow(ofPatches[patch], 2) / lightOf(patches[patch].lab);
    });
    const auto best = std::ranges::adjacent_find(errors, std::less_equal()) - errors.begin();
    const ForwardModel& model = models[std::min<std::size_t>(best, surfaces.size() - 1)];
    std::tie(surface, gains, solids) = std::tie(model.surface, model.gains, model.solids);
    reached(0.7);
}

void ForwardModel::fitInks(const std::vector<Patch>& patches, double lightOfSurface) {
    constexpr int rounds = 6;
    surface = lightOfSurface;
    MixtureFit fit(layerCount());
    for (const Patch& patch : patches) {
        const Triple roots = rootsBeneathSurface(patch.lab);
        // Errors count as the eye sees them: by what lightness gains from a little more of the root.
        const double visibility = std::max(roots[1], 0.05) / std::pow(lightOf(patch.lab), 2.0 / 3);
        fit.add(patch.layers, roots, std::sqrt(patch.weight) * visibility);
    }
    fit.findSolids();
    for (int round = 1; round < rounds; ++round) {
        fit.findGains();
        fit.findSolids();
    }
    gains = fit.gains;
    solids.clear();
    for (const auto& roots : fit.solids.rowwise())
        solids.push_back({roots[0], roots[1], roots[2]});
}
