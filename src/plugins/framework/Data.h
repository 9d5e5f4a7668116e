#pragma once

#include "Object.h"

namespace CorvaneDevice {

// Bytes that travel with a command or a response. False when there are none at all.
class Data : public Object<YKDataRef> {
public:
    explicit Data(const Object& held = {})
        : Object(held) {}
    static Data dataWithBytes(const void* bytes, std::size_t length) {
        return Data(adopt(YKDataCreateWithBytes(bytes, YKIndex(length))));
    }
    static Data encoded(YKTypeRef root) { return Data(adopt(YKCoderCopyEncodedDataWithRootObject(root))); }

    const std::uint8_t* bytes() const { return YKDataGetBytes(get()); }
    std::size_t length() const { return YKDataGetLength(get()); }
    void appendBytes(const void* bytes, std::size_t length) { YKDataAppendBytes(get(), bytes, YKIndex(length)); }
};

} // namespace CorvaneDevice
