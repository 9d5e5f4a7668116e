/*
 * Names a profile, has it built in a temporary file on a thread, copies the result to the chosen
 * places and then keeps track of the file. createProfile settles places and temporary path before
 * the derived model starts the thread; onProfilingThreadFinished ends the build and lets
 * keepProfile do the copying and save the monitor's calibration. _profile is empty from the start
 * of a build until a copy succeeds, and _inProgress keeps a second build from being allowed
 * meanwhile. Later followProfile compares _profile with the disk and either follows a new name or
 * resets the page.
 */
#include "profile/IccProfileModel.h"

#include "colour/EngineHandles.h"
#include "desktop/Utilities.h"
#include "engine/RefraxSDKWrapper.h"
#include "files/ProfileFileUtility.h"
#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"
#include "profile/CreateProfileThread.h"
#include "records/CalibratedMonitors.h"
#include "records/DisplayProfileUtil.h"
#include "vocabulary/Provided.h"
#include "workflow/PageModels.h"
#include "workflow/WorkFlow.h"
#include "workflow/WorkflowModel.h"
#include "workflow/WorkspaceUtilities.h"

#include <refrax/display.h>

#include <QDir>
#include <QFileInfo>
#include <QStorageInfo>

#include <algorithm>

namespace {

bool readFile(const QString& path, QByteArray& content) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        return false;
    content = FileUtility::contentOf(file);
    return file.error() == QFile::NoError;
}

// The whole file name counts, but not the folder: Screen.icc has its calibration in
// Screen.icc.xml, wherever the profile lies.
QString calibrationOf(const QString& profile) {
    return WorkspaceUtilities::getDisplayCalibrationPath() + QFileInfo(profile).fileName() + QStringLiteral(".xml");
}

MonitorCalibrations* monitorCalibrations() {
    MonitorCalibrationsSource* const source = provided<MonitorCalibrationsSource>();
    return source ? source->ofSelectedDisplay() : nullptr;
}

// Perhaps under another name. Without its monitor nobody can tell.
bool isStored(const QString& calibration) {
    MonitorCalibrations* const monitor = monitorCalibrations();
    const QDir folder(WorkspaceUtilities::getDisplayCalibrationPath());
    const QFileInfoList files = folder.entryInfoList({QStringLiteral("*.xml")}, QDir::Files);
    // In doubt the answer is yes, so that the former profile is kept rather than lost.
    return !monitor || std::ranges::any_of(files, [&](const QFileInfo& file) {
        return monitor->fingerprintOf(file.filePath()) == calibration;
    });
}

// Which calibration is stored under a profile's name, or without one the profile's own.
QString fingerprintFor(const QString& profile) {
    const QString file = calibrationOf(profile);
    MonitorCalibrations* const monitor = QFile::exists(file) ? monitorCalibrations() : nullptr;
    return monitor ? monitor->fingerprintOf(file) : DisplayProfileUtil::monitorCalibration(profile);
}

// A calibrated monitor's profile whose name a new one takes, and the calibration that is stored under that name, which
// may be that of a renamed profile. They go on under a name of their own: without them nobody could bring the monitor
// back to what it was.
class FormerCalibration {
public:
    // Reads the former files into memory, so it has to be made before the new profile overwrites
    // them.
    explicit FormerCalibration(const QString& profile)
        : _profile(profile)
        , _fingerprint(fingerprintFor(profile)) {
        // A calibration under the profile's name is reason enough to keep the profile. Without
        // one, the profile must name a calibration that is still stored somewhere. Otherwise the
        // profile isn't read, and keep() has nothing to do.
        if (readFile(calibrationOf(profile), _calibration) ||
            (CalibratedMonitors::isCalibration(_fingerprint) && isStored(_fingerprint)))
            readFile(profile, _content);
    }

