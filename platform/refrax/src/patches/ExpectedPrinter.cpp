/*
 * Predicts the colours of a printer from a model of usual inks, and converts between ink amounts
 * and tones. Until learnTones is called each curve is a straight line, so tones equal amounts.
 * learnTones has curveOf pick each ink's ramp out of the patches, repair it and scale it to run
 * from 0 to 1. tonesOf and amountsFor then read the same curves in opposite directions, and lab
 * expects tones, not amounts.
 */
#include "patches/ExpectedPrinter.h"

#include "core/Colour.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {

constexpr int black = 3;

// Offset on coated paper. RGB printers are taken to hold the same inks.
ForwardModel usualInks(int deviceSpace, std::span<const Triple> extraInkLabs) {
    constexpr Triple paper{95, 0, -2};
    std::vector<Triple> solids{{55, -37, -50}, {48, 74, -3}, {89, -5, 93}, {16, 0, 0}};
    solids.insert(solids.end(), extraInkLabs.begin(), extraInkLabs.end());
    return ForwardModel(deviceSpace == YK_RGB ? YK_CMYK : deviceSpace, paper, solids);
}

double interpolated(double x, const std::vector<double>& from, const std::vector<double>& to) {
    // Only inner points are searched, so upper stays within 1 and the last index, and an x outside
    // the ends continues the end piece. Needs two points or more, and from must rise strictly.
    // From {0, 0.5, 1} to {0, 0.7, 1}, x = 0.8 gives 0.7 + 0.6 * 0.3 = 0.88.
    const std::size_t upper = std::lower_bound(from.begin() + 1, from.end() - 1, x) - from.begin();
    return std::lerp(to[upper - 1], to[upper], (x - from[upper - 1]) / (from[upper] - from[upper - 1]));
}

// Running medians of three with Tukey's rule for the end: a tone that was misread gives way, all others stay.
std::vector<double> withoutSpikes(const std::vector<double>& tones) {
    const auto median = [](double a, double b, double c) {
        return std::max(std::min(a, b), std::min(std::max(a, b), c));
    };
    std::vector<double> result = tones;
    const std::size_t last = tones.size() - 1;
    // Reads the tones as they came in, so one correction doesn't influence the next. The first
    // tone is left alone.
    for (std::size_t i = 1; i < last; ++i)
        result[i] = median(tones[i - 1], tones[i], tones[i + 1]);
    // For 0, 10, 20, 90 the line through the smoothed neighbours leads to 3 * 20 - 2 * 10 = 40,
    // and the median of 90, 20 and 40 turns the end into 40.
    if (last >= 3)
        result[last] = median(tones[last], result[last - 1], 3 * result[last - 1] - 2 * result[last - 2]);
    return result;
}

// All ramps share its patch.
Triple paperOf(const std::map<double, Triple>& ramp) {
    Triple paper{};
    for (std::size_t i = 0; i < paper.size(); ++i) {
        // Reversed, from solid to paper, because withoutSpikes corrects the last value but not the
        // first.
        std::vector<double> fromSolid;
        for (const auto& [amount, lab] : ramp)
            fromSolid.insert(fromSolid.begin(), lab[i]);
        paper[i] = withoutSpikes(fromSolid).back();
    }
    return paper;
}

} // namespace

ExpectedPrinter::ExpectedPrinter(int deviceSpace, std::span<const Triple> extraInkLabs)
    : deviceSpace(deviceSpace)
    , channels(fixedCoordinateCount(deviceSpace))
    , _inks(usualInks(deviceSpace, extraInkLabs)) {}

// Replaces all curves: an ink without a usable ramp goes back to the straight line.
void ExpectedPrinter::learnTones(std::span<const ChartPatch> ramps) {
    for (int ink = 0; ink < channels; ++ink)
        _curves[ink] = curveOf(ink, deviceSpace, ramps);
}

