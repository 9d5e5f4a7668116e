/*
 * Answers the D2XX calls either from a simulated chip or by forwarding them to libftd2xx, deciding
 * anew at each call. Every exported function begins with UNLESS_SIMULATED, which returns through
 * callMaker when no monitor is simulated. On the simulated side at most one Opened exists; its
 * address is the handle, and mutex guards it. FT_Open has to come first, and withChip then checks
 * the handle and the cable before an action may touch the chip.
 */
#include <monitorlink/driver.h>

#include <simulation/chip.h>
#include <simulation/world.h>

#include <algorithm>
#include <atomic>
#include <dlfcn.h>

namespace {

// Null until somebody installs it, which needs no restart.
void* makersLibrary() {
    // Only success is remembered; after a failure the next call tries again. Two threads may both
    // load the library, which does no harm, as dlopen gives them the same handle.
    static std::atomic<void*> library = nullptr;
    if (!library)
        library = dlopen("libftd2xx.so", RTLD_NOW | RTLD_LOCAL);
    return library;
}

// The first argument serves only for its type and is never called, which would lead straight back
// here. type_identity_t keeps the arguments out of the deduction, so they convert to the declared
// parameters. A function that the library lacks gives the same answer as a missing library.
template<class... Parameters>
FT_STATUS callMaker(FT_STATUS (*)(Parameters...), const char* name, std::type_identity_t<Parameters>... arguments) {
    void* const library = makersLibrary();
    void* const function = library ? dlsym(library, name) : nullptr;
    return function ? reinterpret_cast<FT_STATUS (*)(Parameters...)>(function)(arguments...) : FT_DEVICE_NOT_FOUND;
}

simulation::Monitor* simulated() {
    return simulation::world().monitor.get();
}

// Has to stand first in a function, since what follows uses simulated() without testing it for
// null. The caller's semicolon completes the return, and #function yields the name for dlsym.
#define UNLESS_SIMULATED(function, ...)                                                                                \
    if (!simulated())                                                                                                  \
    return callMaker(function, #function, __VA_ARGS__)

// What a handle of the simulated chip stands for. It is of no more use once the cable has been pulled.
struct Opened {
    simulation::Chip chip;
    int connection;
};

std::mutex mutex;
std::unique_ptr<Opened> opened;

// Call it with the mutex held and a monitor simulated. A chip opened on connection 1 no longer
// counts once the connection reads 0 or 2.
bool inUse() {
    return opened && opened->connection == simulated()->connection();
}

// The action runs under the lock, so it must not call back into a function that takes the mutex.
template<class Action>
FT_STATUS withChip(FT_HANDLE handle, Action action) {
    const std::lock_guard lock(mutex);
    // Without the test for null, a null handle would match while nothing is open.
    if (!handle || handle != opened.get())
        return FT_INVALID_HANDLE;
    if (!inUse())
        return FT_IO_ERROR;
    action(opened->chip);
    return FT_OK;
}

// The simulated chip needs no setting.
FT_STATUS accept(FT_HANDLE handle) {
    return withChip(handle, [](simulation::Chip&) {});
}

} // namespace

FT_STATUS FT_CreateDeviceInfoList(unsigned int* count) {
    UNLESS_SIMULATED(FT_CreateDeviceInfoList, count);
    *count = simulated()->connection() ? 1 : 0;
    return FT_OK;
}

FT_STATUS FT_GetDeviceInfoList(FT_DEVICE_LIST_INFO_NODE* nodes, unsigned int* count) {
    UNLESS_SIMULATED(FT_GetDeviceInfoList, nodes, count);
    // Needed because inUse reads opened. On entry *count is the room in nodes, on return the
    // number filled: 4 becomes 1, and 0 leaves nodes untouched.
    const std::lock_guard lock(mutex);
    *count = *count > 0 && simulated()->connection() ? 1 : 0;
    if (*count) {
        *nodes = {};
        nodes->Flags = inUse();
        // copy adds no terminator. The zeroed node supplies it, and the last byte stays free: 15
        // characters of the serial number fit, and 63 of the name.
        simulated()->serialNumber().copy(nodes->SerialNumber, sizeof nodes->SerialNumber - 1);
        simulated()->name().copy(nodes->Description, sizeof nodes->Description - 1);
    }
    return FT_OK;
}

FT_STATUS FT_Open(int index, FT_HANDLE* handle) {
    UNLESS_SIMULATED(FT_Open, index, handle);
    const std::lock_guard lock(mutex);
    const int connection = simulated()->connection();
    if (index != 0 || !connection)
        return FT_DEVICE_NOT_FOUND;
    if (inUse())
        return FT_DEVICE_NOT_OPENED;
    // The new object is made before a stale one is freed, so their addresses differ and the old
    // handle is refused from now on.
    opened.reset(new Opened{simulation::Chip(*simulated()), connection});
    *handle = opened.get();
    return FT_OK;
}

FT_STATUS FT_Close(FT_HANDLE handle) {
    UNLESS_SIMULATED(FT_Close, handle);
    const std::lock_guard lock(mutex);
    // Not done through withChip, which would refuse to close a handle whose cable has been pulled.
    if (!handle || handle != opened.get())
        return FT_INVALID_HANDLE;
    opened.reset();
    simulated()->save();
    return FT_OK;
}

FT_STATUS FT_ResetDevice(FT_HANDLE handle) {
    UNLESS_SIMULATED(FT_ResetDevice, handle);
    return accept(handle);
}

FT_STATUS FT_SetChars(FT_HANDLE handle, unsigned char event, unsigned char eventEnabled, unsigned char error,
                      unsigned char errorEnabled) {
    UNLESS_SIMULATED(FT_SetChars, handle, event, eventEnabled, error, errorEnabled);
    return accept(handle);
}

FT_STATUS FT_SetTimeouts(FT_HANDLE handle, unsigned int readMilliseconds, unsigned int writeMilliseconds) {
    UNLESS_SIMULATED(FT_SetTimeouts, handle, readMilliseconds, writeMilliseconds);
    return accept(handle);
}

FT_STATUS FT_SetLatencyTimer(FT_HANDLE handle, unsigned char milliseconds) {
    UNLESS_SIMULATED(FT_SetLatencyTimer, handle, milliseconds);
    return accept(handle);
}

FT_STATUS FT_SetBitMode(FT_HANDLE handle, unsigned char mask, unsigned char mode) {
    UNLESS_SIMULATED(FT_SetBitMode, handle, mask, mode);
    return accept(handle);
}

FT_STATUS FT_Write(FT_HANDLE handle, void* bytes, unsigned int count, unsigned int* written) {
    UNLESS_SIMULATED(FT_Write, handle, bytes, count, written);
    *written = 0;
    return withChip(handle, [&](simulation::Chip& chip) {
        chip.write({static_cast<const std::uint8_t*>(bytes), count});
        *written = count;
    });
}

FT_STATUS FT_GetQueueStatus(FT_HANDLE handle, unsigned int* waiting) {
    UNLESS_SIMULATED(FT_GetQueueStatus, handle, waiting);
    return withChip(handle, [&](simulation::Chip& chip) { *waiting = chip.waiting(); });
}

FT_STATUS FT_Read(FT_HANDLE handle, void* bytes, unsigned int count, unsigned int* read) {
    UNLESS_SIMULATED(FT_Read, handle, bytes, count, read);
    // *read can be less than count, and it keeps its old value when the call fails, so look at the
    // status first.
    return withChip(handle, [&](simulation::Chip& chip) {
        const simulation::Bytes taken = chip.read(count);
        std::ranges::copy(taken, static_cast<std::uint8_t*>(bytes));
        *read = taken.size();
    });
}
