/*
 * Turns sampled spectra into XYZ. For reflectances, a light and an observer are folded into one
 * set of weights per sample, so that a conversion is only three sums of products; the sets of the
 * tabulated lights are constants, and spectralWeights() makes those of other light curves. Samples
 * on another grid are resampled first, surfaces by interpolation and lights by averaging. Two
 * formulas give the power of daylight and of a black body at a wavelength.
 */
#include "science/Spectra.h"

#include "core/Guard.h"
#include "science/Tables.h"

#include <algorithm>

namespace {

constexpr int spectrumCount = refrax::emissiveCount;

// Adds to what is there, because several light steps fall on one sample. The light at 780 nm would
// belong to index 40 and is counted at 35, the sample of 730 nm, so no part of it is lost.
constexpr void addSample(SpectralWeights& weights, int index, double share, const Triple& xyz) {
    index = std::clamp(index, 0, spectrumCount - 1); // beyond the ends a spectrum keeps its end values
    weights.x[index] += share * xyz[0];
    weights.y[index] += share * xyz[1];
    weights.z[index] += share * xyz[2];
}

// Light is summed up every 5 nm, where the reflectance has a sample or is interpolated between four: the method behind
// the printed weighting tables.
constexpr SpectralWeights weigh(const LightCurve& light, Observer observer) {
    const auto& functions = tables::observers[int(observer)];
    double luminance = 0;
    // Dividing by this sum gives the perfect white a Y of 1, however strong the light is.
    for (std::size_t i = 0; i < light.size(); ++i)
        luminance += light[i] * functions[i][1];

    SpectralWeights weights{};
    for (std::size_t i = 0; i < light.size(); ++i) {
        const Triple xyz = light[i] / luminance * functions[i];
        // The light has two steps for each sample of the reflectance: step 3 is 395 nm, between
        // sample 1 at 390 nm and sample 2 at 400 nm.
        const int sample = int(i) / 2;
        if (i % 2 == 0) {
            addSample(weights, sample, 1, xyz);
            continue;
        }
        // A cubic through four samples, taken at its middle. For step 3, samples 1 and 2 count
        // 9/16 each, samples 0 and 3 count -1/16 each; together that is 1, so an even reflectance
        // stays even.
        for (const int side : {0, 1}) {
            addSample(weights, sample + side, 9.0 / 16, xyz);
            addSample(weights, sample - 1 + 3 * side, -1.0 / 16, xyz);
        }
    }
    Spectrum perfect;
    perfect.fill(1);
    weights.white = weights.xyz(perfect);
    return weights;
}

constexpr void scaleToWhite(SpectralWeights& weights, const Triple& white) {
    for (int i = 0; i < spectrumCount; ++i) {
        weights.x[i] *= white[0] / weights.white[0];
        weights.y[i] *= white[1] / weights.white[1];
        weights.z[i] *= white[2] / weights.white[2];
    }
    // Replaced last, since the loop still divides by the old white.
    weights.white = white;
}

// Worked out by the compiler: there is nothing to set up or to lock when colours are converted.
constexpr auto standardTable = [] {
    std::array<std::array<SpectralWeights, 2>, tables::lights.size()> table{};
    for (std::size_t i = 0; i < table.size(); ++i) {
        for (const Observer observer : {Observer::Degrees2, Observer::Degrees10})
            table[i][int(observer)] = weigh(tables::lights[i].power, observer);
        if (tables::lights[i].type == YK_ILLUMINANT_D50)
            scaleToWhite(table[i][int(Observer::Degrees2)], whiteD50);
    }
    return table;
}();

// The position serves both tables::lights and standardTable, which are in the same order.
std::size_t indexOf(YKIlluminantType type) {
    const auto light = std::ranges::find(tables::lights, type, &tables::Light::type);
    require(light != tables::lights.end());
    return light - tables::lights.begin();
}

} // namespace

const LightCurve& standardLight(YKIlluminantType type) {
    return tables::lights[indexOf(type)].power;
}

const SpectralWeights& standardWeights(YKIlluminantType type, Observer observer) {
    return standardTable[indexOf(type)][int(observer)];
}

