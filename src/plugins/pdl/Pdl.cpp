/*
 * Adapts the colorimeter base class to an instrument with a fixed list of one mode, emission.
 * Measuring is left to the base class after a line in the log, and the serial number is read from
 * the SDK as text.
 */
#include "colorimeter/ColorimeterPlugin.h"

#include <quib/quib.h>

// The compact display colorimeter: it measures screens and nothing else.
class pdl final : public ColorimeterPlugin {
public:
    pdl(YKStringRef devicePath, YKStringRef bundlePath)
        : ColorimeterPlugin(devicePath, bundlePath, 0x6003) {}

private:
    std::string displayName() override { return "ColorPindle Tavimo"; }
    std::vector<std::string> readModes() override { return {CorvaneDevice::DeviceModeSingleEmission}; }

    CorvaneDevice::Error measure(CorvaneDevice::MutableMeasurementSet& set) override {
        YKLogInfo("Measuring with units: %d and type: %d\n", units, measurementType);
        return ColorimeterPlugin::measure(set);
    }

    std::string readSerialNumber() override {
        // Filled with zeros, so that the serial number is empty if the SDK writes nothing.
        char text[1024] = {};
        quibGetCustomerSerialNumber(text);
        return text;
    }
};

DEVICE_PLUGIN_EXPORTS(pdl)
