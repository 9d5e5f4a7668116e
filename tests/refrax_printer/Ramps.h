#pragma once

// Gradients, and what would show on their plates.

#include <algorithm>
#include <cmath>
#include <vector>

template<class Colour>
std::vector<Colour> ramp(const Colour& from, const Colour& to, int count = 256) {
    std::vector<Colour> colours(count, from);
    for (int i = 0; i < count; ++i)
        for (std::size_t channel = 0; channel < from.size(); ++channel)
            colours[i][channel] = std::lerp(from[channel], to[channel], i / (count - 1.0));
    return colours;
}

// The most by which any ink changes from one colour to the next.
inline double largestStep(const std::vector<std::vector<double>>& inks) {
    double largest = 0;
    for (std::size_t i = 1; i < inks.size(); ++i)
        for (std::size_t ink = 0; ink < inks[i].size(); ++ink)
            largest = std::max(largest, std::abs(inks[i][ink] - inks[i - 1][ink]));
    return largest;
}

// How often inks turn round by more than one percent, all of them together: many times make stripes.
inline int turnsOf(const std::vector<std::vector<double>>& inks) {
    int turns = 0;
    for (std::size_t ink = 0; ink < inks.front().size(); ++ink) {
        double lowest = inks.front()[ink], highest = lowest;
        int direction = 0;
        for (const std::vector<double>& colour : inks) {
            const double now = colour[ink];
            lowest = std::min(lowest, now);
            highest = std::max(highest, now);
            const int found = direction >= 0 && now < highest - 1 ? -1 : direction <= 0 && now > lowest + 1 ? 1 : 0;
            if (found) {
                turns += direction != 0;
                direction = found;
                lowest = highest = now;
            }
        }
    }
    return turns;
}
