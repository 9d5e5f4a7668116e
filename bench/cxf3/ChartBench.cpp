/*
 * Compares reading and writing a large CxF document with the bare work of turning its numbers from
 * and to text. One chart document and its text are built on first use and shared by the
 * benchmarks. Two benchmarks go through the library's unmarshal and marshal; the other two only
 * scan for digits or print the samples. All four report their speed against the size of the full
 * text, so their rates can be set side by side.
 */
#include <benchmark/benchmark.h>
#include <cxf3/cxf.h>

#include <algorithm>
#include <charconv>
#include <random>

// The documents of large charts, beside the least that anybody could do: their numbers alone.

namespace {

// Adds an object with its name, id, date and place on the chart, and returns it for the caller to
// fill with colour values.
cc::Object& append(cc::ObjectCollection& objects, const wchar_t* group, int patch) {
    objects.append_Object();
    cc::Object& object = objects.back_Object();
    object.set_ObjectType(group);
    object.set_Name(group + std::to_wstring(patch));
    // The size is taken after the object was added, so ids count from c1 through all groups, up to
    // c24000 for the whole chart. The name is made from group and patch, so one patch has a
    // different name in each group.
    object.set_Id(L"c" + std::to_wstring(objects.size_Object()));
    object.set_CreationDate({2012, 3, 4, 5, 6, 7});
    cc::TagCollection& location = object.get_TagCollection(0);
    location.set_Name(L"Location");
    // Pages count from 0 here and hold 40 columns by 30 rows. Patch 1234 gets column 34, page 1
    // and row 0, since 1234 / 40 is 30 and wraps round.
    const std::pair<const wchar_t*, int> tags[] = {
        {L"Column", patch % 40}, {L"Page", patch / 1200}, {L"Row", patch / 40 % 30}};
    for (const auto& [name, number] : tags) {
        location.append_Tag();
        location.back_Tag().set_Name(name);
        location.back_Tag().set_Value(std::to_wstring(number));
    }
    return object;
}

// A printed chart as it is saved: 6,000 CMYK patches, each measured under three conditions.
const cc::CxF& chart() {
    static const cc::CxF document = [] {
        // A fixed seed keeps the document the same from run to run, so that times can be compared.
        std::mt19937 random(7);
        std::uniform_real_distribution<double> reflectance(0.02, 0.9);
        cc::CxF document;
        cc::ObjectCollection& objects = document.get_Resources().get_ObjectCollection();
        for (int patch = 0; patch < 6000; ++patch) {
            cc::ColorCMYK& cmyk = append(objects, L"Target", patch)
                                      .get_DeviceColorValues()
                                      .get_inner_DeviceColorValues(0)
                                      .get_ColorCMYK(0);
            cmyk.set_ColorSpecification(L"Unknown");
            // The inks step at different rates and stay within 0 to 100: patch 1234 gets 20 cyan,
            // 30 magenta and 100 yellow.
            cmyk.set_Cyan(patch % 11 * 10);
            cmyk.set_Magenta(patch % 7 * 15);
            cmyk.set_Yellow(patch % 5 * 25);
            cmyk.set_Black(0);
        }
        // The groups are written one after another, each with all its patches, behind the targets.
        // Each measurement names its group's condition by the ending _spec.
        for (const wchar_t* group : {L"M0_Measurement", L"M1_Measurement", L"M2_Measurement"})
            for (int patch = 0; patch < 6000; ++patch) {
                cc::ReflectanceSpectrum& spectrum =
                    append(objects, group, patch).get_ColorValues().get_inner_ColorValues(0).get_ReflectanceSpectrum();
                spectrum.set_ColorSpecification(std::wstring(group) + L"_spec");
                spectrum.set_StartWL(380);
                std::vector<double> samples(36);
                for (double& sample : samples)
                    sample = reflectance(random);
                spectrum.set_ReflectanceSpectrum(std::move(samples));
            }
        return document;
    }();
    return document;
}

// Written on the first call and kept. The reading benchmarks call it before their loops, so
// neither building nor writing the chart is timed there.
const std::string& chartText() {
    static const std::string text = [] {
        std::string text;
        chart().marshal(&text);
        return text;
    }();
    return text;
}

// Counts the whole text for each round, even where a benchmark handles only the numbers in it.
void reportSize(benchmark::State& state) {
    state.SetBytesProcessed(state.iterations() * std::int64_t(chartText().size()));
}

} // namespace

static void ReadChart(benchmark::State& state) {
    const std::string& text = chartText();
    for (auto _ : state) {
        // A new document for each round, so its destruction is timed too. A result other than zero
        // from unmarshal counts as a failure.
        cc::CxF document;
        if (document.unmarshal(text.data(), text.size()))
            state.SkipWithError("not read");
    }
    reportSize(state);
}
BENCHMARK(ReadChart)->Unit(benchmark::kMillisecond);

static void ReadNumbersAlone(benchmark::State& state) {
    const std::string& text = chartText();
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    for (auto _ : state) {
        double sum = 0, number = 0;
        const char* const end = text.data() + text.size();
        // Jumps to the next digit, reads a number there and goes on behind it. Starting on a digit
        // means that at least one character is used up, so the loop always moves forward. Digits
        // in ids and dates count as well: 2012-03-04 is read as 2012, 3 and 4. The sum keeps the
        // work from being optimised away.
        for (const char* at = text.data(); (at = std::find_if(at, end, isDigit)) < end; sum += number)
            at = std::from_chars(at, end, number).ptr;
        benchmark::DoNotOptimize(sum);
    }
    reportSize(state);
}
BENCHMARK(ReadNumbersAlone)->Unit(benchmark::kMillisecond);

static void WriteChart(benchmark::State& state) {
    for (auto _ : state) {
        std::string text;
        if (chart().marshal(&text))
            state.SkipWithError("not written");
    }
    reportSize(state);
}
BENCHMARK(WriteChart)->Unit(benchmark::kMillisecond);

// Prints only the spectral samples: 18,000 measured objects with 36 samples each, or 648,000
// numbers.
static void WriteNumbersAlone(benchmark::State& state) {
    const cc::ObjectCollection& objects = chart().get_Resources().get_ObjectCollection();
    for (auto _ : state) {
        std::string text;
        // Samples lie between 0.02 and 0.9 and are printed with 14 significant digits, so 32
        // characters are more than enough for one.
        char digits[32];
        for (std::size_t i = 0; i < objects.size_Object(); ++i) {
            const cc::ColorValues& values = objects.get_Object(i).get_ColorValues();
            // The CMYK targets hold device colours and no colour values, so there is no spectrum
            // to ask them for.
            if (values.size_inner_ColorValues() == 0)
                continue;
            for (const double sample :
                 values.get_inner_ColorValues(0).get_ReflectanceSpectrum().get_ReflectanceSpectrum())
                text.append(digits,
                            std::to_chars(digits, std::end(digits), sample, std::chars_format::general, 14).ptr);
        }
        benchmark::DoNotOptimize(text.data());
    }
    reportSize(state);
}
BENCHMARK(WriteNumbersAlone)->Unit(benchmark::kMillisecond);
