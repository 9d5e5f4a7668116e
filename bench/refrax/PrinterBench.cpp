/*
 * Times the building of printer profiles and device links from simulated charts, with a Little CMS
 * transform to compare against. A Chart makes matching target and measured colours.
 * PrinterProfileBuild puts them into a document and is then called like a function to write a
 * profile; the link benchmark fills a parameter object and passes a lambda. Both go through
 * measure, which repeats the build, checks its status, then removes the file and records peak
 * memory.
 */
#include "core/Colour.h"
#include "params/ProfileParams.h"
#include "profile/IccProfile.h"
#include "science/Spectra.h"

#include <refrax/refrax.h>
#include <simulation/ink.h>

#include <benchmark/benchmark.h>

#include <sys/resource.h>

#include <filesystem>
#include <random>

namespace {

// The two lists run in step: measured[i] is the reading of targets[i]. Their pointers refer to
// colours that owned keeps alive, so a chart has to outlive whatever uses its lists.
struct Chart {
    std::vector<Ref<_YKColor>> owned;
    std::vector<_YKColor*> targets, measured;

    Chart(int space, int count, const simulation::Printer& printer = {}) {
        // The fixed seed gives the same patches for the same space and count in every run.
        std::mt19937 numbers(7);
        const int inks = fixedCoordinateCount(space);
        for (int i = 0; i < count; ++i) {
            std::vector<double> device(inks), shares(inks);
            // The first patch skips this loop and stays bare paper. In the others an ink is left
            // at 0 in about one case of three, else it gets 0 to 100 percent.
            for (int ink = 0; i > 0 && ink < inks; ++ink)
                device[ink] = numbers() % 3 ? double(numbers() % 101) : 0;
            // Targets are in percent, the simulated printer takes shares of one: 45 becomes 0.45.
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

const std::string file = std::filesystem::temp_directory_path() / "refrax-bench.icc";

// Of a build that saves its file and leaves its status.
template<class Build>
void measure(benchmark::State& state, const Build& build) {
    const auto path = Ref<_YKUniString>::adopt(newText(file));
    for (auto _ : state) {
        RFStatus status = YK_OK;
        YKDeviceProfileRelease(build(path.get(), &status));
        if (status != YK_OK)
            state.SkipWithError("no profile");
    }
    std::filesystem::remove(file);
    // Linux gives the peak in kilobytes, and for the whole process: a small build that runs after
    // a bigger one still shows the bigger one's peak.
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    state.counters["peak MB"] = double(usage.ru_maxrss) / 1024;
}

// A profile with medium tables as the page asks for it: the chart's readings in three lights go into it.
class PrinterProfileBuild {
public:
    PrinterProfileBuild(int space, int patches)
        : _chart(space, patches)
        , _params(Ref<_YKProfileParams>::adopt(new _YKProfileParams(ParamsKind::Printer)))
        , _document(YKCxf3OpenStream()) {
        _params->printer.inkLimit = InkLimit{space, 300};
        addToDocument("Target", _chart.targets);
        for (const char* group : {"M0_Measurement", "M1_Measurement", "M2_Measurement"})
            addToDocument(group, _chart.measured);
    }
    ~PrinterProfileBuild() { YKCxf3CloseStream(_document); }

    _YKDeviceProfile* operator()(_YKUniString* path, RFStatus* status) const {
        return YKCxf3CreateProfileAdv(_document, _chart.targets.data(), _chart.measured.data(), path,
                                      int(_chart.targets.size()), _params.get(), nullptr, nullptr, status);
    }

private:
    void addToDocument(const char* group, const std::vector<_YKColor*>& colours) const {
        _YKUniString* message = nullptr;
        YKCxf3AddColors(_document, Ref<_YKUniString>::adopt(newText(group)).get(), colours.data(), int(colours.size()),
                        nullptr, &message);
    }

    const Chart _chart;
    const Ref<_YKProfileParams> _params;
    const YKStreamHandle _document;
};

} // namespace

// By colour space and patches. Wall time is what counts.
static void PrinterBuild(benchmark::State& state) {
    // The temporary lives until measure returns, so chart and document are made before the loop
    // and only the build is timed.
    measure(state, PrinterProfileBuild(int(state.range(0)), int(state.range(1))));
}
BENCHMARK(PrinterBuild)
    ->Args({YK_CMYK, 1600})
    ->Args({YK_CMYK, 6000})
    ->Args({YK_8COLOR, 3000})
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->Unit(benchmark::kMillisecond);

// The measure of the above: what Little CMS takes to look the inks of 49 x 49 x 49 colours up in such a profile, which
// it does for a transform. The build has to find those of about as many.
static void LookedUpByLittleCms(benchmark::State& state) {
    constexpr int patches = 400;
    const auto path = Ref<_YKUniString>::adopt(newText(file));
    // Has to come before the profile is opened, since this build writes the file. It runs once,
    // outside the timed loop.
    YKDeviceProfileRelease(PrinterProfileBuild(int(state.range()), patches)(path.get(), nullptr));
    const auto lab = _YKProfile::lab(), printer = _YKProfile::open(file);
    // With three input channels, the high resolution flag makes Little CMS sample 49 points an
    // axis, 117,649 in all, while it creates the transform. So creation alone is timed and no
    // colour is sent through.
    for (auto _ : state)
        if (!LcmsTransform(cmsCreateTransform(lab->handle.get(), TYPE_Lab_16, printer->handle.get(),
                                              cmsFormatterForColorspaceOfProfile(printer->handle.get(), 2, false),
                                              INTENT_RELATIVE_COLORIMETRIC, cmsFLAGS_HIGHRESPRECALC)))
            state.SkipWithError("no transform");
    std::filesystem::remove(file);
}
BENCHMARK(LookedUpByLittleCms)->Arg(YK_CMYK)->Arg(YK_8COLOR)->Unit(benchmark::kMillisecond);

// A link of 17 points an axis between two CMYK printers, by link type and gamut mapping.
static void LinkBuild(benchmark::State& state) {
    constexpr int patches = 1600;
    // The same seed gives both charts equal device values, so only the dot gain can set their
    // readings apart. Declared before the parameters, they also outlive them.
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
