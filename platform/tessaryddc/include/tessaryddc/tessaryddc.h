#pragma once

// Drives monitors over DDC/CI. One is named by a point of the desktop that lies on it.

#include <calibrator/genericcalibrator.h>
#include <calibrator/targetdisplay.h>

enum TessaryDDC_Status_e : int {
    TessaryDDC_Done = 1, // as 9 to 11
    TessaryDDC_NoMonitor = 2,
    TessaryDDC_NoAnswer = 3, // any more
    TessaryDDC_NoReading = 4,
    TessaryDDC_LuminanceMissed = 5,
    TessaryDDC_WhiteMissed = 6,
    TessaryDDC_OffScreen = 8, // the instrument
};

#pragma GCC visibility push(default)
extern "C" {
// Both are called back by the two functions that measure, on their thread.
bool TessaryDDCInit(CCalTargetDisplayBase* screen, CGenericCalibrator* instrument);
TessaryDDC_Status_e TessaryDDCCheckMonitor(int x, int y); // whether there is one that can be driven
TessaryDDC_Status_e TessaryDDCIsMonitorSupported(int x, int y);
bool TessaryDDCGetMonitorName(int x, int y, char* name); // up to 64 bytes
bool TessaryDDCGetMonitorDirectDeviceID(int x, int y, unsigned long* id);
// Whether the instrument sees the monitor.
TessaryDDC_Status_e TessaryDiscoverMonitor(int x, int y, float whiteX, float whiteY);
// White within 0.0025 of x and y, luminance (cd/m2) within 3 %. Either that is not above 0 is left alone. A failure
// puts the monitor's settings back.
TessaryDDC_Status_e TessaryDoPrecalibration(int x, int y, float luminance, float whiteX, float whiteY);
}
#pragma GCC visibility pop
