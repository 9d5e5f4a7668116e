#pragma once

#include "Command.h"

namespace CorvaneDevice {

class Device : public Object<YKDeviceRef> {
public:
    explicit Device(const Object& held)
        : Object(held) {}

    std::string name() const { return textOf(YKDeviceGetName(get())); }
    std::string path() const { return textOf(YKDeviceGetPath(get())); }
    std::string mode() const { return textOf(YKDeviceGetMode(get())); }
    std::vector<std::string> modes() const { return textsOf(YKDeviceGetModes(get())); }
    std::string serialNumber() const { return textOf(YKDeviceGetSerialNumber(get())); }
    std::string serviceVersion() const { return textOf(YKDeviceGetServiceVersion(get())); }
    std::string lockHolder() const { return textOf(YKDeviceGetLockHolder(get())); }
    YKCalibrationStatus calibrationStatus() const { return YKDeviceGetCalibrationStatus(get()); }
    bool softwareMeasurementAvailable() const { return YKDeviceGetSoftwareMeasureAvailable(get()); }
    bool isProxy() const { return YKDeviceGetIsProxy(get()); }
    std::string attributeForKey(const std::string& key) const {
        return textOf(YKDeviceGetAttributeForKeyAsString(get(), String(key)));
    }

    Receipt sendCommand(const Command& command) const { return Receipt(YKDeviceSendCommand(get(), command.get())); }
    Receipt sendCalibrateCommand() const { return Receipt(YKDeviceSendCalibrateCommand(get())); }
    Receipt sendStatusCommand() const { return Receipt(YKDeviceSendStatusCommand(get())); }
    Receipt sendMeasureCommand() const { return Receipt(YKDeviceSendMeasureCommand(get())); }
    Receipt sendEnableCommand(bool enable) const { return Receipt(YKDeviceSendEnableCommand(get(), enable)); }
    Receipt sendSetModeCommand(const std::string& mode) const {
        return Receipt(YKDeviceSendSetModeCommand(get(), String(mode)));
    }
};

// The record of an instrument that this process publishes. It begins connected, available and enabled.
class MutableDevice : public Device {
public:
    MutableDevice()
        : Device(adopt(YKDeviceCreate())) {}

    void setName(const std::string& name) { YKDeviceSetName(get(), String(name)); }
    void setSerialNumber(const std::string& number) { YKDeviceSetSerialNumber(get(), String(number)); }
    void setCalibrationStatus(YKCalibrationStatus status) { YKDeviceSetCalibrationStatus(get(), status); }
    void setSoftwareMeasurementAvailable(bool available) { YKDeviceSetSoftwareMeasureAvailable(get(), available); }
    void setModes(const std::vector<std::string>& modes) { YKDeviceSetModes(get(), arrayOf(modes).get()); }
    void setMode(const std::string& mode) { YKDeviceSetMode(get(), String(mode)); }
    void setServiceVersion(const std::string& version) { YKDeviceSetServiceVersion(get(), String(version)); }
    void setAvailable(bool available) { YKDeviceSetAvailable(get(), available); }
    void setConnected(bool connected) { YKDeviceSetConnected(get(), connected); }
    void setLockHolder(const std::string& holder) {
        YKDeviceSetLockHolder(get(), holder.empty() ? nullptr : String(holder).get());
    }
    void setAttributeForKey(const std::string& value, const std::string& key) {
        YKDeviceSetAttributeForKey(get(), String(key), String(value).get());
    }
    void clearAttributes() { YKDeviceClearAttributes(get()); }
    void clearForDeparture() {
        setAvailable(false);
        setConnected(false);
    }

    void postStatus() const { YKDevicePostStatus(get()); }
    void postClose() {
        clearForDeparture();
        YKDevicePostClose(get());
    }
};

} // namespace CorvaneDevice
