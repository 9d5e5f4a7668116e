#pragma once

#include "display/DisplayModel.h"
#include "matching/MatchingParams.h"

#include <vector>

// A table of a monitor: red, green and blue for evenly spaced inputs, all from 0 to 1.
struct MonitorTable {
    std::vector<Triple> entries;

    Triple operator()(const Triple& input) const; // between entries, on a line
};

// What stands in front of a monitor's panel and makes it a specimen of a colour space: tables from the space's tone
// curve to linear light, a matrix from its primaries to the panel's, and tables from linear light to the panel's
// drives.
struct MonitorTables {
    // Holds its result against the aims, and fails with a status when the panel plainly doesn't get there.
    MonitorTables(const DisplayModel& panel, const MatchingAims& aims);

    Triple drive(const Triple& rgb) const { return post(matrix * pre(rgb)); }

    MonitorTable pre;
    Matrix3 matrix;
    MonitorTable post;
};
