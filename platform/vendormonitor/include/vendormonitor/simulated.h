#pragma once

// What only the stand-in has. It drives no real monitor, and finds a simulated one where the group [Display] of the
// simulation's settings says so: VendorMonitor=true, and at will VendorScreen=0 and VendorInput=1.

#include <vendormonitor/control.h>

// Beside the calibration modes, which have gains and tables.
enum EM_SimulatedMode : int { EM_SimulatedCustom = 1 /* gains only */, EM_SimulatedFixed = 2 /* neither */ };

#pragma GCC visibility push(default)
extern "C" {
// The light of full white, in cd/m2.
void EM_SimulatedWhite(EM_Device device, double* XYZ);
// Switched off, it answers nothing and forgets what was not saved.
void EM_SimulatedPower(EM_Device device, bool on);
}
#pragma GCC visibility pop
