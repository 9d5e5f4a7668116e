/*
 * Gives the C functions for device commands an interface of standard strings and numbers. Each
 * method fetches the wrapped handle through command() and converts keys and texts on the way in or
 * out. Numbers are stored as text too, by way of setArgumentForKey().
 */
#include "binding/Command.h"

#include <charconv>

namespace CorvaneDevice {

Command Command::setAttribute(const std::string& key, const std::string& value) {
    Command command(CommandNameSetAttribute);
    // The value comes first, the key second: for an attribute "gain" set to "2", the command holds
    // key=gain and value=2.
    command.setArgumentForKey(key, "key");
    command.setArgumentForKey(value, "value");
    return command;
}

std::string Command::name() const {
    return text(YKDeviceCommandGetCommandName(command()));
}

std::string Command::devicePath() const {
    return text(YKDeviceCommandGetDevicePath(command()));
}

Receipt Command::receipt() const {
    return Receipt(YKDeviceCommandGetReceipt(command()));
}

std::string Command::argumentForKey(const std::string& key) const {
    return text(YKDeviceCommandGetArgument(command(), constant(key)));
}

float Command::floatAttributeForKey(const std::string& key) const {
    return float(YKStringGetDoubleValue(YKDeviceCommandGetArgument(command(), constant(key))));
}

void Command::setArgumentForKey(const std::string& value, const std::string& key) {
    YKDeviceCommandSetArgument(command(), constant(key), string(value).get());
}

void Command::setIntArgumentForKey(int value, const std::string& key) {
    setArgumentForKey(std::to_string(value), key);
}

void Command::setFloatArgumentForKey(float value, const std::string& key) {
    // The longest float has 39 digits before the point; with sign, point and six decimals that
    // makes 47 characters. to_chars ignores the locale, so 0.5 is "0.500000" everywhere.
    char digits[64];
    const auto end = std::to_chars(digits, std::end(digits), double(value), std::chars_format::fixed, 6).ptr;
    setArgumentForKey(std::string(digits, end), key);
}

void Command::setData(const Data& data) {
    YKDeviceCommandSetData(command(), data.object<YKDataRef>());
}

} // namespace CorvaneDevice
