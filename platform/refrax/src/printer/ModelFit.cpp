/*
 * Builds a printer model from a measured chart, or estimates one from the colours of the paper and
 * the solid inks, and can later bend it towards new patches. With a chart, the paper comes first,
 * because all readings are then taken relative to it. The mixture of inks is fitted next, and what
 * it leaves over goes into a correcting surface. That surface is stored as pillars, which pile up:
 * a later correction adds its own behind the former ones and leaves those alone. Patches lose
 * weight between two passes over the same remainder.
 */
#include "core/Colour.h"
#include "core/Guard.h"
#include "printer/ForwardModel.h"
#include "printer/Parallel.h"

#include <Eigen/Dense>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Eigen::ArrayXd;
using Eigen::MatrixX3d;
using Eigen::MatrixXd;
using Eigen::VectorXd;

// Averages XYZ and not L*a*b*, because light adds up and lightness doesn't. A chart without a bare
// patch leaves with a status before the division.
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

VectorXd squaredDistances(const MatrixXd& places, const MatrixXd& from, Eigen::Index one) {
    VectorXd distances = VectorXd::Zero(places.rows());
    for (Eigen::Index ink = 0; ink < places.cols(); ++ink)
        distances.array() += (places.col(ink).array() - from(one, ink)).square();
    return distances;
}

// One after the other the place that is furthest from those before.
MatrixXd farApart(const MatrixXd& places) {
    constexpr std::size_t most = 500;
    std::vector<Eigen::Index> chosen;
    VectorXd distance = VectorXd::Constant(places.rows(), std::numeric_limits<double>::max());
    // Distances are squared, so the search ends once what remains lies within 0.001 of a chosen
    // place. Repeated device values thus give one place, which keeps the equations solvable; the
    // limit of 500 bounds their size.
    for (Eigen::Index next = 0; chosen.size() < most && distance[next] > 1e-6;) {
        chosen.push_back(next);
        distance = distance.cwiseMin(squaredDistances(places, places, next));
        distance.maxCoeff(&next);
    }
    return places(chosen, Eigen::all);
}

// How high a surface has to be held up at some places to come near what is missing.
MatrixX3d heightsAt(const MatrixXd& places, const MatrixXd& coverage, const MatrixX3d& missing, const VectorXd& weights,
                    double stiffness) {
    constexpr Eigen::Index tile = 64;
    const Eigen::Index count = places.rows(), tiles = (count + tile - 1) / tile;
    // Falls from 1 at the place itself to 0.5 at a distance of 1, which is one ink going from bare
    // to full coverage.
    const auto nearnessTo = [&](const MatrixXd& others, Eigen::Index place) -> ArrayXd {
        return 1 / (1 + squaredDistances(others, places, place).array());
    };
    const MatrixX3d weighed = weights.asDiagonal() * missing;
    MatrixXd nearness(coverage.rows(), count), normal(count, count);
    MatrixX3d side(count, 3);
    inParallel(count, [&](std::size_t place) {
        nearness.col(place) = weights.array() * nearnessTo(coverage, place);
        // Penalizes high pillars that stand close together, so a greater stiffness gives a flatter
        // surface that follows single patches less.
        normal.col(place) = stiffness * nearnessTo(places, place);
        side.row(place) = nearness.col(place).transpose() * weighed;
    });
    // Keeps the Cholesky factors computable where places are nearly alike.
    normal.diagonal().array() += 1e-7;
    // Each task writes a tile of its own, so none has to wait. With 130 places there are 3 by 3
    // tiles, the last ones 2 wide; the 6 on or below the diagonal are filled, and the solver reads
    // the lower half alone.
    inParallel(tiles * tiles, [&](std::size_t number) {
        const Eigen::Index row = number / tiles * tile, column = number % tiles * tile;
        const Eigen::Index rows = std::min(tile, count - row), columns = std::min(tile, count - column);
        if (row >= column)
            normal.block(row, column, rows, columns).noalias() +=
                nearness.middleCols(row, rows).transpose() * nearness.middleCols(column, columns);
    });
    return normal.selfadjointView<Eigen::Lower>().llt().solve(side);
}

// Takes a copy, as the search reorders it, and needs at least one number. Of an even count it
// gives the upper middle: 3 for 1, 2, 3, 4.
double median(std::vector<double> numbers) {
    const auto middle = numbers.begin() + std::ptrdiff_t(numbers.size() / 2);
    std::ranges::nth_element(numbers, middle);
    return *middle;
}

} // namespace

ForwardModel::ForwardModel(int deviceSpace, std::span<const ChartPatch> chart, int smoothness, const Reached& reached)
    : deviceSpace(deviceSpace)
    , channels(fixedCoordinateCount(deviceSpace))
    , paper(paperOf(deviceSpace, chart))
    , gains(channels + hasHiddenBlack()) {
    if (deviceSpace == YK_RGB)
        fitDriver(chart, reached);
    const std::vector<Patch> patches = patchesOf(chart);
    fitMixture(patches, reached);
    correct(patches, smoothness);
    reached(1);
}

