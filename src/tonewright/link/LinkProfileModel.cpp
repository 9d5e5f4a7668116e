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

bool LinkProfileModel::isDataComplete() {
    return _workflow && QFileInfo::exists(_workflow->profileName(LinkInput_Source)) &&
           QFileInfo::exists(_workflow->profileName(LinkInput_Destination));
}

void LinkProfileModel::createProfile(const QString& name) {
    if (!_workflow)
        return;
    _workflow->info().linkBlackGenType = _workflow->shownLinkType();
    IccProfileModel::createProfile(name);
    profileThread()->startBuildingLinkProfile(_workflow->prepareBuild(profileTempOutputPath()));
}

#include "moc_LinkProfileModel.cpp"
