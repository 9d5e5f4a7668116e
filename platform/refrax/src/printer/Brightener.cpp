// Papers with optical brighteners shine under ultraviolet light, and nobody knows how much of it a viewing booth has.
// A chart of greys tells: in every column the greys were printed for more and more shine, and the one that looks like a
// true grey of the same lightness gives the strength.

#include "core/Guard.h"
#include "params/Fields.h"
#include "printer/MeasuredChart.h"
#include "printer/Parallel.h"
#include "printer/Separator.h"
#include "profile/IccProfile.h"

#include <Eigen/Dense>

#include <algorithm>
#include <limits>
#include <numeric>

namespace {

constexpr int rows = 19, middleRow = 9; // of the grey chart; the middle one is for the light of the instrument

double strengthOf(int greyIndex) {
    return double(greyIndex % rows) / middleRow;
}

// A patch without the brighteners' shine and with it.
struct Pair {
    Spectrum plain, shining;

    Spectrum at(double strength) const {
        Spectrum mixed;
        for (std::size_t i = 0; i < mixed.size(); ++i)
            mixed[i] = std::max(std::lerp(plain[i], shining[i], strength), 0.0);
        return mixed;
    }
    double lightness(double strength) const { return standardWeights(YK_ILLUMINANT_D50).lab(at(strength))[0]; }
};

Spectrum spectrumOf(const _YKColor& colour) {
    return surfaceSpectrum(samplesOf(colour));
}

std::vector<Pair> pairsOf(const Colours& plain, const Colours& shining) {
    require(!plain.empty() && plain.size() == shining.size());
    std::vector<Pair> pairs;
    for (std::size_t i = 0; i < plain.size(); ++i)
        pairs.push_back({spectrumOf(*plain[i]), spectrumOf(*shining[i])});
    return pairs;
}

Ref<_YKColor> newSpectrum(std::span<const double> values) {
    return Ref<_YKColor>::adopt(newColour(YK_SPECTRAL, values));
}

// --- The grey chart

// Both spectra of any device colour, learnt from the chart by ridge regression.
class PairModel {
public:
    PairModel(const ForwardModel& model, const MeasuredChart& chart, const std::vector<Pair>& pairs)
        : model(model) {
        constexpr double ridge = 1e-4;
        const auto count = Eigen::Index(pairs.size());
        const Eigen::Index terms = Eigen::Index(model.regressors({}).size());
        Eigen::MatrixXd known(count, terms), roots(count, 2 * refrax::emissiveCount);
        for (Eigen::Index i = 0; i < count; ++i) {
            const ChartPatch& patch = chart.patches[i];
            known.row(i) = patch.weight * termsOf(patch.device);
            for (int sample = 0; sample < refrax::emissiveCount; ++sample) {
                roots(i, sample) = patch.weight * std::sqrt(std::max(pairs[i].plain[sample], 0.0));
                roots(i, refrax::emissiveCount + sample) =
                    patch.weight * std::sqrt(std::max(pairs[i].shining[sample], 0.0));
            }
        }
        const Eigen::MatrixXd normal = known.transpose() * known + ridge * Eigen::MatrixXd::Identity(terms, terms);
        weights = normal.llt().solve(known.transpose() * roots);
    }

    // One after the other, without and with the shine.
    std::vector<double> operator()(const DeviceValues& device) const {
        const Eigen::RowVectorXd roots = termsOf(device) * weights;
        std::vector<double> spectra(roots.size());
        for (std::size_t i = 0; i < spectra.size(); ++i)
            spectra[i] = roots[Eigen::Index(i)] * roots[Eigen::Index(i)];
        return spectra;
    }

private:
    Eigen::RowVectorXd termsOf(const DeviceValues& device) const {
        const std::vector<double> terms = model.regressors(model.inksFor(device));
        return Eigen::Map<const Eigen::RowVectorXd>(terms.data(), Eigen::Index(terms.size()));
    }

