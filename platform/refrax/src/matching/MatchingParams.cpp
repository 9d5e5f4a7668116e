/*
 * Holds the aims of a display matching behind C functions: primaries, white, tone curve, contrast,
 * table sizes and the bounds of the matrix. Setters go through change and getters through ask,
 * which check the handle and turn failures into a status. Primaries and white are either given or
 * native; giving them turns the native flag off, and while it is on, a build replaces them with
 * what was measured. Getters therefore may answer differently before and after a build.
 */
#include "matching/MatchingParams.h"

#include "core/Guard.h"
#include "params/ProfileParams.h"

namespace {

using Params = _YKDisplayMatchingParams;

constexpr Chromaticity d65{0.3127, 0.3290};

struct StandardSpace {
    std::array<Chromaticity, 3> primaries;
    Chromaticity white;
};

// By their codes. The monitor's own space, the last, passes for sRGB as long as nobody has measured it.
constexpr StandardSpace standardSpaces[] = {
    {srgbPrimaries, d65},
    {{{{0.64, 0.33}, {0.21, 0.71}, {0.15, 0.06}}}, d65},                  // Adobe RGB
    {srgbPrimaries, d65},                                                 // Rec. 709
    {{{{0.64, 0.33}, {0.29, 0.60}, {0.15, 0.06}}}, d65},                  // Rec. 601, 625 lines
    {{{{0.630, 0.340}, {0.310, 0.595}, {0.155, 0.070}}}, d65},            // SMPTE-C
    {{{{0.680, 0.320}, {0.265, 0.690}, {0.150, 0.060}}}, {0.314, 0.351}}, // DCI-P3
    {srgbPrimaries, d65},
};
// The index of the last row, here 6. Codes are plain indices, so a row added anywhere before it
// would change the code that callers pass for the native space.
constexpr int nativeSpace = std::size(standardSpaces) - 1;

constexpr Range tableSteps{2, 65536}, bounds{-1e3, 1e3};

// A change that fails halfway would keep what it had assigned by then, so the changes passed in
// check their input first and assign afterwards.
template<class Change>
void change(Params* params, RFStatus* status, Change change) {
    guarded(status, [&] {
        require(params);
        change(params->aims);
    });
}

// After a failure the answer is the empty value of its type: null for a colour, 0 for a number,
// false for a flag.
template<class Question>
auto ask(Params* params, RFStatus* status, Question question) {
    return guarded(status, decltype(question(params->aims))(), [&] {
        require(params);
        return question(params->aims);
    });
}

// Hands the number back so that the check can stand within an assignment, which then doesn't take
// place if the number is refused.
template<class Number>
Number within(const Range& range, Number number) {
    require(range.allows(number));
    return number;
}

// Giving one primary ends the native state of all three. The other two keep what the aims hold,
// which after a native build is what was measured.
void setPrimary(Params* params, int channel, const _YKColor* xy, RFStatus* status) {
    change(params, status, [&](MatchingAims& aims) {
        aims.primaries[channel] = chromaticityOf(xy);
        aims.nativePrimaries = false;
    });
}

_YKColor* primary(Params* params, int channel, RFStatus* status) {
    return ask(params, status,
               [&](const auto& aims) { return newColour(YK_CHROMATICITY_XY, aims.primaries[channel]); });
}

// Without an illuminant its code returns to 0, so that a white given by coordinates doesn't pass
// for the standard one set before.
void setWhite(MatchingAims& aims, const Chromaticity& white, int illuminant = 0) {
    aims.white = white;
    aims.whiteIlluminant = illuminant;
    aims.nativeWhite = false;
}

} // namespace

Chromaticity chromaticityOf(const _YKColor* xy) {
    constexpr double rounding = 1e-6; // reds lie on the line where x + y is 1
    require(xy && xy->space == YK_CHROMATICITY_XY);
    const double x = (*xy)[0], y = (*xy)[1];
    // Going on to XYZ divides by y, so y can't be 0. A red such as 0.7347, 0.2653 adds up to 1 and
    // may land a rounding error above it. NaN is refused, too, as its comparisons are false.
    require(x >= 0 && y > 0 && x + y <= 1 + rounding);
    return {x, y};
}

Params* YKDisplayMatchingParamsCreate(RFStatus* status) {
    return guarded<Params*>(status, nullptr, [] { return new Params; });
}

void YKDisplayMatchingParamsRelease(Params* params) {
    releaseHandle(params);
}

void YKDisplayMatchingParamsSetNumberOfPreLutSteps(Params* params, int steps, RFStatus* status) {
    change(params, status, [&](auto& aims) { aims.preSteps = within(tableSteps, steps); });
}

void YKDisplayMatchingParamsSetNumberOfPostLutSteps(Params* params, int steps, RFStatus* status) {
    change(params, status, [&](auto& aims) { aims.postSteps = within(tableSteps, steps); });
}

void YKDisplayMatchingParamsSetRGBColorSpace(Params* params, int space, RFStatus* status) {
    change(params, status, [&](auto& aims) {
        const StandardSpace& standard = standardSpaces[within({0, nativeSpace}, space)];
        aims.primaries = standard.primaries;
        setWhite(aims, standard.white);
        // Has to follow setWhite, which turns nativeWhite off. Code 6 sets both flags, a lower one
        // clears both.
        aims.nativePrimaries = aims.nativeWhite = space == nativeSpace;
    });
}

