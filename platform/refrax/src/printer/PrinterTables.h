#pragma once

// The tables of a printer profile. Their curves follow the tone gains, so that inks lie evenly on the grids and little
// is lost between the points.

#include "printer/Separator.h"
#include "profile/ProfileWriter.h"

#include <functional>

// Grid points by the code of a table size.
int gridPointsToColour(int tableSize, int channels);
int gridPointsToDevice(int tableSize);

// Is told after every row of a table, by any thread, and may throw to end the work.
using RowDone = std::function<void()>;

ProfileTable tableToColour(const ForwardModel& model, int gridPoints, int bits, const RowDone& rowDone);

// What is to be printed for a colour of the table.
using ColourMapping = std::function<Triple(const Triple& lab)>;

struct DeviceTables {
    ProfileTable toDevice, gamut;
};
// With the table that says which colours the printer has: 0 for those.
DeviceTables tablesToDevice(const Separator& separator, const ColourMapping& mapping, int gridPoints, int bits,
                            const RowDone& rowDone);
