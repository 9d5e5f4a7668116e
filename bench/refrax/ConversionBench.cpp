/*
 * Times single colour calculations of the engine: spectra to Lab, a colour through a colour space
 * definition, a colour difference and a colour temperature. The input is either fixed or drawn
 * from a seeded generator, and is made before the loop. Some benchmarks use the engine's outer
 * functions, which hand back a colour that must be released, while others call the inner ones
 * directly. Each reports how many colours it handles per second.
 */
#include "science/Definition.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

// A measured chart: many plausible surfaces, the same in every run.
std::vector<Spectrum> chart(int count) {
    // Seeded anew in each call, so two calls with the same count give the same spectra.
    std::mt19937 random(7);
    std::uniform_real_distribution<double> reflectance(0.02, 0.9);
    std::vector<Spectrum> spectra(count);
    for (Spectrum& spectrum : spectra)
        for (double& sample : spectrum)
            sample = reflectance(random);
    return spectra;
}

// The count is the number of colours in one round, not in the whole run; the rounds are multiplied
// in here.
void reportColours(benchmark::State& state, std::int64_t count = 1) {
    state.SetItemsProcessed(state.iterations() * count);
}

} // namespace

// What a page of 100,000 measured spectra costs, one call and one new colour each.
static void HundredThousandSpectraToLab(benchmark::State& state) {
    const auto spectra = chart(100'000);
    // Every conversion makes a colour that belongs to the caller, so its release is part of the
    // measured cost. The range from 380 to 730 in steps of 10 means 36 samples, which each
    // spectrum must hold.
    for (auto _ : state)
        for (const Spectrum& spectrum : spectra)
            YKColorRelease(YKConvertSpectralToLabWithIlluminant(spectrum.data(), "D50", 2, 380, 730, 10));
    reportColours(state, std::ssize(spectra));
}
BENCHMARK(HundredThousandSpectraToLab)->Unit(benchmark::kMillisecond);

// The same inside the engine, as profile building does it.
static void HundredThousandSpectraToLabInside(benchmark::State& state) {
    const auto spectra = chart(100'000);
    // The weights are looked up once before the loop, so a round contains only the calculation for
    // each spectrum. It uses the same spectra as the benchmark above, so the difference shows what
    // the outer call costs.
    const SpectralWeights& light = standardWeights(YK_ILLUMINANT_D50);
    for (auto _ : state)
        for (const Spectrum& spectrum : spectra)
            benchmark::DoNotOptimize(light.lab(spectrum));
    reportColours(state, std::ssize(spectra));
}
BENCHMARK(HundredThousandSpectraToLabInside)->Unit(benchmark::kMillisecond);

// Everything a colour value does to show itself under a light: definition, illuminant, conversion.
static void SpectrumByDefinition(benchmark::State& state) {
    const auto spectrum = chart(1).front();
    _YKColor* colour = YKColorCreate(spectrum.data(), int(spectrum.size()), YK_SPECTRAL, 0);
    for (auto _ : state) {
        // Definition and light are made and released within the round, because their cost is part
        // of what is measured. The light is released only after the conversion that uses the
        // definition.
        _YKColorSpaceDefinition* definition = YKCreateD502degLabColorSpaceDefinition();
        _YKIlluminant* light = YKIlluminantCreateForStandard(YK_ILLUMINANT_D65);
        YKSetColorSpaceDefinitionIlluminant(definition, light);
        YKColorRelease(YKConvertColorWithColorSpaceDefinition(colour, definition));
        YKIlluminantRelease(light);
        YKColorSpaceDefinitionRelease(definition);
    }
    YKColorRelease(colour);
    reportColours(state);
}
BENCHMARK(SpectrumByDefinition);

// Unlike SpectrumByDefinition, colour and definition are made once, and only the conversion and
// the release of its result are timed.
static void LabToScreen(benchmark::State& state) {
    _YKColor* colour = newColour(YK_LAB, {53, 72, -52});
    _YKColorSpaceDefinition* definition = YKCreate_sRGB_ColorSpaceDefinition();
    for (auto _ : state)
        YKColorRelease(YKConvertColorWithColorSpaceDefinition(colour, definition));
    YKColorSpaceDefinitionRelease(definition);
    YKColorRelease(colour);
    reportColours(state);
}
BENCHMARK(LabToScreen);

static void DeltaE2000(benchmark::State& state) {
    const Triple reference{53, 72, -52}, sample{54, 70, -50};
    // The result isn't used otherwise, so it is passed on to keep the compiler from dropping the
    // calculation.
    for (auto _ : state)
        benchmark::DoNotOptimize(deltaE2000(reference, sample));
    reportColours(state);
}
BENCHMARK(DeltaE2000);

static void ColourTemperature(benchmark::State& state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(colourTemperature({95, 100, 108.9}));
    reportColours(state);
}
BENCHMARK(ColourTemperature);
