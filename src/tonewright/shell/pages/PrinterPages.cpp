/*
 * Holds the pages on which a printer's patches are chosen, laid out as a chart and measured, along
 * with the patch set editor. The patch set, chart and measurement models share one generator and
 * one test chart record, and the wires carry a change in one of them to the others. When a
 * workflow begins, its prepare function sets these models up before the pages are used. Whether
 * readings still need storing is kept in a single UnsavedWork, which PrinterProfilePages updates
 * too.
 */
#include "shell/pages/PrinterPages.h"

#include "assets/AssetView.h"
#include "printer/measurement/DefinePatchChartView.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "printer/measurement/PindleMeasurementModel.h"
#include "printer/patchsets/EasyModePrinterSelectView.h"
#include "printer/patchsets/PatchSetEditorModel.h"
#include "printer/patchsets/PatchSetEditorView.h"
#include "printer/patchsets/PatchSetModel.h"
#include "printer/patchsets/PatchSetView.h"
#include "shell/MainFrame.h"
#include "vocabulary/ActiveWorkflow.h"
#include "vocabulary/BasicWorkflows.h"
#include "workflow/ModelFactory.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QPushButton>

namespace {

// Either kind of model gets the same generator and records, so callers needn't know which one they
// hold. The generator is passed as a bare pointer and must outlive the model; the order of the
// members sees to that.
std::unique_ptr<MeasurementModel> makeMeasurementModel(TestChartWrapper* generator, ModelFactory& records) {
    if (Customization::isTrellan())
        return std::make_unique<PindleMeasurementModel>(generator, records.testChart(), &records.printerQA());
    return std::make_unique<MeasurementModel>(generator, records.testChart(), &records.printerQA());
}

// Basic workflows choose the instrument on their first page, and these two measure charts from elsewhere.
bool hasChartStep(eWorkflowType type) {
    return !isBasicPrinterWorkflow(type) && type != WorkflowType_MeasureChart &&
           type != WorkflowType_MeasureReferenceChart;
}

} // namespace

// Members are initialized in the order of their declaration, whatever the order here: first the
// generator, then the models that take it, then the views that take the models. The provisions
// come last because they refer to objects that must exist by then.
PrinterPages::PrinterPages(const WindowParts& parts)
    : _chartGenerator(std::make_unique<TestChartWrapper>())
    , _patchSetModel(std::make_unique<PatchSetModel>(_chartGenerator.get(), parts.printerModels.testChart()))
    , _chartModel(std::make_unique<TestChartModel>(_chartGenerator.get(), parts.printerModels.testChart()))
    , _editorModel(std::make_unique<PatchSetEditorModel>())
    , _patchSetView(std::make_unique<PatchSetView>(_patchSetModel.get()))
    , _chartView(std::make_unique<TestChartView>(_chartModel.get()))
    , _easyView(std::make_unique<EasyModePrinterSelectView>(_patchSetModel.get(), _chartModel.get()))
    , _editorView(std::make_unique<PatchSetEditorView>(_editorModel.get()))
    , _measurementModel(makeMeasurementModel(_chartGenerator.get(), parts.printerModels))
    , _measurementView(std::make_unique<MeasurementWidgetForm>(parts.printerModels.testChart()))
    , _defineChartView(std::make_unique<DefinePatchChartView>())
    , _forOptimizations(*_patchSetModel)
    , _forDocuments(*_measurementModel)
    , _forWorkflows(*_measurementView)
    , _forMeasuringWorkflows(*_defineChartView) {}

// Defaulted here rather than in the header, where the models and views are only declared: a
// unique_ptr needs the complete type to delete its object.
PrinterPages::~PrinterPages() = default;

// --- Steps, workflows

QList<StepPage> PrinterPages::steps() const {
    // Define Chart has two rows for one page. The first is for WorkflowType_MeasureReferenceChart
    // alone and offers import; the second names no workflows, so PageGroups gives it all those of
    // the group, the reference chart's included. Both then fit that workflow, and the narrower row
    // has to stay above the general one.
    return {
        {.steps = {WorkflowStep_EasyModePrinterSelect},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Printer"),
         .page = _easyView.get()},
        {.steps = {WorkflowStep_PatchSet},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Patch Set"),
         .page = _patchSetView.get()},
        {.steps = {WorkflowStep_TestChart},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Test Chart"),
         .page = _chartView.get()},
        measurementStep(_chartView.get()),
        {.steps = {WorkflowStep_DefineChart},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Define Chart"),
         .page = _defineChartView.get(),
         .data = PageData::Import,
         .types = {WorkflowType_MeasureReferenceChart}},
        {.steps = {WorkflowStep_DefineChart},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Define Chart"),
         .page = _defineChartView.get(),
         .data = PageData::None},
        {.steps = {WorkflowStep_PatchSetEditor},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Patch Set Editor"),
         .page = _editorView.get(),
         .data = PageData::LoadSave,
         .hasBack = false},
    };
}

