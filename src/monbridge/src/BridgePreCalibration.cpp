// Luminance by the brightness control and white by the gains, before a profile is measured.

#include "ControlLibrary.h"
#include "Truncated.h"

#include <monbridge/bridge.h>
#include <monbridge/colourmaths.h>

#include <cstdarg>
#include <memory>
#include <optional>

namespace {

// The fine bound serves the steps towards a luminance, which is itself judged to 3 %: a reading
// still drifting by that much could decide it wrongly.
constexpr double coarseSettling = 0.03, fineSettling = 0.015; // relative change of Y between two readings
// The first is relative to the target, the second an absolute distance in x and in y.
constexpr double luminanceTolerance = 0.03, whiteTolerance = 0.0025;
constexpr int mostSettlingPasses = 10, mostLuminanceCorrections = 20, mostWhiteCorrections = 50;

struct CalibrationMode {
    int input;
    EM_ColorMode mode;
    const char* name;
};

// Input 21 gets EM_CM_CGCAL2; an input that is not in the table gets EM_CM_CAL.
CalibrationMode calibrationModeFor(int input) {
    constexpr CalibrationMode modes[] = {
        {20, EM_CM_CGCAL1, "EM_CM_CGCAL1"}, {21, EM_CM_CGCAL2, "EM_CM_CGCAL2"}, {30, EM_CM_CGCAL3, "EM_CM_CGCAL3"}};
    const auto found = std::ranges::find(modes, input, &CalibrationMode::input);
    return found != std::end(modes) ? *found : CalibrationMode{input, EM_CM_CAL, "EM_CM_CAL"};
}

// Without a file each line is dropped, so a log that can't be opened doesn't stop a calibration.
// Its fail returns false for the caller to pass on and leaves the error word alone.
class Log {
public:
    explicit Log(std::FILE* file)
        : _file(file) {}

    __attribute__((format(printf, 2, 3))) void line(const char* format, ...) const {
        if (!_file)
            return;
        std::va_list arguments;
        va_start(arguments, format);
        std::vfprintf(_file.get(), format, arguments);
        va_end(arguments);
        std::fputc('\n', _file.get());
    }
    bool fail(const char* text) const {
        line("%s", text);
        return false;
    }

private:
    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Close> _file;
};

// The signal at which an sRGB monitor shows this chromaticity. More than 1 counts: it is what has to be taken back.
std::array<double, 3> signalOf(double x, double y) {
    // With Y fixed at 1 the result depends on the chromaticity alone, so a wanted and a measured
    // white can be compared whatever their luminance.
    const dYxy colour{1, x, y, 0};
    std::array<double, 3> XYZ, RGB;
    Yxy2XYZ(&colour, XYZ.data());
    XYZ2RGBNoScale(XYZ.data(), RGB.data());
    return RGB;
}

// Nothing for a reading that is no white, as when the instrument has failed.
std::optional<YK_EIZO_SETTINGS::Gains> corrected(YK_EIZO_SETTINGS::Gains gains, const dYxy& white, double x, double y) {
    const auto wanted = signalOf(x, y), shown = signalOf(white.x, white.y);
    // Written so that a NaN luminance is turned down too. The second test keeps the divisors below
    // above 0.
    if (!(white.Y > 0) || std::ranges::min(shown) <= 0)
        return {};
    for (int i = 0; i < 3; ++i)
        gains[i] = truncated<int>(gains[i] * (wanted[i] / shown[i]));
    return gains;
}

} // namespace

bool Ckfr_EizoIF_base::fail(Error error) {
    // Errors add up, so NotSettled can stand beside the failure that follows it.
    _error |= error;
    return false;
}

