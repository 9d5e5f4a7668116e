/*
 * Lets a working thread report how far it has come while another thread reads the value or asks it
 * to stop. Both sides meet in atomics of one reference-counted control, which Progress holds from
 * construction to destruction and the YK functions check for life before use.
 */
#include "system/Progress.h"

#include "core/Guard.h"

#include <atomic>
#include <deque>
#include <mutex>

struct _YKProgressControlHandle {
    std::atomic<int> references{1};
    std::atomic<int> value{0};
    std::atomic<bool> stopWanted{false};
    int maximum = 100;

    // The count rises only from a value above zero, so a control that was fully released is not
    // revived. A failed exchange reloads current, and the test runs again.
    bool retain() {
        int current = references;
        while (current > 0 && !references.compare_exchange_weak(current, current + 1)) {
        }
        return current > 0;
    }
};

namespace {

// A build has one control, and a control is a few bytes: none is ever given back.
_YKProgressControlHandle* newControl() {
    static std::mutex mutex;
    // A deque leaves its elements in place when it grows at the end, so pointers handed out
    // earlier stay valid. The mutex covers creation alone.
    static auto& controls = *new std::deque<_YKProgressControlHandle>;
    const std::lock_guard lock(mutex);
    return &controls.emplace_back();
}

bool isAlive(const _YKProgressControlHandle* control) {
    return control && control->references > 0;
}

} // namespace

Progress::Progress(_YKProgressControlHandle* control)
    : control(control && control->retain() ? control : nullptr) {
    if (this->control)
        this->control->value = 0;
}

Progress::~Progress() {
    YKProgressControlObjectRelease(control);
}

void Progress::reached(double share) {
    // Without a control stopped() is false, so this passes and the next test returns.
    require(!stopped(), YK_STOPPED);
    if (!control)
        return;
    // The fraction is cut off: 0.999 of 100 is 99. The loop then raises the value only while it is
    // lower, so a slower thread cannot pull it back.
    const int value = int(share * control->maximum);
    int current = control->value;
    while (current < value && !control->value.compare_exchange_weak(current, value)) {
    }
}

bool Progress::stopped() const {
    return control && control->stopWanted;
}

_YKProgressControlHandle* YKProgressControlObjectCreate(int maximum, RFStatus* status) {
    return guarded<_YKProgressControlHandle*>(status, nullptr, [&] {
        require(maximum > 0);
        _YKProgressControlHandle* control = newControl();
        // This plain int is written before the pointer leaves the function, so no other thread
        // sees it change.
        control->maximum = maximum;
        return control;
    });
}

int YKProgressControlGetCurrentValue(_YKProgressControlHandle* control, RFStatus* status) {
    return isAlive(control) ? answer(status, YK_OK, control->value.load()) : answer(status, YK_BAD_PARAMETER, -1);
}

void YKProgressControlStopProcess(_YKProgressControlHandle* control, RFStatus* status) {
    guarded(status, [&] {
        require(isAlive(control));
        control->stopWanted = true;
    });
}

void YKProgressControlObjectRelease(_YKProgressControlHandle* control) {
    if (isAlive(control))
        --control->references;
}
