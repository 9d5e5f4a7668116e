/*
 * Carries the parameters for paper with optical brighteners across the C interface: callers create
 * the object, fill it with lists of colours, read them back and release it. The two list setters
 * each replace a whole group under one count, which is how the sizes that fitsTogether compares
 * come to agree. Null checks come before any list or output is touched.
 */
#include "params/Brightener.h"

#include "core/Guard.h"

_YKProfileOBCParams* YKProfileOBCParamsCreate(RFStatus* status) {
    return guarded<_YKProfileOBCParams*>(status, nullptr, [] { return new _YKProfileOBCParams; });
}

void YKProfileOBCParamsRelease(_YKProfileOBCParams* obc) {
    releaseHandle(obc);
}

// M2 comes before M0 here, but after it in the getter below. Both have the same pointer type, so
// the compiler won't notice a swap.
void YKProfileOBCParamsSetGrayPatches(_YKProfileOBCParams* obc, _YKColor* const* targets, _YKColor* const* m2,
                                      _YKColor* const* m0, int count, RFStatus* status) {
    guarded(status, [&] {
        require(obc);
        // All three conversions finish before the first field changes, M2 being converted last and
        // going straight in. If one fails, the old grey chart stays whole instead of being mixed
        // with the new one.
        Colours newTargets = shareColours(targets, count), newM0 = shareColours(m0, count);
        obc->greyM2 = shareColours(m2, count);
        obc->greyM0 = std::move(newM0);
        obc->greyTargets = std::move(newTargets);
    });
}

// What the getters hand out is the caller's: new arrays over the same colours.
void YKProfileOBCParamsGetGrayPatches(_YKProfileOBCParams* obc, _YKColor*** targets, _YKColor*** m0, _YKColor*** m2,
                                      int* count, RFStatus* status) {
    guarded(status, [&] {
        require(obc && targets && m0 && m2 && count);
        *targets = toColourArray(obc->greyTargets);
        *m0 = toColourArray(obc->greyM0);
        *m2 = toColourArray(obc->greyM2);
        *count = int(obc->greyTargets.size());
    });
}

void YKProfileOBCParamsSetMeasuredUVSpectrals(_YKProfileOBCParams* obc, _YKColor* const* m0, _YKColor* const* m2,
                                              int count, RFStatus* status) {
    guarded(status, [&] {
        require(obc);
        Colours newM0 = shareColours(m0, count);
        obc->m2 = shareColours(m2, count);
        obc->m0 = std::move(newM0);
    });
}

void YKProfileOBCParamsGetMeasuredUVSpectrals(_YKProfileOBCParams* obc, _YKColor*** m0, _YKColor*** m2, int* count,
                                              RFStatus* status) {
    guarded(status, [&] {
        require(obc && m0 && m2 && count);
        *m0 = toColourArray(obc->m0);
        *m2 = toColourArray(obc->m2);
        *count = int(obc->m0.size());
    });
}

void YKProfileOBCParamsSetOBCCustomAttributes(_YKProfileOBCParams* obc, _YKNameValueMap* map, RFStatus* status) {
    guarded(status, [&] {
        require(obc && map);
        // eachField doesn't visit the attributes, so makesSense passes over them.
        obc->attributes = Ref<_YKNameValueMap>::share(map);
    });
}
