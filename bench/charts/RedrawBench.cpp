/*
 * Times how long the chart page takes to follow a change of the measuring device, for several
 * colour spaces and paper sizes. The workflow is set first, then a patch set is generated into the
 * chart that the model and the page share. Each round changes the device in the model and repaints
 * the page.
 */
#include "printer/charts/TestChartView.h"
#include "support/TestedWorkflow.h"

#include <benchmark/benchmark.h>

namespace {

// From a changed control to the painted page, with 6,000 patches. Arguments: colour space, paper.
void redrawChart(benchmark::State& state) {
    TestedWorkflow::type = WorkflowType_PrinterProfilePro;
    TestedWorkflow::colorSpace = TestChartColorSpace(state.range(0));
    TestChartWrapper wrapper;
    TestChartInfo chart;
    TestChartModel model(&wrapper, chart);
    model.setWorkflowType();
    // The colour space serves as an offset from the RGB chart type, so both enumerations must list
    // the colour spaces in the same order.
    if (!wrapper.generatePatchSet(TestChartType(TestChartType_RGBVariable + state.range(0)), 50, 6000, &chart))
        return state.SkipWithError("no patches");
    TestChartView page(&model);
    page.resize(1400, 900);
    page.show();
    model.setPaperFormat(PaperFormat(state.range(1)));
    bool table = false;
    for ([[maybe_unused]] auto _ : state) {
        // Switches between two devices, so no round sets the value that is already there.
        model.setMeasurementDevice((table = !table) ? MeasurementDevice_Gantrel : MeasurementDevice_Sondor2);
        // Paints at once instead of posting an event, so the painting falls within the round.
        page.repaint();
    }
}
BENCHMARK(redrawChart)
    ->ArgsProduct({{TestChartColorSpace_RGB, TestChartColorSpace_CMYK, TestChartColorSpace_CMYKPlus4},
                   {PaperFormat_A4, PaperFormat_A2}})
    ->Iterations(10)
    ->Unit(benchmark::kMillisecond);

} // namespace
