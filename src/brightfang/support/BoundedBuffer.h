#pragma once

#include <condition_variable>
#include <mutex>
#include <vector>

namespace OstwickPellam::Utilities::BoostHelpers {

// A ring between threads: Push waits while it is full, Pop while it is empty.
template<class T>
class BoundedBuffer {
public:
    explicit BoundedBuffer(std::size_t capacity)
        : _ring(capacity) {}

    void Push(const T& element) {
        std::unique_lock lock(_mutex);
        _notFull.wait(lock, [this] { return _ended || _count < _ring.size(); });
        if (_ended)
            return;
        _ring[(_oldest + _count) % _ring.size()] = element;
        ++_count;
        _notEmpty.notify_one();
    }

    T Pop() {
        std::unique_lock lock(_mutex);
        _notEmpty.wait(lock, [this] { return _count > 0; });
        T element = std::move(_ring[_oldest]);
        _oldest = (_oldest + 1) % _ring.size();
        --_count;
        _notFull.notify_one();
        return element;
    }

    // Makes this the only and the last element. Whoever waits to push, or pushes later, is sent away.
    void ReplaceContents(const T& last) {
        const std::lock_guard lock(_mutex);
        _ring[_oldest] = last;
        _count = 1;
        _ended = true;
        _notEmpty.notify_one();
        _notFull.notify_all();
    }

private:
    std::vector<T> _ring;
    std::size_t _oldest = 0;
    std::size_t _count = 0;
    bool _ended = false;
    std::mutex _mutex;
    std::condition_variable _notFull, _notEmpty;
};

} // namespace OstwickPellam::Utilities::BoostHelpers
