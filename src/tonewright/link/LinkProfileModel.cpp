#include "link/LinkProfileModel.h"

#include "foundation/FileUtility.h"
#include "link/LinkProfileWorkflow.h"
#include "profile/CreateProfileThread.h"

#include <QFileInfo>

void LinkProfileModel::setProfileName(const QString& name) {
    if (_workflow)
        _workflow->info().linkProfileName = name;
}

QString LinkProfileModel::getProfileName() {
    return _workflow ? FileUtility::removeIllegalCharFromFileName(_workflow->info().linkProfileName) : QString();
}

QString LinkProfileModel::missingData() {
    if (!_workflow || !QFileInfo::exists(_workflow->profileName(LinkInput_Source)))
        return tr("Select a source profile first.");
    return QFileInfo::exists(_workflow->profileName(LinkInput_Destination)) ? QString()
                                                                            : tr("Select a destination profile first.");
}

void LinkProfileModel::createProfile(const QString& name) {
    if (!_workflow)
        return;
    _workflow->info().linkBlackGenType = _workflow->shownLinkType();
    IccProfileModel::createProfile(name);
    profileThread()->startBuildingLinkProfile(_workflow->prepareBuild(profileTempOutputPath()));
}

#include "moc_LinkProfileModel.cpp"
