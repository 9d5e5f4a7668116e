/*
 * Holds the pages that turn a measured chart into a printer profile, from linearization to the
 * finished ICC profile, and the Swatchbay proof. They go on from the chart and measurement models
 * of PrinterPages, which must outlive this group. Changes to patches, readings, lighting and
 * settings all run to the profile model's onInputChanged(). Work that takes several pages, such as
 * opening a profile or starting the next workflow with a result, is done by the slots here.
 * Unsaved readings are tracked in two places, the chart's UnsavedWork and the OBC model, and both
 * must be told when something is stored.
 */
#include "shell/pages/PrinterProfilePages.h"

#include "assets/AssetView.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "printer/charts/TestChartView.h"
#include "printer/measurement/MeasurementModel.h"
#include "printer/measurement/MeasurementWidgetForm.h"
#include "printer/patchsets/PatchSetModel.h"
#include "printer/patchsets/PatchSetView.h"
#include "printer/proof/HoleySwatchModel.h"
#include "printer/proof/HoleySwatchView.h"
#include "printer/settings/CreateProfileWorkflowModel.h"
#include "printer/settings/LightingParametersModel.h"
#include "printer/settings/LightingParametersView.h"
#include "printer/settings/LinearizationModel.h"
#include "printer/settings/LinearizationView.h"
#include "printer/settings/OBCParametersModel.h"
#include "printer/settings/OBCParametersView.h"
#include "printer/settings/PrinterIccProfileModel.h"
#include "printer/settings/PrinterIccProfileView.h"
#include "printer/settings/PrinterProfileSettingsModel.h"
#include "printer/settings/PrinterProfileSettingsView.h"
#include "shell/MainFrame.h"
#include "shell/pages/PrinterPages.h"
#include "vocabulary/ActiveWorkflow.h"
#include "workflow/MismatchQuestion.h"
#include "workflow/ModelFactory.h"
#include "workflow/UnsavedWorkKeeper.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

// Delegates so that printerRecords() is asked once and the models below are all built from the
// same set.
PrinterProfilePages::PrinterProfilePages(const WindowParts& parts, PrinterPages& charts)
    : PrinterProfilePages(parts, charts, parts.printerModels.printerRecords()) {}

// Each model gets only the records it works on, and some share one: records.lighting goes to the
// lighting model and to the settings model, records.chart to the linearization, OBC and settings
// models. A model given another record would no longer see what its neighbours do.
PrinterProfilePages::PrinterProfilePages(const WindowParts& parts, PrinterPages& charts, const PrinterRecords& records)
    : _window(parts.window)
    , _charts(charts)
    , _workflowFiles(std::make_unique<CreateProfileWorkflowModel>(records))
    , _linearizationModel(std::make_unique<LinearizationModel>(records.chart))
    , _obcModel(std::make_unique<OBCParametersModel>(records.chart, records.obc))
    , _lightingModel(std::make_unique<LightingParametersModel>(records.lighting))
    , _settingsModel(std::make_unique<PrinterProfileSettingsModel>(records.settings, records.chart, records.lighting))
    , _profileModel(std::make_unique<PrinterIccProfileModel>(records))
    , _proofModel(std::make_unique<HoleySwatchModel>())
    , _linearizationView(std::make_unique<LinearizationView>(_linearizationModel.get()))
    , _obcView(std::make_unique<OBCParametersView>(_obcModel.get()))
    , _lightingView(std::make_unique<LightingParametersView>(_lightingModel.get()))
    , _settingsView(std::make_unique<PrinterProfileSettingsView>(_settingsModel.get()))
    , _profileView(std::make_unique<PrinterIccProfileView>(_profileModel.get()))
    , _proofView(std::make_unique<HoleySwatchView>(_proofModel.get()))
    , _forMeasuring(*_obcModel)
    , _forWorkflowFiles(*_workflowFiles)
    , _forWorkflows(*_profileView) {}

