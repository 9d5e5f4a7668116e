// What the engine does not do yet: every function that is declared but not built answers a neutral result and
// status 46. The definitions are weak, so that a real one takes its place by being linked; its line here is then
// deleted.

#include "core/Handle.h"

#include <refrax/refrax.h>

#define PENDING __attribute__((weak))

#pragma GCC diagnostic ignored "-Wunused-parameter"

// One function, one line.
// clang-format off

namespace {

template<class R = void>
R pending(RFStatus* status = nullptr) {
    answer(status, YK_NOT_SUPPORTED);
    return R();
}

} // namespace

extern "C" {

// --- text

// --- colour

// --- science

// --- profile

// --- system

// --- display

// --- matching
PENDING _YKDisplayMatchingParams* YKDisplayMatchingParamsCreate(RFStatus* status) { return pending<_YKDisplayMatchingParams*>(status); }
PENDING void YKDisplayMatchingParamsRelease(_YKDisplayMatchingParams*) { pending(); }
PENDING void YKDisplayMatchingParamsSetNumberOfPreLutSteps(_YKDisplayMatchingParams*, int, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetNumberOfPostLutSteps(_YKDisplayMatchingParams*, int, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetRGBColorSpace(_YKDisplayMatchingParams*, int, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetRedChromaticity(_YKDisplayMatchingParams*, _YKColor*, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetGreenChromaticity(_YKDisplayMatchingParams*, _YKColor*, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetBlueChromaticity(_YKDisplayMatchingParams*, _YKColor*, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetWhiteChromaticity(_YKDisplayMatchingParams*, _YKColor*, RFStatus* status) { pending(status); }
PENDING _YKColor* YKDisplayMatchingParamsGetRedChromaticity(_YKDisplayMatchingParams*, RFStatus* status) { return pending<_YKColor*>(status); }
PENDING _YKColor* YKDisplayMatchingParamsGetGreenChromaticity(_YKDisplayMatchingParams*, RFStatus* status) { return pending<_YKColor*>(status); }
PENDING _YKColor* YKDisplayMatchingParamsGetBlueChromaticity(_YKDisplayMatchingParams*, RFStatus* status) { return pending<_YKColor*>(status); }
PENDING _YKColor* YKDisplayMatchingParamsGetWhiteChromaticity(_YKDisplayMatchingParams*, RFStatus* status) { return pending<_YKColor*>(status); }
PENDING void YKDisplayMatchingParamsSetWhiteChromaticityToStandard(_YKDisplayMatchingParams*, int, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetWhiteChromaticityToNative(_YKDisplayMatchingParams*, bool, RFStatus* status) { pending(status); }
PENDING bool YKDisplayMatchingParamsGetWhiteChromaticityToNative(_YKDisplayMatchingParams*, RFStatus* status) { return pending<bool>(status); }
PENDING int YKDisplayMatchingParamsGetWhiteChromaticityIlluminantType(_YKDisplayMatchingParams*, RFStatus* status) { return pending<int>(status); }
PENDING void YKDisplayMatchingParamsSetSRGBGamma(_YKDisplayMatchingParams*, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetGamma(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetContrastRatio(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetBlackPointToMinimumNeutral(_YKDisplayMatchingParams*, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetMinimumMatrixDiagonalValue(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetMaximumMatrixDiagonalValue(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetMinimumMatrixNonDiagonalValue(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING void YKDisplayMatchingParamsSetMaximumMatrixNonDiagonalValue(_YKDisplayMatchingParams*, double, RFStatus* status) { pending(status); }
PENDING _YKDisplayMatchingObject* YKDisplayMatchingObjectRefCreate(_YKDisplayMatchingParams*, RFStatus* status) { return pending<_YKDisplayMatchingObject*>(status); }
PENDING _YKColor** YKDisplayMatchingObjectGetNextTarget(_YKDisplayMatchingObject*, int*, RFStatus* status) { return pending<_YKColor**>(status); }
PENDING RFStatus YKDisplayMatchingObjectSetPatches(_YKDisplayMatchingObject*, _YKColor* const*, _YKColor* const*, int) { return YK_NOT_SUPPORTED; }
PENDING RFStatus YKDisplayMatchingObjectBuildMatchingTransforms(_YKDisplayMatchingObject*) { return YK_NOT_SUPPORTED; }
PENDING RFStatus YKDisplayMatchingGetPreLuts(_YKDisplayMatchingObject*, double*, double*, double*, int) { return YK_NOT_SUPPORTED; }
PENDING RFStatus YKDisplayMatchingGetPostLuts(_YKDisplayMatchingObject*, double*, double*, double*, int) { return YK_NOT_SUPPORTED; }
PENDING RFStatus YKDisplayMatchingGetMatrix(_YKDisplayMatchingObject*, double [9]) { return YK_NOT_SUPPORTED; }
PENDING void YKDisplayMatchingObjectRefRelease(_YKDisplayMatchingObject*) { pending(); }
PENDING _YKDisplayUniformObject* YKDisplayUniformObjectRefCreate(RFStatus* error) { return pending<_YKDisplayUniformObject*>(error); }
PENDING void YKDisplayUniformObjectRefRelease(_YKDisplayUniformObject*) { pending(); }
PENDING RFStatus YKDisplayUniformityObjectSetPrimaryTarget(_YKDisplayUniformObject*, _YKColor* const*, _YKColor* const*, int, double, double) { return YK_NOT_SUPPORTED; }
PENDING RFStatus YKDisplayUniformityObjectSetSecondaryPatches(_YKDisplayUniformObject*, _YKColor* const*, _YKColor* const*, int, double, double) { return YK_NOT_SUPPORTED; }
PENDING void YKDisplayUniformityObjectSetWhiteChromaticity(_YKDisplayUniformObject*, _YKColor*, RFStatus* error) { pending(error); }
PENDING void YKDisplayUniformityObjectSetWhitePointType(_YKDisplayUniformObject*, bool, RFStatus* error) { pending(error); }
PENDING _YKColor* YKDisplayUniformityObjectGetScalingValues(_YKDisplayUniformObject*, double, double, RFStatus* error) { return pending<_YKColor*>(error); }

// --- printer

// --- cxf3

// --- link
PENDING _YKDeviceProfile* YKLinkProfileCreateAdv(YKProfileParamsRef, _YKUniString*, _YKNameValueMap*, _YKProgressControlHandle*, RFStatus* status) { return pending<_YKDeviceProfile*>(status); }
PENDING _YKLink* YKLinkOpen(_YKUniString*, RFStatus* status) { return pending<_YKLink*>(status); }
PENDING void YKLinkClose(_YKLink*, RFStatus* status) { pending(status); }
PENDING int YKGetLinkInputColorSpace(_YKLink*) { return pending<int>(); }
PENDING int YKGetLinkOutputColorSpace(_YKLink*) { return pending<int>(); }
PENDING bool YKGetLinkInputCurve(_YKLink*, const double**, int*, RFStatus* status) { return pending<bool>(status); }
PENDING bool YKGetLinkRenderedData(_YKLink*, const double**, int*, int*, RFStatus* status) { return pending<bool>(status); }

// --- chart

// --- preview

// --- scanner
PENDING _YKProfileInputParams* YKProfileInputParamsCreate(RFStatus* status) { return pending<_YKProfileInputParams*>(status); }
PENDING void YKProfileInputParamsRelease(_YKProfileInputParams*) { pending(); }
PENDING void YKProfileInputParamsSetProfileVersion(_YKProfileInputParams*, int, RFStatus* status) { pending(status); }
PENDING _YKInputProfile* YKProfileScannerCreate(int, _YKColor* const*, _YKColor* const*, int, int, _YKProfileInputParams*, _YKUniString*, RFStatus* status) { return pending<_YKInputProfile*>(status); }
PENDING _YKInputProfile* YKProfileScannerGenericCreate(_YKColor* const*, _YKColor* const*, int, int, const int*, const int*, _YKProfileInputParams*, _YKUniString*, RFStatus* status) { return pending<_YKInputProfile*>(status); }
PENDING double YKProfileInputParamsGetHighlightClipPercent(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING double YKProfileInputParamsGetShadowClipPercent(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING double YKProfileInputParamsGetNeutralRampBumps(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING double YKProfileInputParamsGetInitialDeltaE(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING double YKProfileInputParamsGetMaximumInitialDeltaE(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING double YKProfileInputParamsGetAverageGamma(_YKProfileInputParams*, RFStatus* status) { return pending<double>(status); }
PENDING bool YKInputProfileGetAverageDeltaEAll(_YKInputProfile*, double*, RFStatus* status) { return pending<bool>(status); }
PENDING bool YKInputProfileGetAverageDeltaECMC(_YKInputProfile*, double*, RFStatus* status) { return pending<bool>(status); }
PENDING bool YKInputProfileGetAverageDeltaEInGamut(_YKInputProfile*, double*, RFStatus* status) { return pending<bool>(status); }
PENDING bool YKInputProfileGetAverageDeltaECMCInGamut(_YKInputProfile*, double*, RFStatus* status) { return pending<bool>(status); }
PENDING bool YKInputProfileGetPercentInAndOutGamut(_YKInputProfile*, double*, double*, RFStatus* status) { return pending<bool>(status); }
PENDING void YKInputProfileRelease(_YKInputProfile*) { pending(); }
}
