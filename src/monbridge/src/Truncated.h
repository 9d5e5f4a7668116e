#pragma once

#include <algorithm>
#include <cmath>
#include <limits>

// Cuts towards zero. What comes from a measurement may be anything: it ends at the type's limits, and NaN gives 0.
template<class Integer>
Integer truncated(double value) {
    using Limits = std::numeric_limits<Integer>;
    return std::isnan(value) ? 0 : Integer(std::clamp<double>(value, Limits::min(), Limits::max()));
}
