/*
 * Checks and stores what a display profile is asked for, and offers it through public functions.
 * Single values go straight through setField and parameter; values that belong together, such as a
 * white point and its type, go through change, which tries them on a copy first. The white point
 * can be given in several ways, and whiteType decides which of the stored values counts when
 * whiteChromaticity works out x and y. The map helpers setMap and sharedMap serve printer
 * parameters as well.
 */
#include "params/ProfileParams.h"

#include "core/Colour.h"
#include "science/Spectra.h"

#include <algorithm>
#include <cmath>

namespace {

// Picks the display half of the handle for setField and parameter.
constexpr auto display = &_YKProfileParams::display;

bool isChromaticity(double x, double y) {
    return x > 0 && y > 0 && x + y < 1;
}

// Changes several values at once, or none when they make no sense.
template<class Change>
void change(YKProfileParamsRef params, RFStatus* status, Change change) {
    guarded(status, [&] {
        require(params);
        // All work is done on this copy. If the callback refuses its input or the result makes no
        // sense, the stored parameters have not been touched, so a new type can't end up beside
        // old values.
        DisplayParams changed = params->display;
        change(changed);
        require(makesSense(changed));
        params->display = std::move(changed);
    });
}

// Takes the bare numbers out of a colour handle, in Yxy or spectral form only. How many there are
// is not looked at here; fitsTogether does that through isMeasured.
std::vector<double> measuredColour(const _YKColor* colour) {
    require(colour && (colour->space == YK_YXY || colour->space == YK_SPECTRAL));
    const auto coordinates = colour->coordinates();
    return {coordinates.begin(), coordinates.end()};
}

// The form is not stored, so it is told from the length: three numbers are Yxy, more or fewer a
// spectrum. No numbers mean no colour, which gives null instead of an error.
_YKColor* newMeasuredColour(const std::vector<double>& colour) {
    return colour.empty() ? nullptr : newColour(colour.size() == 3 ? YK_YXY : YK_SPECTRAL, colour);
}

// Three numbers are Yxy already. Otherwise the count decides the first wavelength and the
// interval, and the spectrum is summed up as that of a light source. Call it only with a colour
// that isMeasured accepts.
Triple measuredYxy(const std::vector<double>& colour) {
    if (colour.size() == 3)
        return {colour[0], colour[1], colour[2]};
    const SpectralSampling sampling = usualSampling(int(colour.size()));
    return xyzToYxy(emissiveXyz({colour, sampling.first, sampling.interval}));
}

// An interval of 0 from usualSampling marks a count that fits no usual spectrum. An empty colour
// is something else, and callers test for it first.
bool isMeasured(const std::vector<double>& colour) {
    return colour.size() == 3 || usualSampling(int(colour.size())).interval > 0;
}

} // namespace

// Tests rules that span several fields. A stored colour must be readable even when the present
// type does not use it, while an empty white colour is wrong only for YK_WHITE_FROM_FILE.
bool DisplayParams::fitsTogether() const {
    constexpr int unused = 2, fewestSteps = 5, fewestPoints = 3;
    const bool coloursFit = (luminanceColour.empty() || isMeasured(luminanceColour)) &&
                            (whiteColour.empty() ? whiteType != YK_WHITE_FROM_FILE : isMeasured(whiteColour));
    // This has to come before whiteChromaticity, which for YK_WHITE_FROM_FILE reads whiteColour
    // without testing it.
    if (!coloursFit || whiteType == unused)
        return false;
    const auto white = whiteChromaticity();
    // A native white has no chromaticity to test and passes. The two counts may be 0, or else at
    // least 5 steps and 3 grid points: 4 steps are refused, 0 and 5 are not.
    return (!white || isChromaticity((*white)[0], (*white)[1])) && std::isfinite(whiteYxy[0]) &&
           std::ranges::all_of(gamma, [](double number) { return std::isfinite(number); }) &&
           displayGammas.allows(gamma[0]) && gamma[1] > 0 && (initialSteps == 0 || initialSteps >= fewestSteps) &&
           (gridPoints == 0 || gridPoints >= fewestPoints);
}

