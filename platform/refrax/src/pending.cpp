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

// --- printer

// --- cxf3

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
