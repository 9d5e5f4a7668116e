/*
 * Colour arithmetic that the profile code can share: chromatic adaptation between two whites by
 * way of cone responses, the sRGB curve in both directions, and XYZ to sRGB on a scale of 255.
 */
#include "science/ColourMath.h"

#include "core/Guard.h"
#include "science/Tables.h"

#include <algorithm>

const Matrix3& coneMatrix(YKChromaticAdaptation transform) {
    // An unknown transform fails here. The reference returned points into the table.
    const auto cones = std::ranges::find(tables::cones, transform, &tables::ConeMatrix::transform);
    require(cones != tables::cones.end());
    return cones->matrix;
}

Matrix3 adaptation(const Triple& fromWhite, const Triple& toWhite, YKChromaticAdaptation transform) {
    const Matrix3& cones = coneMatrix(transform);
    // Scaling both whites to Y = 1 makes their brightness drop out: a white given with Y 100
    // yields the same matrix as with Y 1.
    const Triple from = cones * (1 / fromWhite[1] * fromWhite), to = cones * (1 / toWhite[1] * toWhite);
    return cones.inverse() * Matrix3::diagonal({to[0] / from[0], to[1] / from[1], to[2] / from[2]}) * cones;
}

double srgbEncoded(double linear) {
    return linear <= 0.0031308 ? 12.92 * linear : 1.055 * std::pow(linear, 1 / 2.4) - 0.055;
}

double srgbDecoded(double encoded) {
    return encoded <= 0.04045 ? encoded / 12.92 : std::pow((encoded + 0.055) / 1.055, 2.4);
}

Triple xyzToSrgb(const Triple& xyzD65) {
    constexpr Matrix3 xyzToLinear = srgbToXyz.inverse();
    Triple rgb = xyzToLinear * xyzD65;
    for (double& channel : rgb) {
        // Callers cut the decimals off: without this, rounding noise would turn white into 254.
        constexpr double noise = 1e-6;
        // Channels outside the gamut are cut to 0 or 1 before encoding.
        channel = std::round(255 * srgbEncoded(std::clamp(channel, 0.0, 1.0)) / noise) * noise;
    }
    return rgb;
}
