/*
 * Saves the targets and measurements of a display workflow to a file and loads them from one. Both
 * directions work on the options and measurements passed to the constructor, so a loaded file
 * changes what their other users see.
 */
#include "display/measurement/DisplayWorkflowModel.h"

#include "colour/ColorToolsLogger.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "engine/DisplayProfileWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

namespace {

Cxf3DisplayMeasurementFile document() {
    constexpr int displayLog = 1;
    return Cxf3DisplayMeasurementFile(YKCT::ColorToolsLogger::getStream(displayLog));
}

} // namespace

DisplayWorkflowModel::DisplayWorkflowModel(DisplayMeasurementModel* measurementModel,
                                           DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
    : _measurementModel(measurementModel)
    , _options(options)
    , _measurements(measurements) {}

bool DisplayWorkflowModel::saveWorkFlow(const QString& path, const AttributeMap& attributes) {
    return document().saveWorkflow(_options, _measurements, attributes, path, true);
}

bool DisplayWorkflowModel::workflowDropped(const QString& path, AttributeMap& attributes) {
    // Either failure returns before the signals, so listeners hear only of a workflow that was
    // loaded completely.
    if (!document().loadWorkflow(path, _options, _measurements, attributes, WorkflowStep_WorkflowFiles))
        return false;
    // Has to be cleared before loadData(), which is given these options.
    _options._useDefaults = false; // the profile's settings are the file's
    _measurementModel->afterLoading();
    if (!DisplayProfileWrapper::loadData(_options, _measurements, WorkflowModel::getWorkflowType()))
        return false;
    // Only the last suffix goes: "office.v2.cxf" becomes "office.v2". The title is announced
    // before the drop itself.
    const QString title = QFileInfo(path).completeBaseName();
    emit sgUpdateIndependentTitleString(title);
    emit sgWorkflowDropped();
    _measurementModel->updateViewAndData(title);
    return true;
}

#include "moc_DisplayWorkflowModel.cpp"
