/*
 * Takes one reading at a time from the display instrument for a controller that adjusts a monitor.
 * A request waits as Wanted until the instrument is Ready and the page has a place, turns to Sent
 * when the measurement is started, and goes back to None before measurementTaken or
 * measurementFailed hears of it. Results and losses of the instrument come in through queued
 * calls, so that its own call has returned before anything reacts to it. A reading is repeated
 * when the display's curves could not be kept or the page has moved meanwhile.
 */
#include "display/measurement/BaseDisplayController.h"

#include "binding/Measurement.h"
#include "colour/MeasuredColorValue.h"
#include "display/control/DisplayDDCPageView.h"
#include "display/measurement/DisplayUtility.h"
#include "display/measurement/Readings.h"
#include "foundation/Delay.h"
#include "foundation/Logger.h"

#include <QDebug>
#include <QThread>
#include <QTimer>

#include <algorithm>

BaseDisplayController::BaseDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument)
    : BaseDeviceView(nullptr, instrument)
    , _options(options)
    , _instrumentName(instrument) {
    // The smallest channel is 255 only if all three are: 255, 255, 254 gives 254 and doesn't count
    // as white.
    connect(this, &BaseDisplayController::sgDisplayPatchForDDC, this,
            [this](int red, int green, int blue) { _isWhiteShown = std::min({red, green, blue}) == 255; });
}

BaseDisplayController::~BaseDisplayController() = default;

bool BaseDisplayController::processMeasurement(const CorvaneDevice::Measurement& measurement,
                                               YKCT::MeasuredColorValue& value) {
    return Readings::add(measurement, value) && Readings::complete(value);
}

bool BaseDisplayController::handleCalibrationFailure(QWidget* parent, int) {
    DisplayDDCPageView::tell(parent, QMessageBox::Warning,
                             _failure.isEmpty() ? DisplayDDCPageView::generalFailure() : _failure);
    return true;
}

void BaseDisplayController::onSendCalibrationFinished(int statusCode) {
    qDebug() << statusCode;
}

// --- The instrument

void BaseDisplayController::attachInstrument() {
    _isInstrumentLost = false;
    _instrumentError = 0;
    _isWhiteShown = true; // by the page
    _white.reset();
    BaseDeviceView::attachInstrument();
}

void BaseDisplayController::instrumentStateChanged(DisplayInstrument::eState state) {
    if (state == DisplayInstrument::Offline)
        loseInstrument();
    measureWhenReady();
}

void BaseDisplayController::instrumentFailed(int code) {
    _instrumentError = code;
    loseInstrument();
}

// One that is unplugged may also report an error.
void BaseDisplayController::loseInstrument() {
    // The second loss finds the flag already set and queues nothing.
    if (!std::exchange(_isInstrumentLost, true))
        QMetaObject::invokeMethod(this, &BaseDisplayController::handleDeviceError, Qt::QueuedConnection);
}

void BaseDisplayController::handleDeviceError() {
    // quit() ends only the thread's event loop, and wait() blocks without a time limit, so the
    // worker must be able to return by itself. The signal goes out when it no longer runs.
    if (_worker) {
        _worker->quit();
        _worker->wait();
    }
    emit sgDeviceOffScreen();
}

// --- Readings

void BaseDisplayController::onTakeMeasurement() {
    _reading = Reading::Wanted;
    measureWhenReady();
}

void BaseDisplayController::measureWhenReady() {
    // Changes of the instrument's state lead here too, so a call without an open request, or with
    // one already sent, must do nothing.
    if (_reading != Reading::Wanted)
        return;
    switch (_instrument.state()) {
    case DisplayInstrument::Ready:
        _place = DisplayStepView::currentPlace();
        if (!_place) { // yet
            measureLater();
            return emit sgWaiting();
        }
        // Set before the measurement is started, since take() ignores whatever arrives in another
        // state.
        _reading = Reading::Sent;
        return measureNextPatch();
    case DisplayInstrument::Calibrate: // on its white tile
    case DisplayInstrument::WrongPosition:
        _reading = Reading::None;
        return measurementFailed();
    // The request stays Wanted, so the next change of state picks it up again.
    case DisplayInstrument::Failed: // still, from the run before
        return _instrument.retry();
    default:
        break;
    }
}

void BaseDisplayController::measureLater() {
    constexpr int settlingMilliseconds = 250;
    // take() comes here with Sent, which measureWhenReady would ignore. If the request is dropped
    // before the timer fires, the late call finds None and ends.
    _reading = Reading::Wanted;
    QTimer::singleShot(Delay::scaled(settlingMilliseconds), this, &BaseDisplayController::measureWhenReady);
}

// Once the instrument's own call has returned, since a run may end with this reading.
void BaseDisplayController::deviceControllerDidReceiveMeasurement(
    Controller*, const std::vector<CorvaneDevice::Measurement>& measurements) {
    QMetaObject::invokeMethod(this, [=, this] { take(measurements); }, Qt::QueuedConnection);
}

void BaseDisplayController::take(const std::vector<CorvaneDevice::Measurement>& measurements) {
    if (_reading != Reading::Sent)
        return; // somebody has pressed its button
    if (!DisplayUtility::keepCurves(_options._displayId)) {
        measureLater();
        return emit sgDisturbed();
    }
    // The result belongs to the place where the page was when it was asked for, so one from before
    // a move is thrown away and measured anew.
    if (_place != DisplayStepView::currentPlace())
        return measureLater();
    // Must come before the two callbacks: they may ask for the next reading at once, and clearing
    // afterwards would wipe out that request.
    _reading = Reading::None;
    YKCT::MeasuredColorValue value(IlluminationMode_Emissive, nullptr);
    if (!measurements.empty() && processMeasurement(measurements.front(), value) && Readings::yxy(value)) {
        if (_isWhiteShown)
            _white = *Readings::xyz(value);
        return measurementTaken(value);
    }
    Logger::display().fail(QStringLiteral("Error with measurement data"));
    measurementFailed();
}

#include "moc_BaseDisplayController.cpp"
