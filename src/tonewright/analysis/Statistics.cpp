/*
 * Reduces lists of differences to single figures, each with a count beside it; the functions for
 * the lowest and highest shares cut the list at a rank first.
 */
#include "analysis/Statistics.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace Statistics {

Result mean(const Values& values) {
    if (values.empty())
        return {};
    return {std::accumulate(values.begin(), values.end(), 0.0) / values.size(), int(values.size())};
}

Result maximum(const Values& values) {
    if (values.empty())
        return {};
    return {std::ranges::max(values), int(values.size())};
}

Result standardDeviation(const Values& values) {
    const double centre = mean(values).value;
    Values squares;
    for (const double value : values)
        squares.push_back((value - centre) * (value - centre));
    return {std::sqrt(mean(squares).value), int(values.size())};
}

Result atRank(Values values, double share) {
    // Ten values at 0.9 give rank 9, the last index; four give rank 4, which is past the end.
    const int rank = int(values.size() * share + 0.5);
    if (rank >= int(values.size()))
        return {0, rank};
    std::ranges::nth_element(values, values.begin() + rank);
    return {values[rank], rank};
}

Values lowest90(Values values) {
    // The cut is fixed before anything is erased. Values equal to it all go, and highest10() keeps
    // them all.
    std::erase_if(values, [cut = atRank(values, 0.9).value](double value) { return value >= cut; });
    return values;
}

Values highest10(Values values) {
    std::erase_if(values, [cut = atRank(values, 0.9).value](double value) { return value < cut; });
    return values;
}

} // namespace Statistics
