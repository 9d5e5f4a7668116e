#pragma once

#include <refrax/types.h>

#include <atomic>
#include <cstdlib>
#include <utility>

// Every object behind a handle counts its references: setters retain what they are given, release functions count
// down. No virtual functions here, so that an object's first field stays its first field.
template<class T>
struct Handle {
    void retain() { references.fetch_add(1, std::memory_order_relaxed); }

    void release() {
        if (references.fetch_sub(1, std::memory_order_acq_rel) == 1)
            delete static_cast<T*>(this);
    }

private:
    std::atomic<int> references{1};
};

template<class T>
void releaseHandle(T* object) {
    if (object)
        object->release();
}

// One counted reference, held by an engine object.
template<class T>
class Ref {
public:
    Ref() = default;
    static Ref adopt(T* object) { return Ref(object); }
    static Ref share(T* object) {
        if (object)
            object->retain();
        return Ref(object);
    }
    Ref(const Ref& other)
        : Ref(share(other.object)) {}
    Ref(Ref&& other) noexcept
        : object(std::exchange(other.object, nullptr)) {}
    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        return *this;
    }
    ~Ref() { releaseHandle(object); }

    T* get() const { return object; }
    T* operator->() const { return object; }
    T& operator*() const { return *object; }
    explicit operator bool() const { return object; }
    // A new reference for the caller, who releases it.
    T* copy() const { return share(object).detach(); }
    T* detach() { return std::exchange(object, nullptr); }

private:
    explicit Ref(T* object)
        : object(object) {}
    T* object = nullptr;
};

// Writes a call's status, where the caller wants one, and answers the given result.
template<class R>
R answer(RFStatus* status, RFStatus code, R result) {
    if (status)
        *status = code;
    return result;
}

inline void answer(RFStatus* status, RFStatus code) {
    if (status)
        *status = code;
}
