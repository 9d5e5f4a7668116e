/*
 * Connects a page with a measuring instrument and paints the colours to be measured. While
 * attached, the page observes the instrument's controller and passes its steps and modes to
 * _instrument, which answers through instrumentStateChanged(). Derived pages show a colour with
 * displayColor() and ask for its reading with measureNextPatch().
 */
#include "display/measurement/BaseDeviceView.h"

#include "display/measurement/Readings.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"
#include "instruments/DeviceController.h"
#include "widgets/QxtConfirmationMessage.h"
#include "widgets/ScreenPatchesPainter.h"

BaseDeviceView::BaseDeviceView(ScreenPatchesPainter* painter, const std::string& instrument, QWidget* parent)
    : QWidget(parent)
    , _instrument(instrument, [this](DisplayInstrument::eState state) { instrumentStateChanged(state); })
    , _painter(painter) {}

BaseDeviceView::~BaseDeviceView() {
    // Named with its class because overrides in derived classes can no longer be reached from this
    // destructor.
    BaseDeviceView::detachInstrument();
}

// --- The instrument

void BaseDeviceView::setInstrumentName(const std::string& name) {
    if (name == _instrument.name())
        return;
    // Detaching needs the controller of the old name, so it comes before the change. The page
    // stays detached until attachInstrument() is called again.
    detachInstrument();
    _instrument.setName(name);
}

void BaseDeviceView::attachInstrument() {
    if (_isAttached)
        return;
    if (Controller* const instrument = _instrument.controller()) {
        _isAttached = true;
        instrument->registerDeviceControllerObserver(this);
    } else {
        // _isAttached stays false here, so a later call looks for the instrument again.
        _instrument.follow(CorvaneDevice::Step_Offline);
    }
}

void BaseDeviceView::detachInstrument() {
    if (!_isAttached)
        return;
    _isAttached = false;
    _instrument.controller()->unRegisterDeviceControllerObserver(this);
    _instrument.forget();
}

void BaseDeviceView::deviceControllerDidChangeStep(Controller*, int step) {
    _instrument.follow(step);
}

void BaseDeviceView::deviceControllerDidChangeMode(Controller*, const std::string&) {
    _instrument.followMode();
}

void BaseDeviceView::deviceControllerDidFinishCalibration(Controller* controller, bool, int errorCode) {
    // After a calibration without error the controller goes on by itself; with an error code
    // nothing is started here.
    if (!errorCode)
        controller->runNextStep();
}

void BaseDeviceView::deviceControllerDidReceiveError(Controller*, int errorCode) {
    // Queued, so the failure is handled after the controller's callback has returned. The page may
    // be detached by then, hence the test inside, and Qt drops the call if the page is gone.
    QMetaObject::invokeMethod(
        this,
        [=, this] {
            if (_isAttached)
                instrumentFailed(errorCode);
        },
        Qt::QueuedConnection);
}

// --- Measuring

void BaseDeviceView::displayColor(const QColor& color) {
    _color = color;
    if (_painter)
        _painter->startPainting(true);
    // Unlike update(), this paints before it returns, so the new colour doesn't wait for the event
    // loop.
    repaint();
}

void BaseDeviceView::measureNextPatch() {
    if (!_instrument.controller()) {
        Logger::display().error(sourceLocation(), QStringLiteral("BaseDeviceView:: Could not find Device Controller"));
        return;
    }
    Logger::display().message(QStringLiteral("BaseDeviceView:: Sending command to measure"));
    _instrument.measure();
}

bool BaseDeviceView::processMeasurements(const CorvaneDevice::Measurement& measurement,
                                         YKCT::MeasuredColorValue& value) {
    return Readings::add(measurement, value);
}

bool BaseDeviceView::showFlatMessage(QxtConfirmationMessage* message, const QPoint& position) {
    message->move(position);
    return message->exec() == QMessageBox::Ok;
}

#include "moc_BaseDeviceView.cpp"
