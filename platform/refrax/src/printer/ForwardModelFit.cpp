// How a model is learnt from a chart.

#include "core/Colour.h"
#include "core/Guard.h"
#include "printer/ForwardModel.h"
#include "printer/MixtureFit.h"
#include "printer/Parallel.h"

#include <algorithm>
#include <cmath>

namespace {

Triple paperOf(int deviceSpace, std::span<const ChartPatch> chart) {
    Triple sum{};
    int count = 0;
    for (const ChartPatch& patch : chart)
        if (patch.weight > 0 && amountsOf(patch.device, deviceSpace) == InkAmounts()) {
            const Triple xyz = labToXyz(patch.lab);
            for (int axis = 0; axis < 3; ++axis)
                sum[axis] += xyz[axis];
            ++count;
        }
    require(count, YK_NO_WHITE_PATCH);
    return 1.0 / count * sum;
}

// Luminance, as a share of the paper's. Below that of the deepest black there is nothing but noise.
double lightOf(const Triple& labOnPaper) {
    constexpr double deepest = 0.0025;
    return std::max(labToXyz(labOnPaper, {1, 1, 1})[1], deepest);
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
    , _gains(channels + hasHiddenBlack()) {
    if (deviceSpace == YK_RGB)
        fitDriver(chart, reached);
    const std::vector<Patch> patches = patchesOf(chart);
    fitSurface(patches, reached);
    correct(patches, smoothness);
    reached(1);
}

ForwardModel::ForwardModel(int deviceSpace, const Triple& paperLab, std::span<const Triple> solidLabs)
    : deviceSpace(deviceSpace)
    , channels(fixedCoordinateCount(deviceSpace))
    , paper(labToXyz(paperLab))
    , _gains(channels, ToneGain::usual()) {
    require(int(solidLabs.size()) == channels);
    // In narrow bands of the light, each ink takes its share of what the others leave.
    const Matrix3& bands = coneMatrix(YK_ADAPT_SHARP);
    const Triple paperBands = bands * paper;
    for (std::size_t mixture = 0; mixture < std::size_t(1) << channels; ++mixture) {
        Triple light = paperBands;
        for (int ink = 0; ink < channels; ++ink)
            if (mixture >> ink & 1) {
                const Triple solid = bands * labToXyz(solidLabs[ink]);
                for (int band = 0; band < 3; ++band)
                    light[band] *= std::max(solid[band], 0.0) / paperBands[band];
            }
        const Triple xyz = bands.inverse() * light;
        Triple& roots = _primaries.emplace_back();
        for (int axis = 0; axis < 3; ++axis)
            roots[axis] = std::sqrt(std::max(xyz[axis], 0.0) / paper[axis]);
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
        patches.push_back({withHiddenBlack(amounts), xyzToLab(labToXyz(patch.lab), paper),
                           patch.weight * (amounts == InkAmounts() ? paperWeight : 1)});
    }
    return patches;
}

std::vector<double> ForwardModel::errorsAt(const std::vector<Patch>& patches) const {
    std::vector<double> errors(patches.size());
    inParallel(patches.size(),
               [&](std::size_t i) { errors[i] = deltaE76(patches[i].lab, print(patches[i].inks).lab); });
    return errors;
}

// Instruments slip, and prints have scratches: patches that are far from what the model makes of the others count for
// next to nothing.
void ForwardModel::weighOutliersDown(std::vector<Patch>& patches) const {
    const std::vector<double> errors = errorsAt(patches);
    const double doubtful = 5 * (0.3 + 1.5 * median(errors));
    for (std::size_t i = 0; i < patches.size(); ++i)
        patches[i].weight /= 1 + std::pow(errors[i] / doubtful, 6);
}

// What the driver does shows in how well inks explain the patches. From the best of a few guesses the search goes on in
// ever smaller steps.
void ForwardModel::fitDriver(std::span<const ChartPatch> chart, const Reached& reached) {
    constexpr double usualSurface = 0.004, mostOfOne = 10; // Delta E, so that a misread patch decides nothing
    constexpr double clearlyBetter = 0.95;                 // held by HaveNoRingsWhereADriverClips
    constexpr double firstStep = 0.08, lastStep = 0.005, darknessInStep = 4;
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

void ForwardModel::fitSurface(std::vector<Patch> patches, const Reached& reached) {
    // From glossy to very matte paper. Which one it is shows in how well the inks explain the patches, above all the
    // dark ones.
    constexpr std::array surfaces{0.002, 0.004, 0.008, 0.015, 0.025, 0.04};
    fitInks(patches, surfaces.front());
    weighOutliersDown(patches);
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
    std::tie(_surface, _gains, _primaries) = std::tie(model._surface, model._gains, model._primaries);
    reached(0.7);
}

void ForwardModel::fitInks(const std::vector<Patch>& patches, double surface) {
    _surface = surface;
    MixtureFit fit(inkCount());
    for (const Patch& patch : patches) {
        const Triple roots = rootsBelowSurface(patch.lab);
        // Errors count as the eye sees them: by what lightness gains from a little more of the root.
        const double visibility = std::max(roots[1], 0.05) / std::pow(lightOf(patch.lab), 2.0 / 3);
        fit.add(patch.inks, Eigen::RowVector3d(roots.data()), std::sqrt(patch.weight) * visibility);
    }
    fit.run();
    _gains = fit.gains;
    _primaries.clear();
    for (const auto& roots : fit.primaries.rowwise())
        _primaries.push_back({roots[0], roots[1], roots[2]});
}

// A stiff correction first finds the misread patches, then one follows the others closely.
void ForwardModel::correct(std::vector<Patch> patches, int smoothness) {
    constexpr int stiff = 100;
    std::vector<RadialCorrection::Sample> samples;
    for (const Patch& patch : patches) {
        const Triple lab = print(patch.inks).lab;
        samples.push_back({coverageOf(patch.inks),
                           {patch.lab[0] - lab[0], patch.lab[1] - lab[1], patch.lab[2] - lab[2]},
                           patch.weight});
    }
    RadialCorrection& correction = _corrections.emplace_back(samples, inkCount());
    correction.fit(samples, stiff);
    weighOutliersDown(patches);
    for (std::size_t i = 0; i < patches.size(); ++i)
        samples[i].weight = patches[i].weight;
    correction.fit(samples, smoothness);
}
