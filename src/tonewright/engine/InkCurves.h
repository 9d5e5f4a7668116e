#pragma once

#include "records/ProfileEnums.h"

#include <span>

// How an extra ink comes in as the colour moves towards its hue, for each choice of the settings page. The engine keeps
// the points, so the choice is found again by them.
struct InkCurve {
    std::span<const double> first;  // 0 to 1
    std::span<const double> second; // 0 to 100

    static const InkCurve& of(InkCurveType type); // Medium for an unknown one
};
