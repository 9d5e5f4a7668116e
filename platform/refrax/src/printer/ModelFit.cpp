#include "core/Colour.h"
#include "core/Guard.h"
#include "printer/ForwardModel.h"

#include <Eigen/Dense>

#include <algorithm>
#include <bit>
#include <cmath>
#include <limits>

namespace {

using Eigen::MatrixX3d;
using Eigen::MatrixXd;
using Eigen::VectorXd;

constexpr double paperWeight = 100; // profiles are relative to it: it has to be right

Triple paperOf(int deviceSpace, std::span<const ChartPatch> chart) {
    Triple sum{};
    int count = 0;
    for (const ChartPatch& patch : chart)
        if (amountsOf(patch.device, deviceSpace) == InkAmounts()) {
            const Triple xyz = labToXyz(patch.lab);
            for (int axis = 0; axis < 3; ++axis)
                sum[axis] += xyz[axis];
            ++count;
        }
    require(count, YK_NO_WHITE_PATCH);
    return 1.0 / count * sum;
}

} // namespace

ForwardModel::ForwardModel(int deviceSpace, std::span<const ChartPatch> chart, int smoothness)
    : deviceSpace(deviceSpace)
    , channels(fixedCoordinateCount(deviceSpace))
    , paper(paperOf(deviceSpace, chart))
    , gains(channels + hasHiddenBlack())
    , solids(std::size_t(1) << gains.size()) {
    std::vector<Patch> patches;
    for (const ChartPatch& patch : chart) {
        const InkAmounts amounts = amountsOf(patch.device, deviceSpace);
        patches.push_back({layersOf(amounts), xyzToLab(labToXyz(patch.lab), paper), patch.weight});
        if (amounts == InkAmounts())
            patches.back().weight *= paperWeight;
    }
    fitMixture(patches);
    fitCorrection(patches, 3e-3 * std::pow(10, (smoothness - 50) / 25.0));
}

// The solids follow from the tone gains by plain equations, and the other way round nearly so: in turns both settle.
void ForwardModel::fitMixture(const std::vector<Patch>& patches) {
    constexpr int rounds = 6;
    constexpr double usualBend = -0.35;                    // of dots that grow by a fifth
    constexpr double usualSolid = 0.6;                     // what a solid leaves of the root, before anything is known
    constexpr double trustInRule = 0.05, trustInBend = 0.01; // against that in the patches
    const auto count = Eigen::Index(patches.size()), mixtures = Eigen::Index(solids.size());
    const Eigen::Index bends = layerCount() * ToneGain::freedoms;

    // Errors count as the eye sees them: more in the dark.
    MatrixX3d roots(count, 3);
    VectorXd weights(count);
    for (Eigen::Index i = 0; i < count; ++i) {
        const Triple xyz = labToXyz(patches[i].lab, {1, 1, 1});
        for (int axis = 0; axis < 3; ++axis)
            roots(i, axis) = std::sqrt(std::max(xyz[axis], 0.0));
        weights[i] = std::sqrt(patches[i].weight) / std::cbrt(std::max(roots(i, 1), 0.05));
    }

    VectorXd bend = VectorXd::Zero(bends);
    for (int ink = 0; ink < layerCount(); ++ink)
        bend[ink * ToneGain::freedoms] = usualBend;
    const VectorXd usualBends = bend;
    MatrixX3d solid(mixtures, 3);
    for (Eigen::Index mixture = 0; mixture < mixtures; ++mixture)
        solid.row(mixture).setConstant(std::pow(usualSolid, std::popcount(std::size_t(mixture))));

    MatrixXd shares(count, mixtures);
    for (int round = 0; round < rounds; ++round) {
        for (int ink = 0; ink < layerCount(); ++ink) {
            ToneGain::Bends own;
            std::copy_n(bend.data() + ink * ToneGain::freedoms, ToneGain::freedoms, own.begin());
            gains[ink].setBends(own);
        }
        for (Eigen::Index i = 0; i < count; ++i) {
            shares(i, 0) = weights[i];
            for (int ink = 0; ink < layerCount(); ++ink) {
                const double coverage = gains[ink](patches[i].layers[ink]);
                const Eigen::Index known = Eigen::Index(1) << ink;
                shares.row(i).segment(known, known) = coverage * shares.row(i).head(known);
                shares.row(i).head(known) *= 1 - coverage;
            }
        }

        // Solids over each other: each one lets its share of the light through, unless the patches know better.
        if (round > 0)
            for (Eigen::Index mixture = 1; mixture < mixtures; ++mixture)
                if (const Eigen::Index rest = mixture & (mixture - 1); rest != 0)
                    solid.row(mixture) = solid.row(rest).cwiseProduct(solid.row(mixture ^ rest));
        MatrixXd normal = MatrixXd::Identity(mixtures, mixtures) * trustInRule;
        normal.selfadjointView<Eigen::Lower>().rankUpdate(shares.transpose());
        const auto solver = normal.selfadjointView<Eigen::Lower>().llt();
        const MatrixX3d wanted = weights.asDiagonal() * roots;
        solid += solver.solve(shares.transpose() * (wanted - shares * solid));
        if (round + 1 == rounds)
            break;

        // What other bends would change that the solids can't make up for.
        const MatrixX3d missing = wanted - shares * solid;
        MatrixXd bendNormal = MatrixXd::Identity(bends, bends) * trustInBend;
        VectorXd bendSide = trustInBend * (usualBends - bend);
        for (int axis = 0; axis < 3; ++axis) {
            MatrixXd effects(count, bends);
            for (int ink = 0; ink < layerCount(); ++ink) {
                const Eigen::Index bit = Eigen::Index(1) << ink;
                VectorXd effect = VectorXd::Zero(count);
                for (Eigen::Index mixture = 0; mixture < mixtures; ++mixture)
                    if (!(mixture & bit))
                        effect += (solid(mixture | bit, axis) - solid(mixture, axis)) *
                                  (shares.col(mixture) + shares.col(mixture | bit));
                for (Eigen::Index i = 0; i < count; ++i) {
                    const ToneGain::Bends slopes = gains[ink].bendSlopes(patches[i].layers[ink]);
                    for (int k = 0; k < ToneGain::freedoms; ++k)
                        effects(i, ink * ToneGain::freedoms + k) = slopes[k] * effect[i];
                }
            }
            effects -= shares * solver.solve(shares.transpose() * effects);
            bendNormal.noalias() += effects.transpose() * effects;
            bendSide.noalias() += effects.transpose() * missing.col(axis);
        }
        bend += bendNormal.ldlt().solve(bendSide);
    }
    for (Eigen::Index mixture = 0; mixture < mixtures; ++mixture)
        for (int axis = 0; axis < 3; ++axis)
            solids[mixture][axis] = solid(mixture, axis);
}

