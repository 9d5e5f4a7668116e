#pragma once

#include "binding/DeviceException.h"
#include "binding/Framework.h"

#include <utility>

namespace CorvaneDevice {

// Holds one reference to a framework object. The base of the small classes that make the framework's functions
// pleasant to use.
class Type {
public:
    using Where = std::source_location;

    // Whether the holder adopts a reference that its maker owns (an object from a Create or Copy call), or takes one of
    // its own.
    Type(YKTypeRef object, bool adopt, const Where& where = Where::current())
        : _object(object) {
        if (!object)
            throw DeviceException("NULL value", where);
        if (!adopt)
            YKRetain(object);
    }
    Type(const Type& other)
        : _object(YKRetain(other.object<YKTypeRef>())) {}
    Type& operator=(const Type& other) {
        const YKTypeRef object = YKRetain(other.object<YKTypeRef>());
        if (!_object) {
            YKRelease(object);
            throw DeviceException("NULL YKTypeRef");
        }
        YKRelease(std::exchange(_object, object));
        return *this;
    }
    ~Type() { YKRelease(_object); }

    bool isEqualTo(const Type& other) const { return YKEqual(_object, other._object); }

    // Gives the object up. The holder is empty from then on and can only be destroyed.
    void deallocate() {
        object<YKTypeRef>();
        YKRelease(std::exchange(_object, nullptr));
    }

    // The held object; there must be one.
    template<class Reference>
    Reference object(const Where& where = Where::current()) const {
        if (!_object)
            throw DeviceException("NULL YKTypeRef", where);
        return static_cast<Reference>(_object);
    }

private:
    YKTypeRef _object;
};

} // namespace CorvaneDevice
