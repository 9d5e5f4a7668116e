#pragma once

#include "Command.h"
#include "Device.h"

#include <memory>

namespace corvane {

// The road between this process and the instruments. Whatever arrives goes into the centre's queue.
// The first four may be called from any thread, run from the centre's only.
class Transport {
public:
    virtual ~Transport() = default;

    virtual void postStatus(DeviceRecord record) = 0;
    virtual void postClose(DeviceRecord record) = 0;
    virtual void postCommand(Ref<const Command> command) = 0;
    virtual void postResponse(Ref<const CommandResponse> response) = 0;
    virtual void run() = 0; // work that is due, without waiting for the event loop
};

std::unique_ptr<Transport> makeServiceTransport(); // to the device service

} // namespace corvane
