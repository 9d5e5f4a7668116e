#include "Device.h"

#include "Command.h"
#include "DeviceCenter.h"

#include <corvanedevice/constants.h>
#include <corvanedevice/device.h>

using namespace corvane;

namespace corvane {

const String* DeviceRecord::devicePath() const {
    const String* attribute = asString(attributes->value("DevicePath"));
    return attribute ? attribute : path.get();
}

YKDeviceChangeFlags changes(const DeviceRecord& before, const DeviceRecord& after) {
    const auto differ = [&](auto member) { return !equal((before.*member).get(), (after.*member).get()); };
    const struct {
        YKDeviceChangeFlags bit;
        bool changed;
    } fields[] = {
        {YKDeviceChangeCalibrationStatus, before.calibration != after.calibration},
        {YKDeviceChangeMode, differ(&DeviceRecord::mode)},
        {YKDeviceChangeModes, differ(&DeviceRecord::modes)},
        {YKDeviceChangeConnected, before.connected != after.connected},
        {YKDeviceChangeAvailable, before.available != after.available},
        {YKDeviceChangeEnabled, before.enabled != after.enabled},
        {YKDeviceChangeSerialNumber, differ(&DeviceRecord::serialNumber)},
        {YKDeviceChangeSoftwareMeasure, before.softwareMeasure != after.softwareMeasure},
        {YKDeviceChangeLockHolder, differ(&DeviceRecord::lockHolder)},
        {YKDeviceChangeAttributes, differ(&DeviceRecord::attributes)},
        {YKDeviceChangeProxy, before.proxy != after.proxy},
    };
    YKDeviceChangeFlags bits = 0;
    for (const auto& field : fields)
        bits |= field.changed ? field.bit : 0;
    return bits;
}

namespace {

template<class T>
T read(YKDeviceRef device, T DeviceRecord::* member) {
    if (!device)
        return {};
    const std::lock_guard lock(device->mutex);
    return device->record.*member;
}

template<class T>
const T* read(YKDeviceRef device, Ref<const T> DeviceRecord::* member) {
    if (!device)
        return nullptr;
    const std::lock_guard lock(device->mutex);
    return (device->record.*member).get();
}

template<class T, class Value>
void write(YKDeviceRef device, T DeviceRecord::* member, Value value) {
    if (!device)
        return;
    const std::lock_guard lock(device->mutex);
    edit(device)->record.*member = T(value);
}

YKReceiptRef send(YKDeviceRef device, std::string_view name, const char* key = nullptr, YKStringRef value = nullptr) {
    if (!device)
        return nullptr;
    const auto command = make<Command>(name);
    if (key)
        command->arguments->set(text(key).get(), value);
    YKDeviceSendCommand(device, command.get());
    return autorelease(command->receipt);
}

} // namespace
} // namespace corvane

Ref<const Object> __YKDevice::copy() const {
    return make<const Device>(snapshot());
}

DeviceRecord __YKDevice::snapshot() const {
    const std::lock_guard lock(mutex);
    DeviceRecord result = record;
    result.attributes = make<Dictionary>();
    result.attributes->entries = record.attributes->entries;
    return result;
}

// --- Reading

YKStringRef YKDeviceGetName(YKDeviceRef device) {
    return read(device, &DeviceRecord::name);
}

YKStringRef YKDeviceGetPath(YKDeviceRef device) {
    if (!device)
        return nullptr;
    const std::lock_guard lock(device->mutex);
    return device->record.devicePath();
}

YKStringRef YKDeviceGetSerialNumber(YKDeviceRef device) {
    return read(device, &DeviceRecord::serialNumber);
}

YKStringRef YKDeviceGetMode(YKDeviceRef device) {
    return read(device, &DeviceRecord::mode);
}

YKArrayRef YKDeviceGetModes(YKDeviceRef device) {
    return read(device, &DeviceRecord::modes);
}

YKDictionaryRef YKDeviceGetAttributes(YKDeviceRef device) {
    if (!device)
        return nullptr;
    const std::lock_guard lock(device->mutex);
    return device->record.attributes.get();
}

YKTypeRef YKDeviceGetAttributeForKey(YKDeviceRef device, YKStringRef key) {
    if (!device || !key)
        return nullptr;
    const std::lock_guard lock(device->mutex);
    return device->record.attributes->value(key->view());
}

YKStringRef YKDeviceGetAttributeForKeyAsString(YKDeviceRef device, YKStringRef key) {
    return textOf(toObject(YKDeviceGetAttributeForKey(device, key)));
}

YKArrayRef YKDeviceGetAttributeForKeyAsArray(YKDeviceRef device, YKStringRef key) {
    return asArray(toObject(YKDeviceGetAttributeForKey(device, key)));
}

YKCalibrationStatus YKDeviceGetCalibrationStatus(YKDeviceRef device) {
    return read(device, &DeviceRecord::calibration);
}

