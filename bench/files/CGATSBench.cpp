// Spectral measurements to CGATS text and back, by the number of patches.

#include "colour/CmykColorValue.h"
#include "colour/SpectralColorValue.h"
#include "files/cgats/CGATSChromaforgeFile.h"
#include "records/TestChartInfo.h"

#include <benchmark/benchmark.h>

#include <QDir>

namespace {

// Builds a chart with 30 by 30 patches to a page, each with a CMYK target and one M1 spectrum, all
// derived from the patch's index.
TestChartInfo measuredChart(int count) {
    constexpr int side = 30;
    QList<YKCT::Patch> patches;
    for (int i = 0; i < count; ++i) {
        YKCT::Patch patch;
        // Pages count from 1, rows and columns from 0. Patch 1000 lands on page 2, row 3, column
        // 10.
        patch.location().page = i / (side * side) + 1;
        patch.location().row = i / side % side;
        patch.location().column = i % side;
        patch.addTargetColor(YKCT::CmykColorValue(QVector<double>(4, i % 100)));
        // All 36 samples of a patch are equal. Dividing by 997.0 and not by 997 keeps the
        // fraction: patch 1000 gets 3 / 997, about 0.003, and the value stays below 1.
        patch.addMeasuredColor(IlluminationMode_M1, new YKCT::SpectralColorValue(QVector<double>(36, i % 997 / 997.0),
                                                                                 CalibrationStandard_YKGA));
        patches += patch;
    }
    TestChartInfo chart;
    chart.setCorePatches(patches);
    chart.setNumberColumns(side);
    chart.measurementCalibration = CalibrationStandard_YKGA;
    return chart;
}

// The name given here is chart.txt, while loadSpectra reads chart_M1.txt, so the two depend on the
// writer adding the condition to the name.
bool save(const TestChartInfo& chart) {
    return CGATSChromaforgeSpectralFile().saveCGATSMeasurements(QDir::home().filePath("chart.txt"), chart,
                                                                IlluminationMode_M1);
}

// The chart is made before the loop; each round writes the same file again.
void saveSpectra(benchmark::State& state) {
    const TestChartInfo chart = measuredChart(int(state.range()));
    for (auto _ : state) {
        if (!save(chart))
            state.SkipWithError("not saved");
    }
}
BENCHMARK(saveSpectra)->Arg(600)->Arg(6000)->Arg(60000)->Unit(benchmark::kMillisecond);

void loadSpectra(benchmark::State& state) {
    // Writes the file for this number of patches first, so the benchmark doesn't depend on
    // saveSpectra having run.
    save(measuredChart(int(state.range())));
    const QString path = QDir::home().filePath("chart_M1.txt");
    for (auto _ : state) {
        // Options and chart are new in each round, so nothing loaded earlier is carried over. The
        // options are handed to the factory that picks the reader.
        CGATSOptionsInfo options;
        TestChartInfo chart;
        if (CGATSFile::readFactory(path, &options)->load(path, &chart) != CGATSLoad_Loaded)
            state.SkipWithError("not loaded");
    }
}
BENCHMARK(loadSpectra)->Arg(600)->Arg(6000)->Arg(60000)->Unit(benchmark::kMillisecond);

} // namespace