PrinterProfilePages::~PrinterProfilePages() = default;

bool PrinterProfilePages::isBuilding() const {
    return _profileModel->isProfileCreationInProgress() || _obcModel->isCreatingGrayChart();
}

// --- Steps, workflows

QList<StepPage> PrinterProfilePages::steps() const {
    // The values stand in the order of StepPage's fields: steps, title, page, page data and
    // whether there is a Back button. So the false of the proof page takes its Back button away,
    // as that page is a workflow by itself. No row names workflows, which leaves them to the table
    // in PageGroups.
    return {
        {{WorkflowStep_Linearization},
         QT_TRANSLATE_NOOP("MainFrame", "Linearization"),
         _linearizationView.get(),
         PageData::None},
        {{WorkflowStep_OBC}, QT_TRANSLATE_NOOP("MainFrame", "OBC"), _obcView.get()},
        {{WorkflowStep_LightingParameters}, QT_TRANSLATE_NOOP("MainFrame", "Lighting"), _lightingView.get()},
        {{WorkflowStep_ProfileSettings}, QT_TRANSLATE_NOOP("MainFrame", "Profile Settings"), _settingsView.get()},
        {{WorkflowStep_IccProfile}, QT_TRANSLATE_NOOP("MainFrame", "ICC Profile"), _profileView.get(), PageData::None},
        {{WorkflowStep_Swatchbay},
         QT_TRANSLATE_NOOP("MainFrame", "Swatchbay Proof"),
         _proofView.get(),
         PageData::None,
         false},
    };
}

// Does for the profile's pages what PrinterPages::prepareChart() does for the chart's. The
// settings and profile models need the colour space as well as the type. The settings title goes
// back to "Default", or it would still show what the last workflow had put there.
void PrinterProfilePages::prepareProfile(eWorkflowType type, TestChartColorSpace space) const {
    _settingsModel->setWorkflowType(type, space);
    _settingsView->onSetProfileSettingsTitleString(PrinterProfileSettingsView::tr("Default"));
    _lightingView->onWorkflowBegun();
    _linearizationView->onWorkflowBegun();
    _profileModel->setWorkflowType(type, space);
}

QList<WorkflowStart> PrinterProfilePages::workflows() const {
    // The last argument, whether to initialize, isn't used here; these pages begin afresh either
    // way.
    const auto prepare = [this](eWorkflowType type, TestChartColorSpace space, bool) { prepareProfile(type, space); };
    // The lighting tool shares its page with the profile workflows but resets only that view, so
    // the settings and profile models stay as they were.
    return {
        {.types = {WorkflowType_PrinterProfileEasy, WorkflowType_PrinterProfilePro,
                   WorkflowType_PrinterProfileOptimization, WorkflowType_PrinterProfileOBC,
                   WorkflowType_PrinterProfileLinearization},
         .firstStep = WorkflowStep_Unknown, // they begin with the chart's pages
         .prepare = prepare,
         .openProfile = std::bind_front(&PrinterProfilePages::openProfile, this)},
        {{WorkflowType_SwatchbayProof}, WorkflowStep_Swatchbay},
        {{WorkflowType_LightingTool},
         WorkflowStep_LightingParameters,
         [this](eWorkflowType, TestChartColorSpace, bool) { _lightingView->onWorkflowBegun(); }},
    };
}

// --- What takes several pages