// Gives x and y of the white asked for, or nothing when the display is to keep its own. Only the
// values that belong to whiteType are read; those left from an earlier choice stay stored but have
// no effect.
std::optional<std::array<double, 2>> DisplayParams::whiteChromaticity() const {
    switch (whiteType) {
    case YK_WHITE_ILLUMINANT:
        // whiteIlluminant counts from D50, so 0 stands for YK_ILLUMINANT_D50 itself.
        return xyzToChromaticity(standardWeights(YK_ILLUMINANT_D50 + whiteIlluminant).white);
    case YK_WHITE_DAYLIGHT:
        return daylightChromaticity(whiteTemperature);
    case YK_WHITE_FROM_FILE: {
        // Y comes first in the triple, so x and y are at 1 and 2.
        const Triple yxy = measuredYxy(whiteColour);
        return std::array{yxy[1], yxy[2]};
    }
    case YK_WHITE_NATIVE:
        return std::nullopt;
    default:
        // Whites set as Yxy or as u'v' both end up here, since the latter are turned into x and y
        // when they are set.
        return std::array{whiteYxy[1], whiteYxy[2]};
    }
}

void setMap(YKProfileParamsRef params, Ref<_YKNameValueMap> _YKProfileParams::* field, _YKNameValueMap* map,
            RFStatus* status) {
    guarded(status, [&] {
        // A null map is refused, so this replaces a map but can't remove one.
        require(params && map);
        params->*field = Ref<_YKNameValueMap>::share(map);
    });
}

_YKNameValueMap* sharedMap(YKProfileParamsRef params, Ref<_YKNameValueMap> _YKProfileParams::* field,
                           RFStatus* status) {
    return guarded<_YKNameValueMap*>(status, nullptr, [&] {
        require(params);
        // Only params is required, so asking before a map was set is not refused. The brackets
        // make ->* apply before the call to copy().
        return (params->*field).copy();
    });
}

// --- Life

YKProfileParamsRef YKProfileDisplayParamsCreate(RFStatus* status) {
    // The kind is fixed at creation; the printer functions create the same type with
    // ParamsKind::Printer.
    return guarded<YKProfileParamsRef>(status, nullptr, [] { return new _YKProfileParams(ParamsKind::Display); });
}

void YKProfileDisplayParamsRelease(YKProfileParamsRef params) {
    releaseHandle(params);
}

// --- Ambient light

void YKProfileDisplayParamsSetAmbient(YKProfileParamsRef params, double lux, RFStatus* status) {
    setField(params, display, &DisplayParams::ambientLux, lux, status);
}

double YKProfileDisplayParamsGetAmbient(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::ambientLux, status);
}

void YKProfileDisplayParamsSetUseCIECAM02(YKProfileParamsRef params, bool use, RFStatus* status) {
    setField(params, display, &DisplayParams::adaptToAmbient, use, status);
}

bool YKProfileDisplayParamsGetUseCIECAM02(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::adaptToAmbient, status);
}

// --- Luminance

void YKProfileDisplayParamsSetLuminanceType(YKProfileParamsRef params, int type, RFStatus* status) {
    setField(params, display, &DisplayParams::luminanceType, type, status);
}

int YKProfileDisplayParamsGetLuminanceType(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::luminanceType, status);
}

void YKProfileDisplayParamsSetTargetLuminosity(YKProfileParamsRef params, double luminance, RFStatus* status) {
    setField(params, display, &DisplayParams::luminance, luminance, status);
}

double YKProfileDisplayParamsGetTargetLuminosity(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::luminance, status);
}

void YKProfileDisplayParamsSetHitTargetLuminosity(YKProfileParamsRef params, bool hit, RFStatus* status) {
    setField(params, display, &DisplayParams::hitLuminance, hit, status);
}

void YKProfileDisplayParamsSetMeasuredLuminance(YKProfileParamsRef params, _YKUniString* file, _YKColor* color,
                                                double luminance, RFStatus* status) {
    // File, colour, luminance and type change together or not at all. A null file or a colour in
    // another space ends the callback early, and only the copy is lost.
    change(params, status, [&](DisplayParams& changed) {
        require(file);
        changed.luminanceColour = measuredColour(color);
        changed.luminanceFile = file->utf8;
        changed.luminance = luminance;
        // Makes the measured value the one in force; without it the type chosen before would
        // remain.
        changed.luminanceType = 3;
    });
}