// The tone is the distance from the paper in Lab. It never falls, and a part of it follows the amount whatever was
// measured: shadows that are blocked up get few patches, but some.
ExpectedPrinter::ToneCurve ExpectedPrinter::curveOf(int ink, int deviceSpace, std::span<const ChartPatch> ramps) {
    constexpr double byAmount = 0.15, leastVisible = 1, nearlySolid = 0.8, nearlyNone = 0.1;
    std::map<double, Triple> ramp;
    for (const ChartPatch& patch : ramps) {
        InkAmounts others = amountsOf(patch.device, deviceSpace);
        // Takes this ink's amount out and leaves 0. If nothing else remains the patch belongs to
        // the ramp, and bare paper thus belongs to every ink's.
        const double amount = std::exchange(others[ink], 0);
        if (patch.weight > 0 && others == InkAmounts{})
            ramp.emplace(amount, patch.lab);
    }
    // Extends the first step back to 0: with L 90 at 0.05 and 86 at 0.1 the factor is -1, which
    // gives 94 for the paper.
    if (ramp.size() >= 2 && ramp.begin()->first < nearlyNone && !ramp.contains(0)) { // the first steps lead there
        const auto [amount, lab] = *ramp.begin();
        const auto [nextAmount, nextLab] = *std::next(ramp.begin());
        for (std::size_t i = 0; i < lab.size(); ++i)
            ramp[0][i] = std::lerp(lab[i], nextLab[i], -amount / (nextAmount - amount));
    }
    const bool hasSolid = ramp.contains(1);
    if (!ramp.contains(0) || (!hasSolid && (ramp.size() < 3 || ramp.rbegin()->first < nearlySolid)))
        return {};
    // The empty braces matter: a default ToneCurve already holds the points of the straight line.
    ToneCurve curve{{}, {}};
    ramp.at(0) = paperOf(ramp);
    for (const auto& [amount, lab] : ramp) {
        curve.amounts.push_back(amount);
        curve.tones.push_back(deltaE76(lab, ramp.at(0)));
    }
    if (!hasSolid) { // it wasn't read, but the last steps lead there
        const auto last = curve.tones.end() - 1;
        const auto amount = curve.amounts.end() - 1;
        const double rise = (last[0] - last[-1]) / (amount[0] - amount[-1]);
        // Tones of 40 at 0.8 and 45 at 0.9 rise by 50 per unit, so the solid gets 50. This comes
        // before amounts grows, which would invalidate the iterator read here.
        curve.tones.push_back(last[0] + rise * (1 - amount[0]));
        curve.amounts.push_back(1);
    }
    curve.tones = withoutSpikes(curve.tones);
    double farthest = 0;
    for (double& tone : curve.tones)
        tone = farthest = std::max(farthest, tone);
    // Also keeps the division below away from zero.
    if (farthest < leastVisible)
        return {};
    // The share by amount makes tones rise strictly even where the measured ones are level, and
    // amountsFor needs that to invert them. If the full tone is reached at 0.8 already, that point
    // gets 0.85 + 0.15 * 0.8 = 0.97.
    for (std::size_t i = 0; i < curve.tones.size(); ++i)
        curve.tones[i] = std::lerp(curve.tones[i] / farthest, curve.amounts[i], byAmount);
    return curve;
}

InkAmounts ExpectedPrinter::tonesOf(const InkAmounts& amounts) const {
    InkAmounts tones{};
    for (int ink = 0; ink < channels; ++ink)
        tones[ink] = interpolated(amounts[ink], _curves[ink].amounts, _curves[ink].tones);
    return tones;
}

InkAmounts ExpectedPrinter::amountsFor(const InkAmounts& tones) const {
    InkAmounts amounts{};
    for (int ink = 0; ink < channels; ++ink)
        amounts[ink] = interpolated(tones[ink], _curves[ink].tones, _curves[ink].amounts);
    return amounts;
}

Triple ExpectedPrinter::lab(const InkAmounts& tones) const {
    InkAmounts layers = tones;
    if (deviceSpace == YK_RGB) {
        // An RGB device has no black channel of its own, so the part common to its three inks adds
        // black to the model. Squared, it hardly shows in light colours: 0.1 adds 0.01, 0.5 adds
        // 0.25, and three solids add solid black.
        const double common = std::min({tones[0], tones[1], tones[2]});
        layers[black] = common * common;
    }
    return _inks.print(layers).lab;
}