// All that went into a profile comes back into the pages.
void PrinterProfilePages::openProfile(const QString& path) const {
    // Asked before anything is read, as the loading below replaces the readings in the pages. On a
    // refusal nothing has changed.
    if (!mayLoseUnsavedWork())
        return;
    // The workflow decides who reads the file: in WorkflowType_PrinterProfileOBC the OBC model,
    // otherwise the measurement model. Both tell by their result whether there were readings in
    // it.
    const bool hasReadings = whileWaiting([&] {
        return WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileOBC
                   ? _obcModel->loadOBCFromProfile(path)
                   : _charts.measurementModel()->loadMeasurementsFromProfile(path);
    });
    // The log gets the English text and the user the translated one, so the reason is passed
    // untranslated; QT_TRANSLATE_NOOP only marks it for the translators.
    const auto fail = [](const char* reason) {
        Logger::general().fail(QLatin1String(reason));
        WorkFlow::msgWarning(MainFrame::tr(reason));
    };
    // Leaves before the marks for unsaved work are touched, so readings that weren't replaced
    // still count as unsaved.
    if (!hasReadings)
        return fail(QT_TRANSLATE_NOOP("MainFrame", "Failed to load measurements from Profile."));
    _charts.unsavedWork()->onStoredOnlyIn(path); // the former readings may be in a file that lasts longer
    _obcModel->onStored();
    // From here on a failure ends the opening but doesn't take back what was already loaded. If
    // the lighting can't be read, for instance, the profile's readings stay in the pages, while
    // the settings and the profile itself are not loaded.
    if (!_lightingModel->loadLightingParametersFromProfile(path))
        return fail(QT_TRANSLATE_NOOP("MainFrame", "Failed to load lighting settings from Profile."));
    // There are three outcomes: NotLoaded gives a warning, OtherPrinter ends the opening without
    // one from here, and anything else goes on to the profile. The readings and the lighting are
    // in the pages in all three cases.
    const auto settings = _settingsModel->loadProfileSettingsFromProfile(path);
    if (settings == PrinterProfileSettingsModel::NotLoaded)
        return fail(QT_TRANSLATE_NOOP("MainFrame", "Failed to load profile settings from Profile."));
    if (settings == PrinterProfileSettingsModel::OtherPrinter)
        return;
    // The offer comes before the profile is loaded, and only once everything else has been taken
    // from the file.
    _window->offerToCopyProfile(path);
    _profileModel->loadProfile(path);
}

// The next workflow begins with what this one has made.
void PrinterProfilePages::onStartIterativeProfileWithProfileName(const QString& path, eWorkflowType type) {
    // Comes before the wait cursor, which then stays until the function returns, whichever branch
    // is taken.
    if (!mayLoseUnsavedWork())
        return;
    const OverrideCursor wait(Qt::WaitCursor);
    // The proof gets its profile before the switch. That holds because its workflow has no prepare
    // function that could reset the page.
    if (type == WorkflowType_SwatchbayProof)
        _proofView->setActiveProfile(path);
    // The new workflow keeps the current colour space. The patch set pages are given the path only
    // afterwards, because beginning a printer workflow initiates their model again and could
    // discard it.
    _window->selectWorkflow(type, WorkflowModel::getColorSpace());
    // What the path stands for depends on the type: WorkflowType_PrinterProfilePro takes it as the
    // file of linear measurements, while WorkflowType_PrinterProfileOptimization treats it like a
    // profile dropped on the patch set page. For other types the switch is all there is to do.
    if (type == WorkflowType_PrinterProfilePro)
        _charts.patchSetModel()->setLinearMeasurementFullPath(path);
    else if (type == WorkflowType_PrinterProfileOptimization)
        _charts.patchSetView()->onProfileDropped(path);
}

void PrinterProfilePages::onActiveIllumination(eIlluminationMode condition) {
    {
        // Lives for this one call. The inner braces end it before the white points are updated, so
        // they mustn't be removed as needless.
        const MismatchQuestion none;
        _charts.measurementModel()->setSelectedMeasurementCondition(condition);
    }
    // Follows the change of condition, so that the values are worked out for the new one.
    _settingsView->onUpdateWhitePointValues();
}

// One that came with the data of brighteners.
void PrinterProfilePages::onOtherChart() {
    // Called when the OBC model reports new chart info. The measurement model has to set up the
    // chart first and only then tell that it has changed, or its listeners would look at the
    // former one.
    _charts.measurementModel()->initializeTestChart();
    _charts.measurementModel()->onTestChartInfoUpdated();
}

