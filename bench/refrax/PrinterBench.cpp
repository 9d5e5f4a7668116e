#include "core/Colour.h"
#include "params/ProfileParams.h"
#include "science/Spectra.h"

#include <refrax/refrax.h>
#include <simulation/ink.h>

#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <filesystem>
#include <random>

namespace {

struct Chart {
    std::vector<Ref<_YKColor>> owned;
    std::vector<_YKColor*> targets, measured;

    Chart(int space, int count, const simulation::Printer& printer = {}) {
        std::mt19937 numbers(7);
        const int inks = fixedCoordinateCount(space);
        for (int i = 0; i < count; ++i) {
            std::vector<double> device(inks), shares(inks);
            for (int ink = 0; i > 0 && ink < inks; ++ink)
                device[ink] = numbers() % 3 ? double(numbers() % 101) : 0;
            std::ranges::transform(device, shares.begin(), [](double percent) { return percent / 100; });
            targets.push_back(add(space, device));
            measured.push_back(add(YK_SPECTRAL, printer.reflectance(shares)));
        }
    }
    _YKColor* add(int space, std::span<const double> coordinates) {
        owned.push_back(Ref<_YKColor>::adopt(newColour(space, coordinates)));
        return owned.back().get();
    }
};

// Of a build that saves its file and leaves its status.
template<class Build>
void measure(benchmark::State& state, const Build& build) {
    const std::string file = std::filesystem::temp_directory_path() / "refrax-bench.icc";
    const auto path = Ref<_YKUniString>::adopt(newText(file));
    for (auto _ : state) {
        RFStatus status = YK_OK;
        YKDeviceProfileRelease(build(path.get(), &status));
        if (status != YK_OK)
            state.SkipWithError("no profile");
    }
    std::filesystem::remove(file);
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = double(usage.ru_maxrss) / 1024;
}

} // namespace

// A whole profile with medium tables, by patches and colour space. Wall time is what counts.
static void PrinterBuild(benchmark::State& state) {
    const Chart chart(int(state.range(1)), int(state.range(0)));
    const auto params = Ref<_YKProfileParams>::adopt(new _YKProfileParams(ParamsKind::Printer));
    params->printer.inkLimit = InkLimit{int(state.range(1)), 300};
    measure(state, [&](_YKUniString* path, RFStatus* status) {
        return YKCxf3CreateProfileAdv(0, chart.targets.data(), chart.measured.data(), path, int(chart.targets.size()),
                                      params.get(), nullptr, nullptr, status);
    });
}
BENCHMARK(PrinterBuild)
    ->Args({1600, YK_CMYK})
    ->Args({3000, YK_CMYK})
    ->Args({6000, YK_CMYK})
    ->Args({1600, YK_8COLOR})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// A link of 17 points an axis between two CMYK printers, by link type and gamut mapping.
static void LinkBuild(benchmark::State& state) {
    constexpr int patches = 1600;
    const Chart source(YK_CMYK, patches), destination(YK_CMYK, patches, {.dotGain = 0.22});
    const auto params = Ref<_YKProfileParams>::adopt(YKLinkProfileParamsCreate(YK_CMYK, YK_CMYK));
    YKLinkProfileParamsSetSourceData(params.get(), source.targets.data(), source.measured.data(), patches);
    YKLinkProfileParamsSetTargetData(params.get(), destination.targets.data(), destination.measured.data(), patches);
    YKLinkProfileParamsSetTableDimensions(params.get(), 17);
    YKLinkProfileParamsSetInkLimit(params.get(), 300);
    YKLinkProfileParamsSetLinkType(params.get(), int(state.range(0)));
    YKLinkProfileParamsSetGamutMapping(params.get(), int(state.range(1)));
    measure(state, [&](_YKUniString* path, RFStatus* status) {
        return YKLinkProfileCreateAdv(params.get(), path, nullptr, nullptr, status);
    });
}
BENCHMARK(LinkBuild)
    ->Args({YK_LINK_NEW_BLACK, YK_LINK_BLACK_POINT})
    ->Args({YK_LINK_KEEP_BLACK, YK_LINK_PERCEPTUAL})
    ->Args({YK_LINK_SPECTRAL, YK_LINK_RELATIVE})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);