// The chart view is a parameter so that another group can have the measurement page follow its own
// charts instead of the ones here. The step keeps bare pointers to that view and to this group, so
// both must live as long as the step is in use.
StepPage PrinterPages::measurementStep(TestChartView* charts) const {
    return {.steps = {WorkflowStep_Measurement},
            .title = QT_TRANSLATE_NOOP("MainFrame", "Measurement"),
            .page = _measurementView.get(),
            .onShow = [this, charts] {
                // The workflow is looked up each time the page is shown, not when the steps are
                // listed, so one row serves workflows with and without a chart step. Those without
                // one keep the instrument they have.
                if (hasChartStep(ActiveWorkflow::type))
                    charts->adoptInstrumentsFor(_measurementView.get());
                // Runs for every workflow, and after the instruments were adopted, so that the
                // device view is brought up to date with them.
                _measurementView->onUpdateDeviceView();
            }};
}

// Sets the three models up for a workflow. Both hold flags are assigned on each call, so a
// workflow that isn't basic also lifts what a basic one before it has set. They come first, since
// the calls below could otherwise already cause drawing. Only the patch set and measurement models
// are told whether to initialize; the chart model just takes the new type.
void PrinterPages::prepareChart(eWorkflowType type, bool initialize) const {
    // The pages of basic workflows have more to settle before a chart is worth drawing.
    _patchSetModel->holdUpdates = _chartModel->blockPatchesViewUpdate = isBasicPrinterWorkflow(type);
    _patchSetModel->initiateWorkflow(initialize);
    _chartModel->setWorkflowType();
    // The measurement model gets its type before it is initialized, and after the patch set model
    // was initiated, as both work on the same test chart record.
    _measurementModel->setWorkflowType();
    _measurementModel->initializeWorkflow(initialize);
}

QList<WorkflowStart> PrinterPages::workflows() const {
    // The colour space is dropped here; for the profile workflows PrinterProfilePages has a
    // prepare function of its own that uses it.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace, bool initialize) {
        prepareChart(type, initialize);
    };
    // A chart from elsewhere has no patch set to initiate, so only the colour space is noted in
    // the current model's chart info. It captures nothing and doesn't touch the hold flags.
    const auto prepareOwnChart = [](eWorkflowType, TestChartColorSpace space, bool) {
        MeasurementModel::current().testChartInfo().colorSpace = space;
    };
    // The five profile workflows have a row in PrinterProfilePages as well, without a first step;
    // the first step is settled here. The patch set editor needs no preparation.
    return {
        {{WorkflowType_PrinterProfileEasy}, WorkflowStep_EasyModePrinterSelect, prepare},
        {{WorkflowType_PrinterProfilePro, WorkflowType_PrinterProfileOptimization, WorkflowType_PrinterProfileOBC,
          WorkflowType_PrinterProfileLinearization},
         WorkflowStep_PatchSet,
         prepare},
        {{WorkflowType_MeasureChart, WorkflowType_MeasureReferenceChart}, WorkflowStep_DefineChart, prepareOwnChart},
        {{WorkflowType_PatchSetEditor}, WorkflowStep_PatchSetEditor},
    };
}

PageGroup::Unsaved PrinterPages::unsavedWork() const {
    // A sheet counts once it is read, but a run isn't to be lost without a word, either.
    const bool isUnsaved = _unsavedWork.exists() || _measurementView->isReadingSheet();
    // Both must hold: something is unsaved or being read, and the chart has at least one measured
    // colour. Otherwise the patch set editor is asked. Only one answer can be given, so with
    // readings and edited patches both unsaved, the readings win and the patches go unmentioned.
    if (isUnsaved && MeasurementModel::current().testChartInfo().hasAtLeastOneMeasuredColor())
        return Unsaved::Measurements;
    return _editorModel->isUnsaved() ? Unsaved::Patches : Unsaved::Nothing;
}

