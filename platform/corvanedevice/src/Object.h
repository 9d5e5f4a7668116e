#pragma once

#include <corvanedevice/types.h>

#include <atomic>
#include <memory>
#include <utility>

namespace corvane {

enum class Type : YKTypeID {
    String = 1,
    Number,
    Array,
    Dictionary,
    Data,
    AutoreleasePool,
    DeviceCenter,
    Device,
    Command,
    CommandResponse,
    Receipt,
    MeasurementSet,
    Measurement,
    MeasurementColor,
    HardwareManager,
    HardwareDevice,
    Library,
};

template<class T>
class Ref;

// Base of everything that callers hold by reference. Starts with one reference, which belongs to whoever made it.
class Object {
public:
    enum class Life { Counted, Endless };

    constexpr explicit Object(Type type, Life life = Life::Counted)
        : _type(type)
        , _life(life) {}
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() = default;

    Type type() const { return _type; }
    void retain() const;
    void release() const;

    virtual bool equals(const Object& other) const { return this == &other; }
    virtual Ref<const Object> copy() const; // independent of this one; the object itself where nothing can change it

private:
    mutable std::atomic<std::int32_t> _references{1};
    const Type _type;
    const Life _life;
};

// Owns one reference.
template<class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(T* object)
        : _object(object) {
        if (_object)
            _object->retain();
    }
    Ref(const Ref& other)
        : Ref(other._object) {}
    Ref(Ref&& other) noexcept
        : _object(std::exchange(other._object, nullptr)) {}
    template<class U>
    Ref(const Ref<U>& other)
        : Ref(other.get()) {}
    template<class U>
    Ref(Ref<U>&& other) noexcept
        : _object(other.detach()) {}
    ~Ref() {
        if (_object)
            _object->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(_object, other._object);
        return *this;
    }

    static Ref adopt(T* object) {
        Ref ref;
        ref._object = object;
        return ref;
    }
    T* detach() { return std::exchange(_object, nullptr); } // hands the reference to the caller
    T* get() const { return _object; }
    T* operator->() const { return _object; }
    T& operator*() const { return *_object; }
    explicit operator bool() const { return _object != nullptr; }

private:
    T* _object = nullptr;
};

template<class T, class... Args>
Ref<T> make(Args&&... args) {
    return Ref<T>::adopt(new T(std::forward<Args>(args)...));
}

inline const Object* toObject(YKTypeRef object) {
    return static_cast<const Object*>(object);
}

bool equal(const Object* first, const Object* second);

// What a caller may change through a reference, which is const in the public interface.
template<class T>
T* edit(const T* object) {
    return const_cast<T*>(object);
}

// Lets go of the object at the end of the current delivery, or once control is back in the event loop.
const Object* autorelease(Ref<const Object> object);
template<class T>
const T* autorelease(Ref<T> object) {
    return static_cast<const T*>(autorelease(Ref<const Object>(std::move(object))));
}

} // namespace corvane
