#pragma once

// Parts of parameter objects are plain structures that show their values one by one:
//
//     static void eachField(auto& part, auto&& visit) {
//         visit("Saturation", part.saturation, Range{0, 100});
//         visit("Names", part.names);
//     }
//
// This one list tells the setters what makes sense and documents what to keep, and under which name.

#include "core/Colour.h"

#include <algorithm>
#include <vector>

using Colours = std::vector<Ref<_YKColor>>;

// What a number, or each one of a list, may be. NaN is never allowed.
struct Range {
    double first, last;

    bool allows(double number) const { return number >= first && number <= last; }
    bool allows(const std::vector<double>& numbers) const {
        return std::ranges::all_of(numbers, [this](double number) { return allows(number); });
    }
};

struct OneOf {
    int first, second;
    bool allows(int number) const { return number == first || number == second; }
};

constexpr Range percent{0, 100};

// Whether every value is allowed, and they fit together where the part has an opinion on that. Parts inside were
// looked at when they were made.
template<class Part>
bool makesSense(const Part& part) {
    bool sense = true;
    Part::eachField(part, [&](const char*, const auto& value, auto... allowed) {
        if constexpr (sizeof...(allowed) > 0)
            sense = sense && (allowed.allows(value) && ...);
    });
    if constexpr (requires { part.fitsTogether(); })
        sense = sense && part.fitsTogether();
    return sense;
}
