#pragma once

#include <algorithm>
#include <vector>

namespace simulation {

// Of a table that covers 0 to 1.
inline double lookUp(const std::vector<double>& table, double value) {
    const double position = std::clamp(value, 0., 1.) * (table.size() - 1);
    const std::size_t below = std::min<std::size_t>(position, table.size() - 2);
    return table[below] + (position - below) * (table[below + 1] - table[below]);
}

// The share of its full light that a backlight gives for a brightness from 0 to 1.
inline double backlight(double brightness) {
    return 0.2 + 0.8 * brightness;
}

} // namespace simulation
