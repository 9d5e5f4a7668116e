#include "binding/Device.h"

namespace CorvaneDevice {
namespace {

// Null when the object is of another type.
template<class Reference>
Reference as(YKTypeRef object, YKTypeID type) {
    return object && YKGetTypeID(object) == type ? static_cast<Reference>(object) : nullptr;
}
YKStringRef asText(YKTypeRef object) {
    return as<YKStringRef>(object, YKStringGetTypeID());
}
YKNumberRef asNumber(YKTypeRef object) {
    return as<YKNumberRef>(object, YKNumberGetTypeID());
}

std::vector<std::string> textsOf(YKArrayRef array) {
    std::vector<std::string> texts;
    for (YKIndex i = 0; i < YKArrayGetCount(array); ++i) {
        if (const YKStringRef element = asText(YKArrayGetValueAtIndex(array, i)))
            texts.push_back(text(element));
    }
    return texts;
}

} // namespace

std::string Device::path() const {
    return text(YKDeviceGetPath(device()));
}

std::string Device::serialNumber() const {
    return text(YKDeviceGetSerialNumber(device()));
}

std::string Device::mode() const {
    return text(YKDeviceGetMode(device()));
}

std::vector<std::string> Device::modes() const {
    return textsOf(YKDeviceGetModes(device()));
}

YKCalibrationStatus Device::calibrationStatus() const {
    return YKDeviceGetCalibrationStatus(device());
}

std::string Device::calibrationMatrix() const {
    return stringAttributeForKey("CalibrationMatrixToken");
}

bool Device::connected() const {
    return YKDeviceGetConnected(device());
}

bool Device::available() const {
    return YKDeviceGetAvailable(device());
}

bool Device::enabled() const {
    return YKDeviceGetEnabled(device());
}

bool Device::softwareMeasurementAvailable() const {
    return YKDeviceGetSoftwareMeasureAvailable(device());
}

std::map<std::string, std::string> Device::attributes() const {
    const YKDictionaryRef dictionary = YKDeviceGetAttributes(device());
    std::map<std::string, std::string> texts;
    for (YKIndex i = 0; i < YKDictionaryGetCount(dictionary); ++i) {
        if (const YKStringRef value = asText(YKDictionaryGetValueAtIndex(dictionary, i)))
            texts[text(YKDictionaryGetKeyAtIndex(dictionary, i))] = text(value);
    }
    return texts;
}

std::map<std::string, bool> Device::features() const {
    const auto dictionary = as<YKDictionaryRef>(attribute("Features"), YKDictionaryGetTypeID());
    std::map<std::string, bool> features;
    for (YKIndex i = 0; i < YKDictionaryGetCount(dictionary); ++i) {
        if (const YKNumberRef value = asNumber(YKDictionaryGetValueAtIndex(dictionary, i)))
            features[text(YKDictionaryGetKeyAtIndex(dictionary, i))] = YKNumberGetBoolValue(value);
    }
    return features;
}

std::string Device::stringAttributeForKey(const std::string& key) const {
    return text(asText(attribute(key)));
}

int Device::intAttributeForKey(const std::string& key) const {
    int value = -1;
    return intAttributeForKey(key, value) ? value : -1;
}

bool Device::intAttributeForKey(const std::string& key, int& value) const {
    const YKTypeRef found = attribute(key);
    if (!found) {
        value = 14;
        return false;
    }
    if (const YKNumberRef number = asNumber(found))
        value = int(YKNumberGetIntValue(number));
    else if (const YKStringRef digits = asText(found))
        value = YKStringGetIntValue(digits);
    else
        value = -1;
    return true;
}

float Device::floatAttributeForKey(const std::string& key) const {
    const YKTypeRef found = attribute(key);
    if (const YKNumberRef number = asNumber(found))
        return float(YKNumberGetDoubleValue(number));
    if (const YKStringRef digits = asText(found))
        return float(YKStringGetDoubleValue(digits));
    return -1;
}

bool Device::boolAttributeForKey(const std::string& key) const {
    const YKTypeRef found = attribute(key);
    if (const YKNumberRef number = asNumber(found))
        return YKNumberGetBoolValue(number);
    return !found || YKStringGetBoolValue(asText(found));
}

std::vector<std::string> Device::textsForKey(const std::string& key) const {
    return textsOf(YKDeviceGetAttributeForKeyAsArray(device(), constant(key)));
}

YKDeviceChangeFlags Device::changesSinceLastUpdate() const {
    return YKDeviceGetChanges(device());
}

Receipt Device::sendCommand(const Command& command) const {
    return Receipt(YKDeviceSendCommand(device(), command.object<YKDeviceCommandRef>()));
}

YKTypeRef Device::attribute(const std::string& key) const {
    return YKDeviceGetAttributeForKey(device(), constant(key));
}

} // namespace CorvaneDevice
