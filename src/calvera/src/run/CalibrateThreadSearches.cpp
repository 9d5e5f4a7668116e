// Brightness and contrast, found by bisection with an instrument on the screen.
#include "run/CalibrateThread.h"

#include "Pause.h"
#include "controller/DisplayController.h"

#include <cmath>

namespace calvera {
namespace {

constexpr int fullScale = 100;           // of both controls
constexpr double luminanceTolerance = 1; // cd/m2
constexpr int luminanceAttempts = 15;
// A colour is no longer clipped when it is this much darker than at full contrast, in thousandths of a cd/m2.
constexpr double contrastClippingThreshold = 1500;
constexpr int lastContrastTrial = 14;

CVAL::RgbColorValue rgb(double red, double green, double blue) {
    return CVAL::RgbColorValue(std::vector{red, green, blue});
}

} // namespace

void CalibrateThread::setDesiredLuminance() {
    if (_controller.luminanceCalibrationEnabled)
        runLuminance(_controller.target()->luminance);
    else
        logMessage("[LUMINANCE] *** ignoring setDesiredLuminance() ***");
}

void CalibrateThread::runLuminance(double candelas) {
    watch(true);
    logPhase(Phase::CAL_SET_LUMINANCE);
    logMessage(text("[LUMINANCE] Target luminance = %1.", candelas));
    int brightness = fullScale, previous = 0, low = 0, high = fullScale;
    for (int attempt = 0; attempt < luminanceAttempts; ++attempt) {
        // Not the code of a luminance that was missed: that one offers the user to go on with what was reached.
        step(_controller.sendBrightnessAndVerify(brightness), Code::DEFAULT_LUMINANCE_FAILED);
        if (auto& target = _controller.state.colorSpace)
            target->brightness = brightness;

        const double luminance = measure(rgb(255, 255, 255), Code::SET_LUMINANCE_FAILED).Y();
        const double excess = luminance - candelas;
        {
            const std::lock_guard lock(_mutex);
            _desiredLuminance = candelas;
            _achievedLuminance = luminance;
        }
        logMessage(text("[LUMINANCE] Brightness %1: Luminance = %2 (Difference from Target = %3).", brightness,
                        luminance, excess));
        if (std::abs(excess) <= luminanceTolerance)
            return logMessage("[LUMINANCE] Luminance achieved is within tolerance.");
        if (brightness == previous) {
            logPhase(Phase::CAL_WARN_LUMINANCE_ACCURACY);
            logMessage("[LUMINANCE] Warning: Target luminance was not achieved with desired accuracy.");
            return pause(2000);
        }
        previous = brightness;
        if (excess > 0) {
            high = brightness;
            brightness -= (brightness - low) / 2;
        } else {
            step(brightness < high || logError("[LUMINANCE] Maximum brightness could not achieve desired luminance."),
                 Code::SET_LUMINANCE_FAILED);
            low = brightness;
            brightness += (high - brightness) / 2;
        }
    }
    step(logError(text("[LUMINANCE] Could not set luminance after %1 attempts.", luminanceAttempts)),
         Code::SET_LUMINANCE_FAILED);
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
    return measure(color, Code::SET_CONTRAST_FAILED).Y();
}

int CalibrateThread::findMaxContrast(const CVAL::RgbColorValue& color, int start) {
    const double clipped = luminanceAt(fullScale, color);
    const auto clips = [&](int contrast) {
        const double luminance = luminanceAt(contrast, color);
        const double difference = std::trunc(std::abs(luminance - clipped) * 1000);
        logMessage(text("[CONTRAST] DeltaY = %1 (%2 - %3). ---------------------", difference, luminance, clipped));
        return difference < contrastClippingThreshold;
    };
    logMessage(text("[CONTRAST] [0] [1] Initial contrast level = %1.", start));
    if (!clips(start)) {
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
            logMessage(text("[CONTRAST] [%1] Optimum contrast = %2.", trial, contrast));
            return contrast;
        }
    }
    logError("[CONTRAST] All contrast levels appear to clip the colors.");
    throw MeasureException(Code::SET_CONTRAST_FAILED);
}

} // namespace calvera
