/*
 * Declares the calls that turn spectra and colours into other colour spaces, compare them, and
 * reduce them to single figures such as a colour temperature. A colour-space definition joins a
 * target space with a light and an observer: it is created, adjusted with its two setters and then
 * handed to a conversion. An illuminant can be the light of such a definition, the source of a
 * chromatic adaptation or the content of a viewing environment. Definitions, illuminants and
 * environments each have a release call of their own.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Colour-space definitions: a target space with its light and observer (0: 2 degrees, 1: 10 degrees)
_YKColorSpaceDefinition* YKCreateD502degLabColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_sRGB_ColorSpaceDefinition();
// The eight density definitions correspond to the colour-space codes 21 to 28, from
// YK_DENSITY_VISUAL to YK_DENSITY_I.
_YKColorSpaceDefinition* YKCreate_ISO_Density_Visual_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Type1_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Type2_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_A_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_M_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_T_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_E_ColorSpaceDefinition();
_YKColorSpaceDefinition* YKCreate_ISO_Density_Status_I_ColorSpaceDefinition();
// Takes an illuminant handle, not a type code, so a custom light can be set as well as a standard
// one.
void YKSetColorSpaceDefinitionIlluminant(_YKColorSpaceDefinition* definition, _YKIlluminant* illuminant,
                                         RFStatus* status = nullptr);
// Expects the code 0 or 1, not degrees, while the spectral conversions further down take 2 or 10.
void YKSetColorSpaceDefinitionObserverCurve(_YKColorSpaceDefinition* definition, int observer,
                                            RFStatus* status = nullptr);
void YKColorSpaceDefinitionRelease(_YKColorSpaceDefinition* definition);

// --- Illuminants
using YKIlluminantType = int;
// These codes cannot be exchanged with YKWhitePointCIEIlluminant, where D50 is 0 and not 1. Nor
// can a code be worked out from the number of a fluorescent light, since the series has gaps: F3
// is 12, but F7 is 13.
enum : YKIlluminantType {
    YK_ILLUMINANT_CUSTOM = 0,
    YK_ILLUMINANT_D50 = 1,
    YK_ILLUMINANT_D55 = 2,
    YK_ILLUMINANT_D65 = 3,
    YK_ILLUMINANT_D75 = 4,
    YK_ILLUMINANT_DAYLIGHT = 5,
    YK_ILLUMINANT_TUNGSTEN = 6,
    YK_ILLUMINANT_A = 7,
    YK_ILLUMINANT_STUDIO_TUNGSTEN = 8,
    YK_ILLUMINANT_E = 9,
    YK_ILLUMINANT_F1 = 10,
    YK_ILLUMINANT_F2 = 11,
    YK_ILLUMINANT_F3 = 12,
    YK_ILLUMINANT_F7 = 13,
    YK_ILLUMINANT_F8 = 14,
    YK_ILLUMINANT_F9 = 15,
    YK_ILLUMINANT_F10 = 16,
    YK_ILLUMINANT_F11 = 17,
    YK_ILLUMINANT_F12 = 18,
};
// Takes a code from the enum above. A daylight or tungsten light of a chosen temperature needs
// kelvins, and a custom one its spectrum, hence the three separate calls.
_YKIlluminant* YKIlluminantCreateForStandard(int type, RFStatus* status = nullptr);
_YKIlluminant* YKIlluminantCreateForDaylight(double kelvin, RFStatus* status = nullptr);
_YKIlluminant* YKIlluminantCreateForTungsten(double kelvin, RFStatus* status = nullptr);
_YKIlluminant* YKIlluminantCreateForCustom(_YKColor* spectrum, RFStatus* status = nullptr);
void YKIlluminantSetName(_YKIlluminant* illuminant, _YKUniString* name, RFStatus* status = nullptr);
_YKUniString* YKIlluminantGetName(_YKIlluminant* illuminant, RFStatus* status = nullptr);
// A temperature alone does not identify a light: daylight and tungsten light of equal temperature
// have different spectra, so a comparison needs the type too.
int YKIlluminantGetType(_YKIlluminant* illuminant, RFStatus* status = nullptr);
double YKIlluminantGetCCT(_YKIlluminant* illuminant, RFStatus* status = nullptr);
_YKColor* YKIlluminantGetIlluminantCurve(_YKIlluminant* illuminant, RFStatus* status = nullptr);
void YKIlluminantRelease(_YKIlluminant* illuminant);
// The range and the step set the number of samples: with both ends counted, 380 to 730 in steps of
// 10 makes 36.
_YKColor* YKComputeIlluminantCurve(_YKIlluminant* illuminant, double first, double last, double interval,
                                   RFStatus* status = nullptr);
_YKColor* YKComputeIlluminantXYZ(_YKIlluminant* illuminant, RFStatus* status = nullptr);
// Chromaticity is x = X / (X + Y + Z), and likewise y, so a light with X = Y = Z has x = y = 1/3.
_YKColor* YKComputeIlluminantYxy(_YKIlluminant* illuminant, RFStatus* status = nullptr);
_YKViewingEnvironment* YKViewingEnvironmentCreateWithIlluminant(_YKIlluminant* illuminant, RFStatus* status = nullptr);
// Being a copy, the illuminant is released separately from the environment.
_YKIlluminant* YKViewingEnvironmentCreateIlluminantCopy(_YKViewingEnvironment* environment, RFStatus* status = nullptr);
void YKViewingEnvironmentRelease(_YKViewingEnvironment* environment);

// --- Conversions
using YKChromaticAdaptation = int;
// Values for the adaptation parameter below; the named codes start at 2.
enum : YKChromaticAdaptation {
    YK_ADAPT_BRADFORD = 2,
    YK_ADAPT_SHARP = 3,
    YK_ADAPT_CMCCAT2000 = 4,
    YK_ADAPT_CIECAT02 = 5,
};
// Takes a bare colour-space code such as YK_LAB. Where light and observer matter, the calls with a
// definition can state them.
_YKColor* YKConvertColor(_YKColor* color, int colorSpace, RFStatus* status = nullptr);
// Chroma is the length of (a, b), so a = 3 and b = 4 give 5; for a neutral colour the hue angle
// has no meaning.
_YKColor* YKConvertLabToLch(_YKColor* lab, RFStatus* status = nullptr);
_YKColor* YKConvertColorWithColorSpaceDefinition(_YKColor* color, _YKColorSpaceDefinition* definition,
                                                 RFStatus* status = nullptr);
// The result is an array of handles, so the caller owns the colours as well as the array.
_YKColor** YKConvertColorsWithColorSpaceDefinition(_YKColor* const* colors, int count,
                                                   _YKColorSpaceDefinition* definition, RFStatus* status = nullptr);
_YKColor** YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(_YKColor* const* colors, int count,
                                                                         _YKIlluminant* source,
                                                                         _YKColorSpaceDefinition* definition,
                                                                         int adaptation, RFStatus* status = nullptr);
// measurementType: 0 emissive or ambient (absolute, cd/m2), 1 reflective (D50, 2 degrees, fractions)
_YKColor* YKConvertSpectralToXyz(const double* samples, int reserved, int measurementType, int count,
                                 RFStatus* status = nullptr);
// observer: 2 or 10 degrees
_YKColor* YKConvertSpectralToLabWithIlluminant(const double* samples, const char* illuminant, int observer, int first,
                                               int last, int interval, RFStatus* status = nullptr);
// The illuminant is a C string here, not a handle. The samples carry no count of their own: 400 to
// 700 in steps of 10 calls for 31 values.
_YKColor* YKConvertSpectralToSrgb(const double* samples, const char* illuminant, int observer, int first, int last,
                                  int interval, RFStatus* status = nullptr);
// The 9 in the parameter is not enforced by the language, which passes a plain pointer; the caller
// has to supply nine doubles.
_YKColor** YKConvertSpectralToLabWithChromaticAdaption(_YKColor* const* spectra, int count, _YKIlluminant* illuminant,
                                                       const double matrix[9], RFStatus* status = nullptr);
_YKColor** YKConvertDisplayMeasurmentsToD50Lab(_YKColor* const* colors, int count, _YKColor* white,
                                               const double matrix[9], RFStatus* status = nullptr);

// --- Colour differences; the first colour is the reference
double YKCalculateDeltaE(_YKColor* lab1, _YKColor* lab2, RFStatus* status = nullptr);
// CMC takes its tolerances from the reference, so swapping the two colours can change the result.
// The factors l and c divide the lightness and chroma terms: l = 2 halves the weight of a
// lightness difference.
double YKCalculateDeltaECMC(_YKColor* lab1, _YKColor* lab2, double l, double c, RFStatus* status = nullptr);
// Both colours are passed as Lab, whatever the name suggests. The weights depend on the reference
// here too.
double YKCalculateDeltaE94WithLch(_YKColor* lab1, _YKColor* lab2, double kL, double kC, double kH,
                                  RFStatus* status = nullptr);
double YKCalculateDeltaE2000(_YKColor* lab1, _YKColor* lab2, double kL, double kC, double kH,
                             RFStatus* status = nullptr);

// --- Colour temperature, illuminance, colour rendering
double YKGetColorTempFromXYZ(const double xyz[3], RFStatus* status = nullptr);
// Takes a colour handle, while the next two calls take bare samples without a count, whose length
// the caller has to get right.
double YKGetColorTempFromSpectralEmissive(_YKColor* spectrum, RFStatus* status = nullptr);
double YKGetColorTempFromSpectralReflectance(const double* samples, RFStatus* status = nullptr);
double YKGetLUXFromSpectral(const double* samples, RFStatus* status = nullptr);
double YKGetLUXFromEmissiveSpectral31Or36(const double* samples, int reserved, int count, RFStatus* status = nullptr);
// The result also goes out through rounded and text. No size is passed for text, so the caller has
// to provide enough room.
double YKGetCRIFromSpectral(const double* samples, int* rounded, char* text, RFStatus* status = nullptr);
}

#pragma GCC visibility pop
