#pragma once

#include "instruments/DeviceController.h"

namespace CorvaneDevice {

// The third-generation display colorimeter. It needs no calibration by the user, but must be told which of its factory
// calibrations (a matrix for each kind of display) fits. Its mode follows the arm with the diffuser.
class Lucern3DeviceController : public DeviceController {
public:
    static inline const std::string LED_CONFIG_OFF = "OFF";
    static inline const std::string LED_CONFIG_PULSE = "PULSE";
    static inline const std::string LED_CONFIG_FLASH = "FLASH";
    static inline const std::string LED_REPETITION_FOREVER = "128";

    Lucern3DeviceController();

    void measure() override; // lights up first
    void restartWorkflow();

    // --- Factory calibrations, by their keys
    void queryCalibrationMatrices(); // answered by deviceCalibrationMatrices of the listeners
    std::string currentCalibrationMatrix() const;
    // False when nothing was sent, because it has that one already or isn't there.
    bool setCalibrationMatrix(const std::string& key);
    bool setCalibrationMatrixAndMeasure(const std::string& key);
    // For the kind of display that the matrix is for.
    void setScreenMeasureMode(const std::string& matrixKey);

    bool isDeviceSupportAllInOne() const;
    bool isLucernDevice() const;

    // --- Its light. Times in seconds.
    void setLED(const std::string& config, const std::string& offTime, const std::string& onTime,
                const std::string& repetition);
    void setLEDOff();
    void setLEDIdle();
    void setLEDWrongPosition();
    void setLEDMeasurement();
    void setLEDMeasurementDone();

protected:
    int nextStep() const override;
    void deviceBecameOnline(IDeviceControllerListener* newcomer) override;
    void deviceBecameOffline(IDeviceControllerListener* newcomer) override;
    void deviceModeDidChange(const std::string& mode) override;

    void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                       int errorCode) override;
    bool processReceiveCommandResponse(const CommandResponse& response) override;
    void deviceCustomCommandCompleted(const Command& command, int errorCode) override;

private:
    bool attributeWasSet();
    void reportCalibrationMatrices(const Data& data);

    // What follows when the answer to the last command comes.
    struct Pending {
        bool measureAfterLight = false;
        bool screenModeAfterMatrix = false;
        bool measureAfterScreenMode = false;
    } _pending;
};

} // namespace CorvaneDevice