// Takes readings until two in a row differ by no more than the tolerance: 98 after 100 is a change
// of about 0.02, settled for the coarse bound but not for the fine one. The colour holds the last
// reading compared, even on failure, which settled() relies on. Without a calibrator it is left
// untouched.
bool Ckfr_EizoIF_base::MeasureAndSettle(dYxy* colour, double tolerance) {
    if (!_calibrator)
        return false;
    dYxy before{};
    _calibrator->MeasureYxy(&before, 1);
    *colour = before;
    int passes = 0;
    for (double change = 1; change > tolerance && passes < mostSettlingPasses; ++passes) {
        _calibrator->MeasureYxy(colour, 1);
        change = std::abs(1 - before.Y / colour->Y);
        // This reading is what the next pass compares with, so each pass costs two measurements.
        _calibrator->MeasureYxy(&before, 1);
    }
    return passes < mostSettlingPasses || fail(NotSettled);
}

// A reading that doesn't settle is noted in the error word, and used.
dYxy Ckfr_EizoIF_base::settled(double tolerance) {
    dYxy colour{};
    MeasureAndSettle(&colour, tolerance);
    return colour;
}

// The chord method: the line between both ends of the range tells each step.
bool Ckfr_EizoIF_base::SetLuminance(short index, double luminance) {
    const Log log(OpenLogFile("Eizo-SetLuminance.txt"));
    const EM_Device monitor = device(index);
    int minimum = 0, maximum = 0;
    if (!_calibrator || !CONTROL_DONE(EM_GetBrightnessRange, monitor, &minimum, &maximum))
        return log.fail("Returning Error");

    // Sets the brightness, gives the monitor time to follow and reads until the light settles; a
    // reading taken sooner would belong to the setting before.
    const auto luminanceAt = [&](int setting, double tolerance) {
        CONTROL(EM_SetBrightness, monitor, setting); // a refusal shows in the reading
        MilliSecSleep(pause);
        return settled(tolerance).Y;
    };
    const double brightest = luminanceAt(maximum, coarseSettling), darkest = luminanceAt(minimum, coarseSettling);
    // In steps of brightness per cd/m2: a range of 0 to 100 that spans 50 to 300 cd/m2 gives 0.4.
    const double slope = (maximum - minimum) / (brightest - darkest);
    log.line("Inside Set Luminance Function: Monitor Index[%d]", index);
    log.line("max[%8.4f] min[%8.4f] target[%8.4f] slope[%8.4f]", brightest, darkest, luminance, slope);
    if (luminance > brightest || luminance < darkest) {
        _error = luminance > brightest ? TooBright : TooDark;
        // The search for the darkest end left the monitor at its minimum, so a target that is too
        // bright needs the maximum set again. The monitor ends as near to the target as it can
        // get.
        CONTROL(EM_SetBrightness, monitor, luminance > brightest ? maximum : minimum);
        return log.fail("Returning Error");
    }

    // With a slope of 0.4, a darkest of 50 and a target of 120 this gives 28. If that measures
    // 112, the miss is about 0.07 and the next step adds 3.
    int setting = minimum + truncated<short>((luminance - darkest) * slope + 0.5);
    double measured = luminanceAt(setting, fineSettling);
    const auto miss = [&] { return std::abs(1 - measured / luminance); };
    int corrections = 0;
    while (!(miss() <= luminanceTolerance) && corrections < mostLuminanceCorrections) { // NaN is a miss
        setting += truncated<short>((luminance - measured) * slope + 0.5);
        if (setting < 0 || setting > maximum)
            return fail(setting < 0 ? TooDark : TooBright);
        measured = luminanceAt(setting, fineSettling);
        log.line("correction[%d] test[%8.4f] target[%8.4f] measured[%8.4f]", ++corrections, miss(), luminance,
                 measured);
    }
    if (corrections == mostLuminanceCorrections) {
        log.line("Returning Error");
        return fail(LuminanceMissed);
    }
    log.line("Returning No Error");
    return true;
}

