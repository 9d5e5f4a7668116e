#pragma once

#include "science/ColourMath.h"

#include <functional>
#include <vector>

// Colours to measure, as whole numbers from 0 to 255, since that is what a page can paint.

// Black, white, primaries and secondaries, then the ramps of grey and of each channel, and white once more.
std::vector<Triple> firstPatches(int steps);

// An even grid of the colours that the display will show once it is calibrated. `drive` leads from them (0 to 1) to
// what the display has to be given today. Where the first set has a colour already, a grey in between takes its place:
// there are as many patches whatever was measured before.
std::vector<Triple> secondPatches(int gridPoints, const std::vector<Triple>& first,
                                  const std::function<Triple(const Triple&)>& drive);

Triple wholeNumbers(const Triple& drive); // from 0 to 1, to the nearest patch colour
