/*
 * Builds the models, views and full-screen run for profiling a display or projector, and describes
 * them to the window as tables of steps, workflows and signal wires. Models announce changes, and
 * the wires carry these to the views of the other steps, so the pages needn't know each other.
 * Dropped files enter through the navigator's buttons; a profile dropped on the last button goes
 * to _wholeProfile, which holds handlers of several pages. Finished runs, storing and loading also
 * reach _unsavedWork, from which unsavedWork() tells whether readings would be lost.
 */
#include "shell/pages/DisplayPages.h"

#include "assets/AssetView.h"
#include "assets/AssetsModel.h"
#include "display/measurement/DeviceDisplayMeasurementBase.h"
#include "display/measurement/DisplayDeviceFactory.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "display/measurement/DisplayMeasurementView.h"
#include "display/measurement/DisplayWorkflowModel.h"
#include "display/measurement/FullScreenStackedWidget.h"
#include "display/measurement/QuitDisplayHandler.h"
#include "display/options/DisplayIccProfileModel.h"
#include "display/options/DisplayIccProfileView.h"
#include "display/options/DisplayModelFactory.h"
#include "display/options/DisplayPatchSetModel.h"
#include "display/options/DisplayPatchSetView.h"
#include "display/options/DisplayProfileOptionsModel.h"
#include "display/options/DisplayProfileOptionsView.h"
#include "display/options/DisplayProfileSettingsModel.h"
#include "display/options/DisplayProfileSettingsView.h"
#include "engine/RefraxSDKWrapper.h"
#include "shell/MainFrame.h"
#include "shell/OutdatedProfiles.h"
#include "workflow/PageModels.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkflowView.h"

#include <QCoreApplication>
#include <QPushButton>

namespace {

// Asks for the colour space and workflow type at the moment of the call, so the same profile can
// pass in one workflow and fail in another.
bool isUsable(const QString& profile) {
    return RefraxSDKWrapper::getInstance()->isProfileValid(profile, WorkflowModel::getColorSpace(),
                                                           WorkflowModel::getWorkflowType());
}

} // namespace

// The order of the members in the header decides the order of construction. _workflowModel takes a
// pointer to _measurementModel, _run one to _fullScreenPages, and the measurement view one to
// _run, so each of these must exist before its user. The handlers given to _wholeProfile are bound
// to plain view pointers, which is why it comes after the views. The window pointer is copied into
// its lambda, since parts is only a reference to the caller's object and may be gone when a file
// arrives.
DisplayPages::DisplayPages(const WindowParts& parts)
    : _optionsModel(parts.displayModels.createDisplayProfileOptionsModel())
    , _settingsModel(parts.displayModels.createDisplayProfileSettingsModel())
    , _patchSetModel(parts.displayModels.createDisplayPatchSetModel())
    , _measurementModel(parts.displayModels.createDisplayMeasurePatchesModel())
    , _profileModel(parts.displayModels.createDisplayIccProfileModel())
    , _workflowModel(parts.displayModels.createDisplayWorkflowModel(_measurementModel.get()))
    , _fullScreenPages(std::make_unique<DisplayDeviceFactory>(&parts.displayModels))
    , _run(std::make_unique<FullScreenStackedWidget>(parts.displayModels.options(), _fullScreenPages.get()))
    , _optionsView(std::make_unique<DisplayProfileOptionsView>(_optionsModel.get()))
    , _settingsView(std::make_unique<DisplayProfileSettingsView>(_settingsModel.get()))
    , _patchSetView(std::make_unique<DisplayPatchSetView>(_patchSetModel.get()))
    , _measurementView(std::make_unique<DisplayMeasurementView>(_measurementModel.get(), _run.get()))
    , _profileView(std::make_unique<DisplayIccProfileView>(_profileModel.get()))
    , _quitHandler(std::make_unique<QuitDisplayHandler>())
    , _wholeProfile(isUsable, {std::bind_front(&DisplayMeasurementView::onIccProfileDropped, _measurementView.get()),
                               std::bind_front(&DisplayProfileOptionsView::onIccProfileDropped, _optionsView.get()),
                               std::bind_front(&DisplayProfileSettingsView::onIccProfileDropped, _settingsView.get()),
                               [window = parts.window](const QString& path) {
                                   window->onIccProfileDropped(path);
                                   // The window's answer isn't consulted: this handler reports
                                   // success whatever becomes of the file.
                                   return true;
                               }})
    , _files(*_workflowModel)
    , _profilePage(*_profileView) {}

