// Brightness and contrast, found by bisection with an instrument on the screen. One wrong reading leads a bisection
// astray for good, so each result is checked, and searched for again when it is in doubt.
#include "run/CalibrateThread.h"

#include "Pause.h"
#include "controller/DisplayController.h"

#include <cmath>

namespace calvera {
namespace {

constexpr int fullScale = 100;           // of both controls
constexpr double luminanceTolerance = 1; // cd/m2
constexpr int luminanceAttempts = 15;
constexpr int mostSearches = 4;
// A colour is no longer clipped when it is this much darker than at full contrast, in thousandths of a cd/m2.
constexpr double contrastClippingThreshold = 1500;
constexpr int lastContrastTrial = 14;
constexpr char noLuminance[] = "[LUMINANCE] Error measuring luminance.";

CVAL::RgbColorValue rgb(double red, double green, double blue) {
    return CVAL::RgbColorValue(std::vector{red, green, blue});
}

// A screen shows whole numbers only.
CVAL::RgbColorValue shownFor(const std::array<double, 3>& drive) {
    return rgb(std::round(drive[RED]), std::round(drive[GREEN]), std::round(drive[BLUE]));
}

// How much brighter the drives themselves are, on a usual panel.
double lostByRounding(const std::array<double, 3>& drive) {
    constexpr double shares[] = {0.23, 0.70, 0.07}, gamma = 2.2;
    double factor = 1;
    for (const eChannel channel : channels)
        factor += shares[channel] * (std::pow(drive[channel] / std::max(std::round(drive[channel]), 1.), gamma) - 1);
    return factor;
}

} // namespace

bool CalibrateThread::setDesiredLuminance(const White& white) {
    if (_controller.luminanceCalibrationEnabled)
        return runLuminance(_controller.target()->luminance, white);
    logMessage("[LUMINANCE] *** ignoring setDesiredLuminance() ***");
    return true;
}

// A result that misses the target is believed when the next search ends there too.
bool CalibrateThread::runLuminance(double candelas, const White& white) {
    watch(true);
    logPhase(Phase::CAL_SET_LUMINANCE);
    logMessage(text("[LUMINANCE] Target luminance = %1.", candelas));
    setLuminances(candelas, {});
    const auto isMet = [&](const Backlight& found) {
        return std::abs(found.luminance - candelas) <= luminanceTolerance;
    };
    std::optional<Backlight> found;
    for (int search = 0;; ++search) {
        step(search < mostSearches || logError("[LUMINANCE] The readings contradict each other."),
             Code::INSTRUMENT_BAD_READING);
        const auto before = std::exchange(found, findBrightness(candelas, white));
        if (!seesOnlyTheScreen(white, found->luminance))
            found.reset();
        else if (isMet(*found) || (before && std::abs(before->luminance / found->luminance - 1) < 0.02))
            break;
    }
    step(staysInItsPlace(white, found->brightness), Code::INSTRUMENT_BAD_READING);
    watch(false);
    setLuminances(candelas, found->luminance);
    if (isMet(*found)) {
        logMessage("[LUMINANCE] Luminance achieved is within tolerance.");
    } else if (found->brightness == fullScale && found->luminance < candelas) {
        return logError("[LUMINANCE] Maximum brightness could not achieve desired luminance.");
    } else {
        logPhase(Phase::CAL_WARN_LUMINANCE_ACCURACY);
        logMessage("[LUMINANCE] Warning: Target luminance was not achieved with desired accuracy.");
        pause(2000);
    }
    return true;
}

void CalibrateThread::setLuminances(double desired, std::optional<double> achieved) {
    const std::lock_guard lock(_mutex);
    _desiredLuminance = desired;
    _achievedLuminance = achieved;
}

// Leaves the monitor at the brightness that came nearest.
CalibrateThread::Backlight CalibrateThread::findBrightness(double candelas, const White& white) {
    const auto color = shownFor(white.drive);
    Backlight nearest{fullScale, INFINITY};
    int brightness = fullScale, low = 0, high = fullScale;
    for (int attempt = 0; attempt < luminanceAttempts; ++attempt) {
        setBrightness(brightness);
        const double luminance =
            lostByRounding(white.drive) * measure(color, Code::LUMINANCE_CANCELED, noLuminance).Y();
        const double excess = luminance - candelas;
        logMessage(text("[LUMINANCE] Brightness %1: Luminance = %2 (Difference from Target = %3).", brightness,
                        luminance, excess));
        if (std::abs(excess) < std::abs(nearest.luminance - candelas))
            nearest = {brightness, luminance};
        (excess > 0 ? high : low) = brightness;
        if (std::abs(excess) <= luminanceTolerance - white.uncertainty || high - low <= 1) {
            if (nearest.brightness == brightness)
                return nearest;
            // Measured once more: it may have been a wrong reading that came nearest.
            brightness = low = high = std::exchange(nearest, {fullScale, INFINITY}).brightness;
        } else {
            brightness += (excess > 0 ? -1 : 1) * (high - low) / 2;
        }
    }
    logError(text("[LUMINANCE] Could not set luminance after %1 attempts.", luminanceAttempts));
    throw MeasureException(Code::DEFAULT_LUMINANCE_FAILED);
}

// Not the code of a luminance that was missed: that one offers the user to go on with what was reached.
void CalibrateThread::setBrightness(int brightness) {
    step(_controller.sendBrightnessAndVerify(brightness), Code::DEFAULT_LUMINANCE_FAILED);
    if (auto& target = _controller.state.colorSpace)
        target->brightness = brightness;
}

// An instrument that was lifted, or that a lamp shines into, reads a black that doesn't follow the backlight.
bool CalibrateThread::seesOnlyTheScreen(const White& white, double luminance) {
    constexpr double leastContrast = 5;
    const double black = measure(rgb(0, 0, 0), Code::LUMINANCE_CANCELED, noLuminance).Y();
    return leastContrast * black < luminance && black < white.blackShare * luminance + luminanceTolerance / 2;
}

// One that slips during the search would find too bright a white, and the profile's readings wouldn't tell.
bool CalibrateThread::staysInItsPlace(const White& white, int brightness) {
    if (!white.brightest)
        return true;
    setBrightness(fullScale);
    const auto now = measure(shownFor(white.drive), Code::LUMINANCE_CANCELED, noLuminance);
    setBrightness(brightness);
    return areAlike(*white.brightest, now);
}

// The same white at the same brightness: no backlight changes that much while it warms up.
bool CalibrateThread::areAlike(const CVAL::YxyColorValue& white, const CVAL::YxyColorValue& again) {
    constexpr double warmingUp = 0.1, sameColour = 0.01;
    return (std::abs(again.Y() / white.Y() - 1) < warmingUp &&
            std::hypot(again.x() - white.x(), again.y() - white.y()) < sameColour) ||
           logError(text("The instrument has slipped: white was %1 cd/m2 and is %2.", white.Y(), again.Y()));
}

// The highest contrast at which neither white nor a primary is clipped. Each colour begins where the last one ended.
void CalibrateThread::runContrast() {
    watch(true);
    logPhase(Phase::CAL_SET_CONTRAST);
    _observer->setTargetCount(1);
    _observer->setTargetNumber(1);
    const int white = findMaxContrast(rgb(255, 255, 255), fullScale);
    const int red = findMaxContrast(rgb(255, 0, 0), white);
    const int green = findMaxContrast(rgb(0, 255, 0), red);
    const int blue = findMaxContrast(rgb(0, 0, 255), green);
    const int contrast = std::min({white, red, green, blue});
    logMessage(text("[CONTRAST] Contrast results: w=%1, r=%2, g=%3, b=%4. Setting contrast=%5.", white, red, green,
                    blue, contrast));
    step((_controller.sendContrastAndVerify(contrast) && _controller.state.setOptimumContrast(contrast)) ||
             logError("[CONTRAST] Failed to set optimum contrast level."),
         Code::SET_CONTRAST_FAILED);
    watch(false);
}

double CalibrateThread::luminanceAt(int contrast, const CVAL::RgbColorValue& color) {
    step(_controller.sendContrastAndVerify(contrast), Code::SET_CONTRAST_FAILED);
    return measure(color, Code::SET_CONTRAST_FAILED, "[CONTRAST] Error measuring contrast level.").Y();
}

int CalibrateThread::findMaxContrast(const CVAL::RgbColorValue& color, int start) {
    for (int search = 0; search < mostSearches; ++search)
        if (const auto contrast = searchContrast(color, start))
            return *contrast;
    logError("[CONTRAST] The readings contradict each other.");
    throw MeasureException(Code::INSTRUMENT_BAD_READING);
}

// Nothing, when the colour differs more at the result than one step below clipping can make it.
std::optional<int> CalibrateThread::searchContrast(const CVAL::RgbColorValue& color, int start) {
    constexpr double oneStepAtMost = 0.1;
    const double clipped = luminanceAt(fullScale, color);
    double luminance = 0;
    const auto clips = [&](int contrast, const QString& heading = {}) {
        luminance = luminanceAt(contrast, color);
        const double difference = std::trunc(std::abs(luminance - clipped) * 1000);
        logMessage(
            text("[CONTRAST] %1DeltaY = %2 (%3 - %4). ---------------------", heading, difference, luminance, clipped));
        return difference < contrastClippingThreshold;
    };
    if (!clips(start, text("[0] [1] Initial contrast level = %1. ", start))) {
        logMessage(text("[CONTRAST] Optimum contrast = %1.", start));
        return start;
    }

    int contrast = start, low = 0, high = start;
    bool down = true;
    for (int trial = 2; trial <= lastContrastTrial; ++trial) {
        step(high >= low, Code::CONTRAST_BOUNDS_CROSSED);
        (down ? high : low) = contrast;
        contrast += down ? -(contrast - low) / 2 - 1 : (high - contrast) / 2 + 1;
        if (contrast <= 0)
            break;
        logMessage(text("[CONTRAST] [%1] Set contrast = %2.", trial, contrast));
        down = clips(contrast);
        if (!down && std::abs(contrast - low) <= 1) {
            if (std::abs(luminance - clipped) > oneStepAtMost * clipped + contrastClippingThreshold / 1000)
                return std::nullopt;
            logMessage(text("[CONTRAST] [%1] Optimum contrast = %2.", trial, contrast));
            return contrast;
        }
    }
    logError("[CONTRAST] All contrast levels appear to clip the colors.");
    throw MeasureException(Code::SET_CONTRAST_FAILED);
}

} // namespace calvera
