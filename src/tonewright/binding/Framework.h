#pragma once

#include <corvanedevice/objects.h>

#include <memory>
#include <string>

// Texts and objects between the application and the device framework.
namespace CorvaneDevice {

struct Releaser {
    void operator()(YKTypeRef object) const { YKRelease(object); }
};
// An object that one of the framework's Create or Copy calls handed over.
template<class Reference>
using Owned = std::unique_ptr<std::remove_pointer_t<Reference>, Releaser>;

inline std::string text(YKStringRef string) {
    return string ? YKStringGetCString(string) : std::string();
}

// For names and keys, of which there are few: the framework keeps them for the life of the process.
inline YKStringRef constant(const std::string& name) {
    return YKConstStringCreateWithCString(name.c_str());
}

// For values.
inline Owned<YKStringRef> string(const std::string& value) {
    return Owned<YKStringRef>(YKStringCreateWithCString(value.c_str()));
}

} // namespace CorvaneDevice
