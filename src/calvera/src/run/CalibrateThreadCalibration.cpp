// The two runs that put tables into the monitor: a full calibration, and sending a stored one.
#include "run/CalibrateThread.h"

#include "Pause.h"
#include "controller/DisplayController.h"
#include "run/Matching.h"

namespace calvera {
namespace {

constexpr int iterations = 2;

} // namespace

// The contrast is found at medium brightness, the patches are measured at the greatest, where the instrument sees the
// dark ones best; the backlight is then turned down to the target. That is done on the bare panel, with the drives that
// the new tables will give for white: former tables cannot be read out of a monitor, so nothing that may fail is left
// for the time after they have been replaced.
void CalibrateThread::runCalibration() {
    calibrationOpen();
    Matching matching;
    step(matching.init(_controller), Code::INIT_MATCHING_FAILED);

    setBacklight(
        "Default", "Setting Factory Default Luminance.", [this] { return _controller.sendFactoryDefaultLuminance(); },
        Code::DEFAULT_LUMINANCE_FAILED);
    pause(2000);
    if (_controller.isUsingContrastAdjustment())
        runContrast();
    step(!canceled(), Code::CONTRAST_CANCELED);
    setBacklight(
        "Max", "Setting Max Luminance.", [this] { return _controller.sendMaxLuminance(); }, Code::MAX_LUMINANCE_FAILED);

    White white{.uncertainty = 0.3}; // the monitor rounds the matrix
    if (_controller.demoPatches.isEmpty())
        measurePatches(matching, white);
    else
        step(matching.setMeasuredPatches(_controller.demoPatches) || logError("Error setting demo patches on"),
             Code::SET_PATCHES_FAILED);

    logPhase(Phase::CAL_BUILD_COLOR_TRANSFORM);
    step(matching.buildColorTransform(), Code::BUILD_TRANSFORM_FAILED);
    step(matching.getDriveOfWhite(_controller.lutCount(POST_LUT), white.drive), Code::GET_POSTLUT_FAILED);

    // Until a search has found better, a stored calibration holds the brightness that it was measured with.
    _controller.target()->brightness = _controller.constantBrightness ? _formerBrightness.value_or(100) : 100;
    const bool isBrightEnough = _controller.target()->nativeLuminance || setDesiredLuminance(white);
    if (!isBrightEnough)
        ask(&CalibrateThread::sgLuminanceMissed, Code::LUMINANCE_CANCELED);

    loadResults(matching);
    checkCanceled("before apply");
    step(_controller.sendApplyColorState(), Code::APPLY_COLOR_STATE_FAILED);
    _applied = true;
    step(isBrightEnough, Code::SET_LUMINANCE_FAILED);
}

void CalibrateThread::setBacklight(const char* name, const char* action, const std::function<bool()>& send,
                                   Code otherwise) {
    if (_controller.constantBrightness)
        return logMessage(text("%1: Calibrating with constant luminance.", name));
    step(!canceled(), Code::LUMINANCE_CANCELED); // the backlight takes its time
    logMessage(action);
    watch(true);
    step(send(), otherwise);
    step(!canceled(), Code::LUMINANCE_CANCELED);
    watch(false);
}

// The second round measures the first one's patches again, and those that the engine asks for after seeing them.
// The last one is the wanted white.
void CalibrateThread::measurePatches(Matching& matching, White& white) {
    double black = 0;
    std::optional<CVAL::YxyColorValue> panelsWhite;
    QList<CVAL::CalibrationPatch> patches;
    for (int iteration = 0; iteration < iterations; ++iteration) {
        step(matching.getTargetPatches(patches) || logError("Error getting target colors to measure."),
             Code::GET_TARGETS_FAILED);
        _observer->setTargetCount(patches.size());
        logTopic(LOG_REFRAX, text("Iteration %1 of %2.", iteration + 1, iterations));
        logTopic(LOG_REFRAX, text("Measuring %1 calibration patches...", patches.size()));
        watch(true);
        for (int number = 1; CVAL::CalibrationPatch & patch : patches) {
            // No frame is sent for minutes. Without the cable they would end in this failure.
            step(!_controller.connection().isLost() || logError("No connection."), Code::SEND_PRELUT_FAILED);
            _observer->setTargetNumber(number++);
            logPhase(iteration == 0 ? Phase::CAL_MEASURE_PATCHES_1 : Phase::CAL_MEASURE_PATCHES_2);
            patch.measurement = measure(patch.target, Code::MEASURE_PATCHES_FAILED, "Error measuring primary.");
            const double sum = patch.target.R() + patch.target.G() + patch.target.B();
            if (sum == 0)
                black = std::max(black, patch.measurement.Y());
            if (sum == 3 * 255) {
                if (!panelsWhite)
                    panelsWhite = patch.measurement;
                step(areAlike(*panelsWhite, patch.measurement), Code::INSTRUMENT_BAD_READING);
            }
        }
        watch(false);
        step(matching.setMeasuredPatches(patches) ||
                 logError(text("Error setting patches on iteration %1.", iteration)),
             Code::SET_PATCHES_FAILED);
    }
    const CVAL::YxyColorValue& last = patches.last().measurement;
    white.blackShare = black / std::max(last.Y(), 1.);
    if (!_controller.constantBrightness)
        white.brightest = last;
}

void CalibrateThread::loadResults(const Matching& matching) {
    CalibrationState& state = _controller.state;
    const auto fetch = [&](eLut stage) {
        return matching.getLuts(stage, _controller.lutCount(stage), state.tables[stage]) &&
               _controller.isFitToSend(state.tables[stage], stage);
    };
    step(fetch(PRE_LUT), Code::GET_PRELUT_FAILED);
    logPhase(Phase::CAL_LOAD_PRELUT_DATA);
    sendTables(PRE_LUT, state.tables[PRE_LUT]);

    std::vector<double> matrix;
    step(matching.getColorMatrix(matrix), Code::GET_MATRIX_FAILED);
    logPhase(Phase::CAL_LOAD_COLOR_MATRIX);
    step(_controller.sendColorMatrix(matrix), Code::SEND_MATRIX_FAILED);
    step(state.setColorMatrix(matrix), Code::MATRIX_STATE_FAILED);

    logPhase(Phase::CAL_LOAD_POSTLUT_DATA);
    step(fetch(POST_LUT), Code::GET_POSTLUT_FAILED);
    sendTables(POST_LUT, state.tables[POST_LUT]);
}

void CalibrateThread::runSendCalibration() {
    const CalibrationState& state = _controller.state;
    const auto announce = [](Phase phase) {
        logPhase(phase);
        pause(1000); // long enough to be read
    };
    calibrationOpen();
    checkCanceled("after open");

    announce(Phase::CAL_SET_LUMINANCE);
    step(_controller.target() && _controller.sendBrightnessAndVerify(state.colorSpace->brightness),
         Code::SET_LUMINANCE_FAILED);
    checkCanceled("after brightness");

    announce(Phase::CAL_SET_CONTRAST);
    step(state.optimumContrast() && _controller.sendContrastAndVerify(*state.optimumContrast()),
         Code::SET_CONTRAST_FAILED);
    checkCanceled("after contrast");

    announce(Phase::CAL_LOAD_COLOR_MATRIX);
    std::vector<double> matrix;
    step(state.colorMatrix(matrix) && _controller.sendColorMatrix(matrix), Code::SEND_MATRIX_FAILED);
    checkCanceled("after matrix");

    announce(Phase::CAL_LOAD_PRELUT_DATA);
    step(_controller.isFitToSend(state.tables[PRE_LUT], PRE_LUT), Code::PRELUT_STATE_FAILED);
    sendTables(PRE_LUT, state.tables[PRE_LUT]);

    announce(Phase::CAL_LOAD_POSTLUT_DATA);
    step(_controller.isFitToSend(state.tables[POST_LUT], POST_LUT), Code::POSTLUT_STATE_FAILED);
    sendTables(POST_LUT, state.tables[POST_LUT]);

    checkCanceled("before apply");
    logPhase(Phase::CAL_UPDATE_PIPELINE);
    step(_controller.sendApplyColorState(), Code::APPLY_COLOR_STATE_FAILED);
    _applied = true;
}

} // namespace calvera
