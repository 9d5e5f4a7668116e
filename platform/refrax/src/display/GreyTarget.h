#pragma once

#include "display/DisplayModel.h"
#include "params/ProfileParams.h"

#include <functional>

// The brightest white of a chromaticity that a display reaches, in cd/m2.
Triple brightestWhite(const DisplayModel& model, const std::array<double, 2>& chromaticity);

// How the greys of a display are to look.
class GreyTarget {
public:
    GreyTarget(const DisplayParams& params, const DisplayModel& model);

    Triple xyz(double value) const; // of a grey from 0 to 1, in cd/m2
    const Triple& white() const { return wantedWhite; }
    // The display already looks as wanted.
    bool isNative() const { return native; }

private:
    double fadingOfBlack(const DisplayModel& model) const;

    Triple wantedWhite, nativeBlack;
    double fading;                      // of black's own colour towards lighter greys
    double darkest;                     // luminance of black as a share of white
    std::function<double(double)> tone; // from 0 to 1 and 0 to 1
    bool native;
};
