#pragma once

#include <refrax/types.h>

#include <mutex>
#include <optional>

// How far a running build is, and the way to stop it. The thread that builds makes and releases the engine's progress
// control; the windows meanwhile ask and stop through the same channel.
class ProgressChannel {
public:
    ProgressChannel() = default;
    ~ProgressChannel();
    ProgressChannel(const ProgressChannel&) = delete;
    ProgressChannel& operator=(const ProgressChannel&) = delete;

    enum class Renewal { Renewed, OldNotStopped, NotCreated };
    // Stops and releases what an interrupted build may have left, then makes a control that runs to 100.
    Renewal renew(RFStatus& status);
    void release();
    _YKProgressControlHandle* control() const; // for the build; null when none runs

    // -1 when nothing runs. A value above 100, below the floor or unreadable answers the floor.
    int progress(int floor) const;
    std::optional<RFStatus> stop(); // none when nothing runs

    // The same for a control of the caller's own.
    static int progress(_YKProgressControlHandle* control, int floor);
    static std::optional<RFStatus> stop(_YKProgressControlHandle* control);

private:
    mutable std::mutex _mutex;
    _YKProgressControlHandle* _control = nullptr;
};
