#pragma once

// From device values to the inks that they become, and back.

#include <array>

constexpr int mostChannels = 8;

// One device colour in the engine's scale: RGB to 255, inks to 100. What a printer lacks stays 0.
using DeviceValues = std::array<double, mostChannels>;

// The same as amounts of ink, from 0 (bare paper) to 1. An RGB printer is taken for one with three inks.
using InkAmounts = std::array<double, mostChannels>;
InkAmounts amountsOf(const DeviceValues& device, int deviceSpace);
DeviceValues deviceOf(const InkAmounts& amounts, int deviceSpace);

// What the driver of an RGB printer does before it makes inks of a colour. Many drivers strengthen colours and cut off
// what gets too strong, so that many device values print the same. The way back leads to the least colourful of them:
// these alone go on evenly from the colours inside.
struct Driver {
    double strength = 1; // none
    // Colours are moved away from a grey with the mean of their three amounts (0), with the most of them (1), or
    // between.
    double darkness = 0;

    bool isPlain() const { return strength == 1; }
    InkAmounts inksOf(const InkAmounts& amounts) const;
    InkAmounts amountsFor(const InkAmounts& inks) const; // extrapolates beyond 0 and 1

private:
    InkAmounts fromGrey(InkAmounts colour, double factor) const;
};
