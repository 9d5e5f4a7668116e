#pragma once

#include "printer/Driver.h"

// A convex quadratic program in a few variables: the least x'Hx/2 - g'x within bounds, with a limited sum of all.
struct QuadraticProgram {
    using Vector = std::array<double, mostChannels>;

    int size;
    Vector least, most;
    double mostSum;
    std::array<Vector, mostChannels> hessian{}; // H
    Vector linear{};                            // g

    // The start has to keep to the limits.
    Vector solve(const Vector& start) const;
};