// The records hold the file's data by now.
void PrinterProfilePages::onPrinterWorkflowOpened() {
    // Called for the same signal that updates the chart, OBC and settings views. The profile model
    // takes its type without arguments here, as opposed to prepareProfile(), which hands it type
    // and colour space.
    _profileModel->setWorkflowType();
    _linearizationView->onWorkflowOpened();
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOBC) // the measurement page tells the others
        return;
    _charts.patchSetView()->onUpdateView(); // marks all steps that the chart has done
    _obcView->onUpdateView();               // knows better about its own
}

void PrinterProfilePages::onProfileLoaded() {
    if (!_profileModel->isCxfDataEnabled() || _profileModel->mayBeTaken())
        return; // the readings aren't in it, or go with it
    // An optimised profile has them under one light, among those of the first chart.
    if (ActiveWorkflow::type != WorkflowType_PrinterProfileOptimization)
        _charts.unsavedWork()->onStoredBesides(_profileModel->profileFile());
    // Reached for optimised profiles too, which skip only the mark on the chart's readings. After
    // WorkflowType_PrinterProfilePro both marks are updated, after
    // WorkflowType_PrinterProfileOptimization just this one.
    _obcModel->onStored();
}

// Answers only for the OBC model's match, which counts as measurements. The chart's readings are
// left to PrinterPages::unsavedWork(), although this group updates their mark.
PageGroup::Unsaved PrinterProfilePages::unsavedWork() const {
    return _obcModel->hasUnsavedMatch() ? Unsaved::Measurements : Unsaved::Nothing;
}

void PrinterProfilePages::forgetUnsavedWork() {
    _obcModel->onStored();
}

// --- Wiring

QList<Wire> PrinterProfilePages::wires(const WindowParts& parts) {
    // Not const, because two of the parts name this group itself as a receiver.
    return feedbackWires(parts) + fileWires(parts) + pageWires(parts) + measurementWires();
}

// What the pages and the window around them tell each other.
QList<Wire> PrinterProfilePages::feedbackWires(const WindowParts& parts) const {
    auto* const navigator = parts.navigator;
    auto* const obcButton = navigator->getOBCParametersButton();
    auto* const profileButton = navigator->getIccProfileButton();
    // sgRunProgressTimer has two uses: it drives the progress on the step's button and also locks
    // the window while the job runs. A new job that takes long needs both rows. The settings
    // model's information is shown on the ICC Profile button, not on that of its own step.
    return {
        {FROM(sgRebuildAssetView, _linearizationView, _obcView, _lightingView, _settingsView, _profileView, _proofView),
         TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgWorkflowStepSetGreen, _linearizationView, _obcView, _settingsModel, _profileView),
         TO(onWorkflowStepSetGreen, navigator)},
        {FROM(sgAnimateUpdate, _obcModel, _lightingModel, _settingsModel, _profileModel, _proofModel),
         TO(onAnimateUpdate, navigator)},
        {FROM(sgEnableIterativeWorkflow, _linearizationView, _profileView), TO(onEnableIterativeWorkflow, navigator)},
        {FROM(sgEnableWorkflowButton, _proofView), TO(onEnableWorkflowButton, parts.window)},
        {FROM(sgUpdateMetaInfo, _settingsModel, _profileView), TO(onUpdateMetaInfo, profileButton)},
        {FROM(sgUpdateMetaInfo, _lightingView), TO(onUpdateMetaInfo, navigator->getLightingParametersButton())},
        {FROM(sgRunProgressTimer, _obcModel), TO(onRunProgressTimer, obcButton)},
        {FROM(sgUpdateProgressValue, _obcModel), TO(onUpdateProgressValue, obcButton)},
        {FROM(sgRunProgressTimer, _profileView), TO(onRunProgressTimer, profileButton)},
        {FROM(sgUpdateProgressValue, _profileView), TO(onUpdateProgressValue, profileButton)},
        {FROM(sgRunProgressTimer, _obcModel, _profileView), TO(onLockUI, parts.window)},
        {FROM(sgMeasurementInProgress, _lightingView), TO(onLockUI, parts.window)},
    };
}

