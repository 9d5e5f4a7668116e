#pragma once

// The tables of a printer profile. Their curves follow the tone gains, so that inks lie evenly on the grids and little
// is lost between the points.

#include "printer/InkGrid.h"
#include "profile/ProfileWriter.h"

#include <functional>

// Grid points by the code of a table size.
int gridPointsToColour(int tableSize, int channels);
int gridPointsToDevice(int tableSize);

ProfileTable tableToColour(const ForwardModel& model, int gridPoints, int bits, const RowDone& rowDone);

// What is to be printed for a colour of the table.
using ColourMapping = std::function<Separator::Aim(const Triple& lab)>;

struct TableShape {
    int gridPoints, bits;
    double lowest; // L* of the first points; what is darker counts as that
};
// The stiffness says how firmly neighbours hold on to each other: 1 is usual.
ProfileTable tableToDevice(const Separator& separator, const ColourMapping& mapping, const TableShape& shape,
                           double stiffness, const RowDone& rowDone);

// Says which colours the printer has: 0 for those.
ProfileTable gamutTable(const Separator& separator, int gridPoints, int bits, const RowDone& rowDone);
