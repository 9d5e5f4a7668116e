#include "display/measurement/DisplayWorkflowModel.h"

#include "colour/ColorToolsLogger.h"
#include "display/measurement/DisplayMeasurementModel.h"
#include "engine/DisplayProfileWrapper.h"
#include "files/Cxf3DisplayMeasurementFile.h"
#include "foundation/Customization.h"
#include "records/DisplayMeasurementInfo.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplaySelector.h"
#include "workflow/WorkflowModel.h"

#include <QFileInfo>

#include <algorithm>

namespace {

Cxf3DisplayMeasurementFile document() {
    constexpr int displayLog = 1;
    return Cxf3DisplayMeasurementFile(YKCT::ColorToolsLogger::getStream(displayLog));
}

// Measurements hold for the display that they were made on.
constexpr QLatin1String DisplayAttribute("DisplayName"), UnitAttribute("DisplayHardwareId");

// The one that was measured, if it is connected. Of two equal ones either may have the name by now.
void chooseDisplay(const QString& name, const QString& hardwareId, DisplayProfileOptionsInfo& options) {
    QList<DisplayInfo> displays;
    Customization::instance()->getSupportedDisplays(displays);
    const auto unit = std::find_if(displays.cbegin(), displays.cend(), [&](const DisplayInfo& display) {
        return !hardwareId.isEmpty() && display.hardwareId == hardwareId;
    });
    DisplaySelector* const selector = DisplaySelector::getInstance();
    const DisplayInfo* const display = unit == displays.cend() ? selector->preferredDisplay(displays, name) : &*unit;
    if (display) {
        selector->setCurrentDisplayIndex(display->displayId);
        options.setDisplay(*display);
    }
}

} // namespace

DisplayWorkflowModel::DisplayWorkflowModel(DisplayMeasurementModel* measurementModel,
                                           DisplayProfileOptionsInfo& options, DisplayMeasurementInfo& measurements)
    : _measurementModel(measurementModel)
    , _options(options)
    , _measurements(measurements) {}

bool DisplayWorkflowModel::saveWorkFlow(const QString& path, const AttributeMap& attributes) {
    AttributeMap all = attributes;
    all.insert(DisplayAttribute, _options._displayName);
    if (const DisplayInfo* const display = DisplaySelector::getInstance()->find(_options._displayId))
        all.insert(UnitAttribute, display->hardwareId);
    return document().saveWorkflow(_options, _measurements, all, path, true);
}

bool DisplayWorkflowModel::workflowDropped(const QString& path, AttributeMap& attributes) {
    if (!document().loadWorkflow(path, _options, _measurements, attributes, WorkflowStep_WorkflowFiles))
        return false;
    _options._useDefaults = false; // the profile's settings are the file's
    _measurementModel->afterLoading();
    chooseDisplay(attributes.take(DisplayAttribute), attributes.take(UnitAttribute), _options);
    if (!DisplayProfileWrapper::loadData(_options, _measurements, WorkflowModel::getWorkflowType()))
        return false;
    const QString title = QFileInfo(path).completeBaseName();
    emit sgUpdateIndependentTitleString(title);
    emit sgWorkflowDropped();
    _measurementModel->updateViewAndData(title);
    return true;
}

#include "moc_DisplayWorkflowModel.cpp"