// Files that come to a step, or are loaded and saved.
QList<Wire> PrinterProfilePages::fileWires(const WindowParts& parts) const {
    const WorkflowView& navigator = *parts.navigator;
    // The lighting step has two buttons, one in the profile workflows and one in the lighting
    // tool. Both lead to the same view, so a file may be dropped on either.
    const QList<WorkflowButton*> lightingButtons{
        navigator.getLightingParametersButton(),
        navigator.button(WorkflowStep_LightingParameters, WorkflowType_LightingTool)};
    // A profile dropped on the ICC Profile button goes to the window, whereas the other buttons
    // hand theirs to the page of their step. Import and save reach only the OBC, lighting and
    // settings pages.
    return {
        {FROM(sgLinearizationResultsDropped, navigator.getLinearizationButton()),
         TO(onLinearizationMeasurementDropped, _linearizationView)},
        {FROM(sgMeasurementDropped, navigator.getOBCParametersButton()), TO(onMeasurementDropped, _obcView)},
        {FROM(sgIccProfileDropped, navigator.getOBCParametersButton()), TO(onProfileDropped, _obcView)},
        {FROM(sgLightingParametersDropped, lightingButtons), TO(onLoadInLightingParametersPage, _lightingView)},
        {FROM(sgIccProfileDropped, lightingButtons), TO(onIccProfileDropped, _lightingView)},
        {FROM(sgProfileSettingsDropped, navigator.getProfileSettingsButton()),
         TO(onProfileSettingsDropped, _settingsView)},
        {FROM(sgIccProfileDropped, navigator.getProfileSettingsButton()), TO(onIccProfileDropped, _settingsView)},
        {FROM(sgIccProfileDropped, navigator.getIccProfileButton()), TO(onIccProfileDropped, parts.window)},
        {FROM(sgIccProfileDropped, navigator.getHoleySwatchButton()), TO(onIccProfileDropped, _proofView)},

        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, _obcView, _lightingView, _settingsView)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, _obcView, _lightingView, _settingsView)},
    };
}

