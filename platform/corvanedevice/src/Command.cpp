/*
 * Implements receipts, commands and responses behind their C functions. Functions with Create or
 * Copy in their names give the caller a reference to release, while the Get functions lend what
 * the object holds. Handles are const, so setters reach the fields through edit(), and a null
 * handle makes a call do nothing or return null, false or 0. A response is made from a command,
 * filled by the setters and then posted to the DeviceCenter; it carries its own duplicate of the
 * command, which later changes to the original don't touch.
 */
#include "Command.h"

#include "DeviceCenter.h"

#include <corvanedevice/command.h>

using namespace corvane;

// --- Receipts

__YKReceipt::__YKReceipt()
    : Object(Type::Receipt)
    , process(text(""))
    , source(text(""))
    , context(text(""))
    , ticket(text("")) {}

// Source and context don't count. The other object must already be known to be a receipt, since
// the cast doesn't check it. Receipts that stand for no sending yet have empty process and ticket
// alike, so they compare equal.
bool __YKReceipt::equals(const Object& other) const {
    const auto& receipt = static_cast<const Receipt&>(other);
    return process->equals(*receipt.process) && ticket->equals(*receipt.ticket);
}

YKReceiptRef YKReceiptCreate(YKStringRef context) {
    auto receipt = make<Receipt>();
    // Without a context the empty text from the constructor stays.
    if (context)
        receipt->context = Ref<const String>(context);
    return receipt.detach();
}

YKStringRef YKReceiptGetProcessIdentifier(YKReceiptRef receipt) {
    return receipt ? receipt->process.get() : nullptr;
}

YKStringRef YKReceiptGetSource(YKReceiptRef receipt) {
    return receipt ? receipt->source.get() : nullptr;
}

YKStringRef YKReceiptGetContext(YKReceiptRef receipt) {
    return receipt ? receipt->context.get() : nullptr;
}

YKStringRef YKReceiptGetTicket(YKReceiptRef receipt) {
    return receipt ? receipt->ticket.get() : nullptr;
}

// --- Commands

__YKDeviceCommand::__YKDeviceCommand(std::string_view name)
    : Object(Type::Command)
    , name(text(name)) {}

// The entries go into the new command's own dictionary, so an argument set on one doesn't show in
// the other. The values themselves, the data and the receipt are shared.
Ref<Command> __YKDeviceCommand::duplicate() const {
    auto result = make<Command>(view(name.get()));
    result->deviceName = deviceName;
    result->devicePath = devicePath;
    result->arguments->entries = arguments->entries;
    result->data = data;
    result->receipt = receipt;
    return result;
}

YKDeviceCommandRef YKDeviceCommandCreate(YKStringRef name) {
    return make<Command>(view(name)).detach();
}

YKStringRef YKDeviceCommandGetCommandName(YKDeviceCommandRef command) {
    return command ? command->name.get() : nullptr;
}

void YKDeviceCommandSetCommandName(YKDeviceCommandRef command, YKStringRef name) {
    // A null name is ignored and the old one stays, unlike the device's name and path below, which
    // null replaces.
    if (command && name)
        edit(command)->name = Ref<const String>(name);
}

// No edit() is needed: the command refers to a changeable dictionary, and constness of the command
// doesn't extend to it.
void YKDeviceCommandSetArgument(YKDeviceCommandRef command, YKStringRef key, YKTypeRef value) {
    if (command && key)
        command->arguments->set(key, toObject(value));
}

YKStringRef YKDeviceCommandGetArgument(YKDeviceCommandRef command, YKStringRef key) {
    return textOf(toObject(YKDeviceCommandGetArgumentObject(command, key)));
}

// Looks the key up by its characters, so any string with the same text finds the value. The result
// is borrowed from the command's dictionary.
YKTypeRef YKDeviceCommandGetArgumentObject(YKDeviceCommandRef command, YKStringRef key) {
    return command && key ? command->arguments->value(key->view()) : nullptr;
}

// This is the live dictionary, not a snapshot: arguments set later appear in it.
YKDictionaryRef YKDeviceCommandGetArguments(YKDeviceCommandRef command) {
    return command ? command->arguments.get() : nullptr;
}

void YKDeviceCommandSetData(YKDeviceCommandRef command, YKDataRef data) {
    if (command)
        edit(command)->data = Ref<const Data>(data);
}

