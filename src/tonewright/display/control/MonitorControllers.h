#pragma once

#include "foundation/UpperRooms.h"
#include "profile/IccProfileModel.h"
#include "workflow/PageModels.h"

// What the switchboard, the profile pages and the workflows get of the monitors' controllers, as long as this lives.
class MonitorControllers final : MonitorControl, CalibrationSaverSource, MonitorCalibrationsSource {
public:
    // Ends whatever is being done to the monitor, and gives it back to its user.
    static void releaseMonitor();

private:
    std::shared_ptr<BaseDisplayController> makeController(ControllerClass which,
                                                          const std::string& instrument) const override;
    bool tryConnection(BaseDisplayController* controller, Customization::eConnectStatus& status) const override;
    std::unique_ptr<QThread> makeFirmwareVersionThread() const override;
    void startFirmwareVersionThread(QThread* thread, BaseDisplayController* controller) const override;
    bool calibratedLuminance(double& desired, double& achieved) const override;
    CalibrationSaver* ofCurrentDisplay() override;
    MonitorCalibrations* ofSelectedDisplay() override;

    const Provision<MonitorControl> _control{*this};
    const Provision<CalibrationSaverSource> _savers{*this};
    const Provision<MonitorCalibrationsSource> _calibrations{*this};
};
