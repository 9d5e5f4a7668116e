#pragma once

#include "profile/ProfileWriter.h"

#include <array>
#include <span>
#include <string>
#include <vector>

struct ExtraInk {
    std::string name;
    Triple lab; // of its solid on paper
};

// An offset press by the textbook: inks lie beside and over each other by chance, and the light spreads in the paper.
// Good enough to show ink values on a screen where no measured printer is known.
class PlainPrinter {
public:
    explicit PlainPrinter(std::span<const ExtraInk> extraInks = {});

    // The press as a printer profile, still without name and date.
    ProfileWriter profile() const;

    Triple xyz(std::span<const double> inks) const; // of ink percentages, against D50
    // The process inks that come nearest to a colour; dark greys are mostly black.
    std::array<double, 4> separated(const Triple& xyz) const;

private:
    Triple roots(std::span<const double> inks) const;
    ProfileTable deviceToColour() const;

    std::vector<ExtraInk> extraInks;
    std::vector<Triple> extraRoots; // what the solid of each extra ink leaves of the light
};
