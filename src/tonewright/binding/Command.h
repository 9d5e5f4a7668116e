/*
 * Wraps the C library's commands and receipts in classes that share the handle kept by Type. A
 * command is created by name, or wrapped around an existing reference, then given arguments and
 * data. Its receipt can be kept to recognise the response that belongs to it.
 */
#pragma once

#include "binding/Data.h"

#include <corvanedevice/command.h>
#include <corvanedevice/constants.h>

namespace CorvaneDevice {

// Stands for one sending of a command: the response carries an equal one.
class Receipt : public Type {
public:
    Receipt() // of no sending
        : Type(YKReceiptCreate(constant({})), true) {}
    explicit Receipt(YKReceiptRef receipt, bool adopt = false)
        : Type(receipt, adopt) {}
};

class Command : public Type {
public:
    // The library's constants are converted once, at program start. Being inline, each name exists
    // once in the program, however many files include this header.
    static inline const std::string CommandNamedBeginCalibrate = text(kYKDeviceCommandBeginCalibrate);
    static inline const std::string CommandNamedCalibrate = text(kYKDeviceCommandCalibrate);
    static inline const std::string CommandNamedCalibrateBlack = text(kYKDeviceSondorCommandCalibrateBlack);
    static inline const std::string CommandNamedClearCalibration = text(kYKDeviceCommandClearCalibration);
    static inline const std::string CommandNamedBeginMeasure = text(kYKDeviceCommandBeginMeasure);
    static inline const std::string CommandNamedMeasure = text(kYKDeviceCommandMeasure);
    static inline const std::string CommandNamedSetMode = text(kYKDeviceCommandSetMode);
    static inline const std::string CommandNameCancelMeasure = text(kYKDeviceCommandCancelMeasure);
    static inline const std::string CommandNamePrescan = text(kYKDeviceFeedraCommandPrescan);
    static inline const std::string CommandNameSetAttribute = text(kYKDeviceCommandSetAttribute);
    static inline const std::string CommandNameSetAttributes = text(kYKDeviceCommandSetAttributes);
    static inline const std::string CommandGetCalibrations = text(kYKDeviceLucern3CommandGetCalibrations);
    static inline const std::string CommandSetLED = text(kYKDeviceLucern3CommandSetLed);
    static inline const std::string CommandMeasureBacklightFrequency =
        text(kYKDeviceLucern3CommandMeasureBacklightFrequency);

    // What a Create call returns is passed on with adopt set. References from a Get call, as in
    // receipt(), are wrapped with the default, false.
    explicit Command(const std::string& name)
        : Type(YKDeviceCommandCreate(constant(name)), true) {}
    explicit Command(YKDeviceCommandRef command, bool adopt = false)
        : Type(command, adopt) {}
    // "SetAttribute", with the attribute's key and its new value.
    static Command setAttribute(const std::string& key, const std::string& value);

    std::string name() const;
    std::string devicePath() const;
    Receipt receipt() const;
    std::string argumentForKey(const std::string& key) const;
    float floatAttributeForKey(const std::string& key) const; // 0 without that argument

    // In all three setters the value stands before the key. Here both are strings, so the compiler
    // won't notice if they are swapped.
    void setArgumentForKey(const std::string& value, const std::string& key);
    void setIntArgumentForKey(int value, const std::string& key);
    void setFloatArgumentForKey(float value, const std::string& key);
    void setData(const Data& data);

private:
    // It is const so that the reading methods can use it as well as the setters. The default
    // argument is evaluated anew at each call and handed on to object().
    YKDeviceCommandRef command(const Where& where = Where::current()) const {
        return object<YKDeviceCommandRef>(where);
    }
};

} // namespace CorvaneDevice