    // False when there is no room for them.
    bool keep() {
        if (_content.isEmpty() && _calibration.isEmpty())
            return true;
        const QFileInfo file(_profile);
        // The empty _name forces the first round. Screen.icc becomes Screen (2).icc, and if a
        // profile or a calibration already has that name, Screen (3).icc. Both files have to be
        // free, since the calibration is found by the profile's name.
        for (int number = 2; _name.isEmpty() || QFile::exists(_name) || QFile::exists(calibrationOf(_name)); ++number)
            _name = file.path() +
                    QStringLiteral("/%1 (%2).%3").arg(file.completeBaseName(), QString::number(number), file.suffix());
        const auto write = [](const QString& path, const QByteArray& content) {
            return content.isEmpty() || FileUtility::replaceFile(path, content) == FileUtility::Replaced;
        };
        const bool isKept = write(_name, _content) && write(calibrationOf(_name), _calibration);
        if (!isKept)
            drop();
        return isKept;
    }
    void drop() const {
        if (_name.isEmpty())
            return;
        QFile::remove(_name);
        QFile::remove(calibrationOf(_name));
    }
    // The new profile may be of the same calibration.
    void dropIfRepeated() const {
        // If a calibration file was stored before, the copies may go only once the new profile has
        // one too. Equal fingerprints then mean that the new files describe the same calibration
        // as the copies.
        const bool isAsWhole = _calibration.isEmpty() || QFile::exists(calibrationOf(_profile));
        if (isAsWhole && fingerprintFor(_profile) == _fingerprint)
            drop();
    }

private:
    const QString _profile, _fingerprint;
    QByteArray _calibration, _content;
    QString _name; // that they go on under
};

bool isScannerWorkflow(eWorkflowType type) {
    return type == WorkflowType_ScannerProfile || type == WorkflowType_ScannerProfileSecond;
}

// The steps whose settings come with a profile that is opened.
QList<eWorkflowStep> stepsInProfile(eWorkflowType type) {
    switch (type) {
    case WorkflowType_DisplayProfile:
    case WorkflowType_ProjectorProfile:
        return {WorkflowStep_DisplayProfileOptions, WorkflowStep_DisplayProfileSettings, WorkflowStep_DisplayPatchSet,
                WorkflowStep_DisplayMeasurement, WorkflowStep_IccDisplayProfile};
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOBC:
        return {WorkflowStep_PatchSet, WorkflowStep_TestChart, WorkflowStep_Measurement, WorkflowStep_OBC,
                WorkflowStep_IccProfile};
    default:
        return {};
    }
}

} // namespace

IccProfileModel::IccProfileModel() {
    // A cancel that comes too early is tried again after 10 ms, each try starting the timer for
    // the next.
    _cancelling.setSingleShot(true);
    _cancelling.setInterval(10);
    connect(&_cancelling, &QTimer::timeout, this, &IccProfileModel::onCancelProfileCreation);
}
IccProfileModel::~IccProfileModel() = default;

void IccProfileModel::setWorkflowType() {
    _profile = {};
    emit sgWorkFlowTypeChanged();
    emit sgUpdateGamutView();
}

void IccProfileModel::onTestChartInfoUpdated() {
    // During a build _profile is already empty, and a reset would take the page away from its
    // progress.
    if (_thread && _thread->isRunning())
        return;
    _profile = {};
    emit sgResetView();
}

// --- Name and places

QString IccProfileModel::getInitialProfileName(const QString& name) const {
    // In an optimization Paper becomes Paper_opt, while Paper_opt stays as it is, so the ending
    // doesn't pile up over several rounds. The extension is added only to a name without a suffix.
    QString proposal = name.isEmpty() ? tr("Default Profile Name") : name;
    const QString ending = QStringLiteral("_opt");
    if (WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileOptimization && !proposal.endsWith(ending))
        proposal += ending;
    if (QFileInfo(proposal).suffix().isEmpty())
        proposal += WorkspaceUtilities::getProfileExtension();
    return proposal;
}

// The one way from a name to a file name. The check for a taken name, the build and the following
// of renames go through it, or they would speak of different files.
QString IccProfileModel::fileNameOf(const QString& name) {
    return ProfileFileUtility::appendProfileExtension(FileUtility::removeIllegalCharFromFileName(name));
}

// Where a file of that name goes. A later one is the more lasting place.
QStringList IccProfileModel::chosenPlaces(const QString& fileName) {
    // The hot folder, if chosen, has to come first: createProfile drops the first place when that
    // folder is gone. keepProfile treats the last place as the one that the calibration belongs
    // to.
    QStringList places;
    if (shouldAllowToRemoveHotFolderSelection())
        places += getHotFolderSelection() + QDir::separator() + fileName;
    if (loadToSystemFolder())
        places += WorkspaceUtilities::getSystemProfilePath() + fileName;
    if (loadToUserFolder())
        places += WorkspaceUtilities::getUserProfilePath() + fileName;
    return places;
}

