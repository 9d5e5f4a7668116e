/*
 * Implements a lock between processes with flock on a file whose name is derived from the key. The
 * constructor opens the file, locks it and then checks that the name still leads to it, beginning
 * again if not. The names of held files are kept for the whole process, so that either the
 * destructor or abandonAll deletes each one, but not both.
 */
#include "GlobalLock.h"

#include "Object.h"

#include <corvanedevice/service.h>

#include <mutex>
#include <set>
#include <thread>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

namespace yk {
namespace {

constexpr int triesBeforeBreaking = 30;

struct HeldFiles {
    std::mutex mutex;
    std::set<std::string> names;
};

HeldFiles& held() {
    static HeldFiles files;
    return files;
}

// Service and hosts may run as different users, and the kernel refuses another user's file in /tmp to whoever opens it
// with the create flag.
int openOrCreate(const std::string& file) {
    // Close-on-exec matters because a program started by this process would otherwise inherit the
    // descriptor and with it the lock.
    constexpr int flags = O_RDONLY | O_NOFOLLOW | O_NONBLOCK | O_CLOEXEC;
    for (;;) {
        if (const int existing = open(file.c_str(), flags); existing >= 0 || errno != ENOENT)
            return existing;
        const int made = open(file.c_str(), flags | O_CREAT | O_EXCL, 0666);
        // The umask cuts the mode given to open: with 022, 0666 becomes 0644.
        if (made >= 0)
            fchmod(made, 0666);
        // EEXIST means another process created the file in between, so the next round opens that
        // one.
        if (made >= 0 || errno != EEXIST)
            return made;
    }
}

bool isStillNamed(int descriptor, const std::string& file) {
    // Say B waits on inode 7 while its holder deletes it, and C then creates inode 8. B gets its
    // lock on 7, but the name leads to 8; without this test both would hold the lock.
    struct stat opened{}, named{};
    return fstat(descriptor, &opened) == 0 && lstat(file.c_str(), &named) == 0 && opened.st_dev == named.st_dev &&
           opened.st_ino == named.st_ino;
}

} // namespace

std::string GlobalLock::EncodeMutexNameForPlatform(const std::string& key) {
    return "/tmp/" + std::to_string(YKHash(CorvaneDevice::String(key).get()));
}

// Whoever gives the lock back deletes the file: one who waited for that file must begin again with the next.
GlobalLock::GlobalLock(const std::string& key, Patience patience)
    : _file(EncodeMutexNameForPlatform(key)) {
    if (patience == Patience::Wait)
        YKLogInfo("[GlobalLock] - lock name for '%s' is '%s'\n", key.c_str(), _file.c_str());
    for (int descriptor; (descriptor = openFile(patience)) >= 0;) {
        const int operation = patience == Patience::Wait ? LOCK_EX : LOCK_EX | LOCK_NB;
        const bool locked = TEMP_FAILURE_RETRY(flock(descriptor, operation)) == 0;
        if (locked && isStillNamed(descriptor, _file)) {
            YKLogDebug("Obtained the mutex named %s\n", _file.c_str());
            _descriptor = descriptor;
            const std::lock_guard lock(held().mutex);
            held().names.insert(_file);
            return;
        }
        close(descriptor);
        if (!locked)
            break;
    }
    YKLogDebug("Could not obtain the mutex, but failed miserably!\n");
}

int GlobalLock::openFile(Patience patience) const {
    YKLogDebug("Trying to open mutex...\n");
    for (int tries = 1;; ++tries) {
        const int descriptor = openOrCreate(_file);
        if (descriptor >= 0 || patience == Patience::None)
            return descriptor;
        // Only failure to open leads here. Waiting for a holder happens in flock.
        std::this_thread::sleep_for(CorvaneDevice::GetWait(CorvaneDevice::Wait::LockFile));
        if (tries % triesBeforeBreaking != 0)
            continue;
        YKLogInfo("[GlobalLock] - waited too long, trying to break lock\n");
        if (unlink(_file.c_str()) != 0)
            return openOrCreate(_file);
    }
}

GlobalLock::~GlobalLock() {
    if (!obtained())
        return;
    const std::lock_guard lock(held().mutex);
    // Deletes while still locked, and only if abandonAll has not done so: by then the name may
    // belong to another process's file.
    if (held().names.erase(_file))
        unlink(_file.c_str());
    close(_descriptor);
}

void GlobalLock::abandonAll() {
    const std::lock_guard lock(held().mutex);
    for (const std::string& file : std::exchange(held().names, {}))
        unlink(file.c_str());
}

} // namespace yk
