#pragma once

#include <vendormonitor/control.h>

// What the simulated monitor has beside the calibration modes, which have gains and tables.
enum EM_SimulatedMode : int { EM_SimulatedCustom = 1 /* gains only */, EM_SimulatedFixed = 2 /* neither */ };