void YKDisplayMatchingParamsSetRedChromaticity(Params* params, _YKColor* xy, RFStatus* status) {
    setPrimary(params, 0, xy, status);
}

_YKColor* YKDisplayMatchingParamsGetRedChromaticity(Params* params, RFStatus* status) {
    return primary(params, 0, status);
}

void YKDisplayMatchingParamsSetGreenChromaticity(Params* params, _YKColor* xy, RFStatus* status) {
    setPrimary(params, 1, xy, status);
}

_YKColor* YKDisplayMatchingParamsGetGreenChromaticity(Params* params, RFStatus* status) {
    return primary(params, 1, status);
}

void YKDisplayMatchingParamsSetBlueChromaticity(Params* params, _YKColor* xy, RFStatus* status) {
    setPrimary(params, 2, xy, status);
}

_YKColor* YKDisplayMatchingParamsGetBlueChromaticity(Params* params, RFStatus* status) {
    return primary(params, 2, status);
}

void YKDisplayMatchingParamsSetWhiteChromaticity(Params* params, _YKColor* xy, RFStatus* status) {
    change(params, status, [&](auto& aims) { setWhite(aims, chromaticityOf(xy)); });
}

_YKColor* YKDisplayMatchingParamsGetWhiteChromaticity(Params* params, RFStatus* status) {
    return ask(params, status, [](const auto& aims) { return newColour(YK_CHROMATICITY_XY, aims.white); });
}

void YKDisplayMatchingParamsSetWhiteChromaticityToStandard(Params* params, int illuminant, RFStatus* status) {
    change(params, status, [&](auto& aims) {
        // The very white that a display profile of this illuminant aims at.
        DisplayParams profile;
        profile.whiteType = YK_WHITE_ILLUMINANT;
        // Codes start at 1 here, as 0 stands for no illuminant, but at 0 in the profile: 3 becomes
        // 2 there, while the aims keep the 3 for the getter.
        profile.whiteIlluminant = within({1, 4}, illuminant) - 1;
        setWhite(aims, *profile.whiteChromaticity(), illuminant);
    });
}

int YKDisplayMatchingParamsGetWhiteChromaticityIlluminantType(Params* params, RFStatus* status) {
    // A native white hides the stored code without erasing it.
    return ask(params, status, [](const auto& aims) { return aims.nativeWhite ? 0 : aims.whiteIlluminant; });
}

void YKDisplayMatchingParamsSetWhiteChromaticityToNative(Params* params, bool native, RFStatus* status) {
    // Only the flag changes. Once it is off, the white is whatever the aims hold, and after a
    // native build that is the measured one.
    change(params, status, [&](auto& aims) { aims.nativeWhite = native; });
}

bool YKDisplayMatchingParamsGetWhiteChromaticityToNative(Params* params, RFStatus* status) {
    return ask(params, status, [](const auto& aims) { return aims.nativeWhite; });
}

void YKDisplayMatchingParamsSetSRGBGamma(Params* params, RFStatus* status) {
    change(params, status, [](auto& aims) { aims.srgbCurve = true; });
}

void YKDisplayMatchingParamsSetGamma(Params* params, double gamma, RFStatus* status) {
    change(params, status, [&](auto& aims) {
        aims.gamma = within(displayGammas, gamma);
        // Reached only with a gamma in range; a refused one leaves the choice of curve as it was.
        aims.srgbCurve = false;
    });
}

void YKDisplayMatchingParamsSetContrastRatio(Params* params, double ratio, RFStatus* status) {
    // 0 is allowed because YKDisplayMatchingParamsSetBlackPointToMinimumNeutral passes it in place
    // of a ratio.
    change(params, status, [&](auto& aims) { aims.contrastRatio = within({0, 1e9}, ratio); });
}

void YKDisplayMatchingParamsSetBlackPointToMinimumNeutral(Params* params, RFStatus* status) {
    YKDisplayMatchingParamsSetContrastRatio(params, 0, status);
}

void YKDisplayMatchingParamsSetMinimumMatrixDiagonalValue(Params* params, double bound, RFStatus* status) {
    // Of a pair of bounds, first is the lower and last the upper; the numbers accepted for them go
    // from -1000 to 1000.
    change(params, status, [&](auto& aims) { aims.diagonal.first = within(bounds, bound); });
}

void YKDisplayMatchingParamsSetMaximumMatrixDiagonalValue(Params* params, double bound, RFStatus* status) {
    change(params, status, [&](auto& aims) { aims.diagonal.last = within(bounds, bound); });
}

void YKDisplayMatchingParamsSetMinimumMatrixNonDiagonalValue(Params* params, double bound, RFStatus* status) {
    change(params, status, [&](auto& aims) { aims.offDiagonal.first = within(bounds, bound); });
}

void YKDisplayMatchingParamsSetMaximumMatrixNonDiagonalValue(Params* params, double bound, RFStatus* status) {
    change(params, status, [&](auto& aims) { aims.offDiagonal.last = within(bounds, bound); });
}
