#include "workflow/LoadCalibrationWorkflow.h"

#include "colour/ProfilesDirectory.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/PageModels.h"
#include "workflow/WorkspaceUtilities.h"

#include <QDirIterator>
#include <QFileInfo>

namespace {

// It may be called otherwise by now, and another profile may have taken its name. Only those of earlier versions go by
// their names alone.
QString findProfile(const QString& path, const QString& namesake, const QString& calibration) {
    for (const QString& named : {QFileInfo(path).path() + '/' + namesake, path}) {
        const QString own = DisplayProfileUtil::monitorCalibration(named);
        if (QFileInfo(named).isFile() && (own.isEmpty() || own == calibration))
            return named;
    }
    if (calibration.isEmpty()) // or any profile without one would do
        return {};
    for (const bool ofUser : {true, false}) {
        QDirIterator files(WorkspaceUtilities::getProfilePath(ofUser),
                           {QStringLiteral("*.icc"), QStringLiteral("*.icm")}, QDir::Files,
                           QDirIterator::Subdirectories);
        while (files.hasNext())
            if (const QString file = files.next(); DisplayProfileUtil::monitorCalibration(file) == calibration)
                return file;
    }
    return {};
}

} // namespace

void LoadCalibrationWorkflow::forgetCalibration() {
    isCalibrationLoaded = false;
    profileExists = false;
    profilePath.clear();
}

void LoadCalibrationWorkflow::onSelectDisplay(const DisplayInfo& display) {
    selectedDisplay = display;
    forgetCalibration();

    DisplayProfileOptionsInfo::getInstance()->setDisplay(display);
}

void LoadCalibrationWorkflow::onSelectFile(const QString& path) {
    forgetCalibration();
    MonitorCalibrationsSource* const source = provided<MonitorCalibrationsSource>();
    MonitorCalibrations* const monitor = source ? source->ofSelectedDisplay() : nullptr;
    if (!monitor) {
        Logger::display().error(sourceLocation(), QStringLiteral("No display controller."));
        return;
    }

    // The calibration "Office.icc" is the file "Office.icc.xml".
    const QFileInfo file(path);
    isCalibrationLoaded =
        monitor->setCalibrationPath(file.canonicalPath()) && monitor->loadCalibration(file.completeBaseName());
    monitor->profileName(profilePath);
    const QString profile = findProfile(profilePath, file.completeBaseName(), monitor->fingerprintOf(path));
    profileExists = !profile.isEmpty();
    if (profileExists)
        profilePath = profile;
    else
        Logger::display().message(QStringLiteral("No associated profile."));
}

void LoadCalibrationWorkflow::onSelectPreset(DisplayProfileOptionsInfo::eDisplayPreset chosen) {
    preset = chosen;
    DisplayProfileOptionsInfo::getInstance()->setCalibrationPreset(chosen);
}

void LoadCalibrationWorkflow::onLoadCalibrationFinished(bool success) {
    if (!success || !selectedDisplay)
        return;
    const int display = selectedDisplay->displayId;
    if (!profileExists) { // the present one's curves are for another setting
        DisplayProfileUtil::setLinearLUTs(display);
        return CalibratedMonitors::setUnprofiled(selectedDisplay->hardwareId,
                                                 ProfilesDirectory::getInstance()->getCurrentProfilePath(display));
    }
    QString error;
    if (!DisplayProfileUtil::installAndActivateProfile(profilePath, display, error))
        return msgError(error);
    CalibratedMonitors::setProfiled(selectedDisplay->hardwareId);
}
