#include "ErrorHandler.h"

#include "support/Properties.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

constexpr std::int32_t foreignError = -1;

// Not all of these numbers are raised by this SDK.
constexpr struct {
    std::int32_t first, last;
    BQ_ResultType result;
} DeviceErrorResults[] = {
    {0, 0, BQ_Success},
    {0x1001, 0x1001, BQ_NotConnected},
    {0x1002, 0x1003, BQ_NotOpen},
    {0x1004, 0x1007, BQ_CommunicationError},
    {0x1008, 0x1008, BQ_InternalError},
    {0x1009, 0x100A, BQ_NotOpen},
    {0x1042, 0x1042, BQ_CommunicationError},
    {0x1043, 0x1045, BQ_InternalError},
    {0x1081, 0x1088, BQ_DeviceError},
    {0x10A0, 0x10A7, BQ_InternalError},
    {0x1101, 0x1103, BQ_DeviceError},
    {0x1104, 0x1105, BQ_InvalidArgument},
    {0x1106, 0x1106, BQ_DeviceError},
    {0x1181, 0x1183, BQ_DeviceError},
    {0x1184, 0x1185, BQ_InternalError},
    {0x1186, 0x1187, BQ_DeviceError},
    {0x1201, 0x1201, BQ_DeviceError},
    {0x1202, 0x1202, BQ_InvalidArgument},
    {0x1203, 0x1203, BQ_DeviceError},
    {0x1401, 0x1401, BQ_InternalError},
    {0x3005, 0x3005, BQ_InvalidArgument},
    {0x3081, 0x3081, BQ_NotConnected},
    {0x3082, 0x3083, BQ_InvalidArgument},
    {0x3101, 0x3101, BQ_InvalidArgument},
    {0x10001, 0x10002, BQ_InvalidArgument},
    {0x10003, 0x10006, BQ_InternalError},
};

} // namespace

BQ_ResultType ResultForDeviceError(std::int32_t number) {
    for (const auto& row : DeviceErrorResults)
        if (number >= row.first && number <= row.last)
            return row.result;
    return BQ_UnknownError;
}

ErrorHandler& ErrorHandler::Instance() {
    static ErrorHandler handler;
    return handler;
}

bool ErrorHandler::Publishes(std::string_view option) {
    return option == "LastError" || option == "LastErrorText" || option == "LastErrorNumber";
}

void ErrorHandler::SetLastError(std::int32_t number, const std::string& text) {
    const auto global = Utilities::Configuration::GlobalProperties();
    global->AddProperty("LastError", std::to_string(ResultForDeviceError(number)), true);
    global->AddProperty("LastErrorText", text, true);
    global->AddProperty("LastErrorNumber", std::to_string(number), true);
}

BQ_ResultType ErrorHandler::HandleException(const char* function, const BrightfangException& exception) {
    SetLastError(exception.GetErrorNumber(), std::string("Exception in ") + function + ":\n" + exception.what());
    return NotifyErrorCallbacks(function, exception.GetErrorNumber(), exception.what());
}

BQ_ResultType ErrorHandler::HandleStdException(const char* function, const char* message) {
    SetLastError(foreignError, std::string("Unknown exception in ") + function + ":\n" + message);
    return NotifyErrorCallbacks(function, foreignError, message);
}

BQ_ResultType ErrorHandler::HandleOtherException(const char* function) {
    SetLastError(foreignError, std::string("Unknown exception in ") + function);
    return NotifyErrorCallbacks(function, foreignError, "");
}

// From a copy of the list, so that a callback may change it.
BQ_ResultType ErrorHandler::NotifyErrorCallbacks(const char* function, std::int32_t number, const char* text) {
    const BQ_ResultType result = ResultForDeviceError(number);
    std::unique_lock lock(_callbacksMutex);
    const auto callbacks = _callbacks;
    lock.unlock();
    for (const auto& [callback, user] : callbacks)
        if (result != BQ_Success)
            callback(function, result, text, user);
    return result;
}

BQ_ResultType ErrorHandler::AddErrorCallback(BQ_ErrorCallback callback, void* user) {
    if (!callback)
        return BQ_InvalidArgument;
    const std::lock_guard lock(_callbacksMutex);
    _callbacks[callback] = user;
    return BQ_Success;
}

BQ_ResultType ErrorHandler::RemoveErrorCallback(BQ_ErrorCallback callback) {
    const std::lock_guard lock(_callbacksMutex);
    std::erase_if(_callbacks, [&](const auto& entry) { return !callback || entry.first == callback; });
    return BQ_Success;
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
