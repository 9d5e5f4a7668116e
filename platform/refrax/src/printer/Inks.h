#pragma once

// Small sums over amounts of ink.

#include "printer/ForwardModel.h"

#include <algorithm>
#include <numeric>

// Cyan, magenta and yellow come before black, further inks behind it.
constexpr int blackInk = 3, processInks = 4;

inline double totalInk(const InkAmounts& amounts) {
    return std::accumulate(amounts.begin(), amounts.end(), 0.0);
}

// What cyan, magenta and yellow have in common.
inline double commonInk(const InkAmounts& amounts) {
    return std::min({amounts[0], amounts[1], amounts[2]});
}

// Of inks with all the black that their colour can take.
inline double greyComponent(const InkAmounts& blackest) {
    return blackest[blackInk] + commonInk(blackest);
}

template<std::size_t count>
std::array<double, count> between(std::array<double, count> from, const std::array<double, count>& to, double share) {
    for (std::size_t i = 0; i < count; ++i)
        from[i] = std::lerp(from[i], to[i], share);
    return from;
}

// From 0 to 1 without a corner at either end.
inline double smoothStep(double share) {
    share = std::clamp(share, 0.0, 1.0);
    return share * share * (3 - 2 * share);
}
