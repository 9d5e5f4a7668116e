/*
 * Brings a monitor to a wanted white and luminance by showing patches, measuring them and
 * correcting its controls. White is set by the gains and luminance by the brightness. Every change
 * goes through set(), which keeps _now equal to what the monitor was last given, and every reading
 * through measure(). Failures are thrown as a status, and putBack() then restores what the
 * constructor had read.
 */
#include "Search.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace {

constexpr int fullBrightness = 100, fullGain = 255;
// The aims end a search early, the tolerances decide whether its result will do. For 120 cd/m2 the
// search stops between 119.4 and 120.6, but anything from 116.4 to 123.6 is accepted.
constexpr double luminanceTolerance = 0.03, luminanceAim = 0.005, whiteTolerance = 0.0025, whiteAim = 0.001;
constexpr double usualGamma = 2.2; // only the number of steps depends on it
constexpr int mostCorrections = 10;

double determinant(const Search::XYZ& a, const Search::XYZ& b, const Search::XYZ& c) {
    return a[0] * (b[1] * c[2] - b[2] * c[1]) - b[0] * (a[1] * c[2] - a[2] * c[1]) + c[0] * (a[1] * b[2] - a[2] * b[1]);
}

// How much of each primary makes a colour, by Cramer's rule.
std::array<double, 3> shares(const std::array<Search::XYZ, 3>& primaries, const Search::XYZ& colour) {
    const double all = determinant(primaries[0], primaries[1], primaries[2]);
    std::array<double, 3> result;
    for (int i = 0; i < 3; ++i) {
        auto replaced = primaries;
        replaced[i] = colour;
        result[i] = determinant(replaced[0], replaced[1], replaced[2]) / all;
    }
    return result;
}

} // namespace

Search::Search(simulation::OtherMonitor& monitor, CCalTargetDisplayBase& screen, CGenericCalibrator& instrument)
    : _monitor(monitor)
    , _screen(screen)
    , _instrument(instrument)
    , _before(read(monitor))
    , _now(_before) {}

// --- The monitor

Search::Controls Search::read(const simulation::OtherMonitor& monitor) {
    // The monitor has fractions from 0 to 1, here they are whole steps: a gain of 0.5 becomes 128.
    const simulation::OtherMonitor::Controls controls = monitor.controls();
    Controls result{int(std::lround(controls.brightness * fullBrightness)), {}};
    std::ranges::transform(controls.gains, result.gains.begin(),
                           [](double gain) { return std::lround(gain * fullGain); });
    return result;
}

void Search::set(const Controls& controls) {
    // A throw here leaves _now as it was, since nothing has reached the monitor.
    if (!_monitor.connection())
        throw TessaryDDC_NoAnswer;
    simulation::OtherMonitor::Controls values{double(controls.brightness) / fullBrightness, {}, {}};
    std::ranges::transform(controls.gains, values.gains.begin(), [](int gain) { return double(gain) / fullGain; });
    _monitor.set(values);
    _now = controls;
}

void Search::putBack() noexcept {
    try {
        set(_before);
    } catch (TessaryDDC_Status_e) {
        // It doesn't answer.
    }
}

// --- The instrument

Search::XYZ Search::measure(short red, short green, short blue) {
    std::tie(_screen.block.red, _screen.block.green, _screen.block.blue) = std::tie(red, green, blue);
    _screen.DisplayPatchColor(true);
    // If the instrument writes nothing, the values stay NaN. NaN fails every comparison, so the
    // negated test below catches it, where Y < 0 would not.
    constexpr double unread = std::numeric_limits<double>::quiet_NaN();
    dYxy colour{unread, unread, unread, 0};
    _instrument.MeasureYxy(&colour, 1);
    if (!(colour.Y >= 0))
        throw TessaryDDC_NoReading;
    if (!(colour.y > 0))
        return {}; // darkness
    // From x, y and luminance to XYZ: 0.3, 0.25 and 100 give 120, 100 and 180.
    return {colour.x * colour.Y / colour.y, colour.Y, (1 - colour.x - colour.y) * colour.Y / colour.y};
}

