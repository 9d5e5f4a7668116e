/*
 * Answers the questions of the profile page from the current scanner workflow and starts the build
 * there. Name, version, scan and patches stay in the workflow, which is looked up anew at each
 * call and may be absent. Only the chosen version is also kept in the settings, so it outlasts the
 * workflow.
 */
#include "scanner/ScannerIccProfileModel.h"

#include "foundation/ChromaforgeSettings.h"
#include "profile/CreateProfileThread.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/TargetImage.h"

#include <utility>

namespace {

constexpr const char* versionKey = "Scanner Icc Version";

ScannerProfileWorkflow* workflow() {
    return WorkFlow::getScannerProfileInstance();
}

} // namespace

void ScannerIccProfileModel::setProfileName(const QString& name) {
    if (workflow())
        workflow()->profileName = name;
}

QString ScannerIccProfileModel::getProfileName() {
    if (!workflow())
        return {};
    // The suggested name is stored at the first request, so later ones get the same. Setting an
    // empty name brings a new suggestion.
    if (workflow()->profileName.isEmpty())
        setProfileName(getInitialProfileName(QStringLiteral("Scanner")));
    return workflow()->profileName;
}

// Earlier releases stored the translated name of the version.
eIccProfileVersion ScannerIccProfileModel::storedProfileVersion() {
    const QString stored = ChromaforgeSettings::getInstance()->value(versionKey).toString();
    // Text without a 2, also that of a setting never written, means version 4.
    return stored.contains('2') ? IccProfileVersion_2 : IccProfileVersion_4;
}

void ScannerIccProfileModel::setProfileVersion(eIccProfileVersion version) {
    ChromaforgeSettings::getInstance()->setValue(versionKey,
                                                 int(IccProfileVersionTypes::convertToYKProfileVersion(version)));
    // std::exchange stores the new version and returns the former, so choosing the same one again
    // keeps the profile.
    if (workflow() && std::exchange(workflow()->profileVersion, version) != version)
        onTestChartInfoUpdated(); // the profile that was made is of the other one
}

QString ScannerIccProfileModel::missingData() {
    // The first thing missing is named, in the order of the user's steps; an empty text means that
    // nothing is missing.
    if (!workflow() || !workflow()->targetImage())
        return tr("Load the scan of your target first.");
    if (workflow()->targetImage()->hasChanged())
        return tr("The file of your scan has changed. Load it again first.");
    if (!workflow()->hasTargetColor())
        return tr("Set the crop marks of your scan first.");
    return workflow()->hasMeasuredColor() ? QString() : tr("Select the reference of your target first.");
}

void ScannerIccProfileModel::createProfile(const QString& name) {
    if (!workflow())
        return;
    IccProfileModel::createProfile(name);
    // The path is worked out here, before the build starts. The workflow is bound as a plain
    // pointer, so it has to outlive the build.
    profileThread()->startBuildingScannerProfile(
        std::bind_front(&ScannerProfileWorkflow::createScannerProfile, workflow(), profileTempOutputPath()));
}

bool ScannerIccProfileModel::getHasMeasuredColor() {
    return workflow() && workflow()->hasMeasuredColor();
}

QList<YKCT::Patch> ScannerIccProfileModel::getTestChartPatches() {
    return workflow() ? workflow()->patches() : QList<YKCT::Patch>();
}