bool IccProfileModel::isAnothersProfile(const QString& name) const {
    constexpr int noDisplay = -1;
    return YKDisplayProfileIsAnothers(engineText(fileNameOf(name)).get(), noDisplay);
}

bool IccProfileModel::isProfileNameTaken(const QString& name) {
    const QStringList places = chosenPlaces(fileNameOf(name));
    return isAnothersProfile(name) ||
           std::any_of(places.begin(), places.end(), [](const QString& path) { return QFileInfo::exists(path); });
}

void IccProfileModel::saveToSystemFodler(int state) {
    WorkflowSettings::getInstance()->setSaveToSystemFodler(state == Qt::Checked);
    notifyReadyToMakeProfile();
}

void IccProfileModel::saveToUserFolder(int state) {
    WorkflowSettings::getInstance()->setSaveToUserFodler(state == Qt::Checked);
    notifyReadyToMakeProfile();
}

bool IccProfileModel::loadToSystemFolder() const {
    return WorkflowSettings::getInstance()->getSaveToSystemFodler();
}

bool IccProfileModel::loadToUserFolder() const {
    return WorkflowSettings::getInstance()->getSaveToUserFodler();
}

// --- Building

void IccProfileModel::notifyReadyToMakeProfile() {
    emit sgReadyToMakeProfile(isAllowedToMakeProfile());
}

QString IccProfileModel::missingStep() {
    const QString data = missingData();
    const bool hasPlace = loadToSystemFolder() || loadToUserFolder() || shouldAllowToRemoveHotFolderSelection();
    // Missing data comes before a missing place. With a place chosen and nothing missing, data is
    // empty, which means ready.
    return !data.isEmpty() || hasPlace ? data : tr("Choose under Profile Distribution where to save the profile.");
}

bool IccProfileModel::isAllowedToMakeProfile() {
    const bool isAllowed = missingStep().isEmpty() && !_inProgress;
    Logger::display().message(QStringLiteral("IccProfileModel::isAllowedToMakeProfile() = %1.").arg(isAllowed));
    return isAllowed;
}

void IccProfileModel::createProfile(const QString& name) {
    const QString fileName = fileNameOf(name);
    // At least one place must be chosen, which isAllowedToMakeProfile checks beforehand:
    // keepProfile takes the last entry of the list.
    _places = chosenPlaces(fileName);
    // A hot folder that is gone is dropped only if another place remains. As the sole place it
    // stays in the list.
    if (shouldAllowToRemoveHotFolderSelection() && _places.size() > 1 && !QDir(getHotFolderSelection()).exists())
        _places.removeFirst(); // the others will do
    _temporaryPath = FileUtility::getTemporaryPath() + fileName;
    _thread = std::make_unique<CreateProfileThread>(WorkflowModel::getWorkflowType());
    connect(_thread.get(), &CreateProfileThread::sgProfilingThreadFinished, this,
            &IccProfileModel::onProfilingThreadFinished);
    // Given up before the outcome is known: after a failed build the page has no profile.
    _profile = {};
    setBuilding(true);
}

void IccProfileModel::setBuilding(bool builds) {
    _inProgress = builds;
    emit sgBuilding(builds);
}

int IccProfileModel::printerProgress() const {
    RefraxSDKWrapper* const engine = RefraxSDKWrapper::getInstance();
    return WorkflowModel::getWorkflowType() == WorkflowType_PrinterProfileOptimization
               ? engine->getPrinterOptimizationProgress()
               : engine->getPrinterProfilingProgress();
}

// Calls itself through the timer until the engine has begun, then sends the cancel that fits the
// workflow. The build counts as running until onProfilingThreadFinished comes.
void IccProfileModel::onCancelProfileCreation() {
    if (_inProgress && printerProgress() < 0)
        return _cancelling.start(); // nothing would hear it yet
    switch (WorkflowModel::getWorkflowType()) {
    case WorkflowType_PrinterProfileEasy:
    case WorkflowType_TrellanCalibration:
    case WorkflowType_PindlePostScriptPrinter:
    case WorkflowType_PindlePrinter:
    case WorkflowType_PrinterProfilePro:
    case WorkflowType_PrinterProfileOBC:
        RefraxSDKWrapper::getInstance()->cancelPrinterProfileCreation();
        break;
    case WorkflowType_PrinterProfileOptimization:
        RefraxSDKWrapper::getInstance()->cancelPrinterProfileOptimization();
        break;
    default:
        break;
    }
}

