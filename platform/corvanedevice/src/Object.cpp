/*
 * Implements reference counting, copying, comparison and checked casts for the library's objects,
 * and the public functions that expose them. Those functions turn the opaque pointer into an
 * Object and pass the call on, with null handled before any method is reached. A reference that
 * YKRetain or YKCopy gives out is the caller's to release.
 */
#include "Object.h"

#include "Values.h"

#include <corvanedevice/objects.h>

#include <array>
#include <string_view>

namespace corvane {

void Object::retain() const {
    if (_life == Life::Counted)
        _references.fetch_add(1, std::memory_order_relaxed);
}

// The acquire-release order lets the thread that drops the last reference see what others wrote
// before it deletes the object. Endless objects are never counted, so never deleted here.
void Object::release() const {
    if (_life == Life::Counted && _references.fetch_sub(1, std::memory_order_acq_rel) == 1)
        delete this;
}

Ref<const Object> Object::copy() const {
    return Ref<const Object>(this);
}

bool equal(const Object* first, const Object* second) {
    if (first == second)
        return true;
    // One null is unequal to any object. The type check comes first, so equals() is called from
    // here only with an object of the same type.
    return first && second && first->type() == second->type() && first->equals(*second);
}

namespace {

struct TypeName {
    std::string_view name;
    Type type;
};

// A type without a row can't be cast to, whatever the object is.
constexpr std::array typeNames{
    TypeName{"YKStringRef", Type::String},
    TypeName{"YKNumberRef", Type::Number},
    TypeName{"YKArrayRef", Type::Array},
    TypeName{"YKDictionaryRef", Type::Dictionary},
    TypeName{"YKDataRef", Type::Data},
    TypeName{"YKAutoreleasePoolRef", Type::AutoreleasePool},
    TypeName{"YKDeviceCenterRef", Type::DeviceCenter},
    TypeName{"YKDeviceRef", Type::Device},
    TypeName{"YKDeviceCommandRef", Type::Command},
    TypeName{"YKDeviceCommandResponseRef", Type::CommandResponse},
    TypeName{"YKReceiptRef", Type::Receipt},
    TypeName{"YKMeasurementSetRef", Type::MeasurementSet},
    TypeName{"YKMeasurementRef", Type::Measurement},
    TypeName{"YKMeasurementColorRef", Type::MeasurementColor},
    TypeName{"YKHardwareManagerRef", Type::HardwareManager},
    TypeName{"YKHardwareDeviceRef", Type::HardwareDevice},
    TypeName{"YKLibraryRef", Type::Library},
};

} // namespace
} // namespace corvane

using namespace corvane;

YKTypeRef YKRetain(YKTypeRef object) {
    if (object)
        toObject(object)->retain();
    return object;
}

void YKRelease(YKTypeRef object) {
    if (object)
        toObject(object)->release();
}

YKTypeRef YKCopy(YKTypeRef object) {
    // detach() passes the copy's reference to the caller; otherwise the temporary would release it
    // at once.
    return object ? toObject(object)->copy().detach() : nullptr;
}

bool YKEqual(YKTypeRef first, YKTypeRef second) {
    return equal(toObject(first), toObject(second));
}

YKTypeID YKGetTypeID(YKTypeRef object) {
    return object ? static_cast<YKTypeID>(toObject(object)->type()) : 0;
}

YKTypeRef __YKDynamicCastHelper(YKTypeRef object, const char* typeName) {
    if (!object || !typeName)
        return nullptr;
    for (const TypeName& entry : typeNames)
        if (entry.name == typeName)
            return entry.type == toObject(object)->type() ? object : nullptr;
    return nullptr;
}
