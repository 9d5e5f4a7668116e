/*
 * Gathers what a monitor should be matched to, turns readings of it into two sets of tables and a
 * matrix, and separately evens out the light over a screen. The parameters are filled first and
 * handed to the matching object, which names targets, takes their readings and builds the
 * transforms; tables and matrix can be read only after that. Uniformity has an object of its own,
 * fed with the centre and with secondary positions, then asked for scaling values. With C linkage
 * the symbol names carry no parameter types, so a parameter list changed on one side alone still
 * links.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- What a monitor with tables of its own is matched to
_YKDisplayMatchingParams* YKDisplayMatchingParamsCreate(RFStatus* status = nullptr);
void YKDisplayMatchingParamsRelease(_YKDisplayMatchingParams* params);
// Keep this number with the count later passed to YKDisplayMatchingGetPreLuts: that count goes in
// by value, so a different length can't be reported back through it.
void YKDisplayMatchingParamsSetNumberOfPreLutSteps(_YKDisplayMatchingParams* params, int steps,
                                                   RFStatus* status = nullptr);
// Set apart from the steps before the matrix, so the two kinds of table may differ in length and a
// buffer sized for one need not hold the other.
void YKDisplayMatchingParamsSetNumberOfPostLutSteps(_YKDisplayMatchingParams* params, int steps,
                                                    RFStatus* status = nullptr);
// 0 sRGB, 1 Adobe RGB, 2 Rec. 709, 3 Rec. 601, 4 SMPTE-C, 5 DCI-P3, 6 native
void YKDisplayMatchingParamsSetRGBColorSpace(_YKDisplayMatchingParams* params, int space, RFStatus* status = nullptr);
// A chromaticity is x and y without luminance: XYZ of 95.05, 100, 108.9 sums to 303.95 and gives x
// = 0.3127, y = 0.3290, however bright the light is.
void YKDisplayMatchingParamsSetRedChromaticity(_YKDisplayMatchingParams* params, _YKColor* xy,
                                               RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetGreenChromaticity(_YKDisplayMatchingParams* params, _YKColor* xy,
                                                 RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetBlueChromaticity(_YKDisplayMatchingParams* params, _YKColor* xy,
                                                RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetWhiteChromaticity(_YKDisplayMatchingParams* params, _YKColor* xy,
                                                 RFStatus* status = nullptr);
_YKColor* YKDisplayMatchingParamsGetRedChromaticity(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
_YKColor* YKDisplayMatchingParamsGetGreenChromaticity(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
_YKColor* YKDisplayMatchingParamsGetBlueChromaticity(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
_YKColor* YKDisplayMatchingParamsGetWhiteChromaticity(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
// White can be given as coordinates, as the number of an illuminant or as the panel's own. Each
// form has its own getter, so code that stores the settings has to read all three.
void YKDisplayMatchingParamsSetWhiteChromaticityToStandard(_YKDisplayMatchingParams* params, int illuminant,
                                                           RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetWhiteChromaticityToNative(_YKDisplayMatchingParams* params, bool native,
                                                         RFStatus* status = nullptr);
bool YKDisplayMatchingParamsGetWhiteChromaticityToNative(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
int YKDisplayMatchingParamsGetWhiteChromaticityIlluminantType(_YKDisplayMatchingParams* params,
                                                              RFStatus* status = nullptr);
// Needs a call of its own because the sRGB curve is linear near black and no single exponent
// describes it: an input of 0.02 gives 0.00155, whereas a gamma of 2.2 gives 0.00018.
void YKDisplayMatchingParamsSetSRGBGamma(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetGamma(_YKDisplayMatchingParams* params, double gamma, RFStatus* status = nullptr);
// The ratio is white luminance over black luminance: with a white of 250 cd/m2, a ratio of 1000
// puts black at 0.25 cd/m2.
void YKDisplayMatchingParamsSetContrastRatio(_YKDisplayMatchingParams* params, double ratio,
                                             RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetBlackPointToMinimumNeutral(_YKDisplayMatchingParams* params, RFStatus* status = nullptr);
// The diagonal is elements 0, 4 and 8 of the nine, whether the matrix is read by rows or by
// columns.
void YKDisplayMatchingParamsSetMinimumMatrixDiagonalValue(_YKDisplayMatchingParams* params, double bound,
                                                          RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetMaximumMatrixDiagonalValue(_YKDisplayMatchingParams* params, double bound,
                                                          RFStatus* status = nullptr);
// The other six elements mix one channel into another and may be negative: a row of 1.1, -0.1, 0
// still sums to 1, but a lower bound of 0 would rule it out.
void YKDisplayMatchingParamsSetMinimumMatrixNonDiagonalValue(_YKDisplayMatchingParams* params, double bound,
                                                             RFStatus* status = nullptr);
void YKDisplayMatchingParamsSetMaximumMatrixNonDiagonalValue(_YKDisplayMatchingParams* params, double bound,
                                                             RFStatus* status = nullptr);

// --- Tables and matrix for such a monitor
_YKDisplayMatchingObject* YKDisplayMatchingObjectRefCreate(_YKDisplayMatchingParams* params,
                                                           RFStatus* status = nullptr);
_YKColor** YKDisplayMatchingObjectGetNextTarget(_YKDisplayMatchingObject* object, int* count,
                                                RFStatus* status = nullptr);
// The arrays run in parallel under one count: targets[i] belongs to measurements[i], so a reading
// that is left out must take its target with it.
RFStatus YKDisplayMatchingObjectSetPatches(_YKDisplayMatchingObject* object, _YKColor* const* targets,
                                           _YKColor* const* measurements, int count);
// Judges the readings as a display profile does; status 128 for a space far outside the panel's. After a refusal there
// are no tables.
RFStatus YKDisplayMatchingObjectBuildMatchingTransforms(_YKDisplayMatchingObject* object);
// The caller provides all three arrays, each with room for count doubles; at 256 entries that is
// 2048 bytes per channel.
RFStatus YKDisplayMatchingGetPreLuts(_YKDisplayMatchingObject* object, double* red, double* green, double* blue,
                                     int count);
RFStatus YKDisplayMatchingGetPostLuts(_YKDisplayMatchingObject* object, double* red, double* green, double* blue,
                                      int count);
// The 9 in the brackets doesn't bind the compiler, which sees a plain pointer; a shorter array
// would compile and be overrun.
RFStatus YKDisplayMatchingGetMatrix(_YKDisplayMatchingObject* object, double matrix[9]);
void YKDisplayMatchingObjectRefRelease(_YKDisplayMatchingObject* object);

// --- Even light over the whole screen
_YKDisplayUniformObject* YKDisplayUniformObjectRefCreate(RFStatus* error);
void YKDisplayUniformObjectRefRelease(_YKDisplayUniformObject* object);
// The centre of the screen; the positions are ignored.
RFStatus YKDisplayUniformityObjectSetPrimaryTarget(_YKDisplayUniformObject* object, _YKColor* const* rgb,
                                                   _YKColor* const* xyz, int count, double row, double column);
// Column comes before row, the reverse of the primary setter. Both are doubles, so a swap
// compiles: column 2, row 0 would silently become column 0, row 2.
RFStatus YKDisplayUniformityObjectSetSecondaryPatches(_YKDisplayUniformObject* object, _YKColor* const* rgb,
                                                      _YKColor* const* xyz, int count, double column, double row);
// Unlike in the matching calls above, the error pointer has no default here and must be written
// out.
void YKDisplayUniformityObjectSetWhiteChromaticity(_YKDisplayUniformObject* object, _YKColor* xy, RFStatus* error);
void YKDisplayUniformityObjectSetWhitePointType(_YKDisplayUniformObject* object, bool custom, RFStatus* error);
_YKColor* YKDisplayUniformityObjectGetScalingValues(_YKDisplayUniformObject* object, double column, double row,
                                                    RFStatus* error);
}
#pragma GCC visibility pop
