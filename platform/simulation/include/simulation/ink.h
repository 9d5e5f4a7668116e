#pragma once

#include <simulation/spectrum.h>

#include <span>

namespace simulation {

inline constexpr int mostInks = 8; // cyan, magenta, yellow, black, orange, green, red, blue

// Ink on paper: halftone dots that grow on press, one colour over the other, on paper with optical brightener.
struct Printer {
    double dotGain = 0.16;                                         // at 50 %
    double brightener = 1;                                         // 0 to 1
    std::array<double, mostInks> strength{1, 1, 1, 1, 1, 1, 1, 1}; // share of each ink that reaches the paper

    // Of ink amounts from 0 to 1. Brightener shines only under a lamp with ultraviolet: M0 and M1, not M2.
    Spectrum reflectance(std::span<const double> inks, bool ultraviolet = false) const;
};

// What an RGB printer lays down for a colour (0 to 255): cyan, magenta, yellow, black.
std::array<double, 4> inksOfRgb(const Triple& rgb);

} // namespace simulation
