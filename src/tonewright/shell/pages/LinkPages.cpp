/*
 * Provides the four pages that lead from two chosen profiles to a device link profile. Unlike the
 * other groups, its pages work on a LinkProfileWorkflow that comes and goes: setWorkflow() hands
 * it to each page and connects its signals, and null puts the pages back to rest. wires() holds
 * only the connections that last as long as the window's parts, such as dropped files, progress
 * and meta info.
 */
#include "shell/pages/LinkPages.h"

#include "assets/AssetView.h"
#include "engine/RefraxSDKWrapper.h"
#include "link/LinkProfileSettingsView.h"
#include "link/LinkProfileView.h"
#include "link/SelectProfilesView.h"
#include "shell/MainFrame.h"
#include "workflow/WorkflowButton.h"
#include "workflow/WorkflowView.h"

// No workflow exists yet, so the link view begins with _idleModel and has a model from the start.
LinkPages::LinkPages(const WindowParts&)
    : _sourceView(std::make_unique<SelectProfilesView>(LinkInput_Source))
    , _destinationView(std::make_unique<SelectProfilesView>(LinkInput_Destination))
    , _settingsView(std::make_unique<LinkProfileSettingsView>())
    , _linkView(std::make_unique<LinkProfileView>(&_idleModel))
    , _profilePage(*_linkView) {}

// When the program ends, a build must stop and the settings be kept for the next start.
LinkPages::~LinkPages() {
    if (_workflow)
        WorkFlow::end();
}

// Accepts null to end a workflow. The previous one must still be alive at this point, because it
// is disconnected first.
void LinkPages::setWorkflow(LinkProfileWorkflow* workflow) {
    // Without arguments, disconnect() cuts everything connected to the workflow's signals,
    // including connections made elsewhere. It also means that setting the same workflow twice
    // doesn't connect its wires twice.
    if (_workflow)
        _workflow->disconnect();
    _workflow = workflow;
    _sourceView->setWorkflow(workflow);
    _destinationView->setWorkflow(workflow);
    _settingsView->setWorkflow(workflow);
    // The link view takes a model instead of the workflow, and with null it falls back to
    // _idleModel.
    _linkView->setProfileModel(workflow ? &workflow->linkProfileModel() : &_idleModel);
    if (!workflow)
        return;
    // Made here and not in wires(), as the sender changes with every workflow. They are connected
    // only after all pages have the new workflow, so no update finds a page on the old one.
    const Wire wires[] = {
        {FROM(sgUpdateView, workflow), TO(onUpdateView, _sourceView, _destinationView, _settingsView, _linkView)},
        {FROM(sgClearLinkProfileResults, workflow), TO(onClearLinkProfileResults, _linkView)},
    };
    for (const Wire& wire : wires)
        wire.connect();
}

// Both operands are lvalues, so the choice yields a reference and no unique_ptr is copied.
// Ownership stays here, and any value other than LinkInput_Source gives the destination page.
SelectProfilesView* LinkPages::getSelectProfilesView(eLinkInput input) const {
    return (input == LinkInput_Source ? _sourceView : _destinationView).get();
}

bool LinkPages::isBuilding() const {
    // Without a workflow nothing can be building, and the test also guards the call behind it.
    return _workflow && _workflow->linkProfileModel().isProfileCreationInProgress();
}

// --- Steps, workflows

QList<StepPage> LinkPages::steps() const {
    return {
        {.steps = {WorkflowStep_SelectSourceProfile},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Select Source Profile"),
         .page = getSelectProfilesView(LinkInput_Source),
         .data = PageData::LoadOnly},
        {.steps = {WorkflowStep_SelectDestinationProfile},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Select Destination Profile"),
         .page = getSelectProfilesView(LinkInput_Destination),
         .data = PageData::LoadOnly},
        {.steps = {WorkflowStep_DeviceLinkProfileSettings},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Select DeviceLink Profile Settings"),
         .page = _settingsView.get()},
        {.steps = {WorkflowStep_DeviceLinkProfile},
         .title = QT_TRANSLATE_NOOP("MainFrame", "Create and Save Device Link Profile"),
         .page = _linkView.get(),
         .data = PageData::None},
    };
}

QList<WorkflowStart> LinkPages::workflows() const {
    // Gives no prepare step, as the pages are set up through setWorkflow().
    return {{{WorkflowType_DeviceLinkProfile}, WorkflowStep_SelectSourceProfile}};
}

// --- Wiring

QList<Wire> LinkPages::wires(const WindowParts& parts) {
    auto* const sourceButton = parts.navigator->getSourceProfileButton();
    auto* const destinationButton = parts.navigator->getDestinationProfileButton();
    auto* const settingsButton = parts.navigator->getDeviceLinkProfileSettingsButton();
    auto* const linkButton = parts.navigator->getDeviceLinkProfileButton();
    // sgGamutChanged runs from both profile pages to both, four connections in all, so the page
    // that caused the change is updated as well. A source or destination profile can also arrive
    // through the link page, which forwards it to the page concerned. Import reaches three pages
    // but save only the settings page, matching the LoadOnly entries in steps().
    return {
        // What the pages tell the window and each other
        {FROM(sgWorkflowStepSetGreen, _sourceView, _destinationView, _linkView),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgAnimateUpdate, _sourceView, _destinationView), TO(onAnimateUpdate, parts.navigator)},
        {FROM(sgRebuildAssetView, _settingsView, _linkView), TO(onRebuildAssetView, parts.assetView)},
        {FROM(sgUpdateMetaInfo, _sourceView), TO(onUpdateMetaInfo, sourceButton)},
        {FROM(sgUpdateMetaInfo, _destinationView), TO(onUpdateMetaInfo, destinationButton)},
        {FROM(sgUpdateMetaInfo, _linkView), TO(onUpdateMetaInfo, linkButton)},
        {FROM(sgUpdateProgressValue, _linkView), TO(onUpdateProgressValue, linkButton)},
        {FROM(sgRunProgressTimer, _linkView), TO(onRunProgressTimer, linkButton)},
        {FROM(sgRunProgressTimer, _linkView), TO(onLockUI, parts.window)},
        {FROM(sgGamutChanged, _sourceView, _destinationView),
         TO(updateGamutListFromWorkflow, _sourceView, _destinationView)},

        // Files that come to a step, or are loaded and saved
        {FROM(sgSourceProfileDropped, sourceButton, _linkView), TO(onProfileDropped, _sourceView)},
        {FROM(sgDestinationProfileDropped, destinationButton, _linkView), TO(onProfileDropped, _destinationView)},
        {FROM(sgDeviceLinkProfileSettingsDropped, settingsButton), TO(onProfileSettingsDropped, _settingsView)},
        {FROM(sgIccProfileDropped, linkButton), TO(onProfileDropped, _linkView)},
        {FROM(sgImportButtonPressed, parts.window),
         TO(onImportButtonPressed, _sourceView, _destinationView, _settingsView)},
        {FROM(sgSaveButtonPressed, parts.window), TO(onSaveButtonPressed, _settingsView)},
    };
}
