/*
 * Connects the profile model to the link workflow: the name lives in the workflow's settings,
 * readiness depends on its two profiles, and a build is prepared there and run by the profile
 * thread. Each function allows for a model without a workflow.
 */
#include "link/LinkProfileModel.h"

#include "foundation/FileUtility.h"
#include "link/LinkProfileWorkflow.h"
#include "profile/CreateProfileThread.h"

void LinkProfileModel::setProfileName(const QString& name) {
    if (_workflow)
        _workflow->info().linkProfileName = name;
}

// The name is stored as given and cleaned only on the way out.
QString LinkProfileModel::getProfileName() {
    return _workflow ? FileUtility::removeIllegalCharFromFileName(_workflow->info().linkProfileName) : QString();
}

QString LinkProfileModel::missingData() {
    if (!_workflow || !_workflow->hasProfile(LinkInput_Source))
        return tr("Select a source profile first.");
    return _workflow->hasProfile(LinkInput_Destination) ? QString() : tr("Select a destination profile first.");
}

bool LinkProfileModel::haveSourcesChanged() {
    return _workflow && (!_workflow->followProfiles() || _workflow->areProfilesOthers);
}

void LinkProfileModel::createProfile(const QString& name) {
    if (!_workflow)
        return;
    // Has to precede prepareBuild(), so that the build can use the black generation that is shown.
    _workflow->info().linkBlackGenType = _workflow->shownLinkType();
    _workflow->areProfilesOthers = false;
    IccProfileModel::createProfile(name);
    profileThread()->startBuildingLinkProfile(_workflow->prepareBuild(profileTempOutputPath()));
}

#include "moc_LinkProfileModel.cpp"
