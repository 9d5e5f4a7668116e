#pragma once

#include "instruments/HandHeldDeviceController.h"

namespace CorvaneDevice {

// What the light on the instrument shows the person who holds it.
enum eLedStatus : int {
    LedStatus_Succeeded = 1,
    LedStatus_Failed = 2,
    LedStatus_WrongRow = 3,
    LedStatus_WaitForLeftScan = 4,
    LedStatus_WaitForRightScan = 5,
    LedStatus_WaitForScan = 6,
    LedStatus_Off = 7,
};

// In a dual scan each row is measured forward, then backward.
enum eScanningDirection : int {
    ScanningDirection_Undetermined = 0,
    ScanningDirection_Forward = 1,
    ScanningDirection_Backward = 2,
};

// The hand-held spectrophotometer.
class SondorDeviceController : public HandHeldDeviceController {
public:
    SondorDeviceController();

    int getIlluminationMode() const override;

    virtual bool isSondorGen2() const;
    virtual bool isSondorGen2(const Device& device) const;
    virtual bool hasUVCutFilter() const;
    virtual bool hasZebraRulerSensor() const;
    virtual bool hasIndicatorLed() const;
    virtual bool hasAmbientLight() const;
    virtual bool hasLowResolution() const;
    virtual bool hasUVLed() const;
    virtual bool hasWavelengthLed() const;
    virtual bool supportDualScan() const;

    virtual void setRecognitionToBasic();
    // Charts with large patches.
    virtual void enableLowTestChartResolution();
    bool isLowResolutionChartEnable() const;
    void setLowResolutionChart(bool on);

protected:
    bool isSpotMode(const std::string& mode) const override;
    int nextStep() const override;
    void prepareInstrument() override;
    void reportBeginMeasure(bool startedByInstrumentButton) override;
    void deviceCustomCommandCompleted(const Command& command, int errorCode) override;
};

// The same with what its second generation can do. It serves both generations and tells them apart.
class SondorGen2DeviceController : public SondorDeviceController {
public:
    void clearCalibration(bool clear) override;

    void setRecognitionToPosition();
    void setRecognitionColumnNumbers(int columns);

    std::string getLastScanDirection() const;
    eScanningDirection scanningDirection() const;
    void setOBCScanningDirection(eScanningDirection direction);

    bool isAcceleratedMeasurementModeEnabled() const;
    void setAcceleratedMeasurementMode(bool on);

    // Only while the instrument leaves its light to the application.
    void setLedStatus(eLedStatus status);
    void letAppControlLed();

    void simulateLampRestore();
    void enablePrecisionCalibration();

protected:
    void deviceBecameOnline(IDeviceControllerListener* newcomer) override;
    void deviceMeasureCommandCompleted(const Command& command, const Measurements& measurements,
                                       int errorCode) override;
    bool processReceiveCommandResponse(const CommandResponse& response) override;
    void deviceAttributesDidChange(const Attributes& changed) override;

private:
    void sendAttributeWhenOnline(const std::string& key, const std::string& value) const;
    std::string attributeWhenOnline(const std::string& key) const; // else empty
};

} // namespace CorvaneDevice
