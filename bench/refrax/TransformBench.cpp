/*
 * Times the conversion of single colours from Lab, RGB, CMYK and eight inks to a display, through
 * the library's transform and through Little CMS directly, and the making of such a transform. The
 * profiles are synthetic and opened before each timed loop. Both single-colour loops alternate
 * between two inputs, so a remembered last result cannot answer.
 */
#include "profile/ProfileWriter.h"
#include "profile/Transform.h"

#include <benchmark/benchmark.h>

namespace {

std::string displayProfile() {
    ProfileWriter writer(ProfileClass::Display, YK_RGB, YK_XYZ, 4);
    writer.setWhitePoint(whiteD50);
    // Applied from right to left: linear RGB becomes XYZ under D65, which is then adapted to the
    // D50 white.
    writer.setPrimaries(adaptation(whiteD65, whiteD50) * srgbToXyz);
    writer.setToneCurves({ToneCurve::srgb(), ToneCurve::srgb(), ToneCurve::srgb()});
    return writer.bytes();
}

std::string printerProfile(int space) {
    // Nodes grow with the power of the inks, hence the coarser grid for eight: 13^4 is 28,561, but
    // 4^8 is already 65,536.
    ProfileTable table(space, YK_LAB, space == YK_CMYK ? 13 : 4);
    // Writes the first channel only, as a ramp that ends just below 100: of 65,536 nodes, number
    // 32,768 gets 50.
    for (std::size_t node = 0; node < table.size(); ++node)
        table[node][0] = float(100 * node) / float(table.size());
    ProfileWriter writer(ProfileClass::Printer, space, YK_LAB, 2);
    writer.setWhitePoint(whiteD50);
    writer.setDeviceToColour(1, table);
    return writer.bytes();
}

Ref<_YKProfile> sourceProfile(int space) {
    return space == YK_LAB ? _YKProfile::lab()
                           : _YKProfile::fromBytes(space == YK_RGB ? displayProfile() : printerProfile(space));
}

// One after the other, never the same twice in a row.
Ref<_YKColor> nextColour(const _YKTransform& transform, int& counter) {
    // Runs from 0 to 99 and round again; every coordinate gets this number.
    counter = (counter + 1) % 100;
    return Ref<_YKColor>::adopt(newColour(transform.inputSpace, std::vector<double>(transform.inputs, counter)));
}

void spaces(benchmark::internal::Benchmark* benchmark) {
    for (const int space : {YK_LAB, YK_RGB, YK_CMYK, YK_8COLOR})
        benchmark->Arg(space);
}

} // namespace

// What a patch on the screen costs, from its colour to a new one.
static void OneColour(benchmark::State& state) {
    _YKTransform transform(std::array{sourceProfile(int(state.range())), _YKProfile::fromBytes(displayProfile())}, 3);
    int counter = 0;
    const auto first = nextColour(transform, counter), second = nextColour(transform, counter);
    for (auto _ : state)
        YKColorRelease(YKTransformDoTransform(&transform, ++counter % 2 ? first.get() : second.get(), nullptr));
}
BENCHMARK(OneColour)->Apply(spaces);

// Little CMS's own call for the same colours: the measure of the above.
static void OneColourByLittleCms(benchmark::State& state) {
    const auto source = sourceProfile(int(state.range())), display = _YKProfile::fromBytes(displayProfile());
    const LcmsTransform transform(
        cmsCreateTransform(source->handle.get(), cmsFormatterForColorspaceOfProfile(source->handle.get(), 0, true),
                           display->handle.get(), TYPE_RGB_DBL, INTENT_ABSOLUTE_COLORIMETRIC, cmsFLAGS_NOCACHE));
    // Little CMS takes RGB doubles from 0 to 1, but Lab and ink percentages as they are. An RGB
    // step of 1 in 255 thus becomes about 0.0039.
    const double scale = state.range() == YK_RGB ? 255 : 1;
    const std::vector<double> colours[] = {std::vector<double>(8, 1 / scale), std::vector<double>(8, 2 / scale)};
    int counter = 0;
    for (auto _ : state) {
        double rgb[3];
        cmsDoTransform(transform.get(), colours[++counter % 2].data(), rgb, 1);
        benchmark::DoNotOptimize(rgb);
    }
}
BENCHMARK(OneColourByLittleCms)->Apply(spaces);

static void NewTransform(benchmark::State& state) {
    const auto source = sourceProfile(int(state.range())), display = _YKProfile::fromBytes(displayProfile());
    for (auto _ : state)
        benchmark::DoNotOptimize(_YKTransform(std::array{source, display}, 3));
}
BENCHMARK(NewTransform)->Apply(spaces)->Unit(benchmark::kMicrosecond);
