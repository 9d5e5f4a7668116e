#pragma once

#include <chrono>
#include <cstdint>

// What the device service, its hosts and its clients agree on.
#pragma GCC visibility push(default)
namespace CorvaneDevice {

// On the loopback address: 5454, or what YK_SERVICE_PORT says.
std::uint16_t GetServicePort();

// YK_WAITS changes these, in seconds and by their names in lower case: "settle=0,restart=0.1".
enum class Wait {
    Settle,    // from the service's start until it serves
    Launch,    // until a new host has taken its start-up lock
    Attach,    // how long it may hold that
    Steady,    // how long it must live afterwards, unless it tells its status
    Quiet,     // a host that says nothing for so long is asked for its status
    Hung,      // and has this long to tell it
    Leave,     // how long a process may take to end
    Restart,   // until the instrument of a dead host is offered again
    Wake,      // from the machine's waking until instruments are offered again
    Limit,     // how long a peer that sent too many commands isn't heard
    Reconnect, // between a client's tries to reach the service
    Forward,   // how long a first command waits for its host
    Watch,     // between two looks at the hardware, and at the parent process
    Processes, // between two looks at the list of all processes
    Busy,      // before a plug-in tries a busy instrument again
    Poll,      // between a plug-in's looks at its instrument
    LockFile,  // between tries to open a lock's file
    Reading,   // how long an instrument may take to report a reading that it has begun
};
std::chrono::milliseconds GetWait(Wait wait);

double GetSeconds(); // since 1970
int GetProcessID();

} // namespace CorvaneDevice
#pragma GCC visibility pop
