#pragma once

#include "framework/DevicePlugin.h"

#include <array>

// A display colorimeter that is reached through Quib. It is ready to measure as soon as it is open.
class ColorimeterPlugin : public CorvaneDevice::DevicePlugin {
public:
    ColorimeterPlugin(YKStringRef devicePath, YKStringRef bundlePath, int productId);

    // In that measurement mode, of what the instrument gives: Y, x, y.
    static CorvaneDevice::Measurement measurementOf(const std::string& mode, const std::array<double, 3>& Yxy);

protected:
    static constexpr short units = 1, measurementType = 1;

    virtual std::string readSerialNumber() = 0;
    virtual std::vector<std::string> readModes() = 0;

    CorvaneDevice::DevicePluginConnectResult connect() override;
    bool disconnect() override;
    CorvaneDevice::Error calibrate() override;
    CorvaneDevice::Error measure(CorvaneDevice::MutableMeasurementSet& set) override;
    CorvaneDevice::Error setMode(const std::string& mode) override;
    bool processCommand(const CorvaneDevice::Command& command, CorvaneDevice::MutableResponse& response) override;

private:
    void setCalibration(YKCalibrationStatus status);
    bool setAttribute(YKTypeRef key, YKTypeRef value);
    void updateAttributes();
};