// Clears both marks, though unsavedWork() names only one at a time; otherwise the patches would
// come up as soon as the readings were forgotten. A sheet that is still being read counts as
// before, since the view is asked afresh each time.
void PrinterPages::forgetUnsavedWork() {
    _unsavedWork.onStored();
    _editorModel->onStored();
}

// --- Wiring

QList<Wire> PrinterPages::wires(const WindowParts& parts) {
    // Can't be const like most of its parts, because measuringWires() hands out a pointer to
    // _unsavedWork through which it is changed.
    return feedbackWires(parts) + fileWires(parts) + pageWires(parts) + measuringWires(parts);
}

// What the pages and the window around them tell each other.
QList<Wire> PrinterPages::feedbackWires(const WindowParts& parts) const {
    const WorkflowView& navigator = *parts.navigator;
    // A signal doesn't always lead to the button of the page that sends it: the page count goes to
    // the Test Chart button even when it comes from the patch set page, as a different set of
    // patches can fill a different number of sheets. The save button follows the patch set editor
    // alone.
    return {
        {FROM(sgRebuildAssetView, _patchSetView, _chartView, _editorView), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgWorkflowStepSetGreen, _patchSetView, _chartView, _easyView),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, _patchSetModel, _chartModel, _editorModel), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgEnableSaveButton, _editorView), TO(setEnabled, parts.saveButton)},
        {FROM(sgEnableWorkflowButton, _patchSetView, _chartView), TO(onEnableWorkflowButton, parts.window)},
        {FROM(sgUpdateMetaInfo, _patchSetView), TO(onUpdateMetaInfo, navigator.getPatchSetButton())},
        {FROM(sgUpdatePageNumInfo, _patchSetView, _chartView), TO(onUpdateMetaInfo, navigator.getTestChartButton())},
        {FROM(sgUpdateMetaInfo, _editorView), TO(onUpdateMetaInfo, navigator.getPatchSetEditorButton())},
        {FROM(sgUpdateWriteProtection, _patchSetModel), TO(onUpdateWriteProtection, parts.window)},
        {FROM(sgLockButtonToggled, parts.window), TO(onLockButtonToggled, _patchSetView)},
        {FROM(sgHelpButtonClicked, parts.window), TO(onHelpButtonClicked, _patchSetView)},
    };
}

// Files that come to a step, or are loaded and saved.
QList<Wire> PrinterPages::fileWires(const WindowParts& parts) const {
    auto* const patchSetButton = parts.navigator->getPatchSetButton();
    auto* const chartButton = parts.navigator->getTestChartButton();
    auto* const editorButton = parts.navigator->getPatchSetEditorButton();
    // Each button's drops go to the view of its own step, although the signals share their names.
    // Import and save are different: the window's signal goes to all three views, and nothing in
    // these rows picks out the page that is shown.
    return {
        {FROM(sgPatchSetDropped, patchSetButton), TO(onPatchSetDropped, _patchSetView)},
        {FROM(sgIccProfileDropped, patchSetButton), TO(onProfileDropped, _patchSetView)},
        {FROM(sgTestChartDropped, chartButton), TO(onTestChartDropped, _chartView)},
        {FROM(sgIccProfileDropped, chartButton), TO(onProfileDropped, _chartView)},
        {FROM(sgPatchSetDropped, editorButton), TO(onPatchSetDropped, _editorView)},
        {FROM(sgIccProfileDropped, editorButton), TO(onProfileDropped, _editorView)},

        {FROM(sgSaveWorkFlow, parts.window), TO(finishEditing, _patchSetView)},
        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, _patchSetView, _chartView, _editorView)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, _patchSetView, _chartView, _editorView)},
    };
}

// What the pages tell each other.
QList<Wire> PrinterPages::pageWires(const WindowParts& parts) const {
    // The patch set and chart models are wired both ways: sgGenerateTestChartPixmap leads from the
    // first to the second and sgTestChartInfoUpdated leads back. Take care when changing either
    // slot: one that answers with the signal leading back can set the two going in a circle.
    return {
        {FROM(sgInitializePatches, parts.workflow), TO(onInitializePatches, _patchSetModel)},
        {FROM(sgWorkFlowTypeChangedUpdateView, parts.workflow), TO(onWorkflowBegun, _easyView)},
        {FROM(sgCheckForSaved, parts.workflow), TO(onCheckForSaved, _chartModel)},
        {FROM(sgGenerateTestChartPixmap, _patchSetModel), TO(onUpdateViewAndControls, _chartModel)},
        {FROM(sgTestChartInfoUpdated, _chartModel), TO(onTestChartInfoUpdated, _patchSetModel)},
        {FROM(sgOptimizeProfileLoaded, _chartModel), TO(onOptimizeProfileLoaded, _patchSetModel)},
        {FROM(sgUpdateColorGroupsView, _chartModel), TO(onUpdateColorGroupsView, _patchSetView)},
    };
}

