/*
 * Implements the UpperRooms interface with concrete classes from the display, link, printer,
 * scanner and instrument code, so that a caller needs to know the interface alone. Questions about
 * displays and the instrument go to shared objects at each call, and nothing is cached here; the
 * make functions hand out new objects. installUpperRooms creates the Bridge and hands it to a
 * Provision.
 */
#include "foundation/UpperRooms.h"

#include "binding/DeviceControllerConstants.h"
#include "display/control/AdvancedEditorWorkflow.h"
#include "display/control/MonitorControllers.h"
#include "engine/DeviceMatrixSelector.h"
#include "files/Cxf3ProfileFile.h"
#include "instruments/SondorDeviceController.h"
#include "link/LinkProfileWorkflow.h"
#include "printer/measurement/MeasureReferenceChartWorkflow.h"
#include "records/DisplayProfileOptionsInfo.h"
#include "records/DisplaySelector.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "shell/Program.h"
#include "workflow/WorkFlow.h"

namespace {

using namespace CorvaneDevice;

class Bridge final : public UpperRooms {
public:
    QList<DisplayInfo> displays() const override { return DisplaySelector::getInstance()->getDisplayList(); }
    int currentDisplayIndex() const override { return DisplaySelector::getInstance()->getCurrentDisplayIndex(); }
    // Built from the profile options, not looked up in DisplaySelector's list. Five fields are
    // copied; whatever else DisplayInfo holds keeps its default.
    DisplayInfo selectedDisplay() const override {
        const DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
        DisplayInfo display;
        display.displayName = options._displayName;
        display.displayId = options._displayId;
        display.serialNumber = options._displaySerialNumber;
        display.manufacturerId = options._displayManufacturerId;
        display.isAppleDisplay = options._isAppleDisplay;
        return display;
    }

    // The caller owns the result in both cases: the default branch releases what WorkFlow::make
    // returns, to match the plain new of the others.
    WorkFlow* makeWorkFlow(WorkflowClass which, eWorkflowType type) const override {
        switch (which) {
        case WorkflowClass::LinkProfileWorkflow:
            return new LinkProfileWorkflow(type);
        case WorkflowClass::AdvancedEditorWorkflow:
            return new AdvancedEditorWorkflow(type);
        case WorkflowClass::MeasurePrintChartWorkflow:
            return new MeasurePrintChartWorkflow(type);
        case WorkflowClass::MeasureReferenceChartWorkflow:
            return new MeasureReferenceChartWorkflow(type);
        case WorkflowClass::ScannerProfileWorkflow:
            return new ScannerProfileWorkflow(type);
        default:
            return WorkFlow::make(which, type).release();
        }
    }
    DeviceMatrixSelector* makeMatrixSelector() const override { return new DeviceMatrixSelector; }
    DeviceMatrixSelector* makeRGPhosphorMatrixSelector() const override { return new RGPhosphorMatrixSelector; }

    bool isSondorGen2InNormalMode() const override {
        // The cast gives null when there is no controller or it is of another class, and the
        // answer is then false.
        const auto* const controller = dynamic_cast<SondorGen2DeviceController*>(
            DeviceController::sharedDeviceControllerWithName(DeviceControllerConstants::DeviceSondor));
        return controller && controller->isSondorGen2() && !controller->isAcceleratedMeasurementModeEnabled();
    }
};

} // namespace

// Function statics are built on the first call, so a second one changes nothing. They are
// destroyed in reverse order, which keeps bridge alive until provision is gone.
void Program::installUpperRooms() {
    static Bridge bridge;
    static const Provision<UpperRooms> provision(bridge);
    static MonitorControllers monitors;
    static Cxf3ProfileDocuments profileDocuments;
}
