#pragma once

#include "binding/Type.h"

#include <map>
#include <vector>

namespace CorvaneDevice {

// Bytes that travel with a command or its response.
class Data : public Type {
public:
    explicit Data(YKDataRef data, bool adopt = false)
        : Type(data, adopt) {}
    static Data dataWithBytes(const void* bytes, YKIndex length);

    std::string bytes() const;
    // What an instrument sends as a list, for example its calibration matrices.
    std::vector<std::map<std::string, std::string>> arrayFromData() const;
};

} // namespace CorvaneDevice
