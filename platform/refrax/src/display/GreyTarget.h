#pragma once

#include "display/DisplayModel.h"
#include "params/ProfileParams.h"

#include <functional>
#include <vector>

// The brightest white of a chromaticity that a display reaches, in cd/m2.
Triple brightestWhite(const DisplayModel& model, const std::array<double, 2>& chromaticity);

// The drives, never falling, that show a scale of greys: `wanted` leads from 0 to 1 to XYZ in cd/m2. The result is
// held against what is wanted, and refused with a status where the display plainly doesn't get there.
std::vector<Triple> greyDrives(const DisplayModel& model, const std::function<Triple(double)>& wanted, int steps);

// How the greys of a display are to look.
class GreyTarget {
public:
    GreyTarget(const DisplayParams& params, const DisplayModel& model);

    const Triple& white() const { return wantedWhite; } // cd/m2
    // The display already looks as wanted.
    bool isNative() const { return native; }
    // Else: a grey from 0 to 1, in cd/m2.
    Triple xyz(double value) const;

private:
    double fadingOfBlack(const DisplayModel& model) const;

    Triple wantedWhite, nativeBlack;
    double fading = 0;                  // of black's own colour towards lighter greys
    double darkest = 0;                 // luminance of black as a share of white
    std::function<double(double)> tone; // from 0 to 1 and 0 to 1
    bool native;
};
