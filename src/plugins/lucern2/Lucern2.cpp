/*
 * Adapts the colorimeter base class to one instrument by supplying its name, serial number, modes
 * and error codes. Commands come to processCommand first, which deals with the screen type itself
 * and leaves the others to the base class.
 */
#include "colorimeter/ColorimeterPlugin.h"

#include <quib/quib.h>

using namespace CorvaneDevice;

// The display colorimeter of the second generation. Some have a diffuser for the room's light.
class lucern2 final : public ColorimeterPlugin {
public:
    lucern2(YKStringRef devicePath, YKStringRef bundlePath)
        : ColorimeterPlugin(devicePath, bundlePath, 0x2003) {}

private:
    std::string displayName() override { return "Lucern"; }
    Error sdkError2Error(int result) override { return result; }
    std::string sdkGetLastError() override { return "{ERROR}"; }
    std::string readSerialNumber() override { return std::to_string(quibGetCalibratorSerialNumber()); }

    std::vector<std::string> readModes() override {
        // The instrument is asked each time the modes are read, and ambient light is listed only
        // if it has that function.
        if (quibSupportsFunction(quibFunctionAmbient))
            return {DeviceModeSingleAmbientLight, DeviceModeSingleEmission};
        return {DeviceModeSingleEmission};
    }

    bool processCommand(const Command& command, MutableResponse& response) override {
        // Only logged here: the name also fails the next test, so the base class decides what
        // becomes of it.
        if (command.name() == "SetDisplayMeasureType")
            YKLog("SetDisplayMeasureType\n");
        if (command.name() != "SetScreenType")
            return ColorimeterPlugin::processCommand(command, response);
        // Only the exact text "LCD" selects 1; any other, "lcd" included, selects 0.
        quibSelectCalibration(command.argumentForKey(DevicePluginCommandArgumentValue) == "LCD" ? 1 : 0);
        return true;
    }
};

DEVICE_PLUGIN_EXPORTS(lucern2)