void YKProfileDisplayParamsGetMeasuredLuminance(YKProfileParamsRef params, _YKUniString** file, _YKColor** color,
                                                double* luminance, RFStatus* status) {
    guarded(status, [&] {
        // All four pointers are tested before the first result is written. A luminance that was
        // never measured gives a null colour, not an error.
        require(params && file && color && luminance);
        *color = newMeasuredColour(params->display.luminanceColour);
        *file = newText(params->display.luminanceFile);
        *luminance = params->display.luminance;
    });
}

// --- Black

void YKProfileDisplayParamsSetContrastRatio(YKProfileParamsRef params, double ratio, RFStatus* status) {
    setField(params, display, &DisplayParams::contrastRatio, ratio, status);
}

double YKProfileDisplayParamsGetContrastRatio(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::contrastRatio, status);
}

void YKProfileDisplayParamsSetBlackLuminance(YKProfileParamsRef params, double luminance, RFStatus* status) {
    setField(params, display, &DisplayParams::blackLuminance, luminance, status);
}

double YKProfileDisplayParamsGetBlackLuminance(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::blackLuminance, status);
}

// --- White point

void YKProfileDisplayParamsSetWhitePointDaylightTemp(YKProfileParamsRef params, double kelvin, RFStatus* status) {
    // Sets the type along with the temperature, so the white counts at once. The chromaticity of
    // that temperature is what fitsTogether then tests.
    change(params, status, [&](DisplayParams& changed) {
        changed.whiteTemperature = kelvin;
        changed.whiteType = YK_WHITE_DAYLIGHT;
    });
}

// Gives the stored temperature even when another white type is in force; ask for the white point
// type to know whether it counts.
double YKProfileDisplayParamsGetWhitePointDaylightTemp(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::whiteTemperature, status);
}

void YKProfileDisplayParamsSetWhiteYxy(YKProfileParamsRef params, double Y, double x, double y, int type,
                                       RFStatus* status) {
    change(params, status, [&](DisplayParams& changed) {
        // Only these two types take their white straight from x and y. The others have setters of
        // their own that store what they need.
        require(type == YK_WHITE_XY || type == YK_WHITE_MEASURED);
        changed.whiteYxy = {Y, x, y};
        changed.whiteType = type;
    });
}

void YKProfileDisplayParamsGetWhiteYxy(YKProfileParamsRef params, double* Y, double* x, double* y, RFStatus* status) {
    guarded(status, [&] {
        require(params && Y && x && y);
        const DisplayParams& display = params->display;
        const auto chromaticity = display.whiteChromaticity();
        // A native white is unknown until the display is measured, so it is reported as
        // YK_WHITE_POINT_ERROR, apart from the error for bad arguments. For an illuminant or a
        // daylight, x and y are derived, but Y is the one stored in whiteYxy.
        require(chromaticity.has_value(), YK_WHITE_POINT_ERROR);
        *Y = display.whiteType == YK_WHITE_FROM_FILE ? measuredYxy(display.whiteColour)[0] : display.whiteYxy[0];
        *x = (*chromaticity)[0];
        *y = (*chromaticity)[1];
    });
}

void YKProfileDisplayParamsSetWhiteYupvp(YKProfileParamsRef params, double Y, double u, double v, RFStatus* status) {
    change(params, status, [&](DisplayParams& changed) {
        // Turns u'v' into xy: u = 0.2 and v = 0.47 give a sum of 1.2 - 7.52 + 12 = 5.68, hence x =
        // 1.8 / 5.68 = 0.317 and y = 1.88 / 5.68 = 0.331. Where the sum is zero or negative, the
        // results are no chromaticity that fitsTogether accepts.
        const double sum = 6 * u - 16 * v + 12;
        changed.whiteYxy = {Y, 9 * u / sum, 4 * v / sum};
        changed.whiteType = YK_WHITE_UV;
    });
}

void YKProfileDisplayParamsGetWhiteYupvp(YKProfileParamsRef params, double* Y, double* u, double* v, RFStatus* status) {
    guarded(status, [&] {
        // Only u and v are tested here; params and Y are left to the call below.
        require(u && v);
        double x = 0, y = 0;
        // A status of its own lets the inner failure be passed on unchanged by require, so a
        // native white gives YK_WHITE_POINT_ERROR here too. In that case u and v are not written.
        RFStatus read = YK_OK;
        YKProfileDisplayParamsGetWhiteYxy(params, Y, &x, &y, &read);
        require(read == YK_OK, read);
        const auto prime = xyzToUvPrime(xyzFromChromaticity(x, y));
        *u = prime[0];
        *v = prime[1];
    });
}

