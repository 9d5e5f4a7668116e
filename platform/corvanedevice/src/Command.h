/*
 * Holds the state behind receipts, commands and their responses. A command refers to a receipt and
 * a response to its own duplicate of a command, so a response leads back to the sending it
 * answers. Copying through copy() goes to duplicate(), which shares the values that are const.
 */
#pragma once

#include "Measurement.h"

// Stands for one sending of a command. Empty until there was one.
struct __YKReceipt final : corvane::Object {
    // Empty texts at first, not null: equals() dereferences process and ticket without a test.
    corvane::Ref<const __YKString> process;
    corvane::Ref<const __YKString> source;
    corvane::Ref<const __YKString> context;
    corvane::Ref<const __YKString> ticket;

    __YKReceipt();
    bool equals(const Object& other) const override;
};

struct __YKDeviceCommand final : corvane::Object {
    corvane::Ref<const __YKString> name;
    corvane::Ref<const __YKString> deviceName;
    corvane::Ref<const __YKString> devicePath;
    // Made anew for each command and changeable, unlike the other references here.
    corvane::Ref<__YKDictionary> arguments = corvane::make<__YKDictionary>();
    corvane::Ref<const __YKData> data;
    // An empty receipt stands in until there is a sending.
    corvane::Ref<const __YKReceipt> receipt = corvane::make<const __YKReceipt>();

    explicit __YKDeviceCommand(std::string_view name);
    corvane::Ref<const Object> copy() const override { return duplicate(); }
    corvane::Ref<__YKDeviceCommand> duplicate() const;
};

struct __YKDeviceCommandResponse final : corvane::Object {
    corvane::Ref<const __YKDeviceCommand> command;
    YKError code = 0;
    // Null until set, as are data and set.
    corvane::Ref<const __YKString> message;
    corvane::Ref<const __YKData> data;
    corvane::Ref<const __YKMeasurementSet> set;

    explicit __YKDeviceCommandResponse(const __YKDeviceCommand& command);
    corvane::Ref<const Object> copy() const override { return duplicate(); }
    corvane::Ref<__YKDeviceCommandResponse> duplicate() const;
};

namespace corvane {

using Receipt = __YKReceipt;
using Command = __YKDeviceCommand;
using CommandResponse = __YKDeviceCommandResponse;

} // namespace corvane
