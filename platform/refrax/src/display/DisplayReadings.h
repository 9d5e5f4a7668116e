#pragma once

#include "science/ColourMath.h"

#include <vector>

// What an instrument claims to have seen on a patch.
struct DisplayReading {
    Triple drive; // of red, green and blue, from 0 to 1
    Triple xyz;   // cd/m2

    auto operator<=>(const DisplayReading&) const = default;
};

// In the order in which they were taken. A patch may come more than once.
using DisplayReadings = std::vector<DisplayReading>;

// --- From and to the colours of the public functions

Triple emissionOf(const _YKColor* measured); // XYZ, Yxy or a spectrum
DisplayReadings readingsOf(_YKColor* const* patches, _YKColor* const* measured, int count);
_YKColor** toPatchArray(const std::vector<Triple>& patches, int* count);
