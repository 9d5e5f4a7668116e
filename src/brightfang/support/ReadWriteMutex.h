#pragma once

#include <condition_variable>
#include <mutex>
#include <shared_mutex>

namespace OstwickPellam::Utilities::BoostHelpers {

// Many readers or one writer, for std::shared_lock and std::unique_lock. Unlike std::shared_mutex it promises that a
// waiting writer goes first: a stream of messages can't keep a handler from being removed.
class ReadWriteMutex {
public:
    void lock_shared() {
        std::unique_lock lock(_mutex);
        _released.wait(lock, [this] { return !_writing && _waitingWriters == 0; });
        ++_readers;
    }
    void unlock_shared() {
        const std::lock_guard lock(_mutex);
        if (--_readers == 0)
            _released.notify_all();
    }
    void lock() {
        std::unique_lock lock(_mutex);
        ++_waitingWriters;
        _released.wait(lock, [this] { return !_writing && _readers == 0; });
        --_waitingWriters;
        _writing = true;
    }
    void unlock() {
        const std::lock_guard lock(_mutex);
        _writing = false;
        _released.notify_all();
    }

private:
    std::mutex _mutex;
    std::condition_variable _released;
    unsigned _readers = 0;
    unsigned _waitingWriters = 0;
    bool _writing = false;
};

} // namespace OstwickPellam::Utilities::BoostHelpers