// What the pages tell each other.
QList<Wire> PrinterProfilePages::pageWires(const WindowParts& parts) {
    // Many rows end at the profile model's onInputChanged(). Something new that goes into a
    // profile needs such a row as well, or the model won't hear that it has changed. A change of
    // readings, for example, goes from the measurement model's sgUpdateView both to the OBC model
    // and directly to the profile model. Loading a workflow ends at the OBC model's onSaved() just
    // as saving does, since what comes from a file is stored already.
    return {
        {FROM(sgUpdateWhitePointValues, _lightingView), TO(onUpdateWhitePointValues, _settingsView)},
        {FROM(sgUpdateIndependentTitleString, _workflowFiles, _profileModel),
         TO(onSetLightingParametersTitleString, _lightingView)},
        {FROM(sgUpdateIndependentTitleString, _workflowFiles, _profileModel),
         TO(onSetProfileSettingsTitleString, _settingsView)},
        {FROM(sgUpdateView, _workflowFiles), TO(onUpdateView, _charts.chartView(), _obcView, _settingsView)},
        {FROM(sgUpdateView, _workflowFiles), TO(onPrinterWorkflowOpened, this)},
        {FROM(sgPatchCountChosen, _charts.patchSetView()), TO(resetProfileName, _profileModel)},
        {FROM(sgGenerateTestChartPixmap, _charts.patchSetModel()),
         TO(onTestChartInfoUpdated, _obcModel, _profileModel)},
        {FROM(sgTestChartInfoUpdated, _charts.chartModel()), TO(onTestChartInfoUpdated, _obcModel, _profileModel)},
        {FROM(sgTestChartInfoUpdated, _obcModel), TO(onTestChartInfoUpdated, _profileModel)},
        {FROM(sgUpdateView, _charts.measurementModel()), TO(onReadingsChanged, _obcModel)},
        {FROM(sgChoiceChanged, _obcModel), TO(onInputChanged, _profileModel)},
        {FROM(sgUpdateView, _charts.patchSetModel(), _charts.measurementModel(), _obcModel, _lightingModel,
              _settingsModel),
         TO(onInputChanged, _profileModel)},
        {FROM(sgUpdateColorPatchesView, _charts.patchSetModel()), TO(onInputChanged, _profileModel)},
        {FROM(sgReadingsKept, _charts.patchSetModel()), TO(onInputChanged, _profileModel)},
        {FROM(sgSettingsChanged, _settingsModel), TO(onInputChanged, _profileModel)},
        {FROM(sgTestChartUpdated, &parts.printerModels.testChart()), TO(onTestChartInfoUpdated, _settingsModel)},
        {FROM(sgTestChartUpdated, &parts.printerModels.testChart()),
         TO(onClearLinearizationMessage, _linearizationView)},

        {FROM(sgWorkflowSaved, parts.workflow), TO(onSaved, _obcModel)},
        {FROM(sgWorkflowLoaded, parts.workflow), TO(onSaved, _obcModel)},
        {FROM(sgIterativeProcessButtonClicked, parts.navigator), TO(onIterativeProfileClicked, _profileView)},
        {FROM(sgHoleySwatchProcessButtonClicked, parts.navigator), TO(onHoleySwatchClicked, _profileView)},
        {FROM(sgIterativeLinearizationProcessButtonClicked, parts.navigator),
         TO(onIterativeLinearizationClicked, _linearizationView)},
        {FROM(sgStartIterativeProfileWithProfileName, _linearizationView, _profileView),
         TO(onStartIterativeProfileWithProfileName, this)},
    };
}

QList<Wire> PrinterProfilePages::measurementWires() {
    auto* const measurement = _charts.measurementModel();
    // When the OBC page stores measurements, two are told: the chart's UnsavedWork, that they are
    // only in that file, and the OBC model, that its match is stored. With one row missing, the
    // user would still be asked about work that is on disk. The linearization page reports through
    // onStoredBesides() instead. Its message is cleared by several signals, since chart, readings
    // and finished steps can each make it out of date.
    return {
        {FROM(sgTestChartInfoUpdated, measurement), TO(onTestChartInfoUpdated, _settingsModel)},
        {FROM(sgTestChartInfoUpdated, measurement), TO(onClearLinearizationMessage, _linearizationView)},
        {FROM(sgReadingsChanged, _charts.measurementView()), TO(onClearLinearizationMessage, _linearizationView)},
        {FROM(sgReadingsChanged, _charts.measurementView()), TO(onReadingsChanged, _obcModel)},
        {FROM(sgReadingsChanged, _charts.measurementView()), TO(onInputChanged, _profileModel)},
        {FROM(sgWorkflowStepSetGreen, _charts.measurementView(), _charts.patchSetView()),
         TO(onClearLinearizationMessage, _linearizationView)},
        {FROM(sgSetMeasurementCalibration, measurement), TO(onSetMeasurementCalibration, _profileView)},
        {FROM(sgTestChartInfoUpdated, _obcModel), TO(onOtherChart, this)},
        {FROM(sgProfileLoaded, _profileModel), TO(onProfileLoaded, this)},
        {FROM(sgMeasurementsStored, _linearizationView), TO(onStoredBesides, _charts.unsavedWork())},
        {FROM(sgMeasurementsStored, _obcView), TO(onStoredOnlyIn, _charts.unsavedWork())},
        {FROM(sgMeasurementsStored, _obcView), TO(onStored, _obcModel)},
        {FROM(sgActiveIllumination, _settingsView), TO(onActiveIllumination, this)},
    };
}