YKDataRef YKDeviceCommandGetData(YKDeviceCommandRef command) {
    return command ? command->data.get() : nullptr;
}

void YKDeviceCommandSetDeviceName(YKDeviceCommandRef command, YKStringRef name) {
    if (command)
        edit(command)->deviceName = Ref<const String>(name);
}

YKStringRef YKDeviceCommandGetDeviceName(YKDeviceCommandRef command) {
    return command ? command->deviceName.get() : nullptr;
}

void YKDeviceCommandSetDevicePath(YKDeviceCommandRef command, YKStringRef path) {
    if (command)
        edit(command)->devicePath = Ref<const String>(path);
}

YKStringRef YKDeviceCommandGetDevicePath(YKDeviceCommandRef command) {
    return command ? command->devicePath.get() : nullptr;
}

YKReceiptRef YKDeviceCommandGetReceipt(YKDeviceCommandRef command) {
    return command ? command->receipt.get() : nullptr;
}

// --- Responses

__YKDeviceCommandResponse::__YKDeviceCommandResponse(const Command& command)
    : Object(Type::CommandResponse)
    , command(command.duplicate()) {}

// The constructor duplicates the command once more, so the two responses share no command, but
// they do share message, data and measurement set.
Ref<CommandResponse> __YKDeviceCommandResponse::duplicate() const {
    auto result = make<CommandResponse>(*command);
    result->code = code;
    result->message = message;
    result->data = data;
    result->set = set;
    return result;
}

// A response can't exist without a command, as the constructor dereferences it; later functions
// rely on that and don't test response->command.
YKDeviceCommandResponseRef YKDeviceCommandResponseCreate(YKDeviceCommandRef command) {
    return command ? make<CommandResponse>(*command).detach() : nullptr;
}

void YKDeviceCommandResponseSetCode(YKDeviceCommandResponseRef response, YKError code) {
    if (response)
        edit(response)->code = code;
}

void YKDeviceCommandResponseSetMessage(YKDeviceCommandResponseRef response, YKStringRef message) {
    if (response)
        edit(response)->message = Ref<const String>(message);
}

void YKDeviceCommandResponseSetMeasurementSet(YKDeviceCommandResponseRef response, YKMeasurementSetRef set) {
    if (response)
        edit(response)->set = Ref<const MeasurementSet>(set);
}

void YKDeviceCommandResponseSetData(YKDeviceCommandResponseRef response, YKDataRef data) {
    if (response)
        edit(response)->data = Ref<const Data>(data);
}

// Hands over the response itself, not a duplicate, so whatever it is to carry has to be set
// before.
void YKDeviceCommandResponsePost(YKDeviceCommandResponseRef response) {
    if (response)
        DeviceCenter::instance().postResponse(*response);
}

// A duplicate, because the response's own command is const; the caller may change the result
// freely.
YKDeviceCommandRef YKDeviceCommandResponseCopyCommand(YKDeviceCommandResponseRef response) {
    return response ? response->command->duplicate().detach() : nullptr;
}

// A missing response also reads as 0, the code of success, so callers that must tell them apart
// test the handle first.
YKError YKDeviceCommandResponseGetCode(YKDeviceCommandResponseRef response) {
    return response ? response->code : 0;
}

YKStringRef YKDeviceCommandResponseGetMessage(YKDeviceCommandResponseRef response) {
    return response ? response->message.get() : nullptr;
}

YKDataRef YKDeviceCommandResponseGetData(YKDeviceCommandResponseRef response) {
    return response ? response->data.get() : nullptr;
}

bool YKDeviceCommandResponseContainsMeasurementSet(YKDeviceCommandResponseRef response) {
    return response && response->set;
}

// Unlike the command above, the set isn't duplicated: the temporary Ref takes one more reference
// and detach() passes it to the caller. Null if the response has no set.
YKMeasurementSetRef YKDeviceCommandResponseCopyMeasurementSet(YKDeviceCommandResponseRef response) {
    return response ? Ref<const MeasurementSet>(response->set).detach() : nullptr;
}

// Comes from the response's own command, so renaming the device in the original has no effect
// here.
YKStringRef YKDeviceCommandResponseGetSourceDeviceName(YKDeviceCommandResponseRef response) {
    return response ? response->command->deviceName.get() : nullptr;
}
