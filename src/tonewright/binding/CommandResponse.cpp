#include "binding/CommandResponse.h"

namespace CorvaneDevice {

Command CommandResponse::command() const {
    return Command(YKDeviceCommandResponseCopyCommand(response()), true);
}

std::string CommandResponse::devicePath() const {
    return command().devicePath();
}

int CommandResponse::errorCode() const {
    return YKDeviceCommandResponseGetCode(response());
}

bool CommandResponse::containsData() const {
    return YKDeviceCommandResponseGetData(response());
}

Data CommandResponse::data() const {
    return Data(YKDeviceCommandResponseGetData(response()));
}

bool CommandResponse::containsMeasurements() const {
    return YKDeviceCommandResponseContainsMeasurementSet(response());
}

std::vector<Measurement> CommandResponse::measurements() const {
    const Owned<YKMeasurementSetRef> set(YKDeviceCommandResponseCopyMeasurementSet(response()));
    if (!set)
        throw DeviceException("NULL value");
    std::vector<Measurement> measurements;
    for (YKIndex i = 0; i < YKMeasurementSetGetCount(set.get()); ++i) {
        if (const YKMeasurementRef measurement = YKMeasurementSetGetMeasurementAtIndex(set.get(), i))
            measurements.emplace_back(measurement);
    }
    return measurements;
}

} // namespace CorvaneDevice