// Defined here, where the model and view classes are complete, because unique_ptr needs the full
// type to delete its object.
DisplayPages::~DisplayPages() = default;

// Asks the profile model each time and keeps no flag of its own that could fall out of step.
bool DisplayPages::isBuilding() const {
    return _profileModel->isProfileCreationInProgress();
}

void DisplayPages::forgetUnsavedWork() {
    // The same call that follows when measurements are read from a file, see unsavedWorkWires().
    _unsavedWork.onStored();
    // The measurement page must hear of it too. It gets the same call when the options model sends
    // sgResetProfile.
    _measurementView->onMeasurementsGivenUp();
}

// The readings are still there in the next workflow, whose file doesn't hold them.
PageGroup::Unsaved DisplayPages::unsavedWork() const {
    // first() is valid because workflows() returns exactly one entry, which lists the four
    // profiling types. Building that table only creates the lambdas and runs none of them. During
    // WorkflowType_DisplayQA, for instance, isOwn is false and the result is Nothing, even if
    // _unsavedWork still holds a mark.
    const bool isOwn = workflows().first().types.contains(WorkflowModel::getWorkflowType());
    // All three conditions must hold. If a mark exists but the model has no readings, isMeasured()
    // is false and there is nothing to warn about.
    return isOwn && _unsavedWork.exists() && _measurementModel->isMeasured() ? Unsaved::Measurements : Unsaved::Nothing;
}

// --- Steps, workflows

QList<StepPage> DisplayPages::steps() const {
    // Limits the first entry below to projectors. The second has the same steps and page but names
    // no types, so the two differ in their title and in where they apply.
    const QList<eWorkflowType> projectors{WorkflowType_ProjectorProfile, WorkflowType_ProjectorProfileEasy};
    // Display and projector have step values of their own but share each page, so every entry in
    // this table lists both.
    const QList<eWorkflowStep> optionSteps{WorkflowStep_DisplayProfileOptions, WorkflowStep_ProjectorProfileOptions};
    // Showing the measurement page makes the options model look at its files, and so does sgBegun
    // in pageWires(). The check thus happens on arrival and again when measuring begins, which
    // covers files that change while the page is open.
    return {
        {.steps = optionSteps,
         .title = QT_TRANSLATE_NOOP("MainFrame", "Projector Settings"),
         .page = _optionsView.get(),
         .types = projectors},
        {.steps = optionSteps, .title = QT_TRANSLATE_NOOP("MainFrame", "Display Settings"), .page = _optionsView.get()},
        {.steps = {WorkflowStep_DisplayProfileSettings, WorkflowStep_ProjectorProfileSettings},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Profile Settings"),
         .page = _settingsView.get()},
        {.steps = {WorkflowStep_DisplayPatchSet, WorkflowStep_ProjectorPatchSet},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Patch Set"),
         .page = _patchSetView.get()},
        {.steps = {WorkflowStep_DisplayMeasurement, WorkflowStep_ProjectorMeasurement},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Measurement"),
         .page = _measurementView.get(),
         .onShow = [this] { _optionsModel->lookAtFiles(); }},
        {.steps = {WorkflowStep_IccDisplayProfile, WorkflowStep_IccProjectorProfile},
         .title = QT_TRANSLATE_NOOP("MainFrame", "ICC Profile"),
         .page = _profileView.get(),
         .data = PageData::None},
    };
}

QList<WorkflowStart> DisplayPages::workflows() const {
    // Options and patch set are told whether to initialise; the profile model takes no such flag
    // and is only told to set its workflow type. All three calls go to models, not to views.
    const auto prepare = [this](eWorkflowType, TestChartColorSpace, bool initialize) {
        _optionsModel->initiateWorkflow(initialize);
        _patchSetModel->initiateWorkflow(initialize);
        _profileModel->setWorkflowType();
    };
    // The offer to copy comes before loading, but the path loaded is the one passed in, whatever
    // comes of the offer.
    const auto openProfile = [this](const QString& path) {
        // Goes through the static window pointer, as the group doesn't keep the WindowParts it was
        // built from.
        MainFrame::_mainFrame->offerToCopyProfile(path);
        _profileModel->loadProfile(path);
    };
    // All four types start at the display options step, also those for projectors. That works
    // because steps() gives the display step and the projector step the same page.
    return {{{WorkflowType_DisplayProfile, WorkflowType_ProjectorProfile, WorkflowType_DisplayProfileEasy,
              WorkflowType_ProjectorProfileEasy},
             WorkflowStep_DisplayProfileOptions,
             prepare,
             openProfile}};
}

