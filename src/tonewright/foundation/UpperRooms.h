#pragma once

#include "foundation/Customization.h"
#include "foundation/DisplayInfo.h"

#include <memory>

class QThread;

// Which class runs a workflow.
enum class WorkflowClass {
    WorkFlow,
    DisplayWorkflow,
    NorvikDisplayWorkflow,
    ScannerProfileWorkflow,
    MeasurePrintChartWorkflow,
    MeasureReferenceChartWorkflow,
    LinkProfileWorkflow,
    LoadCalibrationWorkflow,
    AdvancedEditorWorkflow,
};

// Which class drives a monitor.
enum class ControllerClass { DisplayController, AppleDisplayController, TessaryDisplayController };

// The foundation decides, but the displays it asks about and the objects it hands out belong to rooms above it. The
// program installs this bridge to them before it asks for the switchboard. Without one there are no displays and
// nothing to hand out, which is all that a program made of lower rooms needs.
class UpperRooms {
public:
    virtual ~UpperRooms() = default;

    static const UpperRooms& current();
    static void install(std::unique_ptr<UpperRooms> rooms);

    // Of the display selector: its list, and the place of the current display in it (-1 for none).
    virtual QList<DisplayInfo> displays() const { return {}; }
    virtual int currentDisplayIndex() const { return -1; }
    // The display that the profiling options belong to.
    virtual DisplayInfo selectedDisplay() const { return {}; }

    virtual WorkFlow* makeWorkFlow(WorkflowClass, eWorkflowType) const { return nullptr; }
    virtual UniformityColorSource* makeUniformityColorSource() const { return nullptr; }
    virtual DeviceMatrixSelector* makeMatrixSelector() const { return nullptr; }
    virtual DeviceMatrixSelector* makeRGPhosphorMatrixSelector() const { return nullptr; }

    // A controller for the selected display and the instrument with that identifier of the device framework.
    virtual std::shared_ptr<BaseDisplayController> makeController(ControllerClass, const std::string& /*instrument*/,
                                                                  PreCalBrightnessModel*) const {
        return nullptr;
    }
    // Opens the selected display and closes it again; answers what opening answered.
    virtual bool tryConnection(BaseDisplayController*, Customization::eConnectStatus&) const { return false; }

    // Whether the spectrophotometer at hand is of the second generation and measures displays in its normal mode, not
    // in the accelerated one.
    virtual bool isSondorGen2InNormalMode() const { return false; }

    // The thread that looks for a monitor with the advanced editor; it has the signal sgConnectFinished(bool).
    virtual std::unique_ptr<QThread> makeFirmwareVersionThread() const;
    virtual void startFirmwareVersionThread(QThread*, BaseDisplayController*) const {}

    // cd/m2 aimed at and reached by the last luminance calibration; false when no monitor is selected.
    virtual bool calibratedLuminance(double& /*desired*/, double& /*achieved*/) const { return false; }
};