ForwardModel::ForwardModel(int deviceSpace, const Triple& paperLab, std::span<const Triple> solidLabs)
    : deviceSpace(deviceSpace)
    , channels(fixedCoordinateCount(deviceSpace))
    , paper(labToXyz(paperLab))
    , gains(channels, ToneGain::usual()) {
    require(int(solidLabs.size()) == channels);
    // In narrow bands of the light, each ink takes its share of what the others leave.
    const Matrix3& bands = coneMatrix(YK_ADAPT_SHARP);
    const Triple paperBands = bands * paper;
    // Bit 0 of the mixture is the first ink, and mixture 0 is bare paper. If the paper sends back
    // 0.8 in a band and two solids 0.4 and 0.2, both together leave 0.8 * 0.5 * 0.25 = 0.1.
    for (std::size_t mixture = 0; mixture < std::size_t(1) << channels; ++mixture) {
        Triple light = paperBands;
        for (int ink = 0; ink < channels; ++ink)
            if (mixture >> ink & 1) {
                const Triple solid = bands * labToXyz(solidLabs[ink]);
                for (int band = 0; band < 3; ++band)
                    light[band] *= std::max(solid[band], 0.0) / paperBands[band];
            }
        const Triple xyz = bands.inverse() * light;
        Triple& roots = solids.emplace_back();
        // Relative to the paper: a quarter of its light gives 0.5, bare paper 1. Converting back
        // from the bands can give slightly negative values, which have no root.
        for (int axis = 0; axis < 3; ++axis)
            roots[axis] = std::sqrt(std::max(xyz[axis], 0.0) / paper[axis]);
    }
}

// Paper, gains and solids stay as they were, so the new readings are also taken relative to the
// old paper.
void ForwardModel::follow(std::span<const ChartPatch> newPatches, int smoothness) {
    correct(patchesOf(newPatches), smoothness);
}

std::vector<ForwardModel::Patch> ForwardModel::patchesOf(std::span<const ChartPatch> chart) const {
    constexpr double paperWeight = 100; // profiles are relative to it: it has to be right
    std::vector<Patch> patches;
    for (const ChartPatch& patch : chart) {
        const InkAmounts amounts = inksFor(patch.device);
        patches.push_back({layersOf(amounts), xyzToLab(labToXyz(patch.lab), paper),
                           patch.weight * (amounts == InkAmounts() ? paperWeight : 1)});
    }
    return patches;
}

std::vector<double> ForwardModel::errorsAt(const std::vector<Patch>& patches) const {
    std::vector<double> errors(patches.size());
    inParallel(patches.size(),
               [&](std::size_t i) { errors[i] = deltaE76(patches[i].lab, print(patches[i].layers).lab); });
    return errors;
}

// Instruments slip, and prints have scratches: patches that are far from what the model makes of the others count for
// next to nothing.
void ForwardModel::distrust(std::vector<Patch>& patches) const {
    const std::vector<double> errors = errorsAt(patches);
    // The median hardly moves for a few misread patches. If it is 1, the limit is 9 Delta E: a
    // patch that far off keeps half its weight, one at 18 only 1/65. The 0.3 keeps the limit above
    // zero when the fit is perfect.
    const double doubtful = 5 * (0.3 + 1.5 * median(errors));
    for (std::size_t i = 0; i < patches.size(); ++i)
        patches[i].weight /= 1 + std::pow(errors[i] / doubtful, 6);
}

// What the model still misses becomes a smooth surface over the inks, held up by patches that lie well apart. A stiff
// surface first finds the misread patches, then one follows the others closely.
void ForwardModel::correct(std::vector<Patch> patches, int smoothness) {
    constexpr int stiff = 100;
    const auto count = Eigen::Index(patches.size());
    MatrixXd coverage(count, layerCount());
    MatrixX3d missing(count, 3);
    for (Eigen::Index i = 0; i < count; ++i) {
        for (int ink = 0; ink < layerCount(); ++ink)
            coverage(i, ink) = gains[ink](patches[i].layers[ink]);
        const Triple lab = print(patches[i].layers).lab;
        for (int axis = 0; axis < 3; ++axis)
            missing(i, axis) = patches[i].lab[axis] - lab[axis];
    }
    const MatrixXd places = farApart(coverage);
    const std::size_t before = pillars.size();
    const auto raise = [&](int itsSmoothness) {
        VectorXd weights(count);
        // Read anew in each pass, so that the second sees the lowered weights. The roots are taken
        // because the weights enter the equations squared.
        for (Eigen::Index i = 0; i < count; ++i)
            weights[i] = std::sqrt(patches[i].weight);
        // Every 25 points make the surface ten times stiffer: 50 gives 0.003, 100 gives 0.3.
        const double stiffness = 3e-3 * std::pow(10, (itsSmoothness - 50) / 25.0);
        const MatrixX3d heights = heightsAt(places, coverage, missing, weights, stiffness);
        // Drops the surface of the first pass but keeps those of earlier corrections, which the
        // remainder already takes into account.
        pillars.resize(before);
        for (Eigen::Index place = 0; place < places.rows(); ++place) {
            if (place % lanes == 0)
                pillars.emplace_back();
            for (int ink = 0; ink < layerCount(); ++ink)
                pillars.back().coverage[ink][place % lanes] = float(places(place, ink));
            for (int axis = 0; axis < 3; ++axis)
                pillars.back().height[axis][place % lanes] = float(heights(place, axis));
        }
    };
    raise(stiff);
    distrust(patches);
    raise(smoothness);
}
