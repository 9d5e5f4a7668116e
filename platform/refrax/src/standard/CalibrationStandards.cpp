#include <refrax/corvane_standard.h>

#include <algorithm>
#include <array>
#include <span>

namespace {

// A gain curve leads from one standard to another: new(wavelength) = gain(wavelength) * old(wavelength). The makers'
// true curves are not to be had, and invented ones would falsify measurements: the table stays empty until then.
struct GainCurve {
    int from, to;
    std::array<double, 36> gains; // 380 to 730 nm
};
constexpr std::span<const GainCurve> gainCurves;

constexpr bool isStandard(int code) {
    return code >= YK_CAL_YKDI && code <= YK_CAL_YKGA;
}

} // namespace

int YKCalTransform(const double* samples, int count, int from, int to, int, double* output) {
    if (!samples || !output || !isStandard(from) || !isStandard(to) || (count != 36 && count != 31))
        return 0;
    if (from == to) {
        std::copy_n(samples, count, output);
        return 1;
    }
    for (const GainCurve& curve : gainCurves) {
        if (curve.from != from || curve.to != to)
            continue;
        const double* gains = curve.gains.data() + (count == 31 ? 2 : 0); // 31 samples start at 400 nm
        std::transform(samples, samples + count, gains, output,
                       [](double sample, double gain) { return sample * gain; });
        return 1;
    }
    return 0;
}
