// Calibrations in files, and on their way back into the monitor.
#include "display/control/DisplayController.h"

#include "colour/ProfilesDirectory.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "records/CalibratedMonitors.h"
#include "workflow/WorkspaceUtilities.h"

#include <QCoreApplication>
#include <QDir>

namespace {

// Of calibrations that have no profile yet. The user's own folder holds the others.
QString keptFolder() {
    // Nothing is put between the two parts, so the data path has to end in a separator, and the
    // result ends in one as well.
    return FileUtility::getInstance()->getCorvaneDataPath() + QStringLiteral("Calibrations/");
}

} // namespace

// The library forgets it whenever it looks for the monitor, and the profile may be made another day.
void DisplayController::keepCalibration() {
    // Hardware id and preset make up the name, so a second calibration for the same pair goes by
    // the same name as the first.
    const QString name = FileUtility::removeIllegalCharFromFileName(
        QStringLiteral("%1 %2").arg(_options._displayHardwareId).arg(_options._calibratedPreset));
    FileUtility::getInstance()->createDirIfDoesNotExist(keptFolder());
    guarded([&] {
        return _calibrator.stateSetCalibrationPath(keptFolder()) &&
               _calibrator.stateSave(name, _options._displaySerialNumber);
    });
}

// Of measurements from a file, the calibration may be an older one, which has been stored already.
bool DisplayController::saveCalibration(const QString& profile) {
    // Three places are tried in turn: the state in the calibrator, the folder of stored
    // calibrations, then the kept ones. The first is written by the library itself, the others are
    // copied as files.
    const QString& calibration = _options._monitorCalibration;
    if (QString present; _calibrator.stateFingerprint(present) && present == calibration)
        return guarded([&] { return _calibrator.stateSave(profile, _options._displaySerialNumber); });
    QString stored = storedCalibration(calibration);
    if (stored.isEmpty() && !calibration.isEmpty())
        for (const QFileInfo& kept : QDir(keptFolder()).entryInfoList({QStringLiteral("*.xml")}, QDir::Files))
            if (fingerprintOf(kept.filePath()) == calibration)
                stored = kept.filePath();
    // The profile's suffix stays in the name, so Desk.icc gets Desk.icc.xml. The search above may
    // have found that very file, and then there is nothing to copy.
    const QString copy =
        WorkspaceUtilities::getDisplayCalibrationPath() + QFileInfo(profile).fileName() + QStringLiteral(".xml");
    if (stored == copy)
        return true;
    QFile file(stored);
    const QByteArray content =
        !stored.isEmpty() && file.open(QFile::ReadOnly) ? FileUtility::contentOf(file) : QByteArray();
    // The error is looked at after reading, because a file that opened can still fail midway.
    // Empty content counts as a failure too, so an existing copy isn't replaced by nothing.
    return (!content.isEmpty() && file.error() == QFile::NoError &&
            FileUtility::replaceFile(copy, content) == FileUtility::Replaced) ||
           Logger::display().fail(QStringLiteral("The calibration %1 is stored nowhere.").arg(calibration));
}

// Only what is on its cable can tell.
std::optional<bool> DisplayController::hasControlsOf(const QString& fingerprint) {
    const QStringList parts = fingerprint.split(':');
    Customization::eConnectStatus status{};
    // A fingerprint without exactly three parts is turned down before the monitor is opened. An
    // empty result means unknown, which callers must keep apart from false.
    if (parts.size() != 3 || !openSelectedDisplay(status))
        return {};
    double brightness = 0, contrast = 0;
    const bool isRead = _calibrator.getBacklight(brightness) && _calibrator.contrast(contrast);
    closeSelectedDisplay();
    if (!isRead)
        return {};
    // Both sides are rounded to whole numbers. With "x:120.4:75" and a monitor that reads 119.8
    // and 75.2, this compares 120 with 120 and 75 with 75, and the answer is true.
    return qRound(brightness) == qRound(parts[1].toDouble()) && qRound(contrast) == parts[2].toInt();
}

// The result stays empty unless the file yields a fingerprint.
QString DisplayController::fingerprintOf(const QString& file) {
    QString fingerprint;
    guarded([&] {
        fingerprint = ColorCalibrator::fingerprintOfFile(file);
        return true;
    });
    return fingerprint;
}

QString DisplayController::storedCalibration(const QString& fingerprint) {
    // A file without a readable fingerprint gives an empty one, so an empty search would match the
    // first such file.
    if (fingerprint.isEmpty())
        return {};
    const QDir folder(WorkspaceUtilities::getDisplayCalibrationPath());
    for (const QFileInfo& file : folder.entryInfoList({QStringLiteral("*.xml")}, QDir::Files))
        if (fingerprintOf(file.filePath()) == fingerprint)
            return file.filePath();
    return {};
}

bool DisplayController::loadCalibration(const QString& profile) {
    return guarded([&] { return _calibrator.stateLoad(profile, _options._displaySerialNumber); });
}

// A file that is something else, or damaged, hides no other.
bool DisplayController::scanForCalibrations(const QString& displayId, const QString& folder, QList<QFileInfo>& files) {
    // Matches are added to what the list already holds. Entries from an earlier folder therefore
    // make the result true even if this one has none.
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
    // The end of the run is recorded under these two and not under _options, see
    // onSendCalibrationFinished.
    _sentTo = _options;
    _sentPreset = _options.getCalibrationPreset();
    // Noted before the library starts. A failed start takes it back below, and a failed run does
    // so in onSendCalibrationFinished if the monitor is as before.
    CalibratedMonitors::beginChange(_options._displayHardwareId,
                                    ProfilesDirectory::getInstance()->getCurrentProfilePath(_options._displayId),
                                    _sentPreset);
    // True means that sending has begun. Its outcome comes later, with sgSendComplete.
    if (_calibrator.attach(&_loadCalMessageObserver) && _calibrator.attach(&_loadCalMeasureObserver) &&
        _calibrator.startSendCalibration())
        return true;
    detachSendObservers();
    CalibratedMonitors::undoChange(_options._displayHardwareId);
    return log.fail(QStringLiteral("startSendCalibration failed."));
}

bool DisplayController::sendCalibrationCancel() {
    // This is a request; the code given here is the one that onSendCalibrationFinished reports as
    // canceled by the user.
    _loadCalMeasureObserver.cancel(CanceledByUser);
    return true;
}

void DisplayController::endSending() {
    _calibrator.detach(&_loadCalMeasureObserver); // waits for the run
    // Calls that the run has queued for the observer are delivered now. Before the detach has
    // waited, more of them could still be added.
    QCoreApplication::sendPostedEvents(&_loadCalMeasureObserver, QEvent::MetaCall);
}

void DisplayController::detachSendObservers() {
    _calibrator.detach(&_loadCalMessageObserver);
    _calibrator.detach(&_loadCalMeasureObserver);
}