void IccProfileModel::onProfilingThreadFinished(bool result, int status) {
    // Else a cancel that is still waiting could hit the next build.
    _cancelling.stop();
    setBuilding(false);
    // keepProfile may turn a success into another status, and what follows goes by the new value:
    // with the profile missing in one place, status becomes 1 and sgProfileLoaded isn't sent.
    if (result && (status == CreationStatus_Saved || status == CreationStatus_Overexposed))
        status = keepProfile(status);
    else
        Utilities::XSysBeepError();

    emit sgProfileCreationFinish(result, _thread ? _thread->getLastError() : QString(), status);
    if (!isScannerWorkflow(WorkflowModel::getWorkflowType()) && result && status == CreationStatus_Saved)
        emit sgProfileLoaded();
}

// Copies the new profile to all chosen places. It stays where it was built as long as none has it.
int IccProfileModel::keepProfile(int status) {
    WorkspaceUtilities::getUserProfilePath(); // makes the folder anew should it have vanished meanwhile
    QByteArray profile;
    const bool isRead = readFile(_temporaryPath, profile);
    const QString lastPlace = _places.constLast();
    FormerCalibration former(lastPlace);
    QStringList failed;
    bool isLastKept = false;
    for (const QString& place : _places) {
        // After the loop isLastKept speaks of the last place. There the former files must be kept
        // first; if they can't be, the old profile isn't overwritten and the place counts as
        // failed.
        isLastKept = isRead && (place != lastPlace || former.keep()) &&
                     FileUtility::replaceFile(place, profile) == FileUtility::Replaced;
        // Each success replaces the one before. If the hot folder and the user folder work and the
        // system folder doesn't, _profile ends up as the one in the user folder.
        if (isLastKept)
            setProfile({place, FileUtility::sumOf(_temporaryPath)}); // it may have been taken already
        else                                                         // where a former profile of that name may still be
            failed += place;
    }
    const bool isKept = failed.size() < _places.size();
    if (isKept)
        QFile::remove(_temporaryPath);

    const eWorkflowType type = WorkflowModel::getWorkflowType();
    bool isCalibrationKept = isLastKept;
    if (!isLastKept) {
        former.drop();
    } else {
        QFile::remove(calibrationOf(_profile.path())); // it doesn't fit this profile
        // Scanner and device link profiles have no monitor calibration to save. For the others
        // saveCalibration passes on the path in _profile, which is the last place here.
        isCalibrationKept = isScannerWorkflow(type) || type == WorkflowType_DeviceLinkProfile || saveCalibration();
        former.dropIfRepeated();
    }
    if (isCalibrationKept) {
        Utilities::XSysBeep(1);
    } else {
        Utilities::XSysBeepError();
        status = CreationStatus_CalibrationNotSaved;
    }
    if (isKept && failed.isEmpty()) {
        if (status == CreationStatus_CalibrationNotSaved)
            WorkFlow::msgWarning(tr("The profile is saved, but the monitor's calibration couldn't be saved with it."));
        return status;
    }

    QString message = tr("Error saving the profile to:\n%1").arg(failed.join('\n') + '\n');
    const QStorageInfo disk(QFileInfo(failed.last()).path()); // none for a folder that isn't there
    // Less than twice the profile's size counts as full: a 3 MB profile with 5 MB free gets the
    // hint. Only the disk of the last failed place is looked at.
    if (disk.isValid() && disk.bytesAvailable() < profile.size() * 2)
        message += '\n' + tr("The disk is full.");
    if (!isKept && isRead)
        message += '\n' + tr("Until you quit the program, the profile is here:\n%1").arg(_temporaryPath);
    WorkFlow::msgError(message);
    return CreationStatus_NotSavedEverywhere;
}

