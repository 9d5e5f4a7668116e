/*
 * Brings a backlight to a target luminance, one measurement at a time. Each step sets the
 * brightness or shows a patch and starts _settling, whose timeout calls onTakeMeasurement();
 * measurementTaken() then picks the next step from _phase. The first search aims at the user's
 * luminance. Unless the white point is native, the primaries and white are measured next and a
 * second search aims at a corrected luminance. A look at black closes a successful run.
 * initializeCalibration() must have found _service before a run starts, and endRun() leads back to
 * Idle.
 */
#include "display/othermonitors/AppleDisplayController.h"

#include "colour/RgbColorValue.h"
#include "display/measurement/Readings.h"
#include "display/othermonitors/MonitorPoint.h"
#include "foundation/Delay.h"
#include "foundation/Logger.h"
#include "foundation/NumberText.h"

#include <displaybrightness/brightness.h>

namespace {

constexpr double leastBrightness = 0.2, fullBrightness = 1;
constexpr double narrowest = 0.01;                     // interval that is worth halving
constexpr double coarsest = 0.1;                       // what a step of the backlight may miss the target by
// White must read more than this many times the luminance of black.
constexpr double leastContrast = 5;                    // that the dimmest display has
constexpr int backlightDelay = 2000, patchDelay = 200; // ms

} // namespace

AppleDisplayController::AppleDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument)
    : BaseDisplayController(options, instrument) {
    _settling.setSingleShot(true);
    connect(&_settling, &QTimer::timeout, this, &AppleDisplayController::onTakeMeasurement);
}

bool AppleDisplayController::initializeCalibration() {
    const QPoint point = monitorPoint(_options._displayId);
    _service = DisplayBrightnessFindService(point.x(), point.y());
    return _service || Logger::display().fail(QStringLiteral("_framebuffer NULL"));
}

void AppleDisplayController::startCalibration() {
    _failure.clear();
    // A result other than zero means that the brightness could not be read; full brightness is
    // then what gets put back.
    if (DisplayBrightnessGet(_service, &_brightnessBefore))
        _brightnessBefore = fullBrightness;
    search(Phase::FirstSearch, leastBrightness, _options._luminance);
}

// Every end of a run comes through here. False when there is none any more.
bool AppleDisplayController::endRun(bool putsBack) {
    // The phase turns Idle before anything else happens, so a second end, such as a cancel after
    // the finish, does nothing and sends no signal.
    if (std::exchange(_phase, Phase::Idle) == Phase::Idle)
        return false;
    _settling.stop();
    dropMeasurement();
    // True only if putting back was asked for and also worked.
    _isPutBack = putsBack && setBrightness(_brightnessBefore);
    return true;
}

void AppleDisplayController::finish(bool failed) {
    // A failed or cancelled run puts the former brightness back; a successful one keeps what it
    // found.
    if (endRun(failed))
        emit sgFinished(failed);
}

// --- The search: both ends, then halving

void AppleDisplayController::search(Phase phase, double from, double target) {
    _phase = phase;
    _search = Search::AtMinimum;
    // The lower end is measured first, then full brightness. That tells whether the target lies
    // between them before any halving.
    _brightness = _minimum = from;
    _maximum = fullBrightness;
    _target = target;
    adjustBrightnessAndMeasure();
}

void AppleDisplayController::adjustBrightnessAndMeasure() {
    if (!setBrightness(_brightness))
        return finish(true);
    _settling.start(Delay::scaled(backlightDelay));
}

bool AppleDisplayController::setBrightness(double brightness) {
    const int error = DisplayBrightnessSet(_service, float(brightness));
    return !error ||
           Logger::display().fail(
               QStringLiteral("IODisplaySetFloatParameter: Failed to set brightness to %1 of display %2 (error %3)")
                   .arg(brightness)
                   .arg(_options._displayId)
                   .arg(error));
}