QList<Wire> PrinterPages::measuringWires(const WindowParts& parts) {
    auto* const measurementButton = parts.navigator->getMeasurementButton();
    // The wires at the end of the list keep this up to date: a measurement taken marks work as
    // unsaved, while storing it, or saving or loading a workflow, reports where it now stands.
    // Storing from the measurement page and from the Define Chart page go to different slots, so
    // they mustn't be merged into one row.
    auto* const work = &_unsavedWork;
    // The two rows for sgReadingsKept belong in this order: the condition and choices are recorded
    // first, and then the measurement model sends its own sgUpdateView. Qt calls the slots of a
    // signal in the order they were connected, so swapping them would refresh the listeners,
    // PrinterProfilePages' models among them, before the record is right.
    return {
        {FROM(sgRebuildAssetView, _measurementView, _defineChartView), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgWorkflowStepSetGreen, _measurementView, _defineChartView), TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, _measurementModel), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgEnableIterativeWorkflow, _measurementView), TO(onEnableIterativeWorkflow, parts.navigator)},
        {FROM(sgEnableWorkflowButton, _measurementView), TO(onEnableWorkflowButton, parts.window)},
        {FROM(sgMeasurementInProgress, _measurementView), TO(onLockUI, parts.window)},
        {FROM(sgShowPatchViewerPage, _measurementView), TO(showPatchViewerPage, parts.window)},

        {FROM(sgMeasurementDropped, measurementButton, parts.navigator->getDefineMeasurementButton()),
         TO(onMeasurementDropped, _measurementView)},
        {FROM(sgMeasurementsDropped, measurementButton), TO(onMeasurementsDropped, _measurementView)},
        {FROM(sgIccProfileDropped, measurementButton), TO(onProfileDropped, _measurementView)},
        {FROM(sgDefineChartDropped, parts.navigator->getDefineChartButton()),
         TO(onDefineChartDropped, _defineChartView)},
        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, _measurementView, _defineChartView)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, _measurementView)},

        {FROM(sgJumpToWorkflowStep, parts.workflow), TO(onWorkflowLoaded, _measurementView)},
        {FROM(sgUpdateDeviceView, _defineChartView), TO(onUpdateDeviceView, _measurementView)},
        {FROM(sgGenerateTestChartPixmap, _patchSetModel), TO(onUpdateViewAndControls, _measurementModel)},
        {FROM(sgReadingsKept, _patchSetModel), TO(recordConditionAndChoices, _measurementModel)},
        {FROM(sgReadingsKept, _patchSetModel), TO(sgUpdateView, _measurementModel)},
        {FROM(sgTestChartInfoUpdated, _chartModel), TO(onUpdateViewAndControls, _measurementModel)},
        {FROM(sgTestChartInfoUpdated, _chartModel), TO(onUpdateView, _measurementView)},
        {FROM(sgTestChartInfoUpdated, _measurementModel), TO(onTestChartInfoUpdated, _patchSetModel, _chartModel)},
        {FROM(sgWorkflowLoaded, _measurementModel), TO(onWorkflowLoaded, _patchSetModel)},
        {FROM(sgUpdateColorGroupsView, _measurementModel), TO(onUpdateColorGroupsView, _patchSetView)},

        {FROM(sgMeasurementTaken, _measurementView), TO(onMeasured, work, _easyView)},
        {FROM(sgMeasurementsStored, _measurementView), TO(onStored, work)},
        {FROM(sgMeasurementsStored, _defineChartView), TO(onStoredOnlyIn, work)},
        {FROM(sgStoredIn, _measurementView), TO(onStoredIn, work)},
        {FROM(sgWorkflowSaved, parts.workflow), TO(onWorkflowSaved, work)},
        {FROM(sgWorkflowLoaded, parts.workflow), TO(onWorkflowLoaded, work)},
    };
}
