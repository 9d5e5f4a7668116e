#pragma once

#include <vector>

// What is said of many colour differences. Of none, everything is 0.
namespace Statistics {

using Values = std::vector<double>;

struct Result {
    double value = 0;
    int count = 0; // of the patches that it speaks of
};

Result mean(const Values& values);
Result maximum(const Values& values);
Result standardDeviation(const Values& values); // of the population: divided by n

// The value that follows the lowest share of them, which is rounded to whole patches and is the count. 0 when so few
// are given that none follows.
Result atRank(Values values, double share);
Values lowest90(Values values);  // below the 90 % rank
Values highest10(Values values); // at or above it

} // namespace Statistics
