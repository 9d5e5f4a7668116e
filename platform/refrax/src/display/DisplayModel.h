#pragma once

#include "science/ColourMath.h"

#include <array>
#include <functional>

constexpr double usualGamma = 2.2;
constexpr double leastContrast = 2; // of white to black, in any display and whatever is asked of it

// Light that grows less, or not at all, beyond a limit.
struct Limit {
    double nearness = 0; // of the full amount: 1 is at the limit
    double lost = 0;     // share of what lies beyond; the sign doesn't count

    double left(double amount, double suddenness) const; // share of it
};

// What a display makes of its channels. Light adds up, so black and what each channel adds to it tell nearly all. What
// they leave is corrected as far as the readings agree on it. `fitDisplay` finds the numbers.
struct DisplayModel {
    // Drives run from 0 to 1, XYZ is in cd/m2.
    Triple xyz(const Triple& drive) const { return corrected(levelOf(drive)); }
    Triple white() const { return xyz({1, 1, 1}); }
    const Triple& black() const { return light.black; }
    Matrix3 primaries() const; // a column for each channel: what it adds to black at full drive

    // The drive whose colour comes nearest to the wanted one, searched from `start`. `colourOf` leads from XYZ to three
    // numbers whose distances count alike.
    Triple driveFor(const Triple& wanted, const std::function<Triple(const Triple&)>& colourOf,
                    const Triple& start) const;

    // --- The numbers. `Light` holds nothing but doubles: the fit takes them as one row.

    struct Channel {
        Triple light;                   // at full level
        std::array<double, 5> exponent; // of the tone curve: polynomials of the level
        std::array<double, 2> pull;     // on the level, by that of the next channel and the one after
    };
    struct Light {
        Triple black;
        Triple common;   // what projectors with a white segment add to the least channel
        double lateness; // of that segment: the level from which on it comes in
        double steeper;  // than usual is its curve from there on: what that adds to the exponent
        double flatter;  // is the curve's end, by a further exponent
        std::array<Channel, 3> channels;
        Triple above; // the drives that each channel loses at the bright end; the sign doesn't count
        Limit power;  // of a panel that dims itself when it would use too much
        Triple usage; // of power: by how much each channel is beyond a third
    };
    // Of a channel's light, with its own level and with those of the others.
    static constexpr int ownTerms = 9, terms = ownTerms + 16;
    using Terms = std::array<double, terms>;

    Light light{};
    double below = 0;                                  // the drives that all channels lose at the dark end
    double toe = 0;                                    // the tone curves begin that far before 0, with a line
    double suddenness = 1;                             // with which the limit of its power sets in
    std::array<std::array<Terms, 3>, 3> corrections{}; // of each channel, for X, Y and Z

    // --- From drives to light, step by step

    // A panel may follow only a part of the drives and clip the rest, as one that expects video levels does. Its level
    // runs from 0 to 1 within that part.
    Triple levelOf(const Triple& drive) const;
    double highest(int channel) const;                     // the drive at which its level is 1
    double amount(const Triple& level, int channel) const; // share of its full light
    double dimmingAt(const Triple& level) const;           // what is left of it there
    Triple sum(const Triple& level) const;                 // of all light, without corrections
    Triple corrected(const Triple& level) const;

    static Terms termsOf(const Triple& level, int channel);
    static int degree(int term); // of those with the others' level
};