void YKProfileDisplayParamsSetWhitePointCIEIlluminant(YKProfileParamsRef params, int illuminant, RFStatus* status) {
    change(params, status, [&](DisplayParams& changed) {
        // An offset from D50, not one of the YK_ILLUMINANT codes; whiteChromaticity adds the base.
        changed.whiteIlluminant = illuminant;
        changed.whiteType = YK_WHITE_ILLUMINANT;
    });
}

int YKProfileDisplayParamsGetWhitePointCIEIlluminant(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::whiteIlluminant, status);
}

// Changes the type alone. Temperature, illuminant and Yxy keep their values, but from now on
// asking for the white as Yxy or u'v' fails.
void YKProfileDisplayParamsSetNativeWhitePoint(YKProfileParamsRef params, RFStatus* status) {
    setField(params, display, &DisplayParams::whiteType, YK_WHITE_NATIVE, status);
}

void YKProfileDisplayParamsSetMeasuredWhitePoint(YKProfileParamsRef params, _YKUniString* file, _YKColor* color,
                                                 RFStatus* status) {
    // The number of coordinates is judged only after the callback, when the changed copy is tested
    // as a whole. A spectrum of unusual length therefore leaves the old white in place.
    change(params, status, [&](DisplayParams& changed) {
        require(file);
        changed.whiteColour = measuredColour(color);
        changed.whiteFile = file->utf8;
        changed.whiteType = YK_WHITE_FROM_FILE;
    });
}

void YKProfileDisplayParamsGetMeasuredWhitePoint(YKProfileParamsRef params, _YKUniString** file, _YKColor** color,
                                                 RFStatus* status) {
    guarded(status, [&] {
        require(params && file && color);
        *color = newMeasuredColour(params->display.whiteColour);
        *file = newText(params->display.whiteFile);
    });
}

int YKProfileDisplayParamsGetWhitePointType(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::whiteType, status);
}

// --- Tone curve

namespace {

// Common way for the curves given by numbers. Type and all five numbers are replaced as a set, so
// nothing of an earlier curve remains.
void setGamma(YKProfileParamsRef params, int type, const std::array<double, 5>& gamma, RFStatus* status) {
    change(params, status, [&](DisplayParams& changed) {
        changed.gammaType = type;
        changed.gamma = gamma;
        // Has to be cleared, or a native curve chosen earlier would stay in force beside the new
        // numbers.
        changed.nativeGamma = false;
    });
}

} // namespace

void YKProfileDisplayParamsSetGamma(YKProfileParamsRef params, double gamma, RFStatus* status) {
    // The second number is 1, not 0, because fitsTogether wants it above zero. With the other
    // three at 0 it leaves a plain power: 2.2 is stored as 2.2, 1, 0, 0, 0.
    setGamma(params, 0, {gamma, 1, 0, 0, 0}, status);
}

// Gives the first of the five numbers whatever the curve type is, so after a custom gamma this is
// its g.
double YKProfileDisplayParamsGetGamma(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::gamma, status)[0];
}

void YKProfileDisplayParamsSetCustomGamma(YKProfileParamsRef params, double g, double a, double b, double c, double d,
                                          RFStatus* status) {
    setGamma(params, 1, {g, a, b, c, d}, status);
}

void YKProfileDisplayParamsGetCustomGamma(YKProfileParamsRef params, double* g, double* a, double* b, double* c,
                                          double* d, RFStatus* status) {
    guarded(status, [&] {
        require(params && g && a && b && c && d);
        // The pointers stand in the order in which setGamma stores the numbers. The type is not
        // looked at: after a plain gamma of 2.2 this gives 2.2, 1, 0, 0, 0.
        const std::array results{g, a, b, c, d};
        for (std::size_t i = 0; i < results.size(); ++i)
            *results[i] = params->display.gamma[i];
    });
}

void YKProfileDisplayParamsSetSRGBGamma(YKProfileParamsRef params, RFStatus* status) {
    // The numbers of a fresh DisplayParams are put back, so those of an earlier custom curve do
    // not linger behind the new type.
    setGamma(params, 2, DisplayParams().gamma, status);
}

