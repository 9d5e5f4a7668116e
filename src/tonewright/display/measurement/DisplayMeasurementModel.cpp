#include "display/measurement/DisplayMeasurementModel.h"

#include "colour/ColorToolsLogger.h"
#include "colour/PatchVec.h"
#include "display/measurement/Readings.h"
#include "engine/DisplayProfileWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

namespace {

constexpr int DisplayLog = 1;

LogStream* displayLog() {
    return YKCT::ColorToolsLogger::getStream(DisplayLog);
}

} // namespace

DisplayMeasurementModel::DisplayMeasurementModel(DisplayProfileOptionsInfo& options,
                                                 DisplayMeasurementInfo& measurements)
    : _options(options)
    , _measurements(measurements) {}

bool DisplayMeasurementModel::isMeasured() const {
    return _measurements.hasMeasuredColor(DisplayPatchType_Default) &&
           _measurements.hasMeasuredColor(DisplayPatchType_Optimization);
}

bool DisplayMeasurementModel::saveMeasurementsToFile(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog()).saveDisplayInfo(_options, _measurements, path, true);
}

bool DisplayMeasurementModel::loadMeasurements(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog())
               .loadDisplayInfo(path, _options, _measurements, WorkflowStep_DisplayMeasurement) &&
           takeLoaded(path);
}

bool DisplayMeasurementModel::loadMeasurementsFromProfile(const QString& path) {
    return Cxf3DisplayMeasurementFile(displayLog())
               .loadDisplayInfoFromProfile(path, _options, _measurements, WorkflowStep_DisplayMeasurement) &&
           takeLoaded(path);
}

// The display may be another one by now than when this was measured.
void DisplayMeasurementModel::afterLoading() {
    QList<YKCT::Patch> patches;
    _measurements.getAllTypeDisplayPatches(patches);
    const YKCT::XYZColorValue* const white = Readings::ofGrey(patches, 255);
    _options._nativeLuminance = white ? qRound(white->Y()) : -1;
    _options._areResultsOld = true;
    _options._ddcCalibrationDone = false;
}

bool DisplayMeasurementModel::takeLoaded(const QString& path) {
    afterLoading();
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    if (!DisplayProfileWrapper::loadData(_options, _measurements, type))
        return false;
    emit sgAnimateUpdate(isProjectorWorkflow(type) ? WorkflowStep_ProjectorMeasurement
                                                   : WorkflowStep_DisplayMeasurement);
    updateViewAndData(QFileInfo(path).completeBaseName());
    return true;
}

void DisplayMeasurementModel::updateViewAndData(const QString& title) {
    emit sgUpdateView();
    emit sgUpdateIndependentTitleString(title);
    emit sgDisplayMeasurementsUpdated(title);
}

void DisplayMeasurementModel::announceMeasured() {
    emit sgDisplayMeasurementsUpdated(defaultTitle());
}

bool DisplayMeasurementModel::getUniformityPrimaryMeasurements(QVector<_YKColor*>& targets,
                                                               QVector<_YKColor*>& measured) {
    _uniformityPatches = _measurements.getUniformityMeasurements();
    YKCT::PatchVec patches(_uniformityPatches);
    return !_uniformityPatches.isEmpty() && patches.ykTargets(YK_RGB, targets) &&
           patches.ykMeasurements(IlluminationMode_Emissive, YK_XYZ, measured);
}

#include "moc_DisplayMeasurementModel.cpp"
