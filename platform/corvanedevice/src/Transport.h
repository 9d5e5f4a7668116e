#pragma once

#include "Command.h"
#include "Device.h"

namespace corvane {

// The road between this process and the instruments. Whatever arrives goes into the centre's queue.
class Transport {
public:
    virtual ~Transport() = default;

    // Any thread
    virtual void postStatus(DeviceRecord record) = 0;
    virtual void postClose(DeviceRecord record) = 0;
    virtual void postCommand(Ref<const Command> command) = 0;
    virtual void postResponse(Ref<const CommandResponse> response) = 0;
    virtual void postMessage(const String*, const String*) {}
    virtual void hold() {}  // until the next flush
    virtual void flush() {} // returns when what was posted has left the process

    // The centre's thread
    virtual void forward(Ref<const Command> command) { postCommand(std::move(command)); }
    virtual void identityChanged() {}
    virtual void commandsWanted() {}
    virtual void run() = 0; // work that is due, without waiting for the event loop
};

} // namespace corvane
