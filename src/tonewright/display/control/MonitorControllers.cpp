/*
 * Provides monitor controllers to code that knows only the interfaces: makes the one of the class
 * asked for, tries out a connection and runs the firmware version thread. The last two methods
 * hand out the current controller as a CalibrationSaver or as MonitorCalibrations, or null where
 * the workflow, the options or the edition rule that out.
 */
#include "display/control/MonitorControllers.h"

#include "display/control/DisplayController.h"
#include "display/control/DisplayControllerThreads.h"
#include "display/othermonitors/AppleDisplayController.h"
#include "display/othermonitors/TessaryDisplayController.h"
#include "workflow/WorkflowModel.h"

// The firmware version thread works with a controller, so it is waited for before the calibrator
// shuts down.
void MonitorControllers::releaseMonitor() {
    FirmwareVersionThread::letFinish();
    ColorCalibrator::getInstance()->shutDown();
}

// A DisplayController is returned without being initialized. The others must pass
// initializeCalibration() first, and callers get null if that fails. Any class besides the first
// two named here ends up as a TessaryDisplayController.
std::shared_ptr<BaseDisplayController> MonitorControllers::makeController(ControllerClass which,
                                                                          const std::string& instrument) const {
    DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    if (which == ControllerClass::DisplayController)
        return std::make_shared<DisplayController>(options, instrument);
    std::shared_ptr<BaseDisplayController> controller;
    if (which == ControllerClass::AppleDisplayController)
        controller = std::make_shared<AppleDisplayController>(options, instrument);
    else
        controller = std::make_shared<TessaryDisplayController>(options, instrument);
    // Most displays can only be set by hand: nothing automatic is offered then.
    return controller->initializeCalibration() ? controller : nullptr;
}

// Leaves the display closed even after a success; whoever wants to use it must open it again.
bool MonitorControllers::tryConnection(BaseDisplayController* controller, Customization::eConnectStatus& status) const {
    const bool isOpen = controller->openSelectedDisplay(status);
    controller->closeSelectedDisplay();
    return isOpen;
}

std::unique_ptr<QThread> MonitorControllers::makeFirmwareVersionThread() const {
    return std::make_unique<FirmwareVersionThread>();
}

void MonitorControllers::startFirmwareVersionThread(QThread* thread, BaseDisplayController* controller) const {
    // The cast is unchecked, so the thread must be one that makeFirmwareVersionThread() made.
    static_cast<FirmwareVersionThread*>(thread)->startWith(controller);
}

bool MonitorControllers::calibratedLuminance(double& desired, double& achieved) const {
    ColorCalibrator* const calibrator = ColorCalibrator::getInstance();
    // The achieved value isn't asked for when there is no desired one, so both may be used only
    // after true.
    return calibrator->desiredLuminance(desired) && calibrator->achievedLuminance(achieved);
}

// Only a profile that was measured on a calibrated monitor has a calibration that belongs to it.
CalibrationSaver* MonitorControllers::ofCurrentDisplay() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    const bool isDisplay = type == WorkflowType_DisplayProfile || type == WorkflowType_DisplayProfileEasy;
    // Either sign of a calibration is enough, but the linear video LUTs are needed besides: a
    // calibrated display without them gets null.
    const bool isCalibrated = options._ddcCalibrationDone || !options._monitorCalibration.isEmpty();
    return isDisplay && isCalibrated && options._useLinearVideoLuts ? Customization::instance()->getDDCController()
                                                                    : nullptr;
}

// Only the edition that stores calibrations can read them.
MonitorCalibrations* MonitorControllers::ofSelectedDisplay() {
    Customization* const edition = Customization::instance();
    return edition->showLoadCalibrationWorkflow() ? edition->getDDCController() : nullptr;
}
