#pragma once

#include <corvanedevice/types.h>

namespace simulation {
struct Answer;
struct Command;
struct Record;
} // namespace simulation

// Between the framework's objects and the simulated instruments, for the plug-in that carries them.
#pragma GCC visibility push(default)
extern "C" {
void YKSimulationDescribeDevice(YKDeviceRef device, const simulation::Record* record);
void YKSimulationReadCommand(YKDeviceCommandRef command, simulation::Command* result);
void YKSimulationFillResponse(YKDeviceCommandResponseRef response, const simulation::Answer* answer);
}
#pragma GCC visibility pop
