#pragma once

#include "support/BrightfangException.h"

#include <brightfang/brightfang.h>

#include <map>
#include <mutex>

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {

BQ_ResultType ResultForDeviceError(std::int32_t number);

// What went wrong in the last call, published as the options "LastError", "LastErrorText" and "LastErrorNumber", and
// the callbacks that want to hear of it.
class ErrorHandler {
public:
    static ErrorHandler& Instance();
    static bool Publishes(std::string_view option);

    void ResetLastError() { SetLastError(0, {}); }
    void SetLastError(std::int32_t number, const std::string& text);

    // Each gives the result of the call that failed. A callback that calls the SDK doesn't change that.
    BQ_ResultType HandleException(const char* function, const BrightfangException& exception);
    BQ_ResultType HandleStdException(const char* function, const char* message);
    BQ_ResultType HandleOtherException(const char* function);

    BQ_ResultType AddErrorCallback(BQ_ErrorCallback callback, void* user);
    BQ_ResultType RemoveErrorCallback(BQ_ErrorCallback callback); // null: all

private:
    ErrorHandler() { ResetLastError(); }
    BQ_ResultType NotifyErrorCallbacks(const char* function, std::int32_t number, const char* text);

    std::map<BQ_ErrorCallback, void*> _callbacks;
    std::mutex _callbacksMutex;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
