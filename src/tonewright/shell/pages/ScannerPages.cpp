/*
 * Keeps one set of scanner pages for all scanner workflows and exchanges only the model behind the
 * profile page. Three of the views share one image scene. A workflow announces itself through
 * workflowBegins and takes its leave through workflowEnds, and between the two the profile page
 * shows the workflow's model, otherwise an idle one.
 */
#include "shell/pages/ScannerPages.h"

#include "scanner/ImageViewerScene.h"
#include "scanner/ScannerIccProfileView.h"
#include "scanner/ScannerLoadTargetView.h"
#include "scanner/ScannerReferenceView.h"
#include "scanner/ScannerTargetView.h"
#include "scanner/TargetImage.h"
#include "shell/MainFrame.h"
#include "workflow/WorkflowView.h"

ScannerPages::ScannerPages(const WindowParts&)
    : _scene(std::make_unique<ImageViewerScene>())
    , _idleModel(std::make_unique<ScannerIccProfileModel>())
    , _loadTargetView(std::make_unique<ScannerLoadTargetView>(*_scene))
    , _referenceView(std::make_unique<ScannerReferenceView>(*_scene))
    , _cropView(std::make_unique<ScannerTargetView>(*_scene))
    , _profileView(std::make_unique<ScannerIccProfileView>(_idleModel.get())) {}

// The workflow holds a pixmap, which must not outlive the windows.
ScannerPages::~ScannerPages() {
    // There may be no workflow at this point, and while a profile is being built its image is left
    // alone. Asking isBuilding() still works here, since the members are destroyed only after this
    // body.
    if (ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance(); workflow && !isBuilding())
        workflow->setTargetImage(nullptr);
}

QList<StepPage> ScannerPages::steps() const {
    return {
        {{WorkflowStep_ScannerLoadTarget}, QT_TRANSLATE_NOOP("MainFrame", "Load Target"), _loadTargetView.get()},
        {{WorkflowStep_ScannerReference}, QT_TRANSLATE_NOOP("MainFrame", "Select Reference"), _referenceView.get()},
        {{WorkflowStep_ScannerTarget}, QT_TRANSLATE_NOOP("MainFrame", "Crop Target"), _cropView.get()},
        {{WorkflowStep_IccScannerProfile},
         QT_TRANSLATE_NOOP("MainFrame", "Scanner Profile"),
         _profileView.get(),
         PageData::None},
    };
}

// Both types start at the same step and need no prepare callback, as the pages are reset in
// workflowBegins.
QList<WorkflowStart> ScannerPages::workflows() const {
    return {{{WorkflowType_ScannerProfile, WorkflowType_ScannerProfileSecond}, WorkflowStep_ScannerLoadTarget}};
}

QList<Wire> ScannerPages::wires(const WindowParts& parts) {
    return {
        {FROM(sgWorkflowStepSetGreen, _loadTargetView, _referenceView, _cropView, _profileView),
         TO(onWorkflowStepSetGreen, parts.navigator)},
        {FROM(sgRunProgressTimer, _profileView), TO(onLockUI, parts.window)},
    };
}

bool ScannerPages::isBuilding() const {
    // Between workflows the idle model answers, so there is no null case to handle.
    return _profileView->profileModel()->isProfileCreationInProgress();
}

void ScannerPages::workflowBegins(ScannerIccProfileModel& model) {
    _loadTargetView->reset();
    // The view keeps pointing at the caller's model, so workflowEnds must be called before that
    // model is destroyed.
    _profileView->setProfileModel(&model);
}

void ScannerPages::workflowEnds(ScannerIccProfileModel& model) {
    // A late farewell must not disturb a successor. If A begins, then B begins and only then A
    // ends, the view already holds B's model, so the call for A returns without a reset.
    if (_profileView->profileModel() != &model)
        return;
    _loadTargetView->reset();
    _profileView->setProfileModel(_idleModel.get());
}
