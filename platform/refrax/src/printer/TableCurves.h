#pragma once

// What the curves before and behind the grids of printers' tables are made with.

#include "profile/ProfileWriter.h"

#include <algorithm>

constexpr int curveSamples = 1024; // as many as the writer wants

template<class Curve>
ToneCurve sampledCurve(const Curve& curve) {
    std::vector<double> samples(curveSamples);
    for (int i = 0; i < curveSamples; ++i)
        samples[i] = std::clamp<double>(curve(double(i) / (curveSamples - 1)), 0, 1);
    return ToneCurve::sampled(std::move(samples));
}

// RGB is the light that an ink leaves.
inline double inkShare(int deviceSpace, double deviceShare) {
    return deviceSpace == YK_RGB ? 1 - deviceShare : deviceShare;
}
