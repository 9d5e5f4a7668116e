/*
 * Describes how a printer profile is to be made and builds it from measured patches. Smaller
 * objects for ink limit, black generation, extra inks and optical brighteners are created on their
 * own and set into one parameter object, which then goes to a building call together with targets,
 * measurements and an output path. Curves travel as pairs of arrays under a single count.
 * Ownership differs from call to call: some getters give copies, some lend, and some hand over
 * arrays that the caller must release.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Printer profile parameters
YKProfileParamsRef YKProfilePrinterParamsCreate(RFStatus* status = nullptr);
// The handle has the same type as that of the device link parameters, so the compiler can't tell
// the two kinds apart; release each with the call that matches its creation.
void YKProfilePrinterParamsRelease(YKProfileParamsRef params);
void YKProfilePrinterParamsSetProfileVersion(YKProfileParamsRef params, int version, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetProfileVersion(YKProfileParamsRef params, RFStatus* status = nullptr);
// YKInkLimitCreate takes a colour space as well, so a change of space here calls for a look at the
// limit that is set beside it.
void YKProfilePrinterParamsSetColorSpace(YKProfileParamsRef params, int colorSpace, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetColorSpace(YKProfileParamsRef params, RFStatus* status = nullptr);
// Takes a limit object, where the device link parameters take the bare percentage.
void YKProfilePrinterParamsSetInkLimit(YKProfileParamsRef params, _YKInkLimit* limit, RFStatus* status = nullptr);
bool YKProfilePrinterParamsHasInkLimit(YKProfileParamsRef params, RFStatus* status = nullptr);
// Gives a copy, to be released with YKInkLimitRelease; contrast
// YKProfilePrinterParamsGetOBCParams, which lends its object.
_YKInkLimit* YKProfilePrinterParamsInkLimitCopy(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetBlackGeneration(YKProfileParamsRef params, _YKBlackGeneration* black,
                                              RFStatus* status = nullptr);
bool YKProfilePrinterParamsHasBlackGeneration(YKProfileParamsRef params, RFStatus* status = nullptr);
_YKBlackGeneration* YKProfilePrinterParamsBlackGenerationCopy(YKProfileParamsRef params, RFStatus* status = nullptr);
// ink: 1 to 4, the inks beside CMYK
void YKProfilePrinterParamsSetExtraColorInkGeneration(YKProfileParamsRef params, _YKInkGeneration* generation, int ink,
                                                      RFStatus* status = nullptr);
bool YKProfilePrinterParamsHasExtraColorInkGeneration(YKProfileParamsRef params, int ink, RFStatus* status = nullptr);
_YKInkGeneration* YKProfilePrinterParamsExtraColorInkGenerationCopy(YKProfileParamsRef params, int ink,
                                                                    RFStatus* status = nullptr);
// The names are an array of string pointers, with count telling how many; their order is the only
// thing here that ties a name to an ink.
void YKProfilePrinterParamsSetExtraColorNames(YKProfileParamsRef params, _YKUniString* const* names, int count,
                                              RFStatus* status = nullptr);
void YKProfilePrinterParamsSetSaturation(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetSaturation(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetSmoothness(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetSmoothness(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetContrast(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetContrast(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetNeutralizeGray(YKProfileParamsRef params, int value, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetNeutralizeGray(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetTableBitDepth(YKProfileParamsRef params, int bits, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetTableBitDepth(YKProfileParamsRef params, RFStatus* status = nullptr);
// sizes: 1 small, 2 medium, 3 large, 4 extra large, 5 none
void YKProfilePrinterParamsSetTableSizeAToBWithEnum(YKProfileParamsRef params, int size, int colorSpace,
                                                    RFStatus* status = nullptr);
// No colour space here, unlike the A-to-B setter. An A-to-B table is indexed by the inks, so its
// size grows with their number: at 9 points per axis, 4 inks need 6561 nodes and 6 inks 531441. A
// B-to-A table always has the three axes of the connection space.
void YKProfilePrinterParamsSetTableSizeBToAWithEnum(YKProfileParamsRef params, int size, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetTableSizeAToBEnum(YKProfileParamsRef params, RFStatus* status = nullptr);
int YKProfilePrinterParamsGetTableSizeBToAEnum(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetChromaticAdaptation(YKProfileParamsRef params, int adaptation,
                                                  RFStatus* status = nullptr);
int YKProfilePrinterParamsGetChromaticAdaptation(YKProfileParamsRef params, RFStatus* status = nullptr);
double YKProfilePrinterParamsGetGeometry(YKProfileParamsRef params, RFStatus* status = nullptr);
// Attributes belong to parameters of every kind.
void YKProfilePrinterParamsSetCustomAttributes(YKProfileParamsRef params, _YKNameValueMap* map,
                                               RFStatus* status = nullptr);
// Link parameters may be passed here too, despite the name.
_YKNameValueMap* YKProfilePrinterParamsGetCustomAttributes(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetEnableCxfData(YKProfileParamsRef params, bool enable, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetViewIlluminant(YKProfileParamsRef params, _YKViewingEnvironment* environment,
                                             RFStatus* status = nullptr);
bool YKProfilePrinterParamsHasViewIlluminant(YKProfileParamsRef params, RFStatus* status = nullptr);
_YKViewingEnvironment* YKProfilePrinterParamsViewIlluminantCopy(YKProfileParamsRef params, RFStatus* status = nullptr);
void YKProfilePrinterParamsSetOBCParams(YKProfileParamsRef params, _YKProfileOBCParams* obc,
                                        RFStatus* status = nullptr);
// Must not be released by the caller, unlike the results of the Copy calls.
_YKProfileOBCParams* YKProfilePrinterParamsGetOBCParams(YKProfileParamsRef params,
                                                        RFStatus* status = nullptr); // borrowed

// --- Ink limit and separation
_YKInkLimit* YKInkLimitCreate(int colorSpace, double percent, RFStatus* status = nullptr);
// Answers the bare number; the colour space given at creation isn't part of the answer.
double YKInkLimitGetInkValue(_YKInkLimit* limit, RFStatus* status = nullptr);
void YKInkLimitRelease(_YKInkLimit* limit);

// curveType: 0 Light-, 1 Light, 2 Light+, 3 Medium, 4 Heavy-, 5 Heavy, 6 Heavy+, 7 Max, 8 custom.
// K and L in percent; L is the darkness of a neutral, 0 for paper.
_YKBlackGeneration* YKBlackGenerationCreate(bool useMaximumBlack, bool intelligentBlack, double width, const double* K,
                                            const double* L, int count, int curveType, RFStatus* status = nullptr);
// Not the curve type: that has a getter of its own below, and the print preview also takes the two
// as separate numbers.
int YKBlackGenerationGetBlackType(_YKBlackGeneration* black, RFStatus* status = nullptr);
bool YKBlackGenerationGetUseMaximumBlack(_YKBlackGeneration* black, RFStatus* status = nullptr);
bool YKBlackGenerationGetIsIntelligentBlackEnabled(_YKBlackGeneration* black, RFStatus* status = nullptr);
double YKBlackGenerationGetBlackWidth(_YKBlackGeneration* black, RFStatus* status = nullptr);
int YKBlackGenerationGetCurveType(_YKBlackGeneration* black, RFStatus* status = nullptr);
// Ask this before YKBlackGenerationGetCurvePoints to size its arrays.
int YKBlackGenerationGetCurveNumberOfPoints(_YKBlackGeneration* black, RFStatus* status = nullptr);
// No length is passed, so K and L must each have room for the number of points the getter above
// reports; nothing here could stop a write past a shorter array.
void YKBlackGenerationGetCurvePoints(_YKBlackGeneration* black, double* K, double* L, RFStatus* status = nullptr);
void YKBlackGenerationRelease(_YKBlackGeneration* black);
// The arrays stay the engine's, valid until this thread asks again.
RFStatus YKBlackGenerationGetPresetBlackCurve(double blackStart, double maximumBlack, int curveType, const double** K,
                                              const double** L, int* count);
// Two lengths are at work: K and L hold count points, askedL and resultK hold askedCount. A curve
// of 5 points asked at 101 places reads 5 values from each curve array and needs room for 101
// results. L is darkness here as well, so it runs against the lightness of Lab. Since it takes
// plain arrays, it also serves a preset curve that was never made into an object.
void YKBlackGenerationGetCurveInterpolation(const double* K, const double* L, int count, const double* askedL,
                                            double* resultK, int askedCount, RFStatus* status = nullptr);

// The arrays first and second are parallel, count values each, and come back in the same order
// from YKInkGenerationGetCurvePoints.
_YKInkGeneration* YKInkGenerationCreate(double neutralAmount, double hueLikeness, bool preserveGamut,
                                        const double* first, const double* second, int count,
                                        RFStatus* status = nullptr);
double YKInkGenerationGetNeutralAmount(_YKInkGeneration* generation, RFStatus* status = nullptr);
double YKInkGenerationGetHueLikeness(_YKInkGeneration* generation, RFStatus* status = nullptr);
bool YKInkGenerationGetPreserveGamut(_YKInkGeneration* generation, RFStatus* status = nullptr);
int YKInkGenerationGetCurveNumberOfPoints(_YKInkGeneration* generation, RFStatus* status = nullptr);
// As with the black curve, no length is passed: size both arrays by
// YKInkGenerationGetCurveNumberOfPoints first.
void YKInkGenerationGetCurvePoints(_YKInkGeneration* generation, double* first, double* second,
                                   RFStatus* status = nullptr);
void YKInkGenerationRelease(_YKInkGeneration* generation);

// --- Optical brighteners. Mind the order of M2 and M0: it differs between setter and getter. The arrays that getters
// answer are the caller's, who releases them with YKReleaseChart.
_YKProfileOBCParams* YKProfileOBCParamsCreate(RFStatus* status = nullptr);
void YKProfileOBCParamsRelease(_YKProfileOBCParams* obc);
// M2 is measured with the ultraviolet cut out and M0 with it left in, so the difference between
// the two shows the glow of the brightener. M2 comes first here; since both have the same type, a
// swap compiles and turns the sign of that difference.
void YKProfileOBCParamsSetGrayPatches(_YKProfileOBCParams* obc, _YKColor* const* targets, _YKColor* const* m2,
                                      _YKColor* const* m0, int count, RFStatus* status = nullptr);
// Here M0 comes before M2. All three arrays share one count, and each has to be released, not only
// the first.
void YKProfileOBCParamsGetGrayPatches(_YKProfileOBCParams* obc, _YKColor*** targets, _YKColor*** m0, _YKColor*** m2,
                                      int* count, RFStatus* status = nullptr);
// In this pair the setter and the getter agree: M0 first, then M2. The order of the grey patches
// must not be carried over.
void YKProfileOBCParamsSetMeasuredUVSpectrals(_YKProfileOBCParams* obc, _YKColor* const* m0, _YKColor* const* m2,
                                              int count, RFStatus* status = nullptr);
void YKProfileOBCParamsGetMeasuredUVSpectrals(_YKProfileOBCParams* obc, _YKColor*** m0, _YKColor*** m2, int* count,
                                              RFStatus* status = nullptr);
void YKProfileOBCParamsSetOBCCustomAttributes(_YKProfileOBCParams* obc, _YKNameValueMap* map,
                                              RFStatus* status = nullptr);
// Targets of the grey chart, and as many colours of 72 values (36 M2, then 36 M0).
_YKColor** YKOpticalBrightenerValuesCreate(_YKColor* const* m0, _YKColor* const* m2, int count,
                                           _YKColor* const* targets, int referenceCount, _YKColor* const* references,
                                           int* resultCount, _YKColor*** combined, RFStatus* status = nullptr);
// One corrected spectrum per chart patch.
_YKColor** YKOpticalBrightenerSpectralValuesCreate(_YKColor* const* m0, _YKColor* const* m2, int count, int greyCount,
                                                   _YKColor* const* greys, int* resultCount, const int* indices,
                                                   int indexCount, RFStatus* status = nullptr);

// --- Building printer profiles. Measured colours are spectra or Lab values.
_YKDeviceProfile* YKCxf3CreateProfileAdv(YKStreamHandle stream, _YKColor* const* targets, _YKColor* const* measured,
                                         _YKUniString* path, int count, YKProfileParamsRef params,
                                         _YKNameValueMap* metadata, _YKProgressControlHandle* progress,
                                         RFStatus* status = nullptr);
// Progress comes before metadata, the other way round from YKCxf3CreateProfileAdv. The pointer
// types differ, so the compiler catches a swap. The source profile comes first, and targets[i] and
// measured[i] share one count.
_YKDeviceProfile* YKProfileCreateOptimizedAdv(_YKUniString* sourceProfile, _YKColor* const* targets,
                                              _YKColor* const* measured, _YKUniString* path, int count,
                                              YKProfileParamsRef params, _YKProgressControlHandle* progress,
                                              _YKNameValueMap* metadata, _YKCxf3ProcessFileParams* process,
                                              RFStatus* status = nullptr);
// Lab of white, C, M, Y, K and one to four further inks
void YKProfileCmykPlusNCreate(_YKColor* const* labColors, int count, _YKUniString* path, RFStatus* status = nullptr);
}
#pragma GCC visibility pop