    const ForwardModel& model;
    Eigen::MatrixXd weights;
};

// The chart as it looks with so much shine.
std::vector<ChartPatch> shiningChart(const MeasuredChart& chart, const std::vector<Pair>& pairs, double strength) {
    std::vector<ChartPatch> patches = chart.patches;
    for (std::size_t i = 0; i < patches.size(); ++i)
        patches[i].lab = standardWeights(YK_ILLUMINANT_D50).lab(pairs[i].at(strength));
    return patches;
}

// Separated as the chart itself allows: with no more ink than that had anywhere.
PrinterParams separationFor(const MeasuredChart& chart) {
    PrinterParams params;
    params.colorSpace = chart.deviceSpace;
    double most = 1;
    for (const ChartPatch& patch : chart.patches) {
        const InkAmounts amounts = amountsOf(patch.device, chart.deviceSpace);
        most = std::max(most, std::accumulate(amounts.begin(), amounts.end(), 0.0));
    }
    params.inkLimit = InkLimit{chart.deviceSpace, 100 * most};
    return params;
}

// Pages are painted in 255 steps. With each ink rounded for itself a grey would look like that of another row: they go
// up or down together, as the colour wants it.
DeviceValues paintable(const DeviceValues& device, const ForwardModel& model) {
    const double step = fullValue(model.deviceSpace) / 255;
    const Triple wanted = model.labOnPaper(device);
    DeviceValues nearest{};
    double least = std::numeric_limits<double>::infinity();
    for (unsigned up = 0; up < 1u << model.channels; ++up) {
        DeviceValues tried{};
        for (int ink = 0; ink < model.channels; ++ink)
            tried[ink] = step * (up >> ink & 1 ? std::ceil(device[ink] / step) : std::floor(device[ink] / step));
        if (const double error = deltaE2000(wanted, model.labOnPaper(tried)); error < least) {
            least = error;
            nearest = tried;
        }
    }
    return nearest;
}

// --- The chosen greys

// Greys come as one colour of both spectra, or as two colours in either order: the shining one is the bluer.
std::vector<Pair> greyPairs(_YKColor* const* greys, int count) {
    constexpr int blueBegins = 4, blueEnds = 9; // 420 to 460 nm
    constexpr int samples = refrax::emissiveCount;
    std::vector<Pair> pairs(count);
    if (count == 0)
        return pairs;
    require(greys && greys[0]);
    const bool joined = greys[0]->count == 2 * samples;
    const Colours colours = shareColours(greys, joined ? count : 2 * count);
    for (int i = 0; i < count; ++i) {
        Pair& pair = pairs[i];
        if (joined) {
            const auto both = std::as_const(*colours[i]).coordinates();
            require(both.size() == 2 * samples);
            std::copy_n(both.begin(), samples, pair.plain.begin());
            std::copy_n(both.begin() + samples, samples, pair.shining.begin());
        } else {
            pair = {spectrumOf(*colours[2 * i]), spectrumOf(*colours[2 * i + 1])};
        }
        const auto blue = [](const Spectrum& spectrum) {
            return std::accumulate(spectrum.begin() + blueBegins, spectrum.begin() + blueEnds, 0.0);
        };
        if (blue(pair.plain) > blue(pair.shining))
            std::swap(pair.plain, pair.shining);
    }
    return pairs;
}

// How much shine the viewer's light makes, by the lightness of a print: as the chosen greys say, and that of the
// instrument's light where none was chosen.
std::vector<std::array<double, 2>> chosenStrengths(const std::vector<Pair>& greys, std::span<const int> indices) {
    constexpr double instrument = 1;
    std::vector<std::array<double, 2>> strengths; // lightness first
    for (const int index : indices)
        if (index >= 0) {
            require(index < int(greys.size()));
            strengths.push_back({greys[index].lightness(strengthOf(index)), strengthOf(index)});
        }
    if (strengths.empty())
        strengths.push_back({0, instrument});
    std::ranges::sort(strengths);
    return strengths;
}

double strengthAt(const std::vector<std::array<double, 2>>& strengths, double lightness) {
    const auto above = std::ranges::upper_bound(strengths, lightness, {}, [](const auto& point) { return point[0]; });
    if (above == strengths.begin() || above == strengths.end())
        return above == strengths.begin() ? above->back() : strengths.back().back();
    const auto& [lower, strength] = *std::prev(above);
    return std::lerp(strength, above->back(), (lightness - lower) / (above->front() - lower));
}

} // namespace

_YKColor** YKOpticalBrightenerValuesCreate(_YKColor* const* m0, _YKColor* const* m2, int count,
                                           _YKColor* const* targets, int referenceCount, _YKColor* const* references,
                                           int* resultCount, _YKColor*** combined, RFStatus* status) {
    if (resultCount)
        *resultCount = 0;
    if (combined)
        *combined = nullptr;
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(resultCount && combined && referenceCount > 0);
        const std::vector<Pair> pairs = pairsOf(shareColours(m2, count), shareColours(m0, count));
        const MeasuredChart chart(shareColours(targets, count), shareColours(m2, count), {});
        chart.requireUsable();
        const PrinterParams params = separationFor(chart);
        const Colours greys = shareColours(references, referenceCount);

        std::vector<DeviceValues> devices(std::size_t(rows) * greys.size());
        inParallel(rows, [&](std::size_t row) {
            const ForwardModel model(chart.deviceSpace, shiningChart(chart, pairs, strengthOf(int(row))));
            const Separator separator(model, params);
            for (std::size_t column = 0; column < greys.size(); ++column) {
                const Triple xyz = standardWeights(YK_ILLUMINANT_D50).xyz(spectrumOf(*greys[column]));
                devices[column * rows + row] = paintable(separator.device(xyzToLab(xyz, model.paper)), model);
            }
        });

        const ForwardModel model(chart.deviceSpace, chart.patches);
        const PairModel spectra(model, chart, pairs);
        Colours greyTargets, greySpectra;
        for (const DeviceValues& device : devices) {
            greyTargets.push_back(Ref<_YKColor>::adopt(
                newColour(chart.deviceSpace, std::span(device).first(std::size_t(model.channels)))));
            greySpectra.push_back(newSpectrum(spectra(device)));
        }
        *combined = toColourArray(std::move(greySpectra));
        *resultCount = int(greyTargets.size());
        return toColourArray(std::move(greyTargets));
    });
}

_YKColor** YKOpticalBrightenerSpectralValuesCreate(_YKColor* const* m0, _YKColor* const* m2, int count, int greyCount,
                                                   _YKColor* const* greys, int* resultCount, const int* indices,
                                                   int indexCount, RFStatus* status) {
    if (resultCount)
        *resultCount = 0;
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(resultCount && greyCount >= 0 && indexCount >= 0 && (indices || indexCount == 0));
        const std::vector<Pair> pairs = pairsOf(shareColours(m2, count), shareColours(m0, count));
        const auto strengths = chosenStrengths(greyPairs(greys, greyCount), std::span(indices, indexCount));
        Colours corrected;
        for (const Pair& pair : pairs)
            corrected.push_back(newSpectrum(pair.at(strengthAt(strengths, pair.lightness(0)))));
        *resultCount = int(corrected.size());
        return toColourArray(std::move(corrected));
    });
}
