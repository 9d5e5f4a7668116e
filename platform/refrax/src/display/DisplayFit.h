#pragma once

#include "display/DisplayModel.h"
#include "display/DisplayReadings.h"

// The display that has shown these readings. A few wrong ones are passed by. Readings that don't tell enough, or that
// no one display can have shown, are refused with a status.
DisplayModel fitDisplay(const DisplayReadings& readings);
