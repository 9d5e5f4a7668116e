#include "display/control/MonitorControllers.h"

#include "display/control/DisplayController.h"
#include "display/control/DisplayControllerThreads.h"
#include "workflow/WorkflowModel.h"

void MonitorControllers::releaseMonitor() {
    FirmwareVersionThread::letFinish();
    ColorCalibrator::getInstance()->shutDown();
}

// Only the edition firm's monitors can be driven; for others there is none, and nothing automatic is offered.
std::shared_ptr<BaseDisplayController>
MonitorControllers::makeController(ControllerClass which, const std::string& instrument, PreCalBrightnessModel*) const {
    if (which != ControllerClass::DisplayController)
        return nullptr;
    return std::make_shared<DisplayController>(*DisplayProfileOptionsInfo::getInstance(), instrument);
}

bool MonitorControllers::tryConnection(BaseDisplayController* controller, Customization::eConnectStatus& status) const {
    const bool isOpen = controller->openSelectedDisplay(status);
    controller->closeSelectedDisplay();
    return isOpen;
}

std::unique_ptr<QThread> MonitorControllers::makeFirmwareVersionThread() const {
    return std::make_unique<FirmwareVersionThread>();
}

void MonitorControllers::startFirmwareVersionThread(QThread* thread, BaseDisplayController* controller) const {
    static_cast<FirmwareVersionThread*>(thread)->startWith(controller);
}

bool MonitorControllers::calibratedLuminance(double& desired, double& achieved) const {
    ColorCalibrator* const calibrator = ColorCalibrator::getInstance();
    return calibrator->desiredLuminance(desired) && calibrator->achievedLuminance(achieved);
}

// Only a profile that was measured on the monitor as it has just been calibrated has a calibration that belongs to it.
CalibrationSaver* MonitorControllers::ofCurrentDisplay() {
    const eWorkflowType type = WorkflowModel::getWorkflowType();
    const DisplayProfileOptionsInfo& options = *DisplayProfileOptionsInfo::getInstance();
    const bool isDisplay = type == WorkflowType_DisplayProfile || type == WorkflowType_DisplayProfileEasy;
    return isDisplay && options._ddcCalibrationDone && options._useLinearVideoLuts
               ? Customization::instance()->getDDCController(nullptr)
               : nullptr;
}

MonitorCalibrations* MonitorControllers::ofSelectedDisplay() {
    return Customization::instance()->getDDCController(nullptr);
}
