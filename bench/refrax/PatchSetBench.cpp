#include <refrax/refrax.h>

#include <benchmark/benchmark.h>

#include <vector>

// The largest patch set, by the number of inks beside CMYK. The page asks for one at every move of a slider.
static void PatchSetOf6000(benchmark::State& state) {
    constexpr double further[4][3] = {{65, 58, 88}, {60, -75, 5}, {25, 35, -65}, {48, 70, 45}};
    constexpr int cmykOfAnySize = 17;
    const int extra = int(state.range(0)), space = extra ? YK_5COLOR + extra - 1 : YK_CMYK;
    std::vector<_YKColor*> inks;
    for (int ink = 0; ink < extra; ++ink)
        inks.push_back(YKColorCreate(further[ink], 3, YK_LAB, 0));
    _YKInkLimit* limit = YKInkLimitCreate(space, 400);
    for (auto _ : state) {
        int count = 0;
        _YKColor** patches =
            YKChartCreateAdv(extra ? space : cmykOfAnySize, limit, inks.data(), extra, 3, 50, 6000, &count);
        if (!patches)
            state.SkipWithError("no patches");
        YKReleaseChart(patches, count);
    }
    YKInkLimitRelease(limit);
    for (_YKColor* ink : inks)
        YKColorRelease(ink);
}
BENCHMARK(PatchSetOf6000)->Arg(0)->Arg(4)->Unit(benchmark::kMillisecond);
