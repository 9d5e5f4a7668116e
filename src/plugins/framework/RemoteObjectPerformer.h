#pragma once

#include "RefCountable.h"

#include <functional>

namespace CorvaneDevice {

// Work that a thread of an instrument's SDK hands to the main run loop. On the main thread it is done at once.
class RemoteObjectPerformer : public RefCountable {
public:
    // Without waiting, the caller's reference goes with the work: he must not touch the performer again.
    void schedule(bool wait);

protected:
    virtual void perform() = 0;

private:
    void internalPerform();
};

// The usual performer: nobody waits, and the owner lives until the work is done.
void performOnMainThread(RefCountable& owner, std::function<void()> work);

} // namespace CorvaneDevice
