/*
 * Times saving, loading and identifying a measured chart through the engine's CxF stream
 * functions. A chart is four groups of 6000 colours: the CMYK targets first, then one group of
 * spectra for each condition. Saving opens a stream, adds the groups with their conditions, writes
 * the text and closes the stream again. Loading takes a text saved once, reads it into a new
 * stream and asks for the same groups by the names used in saving.
 */
#include "core/Colour.h"

#include <refrax/refrax.h>

#include <benchmark/benchmark.h>

#include <random>

namespace {

constexpr int patches = 6000;
constexpr const char* conditions[] = {"M0_Measurement", "M1_Measurement", "M2_Measurement"};

// The new string is adopted, so the reference releases it. A temporary made in a call lives until
// that call has returned, which is why get() can be used directly in the argument.
Ref<_YKUniString> text(const std::string& utf8) {
    return Ref<_YKUniString>::adopt(YKUniStringCreate(utf8.c_str()));
}

// Rows and columns count from 0, pages from 1. Patch 1234 gets row 0, column 34 and page 2.
void place(_YKColor& colour, int patch) {
    auto* location = new _YKNameValueMap;
    location->set("Row", std::to_string(patch / 40 % 30));
    location->set("Column", std::to_string(patch % 40));
    location->set("Page", std::to_string(1 + patch / 1200));
    colour.setUserMap("Location", location);
}

// A large chart: its CMYK targets, or one of its measurements.
std::vector<Ref<_YKColor>> chart(bool isMeasured, int seed) {
    std::mt19937 random(seed);
    std::uniform_real_distribution<double> reflectance(0.02, 0.9);
    std::vector<Ref<_YKColor>> colours;
    for (int patch = 0; patch < patches; ++patch) {
        std::vector<double> values(isMeasured ? 36 : 4);
        for (double& value : values)
            value = isMeasured ? reflectance(random) : 5 * (random() % 21);
        colours.push_back(Ref<_YKColor>::adopt(newColour(isMeasured ? YK_SPECTRAL : YK_CMYK, values)));
        place(*colours.back(), patch);
    }
    return colours;
}

// The pointers are only borrowed, so the colours must outlive the list.
std::vector<_YKColor*> pointers(const std::vector<Ref<_YKColor>>& colours) {
    std::vector<_YKColor*> all;
    for (const auto& colour : colours)
        all.push_back(colour.get());
    return all;
}

// From colours to the text of the file, call by call as the application does it. Answers the text's length.
int save(const std::vector<std::vector<Ref<_YKColor>>>& groups, std::string* document = nullptr) {
    const YKStreamHandle stream = YKCxf3OpenStream();
    _YKUniString* message = nullptr;
    YKCxf3AddColors(stream, text("Target").get(), pointers(groups[0]).data(), patches, nullptr, &message);
    for (int i = 0; i < 3; ++i) {
        // For M0 this gives the group M0_Measurement and the condition M0_Measurement_spec.
        // LoadMeasuredChart builds the same condition names, so both places must change together.
        const auto group = text(conditions[i]), condition = text(std::string(conditions[i]) + "_spec");
        // The condition is announced before the colours that refer to it.
        YKCxf3AddMeasurementCondition(stream, condition.get());
        // Shifted by one because group 0 holds the targets: M0 takes group 1 and M2 takes group 3.
        YKCxf3AddMeasuredColors(stream, group.get(), condition.get(), pointers(groups[i + 1]).data(), patches,
                                &message);
        YKCxf3SetMeasurementIllumination(stream, condition.get(), i);
        YKCxf3SetCalibrationStandard(stream, group.get(), 1, nullptr);
    }
    char* bytes = nullptr;
    int length = 0;
    YKCxf3WriteStream(stream, &bytes, &length);
    // Copied by length and before the stream is closed, so the result doesn't depend on the
    // stream's life.
    if (document)
        document->assign(bytes, length);
    YKCxf3CloseStream(stream);
    return length;
}

const std::vector<std::vector<Ref<_YKColor>>>& measuredChart() {
    // Each group has its own seed, so the three measurements differ from one another but are the
    // same in every run.
    static const std::vector<std::vector<Ref<_YKColor>>> groups{chart(false, 1), chart(true, 2), chart(true, 3),
                                                                chart(true, 4)};
    return groups;
}

// Saved on first use and kept, so the benchmarks that read it don't time the saving, as they fetch
// it before their loops.
const std::string& savedChart() {
    static const std::string document = [] {
        std::string text;
        save(measuredChart(), &text);
        return text;
    }();
    return document;
}

} // namespace

static void SaveMeasuredChart(benchmark::State& state) {
    const auto& groups = measuredChart();
    int size = 0;
    for (auto _ : state)
        size = save(groups);
    state.counters["MB"] = size / 1e6;
}
BENCHMARK(SaveMeasuredChart)->Unit(benchmark::kMillisecond);

static void LoadMeasuredChart(benchmark::State& state) {
    const std::string& document = savedChart();
    for (auto _ : state) {
        // A stream for each round, closed at its end, so no round finds colours that an earlier
        // one has read.
        const YKStreamHandle stream = YKCxf3OpenStream();
        RFStatus status = YK_OK;
        _YKColor** colours = nullptr;
        unsigned long count = 0;
        if (!YKCxf3ReadStream(stream, document.c_str(), &status))
            state.SkipWithError("not read");
        YKCxf3GetColors(stream, text("Target").get(), &colours, &count);
        // Asks by condition, not by group name; a missing measurement marks the run as failed.
        for (const char* condition : conditions)
            if (!YKCxf3GetColorsByMeasurementID(stream, text(std::string(condition) + "_spec").get(), &colours, &count))
                state.SkipWithError("no measurements");
        YKCxf3CloseStream(stream);
    }
    state.counters["MB"] = double(document.size()) / 1e6;
}
BENCHMARK(LoadMeasuredChart)->Unit(benchmark::kMillisecond);

// What a file tells about its maker is asked before it is read.
static void AskForOrigin(benchmark::State& state) {
    const std::string& document = savedChart();
    for (auto _ : state) {
        // The strings start as null and are filled by the call. The caller releases all three, so
        // that repeated rounds don't pile up memory.
        _YKUniString *creator = nullptr, *application = nullptr, *version = nullptr;
        YKCxf3GetFileVersionOnly(document.c_str(), &creator, &application, &version);
        for (_YKUniString* text : {creator, application, version})
            YKUniStringRelease(text);
    }
}
BENCHMARK(AskForOrigin)->Unit(benchmark::kMicrosecond);
