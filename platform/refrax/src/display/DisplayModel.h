#pragma once

#include "science/ColourMath.h"

#include <array>
#include <map>

// Measured patches: the drive of red, green and blue (0 to 1) and XYZ in cd/m2.
using MeasuredPatches = std::map<Triple, Triple>;

// What a display makes of its channels, learnt from measured patches. Light adds up, so black and what each channel
// adds to it tell nearly all. What they leave is corrected as far as the patches agree on it.
class DisplayModel {
public:
    // Fails with a status when the patches don't tell enough.
    explicit DisplayModel(const MeasuredPatches& patches);

    Triple xyz(const Triple& drive) const; // cd/m2
    Triple white() const { return xyz({1, 1, 1}); }
    const Triple& black() const { return light.black; }

private:
    // Nothing but numbers: the fit takes them as one row.
    struct Channel {
        Triple light;                   // at full drive
        std::array<double, 5> exponent; // of the tone curve: polynomials of the drive
        std::array<double, 2> pull;     // on the drive, by that of the next channel and the one after
    };
    struct Light {
        Triple black;
        Triple common; // what projectors with a white segment add to the least channel
        std::array<Channel, 3> channels;
    };
    double amount(const Triple& drive, int channel) const; // share of its full light
    Triple sum(const Triple& drive) const;                 // of all light, without corrections

    // Of a channel's light, with its own drive and with those of the others.
    static constexpr int ownTerms = 9, terms = ownTerms + 16;
    using Terms = std::array<double, terms>;
    static Terms termsOf(const Triple& drive, int channel);
    static int degree(int term); // of those with the others' drive

    void fitLight(const MeasuredPatches& patches);
    void fitCorrections(const MeasuredPatches& patches);

    Light light;
    double toe = 0;                                    // the tone curves begin that far before 0, with a line
    std::array<std::array<Terms, 3>, 3> corrections{}; // of each channel, for X, Y and Z
};