// So that the monitor can be brought back into the state that the profile describes.
bool IccProfileModel::saveCalibration() const {
    Logger& log = Logger::display();
    const DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    const DisplayColorSpace* const space = options.colorSpace();
    if (options.isNativeWhitePoint() && space && space->isNative() && options.isNativeLuminance()) {
        log.message(QStringLiteral("Calibration is NATIVE; no calibration data to save."));
        return true;
    }
    CalibrationSaverSource* const source = provided<CalibrationSaverSource>();
    CalibrationSaver* const monitor = source ? source->ofCurrentDisplay() : nullptr;
    // Having no controller that can save isn't an error: true means only that nothing failed.
    if (!monitor || !monitor->isSaveCalibrationSupported())
        return true;
    const QString folder = WorkspaceUtilities::getDisplayCalibrationPath();
    if (!monitor->setCalibrationPath(folder)) {
        log.error(sourceLocation(), QStringLiteral("Failed to set calibration directory path '%1'.").arg(folder));
        return false;
    }
    if (!monitor->saveCalibration(_profile.path())) {
        log.error(sourceLocation(), QStringLiteral("Failed to save calibration data for '%1'.").arg(_profile.path()));
        return false;
    }
    return true;
}

// --- The page's profile

void IccProfileModel::loadProfile(const QString& path) {
    if (_thread && _thread->isRunning())
        return;
    for (const eWorkflowStep step : stepsInProfile(WorkflowModel::getWorkflowType()))
        emit sgAnimateUpdate(step);
    // Our own are described by the name that they were made under. The file may have another by now.
    const QString name = QFileInfo(path).completeBaseName();
    // Has to be set before takeProfile, as a page that hears its signal shows the model's name.
    setProfileName(RefraxSDKWrapper::isProfileCreatedByChromaforge(path)
                       ? name
                       : FileUtility::removeIllegalCharFromFileName(RefraxSDKWrapper::getProfileDescFromProfile(path)));
    emit sgUpdateIndependentTitleString(name);
    takeProfile(path);
}

void IccProfileModel::takeProfile(const QString& path) {
    setProfile(RememberedFile(path));
    emit sgProfileLoaded();
}

void IccProfileModel::setProfile(const RememberedFile& profile) {
    _profile = profile;
    const QString name = QFileInfo(profile.path()).fileName();
    // Put together just as in chosenPlaces, so a copy in the hot folder matches. It is settled
    // now, and a later change of the selection doesn't alter it: with /rip as hot folder,
    // /rip/A.icc may vanish without being lost, while the same file in the user folder may not.
    _mayBeTaken = profile.path() == getHotFolderSelection() + QDir::separator() + name;
}

QString IccProfileModel::profileFile() const {
    // Looks through a copy, so that asking doesn't change which file the page follows; that is
    // left to followProfile.
    RememberedFile profile = _profile;
    return profile.isStillThere() ? profile.path() : QString();
}

void IccProfileModel::followProfile() {
    if (_profile.isEmpty() || _inProgress)
        return;
    // look() may give _profile the file's new name, so the old one is noted first.
    const QString formerPath = _profile.path();
    const RememberedFile::State state = _profile.look();
    // Changed content ends the page's hold on the file in either case. A missing file does so only
    // if it didn't lie in the hot folder.
    const bool isLost =
        state == RememberedFile::State::Changed || (state == RememberedFile::State::Missing && !_mayBeTaken);
    if (!isLost && !haveSourcesChanged())
        return followName(formerPath);
    _profile = {};
    emit sgResetView();
}

void IccProfileModel::followName(const QString& formerPath) {
    if (_profile.isEmpty() || _profile.path() == formerPath)
        return;
    // Only a name that still gives the former file's name follows. With A.icc renamed to B.icc,
    // the name A.icc becomes B.icc, while a typed C stays.
    if (fileNameOf(getProfileName()) == QFileInfo(formerPath).fileName())
        setProfileName(QFileInfo(_profile.path()).fileName());
    emit sgProfileRenamed(formerPath);
}

GamutMesh IccProfileModel::get3DVerticesAndFaces() {
    const bool isThere = getNumberOfPatches() > 0 && !_profile.path().isEmpty() && getHasMeasuredColor();
    return isThere ? GamutMesh::ofProfile(_profile.path()) : GamutMesh();
}

GamutMesh IccProfileModel::getVerticesFromMeasurements() {
    return getHasMeasuredColor() ? GamutMesh::ofMeasurements(getTestChartPatches()) : GamutMesh();
}