bool YKDeviceGetConnected(YKDeviceRef device) {
    return read(device, &DeviceRecord::connected);
}

bool YKDeviceGetAvailable(YKDeviceRef device) {
    return read(device, &DeviceRecord::available);
}

bool YKDeviceGetEnabled(YKDeviceRef device) {
    return read(device, &DeviceRecord::enabled);
}

bool YKDeviceGetSoftwareMeasureAvailable(YKDeviceRef device) {
    return read(device, &DeviceRecord::softwareMeasure);
}

bool YKDeviceGetIsProxy(YKDeviceRef device) {
    return read(device, &DeviceRecord::proxy);
}

YKStringRef YKDeviceGetLockHolder(YKDeviceRef device) {
    return read(device, &DeviceRecord::lockHolder);
}

YKStringRef YKDeviceGetServiceVersion(YKDeviceRef device) {
    return read(device, &DeviceRecord::serviceVersion);
}

YKDeviceChangeFlags YKDeviceGetChanges(YKDeviceRef device) {
    return device ? device->changes : 0;
}

// --- Making and publishing

YKDeviceRef YKDeviceCreate() {
    DeviceRecord record;
    record.connected = record.available = record.enabled = true;
    return make<Device>(std::move(record)).detach();
}

void YKDeviceSetName(YKDeviceRef device, YKStringRef name) {
    write(device, &DeviceRecord::name, name);
}

void YKDeviceSetSerialNumber(YKDeviceRef device, YKStringRef serialNumber) {
    write(device, &DeviceRecord::serialNumber, serialNumber);
}

void YKDeviceSetCalibrationStatus(YKDeviceRef device, YKCalibrationStatus status) {
    write(device, &DeviceRecord::calibration, status);
}

void YKDeviceSetSoftwareMeasureAvailable(YKDeviceRef device, bool available) {
    write(device, &DeviceRecord::softwareMeasure, available);
}

void YKDeviceSetModes(YKDeviceRef device, YKArrayRef modes) {
    write(device, &DeviceRecord::modes, modes);
}

void YKDeviceSetMode(YKDeviceRef device, YKStringRef mode) {
    write(device, &DeviceRecord::mode, mode);
}

void YKDeviceSetServiceVersion(YKDeviceRef device, YKStringRef version) {
    write(device, &DeviceRecord::serviceVersion, version);
}

void YKDeviceSetAvailable(YKDeviceRef device, bool available) {
    write(device, &DeviceRecord::available, available);
}

void YKDeviceSetConnected(YKDeviceRef device, bool connected) {
    write(device, &DeviceRecord::connected, connected);
}

void YKDeviceSetEnabled(YKDeviceRef device, bool enabled) {
    write(device, &DeviceRecord::enabled, enabled);
}

void YKDeviceSetIsProxy(YKDeviceRef device, bool proxy) {
    write(device, &DeviceRecord::proxy, proxy);
}

void YKDeviceSetLockHolder(YKDeviceRef device, YKStringRef holder) {
    write(device, &DeviceRecord::lockHolder, holder);
}

void YKDeviceSetAttributeForKey(YKDeviceRef device, YKStringRef key, YKTypeRef value) {
    if (!device || !key)
        return;
    const std::lock_guard lock(device->mutex);
    device->record.attributes->set(key, toObject(value));
}

void YKDeviceClearAttributes(YKDeviceRef device) {
    if (!device)
        return;
    const std::lock_guard lock(device->mutex);
    device->record.attributes->entries.clear();
}

void YKDevicePostStatus(YKDeviceRef device) {
    if (device)
        DeviceCenter::instance().postStatus(device->snapshot());
}

void YKDevicePostClose(YKDeviceRef device) {
    if (device)
        DeviceCenter::instance().postClose(device->snapshot());
}

// --- Sending

YKReceiptRef YKDeviceSendCommand(YKDeviceRef device, YKDeviceCommandRef command) {
    if (!device || !command)
        return nullptr;
    DeviceCenter::instance().send(*edit(command), *device);
    return command->receipt.get();
}

YKReceiptRef YKDeviceSendMeasureCommand(YKDeviceRef device) {
    return send(device, "Measure");
}

YKReceiptRef YKDeviceSendSetModeCommand(YKDeviceRef device, YKStringRef mode) {
    return send(device, "SetMode", "Mode", mode);
}

YKReceiptRef YKDeviceSendEnableCommand(YKDeviceRef device, bool enable) {
    return send(device, enable ? "Enable" : "Disable");
}

YKReceiptRef YKDeviceSendLockCommand(YKDeviceRef device) {
    return send(device, "Lock");
}

YKReceiptRef YKDeviceSendUnlockCommand(YKDeviceRef device) {
    return send(device, "Unlock");
}

YKReceiptRef YKDeviceSendCalibrateCommand(YKDeviceRef device) {
    return send(device, "Calibrate");
}

YKReceiptRef YKDeviceSendStatusCommand(YKDeviceRef device) {
    return send(device, "Status");
}
