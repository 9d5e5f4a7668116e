#include "workflow/LoadCalibrationWorkflow.h"

#include "foundation/Logger.h"
#include "records/DisplayProfileUtil.h"
#include "workflow/PageModels.h"

#include <QFileInfo>

void LoadCalibrationWorkflow::forgetCalibration() {
    isCalibrationLoaded = false;
    profileExists = false;
    profilePath.clear();
}

void LoadCalibrationWorkflow::onSelectDisplay(const DisplayInfo& display) {
    selectedDisplay = display;
    forgetCalibration();

    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    options._displayName = display.displayName;
    options._displayId = display.displayId;
    options._displaySerialNumber = display.serialNumber;
    options._displayManufacturerId = display.manufacturerId;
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
    if (monitor->profileName(profilePath) && !profilePath.isEmpty()) {
        // It may have got another name together with its calibration.
        const QString namesake = QFileInfo(profilePath).path() + '/' + file.completeBaseName();
        if (QFileInfo::exists(namesake))
            profilePath = namesake;
        profileExists = QFileInfo::exists(profilePath);
    } else
        Logger::display().message(QStringLiteral("No associated profile."));
}

void LoadCalibrationWorkflow::onSelectPreset(DisplayProfileOptionsInfo::eDisplayPreset chosen) {
    preset = chosen;
    DisplayProfileOptionsInfo::getInstance()->setCalibrationPreset(chosen);
}

void LoadCalibrationWorkflow::onLoadCalibrationFinished(bool success) {
    if (!success || !profileExists || !selectedDisplay)
        return;
    QString error;
    if (!DisplayProfileUtil::installAndActivateProfile(profilePath, selectedDisplay->displayId, error))
        return msgError(error);
    DisplayProfileOptionsInfo::setPresetOfProfile(profilePath, preset);
}
