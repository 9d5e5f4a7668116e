/*
 * Takes the measurement through two charts that share one record. When the first chart is
 * finished, startSecondChart() fills the record with newly generated patches and moves the
 * measured ones to _firstChart. As long as that list is filled, no further chart is started, and
 * chartForProfile() returns both lists joined instead of the record alone.
 */
#include "printer/measurement/PindleMeasurementModel.h"

#include "printer/charts/PindleChartGenerator.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"

using YKCT::Patch;

PindleMeasurementModel::PindleMeasurementModel(TestChartWrapper* wrapper, TestChartInfo& chart,
                                               const PrinterQAInfo* quality)
    : MeasurementModel(wrapper, chart, quality) {
    connect(&chart, &TestChartInfo::sgTestChartUpdated, this, [this] { _firstChart.clear(); });
}

void PindleMeasurementModel::finalizeMeasurement() {
    MeasurementModel::finalizeMeasurement();
    const bool isFirst = _firstChart.isEmpty() && isPindleWorkflow(ActiveWorkflow::type) &&
                         _testChartInfo.getMeasurementDevice() == MeasurementDevice_TrellanMeter;
    if (isFirst && startSecondChart())
        onTestChartInfoUpdated();
}

// Where that fails, the first chart stays and is good for a profile.
bool PindleMeasurementModel::startSecondChart() {
    const QList<Patch> measured = _testChartInfo.getTestChartPatches();
    QList<Patch> patches;
    if (!PindleChartGenerator::generateOptimizedTestChart(ActiveWorkflow::colorSpace, measured, patches))
        return false;
    // The copy in measured was taken before this call, which puts new, unread patches in the place
    // of the measured ones.
    _testChartInfo.setGeneratedPatches(patches);
    _testChartInfo.setTitleString(tr("Second Chart %1 Patches").arg(patches.size()));
    _firstChart = measured;
    initializeTestChart();
    return true;
}

TestChartInfo& PindleMeasurementModel::chartForProfile() {
    if (_firstChart.isEmpty())
        return _testChartInfo;
    QList<Patch> patches = _firstChart + _testChartInfo.getTestChartPatches();
    for (int index = 0; index < patches.size(); ++index) {
        // The second list goes on counting: after 100 first patches its own begin at index 100, so
        // no index comes twice.
        patches[index].setIndex(index);
        patches[index].location().init(); // they are of two sheets
    }
    _bothCharts = _testChartInfo;
    _bothCharts.setCorePatches(patches);
    return _bothCharts;
}

#include "moc_PindleMeasurementModel.cpp"
