/*
 * Assembles the pages for checking a print with a control wedge around a single
 * ReferenceQASettingsModel. The measurement page is borrowed from the printer's group and the
 * report from the analysis group, so both groups must outlive this one. Measurement changes go to
 * the model, which then updates the wedge views and the measurement view and tells the report when
 * to clear its results. The step and workflow lists hand out plain pointers and callbacks into
 * this object, so they are of use only while it lives.
 */
#include "shell/pages/PrinterQualityPages.h"

#include "analysis/DataAnalysisView.h"
#include "assets/AssetView.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "printer/quality/ControlWedgeView.h"
#include "printer/quality/PatchWedgeView.h"
#include "printer/quality/ReferenceQASettingsModel.h"
#include "printer/quality/ReferenceQASettingsView.h"
#include "shell/MainFrame.h"
#include "shell/pages/AnalysisPages.h"
#include "shell/pages/PrinterPages.h"
#include "workflow/ModelFactory.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

// Members are initialized in the order the class declares them, whatever the order here. The
// report must precede the model, which takes the report's own model, and the model must precede
// the views and provisions, which are given it. Moving a declaration in the header can therefore
// break this constructor.
PrinterQualityPages::PrinterQualityPages(const WindowParts& parts, PrinterPages& printer, const AnalysisPages& analysis)
    : _printer(printer)
    , _report(analysis.qaReport())
    , _model(std::make_unique<ReferenceQASettingsModel>(parts.printerModels.testChart(),
                                                        parts.printerModels.printerQA(), _report.model()))
    , _patchWedgeView(std::make_unique<PatchWedgeView>(_model.get()))
    , _controlWedgeView(std::make_unique<ControlWedgeView>(printer.chartModel(), _model.get()))
    , _referenceView(std::make_unique<ReferenceQASettingsView>(_model.get()))
    , _forCharts(*_model)
    , _forDocuments(*_model) {}

// Defined here because the unique pointers need the complete view and model classes to delete
// them.
PrinterQualityPages::~PrinterQualityPages() = default;

QList<StepPage> PrinterQualityPages::steps() const {
    // The printer's group supplies the measurement page and is given the control wedge view to go
    // with it. What comes back is a local copy, so narrowing its types and replacing its handler
    // here leaves the printer's own step as it was.
    StepPage measurement = _printer.measurementStep(_controlWedgeView.get());
    measurement.types = {WorkflowType_PrinterQA};
    // The capture copies the old handler before the assignment replaces it, so show() runs the
    // printer's handler and not this one again. Both views have to be hidden before that call.
    measurement.onShow = [this, show = measurement.onShow] {
        // Else the wedge's page would hear no more of instruments as soon as the place is taken, also by the same page.
        _controlWedgeView->hide();
        _printer.measurementView()->hide();
        show();
    };
    // The texts are only marked for translation here, so whoever displays them must look them up
    // in the same "MainFrame" context. The designated members must keep the order in which
    // StepPage declares them. The reference step names no types and so keeps StepPage's default,
    // and it alone of the steps written out here takes imports.
    return {
        measurement,
        {.steps = {WorkflowStep_PatchSet},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Control Wedge"),
         .page = _patchWedgeView.get(),
         .data = PageData::None,
         .types = {WorkflowType_PrinterQA}},
        {.steps = {WorkflowStep_TestChart},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Wedge Layout"),
         .page = _controlWedgeView.get(),
         .data = PageData::None,
         .types = {WorkflowType_PrinterQA}},
        {.steps = {WorkflowStep_PrinterQAReference},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Reference"),
         .page = _referenceView.get(),
         .data = PageData::Import,
         .loadText = QT_TRANSLATE_NOOP("MainFrame", "Import Reference")},
    };
}

QList<WorkflowStart> PrinterQualityPages::workflows() const {
    // Runs when a workflow begins, not when the list is made. The report is shared with the
    // analysis group, so it is told the type each time, while the wedge type is set up only if
    // initialize is true. With false, the wedge type chosen before stays. The colour space is not
    // used.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace, bool initialize) {
        _printer.prepareChart(type, initialize);
        _report.setWorkflowType(type);
        if (initialize)
            _patchWedgeView->initializeControlWedgeType();
    };
    return {{{WorkflowType_PrinterQA}, WorkflowStep_PatchSet, prepare}};
}

// A changed reading shows how the pages work together: the measurement view sends
// sgReadingsChanged, the model takes it in onMeasurementChanged, and the model's sgUpdateView
// leads to onUpdateView in both wedge views and in the measurement view itself. As that view is
// both sender and receiver, its onUpdateView must not announce a change every time, or the signals
// could go round without end.
QList<Wire> PrinterQualityPages::wires(const WindowParts& parts) {
    MeasurementModel* const measurement = _printer.measurementModel();
    return {
        // --- The window
        {FROM(sgWorkflowStepSetGreen, _model, _patchWedgeView, _controlWedgeView),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, _referenceView), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgRebuildAssetView, _controlWedgeView, _referenceView), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgUpdateMetaInfo, _patchWedgeView), TO(onUpdateMetaInfo, parts.navigator->getPatchSetButton())},
        {FROM(sgUpdatePageNumInfo, _patchWedgeView, _controlWedgeView),
         TO(onUpdateMetaInfo, parts.navigator->getTestChartButton())},

        // --- Files
        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, _referenceView)},
        {FROM(sgMeasurementDropped, parts.navigator->getPrinterQAReferenceButton()),
         TO(onMeasurementDropped, _referenceView)},
        {FROM(sgPrinterQAInfoChanged, parts.workflow), TO(onPrinterQAWorkflowLoaded, &_report)},
        {FROM(sgPrinterQAInfoChanged, parts.workflow), TO(onPrinterQAInfoChanged, _model)},

        // --- The pages
        {FROM(sgControlWedgeLayoutDropped, _printer.chartModel()), TO(onControlWedgeMeasurementDropped, _model)},
        {FROM(sgControlWedgeMeasurementDropped, measurement), TO(onControlWedgeMeasurementDropped, _model)},
        {FROM(sgUpdateView, measurement), TO(onMeasurementChanged, _model)},
        {FROM(sgMeasurementFileLoaded, measurement), TO(onMeasurementFileLoaded, _model)},
        {FROM(sgReadingsChanged, _printer.measurementView()), TO(onMeasurementChanged, _model)},
        {FROM(sgWorkflowStepSetGreen, _printer.measurementView()), TO(onMeasurementChanged, _model)},
        {FROM(sgChartReaderLayoutChanged, _model), TO(setFeedraTestChartInfo, measurement)},
        {FROM(sgUpdateView, _model), TO(onUpdateView, _patchWedgeView, _controlWedgeView, _printer.measurementView())},
        {FROM(sgUpdatePatchWedgeView, _controlWedgeView), TO(onUpdateView, _patchWedgeView)},
        {FROM(sgResetReferenceChart, _model), TO(onClearResults, &_report)},
        {FROM(sgQAReferenceFileSelected, _model), TO(onQAReferenceFileSelected, &_report)},
        {FROM(sgFollowReference, &_report), TO(followReference, _referenceView)},
    };
}
