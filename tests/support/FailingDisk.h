#pragma once

#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>

// As long as it lives, every file can be written, but then the disk or server says that it couldn't store it: when it
// is asked, or only when the file is closed.
class FailingDisk {
public:
    enum Moment { Never, WhenAsked, WhenClosed };
    explicit FailingDisk(Moment moment = WhenAsked) { fails = moment; }
    ~FailingDisk() { fails = Never; }
    FailingDisk(const FailingDisk&) = delete;
    FailingDisk& operator=(const FailingDisk&) = delete;

    static inline Moment fails = Never;
};

// In the whole program they take the place of the system's own.
extern "C" [[gnu::weak]] int fsync(int file) {
    errno = EIO;
    return FailingDisk::fails == FailingDisk::WhenAsked ? -1 : int(syscall(SYS_fsync, file));
}
extern "C" [[gnu::weak]] int dup(int file) noexcept { // what it gives can't be closed then
    return FailingDisk::fails == FailingDisk::WhenClosed ? -1 : int(syscall(SYS_dup, file));
}
