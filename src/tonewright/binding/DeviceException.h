#pragma once

#include <corvanedevice/log.h>

#include <exception>
#include <source_location>
#include <string>

namespace CorvaneDevice {

// Writes into the framework's own log.
class Outputer {
public:
    static Outputer& sharedOutputer() {
        static Outputer outputer;
        return outputer;
    }

    template<class... Arguments>
    void log(const char* format, Arguments... arguments) {
        char line[2000];
        std::snprintf(line, sizeof line, format, arguments...);
        YKLogWithLevel(YKLogGetLevel(), "%s", line);
    }
};

// The binding was asked to work on a missing object, or a controller to do what it can't. Every raise is logged.
class DeviceException : public std::exception {
public:
    DeviceException(int line, std::string function, std::string file, std::string message)
        : lineNumber(line)
        , functionName(std::move(function))
        , fileName(std::move(file))
        , messageText(std::move(message)) {
        Outputer::sharedOutputer().log("DeviceException in '%s' at line %d in function '%s'\n", fileName.c_str(),
                                       lineNumber, functionName.c_str());
    }
    explicit DeviceException(std::string message, const std::source_location& where = std::source_location::current())
        : DeviceException(int(where.line()), where.function_name(), where.file_name(), std::move(message)) {}

    const char* what() const noexcept override { return messageText.c_str(); }

    const int lineNumber;
    const std::string functionName;
    const std::string fileName;
    const std::string messageText;
};

} // namespace CorvaneDevice
