#pragma once

#include "binding/Command.h"

#include <corvanedevice/device.h>

namespace CorvaneDevice {

// An instrument as the device framework knows it. Every question is answered from its present state.
class Device : public Type {
public:
    explicit Device(YKDeviceRef device, bool adopt = false)
        : Type(device, adopt) {}

    std::string path() const; // unique
    std::string serialNumber() const;
    std::string mode() const;
    std::vector<std::string> modes() const;
    YKCalibrationStatus calibrationStatus() const; // 1 calibrated, 0 not, -1 calibrating or failed
    std::string calibrationMatrix() const;

    bool connected() const;
    bool available() const;
    bool enabled() const;
    bool usable() const { return connected() && available() && enabled(); }
    bool softwareMeasurementAvailable() const;

    std::map<std::string, std::string> attributes() const; // those that are texts
    std::map<std::string, bool> features() const;

    // What an attribute that is absent or of another kind reads as differs by type: "", -1, -1.0, but true.
    std::string stringAttributeForKey(const std::string& key) const;
    int intAttributeForKey(const std::string& key) const;
    bool intAttributeForKey(const std::string& key, int& value) const; // absent: false and 14
    float floatAttributeForKey(const std::string& key) const;
    bool boolAttributeForKey(const std::string& key) const;
    std::vector<std::string> textsForKey(const std::string& key) const; // of an attribute that is a list

    // Bits of YKDeviceChange; only while an observer is told of a change.
    YKDeviceChangeFlags changesSinceLastUpdate() const;

    Receipt sendCommand(const Command& command) const;

private:
    YKDeviceRef device(const Where& where = Where::current()) const { return object<YKDeviceRef>(where); }
    YKTypeRef attribute(const std::string& key) const;
};

} // namespace CorvaneDevice
