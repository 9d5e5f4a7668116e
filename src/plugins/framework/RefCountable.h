#pragma once

#include <atomic>

// Lives until the last of those who hold it, on whatever thread, lets go. Whoever makes it holds it first.
class RefCountable {
public:
    RefCountable() = default;
    RefCountable(const RefCountable&) = delete;
    RefCountable& operator=(const RefCountable&) = delete;

    void retain() { ++_refCount; }
    void release();

protected:
    virtual ~RefCountable() = default;

private:
    std::atomic<int> _refCount = 1;
};
