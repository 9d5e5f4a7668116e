#pragma once

#include "instruments/DeviceController.h"

namespace CorvaneDevice {

// What the spectrophotometers that are moved over a chart by hand have in common. They measure spots or whole rows,
// when their own button is pressed, and are calibrated on a white tile.
//
// A page moves on from step to step: the former calibration is cleared or kept, the mode set, the instrument calibrated
// if it needs to be; then it measures spots or rows.
class HandHeldDeviceController : public DeviceController {
public:
    // For the mode that was asked for last: screens and ambient light need no white tile, only the black calibration.
    int calibrationStatus() const override;
    bool needsCalibration() const;

    void setMeasurementMode(const std::string& mode);
    virtual void clearCalibration(bool clear); // false keeps it and goes on
    void restartWorkflow();                    // not while the instrument's process can't be started
    void enableAutoCalibratesOnButtonPress();

protected:
    HandHeldDeviceController(const std::string& name, const std::string& requestedMode);

    virtual bool isSpotMode(const std::string& mode) const;
    int measuringStep() const; // for the mode that the instrument is in
    virtual void prepareInstrument() { enableAutoCalibratesOnButtonPress(); }
    virtual void reportBeginMeasure(bool startedByInstrumentButton) = 0;

    int nextStep() const override;
    void deviceBecameOnline(IDeviceControllerListener* newcomer) override;

    void deviceCalibrationCommandDidBegin(const Command& command) override;
    void deviceCalibrationCommandCompleted(const Command& command, int errorCode) override;
    void deviceMeasureCommandDidBegin(const Command& command) override;
    void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                       int errorCode) override;
    void deviceSetModeCommandCompleted(const Command& command, int errorCode) override;
    void deviceCalibrationStatusDidChange(int status) override;

private:
    bool measuresLight() const; // not paper

    std::string _requestedMode;
};

} // namespace CorvaneDevice
