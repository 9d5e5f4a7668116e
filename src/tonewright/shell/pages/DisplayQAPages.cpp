/*
 * Runs the verification of a display or projector against reference colours and passes the outcome
 * to a report page that belongs to AnalysisPages. The model works on the record taken from the
 * report's own model. The user picks a reference, a full-screen run shows instructions and
 * patches, and the measurement view then signals a record, which judge() hands to the report. The
 * readings count as unsaved until the report is saved or their average joins the trend file.
 */
#include "shell/pages/DisplayQAPages.h"

#include "analysis/DataAnalysisModel.h"
#include "analysis/DataAnalysisView.h"
#include "assets/AssetView.h"
#include "colour/MeasuredColorValue.h"
#include "display/measurement/DisplaySetupPageViews.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "display/options/DisplayModelFactory.h"
#include "display/verification/DisplayMeasureQAPatchesView.h"
#include "display/verification/DisplayQAMeasurementView.h"
#include "display/verification/DisplayQAModel.h"
#include "display/verification/DisplayQAReferenceView.h"
#include "display/verification/DisplayQATrendingFile.h"
#include "display/verification/DisplayQATrendsView.h"
#include "foundation/Logger.h"
#include "shell/MainFrame.h"
#include "shell/pages/AnalysisPages.h"
#include "widgets/ScreenPatchesPainter.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowView.h"

#include <QPushButton>

namespace {

// The report reads each list under one condition.
void judge(DataAnalysisView& report, const DisplayQAReferenceInfo& record) {
    // Filled in by measuredColorByIndex() and dereferenced below only after that call has
    // succeeded.
    YKCT::MeasuredColorValue* reference = nullptr;
    // The test for an empty list must come first, as first() may not be called on one. If there is
    // no reference colour to read, the report isn't touched at all.
    if (record.referencePatches.isEmpty() || !record.referencePatches.first().measuredColorByIndex(0, reference))
        return;
    // Both conditions are selected before the record is passed on, so that the report evaluates it
    // under them. Measured patches are emissive; the reference list takes the condition of its
    // first patch, which then stands for the whole list.
    report.model().selectWithoutAsking(DataSet_A, IlluminationMode_Emissive);
    report.model().selectWithoutAsking(DataSet_B, reference->measurementCondition());
    report.onDisplayQAMeasurements(record);
}

} // namespace

// _report refers to a view owned by the AnalysisPages object, which therefore has to outlive this
// group. Both full-screen pages draw with the same _painter, so it is made before them and
// destroyed after them. The vector passed to _run sets the order of the pages, instructions first,
// and its type can be deduced because both members are pointers to DisplayStepView.
DisplayQAPages::DisplayQAPages(const WindowParts& parts, const AnalysisPages& analysis)
    : _report(analysis.qaReport())
    , _model(std::make_unique<DisplayQAModel>(_report.model().getDisplayQAReferenceInfo()))
    , _instructionModel(std::make_unique<DisplayQAInstructionPageModel>(*_model, parts.displayModels.options()))
    , _painter(ScreenPatchesPainter::factory(&Logger::display()))
    , _instructionPage(std::make_unique<DisplayInstructionPageView>(_instructionModel.get(), _painter.get()))
    , _patchPage(std::make_unique<DisplayMeasureQAPatchesView>(*_model, _painter.get()))
    , _run(std::make_unique<FullScreenStackedWidget>(std::vector{_instructionPage.get(), _patchPage.get()}))
    , _referenceView(std::make_unique<DisplayQAReferenceView>(*_model))
    , _measurementView(std::make_unique<DisplayQAMeasurementView>(*_model, *_run))
    , _trendsView(std::make_unique<DisplayQATrendsView>(_model->record())) {
    // With &_report as context, Qt drops the connection when the report is destroyed. The lambda
    // captures the report itself and not this.
    QObject::connect(_measurementView.get(), &DisplayQAMeasurementView::sgDisplayQAMeasurements, &_report,
                     [&report = _report](const DisplayQAReferenceInfo& record) { judge(report, record); });
}

DisplayQAPages::~DisplayQAPages() = default;

// --- For the report

QString DisplayQAPages::standardName() const {
    return _referenceView->standardName();
}

// Read from the record, while the standard's name comes from the reference page.
QString DisplayQAPages::referenceName() const {
    return _model->record().referenceFile;
}

