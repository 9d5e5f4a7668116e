#pragma once

#include <corvanedevice/corvanedevice.h>

#include <string>
#include <utility>
#include <vector>

namespace CorvaneDevice {

// Holds one reference to an object of the device framework. Copies share the object.
template<class Reference>
class Object {
public:
    Object() = default;
    explicit Object(Reference borrowed)
        : _reference(static_cast<Reference>(YKRetain(borrowed))) {}
    Object(const Object& other)
        : Object(other._reference) {}
    Object& operator=(Object other) {
        std::swap(_reference, other._reference);
        return *this;
    }
    ~Object() { YKRelease(_reference); }

    Reference get() const { return _reference; }
    explicit operator bool() const { return _reference != nullptr; }

private:
    Reference _reference = nullptr;
};

// Takes over the result of a Create or Copy call.
template<class Reference>
Object<Reference> adopt(Reference created) {
    const Object<Reference> holder(created);
    YKRelease(created);
    return holder;
}

// A framework string, usually for the length of one call.
class String : public Object<YKStringRef> {
public:
    explicit String(const std::string& text)
        : Object(adopt(YKStringCreateWithCString(text.c_str()))) {}
    operator YKStringRef() const { return get(); }
};

// The object if it is of that type, else null.
YKStringRef asString(YKTypeRef object);
YKNumberRef asNumber(YKTypeRef object);
YKArrayRef asArray(YKTypeRef object);
YKDictionaryRef asDictionary(YKTypeRef object);

std::string textOf(YKTypeRef object);               // empty for anything but a string
std::vector<std::string> textsOf(YKArrayRef array); // its strings
Object<YKArrayRef> arrayOf(const std::vector<std::string>& texts);

bool equalIgnoringCase(const std::string& first, const std::string& second);

} // namespace CorvaneDevice