// --- Wiring

QList<Wire> DisplayPages::wires(const WindowParts& parts) {
    // The four lists are simply joined. Where a signal has several directly connected slots, Qt
    // calls them in the order of connection, so moving a wire can change which page reacts first.
    return feedbackWires(parts) + fileWires(parts) + pageWires() + unsavedWorkWires(parts);
}

// What the pages tell the window around them.
QList<Wire> DisplayPages::feedbackWires(const WindowParts& parts) const {
    // Plain pointers for use in the wires; the members keep ownership.
    auto* const options = _optionsView.get();
    auto* const settings = _settingsView.get();
    auto* const patches = _patchSetView.get();
    auto* const measurement = _measurementView.get();
    auto* const profile = _profileView.get();
    auto* const profileButton = parts.navigator->getIccDisplayProfileButton();
    // The window's lock has two sources: sgMeasurementInProgress from the options page and
    // sgRunProgressTimer from the profile page. The latter also drives the progress on the profile
    // button, so both must stay wired for a build to show and to lock. The save button likewise
    // listens to two pages, patches and measurement, and keeps the state it was sent last.
    return {
        {FROM(sgRebuildAssetView, options, settings, patches, measurement, profile),
         TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgWorkflowStepSetGreen, options, settings, patches, measurement, profile),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, _optionsModel, _settingsModel, _patchSetModel, patches, _measurementModel,
              _profileModel),
         TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgEnableSaveButton, patches, measurement), TO(setEnabled, parts.saveButton)},
        {FROM(sgEnableWorkflowButton, options, settings), TO(onEnableWorkflowButton, parts.window)},
        {FROM(sgMeasurementInProgress, options), TO(onLockUI, parts.window)},
        {FROM(sgRunProgressTimer, profile), TO(onRunProgressTimer, profileButton)},
        {FROM(sgRunProgressTimer, profile), TO(onLockUI, parts.window)},
        {FROM(sgEnableDisplayQA, profile), TO(onEnableDisplayQA, parts.window)},
        {FROM(sgPrepared, _run), TO(onPrepared, parts.outdatedProfiles)},
        {FROM(sgMeasurementsDone, _run), TO(onMeasurementsDone, parts.outdatedProfiles)},
        {FROM(sgUpdateProgressValue, profile), TO(onUpdateProgressValue, profileButton)},
        {FROM(sgUpdateMetaInfo, patches), TO(onUpdateMetaInfo, parts.navigator->getDisplayPatchSetButton())},
    };
}

// Files that come to a step, or are loaded and saved.
QList<Wire> DisplayPages::fileWires(const WindowParts& parts) const {
    auto* const options = _optionsView.get();
    auto* const settings = _settingsView.get();
    auto* const patches = _patchSetView.get();
    auto* const measurement = _measurementView.get();
    const WorkflowView& navigator = *parts.navigator;
    auto* const optionsButton = navigator.getDisplayProfileOptionsButton();
    auto* const settingsButton = navigator.getDisplayProfileSettingsButton();
    auto* const patchesButton = navigator.getDisplayPatchSetButton();
    auto* const measurementButton = navigator.getDisplayMeasurementsButton();
    // Something dropped on the patch set button concerns two pages. A profile goes to the patch
    // page as a profile and to the measurement page as a patch set, while a patch set goes to both
    // through the same slot. A profile dropped on the last button goes to _wholeProfile instead of
    // a single view. Import and save reach all four views at once, whichever page is showing, as
    // the wires make no choice; the profile page is left out, in line with its PageData::None in
    // steps().
    return {
        {FROM(sgIccProfileDropped, optionsButton), TO(onIccProfileDropped, options)},
        {FROM(sgIccProfileDropped, settingsButton), TO(onIccProfileDropped, settings)},
        {FROM(sgIccProfileDropped, patchesButton), TO(onIccProfileDropped, patches)},
        {FROM(sgIccProfileDropped, patchesButton), TO(onDisplayPatchSetDropped, measurement)},
        {FROM(sgIccProfileDropped, measurementButton), TO(onIccProfileDropped, measurement)},
        {FROM(sgIccProfileDropped, navigator.getIccDisplayProfileButton()), TO(onDropped, &_wholeProfile)},
        {FROM(sgDisplayProfileOptionsDropped, optionsButton), TO(onDisplayProfileOptionsDropped, options)},
        {FROM(sgDisplayProfileSettingsDropped, settingsButton), TO(onDisplayProfileSettingsDropped, settings)},
        {FROM(sgPatchSetDropped, patchesButton), TO(onDisplayPatchSetDropped, patches, measurement)},
        {FROM(sgDisplayMeasurementsDropped, measurementButton), TO(onDisplayMeasurementsDropped, measurement)},

        {FROM(sgImportButtonPressed, parts.window), TO(onImportButtonPressed, options, settings, patches, measurement)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, options, settings, patches, measurement)},
    };
}

