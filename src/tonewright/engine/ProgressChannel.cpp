/*
 * Shares one engine progress control between threads under a mutex. The member functions take the
 * lock and pass the control to the static overloads, which take none and leave its lifetime to
 * their caller. A pointer from control() is good only until the next renew() or release().
 */
#include "engine/ProgressChannel.h"

#include <refrax/system.h>

ProgressChannel::~ProgressChannel() {
    release();
}

ProgressChannel::Renewal ProgressChannel::renew(RFStatus& status) {
    const std::lock_guard lock(_mutex);
    if (_control) {
        YKProgressControlStopProcess(_control, &status);
        // The old control stays in place, so that a later renew() or release() can still reach it.
        if (status != YK_OK)
            return Renewal::OldNotStopped;
        YKProgressControlObjectRelease(_control);
    }
    _control = YKProgressControlObjectCreate(100, &status);
    return _control && status == YK_OK ? Renewal::Renewed : Renewal::NotCreated;
}

void ProgressChannel::release() {
    const std::lock_guard lock(_mutex);
    YKProgressControlObjectRelease(_control);
    _control = nullptr;
}

_YKProgressControlHandle* ProgressChannel::control() const {
    const std::lock_guard lock(_mutex);
    return _control;
}

int ProgressChannel::progress(int floor) const {
    const std::lock_guard lock(_mutex);
    return progress(_control, floor);
}

int ProgressChannel::progress(_YKProgressControlHandle* control, int floor) {
    if (!control)
        return -1;
    RFStatus status = YK_OK;
    const int value = YKProgressControlGetCurrentValue(control, &status);
    // With a floor of 40, the values 30 and 101 both give 40, while 70 stays 70.
    return status != YK_OK || value > 100 || value < floor ? floor : value;
}

std::optional<RFStatus> ProgressChannel::stop() {
    const std::lock_guard lock(_mutex);
    return stop(_control);
}

std::optional<RFStatus> ProgressChannel::stop(_YKProgressControlHandle* control) {
    if (!control)
        return {};
    RFStatus status = YK_OK;
    YKProgressControlStopProcess(control, &status);
    return status;
}
