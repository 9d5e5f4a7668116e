#pragma once

// Colour arithmetic on plain numbers: no handles, no memory, no locks. XYZ of surfaces are fractions (white Y = 1).

#include <refrax/science.h>

#include <array>
#include <cmath>
#include <numbers>

using Triple = std::array<double, 3>;

struct Matrix3 {
    std::array<double, 9> m{1, 0, 0, 0, 1, 0, 0, 0, 1}; // row after row

    static constexpr Matrix3 diagonal(const Triple& d) { return {{d[0], 0, 0, 0, d[1], 0, 0, 0, d[2]}}; }

    constexpr Triple operator*(const Triple& v) const {
        return {m[0] * v[0] + m[1] * v[1] + m[2] * v[2], m[3] * v[0] + m[4] * v[1] + m[5] * v[2],
                m[6] * v[0] + m[7] * v[1] + m[8] * v[2]};
    }

    constexpr Matrix3 operator*(const Matrix3& other) const {
        Matrix3 product;
        for (int row = 0; row < 3; ++row)
            for (int column = 0; column < 3; ++column)
                product.m[3 * row + column] = m[3 * row] * other.m[column] + m[3 * row + 1] * other.m[3 + column] +
                                              m[3 * row + 2] * other.m[6 + column];
        return product;
    }

    constexpr double determinant() const {
        return m[0] * (m[4] * m[8] - m[5] * m[7]) - m[1] * (m[3] * m[8] - m[5] * m[6]) +
               m[2] * (m[3] * m[7] - m[4] * m[6]);
    }

    // Of a matrix whose determinant isn't 0.
    constexpr Matrix3 inverse() const {
        const double d = determinant();
        return {{(m[4] * m[8] - m[5] * m[7]) / d, (m[2] * m[7] - m[1] * m[8]) / d, (m[1] * m[5] - m[2] * m[4]) / d,
                 (m[5] * m[6] - m[3] * m[8]) / d, (m[0] * m[8] - m[2] * m[6]) / d, (m[2] * m[3] - m[0] * m[5]) / d,
                 (m[3] * m[7] - m[4] * m[6]) / d, (m[1] * m[6] - m[0] * m[7]) / d, (m[0] * m[4] - m[1] * m[3]) / d}};
    }
};

constexpr Triple operator*(double factor, const Triple& v) {
    return {factor * v[0], factor * v[1], factor * v[2]};
}

// --- Lab, LCh, Luv and chromaticities

// The white of ICC profiles: whatever is called "D50 Lab" stands against it.
inline constexpr Triple whiteD50{0.9642, 1, 0.8249};

constexpr Triple xyzFromChromaticity(double x, double y, double Y = 1) {
    return y != 0 ? Triple{x / y * Y, Y, (1 - x - y) / y * Y} : Triple{};
}

inline constexpr Triple whiteD65 = xyzFromChromaticity(0.3127, 0.3290);

namespace cie {
inline constexpr double epsilon = 216.0 / 24389; // where the cube root ends and the line begins
inline constexpr double kappa = 24389.0 / 27;

inline double root(double ratio) {
    return ratio > epsilon ? std::cbrt(ratio) : (kappa * ratio + 16) / 116;
}

constexpr double cube(double root) {
    const double ratio = root * root * root;
    return ratio > epsilon ? ratio : (116 * root - 16) / kappa;
}
} // namespace cie

inline Triple xyzToLab(const Triple& xyz, const Triple& white = whiteD50) {
    const double x = cie::root(xyz[0] / white[0]), y = cie::root(xyz[1] / white[1]), z = cie::root(xyz[2] / white[2]);
    return {116 * y - 16, 500 * (x - y), 200 * (y - z)};
}

constexpr Triple labToXyz(const Triple& lab, const Triple& white = whiteD50) {
    const double y = (lab[0] + 16) / 116;
    return {cie::cube(y + lab[1] / 500) * white[0], cie::cube(y) * white[1], cie::cube(y - lab[2] / 200) * white[2]};
}

inline double degrees(double radians) {
    return radians * 180 / std::numbers::pi;
}

inline double radians(double degrees) {
    return degrees * std::numbers::pi / 180;
}

// Hue angle of a and b, 0 to 360 degrees; 0 for grey.
inline double hueAngle(double a, double b) {
    const double angle = degrees(std::atan2(b, a));
    return angle < 0 ? angle + 360 : angle;
}

