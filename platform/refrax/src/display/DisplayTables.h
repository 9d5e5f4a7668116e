#pragma once

#include "profile/ProfileWriter.h"

#include <functional>

// What a display profile says about colours: where RGB (0 to 1) leads to in XYZ against D50, white to the D50 white.
using ColourView = std::function<Triple(const Triple& rgb)>;

// The way along the channels, which is the whole way on a display whose light simply adds up: a curve for each channel,
// then a matrix. Greys come out exactly on every display.
struct ChannelPath {
    explicit ChannelPath(const ColourView& view);

    Matrix3 primaries;
    std::array<ToneCurve, 3> curves;
};

// Tables for the whole way, with all that the channels do to each other.
ProfileTable tableToColour(const ColourView& view, const ChannelPath& path);
// From the light of the channels, as the inverse matrix of the path gives it.
ProfileTable tableToDevice(const ColourView& view, const ChannelPath& path);
