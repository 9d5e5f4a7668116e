/*
 * Waits in a thread of its own for one usable reading, while the instrument is driven from the
 * thread that the object lives in. Callbacks from the instrument change the flags under _mutex and
 * wake run(), which asks for a measurement by a queued call. After a reading the thread waits on
 * until allDone() or stop() ends it. onFinished() then stops listening and reports which way it
 * ended.
 */
#include "display/othermonitors/BulwarkMeasureThread.h"

#include "colour/MeasuredColorValue.h"
#include "display/measurement/Readings.h"
#include "foundation/Logger.h"
#include "instruments/DeviceController.h"

BulwarkMeasureThread::BulwarkMeasureThread(const std::string& instrument)
    : _instrument(instrument) {
    // finished() is sent from the ending thread; as the receiver lives in another, onFinished() is
    // queued there.
    connect(this, &QThread::finished, this, &BulwarkMeasureThread::onFinished);
}

BulwarkMeasureThread::~BulwarkMeasureThread() {
    // run() must have returned before the mutex and the condition are destroyed. A queued
    // onFinished() no longer arrives after that, so the destructor stops listening itself.
    allDone();
    wait();
    if (Controller* const instrument = controller())
        instrument->unRegisterDeviceControllerObserver(this);
}

BulwarkMeasureThread::Controller* BulwarkMeasureThread::controller() const {
    return Controller::sharedDeviceControllerWithName(_instrument);
}

// The instrument says at once how it stands, which may end the thread before it has begun.
void BulwarkMeasureThread::startThread() {
    if (isRunning())
        return;
    Logger::display().message(QStringLiteral("BulwarkMeasureThread::start()"));
    // Cleared before registering, or a stop reported during the registration would be lost.
    _isReady = _isWaiting = _isDone = _isStopped = false;
    _reading.reset();
    // Without an instrument the thread still starts, finds _isStopped set and ends at once, so the
    // caller gets sgFinished(true) as usual.
    if (Controller* const instrument = controller())
        instrument->registerDeviceControllerObserver(this);
    else
        stop();
    start();
}

// Instruments are spoken to on the GUI thread only.
void BulwarkMeasureThread::run() {
    QMutexLocker lock(&_mutex);
    while (!_isDone && !_isStopped) {
        if (_isReady && !_isWaiting && !_reading) {
            _isWaiting = true;
            QMetaObject::invokeMethod(this, &BulwarkMeasureThread::takeMeasurement, Qt::QueuedConnection);
        }
        // Gives up the mutex while asleep, so callbacks can get in. The loop tests the flags again
        // after every wake-up, also one without a cause.
        _changed.wait(&_mutex);
    }
}

void BulwarkMeasureThread::takeMeasurement() {
    Logger::display().message(QStringLiteral("BulwarkMeasureThread::measure()"));
    controller()->measure();
}

void BulwarkMeasureThread::allDone() {
    const QMutexLocker lock(&_mutex);
    _isDone = true;
    _changed.wakeAll();
}

void BulwarkMeasureThread::stop() {
    const QMutexLocker lock(&_mutex);
    _isStopped = true;
    _changed.wakeAll();
}

void BulwarkMeasureThread::onFinished() {
    if (Controller* const instrument = controller())
        instrument->unRegisterDeviceControllerObserver(this);
    emit sgFinished(_isStopped);
}

std::optional<YKCT::YxyColorValue> BulwarkMeasureThread::reading() const {
    const QMutexLocker lock(&_mutex);
    return _reading;
}

// --- From the instrument

void BulwarkMeasureThread::deviceControllerDidChangeStep(Controller* controller, int step) {
    // Handled before the lock is taken: QMutex is not recursive, and a step reported from within
    // runNextStep() would block on it. stop() below takes the same lock itself.
    if (step == CorvaneDevice::Step_Online)
        return controller->runNextStep();
    if (step == CorvaneDevice::Step_Offline || step == CorvaneDevice::Step_Error)
        return stop();
    const QMutexLocker lock(&_mutex);
    _isReady = step == CorvaneDevice::Step_MeasureSpots;
    _changed.wakeAll();
}

// One that can't be used is taken again.
void BulwarkMeasureThread::deviceControllerDidReceiveMeasurement(
    Controller*, const std::vector<CorvaneDevice::Measurement>& measurements) {
    Logger::display().message(QStringLiteral("BulwarkMeasureThread::received measurement()"));
    YKCT::MeasuredColorValue value;
    const bool isUsable =
        !measurements.empty() && Readings::add(measurements.front(), value) && Readings::complete(value);
    const QMutexLocker lock(&_mutex);
    if (isUsable)
        _reading = *Readings::yxy(value);
    // Cleared for an unusable reading too; run() then finds no reading and asks again, provided
    // the instrument is still ready.
    _isWaiting = false;
    _changed.wakeAll();
}

void BulwarkMeasureThread::deviceControllerDidReceiveError(Controller*, int errorCode) {
    Logger::display().fail(QStringLiteral("Error measuring with device. Error code : [%1]").arg(errorCode));
    stop();
}

void BulwarkMeasureThread::deviceControllerDidChangeMode(Controller*, const std::string&) {
    Logger::display().message(QStringLiteral("Device mode changed"));
    stop();
}

#include "moc_BulwarkMeasureThread.cpp"
