// A large measured chart to its document and back, beside the least that anybody could do: the document's numbers alone
// turned into text or back, and its bytes in a file.

#include "colour/CmykColorValue.h"
#include "colour/SpectralColorValue.h"
#include "files/Cxf3MeasurementFile.h"
#include "files/DocumentModels.h"
#include "records/TestChartInfo.h"
#include "support/TestedWorkflow.h"
#include "vocabulary/ActiveWorkflow.h"

#include <benchmark/benchmark.h>

#include <QDir>
#include <QFile>

#include <algorithm>
#include <charconv>
#include <random>

namespace {

// Shared by the chart and by the benchmarks of bare numbers, so both handle the same count: 6000
// patches, 3 lights and 36 samples make 648,000 numbers.
constexpr int patchCount = 6000, sampleCount = 36;
constexpr eIlluminationMode lights[] = {IlluminationMode_M0, IlluminationMode_M1, IlluminationMode_M2};

QString documentPath() {
    return QDir::home().filePath("chart.mxf");
}

// Built on first use and then shared as a constant. The saving benchmarks work on copies of it,
// made by Model.
const TestChartInfo& measuredChart() {
    static const TestChartInfo chart = [] {
        // Set before the chart is put together, because the chart takes its colour space from the
        // active workflow further down.
        TestedWorkflow::type = WorkflowType_PrinterProfilePro;
        TestedWorkflow::colorSpace = TestChartColorSpace_CMYK;
        constexpr int columns = 40, rows = 30;
        std::mt19937 random(7);
        std::uniform_real_distribution<double> reflectance(0.02, 0.9);
        QList<YKCT::Patch> patches;
        for (int i = 0; i < patchCount; ++i) {
            patches.append(YKCT::Patch());
            YKCT::Patch& patch = patches.last();
            patch.setIndex(i);
            // Patch 1234 lands on page 2, row 0, column 34. The 6000 patches fill five pages of
            // 1200.
            patch.location().page = i / (columns * rows) + 1;
            patch.location().row = i / columns % rows;
            patch.location().column = i % columns;
            QVector<double> inks(4);
            // Gives 0 to 100 in steps of 5.
            for (double& ink : inks)
                ink = 5 * (random() % 21);
            patch.addTargetColor(YKCT::CmykColorValue(inks));
            for (const eIlluminationMode light : lights) {
                QVector<double> samples(sampleCount);
                for (double& sample : samples)
                    sample = reflectance(random);
                patch.addMeasuredColor(light, new YKCT::SpectralColorValue(samples, CalibrationStandard_YKGA));
            }
        }
        TestChartInfo chart;
        chart.colorSpace = ActiveWorkflow::colorSpace;
        chart.measurementCalibration = CalibrationStandard_YKGA;
        chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
        return chart;
    }();
    return chart;
}

// As it comes from the instrument: a chart that was saved before keeps what it made for the engine.
struct Model final : MeasurementDocumentModel {
    // The member below is filled from the shared chart before this body runs. Detaching then gives
    // the copy a patch list of its own, so what a save leaves in it doesn't reach the shared chart
    // or the next model.
    Model() { chart.getTestChartPatches().detach(); }
    TestChartInfo& testChartInfo() override { return chart; }
    // Reports success and leaves the map as it was, so no attributes are added to the document.
    bool getCustomAttributes(AttributeMap&) override { return true; }
    void updateFromAttributeMap(const AttributeMap&) override {}

    TestChartInfo chart = measuredChart();
};

// Every save goes to the same path and replaces the document of the one before.
bool save(Model& model) {
    return Cxf3MeasurementFile::factory(documentPath(), true, CxfRelease_1_1)->save(model, {});
}

// Lets the other benchmarks make the document they need themselves, so each can run alone under a
// filter.
void saveOnce() {
    Model model;
    save(model);
}

// Answers an empty array if the file can't be opened.
QByteArray savedBytes() {
    QFile file(documentPath());
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void saveDocument(benchmark::State& state) {
    for (auto _ : state) {
        // A fresh model is needed for each save, since a used one would keep its prepared data and
        // make later rounds cheaper. Making and destroying it is kept out of the time; it lives on
        // the heap so that it can be destroyed inside the second pause.
        state.PauseTiming();
        auto model = std::make_unique<Model>();
        state.ResumeTiming();
        if (!save(*model))
            state.SkipWithError("not saved");
        state.PauseTiming();
        model.reset();
        state.ResumeTiming();
    }
    state.counters["MB"] = double(savedBytes().size()) / 1e6;
}
BENCHMARK(saveDocument)->Unit(benchmark::kMillisecond);

void saveNumbersAlone(benchmark::State& state) {
    saveOnce();
    const QByteArray document = savedBytes();
    std::mt19937 random(7);
    std::uniform_real_distribution<double> reflectance(0.02, 0.9);
    std::vector<double> numbers(patchCount * std::size(lights) * sampleCount);
    std::ranges::generate(numbers, [&] { return reflectance(random); });
    for (auto _ : state) {
        // Starts as the saved document and is overwritten from the front, so the file written has
        // the document's full size. Asking for writable data makes the real copy here, in each
        // round.
        QByteArray text = document;
        char* at = text.data();
        // The numbers are set end to end without separators. The limit of 32 characters applies to
        // one number, not to the buffer, so the document must be longer than all the digits
        // together.
        for (const double number : numbers)
            at = std::to_chars(at, at + 32, number, std::chars_format::general, 14).ptr;
        QFile file(QDir::home().filePath("numbers"));
        if (!file.open(QIODevice::WriteOnly) || file.write(text) != text.size())
            state.SkipWithError("not written");
    }
}
BENCHMARK(saveNumbersAlone)->Unit(benchmark::kMillisecond);

void loadDocument(benchmark::State& state) {
    saveOnce();
    for (auto _ : state) {
        eCxfReleasedVersion release = CxfRelease_None;
        TestChartInfo chart;
        // The patch count is checked too, so a load that succeeds with only part of the chart
        // doesn't pass as a valid time.
        if (!Cxf3MeasurementFile::readFactory(documentPath(), release)->load(chart, ActiveWorkflow::type) ||
            chart.getTotalNumberOfPatches() != patchCount)
            state.SkipWithError("not loaded");
    }
}
BENCHMARK(loadDocument)->Unit(benchmark::kMillisecond);

void loadNumbersAlone(benchmark::State& state) {
    saveOnce();
    for (auto _ : state) {
        // Read from disk in each round, because loadDocument has to read its file each time as
        // well.
        const QByteArray text = savedBytes();
        double sum = 0, number = 0;
        const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
        // Finds a digit, reads the number that begins there and continues behind it, so every
        // round of this loop moves forward. Digits in names and dates are included in the sum.
        for (const char* at = text.begin(); (at = std::find_if(at, text.end(), isDigit)) < text.end(); sum += number)
            at = std::from_chars(at, text.end(), number).ptr;
        benchmark::DoNotOptimize(sum);
    }
}
BENCHMARK(loadNumbersAlone)->Unit(benchmark::kMillisecond);

} // namespace
