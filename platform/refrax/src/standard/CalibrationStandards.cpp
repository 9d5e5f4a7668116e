#include "GainCurve.h"

// The makers' true curves are not to be had, and invented ones would falsify measurements: the table stays empty until
// then.
static constexpr std::span<const GainCurve> gainCurves;

int YKCalTransform(const double* samples, int count, int from, int to, int, double* output) {
    return samples && output && count > 0 &&
           convertStandard(gainCurves, std::span(samples, std::size_t(count)), from, to, output);
}
