/*
 * Takes the user from a chosen display and a stored calibration file to a monitor with the fitting
 * profile. Choosing a display drops the file chosen before, so the file has to come second.
 * onSelectFile() loads the calibration into the controller and looks for its profile, and
 * onLoadCalibrationFinished() uses those findings to install the profile or to record that there
 * is none.
 */
#include "workflow/LoadCalibrationWorkflow.h"

#include "colour/EngineHandles.h"
#include "colour/ProfilesDirectory.h"
#include "engine/RefraxSDKWrapper.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/CalibratedProfiles.h"
#include "workflow/PageModels.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QFileInfo>

namespace {

// In a folder of the user's choice. Those of earlier versions don't say which calibration they are of, and go by their
// names alone; but so may profiles from elsewhere be called, and those of printers and other displays.
QString profileCalled(const QStringList& paths, const QString& calibration, int display) {
    const auto isOfEarlierVersion = [&](const QString& path) {
        return RefraxSDKWrapper::isProfileCreatedByChromaforge(path) &&
               RefraxSDKWrapper::getProfileDeviceType(path) == ProfileDeviceType_Display &&
               !YKDisplayProfileIsAnothers(engineText(path).get(), display);
    };
    // The first path that passes wins, so the preferred one goes first. A profile that names a
    // calibration is judged by that alone.
    for (const QString& path : paths) {
        const QString own = DisplayProfileUtil::monitorCalibration(path);
        if (own.isEmpty() ? isOfEarlierVersion(path) : own == calibration)
            return path;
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
    // Cleared before anything can fail, so an early return leaves no result of the previous file
    // behind.
    forgetCalibration();
    MonitorCalibrationsSource* const source = provided<MonitorCalibrationsSource>();
    MonitorCalibrations* const monitor = source ? source->ofSelectedDisplay() : nullptr;
    if (!monitor) {
        Logger::display().error(sourceLocation(), QStringLiteral("No display controller."));
        return;
    }

    // The calibration "Office.icc" is the file "Office.icc.xml".
    const QFileInfo file(path);
    // The name is looked up in the folder set just before, so loading is tried only if that
    // succeeded. A failure doesn't end the method: the profile is still searched for.
    isCalibrationLoaded =
        monitor->setCalibrationPath(file.canonicalPath()) && monitor->loadCalibration(file.completeBaseName());
    QString stored;
    monitor->profileName(stored);
    // What was kept before it had a profile names none.
    const QFileInfo place(stored);
    // The expected place is beside the profile stored with the calibration: "/p/Old.icc" and the
    // file "Office.icc.xml" give "/p/Office.icc".
    profilePath =
        (place.isAbsolute() ? place.path() + '/' : WorkspaceUtilities::getUserProfilePath()) + file.completeBaseName();
    QString profile = CalibratedProfiles().profileOf(path, monitor->fingerprintOf(path));
    // Names are tried only when no indexed profile states this calibration, first the expected
    // path and then the stored one.
    if (profile.isEmpty())
        profile = profileCalled({profilePath, stored}, monitor->fingerprintOf(path),
                                selectedDisplay ? selectedDisplay->displayId : -1);
    // If nothing is found, profilePath keeps the expected path, so it must be read together with
    // profileExists.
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

void LoadedCalibration::onLoadCalibrationFinished(bool success) const {
    // After a failed load the installed profile and the records stay as they were.
    if (!success || !selectedDisplay)
        return;
    const int display = selectedDisplay->displayId;
    if (!profileExists) { // the present one's curves are for another setting
        DisplayProfileUtil::setLinearLUTs(display);
        return CalibratedMonitors::setUnprofiled(selectedDisplay->hardwareId,
                                                 ProfilesDirectory::getInstance()->getCurrentProfilePath(display));
    }
    QString error;
    // Returns before the record is written, so a monitor is set down as profiled only with a
    // profile that was really activated.
    if (!DisplayProfileUtil::installAndActivateProfile(profilePath, display, error))
        return WorkFlow::msgError(error);
    CalibratedMonitors::setProfiled(selectedDisplay->hardwareId, profilePath);
}