// The formula is stored beside the average, since Delta E values from different formulas can't be
// compared.
bool DisplayQAPages::addToTrendFile(const QString& displayHardwareId, double averageDeltaE, eDeltaEType formula) {
    const bool isAdded = DisplayQATrendingFile::addToTrendFile(displayHardwareId, {averageDeltaE, formula});
    // Passes on the outcome, so _unsavedWork also learns of a failed attempt.
    _unsavedWork.onSaved(isAdded);
    return isAdded;
}

PageGroup::Unsaved DisplayQAPages::unsavedWork() const {
    // Needs both a mark and readings: with an empty measuredPatches list the answer is Nothing,
    // even if a mark is left.
    return _unsavedWork.exists() && !_model->record().measuredPatches.isEmpty() ? Unsaved::Measurements
                                                                                : Unsaved::Nothing;
}

// --- Tables

QList<StepPage> DisplayQAPages::steps() const {
    const QList<eWorkflowStep> measurementSteps{WorkflowStep_DisplayQAMeasurement, WorkflowStep_ProjectorQAMeasurement};
    const QList<eWorkflowStep> referenceSteps{WorkflowStep_DisplayQAReference, WorkflowStep_ProjectorQAReference};
    // Reference and measurement each have two entries for one page, the projector's with its own
    // title and type. Only the reference page can load and save.
    return {
        {.steps = referenceSteps,
         .title = QT_TRANSLATE_NOOP("MainFrame", "Projector QA Reference"),
         .page = _referenceView.get(),
         .data = PageData::LoadSave,
         .types = {WorkflowType_ProjectorQA}},
        {referenceSteps, QT_TRANSLATE_NOOP("MainFrame", "Display QA Reference"), _referenceView.get(),
         PageData::LoadSave},
        {.steps = measurementSteps,
         .title = QT_TRANSLATE_NOOP("MainFrame", "Projector QA Measurement"),
         .page = _measurementView.get(),
         .data = PageData::None,
         .types = {WorkflowType_ProjectorQA}},
        {measurementSteps, QT_TRANSLATE_NOOP("MainFrame", "Display QA Measurement"), _measurementView.get(),
         PageData::None},
        {{WorkflowStep_Trending},
         QT_TRANSLATE_NOOP("MainFrame", "Display QA Trending"),
         _trendsView.get(),
         PageData::None},
    };
}

QList<WorkflowStart> DisplayQAPages::workflows() const {
    // Although the method is const, the lambda may change the report and the reference page, as
    // constness doesn't extend through a reference or a unique_ptr.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace, bool) {
        _report.setWorkflowType(type);
        _referenceView->initiateWorkflow();
    };
    // Projectors start at the display step too; steps() maps both reference steps to the same
    // page.
    return {{{WorkflowType_DisplayQA, WorkflowType_ProjectorQA}, WorkflowStep_DisplayQAReference, prepare}};
}

QList<Wire> DisplayQAPages::wires(const WindowParts& parts) {
    auto* const reference = _referenceView.get();
    auto* const measurement = _measurementView.get();
    auto* const referenceButton = parts.navigator->getDisplayQAReferenceButton();
    auto* const work = &_unsavedWork;
    // A newly selected reference goes to the measurement page and to the report, so neither keeps
    // working with the former one. In the other direction, sgBegun makes the reference page follow
    // its reference when measuring begins, and clearing the measurements is passed on to the
    // report.
    return {
        {FROM(sgMeasurementsDone, _run), TO(onMeasured, work)},
        {FROM(sgReportSaved, &_report), TO(onStored, work)},
        {FROM(sgWorkflowStepSetGreen, reference, measurement), TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgRebuildAssetView, reference), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgAnimateUpdate, reference), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgUpdateMetaInfo, reference), TO(onUpdateMetaInfo, referenceButton)},
        {FROM(sgEnableSaveButton, reference), TO(setEnabled, parts.saveButton)},

        {FROM(sgMeasurementDropped, referenceButton), TO(onMeasurementDropped, reference)},
        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, reference)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, reference)},

        {FROM(sgBegun, measurement), TO(followReference, reference)},
        {FROM(sgReferenceFileSelected, reference), TO(onUpdateView, measurement)},
        {FROM(sgReferenceFileSelected, reference), TO(onReferenceFileSelected, &_report)},
        {FROM(sgClearDisplayQAMeasurements, measurement), TO(onClearDisplayQAMeasurements, &_report)},
    };
}