void Search::findInstrument() {
    constexpr double leastContrast = 5; // that the dimmest monitor has
    // With black at 0.2 cd/m2, white must be above 1. An instrument that looks elsewhere or
    // repeats itself gives about the same value twice and fails.
    if (measureWhite()[1] <= leastContrast * measure(0, 0, 0)[1])
        throw TessaryDDC_OffScreen;
}

// --- White, by the gains. They work on the signal: each channel's light follows them by the monitor's gamma.

void Search::setWhite(double x, double y) {
    set({_now.brightness, {fullGain, fullGain, fullGain}});
    const std::array primaries{measure(255, 0, 0), measure(0, 255, 0), measure(0, 0, 255)};
    // The wanted white has luminance 1, unlike the measured ones. That does no harm: corrected()
    // divides by the largest gain, and a common factor drops out.
    const auto wanted = shares(primaries, {x / y, 1, (1 - x - y) / y});
    if (!(std::ranges::min(wanted) > 0))
        throw TessaryDDC_WhiteMissed; // out of reach, or the instrument sees something else
    for (int corrections = 0;; ++corrections) {
        const XYZ white = measureWhite();
        const double sum = white[0] + white[1] + white[2];
        const double error = std::max(std::abs(white[0] / sum - x), std::abs(white[1] / sum - y));
        const Controls better = corrected(white, primaries, wanted);
        // Also ends when rounding leaves the gains as they are, because another round would change
        // nothing. Whichever way it ends, the tolerance decides.
        if (error <= whiteAim || better == _now || corrections == mostCorrections) {
            if (error <= whiteTolerance)
                return;
            throw TessaryDDC_WhiteMissed;
        }
        set(better);
    }
}

// Each gain by what its channel lacks. The largest stays at its end, where it costs no light.
Search::Controls Search::corrected(const XYZ& white, const std::array<XYZ, 3>& primaries, const XYZ& wanted) const {
    const auto shown = shares(primaries, white);
    std::array<double, 3> gains;
    // If red shows 1 where 0.8 is wanted and the others are right, its gain goes from 255 to 255 *
    // 0.8^(1/2.2), about 230. The lower limit keeps a share of zero or less out of the division
    // and the power.
    for (int i = 0; i < 3; ++i)
        gains[i] = _now.gains[i] * std::pow(wanted[i] / std::max(shown[i], 1e-6), 1 / usualGamma);
    const double largest = std::ranges::max(gains);
    Controls result = _now;
    std::ranges::transform(gains, result.gains.begin(),
                           [=](double gain) { return std::lround(gain / largest * fullGain); });
    return result;
}

// --- Luminance, by the brightness: between two settings that enclose it, where the line through them says

double Search::luminanceAt(int brightness) {
    set({brightness, _now.gains});
    return measureWhite()[1];
}

void Search::setLuminance(double wanted) {
    int low = 0, high = fullBrightness;
    // If full brightness is not above the wanted luminance, the low end isn't measured and both
    // values are equal. The check at the end then takes full brightness or gives up.
    double atHigh = luminanceAt(high), atLow = atHigh > wanted ? luminanceAt(low) : atHigh;
    if (atHigh > wanted && atLow < wanted) {
        while (high - low > 1) {
            const double share = (wanted - atLow) / (atHigh - atLow);
            // With 50 cd/m2 at 0 and 250 at 100, a wish for 120 gives a share of 0.35 and so 35.
            // The clamp keeps the next setting strictly between the two, so the range shrinks each
            // time and the loop ends.
            const int next = std::clamp(int(std::lround(low + share * (high - low))), low + 1, high - 1);
            const double luminance = luminanceAt(next);
            (luminance > wanted ? high : low) = next;
            (luminance > wanted ? atHigh : atLow) = luminance;
            if (std::abs(luminance / wanted - 1) <= luminanceAim)
                return;
        }
    }
    // The monitor may still stand at the other setting, the one measured last, so the chosen one
    // is set again below.
    const bool isHigh = std::abs(atHigh - wanted) <= std::abs(atLow - wanted); // the nearer of the two
    if (std::abs((isHigh ? atHigh : atLow) / wanted - 1) > luminanceTolerance)
        throw TessaryDDC_LuminanceMissed;
    set({isHigh ? high : low, _now.gains});
}
