#pragma once

#include <refrax/corvane_standard.h>

#include <algorithm>
#include <array>
#include <functional>
#include <span>

// The way from one calibration standard to another: new(wavelength) = gain(wavelength) * old(wavelength).
struct GainCurve {
    int from, to;
    std::array<double, 36> gains; // 380 to 730 nm
};

// False, with the output untouched, when no curve leads from one standard to the other. Samples may be 36, or 31 from
// 400 nm on; the output may be the same buffer.
inline bool convertStandard(std::span<const GainCurve> curves, std::span<const double> samples, int from, int to,
                            double* output) {
    const auto isStandard = [](int code) { return code >= YK_CAL_YKDI && code <= YK_CAL_YKGA; };
    if (!isStandard(from) || !isStandard(to) || (samples.size() != 36 && samples.size() != 31))
        return false;
    if (from == to) {
        std::ranges::copy(samples, output);
        return true;
    }
    const auto curve =
        std::ranges::find_if(curves, [&](const GainCurve& known) { return known.from == from && known.to == to; });
    if (curve == curves.end())
        return false;
    const auto gains = curve->gains.begin() + (samples.size() == 31 ? 2 : 0);
    std::transform(samples.begin(), samples.end(), gains, output, std::multiplies());
    return true;
}
