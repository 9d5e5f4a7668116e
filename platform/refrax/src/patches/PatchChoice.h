#pragma once

#include "patches/ExpectedPrinter.h"

struct PatchWish {
    int count;
    double inkLimit;            // percent, 100 or more; drivers of RGB printers see to the ink themselves
    double darkLightRatio = 50; // 0: more darks, 100: more lights
};

// The patches of a chart for profiling: paper, solids, overprints and ramps, and the rest evenly between them.
std::vector<DeviceValues> choosePatches(const ExpectedPrinter& printer, const PatchWish& wish);