// Fixed-point iteration: each gain is multiplied by the ratio of the wanted to the measured signal.
bool Ckfr_EizoIF_base::SetColorTemperature(short index, double x, double y) {
    const Log log(OpenLogFile("Eizo-SetColorTemperature.txt"));
    dYxy white{};
    for (int correction = 0;; ++correction) {
        const bool isFirstSetting = correction == 0;
        // Read back in each round, so that a correction starts from the gains the monitor really
        // holds, which may be scaled or rounded. It also renews the maximum that SetRGBGains
        // needs.
        if (!GetRGBGains(index))
            return log.fail("Failed to read the RGB settings from the display. May not be supported.");
        if (isFirstSetting) {
            // Later rounds use the reading taken at the end of the round before.
            white = settled(coarseSettling);
            log.line(" Starting with Measured x[%8.4f] y[%8.4f]", white.x, white.y);
        }
        const auto gains = corrected(_gains, white, x, y);
        if (!gains)
            break;
        _targetGains = *gains;
        const auto [red, green, blue] = *gains;
        log.line("rSet[%3d] gSet[%3d] bSet[%3d]", red, green, blue);
        // Gains within 1 of the present ones can bring no further progress. The first round is
        // exempt: a monitor that already shows the wanted white gets much the same gains again and
        // has to reach the check of its white below.
        if (!isFirstSetting && std::ranges::equal(*gains, _gains, [](int a, int b) { return std::abs(a - b) <= 1; })) {
            log.line("Settings not changing rSet[%3d] gSet[%3d] bSet[%3d]", red, green, blue);
            return fail(GainsStuck);
        }
        if (!SetRGBGains(index))
            return log.fail(isFirstSetting ? "Failed to setting the RGB guns for the display. May not be supported."
                                           : "Failed to set the RGB guns for the display. May not be supported.");

        white = settled(coarseSettling);
        const double dx = std::abs(x - white.x), dy = std::abs(y - white.y);
        log.line(" Measured x[%8.4f] y[%8.4f]", white.x, white.y);
        log.line(" delta x[%8.4f] delta y[%8.4f]", dx, dy);
        if (correction > mostWhiteCorrections)
            break;
        // For a target of 0.3127 and 0.3290, a reading of 0.3145 and 0.3310 is off by 0.0018 and
        // 0.0020 and ends the search.
        if (dx <= whiteTolerance && dy <= whiteTolerance)
            return true;
    }
    log.line("Failed to achieve color temp.");
    return fail(WhiteMissed);
}

bool Ckfr_EizoIF_base::PreCalibrate(CGenericCalibrator* calibrator, short index, double luminance, double x, double y) {
    _error = 0;
    // Kept after the return for the other measuring operations, so the calibrator has to outlive
    // their use.
    _calibrator = calibrator;
    const Log log(OpenLogFile("Eizo-PreCalibrate.txt"));
    YK_EIZO_SETTINGS original, overwritten;
    // The result is not needed: what couldn't be read keeps its flag false, or its colour mode at
    // -1, and is passed over when restoring.
    SaveSettings(index, &original);

    int input = 0;
    CONTROL(EM_GetInputSource, device(index), &input);
    const CalibrationMode calibration = calibrationModeFor(input);
    CONTROL(EM_SetColorMode, device(index), calibration.mode);
    log.line("Setting color mode to %s", calibration.name);
    SaveSettings(index, &overwritten); // that mode may hold an earlier calibration
    // The profile's tables will replace these: it must not be measured through any others.
    const bool isLinear = SetInternalLUTsLinear(index);

    // The gains change the luminance, so it is set once more after them.
    const auto setLuminance = [&] { return !(luminance > 0) || SetLuminance(index, luminance); };
    // Each step runs only if those before it succeeded. A luminance that is not above 0 counts as
    // reached, and a white needs both x and y above 0 to be set.
    if (isLinear && SetSaturationContrast(index) && setLuminance() &&
        (!(x > 0 && y > 0) || (SetColorTemperature(index, x, y) && setLuminance())))
        return true;

    // The calibration mode gets back its own contents first. The original settings come last, so
    // that the monitor ends in the mode it was found in.
    for (const YK_EIZO_SETTINGS* settings : {&overwritten, &original})
        if (settings->colorMode >= 0)
            RestoreSettings(index, settings);
    return log.fail("Failed to set luminance or color temperature. Restoring originals.");
}
