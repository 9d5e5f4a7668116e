/*
 * Runs one monitor operation at a time on its own thread and turns its outcome into one completion
 * code. begin() stores the request and starts run(), which goes through runOperation(), closes the
 * calibration and reports. step() and checkCanceled() leave an operation by throwing, and
 * runOperation() catches. Where a reading or a decision is needed, ask() emits a signal and sleeps
 * until proceed() or cancel() is called. _mutex guards what these calls share: the cancel code,
 * the waiting flag and the two luminances.
 */
#include "run/CalibrateThread.h"

#include "Pause.h"
#include "controller/DisplayController.h"

#include <QScopeGuard>
#include <cmath>

namespace calvera {
namespace {

constexpr int screenSettles = 1000; // ms between painting a colour and measuring it

bool copyIfKnown(const std::optional<double>& known, double& value) {
    value = known.value_or(value);
    return known.has_value();
}

} // namespace

void CalibrateThread::begin(eOperation operation, IMeasureObserver* observer, double luminance) {
    _operation = operation;
    _observer = observer;
    _targetLuminance = luminance;
    _applied = _presetSent = false;
    {
        // A cancel() from before this point is forgotten. _working is set before start(), so that
        // isWorking() and stop() see the run even before its thread gets going.
        const std::lock_guard lock(_mutex);
        _cancelCode.reset();
        _working = true;
    }
    start();
}

void CalibrateThread::proceed() {
    const std::lock_guard lock(_mutex);
    _waiting = false;
    _wake.notify_all();
}

// The first reason counts.
void CalibrateThread::cancel(int code) {
    const std::lock_guard lock(_mutex);
    if (!_cancelCode)
        _cancelCode = code;
    _wake.notify_all();
}

bool CalibrateThread::canceled() const {
    const std::lock_guard lock(_mutex);
    return _cancelCode.has_value();
}

void CalibrateThread::stop() {
    if (_working)
        cancel(Code::FAILED);
    // Needed even when _working is already false, because run() clears it before its last signal
    // and the thread may still be running then.
    wait();
}

bool CalibrateThread::desiredLuminance(double& candelas) const {
    const std::lock_guard lock(_mutex);
    return copyIfKnown(_desiredLuminance, candelas);
}

bool CalibrateThread::achievedLuminance(double& candelas) const {
    const std::lock_guard lock(_mutex);
    return copyIfKnown(_achievedLuminance, candelas);
}

void CalibrateThread::run() {
    int code = runOperation();
    // A cancel that comes when all is done has stopped nothing, and the application must know what the monitor holds.
    if (const std::lock_guard lock(_mutex); code != Code::SUCCESS && !_applied)
        code = _cancelCode.value_or(code);
    // The closing stands in the initialiser, so it takes place after a failure too; its own code
    // counts only when the operation succeeded.
    if (const int closing = calibrationClose(); code == Code::SUCCESS)
        code = closing;
    // A step that threw between watch(true) and watch(false) has left the watchdog on.
    watch(false);
    logPhase(Phase::CAL_EMPTY);
    _controller.connection().closeInhibited();
    _working = false;
    emit sgComplete(code);
}

// A MeasureException brings its own code. CalException and other standard exceptions end as
// FAILED, which run() replaces with the cancel code if there is one.
int CalibrateThread::runOperation() {
    try {
        step(_observer || logError("No measurement observers."), Code::NO_OBSERVER);
        switch (_operation) {
        case CALIBRATION:
            runCalibration();
            break;
        case LUMINANCE:
            step(runLuminance(_targetLuminance, {}), Code::SET_LUMINANCE_FAILED);
            break;
        case CONTRAST:
            runContrast();
            break;
        case SEND_CALIBRATION:
            runSendCalibration();
            break;
        default:
            step(logError(text("Undefined thread operation %1.", _operation)), Code::UNDEFINED_OPERATION);
        }
        return Code::SUCCESS;
    } catch (const MeasureException& failure) {
        logMessage(text("%1 exception, IMeasureObserver code = %2.",
                        _operation == SEND_CALIBRATION ? "sendCalibration" : "Calibration", failure.code));
        return failure.code;
    } catch (const CalException& failure) {
        logMessage(_operation == SEND_CALIBRATION ? text("sendCalibration: %1.", failure.message) : failure.message);
    } catch (const std::exception& failure) {
        logError(failure.what());
    }
    return Code::FAILED;
}

void CalibrateThread::step(bool succeeded, Code otherwise) {
    if (!succeeded)
        throw MeasureException(otherwise);
}

void CalibrateThread::checkCanceled(const char* where) {
    require(!canceled(), text("Canceled %1.", where));
}

void CalibrateThread::watch(bool enable) {
    if (std::exchange(_watched, enable) != enable)
        emit sgEnableMonitor(enable);
}

void CalibrateThread::calibrationOpen() {
    checkCanceled("before preset");
    logPhase(Phase::CAL_SET_PRESET);
    // Set before sending: a preset that fails half way may have changed the monitor, and
    // calibrationClose() must then try to put the former one back.
    _presetSent = true;
    step(_controller.sendCurrentPreset(), Code::SET_PRESET_FAILED);

    checkCanceled("before disable");
    logPhase(Phase::CAL_DISABLE_OSD);
    step(_controller.sendDisableControls(), Code::DISABLE_CONTROLS_FAILED);
    // Without read commands both former values stay empty, and calibrationClose() sends neither
    // back.
    if (_controller.readCommandsEnabled)
        rememberControls();

    checkCanceled("before init pipeline");
    logPhase(Phase::CAL_INIT_PIPELINE);
    step(_controller.sendInitializeColorState(), Code::INIT_COLOR_STATE_FAILED);

    checkCanceled("before uniformity");
    logPhase(Phase::CAL_SET_UNIFORMITY);
    step(_controller.sendUniformity(), Code::SET_UNIFORMITY_FAILED);
}

// A monitor that doesn't say how it is set could not be set back, and would fail in every later step, too.
void CalibrateThread::rememberControls() {
    double brightness = 0, contrast = 0;
    step(_controller.receiveBrightnessAndRetry(brightness), Code::DISABLE_CONTROLS_FAILED);
    _formerBrightness = brightness;
    if (!_controller.isUsingContrastAdjustment())
        return;
    step(_controller.receiveContrastAndRetry(contrast), Code::DISABLE_CONTROLS_FAILED);
    _formerContrast = contrast;
}

// A colour state that is still open belongs to a run that didn't get through. The former tables come back into force,
// and they are right only with the brightness and contrast that they were made for.
int CalibrateThread::calibrationClose() {
    // Taken out of the members, so that a later run can't send back values from this one.
    const auto brightness = std::exchange(_formerBrightness, {}), contrast = std::exchange(_formerContrast, {});
    int code = Code::SUCCESS;
    bool isAsBefore = !_applied;
    if (_controller.isColorStateOpen()) {
        if (!_controller.sendCloseColorState())
            code = Code::CLOSE_COLOR_STATE_FAILED;
        // &= doesn't stop at the first false, so after one failed restore the others are still
        // tried.
        if (_operation == SEND_CALIBRATION)
            isAsBefore &= _controller.restoreCurrentPreset();
        if (brightness)
            isAsBefore &= _controller.sendBrightnessAndVerify(*brightness);
        if (contrast)
            isAsBefore &= _controller.sendContrastAndVerify(*contrast);
    }
    if (_presetSent && !_applied) // the display's profile isn't for this preset
        isAsBefore &= _controller.formerPreset != ColorCalibrator::PRESET_NONE && _controller.restoreFormerPreset();
    _isAsBefore = isAsBefore && code == Code::SUCCESS;
    // Tried whatever failed before; an earlier code is kept.
    if (!_controller.sendEnableControls() && code == Code::SUCCESS)
        code = Code::ENABLE_CONTROLS_FAILED;
    return code;
}

void CalibrateThread::ask(void (CalibrateThread::*question)(), Code otherwise) {
    std::unique_lock lock(_mutex);
    step(!_cancelCode, otherwise);
    _waiting = true; // before the question, so that no answer can come too early
    // A slot that runs directly within the emit may call proceed() or cancel(). Both lock _mutex,
    // which would deadlock if it were still held here.
    lock.unlock();
    emit(this->*question)();
    lock.lock();
    // The condition is tested before sleeping, so an answer given during the emit isn't missed,
    // and a spurious wake-up goes back to sleep.
    _wake.wait(lock, [this] { return !_waiting || _cancelCode; });
    step(!_cancelCode, otherwise);
}

CVAL::YxyColorValue CalibrateThread::measure(const CVAL::RgbColorValue& target, Code otherwise, const char* failure) {
    CVAL::CalibrationPatch patch{target, CVAL::YxyColorValue()};
    auto unlessMeasured = qScopeGuard([=] { logError(failure); });
    {
        _observer->setMeasurement(&patch.measurement);
        _observer->setTarget(&patch.target);
        // Withdraws the target on every way out of this block, also when ask() throws.
        const auto noTarget = qScopeGuard([this] { _observer->setTarget(nullptr); });
        emit sgDisplay();
        pause(screenSettles);
        ask(&CalibrateThread::sgMeasure, otherwise);
    }
    const CVAL::YxyColorValue& measured = patch.measurement;
    // One NaN or infinity among the three makes the sum not finite, so a single test covers them
    // all.
    step(std::isfinite(measured.Y() + measured.x() + measured.y()), Code::INSTRUMENT_BAD_READING);
    unlessMeasured.dismiss();
    return measured;
}

void CalibrateThread::sendTables(eLut stage, const ChannelTables& tables) {
    for (const eChannel channel : channels)
        step(_controller.sendLut(stage, channel, tables[channel]),
             stage == PRE_LUT ? Code::SEND_PRELUT_FAILED : Code::SEND_POSTLUT_FAILED);
}

} // namespace calvera