void YKProfileDisplayParamsSetNativeGamma(YKProfileParamsRef params, RFStatus* status) {
    // The five numbers are kept as they were; nativeGamma is what marks them as not wanted.
    change(params, status, [](DisplayParams& changed) {
        changed.gammaType = YK_GAMMA_POWER;
        changed.nativeGamma = true;
    });
}

// A native curve reports YK_GAMMA_POWER, so the type alone does not show that the display's own
// curve was chosen.
int YKProfileDisplayParamsGetGammaType(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::gammaType, status);
}

// --- Patches

void YKProfileDisplayParamsSetNumInitialPatchSet(YKProfileParamsRef params, int steps, RFStatus* status) {
    // By the rule in fitsTogether this is 0 or at least 5.
    setField(params, display, &DisplayParams::initialSteps, steps, status);
}

void YKProfileDisplayParamsSetNumIterativeGridPoints(YKProfileParamsRef params, int points, RFStatus* status) {
    // By the rule in fitsTogether this is 0 or at least 3.
    setField(params, display, &DisplayParams::gridPoints, points, status);
}

// --- The profile

void YKProfileDisplayParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status) {
    // 0 is what pages send for a choice that was never made.
    setField(params, display, &DisplayParams::profileVersion, version == 0 ? 2 : version, status);
}

// After a 0 was passed to the setter this gives 2, not 0.
int YKProfileDisplayParamsGetProfileVersion(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::profileVersion, status);
}

void YKProfileDisplayParamsSetChromaticAdaptation(YKProfileParamsRef params, int adaptation, RFStatus* status) {
    setField(params, display, &DisplayParams::adaptation, adaptation, status);
}

int YKProfileDisplayParamsGetChromaticAdaptation(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::adaptation, status);
}

void YKProfileDisplayParamsSetProfileType(YKProfileParamsRef params, int type, RFStatus* status) {
    setField(params, display, &DisplayParams::profileType, type, status);
}

int YKProfileDisplayParamsGetProfileType(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::profileType, status);
}

void YKProfileDisplayParamsSetDisplayType(YKProfileParamsRef params, int type, RFStatus* status) {
    setField(params, display, &DisplayParams::displayType, type, status);
}

void YKProfileDisplayParamsSetHasInternalLUTs(YKProfileParamsRef params, bool has, RFStatus* status) {
    setField(params, display, &DisplayParams::internalTables, has, status);
}

void YKProfileDisplayParamsSetApplyLinearVideoLuts(YKProfileParamsRef params, bool linear, RFStatus* status) {
    setField(params, display, &DisplayParams::linearVideoTables, linear, status);
}

bool YKProfileDisplayParamsGetApplyLinearVideoLuts(YKProfileParamsRef params, RFStatus* status) {
    return parameter(params, display, &DisplayParams::linearVideoTables, status);
}

void YKProfileDisplayParamsSetCustomAttributes(YKProfileParamsRef params, _YKNameValueMap* map, RFStatus* status) {
    // The same field that the printer functions use for their attributes.
    setMap(params, &_YKProfileParams::attributes, map, status);
}

_YKNameValueMap* YKProfileDisplayParamsGetCustomAttributes(YKProfileParamsRef params, RFStatus* status) {
    return sharedMap(params, &_YKProfileParams::attributes, status);
}

// Kept in dictionary, apart from the custom attributes, so setting one map leaves the other alone.
void YKProfileDisplayParamsSetDictTagMap(YKProfileParamsRef params, _YKNameValueMap* map, RFStatus* status) {
    setMap(params, &_YKProfileParams::dictionary, map, status);
}

void YKProfileDisplayParamsSetWrite_mmod_Tag(YKProfileParamsRef params, bool write, RFStatus* status) {
    setField(params, display, &DisplayParams::writesMonitor, write, status);
}

void YKProfileDisplayParamsSet_mmod_TagInfo(YKProfileParamsRef params, int manufacturer, int model, int serial,
                                            int date, RFStatus* status) {
    // The four numbers are stored as one field and in this order, so they are replaced together.
    // Whether they are written at all is a separate flag, writesMonitor.
    setField(params, display, &DisplayParams::monitor, {manufacturer, model, serial, date}, status);
}
