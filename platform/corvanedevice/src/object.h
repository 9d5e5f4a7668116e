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
        : type_(type)
        , life_(life) {}
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;
    virtual ~Object() = default;

    Type type() const { return type_; }
    void retain() const;
    void release() const;

    virtual bool equals(const Object& other) const { return this == &other; }
    virtual Ref<const Object> copy() const; // independent of this one; the object itself where nothing can change it

private:
    mutable std::atomic<std::int32_t> references_{1};
    const Type type_;
    const Life life_;
};

// Owns one reference.
template<class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    explicit Ref(T* object)
        : object_(object) {
        if (object_)
            object_->retain();
    }
    Ref(const Ref& other)
        : Ref(other.object_) {}
    Ref(Ref&& other) noexcept
        : object_(std::exchange(other.object_, nullptr)) {}
    template<class U>
    Ref(const Ref<U>& other)
        : Ref(other.get()) {}
    template<class U>
    Ref(Ref<U>&& other) noexcept
        : object_(other.detach()) {}
    ~Ref() {
        if (object_)
            object_->release();
    }
    Ref& operator=(Ref other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    static Ref adopt(T* object) {
        Ref ref;
        ref.object_ = object;
        return ref;
    }
    T* detach() { return std::exchange(object_, nullptr); } // hands the reference to the caller
    T* get() const { return object_; }
    T* operator->() const { return object_; }
    T& operator*() const { return *object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    T* object_ = nullptr;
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
