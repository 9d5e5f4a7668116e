/*
 * Guards shared state with a standard mutex, held by a scope object from its construction to its
 * destruction. The mutex isn't recursive, so a thread must not enter a lock it already holds.
 */
#pragma once

#include <mutex>

namespace CorvaneDevice {

class Lock {
public:
    void Enter() { _mutex.lock(); }
    void Leave() { _mutex.unlock(); }

private:
    std::mutex _mutex;
};

class ScopedLock {
public:
    explicit ScopedLock(Lock* lock)
        : _lock(lock) {
        _lock->Enter();
    }
    ~ScopedLock() { _lock->Leave(); }
    ScopedLock(const ScopedLock&) = delete;
    ScopedLock& operator=(const ScopedLock&) = delete;

private:
    Lock* const _lock;
};

} // namespace CorvaneDevice
