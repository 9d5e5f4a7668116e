/*
 * Replaces a chart in three steps: empty it, apply what the document states, then put in the
 * patches and settle the ink limit.
 */
#include "records/DocumentChart.h"

#include "records/TestChartInfo.h"

namespace {

bool hasInks(const TestChartInfo& chart) {
    return chart.colorSpace > TestChartColorSpace_RGB && chart.mostInk() > 0;
}

} // namespace

void takeDocumentChart(TestChartInfo& chart, const QList<YKCT::Patch>& patches, const AttributeMap& stated,
                       eWorkflowType workflow, eWorkflowStep step) {
    {
        // Keeps listeners from seeing a half-emptied chart; the signal at the end is sent once
        // both blockers are gone.
        const QSignalBlocker whileItChanges(chart);
        chart.clearSpotColorPatches();
        chart.setAmountOfColorCorrectionPatches(SpotColorCorrectionSize_None);
        chart.clearPatches();
        chart.image = {};
        chart.rowsPerPage.clear();
        chart.setTitleString({});
        chart.setPrintedTitle({});
    }
    chart.updateFromAttributeMap(stated, workflow, step);
    {
        const QSignalBlocker untilAllIsThere(chart);
        chart.setTestChartPatches(patches, YKCT::PatchCollection::PATCHES_ALL);
        constexpr int usualLimit = 300; // of a new chart
        // A stated limit wins. Otherwise a most ink of 312.7 gives 312, and a chart without inks
        // gets 300.
        if (!stated.contains(TestChartInfo::INK_LIMIT))
            chart.setInkLimit(hasInks(chart) ? int(chart.mostInk()) : usualLimit);
    }
    emit chart.sgTestChartUpdated();
}
