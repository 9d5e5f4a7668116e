#pragma once

#include "foundation/Customization.h"
#include "vocabulary/DisplayInfo.h"
#include "vocabulary/Provided.h"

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

// The switchboard decides, but the displays it asks about and the objects it hands out belong to rooms above it. The
// program provides this before it asks for the switchboard.
class UpperRooms {
public:
    // Of the display selector: its list, and the id of the current display in it (-1 for none).
    virtual QList<DisplayInfo> displays() const = 0;
    virtual int currentDisplayIndex() const = 0;
    // The display that the profiling options belong to.
    virtual DisplayInfo selectedDisplay() const = 0;

    virtual WorkFlow* makeWorkFlow(WorkflowClass which, eWorkflowType type) const = 0;
    virtual DeviceMatrixSelector* makeMatrixSelector() const = 0;
    virtual DeviceMatrixSelector* makeRGPhosphorMatrixSelector() const = 0;

    // Whether the spectrophotometer at hand is of the second generation and measures displays in its normal mode, not
    // in the accelerated one.
    virtual bool isSondorGen2InNormalMode() const = 0;

protected:
    ~UpperRooms() = default;
};

// The controllers of monitors, as far as the switchboard deals with them.
class MonitorControl {
public:
    // A controller for the selected display and the instrument with that identifier of the device framework; null when
    // nothing drives that display.
    virtual std::shared_ptr<BaseDisplayController> makeController(ControllerClass which,
                                                                  const std::string& instrument) const = 0;
    // Opens the selected display and closes it again; answers what opening answered.
    virtual bool tryConnection(BaseDisplayController* controller, Customization::eConnectStatus& status) const = 0;

    // The thread that looks for a monitor with the advanced editor; it has the signal sgConnectFinished(bool).
    virtual std::unique_ptr<QThread> makeFirmwareVersionThread() const = 0;
    virtual void startFirmwareVersionThread(QThread* thread, BaseDisplayController* controller) const = 0;

    // cd/m2 aimed at and reached by the last luminance calibration; false when no monitor is selected.
    virtual bool calibratedLuminance(double& desired, double& achieved) const = 0;

protected:
    ~MonitorControl() = default;
};

// Makes what names the colours that a display's uniformity is measured with.
class UniformityColorSources {
public:
    virtual UniformityColorSource* makeUniformityColorSource() const = 0;

protected:
    ~UniformityColorSources() = default;
};
