#include "display/measurement/BaseDisplayController.h"

#include "display/measurement/Readings.h"
#include "foundation/Logger.h"

#include <QDebug>
#include <QThread>

BaseDisplayController::BaseDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument)
    : BaseDeviceView(nullptr, instrument)
    , _options(options)
    , _instrumentName(instrument) {}

BaseDisplayController::~BaseDisplayController() = default;

bool BaseDisplayController::processMeasurement(const CorvaneDevice::Measurement& measurement,
                                               YKCT::MeasuredColorValue& value) {
    return Readings::add(measurement, value) && Readings::complete(value);
}

bool BaseDisplayController::handleCalibrationFailure(QWidget*, int) {
    Logger::display().error(sourceLocation(), QStringLiteral("<handleCalibrationFailure not yet implemented>"));
    return true;
}

void BaseDisplayController::onSendCalibrationFinished(int statusCode) {
    qDebug() << statusCode;
}

// --- The instrument

void BaseDisplayController::attachInstrument() {
    _isInstrumentLost = false;
    BaseDeviceView::attachInstrument();
}

void BaseDisplayController::instrumentStateChanged(DisplayInstrument::eState state) {
    if (state == DisplayInstrument::Offline)
        loseInstrument();
}

void BaseDisplayController::instrumentFailed(int) {
    loseInstrument();
}

// One that is unplugged may also report an error.
void BaseDisplayController::loseInstrument() {
    if (!std::exchange(_isInstrumentLost, true))
        QMetaObject::invokeMethod(this, &BaseDisplayController::handleDeviceError, Qt::QueuedConnection);
}

void BaseDisplayController::handleDeviceError() {
    if (_worker) {
        _worker->quit();
        _worker->wait();
    }
    emit sgDeviceOffScreen();
}

#include "moc_BaseDisplayController.cpp"
