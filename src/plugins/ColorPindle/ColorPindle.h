#pragma once

#include "framework/DevicePlugin.h"

#include <colorpindle/colorpindle.h>

// The compact spectrophotometer. Its dial decides what it can measure; its button calibrates or measures. All its state
// lives in the SDK's options.
class ColorPindle final : public CorvaneDevice::DevicePlugin {
public:
    using DevicePlugin::DevicePlugin;

private:
    using Error = CorvaneDevice::Error;

    std::string displayName() override;
    Error sdkError2Error(int result) override;
    std::string sdkGetLastError() override;
    CorvaneDevice::DevicePluginConnectResult connect() override;
    bool disconnect() override;
    Error calibrate() override;
    Error measure(CorvaneDevice::MutableMeasurementSet& set) override;
    Error setMode(const std::string& mode) override;

    bool findInstrument();
    Error checked(const char* call, PINDLE_Result result);
    Error changeMode(const std::string& mode);
    void configureMode();
    void updateSoftwareMeasurement();
    void lostCalibration();

    static void deviceMessageHandler(PINDLE_DeviceMessage message, const char* text, void* self);
    void positionChanged();
    void buttonPressed();
};
