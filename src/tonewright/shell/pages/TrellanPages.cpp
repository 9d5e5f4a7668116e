/*
 * Adds two alternative first pages for the printer maker's workflows and leaves the rest to the
 * chart and profile groups. Both views work on the chart group's models, so a choice made here
 * acts on the same data the later pages use.
 */
#include "shell/pages/TrellanPages.h"

#include "printer/patchsets/PindleTestChartView.h"
#include "printer/patchsets/TrellanCalTestChartView.h"
#include "shell/pages/PrinterPages.h"
#include "shell/pages/PrinterProfilePages.h"
#include "workflow/WorkflowView.h"

// Both groups are kept by reference and the views receive the chart group's models, so those
// groups must outlive this one.
TrellanPages::TrellanPages(const WindowParts&, PrinterPages& charts, PrinterProfilePages& profiles)
    : _charts(charts)
    , _profiles(profiles)
    , _pindleView(std::make_unique<PindleTestChartView>(charts.patchSetModel(), charts.chartModel()))
    , _calibrationView(std::make_unique<TrellanCalTestChartView>(charts.patchSetModel(), charts.chartModel())) {}

TrellanPages::~TrellanPages() = default;

// Both pages claim the same step, and only their types tell them apart:
// WorkflowType_TrellanCalibration leads to the calibration view, the two Pindle types to the
// other. A type must not stand in both lists.
QList<StepPage> TrellanPages::steps() const {
    return {
        {.steps = {WorkflowStep_EasyModePrinterSelect},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Printer"),
         .page = _pindleView.get(),
         .types = {WorkflowType_PindlePrinter, WorkflowType_PindlePostScriptPrinter}},
        {.steps = {WorkflowStep_EasyModePrinterSelect},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Printer"),
         .page = _calibrationView.get(),
         .types = {WorkflowType_TrellanCalibration}},
    };
}

QList<WorkflowStart> TrellanPages::workflows() const {
    // The chart is prepared before the profile that builds on it. Only the chart's part depends on
    // initialize.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace space, bool initialize) {
        _charts.prepareChart(type, initialize);
        _profiles.prepareProfile(type, space);
    };
    return {{{WorkflowType_TrellanCalibration, WorkflowType_PindlePostScriptPrinter, WorkflowType_PindlePrinter},
             WorkflowStep_EasyModePrinterSelect,
             prepare}};
}

QList<Wire> TrellanPages::wires(const WindowParts& parts) {
    return {{FROM(sgWorkflowStepSetGreen, _pindleView, _calibrationView), TO(onWorkflowStepSetGreen, parts.navigator)}};
}
