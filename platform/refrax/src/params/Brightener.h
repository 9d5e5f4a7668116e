#pragma once

#include "params/Fields.h"

#include <refrax/printer.h>

// What a profile for paper with optical brighteners is made from: a grey chart that was compared with true greys, and
// the chart's spectra with the brighteners glowing (M0) and without (M2).
struct _YKProfileOBCParams : Handle<_YKProfileOBCParams> {
    Colours greyTargets, greyM0, greyM2; // one of each for a grey patch
    Colours m0, m2;                      // one of each for a chart patch
    Ref<_YKNameValueMap> attributes;     // documents keep them among the parameters'

    bool fitsTogether() const {
        return greyTargets.size() == greyM0.size() && greyTargets.size() == greyM2.size() && m0.size() == m2.size();
    }

    static void eachField(auto& obc, auto&& visit) {
        visit("GrayTargets", obc.greyTargets);
        visit("GrayM0", obc.greyM0);
        visit("GrayM2", obc.greyM2);
        visit("MeasuredM0", obc.m0);
        visit("MeasuredM2", obc.m2);
    }
};
