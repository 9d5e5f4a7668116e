// Two sets of spectral patches in different order: matched, converted, drawn as tiles and judged; and judged again
// by another formula.

#include "analysis/DataAnalysisModel.h"
#include "analysis/MeasurementDetailModel.h"
#include "analysis/PatchCompareScene.h"
#include "analysis/Press.h"
#include "analysis/QADataReportWriter.h"
#include "analysis/QualityStandards.h"
#include "records/DisplayQAReferenceInfo.h"
#include "records/PrinterQAInfo.h"
#include "records/TestChartInfo.h"

#include <benchmark/benchmark.h>

#include <random>

namespace {

// Both sets print the same kind of chart with count patches, but b is printed with magenta at 0.8,
// so matched patches have differences to judge.
struct Sets {
    explicit Sets(int count)
        : a(Press().print(chartOf(count)))
        , b(Press{.magenta = 0.8}.print(chartOf(count))) {
        // The default seed gives the same shuffle in every run. Patches of a and b no longer share
        // a position, so the pairs have to be found.
        std::shuffle(b.begin(), b.end(), std::mt19937());
    }

    // Both sets are assigned afresh from a and b, so each call starts from the shuffled order
    // whatever an earlier call did to the model's sets. The comparison starts with the 1976
    // formula, which changeFormula replaces.
    std::unique_ptr<MeasurementDetailModel> match() {
        model.getDataSet(DataSet_A) = a;
        model.getDataSet(DataSet_B) = b;
        DataAnalysisModel::acceptDataSetForComparison(model.getDataSet(DataSet_A), model.getDataSet(DataSet_B));
        LabDataMapper converter;
        converter.setMeasurementCondition(IlluminationMode_M0);
        using Side = MeasurementDetailModel::Side;
        return std::make_unique<MeasurementDetailModel>(Side{model.getDataSet(DataSet_A), converter},
                                                        Side{model.getDataSet(DataSet_B), converter}, DeltaEType_1976);
    }
    void judge(MeasurementDetailModel& comparison) {
        benchmark::DoNotOptimize(criteria.judge(comparison));
        comparison.addPatchAnnotations();
    }

    Patches a, b;
    TestChartInfo chart;
    PrinterQAInfo print;
    DisplayQAReferenceInfo display;
    // Members are initialised in the order they are declared, so chart, print and display must
    // stay above the model that is built from them.
    DataAnalysisModel model{chart, print, display};
    StandardCriteria criteria = *QualityStandards::forWedge(ControlWedgeType_UgraFograV3AED);
};

// Printing and shuffling happen before the loop and aren't timed. A round covers the matching, the
// drawing into a new scene and the judging, and also the destruction of scene and comparison at
// its end.
void matchAndJudge(benchmark::State& state) {
    Sets sets(state.range(0));
    for ([[maybe_unused]] auto _ : state) {
        const auto comparison = sets.match();
        PatchCompareScene scene;
        scene.drawPatches(*comparison, ePatchLayoutChartPages);
        sets.judge(*comparison);
    }
}
BENCHMARK(matchAndJudge)->Arg(1500)->Arg(3000)->Arg(6000)->Iterations(3)->Unit(benchmark::kMillisecond);

// The sets are matched once, outside the timing, so a round measures only the setting of the
// formula and the judging that follows it.
void changeFormula(benchmark::State& state) {
    Sets sets(state.range(0));
    const auto comparison = sets.match();
    for ([[maybe_unused]] auto _ : state) {
        comparison->setDeltaE(DeltaEType_2000);
        sets.judge(*comparison);
    }
}
BENCHMARK(changeFormula)->Arg(1500)->Arg(3000)->Arg(6000)->Iterations(3)->Unit(benchmark::kMillisecond);

void writePdf(benchmark::State& state) {
    Sets sets(state.range(0));
    const auto comparison = sets.match();
    // Judged once before the loop, so the writer gets a comparison that already has its verdict
    // and the timing holds the export alone. The writer keeps a pointer to the criteria in sets,
    // which must therefore outlive it.
    sets.criteria.judge(*comparison);
    const QADataReportWriter writer{.title = "Verification Print", .facts = {}, .criteria = &sets.criteria};
    for ([[maybe_unused]] auto _ : state)
        benchmark::DoNotOptimize(writer.exportToPDF(*comparison));
}
BENCHMARK(writePdf)->Arg(1500)->Arg(6000)->Iterations(1)->Unit(benchmark::kMillisecond);

} // namespace