// What the pages tell each other.
QList<Wire> DisplayPages::pageWires() const {
    auto* const options = _optionsView.get();
    auto* const settings = _settingsView.get();
    auto* const patches = _patchSetView.get();
    auto* const measurement = _measurementView.get();
    auto* const profile = _profileView.get();
    // sgUpdateView from a model goes to views of other steps and leaves out the model's own. For
    // example, a change in the settings model refreshes options, measurement and profile, but not
    // settings. When the options model sends sgResetProfile, the profile view is reset and the
    // measurement page gives up its readings. sgWorkflowDropped is spread over three wires, which
    // places the patch page after measurement and options and before settings and profile if they
    // are connected as listed.
    return {
        {FROM(sgUpdateView, _optionsModel), TO(onUpdateView, measurement, profile)},
        {FROM(sgUpdateView, _settingsModel), TO(onUpdateView, options, measurement, profile)},
        {FROM(sgUpdateView, _measurementModel), TO(onUpdateView, options, profile)},
        {FROM(sgResetProfile, _optionsModel), TO(onResetView, profile)},
        {FROM(sgResetProfile, _optionsModel), TO(onMeasurementsGivenUp, measurement)},
        {FROM(sgDisplayNameChanged, _optionsModel), TO(onDisplayNameChanged, _profileModel)},
        {FROM(sgBegun, measurement), TO(lookAtFiles, _optionsModel)},
        {FROM(sgDisplayMeasurementsUpdated, _measurementModel),
         TO(onDisplayMeasurementsUpdated, patches, _optionsModel, _profileModel)},

        {FROM(sgSetDisplaySettingsTitleString, _optionsModel), TO(onSetDisplaySettingsTitleString, options)},
        {FROM(sgSetDisplayProfileSettingsTitleString, _optionsModel),
         TO(onSetDisplayProfileSettingsTitleString, settings)},
        {FROM(sgUpdateIndependentTitleString, _profileModel, _measurementModel, _workflowModel),
         TO(onSetDisplaySettingsTitleString, options)},
        {FROM(sgUpdateIndependentTitleString, _profileModel, _measurementModel, _workflowModel),
         TO(onSetDisplayProfileSettingsTitleString, settings)},
        {FROM(sgUpdateIndependentTitleString, _profileModel, _measurementModel, _workflowModel),
         TO(onSetPageTitle, patches)},
        {FROM(sgUpdateIndependentTitleString, _workflowModel), TO(onSetPageTitle, measurement)},

        {FROM(sgWorkflowDropped, _workflowModel), TO(onUpdateView, measurement, options)},
        {FROM(sgWorkflowDropped, _workflowModel), TO(onWorkflowDropped, patches)},
        {FROM(sgWorkflowDropped, _workflowModel), TO(onUpdateView, settings, profile)},
        {FROM(aboutToQuit, QCoreApplication::instance()), TO(aboutToQuit, _quitHandler)},
    };
}

// Not const like the other three, because it hands out a pointer through which _unsavedWork is
// changed. This is also why wires() can't be const.
QList<Wire> DisplayPages::unsavedWorkWires(const WindowParts& parts) {
    auto* const work = &_unsavedWork;
    // A finished run sets the mark, and the remaining wires report that readings were stored, or
    // that a workflow or a file was loaded. sgMeasurementsDone also goes to the outdated profiles
    // in feedbackWires(), so a change to when it is sent affects both.
    return {
        {FROM(sgMeasurementsDone, _run), TO(onMeasured, work)},
        {FROM(sgStoredIn, _measurementView), TO(onStoredOnlyIn, work)},
        {FROM(sgUpdateIndependentTitleString, _measurementModel), TO(onStored, work)}, // they are from a file now
        {FROM(sgMeasurementsStored, _profileView), TO(onStoredBesides, work)},
        {FROM(sgWorkflowSaved, parts.workflow), TO(onWorkflowSaved, work)},
        {FROM(sgWorkflowLoaded, parts.workflow), TO(onWorkflowLoaded, work)},
    };
}
