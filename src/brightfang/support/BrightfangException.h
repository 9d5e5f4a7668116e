#pragma once

#include "Exceptions.h"
#include "Loggable.h"

#include <cstdint>

namespace OstwickPellam::DeviceDriver::Brightfang {

namespace Exceptions = OstwickPellam::Utilities::Exceptions;
using Exceptions::IgnoringExceptions;
using OstwickPellam::Utilities::Logging::Loggable;

// Device error numbers. The C interface turns them into its result codes.
enum DeviceError : std::int32_t {
    NoSuchUSBDevice = 0x1001,
    DeviceNotOpen = 0x1002,
    OpeningFailed = 0x1003,
    ControlRequestFailed = 0x1004,
    WriteFailed = 0x1006,
    AbortFailed = 0x1007,
    ClearingStallFailed = 0x100A,
    BadArgument = 0x3005,
    NoDeviceConnected = 0x3081,
    BadResetValue = 0x3082,
    BadDeviceType = 0x3083,
    PropertyReadOnly = 0x10001,
    NoSuchProperty = 0x10002,
    PropertiesNotAssociated = 0x10003,
    PropertyNotSet = 0x10005,
    PropertyCheckFailed = 0x10006,
};

class BrightfangException : public Exceptions::RuntimeException, private Loggable {
public:
    BrightfangException(std::int32_t number, const std::string& message,
                        std::string traceLine = Exceptions::MakeTraceLine())
        : Exceptions::RuntimeException(message, std::move(traceLine))
        , Loggable("Brightfang.BrightfangException")
        , _number(number) {}

    std::int32_t GetErrorNumber() const { return _number; }

private:
    std::int32_t _number;
};

// For the arguments of the SDK's callers.
template<class Pointer>
void RequireArgument(Pointer argument, const char* name) {
    if (!argument)
        throw BrightfangException(BadArgument, std::string(name) + " must not be null");
}

} // namespace OstwickPellam::DeviceDriver::Brightfang
