// Calibrations in files, and on their way back into the monitor.
#include "display/control/DisplayController.h"

#include "foundation/Logger.h"

#include <QDir>

bool DisplayController::saveCalibration(const QString& profile) {
    return guarded([&] { return _calibrator.stateSave(profile, _options._displaySerialNumber); });
}

bool DisplayController::loadCalibration(const QString& profile) {
    return guarded([&] { return _calibrator.stateLoad(profile, _options._displaySerialNumber); });
}

// A file that is something else, or damaged, hides no other.
bool DisplayController::scanForCalibrations(const QString& displayId, const QString& folder, QList<QFileInfo>& files) {
    for (const QFileInfo& file : QDir(folder).entryInfoList({QStringLiteral("*.xml")}, QDir::Files)) {
        QString variant, schema, identifier;
        if (guarded([&] {
                return _calibrator.readCalibrationHeader(file.canonicalFilePath(), variant, schema, identifier);
            }) &&
            identifier == displayId)
            files += file;
    }
    return !files.isEmpty();
}

bool DisplayController::sendCalibration() {
    Logger& log = Logger::display();
    if (!isCalibrationLoaded())
        return log.fail(QStringLiteral("No calibration data."));
    if (!_calibrator.setCurrentPreset(ccCalibrationPreset()) || !_calibrator.setFormerPreset(formerPreset()))
        return log.fail(QStringLiteral("setCurrentPreset failed."));
    _progressTotal = 0;
    if (_calibrator.attach(&_loadCalMessageObserver) && _calibrator.attach(&_loadCalMeasureObserver) &&
        _calibrator.startSendCalibration())
        return true;
    detachSendObservers();
    return log.fail(QStringLiteral("startSendCalibration failed."));
}

bool DisplayController::sendCalibrationCancel() {
    _loadCalMeasureObserver.cancel(CanceledByUser);
    return true;
}

void DisplayController::detachSendObservers() {
    _calibrator.detach(&_loadCalMessageObserver);
    _calibrator.detach(&_loadCalMeasureObserver);
}
