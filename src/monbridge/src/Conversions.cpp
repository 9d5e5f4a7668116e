/*
 * Converts colours between spectra, XYZ, Yxy, Lab, LHC and RGB, with XYZ as the hub: Yxy reaches
 * Lab through it, and Lab or LHC reach RGB through it. The colour differences take both colours to
 * Lab against the same white first. Results go into arrays that the caller provides, and several
 * functions also return that array so that calls can be nested.
 */
#include <monbridge/colourmaths.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <numeric>

namespace {

constexpr double labKnee = 0.008856, labSlope = 903.3; // below the knee, lightness is linear

double cube(double value) {
    return value * value * value;
}

double compressed(double ratio) {
    // Both branches meet at the knee: at 0.008856 either gives about 0.2069.
    return ratio > labKnee ? std::cbrt(ratio) : 7.787 * ratio + 16.0 / 116;
}

int integrate(const double* spectrum, const std::array<const double*, 3>& weights, double* sums) {
    for (int i = 0; i < 3; ++i)
        sums[i] = std::inner_product(spectrum, spectrum + spectrum5Samples, weights[i], 0.0);
    return 0;
}

std::array<double, 3> labDifference(const dYxy* first, const dYxy* second, const dYxy* white) {
    double a[3], b[3];
    Yxy2LAB(first, white, a);
    Yxy2LAB(second, white, b);
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}

} // namespace

int Spec5_2XYZ(const double* spectrum, double* XYZ) {
    return integrate(spectrum, {x_cmf5, y_cmf5, z_cmf5}, XYZ);
}

int Spec5_2ChromaRGB(const double* spectrum, double* RGB) {
    return integrate(spectrum, {r_sens, g_sens, b_sens}, RGB);
}

void Yxy2XYZ(const dYxy* colour, double* XYZ) {
    // Needs a y other than 0, as X and Z are divided by it.
    XYZ[0] = colour->x * colour->Y / colour->y;
    XYZ[1] = colour->Y;
    XYZ[2] = (1 - colour->x - colour->y) * colour->Y / colour->y;
}

dYxy* XYZ2Yxy(const double* XYZ, dYxy* colour) {
    const double sum = XYZ[0] + XYZ[1] + XYZ[2];
    *colour = {XYZ[1], XYZ[0] / sum, XYZ[1] / sum, XYZ[2] / sum};
    return colour;
}

double* XYZ2RGBNoScale(const double* XYZ, double* RGB) {
    double linear[3];
    MatMult(dXYZ2sRGBMatrix, 3, 3, XYZ, 3, 1, linear);
    // Negative values become 0 before the power, which would give NaN for them. Values above 1
    // stay; XYZ2RGB cuts those.
    for (int i = 0; i < 3; ++i)
        RGB[i] = linear[i] > 0 ? std::pow(linear[i], 0.45) : 0;
    return RGB;
}

void XYZ2RGB(const double* XYZ, double* RGB) {
    XYZ2RGBNoScale(XYZ, RGB);
    for (int i = 0; i < 3; ++i)
        RGB[i] = std::min(RGB[i], 1.0);
}

double* LAB2XYZ(const double* Lab, double* XYZ, const double* white) {
    // A lightness of 50 is above the knee, as 50 / 903.3 is 0.055, so the ratio is (66 / 116)
    // cubed, about 0.184.
    const double ratio = Lab[0] / labSlope > labKnee ? cube((Lab[0] + 16) / 116) : Lab[0] / labSlope;
    XYZ[0] = white[0] * cube(std::cbrt(ratio) + Lab[1] / 500);
    XYZ[1] = white[1] * ratio;
    XYZ[2] = white[2] * cube(std::cbrt(ratio) - Lab[2] / 200);
    return XYZ;
}

double* Yxy2LAB(const dYxy* sample, const dYxy* white, double* Lab) {
    // Without a white there is nothing to relate to: all three values become -1 instead of a
    // division by zero.
    if (white->Y == 0) {
        std::fill_n(Lab, 3, -1);
        return Lab;
    }
    double XYZ[3], whiteXYZ[3];
    Yxy2XYZ(sample, XYZ);
    Yxy2XYZ(white, whiteXYZ);
    const double ratio = XYZ[1] / whiteXYZ[1];
    Lab[0] = ratio > labKnee ? 116 * std::cbrt(ratio) - 16 : labSlope * ratio;
    Lab[1] = 500 * (compressed(XYZ[0] / whiteXYZ[0]) - compressed(ratio));
    Lab[2] = 200 * (compressed(ratio) - compressed(XYZ[2] / whiteXYZ[2]));
    return Lab;
}

void Lab2sRGB(const double* Lab, double* RGB) {
    double XYZ[3];
    XYZ2RGB(LAB2XYZ(Lab, XYZ, d65XYZ), RGB);
}

double* CalcLHC(const double* Lab, double* LHC) {
    const double a = Lab[1], b = Lab[2];
    LHC[0] = Lab[0];
    // The hue is in radians from -pi to pi and stands before the chroma; LHC2XYZ relies on both.
    LHC[1] = std::atan2(b, a);
    LHC[2] = std::hypot(a, b);
    return LHC;
}

double* LHC2XYZ(const double* LHC, double* XYZ, const double* white) {
    const double Lab[] = {LHC[0], LHC[2] * std::cos(LHC[1]), LHC[2] * std::sin(LHC[1])};
    return LAB2XYZ(Lab, XYZ, white);
}

double CalcDeltaE(const dYxy* first, const dYxy* second, const dYxy* white) {
    const auto [L, a, b] = labDifference(first, second, white);
    return std::hypot(L, a, b);
}

double CalcDeltaC(const dYxy* first, const dYxy* second, const dYxy* white) {
    const auto difference = labDifference(first, second, white);
    // The distance in the a-b plane, so two colours of equal chroma but different hue differ here,
    // too.
    return std::hypot(difference[1], difference[2]);
}
