#pragma once

// Device framework: measuring instruments, found, driven and read through plain functions over reference-counted
// objects.
//
// - A call whose name holds Create or Copy hands its caller one reference, given back with YKRelease. Every other
//   result is borrowed and lives as long as the object it came from.
// - Every call takes null: it answers null, 0, false or an empty result.
// - Observers are called on the thread that first asked for the device centre, from its event loop or from
//   YKDeviceCenterRunLoopOnce, and never from inside the call that caused the event.

#include <corvanedevice/command.h>
#include <corvanedevice/constants.h>
#include <corvanedevice/device.h>
#include <corvanedevice/devicecenter.h>
#include <corvanedevice/hardware.h>
#include <corvanedevice/log.h>
#include <corvanedevice/measurement.h>
#include <corvanedevice/objects.h>
