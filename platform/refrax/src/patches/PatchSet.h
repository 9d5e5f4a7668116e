#pragma once

#include "core/Guard.h"
#include "printer/ForwardModel.h"
#include "profile/IccProfile.h"

#include <span>
#include <vector>

// Patches are printed with 8 bits and named with whole percents: a finer value would be measured under a wrong name.
DeviceValues rounded(DeviceValues device);

// Mixtures of inks that fill their cube evenly, however many one takes (a Halton sequence, from number 1). Its faces
// and edges get their share, and the more inks there are, the more of them stay away from one colour.
InkAmounts spreadMixture(int number, int channels);

// Device colours as callers get them. Each has a place on one square page.
_YKColor** toPatchSet(int deviceSpace, std::span<const DeviceValues> patches, int* count = nullptr);

// The body of an exported function that answers with colours and their count. A failure leaves a count of 0.
template<class Body>
_YKColor** countedColours(int* count, RFStatus* status, Body&& body) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(count);
        *count = 0;
        return body();
    });
}
