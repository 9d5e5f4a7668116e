/*
 * A plain C interface to the colour controls of a monitor, with its symbols exported so that they
 * can be found in a shared library by name. Call EM_CreateEizoDevice() first, then
 * EM_EnumMonitors() with rising indexes until it answers null; the devices it gives go into the
 * other calls.
 */
#pragma once

// The control library of one monitor maker. Functions that answer an int answer 0 for success, but for EM_Save.

inline constexpr char EM_LibraryName[] = "libEizMonCtrl.so";

using EM_Device = struct EM_Monitor*;
enum EM_ColorMode : int { EM_CM_CAL = 7, EM_CM_CGCAL1 = 28, EM_CM_CGCAL2 = 29, EM_CM_CGCAL3 = 30 };
inline constexpr int EM_LUTSize = 256;

#pragma GCC visibility push(default)
extern "C" {
bool EM_CreateEizoDevice();
void EM_ReleaseEizoDevice();
EM_Device EM_EnumMonitors(int index); // null behind the last
int EM_GetDisplayIDForMac(EM_Device device, unsigned* screen);
bool EM_SupportsProduct(EM_Device device);
int EM_GetProductSize(EM_Device device); // bytes
// Ask EM_GetProductSize() first; the buffer must hold at least that many bytes.
int EM_GetProduct(EM_Device device, void* buffer, int size);
int EM_GetInputSource(EM_Device device, int* source);
int EM_GetColorMode(EM_Device device, int* mode);
int EM_SetColorMode(EM_Device device, int mode);
bool EM_SupportsBrightness(EM_Device device);
int EM_GetBrightness(EM_Device device, int* value);
int EM_SetBrightness(EM_Device device, int value);
int EM_GetBrightnessRange(EM_Device device, int* minimum, int* maximum);
bool EM_SupportsContrastForCurrentColorMode(EM_Device device);
// Channels: 0 red, 1 green, 2 blue.
bool EM_SupportsGainForCurrentColorMode(EM_Device device);
int EM_GetGain(EM_Device device, int channel, int* value);
int EM_SetGain(EM_Device device, int channel, int value);
int EM_GetGainRange(EM_Device device, int* minimum, int* maximum);
bool EM_SupportsRGBLUTForCurrentColorMode(EM_Device device);
// Reads EM_LUTSize values of one channel into entries, so the array needs room for them all.
int EM_GetRGBLUT(EM_Device device, int channel, unsigned short* entries);
// Takes EM_LUTSize values, each within the range that EM_GetRGBLUTDataRange() tells.
int EM_SetRGBLUT(EM_Device device, int channel, const unsigned short* entries);
int EM_GetRGBLUTDataRange(EM_Device device, unsigned short* minimum, unsigned short* maximum);
int EM_Save(EM_Device device, int reserved); // 1 for success
}
#pragma GCC visibility pop
