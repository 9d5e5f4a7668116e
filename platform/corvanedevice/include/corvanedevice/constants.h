#pragma once

#include <corvanedevice/types.h>

// The vocabulary that programs, the device service and the instruments share. Each constant can be read before main.
#pragma GCC visibility push(default)
extern "C" {
#define YK_DEVICE_CONSTANT(name, text) extern const YKStringRef name;
#include <corvanedevice/constants.def>
#undef YK_DEVICE_CONSTANT
}
#pragma GCC visibility pop
