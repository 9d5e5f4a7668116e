#pragma once

// What has to be true before a display's model is believed. Each check fails with a status.

#include "display/DisplayModel.h"
#include "display/DisplayReadings.h"

// How many readings of a run may be plainly wrong. With more, something else than chance was at work.
constexpr std::size_t mostMisread(std::size_t readings) {
    return 3 + readings / 40;
}

struct LightChange {
    Triple backlight{}; // of X, Y and Z, as shares of what they were
    double stray = 0;   // light from elsewhere, as a share of white
};

double median(std::vector<double> values);

// White, and enough points of each channel's tone curve.
void requireEnough(const DisplayReadings& readings);
// The light has stayed as it was during the run.
void requireSteady(const LightChange& change);
// The model tells what was read, but for a few readings, none of which it can't do without.
void requireAgreement(const DisplayModel& model, const DisplayReadings& readings);
// The model is that of a display: a red, a green and a blue light that grow with their drives.
void requireDisplay(const DisplayModel& model);
