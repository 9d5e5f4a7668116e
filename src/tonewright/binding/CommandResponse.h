#pragma once

#include "binding/Command.h"
#include "binding/Measurement.h"

namespace CorvaneDevice {

class CommandResponse : public Type {
public:
    explicit CommandResponse(YKDeviceCommandResponseRef response, bool adopt = false)
        : Type(response, adopt) {}

    Command command() const; // with all its arguments
    std::string devicePath() const;
    int errorCode() const; // 0: done
    bool containsData() const;
    Data data() const;
    bool containsMeasurements() const;
    std::vector<Measurement> measurements() const;

private:
    YKDeviceCommandResponseRef response(const Where& where = Where::current()) const {
        return object<YKDeviceCommandResponseRef>(where);
    }
};

} // namespace CorvaneDevice