void ForwardModel::fitCorrection(const std::vector<Patch>& patches, double stiffness) {
    constexpr std::size_t mostPillars = 500;
    const auto count = Eigen::Index(patches.size());
    MatrixXd coverage(count, layerCount());
    MatrixX3d missing(count, 3);
    VectorXd weights(count);
    for (Eigen::Index i = 0; i < count; ++i) {
        for (int ink = 0; ink < layerCount(); ++ink)
            coverage(i, ink) = gains[ink](patches[i].layers[ink]);
        const Triple lab = print(patches[i].layers).lab;
        for (int axis = 0; axis < 3; ++axis)
            missing(i, axis) = patches[i].lab[axis] - lab[axis];
        weights[i] = std::sqrt(patches[i].weight);
    }

    // One after the other the patch that is furthest from those before.
    std::vector<Eigen::Index> chosen;
    VectorXd distance = VectorXd::Constant(count, std::numeric_limits<double>::max());
    for (Eigen::Index next = 0; chosen.size() < mostPillars && distance[next] > 1e-6;) {
        chosen.push_back(next);
        distance = distance.cwiseMin((coverage.rowwise() - coverage.row(next)).rowwise().squaredNorm());
        distance.maxCoeff(&next);
    }

    const auto places = Eigen::Index(chosen.size());
    MatrixXd nearness(count, places);
    for (Eigen::Index place = 0; place < places; ++place)
        nearness.col(place) = 1 / (1 + (coverage.rowwise() - coverage.row(chosen[place])).rowwise().squaredNorm().array());
    MatrixXd normal(places, places);
    for (Eigen::Index place = 0; place < places; ++place)
        normal.row(place) = stiffness * nearness.row(chosen[place]);
    normal.diagonal().array() += 1e-7;
    nearness = weights.asDiagonal() * nearness;
    normal.selfadjointView<Eigen::Lower>().rankUpdate(nearness.transpose());
    const MatrixX3d heights =
        normal.selfadjointView<Eigen::Lower>().llt().solve(nearness.transpose() * (weights.asDiagonal() * missing));

    pillars.assign((chosen.size() + lanes - 1) / lanes, {});
    for (Eigen::Index place = 0; place < places; ++place) {
        Pillars& some = pillars[place / lanes];
        for (int ink = 0; ink < layerCount(); ++ink)
            some.coverage[ink][place % lanes] = double(coverage(chosen[place], ink));
        for (int axis = 0; axis < 3; ++axis)
            some.height[axis][place % lanes] = double(heights(place, axis));
    }
}
