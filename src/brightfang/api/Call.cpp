#include "Call.h"

#include "ErrorHandler.h"
#include "device/BrightfangDeviceManager.h"

namespace OstwickPellam::DeviceDriver::Brightfang::SDK {
namespace {

std::map<std::type_index, std::size_t> countedLengths; // by the type of the entries

} // namespace

BQ_ResultType Call::Run(const Body& body) const {
    Utilities::InterfaceLogger logger("Brightfang.SDK.Interface", _function);
    for (const Argument& argument : _arguments)
        IgnoringExceptions([&] { logger.AddParameter(argument.name, argument.record, argument.direction); });

    ErrorHandler& errors = ErrorHandler::Instance();
    try {
        if (!_keepsLastError)
            errors.ResetLastError();
        return logger.SetReturnValue(body());
    } catch (const BrightfangException& exception) {
        return logger.SetReturnValue(errors.HandleException(_function, exception));
    } catch (const std::exception& exception) {
        return logger.SetReturnValue(errors.HandleStdException(_function, exception.what()));
    } catch (...) {
        return logger.SetReturnValue(errors.HandleOtherException(_function));
    }
}

BQ_ResultType Call::Run(BQ_deviceHandleType handle, const Body& body) const {
    return Run([&] { return IsHandle(handle) ? body() : BQ_InvalidHandle; });
}

BQ_ResultType Call::OnActive(BQ_deviceHandleType handle, const Request& request) const {
    return Run(handle, [&] { return request(*ActiveDevice()); });
}

BQ_ResultType Call::OnSelected(BQ_deviceHandleType handle, const Request& request) const {
    return Run(handle, [&] {
        const BQ_ResultType selected = Select(handle);
        return selected == BQ_Success ? request(*ActiveDevice()) : selected;
    });
}

Slots& DeviceSlots() {
    static Slots slots;
    return slots;
}

bool IsHandle(BQ_deviceHandleType handle) {
    return handle >= 1 && handle <= DeviceSlots().size();
}

BQ_ResultType Select(BQ_deviceHandleType handle) {
    const std::string slotName = DeviceSlots()[handle - 1];
    return BQ_SetOption("DeviceType", slotName.c_str());
}

std::shared_ptr<BrightfangDevice> ActiveDevice() {
    return BrightfangDeviceManager::Instance()->ActiveDevice();
}

void CheckRoom(std::type_index kind, std::size_t length, bool isCounting) {
    if (isCounting)
        countedLengths[kind] = length;
    else if (const auto counted = countedLengths.find(kind);
             counted != countedLengths.end() && counted->second < length)
        throw BrightfangException(BadArgument, "The list has grown since it was counted");
}

void ForgetCounts() {
    countedLengths.clear();
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::SDK
