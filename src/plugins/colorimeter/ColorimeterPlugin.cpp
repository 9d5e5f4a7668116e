#include "ColorimeterPlugin.h"

#include <quib/quib.h>

#include <algorithm>

using namespace CorvaneDevice;

namespace {

constexpr int noCalibration = 99999;

} // namespace

ColorimeterPlugin::ColorimeterPlugin(YKStringRef devicePath, YKStringRef bundlePath, int productId)
    : DevicePlugin(devicePath, bundlePath) {
    gVendorID = deviceEntry().vendorId.value_or(0);
    gProductID = productId;
    quibSetVendorProduct(gVendorID, gProductID);
}

DevicePluginConnectResult ColorimeterPlugin::connect() {
    char work[256] = {}, path[4096] = {};
    quibCloseCalibrator();
    if (quibOpenUSBChromaPW(work) != 0)
        return DevicePluginConnectFailure;
    quibGetDevicePath(path, sizeof path);
    YKLogDebug("Input Path: %s\n\tFound Path: %s\n", devicePath().c_str(), path);
    if (!equalIgnoringCase(path, devicePath())) {
        quibCloseCalibrator();
        return DevicePluginConnectFailure;
    }
    device().setSerialNumber(readSerialNumber());
    setCalibration(Calibrated);
    device().setModes(readModes());
    device().setMode(DeviceModeSingleEmission);
    updateAttributes();
    return DevicePluginConnectSuccess;
}

bool ColorimeterPlugin::disconnect() {
    device().setSerialNumber({});
    setCalibration(NotCalibrated);
    device().setModes({});
    quibCloseCalibrator();
    return true;
}

void ColorimeterPlugin::setCalibration(YKCalibrationStatus status) {
    device().setCalibrationStatus(status);
    device().setSoftwareMeasurementAvailable(status == Calibrated);
}

// The instrument needs none; clients see what they expect of one.
Error ColorimeterPlugin::calibrate() {
    for (const YKCalibrationStatus status : {Calibrating, Calibrated}) {
        setCalibration(status);
        announceStatus();
    }
    return ErrorNone;
}

Error ColorimeterPlugin::setMode(const std::string& mode) {
    if (std::ranges::count(device().modes(), mode) == 0)
        return ErrorUnsupportedMode;
    device().setMode(mode);
    setCalibration(device().calibrationStatus());
    return ErrorNone;
}

Error ColorimeterPlugin::measure(MutableMeasurementSet& set) {
    const std::string mode = measurementModeForMode(device().mode());
    std::array<double, 3> Yxy{};
    if (const int result =
            (mode == MeasurementModeAmbient ? quibMeasureAmbient : quibAutoMeasureYxy)(units, Yxy.data()))
        return result;
    set.addMeasurement(measurementOf(mode, Yxy));
    return ErrorNone;
}

Measurement ColorimeterPlugin::measurementOf(const std::string& mode, const std::array<double, 3>& Yxy) {
    const auto [Y, x, y] = Yxy;
    Measurement measurement(mode);
    measurement.addColorRepresentation(ColorRepresentation("yxY", std::array{y, x, Y}));
    const double sum = y != 0 ? Y / y : 0; // of X, Y and Z; black may be read without a chromaticity
    measurement.addColorRepresentation(mode == MeasurementModeAmbient
                                           ? ColorRepresentation("LUX", std::array{Y})
                                           : ColorRepresentation("XYZ", std::array{x * sum, Y, (1 - x - y) * sum}));
    return measurement;
}

bool ColorimeterPlugin::processCommand(const Command& command, MutableResponse& response) {
    if (command.name() != DevicePluginCommandSetAttribute)
        return false;
    const YKTypeRef key = command.argumentObjectForKey(DevicePluginCommandArgument_key);
    const YKTypeRef value = command.argumentObjectForKey(DevicePluginCommandArgumentValue);
    response.setCode(key && value && setAttribute(key, value) ? ErrorNone : ErrorInvalidArgument);
    updateAttributes();
    return true;
}

// A value is a number or the text of one.
bool ColorimeterPlugin::setAttribute(YKTypeRef key, YKTypeRef value) {
    const YKNumberRef number = asNumber(value);
    const YKStringRef text = asString(value);
    if (YKEqual(key, kYKDeviceAttributeIntegrationTime))
        return quibSetIntegrationTime(number ? YKNumberGetDoubleValue(number) : YKStringGetDoubleValue(text)) == 0;
    if (!YKEqual(key, kYKDeviceAttributeActiveCalibration))
        return false;
    const YKIndex wanted = number ? YKNumberGetIntValue(number) : text ? YKStringGetIntValue(text) : noCalibration;
    const int index = std::in_range<int>(wanted) ? int(wanted) : noCalibration;
    YKLogInfo("quibSelectCalibration which: %d", index);
    const int result = quibSelectCalibration(index);
    YKLogInfo("    quibSelectCalibration return code: %d", result);
    return result == 0;
}

void ColorimeterPlugin::updateAttributes() {
    int calibration = 0;
    double time = 0;
    quibReturnActiveCalibration(&calibration);
    quibGetIntegrationTime(&time);
    YKDeviceSetAttributeForKey(device().get(), kYKDeviceAttributeActiveCalibration, YKNumberWithInteger(calibration));
    YKDeviceSetAttributeForKey(device().get(), kYKDeviceAttributeIntegrationTime, YKNumberWithDouble(time));
}
