#include "printer/Parallel.h"

#include <atomic>
#include <condition_variable>
#include <exception>
#include <mutex>
#include <system_error>
#include <thread>

namespace {

class Job {
public:
    Job(std::size_t count, const std::function<void(std::size_t)>& work)
        : _count(count)
        , _work(work) {}

    // Any number of threads may do it. Who comes back finds nothing left to begin.
    void workOff() {
        try {
            for (std::size_t i; (i = _next++) < _count;)
                _work(i);
        } catch (...) {
            std::call_once(_failed, [&] { _failure = std::current_exception(); });
            _next = _count;
        }
    }
    void rethrow() const {
        if (_failure)
            std::rethrow_exception(_failure);
    }

    int helpers = 0; // that are at it

private:
    const std::size_t _count;
    const std::function<void(std::size_t)>& _work;
    std::atomic<std::size_t> _next = 0;
    std::once_flag _failed;
    std::exception_ptr _failure;
};

// Threads for all jobs, since a new one costs as much as a row of a table. They live as long as the process. Whoever
// has a job does it himself and only waits for those who came to help, so that jobs may have jobs in them.
class Helpers {
public:
    static Helpers& all() {
        static Helpers& helpers = *new Helpers;
        return helpers;
    }

    void share(Job& job) {
        {
            const std::lock_guard lock(_mutex);
            _open.push_back(&job);
        }
        _opened.notify_all();
        job.workOff();
        std::unique_lock lock(_mutex);
        std::erase(_open, &job);
        _left.wait(lock, [&] { return job.helpers == 0; });
    }

private:
    Helpers() {
        try {
            for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
                std::thread(&Helpers::help, this).detach();
        } catch (const std::system_error&) { // those that there are have to do
        }
    }

    void help() {
        std::unique_lock lock(_mutex);
        while (true) {
            _opened.wait(lock, [this] { return !_open.empty(); });
            Job& job = *_open.back();
            ++job.helpers;
            lock.unlock();
            job.workOff();
            lock.lock();
            std::erase(_open, &job);
            --job.helpers;
            _left.notify_all();
        }
    }

    std::mutex _mutex;
    std::condition_variable _opened, _left;
    std::vector<Job*> _open; // jobs with something left to begin
};

} // namespace

void inParallel(std::size_t count, const std::function<void(std::size_t)>& work) {
    Job job(count, work);
    if (count > 1)
        Helpers::all().share(job);
    else
        job.workOff();
    job.rethrow();
}
