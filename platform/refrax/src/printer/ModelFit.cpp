#include "core/Colour.h"
#include "core/Guard.h"
#include "printer/ForwardModel.h"

#include <Eigen/Dense>

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

using Eigen::MatrixX3d;
using Eigen::MatrixXd;
using Eigen::VectorXd;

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
    , gains(channels + hasHiddenBlack())
    , solids(std::size_t(1) << gains.size()) {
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
    , gains(channels)
    , solids(std::size_t(1) << channels) {
    require(int(solidLabs.size()) == channels);
    for (ToneGain& gain : gains)
        gain = ToneGain::usual();
    // In narrow bands of the light, each ink takes its share of what the others leave.
    const Matrix3& bands = coneMatrix(YK_ADAPT_SHARP);
    const Triple paperBands = bands * paper;
    std::vector<Triple> light(solids.size(), paperBands);
    for (std::size_t mixture = 0; mixture < solids.size(); ++mixture) {
        for (int ink = 0; ink < channels; ++ink)
            if (mixture >> ink & 1) {
                const Triple solid = bands * labToXyz(solidLabs[ink]);
                for (int band = 0; band < 3; ++band)
                    light[mixture][band] *= std::max(solid[band], 0.0) / paperBands[band];
            }
        const Triple xyz = bands.inverse() * light[mixture];
        for (int axis = 0; axis < 3; ++axis)
            solids[mixture][axis] = std::sqrt(std::max(xyz[axis], 0.0) / paper[axis]);
    }
}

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
    std::vector<double> errors;
    for (const Patch& patch : patches)
        errors.push_back(deltaE76(patch.lab, print(patch.layers).lab));
    return errors;
}

// Instruments slip, and prints have scratches: patches that are far from what the model makes of the others count for
// next to nothing.
void ForwardModel::distrust(std::vector<Patch>& patches) const {
    const std::vector<double> errors = errorsAt(patches);
    const double doubtful = 5 * (0.3 + 1.5 * median(errors));
    for (std::size_t i = 0; i < patches.size(); ++i)
        patches[i].weight /= 1 + std::pow(errors[i] / doubtful, 6);
}

// A stiff surface first finds the misread patches, then one follows the others closely.
void ForwardModel::correct(std::vector<Patch> patches, int smoothness) {
    constexpr int stiff = 100;
    const std::size_t before = pillars.size();
    addPillars(patches, stiff);
    distrust(patches);
    pillars.resize(before);
    addPillars(patches, smoothness);
}

// What the model still misses becomes a smooth surface over the inks. It stands on patches that lie well apart.
void ForwardModel::addPillars(const std::vector<Patch>& patches, int smoothness) {
    constexpr std::size_t mostPillars = 500;
    const double stiffness = 3e-3 * std::pow(10, (smoothness - 50) / 25.0);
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
        nearness.col(place) =
            1 / (1 + (coverage.rowwise() - coverage.row(chosen[place])).rowwise().squaredNorm().array());
    MatrixXd normal(places, places);
    for (Eigen::Index place = 0; place < places; ++place)
        normal.row(place) = stiffness * nearness.row(chosen[place]);
    normal.diagonal().array() += 1e-7;
    nearness = weights.asDiagonal() * nearness;
    normal.selfadjointView<Eigen::Lower>().rankUpdate(nearness.transpose());
    const MatrixX3d heights =
        normal.selfadjointView<Eigen::Lower>().llt().solve(nearness.transpose() * (weights.asDiagonal() * missing));

    for (Eigen::Index place = 0; place < places; ++place) {
        if (place % lanes == 0)
            pillars.emplace_back();
        for (int ink = 0; ink < layerCount(); ++ink)
            pillars.back().coverage[ink][place % lanes] = float(coverage(chosen[place], ink));
        for (int axis = 0; axis < 3; ++axis)
            pillars.back().height[axis][place % lanes] = float(heights(place, axis));
    }
}
