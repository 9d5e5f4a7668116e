#pragma once

#include <corvanedevice/types.h>

using YKDeviceCallback = void (*)(void* context, YKDeviceRef device, std::uint32_t notice);
using YKDeviceCommandCallback = void (*)(void* context, YKDeviceCommandRef command);
using YKDeviceCommandResponseCallback = void (*)(void* context, YKDeviceCommandResponseRef response);

#pragma GCC visibility push(default)
extern "C" {

// The one centre of the process. The first call binds it to the calling thread.
YKDeviceCenterRef YKDeviceCenterGetDistributedCenter();
YKStringRef YKDeviceCenterGetVersion(YKDeviceCenterRef center);
void YKDeviceCenterRegisterSourceName(YKDeviceCenterRef center, YKStringRef name);
// The process serves the instrument with that device path.
void YKDeviceCenterRegisterSourceNameAsServer(YKDeviceCenterRef center, YKStringRef devicePath);

// --- Observers: a name limits them to the instruments of that name, null means all. Devices known already are told
// from the next pass of the run loop on.
void YKDeviceCenterRegisterDeviceObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                          YKDeviceCallback callback);
void YKDeviceCenterUnregisterDeviceObserver(YKDeviceCenterRef center, void* context, YKStringRef name);
void YKDeviceCenterRegisterCommandResponseObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                                   YKDeviceCommandResponseCallback callback, bool inBackground);
void YKDeviceCenterUnregisterCommandResponseObserver(YKDeviceCenterRef center, void* context, YKStringRef name);
void YKDeviceCenterRegisterCommandObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                           YKDeviceCommandCallback callback, bool ownCommandsToo);
void YKDeviceCenterUnregisterCommandObserver(YKDeviceCenterRef center, void* context, YKStringRef name);

// --- Devices known now
YKDeviceRef YKDeviceCenterGetDeviceByPath(YKDeviceCenterRef center, YKStringRef path);
YKDeviceRef YKDeviceCenterGetDeviceByName(YKDeviceCenterRef center, YKStringRef name);
YKArrayRef YKDeviceCenterCopyDevicesWithName(YKDeviceCenterRef center, YKStringRef name); // empty, never null

// --- Traffic
void YKDeviceCenterSendCommand(YKDeviceCenterRef center, YKDeviceCommandRef command); // to everybody
// Sends a received command again, as it was, once its instrument is served; if that takes too long, answers it -1024.
void YKDeviceCenterForwardCommand(YKDeviceCenterRef center, YKDeviceCommandRef command);
void YKDeviceCenterPostSimpleMessage(YKDeviceCenterRef center, YKStringRef first, YKStringRef second);

// --- Run loop
// Delivers what waits now and returns. Does not run the toolkit's event loop.
void YKDeviceCenterRunLoopOnce(YKDeviceCenterRef center);
// Only sends what was posted, and waits for that a second at most. From any thread.
void YKDeviceCenterFlush(YKDeviceCenterRef center);
void YKDeviceCenterHoldPosts(YKDeviceCenterRef center); // until then, so that they leave together
void YKDeviceCenterRunLoop(YKDeviceCenterRef center);
void YKDeviceCenterStopRunLoop(YKDeviceCenterRef center);

// Whether the name belongs to a process of the device service: the service itself, or the host of an instrument.
bool __YKDeviceGetIsRunningYKDD(YKStringRef name);

// What drives the panel under a simulated instrument, as the last measuring command told: red, green, blue (0 to 255)
// and the share of the backlight. False when no command has.
bool YKSimulationGetScreenColor(double color[4]);
}
#pragma GCC visibility pop