YKIlluminantType illuminantNamed(std::string_view name) {
    if (name == "Tungsten")
        return YK_ILLUMINANT_A;
    const auto light = std::ranges::find(tables::lights, name, &tables::Light::name);
    require(light != tables::lights.end());
    return light->type;
}

SpectralWeights spectralWeights(const LightCurve& light, Observer observer) {
    return weigh(light, observer);
}

double daylightPower(double kelvin, double wavelength) {
    const auto [x, y] = daylightChromaticity(kelvin);
    // The chromaticity decides how much of the two variable components, m1 and m2, is added to the
    // mean daylight.
    const double m = 0.0241 + 0.2562 * x - 0.7341 * y;
    const double m1 = (-1.3515 - 1.7703 * x + 5.9114 * y) / m, m2 = (0.0300 - 31.4424 * x + 30.0717 * y) / m;
    const double place = (wavelength - lightFirst) / lightInterval;
    // Stops one short of the last entry, because step + 1 is read too. 562 nm lies at place 36.4
    // and mixes 0.6 of 560 nm with 0.4 of 565 nm; beyond the table the end values hold.
    const int step = std::clamp(int(place), 0, int(tables::daylight.size()) - 2);
    const double share = std::clamp(place - step, 0.0, 1.0);
    const auto power = [&](int i) {
        const auto& [s0, s1, s2] = tables::daylight[i];
        return s0 + m1 * s1 + m2 * s2;
    };
    return (1 - share) * power(step) + share * power(step + 1);
}

double blackbodyPower(double kelvin, double wavelength) {
    constexpr double c2 = 1.4388e7; // nm K
    // Only the ratio to 560 nm is used, so the constant factors of Planck's law cancel and are
    // left out.
    const auto planck = [&](double nm) { return std::pow(560 / nm, 5) / std::expm1(c2 / (nm * kelvin)); };
    return 100 * planck(wavelength) / planck(560);
}

double Samples::at(double wavelength, double width) const {
    width = std::max(width, interval);
    const double position = (wavelength - first) / interval, reach = width / interval;
    double sum = 0, weight = 0;
    // Shares fall off evenly on both sides. With a reach of 1, position 2.25 takes 0.75 of sample
    // 2 and 0.25 of sample 3, which is linear interpolation.
    for (double i = std::ceil(position - reach); i <= position + reach; ++i) {
        const double share = 1 - std::abs(i - position) / reach;
        sum += share * values[std::size_t(std::clamp(i, 0.0, double(values.size() - 1)))];
        weight += share;
    }
    // Shares add up to the reach only where it is a whole number, so the sum is divided by what
    // was really counted.
    return sum / weight;
}

namespace {

Spectrum resampled(const Samples& samples, double width) {
    Spectrum spectrum;
    const double offset = (refrax::emissiveFirst - samples.first) / refrax::emissiveInterval;
    const int last = int(samples.values.size()) - 1;
    // Grids that differ by whole steps need no interpolation, and the samples are taken over
    // exactly. Samples from 400 nm on have an offset of -2, so 380 and 390 nm repeat the first
    // value.
    if (samples.interval == refrax::emissiveInterval && offset == std::floor(offset)) {
        for (int i = 0; i < spectrumCount; ++i)
            spectrum[i] = samples.values[std::clamp(i + int(offset), 0, last)];
        return spectrum;
    }
    for (int i = 0; i < spectrumCount; ++i)
        spectrum[i] = samples.at(refrax::emissiveFirst + i * refrax::emissiveInterval, width);
    return spectrum;
}

} // namespace

Spectrum surfaceSpectrum(const Samples& samples) {
    return resampled(samples, 0);
}

Spectrum lightSpectrum(const Samples& samples) {
    return resampled(samples, refrax::emissiveInterval);
}

Triple emissiveXyz(const Samples& samples) {
    // Resampling would repeat the end values at 380, 390 and 710 to 730 nm, and so count light
    // that wasn't measured.
    if (samples.values.size() == 31 && samples.first == 400 && samples.interval == refrax::emissiveInterval)
        return refrax::emissiveXyz(samples.values.data(), 31);
    return refrax::emissiveXyz(lightSpectrum(samples).data());
}