inline Triple labToLch(const Triple& lab) {
    return {lab[0], std::hypot(lab[1], lab[2]), hueAngle(lab[1], lab[2])};
}

inline Triple lchToLab(const Triple& lch) {
    return {lch[0], lch[1] * std::cos(radians(lch[2])), lch[1] * std::sin(radians(lch[2]))};
}

// Black has no chromaticity: it takes that of the D50 white.
constexpr std::array<double, 2> xyzToChromaticity(const Triple& xyz) {
    const double sum = xyz[0] + xyz[1] + xyz[2];
    return sum != 0 ? std::array{xyz[0] / sum, xyz[1] / sum} : xyzToChromaticity(whiteD50);
}

constexpr Triple xyzToYxy(const Triple& xyz) {
    const auto [x, y] = xyzToChromaticity(xyz);
    return {xyz[1], x, y};
}

constexpr Triple yxyToXyz(const Triple& yxy) {
    return xyzFromChromaticity(yxy[1], yxy[2], yxy[0]);
}

// u' and v' (CIE 1976). The older uv diagram of colour temperatures has v = 2/3 v'.
constexpr std::array<double, 2> xyzToUvPrime(const Triple& xyz) {
    const double sum = xyz[0] + 15 * xyz[1] + 3 * xyz[2];
    return sum != 0 ? std::array{4 * xyz[0] / sum, 9 * xyz[1] / sum} : xyzToUvPrime(whiteD50);
}

inline Triple xyzToLuv(const Triple& xyz, const Triple& white = whiteD50) {
    const double lightness = 116 * cie::root(xyz[1] / white[1]) - 16;
    const auto [u, v] = xyzToUvPrime(xyz);
    const auto [whiteU, whiteV] = xyzToUvPrime(white);
    return {lightness, 13 * lightness * (u - whiteU), 13 * lightness * (v - whiteV)};
}

// --- Adaptation to another white

// The matrix from XYZ to cone responses of a named transform; status 27 for an unknown one.
const Matrix3& coneMatrix(YKChromaticAdaptation transform);
// Takes colours seen under one white to the same appearance under another. Only the whites' chromaticity counts.
Matrix3 adaptation(const Triple& fromWhite, const Triple& toWhite, YKChromaticAdaptation transform = YK_ADAPT_BRADFORD);

// --- RGB

// From linear RGB (0 to 1) to XYZ, for primaries and white given as x, y.
constexpr Matrix3 rgbToXyzMatrix(const std::array<std::array<double, 2>, 3>& primaries,
                                 const std::array<double, 2>& white) {
    Matrix3 columns;
    for (int i = 0; i < 3; ++i) {
        const Triple xyz = xyzFromChromaticity(primaries[i][0], primaries[i][1]);
        for (int axis = 0; axis < 3; ++axis)
            columns.m[3 * axis + i] = xyz[axis];
    }
    return columns * Matrix3::diagonal(columns.inverse() * xyzFromChromaticity(white[0], white[1]));
}

inline constexpr std::array<std::array<double, 2>, 3> srgbPrimaries{{{0.64, 0.33}, {0.30, 0.60}, {0.15, 0.06}}};
inline constexpr Matrix3 srgbToXyz = rgbToXyzMatrix(srgbPrimaries, {0.3127, 0.3290}); // against D65

// The tone curve of sRGB, both ways, 0 to 1.
double srgbEncoded(double linear);
double srgbDecoded(double encoded);
// XYZ against D65 to sRGB, 0 to 255, clipped and not rounded.
Triple xyzToSrgb(const Triple& xyzD65);

// --- Colour differences; the first colour is the reference

inline double deltaE76(const Triple& reference, const Triple& sample) {
    return std::hypot(sample[0] - reference[0], sample[1] - reference[1], sample[2] - reference[2]);
}
double deltaE94(const Triple& reference, const Triple& sample, double kL = 1, double kC = 1, double kH = 1);
double deltaECmc(const Triple& reference, const Triple& sample, double l = 2, double c = 1);
double deltaE2000(const Triple& reference, const Triple& sample, double kL = 1, double kC = 1, double kH = 1);

// --- Colour temperature

// Kelvin of the nearest point of the Planckian locus (CIE 1960 diagram), 1000 to 25000.
double colourTemperature(const Triple& xyz);
// x, y of CIE daylight, 4000 to 25000 K.
std::array<double, 2> daylightChromaticity(double kelvin);
