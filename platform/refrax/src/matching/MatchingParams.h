#pragma once

#include "core/Handle.h"
#include "params/Fields.h"
#include "science/ColourMath.h"

#include <refrax/matching.h>

using Chromaticity = std::array<double, 2>;

Chromaticity chromaticityOf(const _YKColor* xy); // status 27 for anything else

// What a monitor with tables and a matrix of its own is to become.
struct MatchingAims {
    std::array<Chromaticity, 3> primaries = srgbPrimaries;
    bool nativePrimaries = false;

    Chromaticity white = xyzToChromaticity(whiteD65);
    bool nativeWhite = false;
    int whiteIlluminant = 0; // 1 to 4: D50, D55, D65, D75

    bool srgbCurve = false;
    double gamma = 2.2;
    double contrastRatio = 0; // 0: the darkest neutral that the monitor shows

    // --- Its hardware. A matrix holds no magnitude of 4.
    int preSteps = 256, postSteps = 1024;
    Range diagonal{-3.99, 3.99}, offDiagonal{-3.99, 3.99};
};

struct _YKDisplayMatchingParams : Handle<_YKDisplayMatchingParams> {
    MatchingAims aims;
};
