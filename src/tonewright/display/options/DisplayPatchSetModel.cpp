/*
 * Connects the patch set page with the shared options and measurements. The chart type is in the
 * options, the patches are in the measurements, and just the name of the set is kept here.
 * Choosing a size asks the engine for the two standard sets. Loading goes through a document
 * object that fills both records, after which the title follows the file's name and is announced
 * by a signal.
 */
#include "display/options/DisplayPatchSetModel.h"

#include "colour/ColorToolsLogger.h"
#include "colour/ProfilesDirectory.h"
#include "engine/DisplayProfileWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/WorkflowSettings.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

namespace {

// Each file operation works with a document of its own, so nothing is carried over from one file
// to the next.
Cxf3DisplayMeasurementFile newDocument() {
    constexpr int displayLog = 1;
    return Cxf3DisplayMeasurementFile(YKCT::ColorToolsLogger::getStream(displayLog));
}

} // namespace

DisplayPatchSetModel::DisplayPatchSetModel(DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {}

eDisplayChartType DisplayPatchSetModel::getDisplayChartType() const {
    return _options._displayChartType;
}

// Asks the engine twice, once without and once with optimization. A set for which it gives no
// preview keeps the patches it had.
void DisplayPatchSetModel::setDisplayChartType(eDisplayChartType type) {
    _options._displayChartType = type;
    for (const eDisplayPatchType set : {DisplayPatchType_Default, DisplayPatchType_Optimization}) {
        _YKDisplayProfileObject* const engine = _options.getDisplayProfileObject(WorkflowModel::getWorkflowType());
        QList<YKCT::Patch> targets;
        if (DisplayProfileWrapper::getDisplayTargetPreview(engine, set == DisplayPatchType_Optimization, targets))
            _measurements.setDisplayPatches(set, targets);
    }
}

void DisplayPatchSetModel::resetDisplayMeasurementInfo() {
    _measurements.reset();
    // The chart type is in the options, so setting it to itself makes the standard patches of the
    // present size again.
    setDisplayChartType(_options._displayChartType);
}

void DisplayPatchSetModel::setPatchSetNameFromFileOperation(const QString& path, bool success) {
    // After a failure the former name and title stay.
    if (!success)
        return;
    // Cuts off the folder and the last suffix only: /sets/lab.v2.dptf becomes lab.v2.
    _name = QFileInfo(path).completeBaseName();
    emit sgSetPageTitle(_name);
}

bool DisplayPatchSetModel::loadPatchSetFile(const QString& path) {
    emit sgAnimateUpdate(WorkflowStep_DisplayPatchSet);
    const bool isLoaded = newDocument().loadDisplayInfo(path, _options, _measurements, WorkflowStep_DisplayPatchSet);
    setPatchSetNameFromFileOperation(path, isLoaded);
    return isLoaded;
}

bool DisplayPatchSetModel::loadPatchSetFromProfile(const QString& path) {
    emit sgAnimateUpdate(WorkflowStep_DisplayPatchSet);
    const bool isLoaded =
        newDocument().loadDisplayInfoFromProfile(path, _options, _measurements, WorkflowStep_DisplayPatchSet);
    setPatchSetNameFromFileOperation(path, isLoaded);
    return isLoaded;
}

bool DisplayPatchSetModel::savePatchSet(const QString& path) {
    return newDocument().saveDisplayInfo(_options, _measurements, path, false);
}

QString DisplayPatchSetModel::getDisplayProfilePath() const {
    const ProfilesDirectory* const profiles = ProfilesDirectory::getInstance();
    const QString current = profiles->getCurrentProfilePath(_options._displayId);
    // A display without a current profile gets the general RGB profile.
    return current.isEmpty() ? profiles->getRGBProfilePath() : current;
}

QList<YKCT::Patch>& DisplayPatchSetModel::getDisplayPatches(eDisplayPatchType type) {
    return _measurements.getDisplayPatches(type);
}

void DisplayPatchSetModel::setDisplayPatches(eDisplayPatchType type, const QList<YKCT::Patch>& patches) {
    _measurements.setDisplayPatches(type, patches);
}

bool DisplayPatchSetModel::hasMeasuredColor() const {
    return _measurements.hasMeasuredColor(DisplayPatchType_Default);
}

const RememberedFile& DisplayPatchSetModel::extractedImage() const {
    return _options._extractedImagePath;
}

void DisplayPatchSetModel::setExtractedImage(const RememberedFile& image) {
    _options._extractedImagePath = image;
}

void DisplayPatchSetModel::initiateWorkflow(bool initData) {
    WorkflowSettings::getInstance()->setNeedToClearCalibration(true);
    emit sgWorkflowChanged(WorkflowModel::getWorkflowType(), initData);
}

#include "moc_DisplayPatchSetModel.cpp"