// Takes the reading at _brightness and sets the next brightness or the outcome in _search. For a
// target of 120: 60 at 0.2 leads to 1; 400 there leads to 0.6; 250 there makes 0.6 the upper end
// and leads to 0.4.
void AppleDisplayController::computeNextBrightness(double luminance) {
    Logger& log = Logger::display();
    const bool isTooBright = luminance > _target;
    // Asked before the ends are judged, so a first reading of 121 for a target of 120 is a hit and
    // not "too low".
    if (std::abs(luminance - _target) < 2) {
        log.message(QStringLiteral("Target luminance achieved %1").arg(luminance));
        _search = Search::Reached;
    } else if (_search == Search::AtMinimum && isTooBright) {
        _failure =
            tr("Target luminance too low. The monitor can only go as low as %1").arg(NumberText::plain(luminance));
        _search = Search::Stopped;
    } else if (_search == Search::AtMinimum) {
        _search = Search::AtMaximum;
        _brightness = _maximum;
    } else if (_search == Search::AtMaximum && !isTooBright) {
        _failure =
            tr("Target luminance too high. The monitor can only go as high as %1").arg(NumberText::plain(luminance));
        _search = Search::Stopped;
    } else {
        // Reached from the upper end when that is too bright, and from each halving after it. The
        // brightness just measured becomes one end of the interval.
        _search = Search::Halving;
        (isTooBright ? _maximum : _minimum) = _brightness;
        _brightness = (_maximum + _minimum) / 2;
        // From 0.2 to 1 the interval is 0.8 wide; seven halvings make it 0.00625, which ends the
        // search even if no reading came within 2 of the target.
        if (_maximum - _minimum < narrowest) {
            log.message(
                QStringLiteral("Max Brightness (%1) very close to min brightness(%2)").arg(_maximum).arg(_minimum));
            _search = Search::Reached;
            // For a target of 120, a last reading of 110 misses by 8 % and is accepted; 105 misses
            // by 12.5 % and fails the run.
            if (std::abs(luminance / _target - 1) > coarsest) {
                _failure = tr("Could not achieve the desired luminance.");
                _search = Search::Stopped;
            }
        }
    }
    if (_search == Search::Stopped)
        log.message(_failure);
}

// --- What the white point will cost

void AppleDisplayController::startSecondPhase() {
    _phase = Phase::Primaries;
    _patches = _model.getPrimaryPatches();
    // White goes last for two reasons: measurementTaken() hands the last reading to
    // computeTargetLuminance() as the white, and the second search, which shows no patch itself,
    // then measures on white.
    _patches.append(YKCT::Patch());
    _patches.last().addTargetColor(YKCT::RgbColorValue(Qt::white));
    _patch = 0;
    showNextPatch();
}

void AppleDisplayController::showNextPatch() {
    YKCT::ColorValue* target = nullptr;
    YKCT::RgbColorValue* rgb = nullptr;
    if (_patches[_patch].targetColor(YK_RGB, target) && target->toRgb(rgb))
        emit sgDisplayPatchForDDC(int(rgb->R()), int(rgb->G()), int(rgb->B()));
    _settling.start(Delay::scaled(patchDelay));
}

void AppleDisplayController::computeTargetLuminance(const YKCT::MeasuredColorValue& white) {
    double reachable = 0;
    if (!_model.getTargetLuminance(white, &reachable)) {
        Logger::display().fail(QStringLiteral("Failed to compute Target luminance"));
        return finish(true);
    }
    // With 120 measured and 100 reachable after the correction, the factor is 1.2 and the new
    // target 144.
    const double luminance = Readings::xyz(white)->Y(), factor = luminance / reachable;
    Logger::display().message(
        QStringLiteral("Computed the new target luminance = %1; factor = %2").arg(luminance * factor).arg(factor));
    // Starts from the brightness that the first search ended with, as the light to be made up for
    // lies above it.
    search(Phase::SecondSearch, _brightness, luminance * factor);
}

// --- The instrument

// One that has slipped, or repeats itself, can seem to see the target. It doesn't see black.
void AppleDisplayController::lookForInstrument(double white) {
    _phase = Phase::LastLook;
    _reached = white;
    emit sgDisplayPatchForDDC(0, 0, 0);
    _settling.start(Delay::scaled(patchDelay));
}

void AppleDisplayController::measurementTaken(const YKCT::MeasuredColorValue& value) {
    if (_phase == Phase::Primaries) {
        _patches[_patch].setMeasuredColor(new YKCT::MeasuredColorValue(value)); // becomes the patch's
        if (++_patch < _patches.size())
            return showNextPatch();
        _model.setPrimariesMeasurements(_patches);
        return computeTargetLuminance(value);
    }
    const double luminance = Readings::xyz(value)->Y();
    if (_phase == Phase::LastLook) {
        // After a white of 120, black must read below 24. Otherwise the run ends with
        // sgDeviceOffScreen in place of sgFinished, and the former brightness is put back.
        if (luminance * leastContrast < _reached)
            finish(false);
        else if (endRun(true))
            emit sgDeviceOffScreen();
        return;
    }
    // A native white point needs no correction, so its first search leads straight to the last
    // look, as the second search does for other white points.
    computeNextBrightness(luminance);
    if (_search == Search::Stopped)
        finish(true);
    else if (_search != Search::Reached)
        adjustBrightnessAndMeasure();
    else if (_phase == Phase::FirstSearch && !_options.isNativeWhitePoint())
        startSecondPhase();
    else
        lookForInstrument(luminance);
}

void AppleDisplayController::handleDeviceError() {
    // An error that arrives after the run has ended is dropped here. With false, _isPutBack stays
    // false, which is right for a display that is left at full brightness.
    if (!endRun(false))
        return;
    setBrightness(fullBrightness); // to look for the fault by
    Logger::display().fail(QStringLiteral("Measurement Error: %1").arg(_instrumentError));
    emit sgMeasurementError(_instrumentError);
}

#include "moc_AppleDisplayController.cpp"
