// Finding, opening and closing instruments; options, information and handlers.

#include "Call.h"
#include "ErrorHandler.h"
#include "device/BrightfangDeviceManager.h"

#include <cstdlib>

using namespace OstwickPellam::DeviceDriver::Brightfang;
using namespace SDK;

namespace {

void RequireKey(const char* xKey) {
    if (Required(xKey, "xKey") == '\0')
        throw BrightfangException(BadArgument, "xKey must not be empty");
}

// The active instrument's options reach the SDK's own too; those alone are there without an instrument.
std::shared_ptr<Properties> OptionsFor(const char* xKey) {
    const auto manager = BrightfangDeviceManager::Instance();
    const auto global = Utilities::Configuration::GlobalProperties();
    if (global->HasProperty(xKey) && manager->OpenActiveDevice() != BQ_Success)
        return global;
    return manager->ActiveDevice();
}

void ResetAll() {
    MessageDispatch::RequireOutsideHandler();
    IgnoringExceptions([] { ActiveDevice()->Send(Commands::SendReset, 0); });
    BrightfangDeviceManager::ReleaseInstance();
}

} // namespace

std::int32_t BQ_GetDeviceCount() {
    DeviceSlots() = {};
    return Call(__func__).Run([] {
        char count[BQ_LONG_TEXT_SIZE] = "";
        BQ_GetOption("UsbConnections", count);
        return std::atoi(count);
    });
}

BQ_ResultType BQ_OpenDevice(std::int32_t index, BQ_deviceHandleType* deviceHandle) {
    return Call(__func__).Run([&]() -> BQ_ResultType {
        constexpr const char* slotNames[] = {"Brightfang", "Brightfang1"};
        Required(deviceHandle, "deviceHandle") = 0;
        if (DeviceSlots() != Slots{})
            return BQ_AlreadyOpen;
        const BQ_deviceHandleType handle = BQ_deviceHandleType(index) + 1;
        if (!IsHandle(handle))
            return BQ_NoAnswer;

        const bool hasName = std::size_t(index) < std::size(slotNames);
        if (hasName)
            BQ_SetOption("DeviceType", slotNames[index]);
        if (BQ_IsConnected() != BQ_Success)
            return BQ_NoAnswer;
        if (hasName)
            DeviceSlots()[index] = slotNames[index];
        ForgetCounts();
        *deviceHandle = handle;
        return BQ_Success;
    });
}

// That there is none is no error. Why one that is there can't be opened, the last error tells.
BQ_ResultType BQ_IsConnected() {
    return Call(__func__).Run([]() -> BQ_ResultType {
        try {
            return BrightfangDeviceManager::Instance()->OpenActiveDevice(true);
        } catch (const BrightfangException& reason) {
            if (reason.GetErrorNumber() != NoSuchUSBDevice)
                ErrorHandler::Instance().SetLastError(reason.GetErrorNumber(), reason.what());
            return BQ_NotConnected;
        }
    });
}

BQ_ResultType BQ_CloseDevice(BQ_deviceHandleType deviceHandle) {
    if (!IsHandle(deviceHandle))
        return BQ_NothingToClose;
    DeviceSlots()[deviceHandle - 1].clear();
    return BQ_Success;
}

BQ_ResultType BQ_GetOption(const char* xKey, char* xValue) {
    return Call(__func__, {{"xKey", xKey}}).KeepingLastError(xKey && ErrorHandler::Publishes(xKey)).Run([&] {
        RequireKey(xKey);
        RequireArgument(xValue, "xValue");
        CopyText(OptionsFor(xKey)->GetValue(xKey), {xValue, BQ_LONG_TEXT_SIZE});
        return BQ_Success;
    });
}

BQ_ResultType BQ_SetOption(const char* xKey, const char* xValue) {
    return Call(__func__, {{"xKey", xKey}, {"xValue", xValue}}).Run([&] {
        RequireKey(xKey);
        RequireArgument(xValue, "xValue");
        if (std::string_view(xKey) == "Reset" && std::string_view(xValue) == "All")
            ResetAll();
        else
            OptionsFor(xKey)->SetValue(xKey, xValue);
        return BQ_Success;
    });
}

// Any exception gives BQ_UnknownError here; the last error and the callbacks tell which it was.
BQ_ResultType BQ_GetInfo(BQ_deviceHandleType deviceHandle, const char* xKey, char* xValue) {
    BQ_ResultType result = IsHandle(deviceHandle) ? BQ_UnknownError : BQ_InvalidHandle;
    Call(__func__, {{"xKey", xKey}}).Run(deviceHandle, [&] {
        if (const BQ_ResultType selected = Select(deviceHandle))
            return result = selected;
        RequireKey(xKey);
        RequireArgument(xValue, "xValue");
        std::string value;
        result = ResultForInstrumentStatus(ActiveDevice()->GetInfo(xKey, value));
        const bool isPath = std::string_view(xKey) == "KestrelDeviceIdentifier";
        if (result == BQ_Success)
            CopyText(value, {xValue, std::size_t(isPath ? BQ_LONG_TEXT_SIZE : BQ_TEXT_SIZE)});
        return result;
    });
    return result;
}

BQ_ResultType BQ_AddErrorHandler(BQ_ErrorCallback xCallback, void* user) {
    return Call(__func__, {{"xCallback", xCallback}}).Run([&] {
        return ErrorHandler::Instance().AddErrorCallback(xCallback, user);
    });
}

BQ_ResultType BQ_RemoveErrorHandler(BQ_ErrorCallback xCallback) {
    return Call(__func__, {{"xCallback", xCallback}}).Run([&] {
        return ErrorHandler::Instance().RemoveErrorCallback(xCallback);
    });
}

BQ_ResultType BQ_AddDeviceMessageHandler(BQ_DeviceMessageCallback xCallback, void* user) {
    return Call(__func__, {{"xCallback", xCallback}}).Run([&] {
        MessageDispatch::RequireOutsideHandler();
        return BrightfangDeviceManager::Instance()->AddDeviceMessageHandler(xCallback, user);
    });
}

BQ_ResultType BQ_RemoveDeviceMessageHandler(BQ_DeviceMessageCallback xCallback) {
    return Call(__func__, {{"xCallback", xCallback}}).Run([&] {
        MessageDispatch::RequireOutsideHandler();
        return BrightfangDeviceManager::Instance()->RemoveDeviceMessageHandler(xCallback);
    });
}

BQ_ResultType BQ_EnableDeviceInterrupt(BQ_deviceHandleType deviceHandle, bool xEnable) {
    return Call(__func__, {{"xEnable", xEnable}}).Run([&] {
        char answer[BQ_TEXT_SIZE];
        return BQ_GetInfo(deviceHandle, xEnable ? "PIPE_On" : "PIPE_Off", answer);
    });
}
