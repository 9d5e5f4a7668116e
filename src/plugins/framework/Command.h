#pragma once

#include "Data.h"
#include "Measurement.h"

namespace CorvaneDevice {

using Error = YKError; // 0: success

// Stands for one sending of a command.
class Receipt : public Object<YKReceiptRef> {
public:
    explicit Receipt(YKReceiptRef receipt)
        : Object(receipt) {}

    std::string context() const { return textOf(YKReceiptGetContext(get())); }
    std::string source() const { return textOf(YKReceiptGetSource(get())); }
    std::string ticket() const { return textOf(YKReceiptGetTicket(get())); }
    std::string processIdentifier() const { return textOf(YKReceiptGetProcessIdentifier(get())); }
};

class Command : public Object<YKDeviceCommandRef> {
public:
    explicit Command(const std::string& name)
        : Object(adopt(YKDeviceCommandCreate(String(name)))) {}
    explicit Command(YKDeviceCommandRef command)
        : Object(command) {}
    Command copy() const { return Command(static_cast<YKDeviceCommandRef>(adopt(YKCopy(get())).get())); }

    std::string name() const { return textOf(YKDeviceCommandGetCommandName(get())); }
    void setName(const std::string& name) { YKDeviceCommandSetCommandName(get(), String(name)); }

    std::string argumentForKey(const std::string& key) const {
        return textOf(YKDeviceCommandGetArgument(get(), String(key)));
    }
    YKTypeRef argumentObjectForKey(const std::string& key) const {
        return YKDeviceCommandGetArgumentObject(get(), String(key));
    }
    void setArgumentForKey(const std::string& value, const std::string& key) {
        YKDeviceCommandSetArgument(get(), String(key), String(value).get());
    }

    void setDeviceName(const std::string& name) {
        YKDeviceCommandSetDeviceName(get(), String(name));
        setArgumentForKey(name, "Device");
    }
    std::string devicePath() const { return textOf(YKDeviceCommandGetDevicePath(get())); }
    void setDevicePath(const std::string& path) { YKDeviceCommandSetDevicePath(get(), String(path)); }

    Data data() const { return Data(Object<YKDataRef>(YKDeviceCommandGetData(get()))); }
    Receipt receipt() const { return Receipt(YKDeviceCommandGetReceipt(get())); }
};

// The answer to a command; it begins with code 0 and an empty message.
class MutableResponse : public Object<YKDeviceCommandResponseRef> {
public:
    explicit MutableResponse(const Command& command)
        : Object(adopt(YKDeviceCommandResponseCreate(command.get()))) {
        setMessage({});
    }

    Error code() const { return YKDeviceCommandResponseGetCode(get()); }
    void setCode(Error code) { YKDeviceCommandResponseSetCode(get(), code); }
    void setMessage(const std::string& message) { YKDeviceCommandResponseSetMessage(get(), String(message)); }
    void setMeasurementSet(const MeasurementSet& set) { YKDeviceCommandResponseSetMeasurementSet(get(), set.get()); }
    void setData(const Data& data) { YKDeviceCommandResponseSetData(get(), data.get()); }
    void send() const { YKDeviceCommandResponsePost(get()); }
};

} // namespace CorvaneDevice
