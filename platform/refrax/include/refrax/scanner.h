/*
 * Declares the C calls that build a scanner profile and read its quality. A parameter object is
 * created and given its profile version, then passed with two arrays, the Lab values of a target
 * and the RGB values of its scan, to one of the create calls, which also takes the path. Quality
 * figures are read partly from the parameter object and partly from the profile, so both have to
 * be kept until the last figure has been read. Each has its own release call.
 */
#pragma once

#include <refrax/types.h>

#pragma GCC visibility push(default)
extern "C" {

// --- Scanner profiles
_YKProfileInputParams* YKProfileInputParamsCreate(RFStatus* status = nullptr);
void YKProfileInputParamsRelease(_YKProfileInputParams* params);
// Takes the number itself, 2 or 4, and has to be called before the create call that receives these
// parameters.
void YKProfileInputParamsSetProfileVersion(_YKProfileInputParams* params, int version, RFStatus* status = nullptr);
// Status 79: built, but the scan is overexposed.
_YKInputProfile* YKProfileScannerCreate(int targetType, _YKColor* const* lab, _YKColor* const* rgb, int labCount,
                                        int rgbCount, _YKProfileInputParams* params, _YKUniString* path,
                                        RFStatus* status = nullptr);
// Here the caller supplies positions for both lists instead of a target type.
_YKInputProfile* YKProfileScannerGenericCreate(_YKColor* const* lab, _YKColor* const* rgb, int labCount, int rgbCount,
                                               const int* labPositions, const int* rgbPositions,
                                               _YKProfileInputParams* params, _YKUniString* path,
                                               RFStatus* status = nullptr);
// This and the next five figures have getters only; they are read from the parameters, not from
// the profile.
double YKProfileInputParamsGetHighlightClipPercent(_YKProfileInputParams* params, RFStatus* status = nullptr);
double YKProfileInputParamsGetShadowClipPercent(_YKProfileInputParams* params, RFStatus* status = nullptr);
double YKProfileInputParamsGetNeutralRampBumps(_YKProfileInputParams* params, RFStatus* status = nullptr);
double YKProfileInputParamsGetInitialDeltaE(_YKProfileInputParams* params, RFStatus* status = nullptr);
double YKProfileInputParamsGetMaximumInitialDeltaE(_YKProfileInputParams* params, RFStatus* status = nullptr);
double YKProfileInputParamsGetAverageGamma(_YKProfileInputParams* params, RFStatus* status = nullptr);
// The figure comes back through the pointer, so the returned bool and the status have to be looked
// at before the value is used.
bool YKInputProfileGetAverageDeltaEAll(_YKInputProfile* profile, double* value, RFStatus* status = nullptr);
bool YKInputProfileGetAverageDeltaECMC(_YKInputProfile* profile, double* value, RFStatus* status = nullptr);
bool YKInputProfileGetAverageDeltaEInGamut(_YKInputProfile* profile, double* value, RFStatus* status = nullptr);
bool YKInputProfileGetAverageDeltaECMCInGamut(_YKInputProfile* profile, double* value, RFStatus* status = nullptr);
// Counts of patches, not percentages
bool YKInputProfileGetPercentInAndOutGamut(_YKInputProfile* profile, double* inside, double* outside,
                                           RFStatus* status = nullptr);
void YKInputProfileRelease(_YKInputProfile* profile);
}
#pragma GCC visibility pop
