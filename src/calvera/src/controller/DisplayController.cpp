/*
 * Opens a monitor's controller and ties together its link, its worker thread and a watchdog timer.
 * A factory creates and opens the controller; start() then holds off the closing of the link and
 * hands the run to the worker, whose signals reach the attached observer. Each finished
 * measurement restarts the timer, and if none comes in time the run is cancelled. Other operations
 * use idle() to keep out of a run's way.
 */
#include "controller/DisplayController.h"

#include "Manufacturers.h"
#include "controller/NorvikDisplayController.h"
#include "log/Logger.h"

#include <QCoreApplication>

namespace calvera {

// Throws on an unknown maker instead of returning null. The ID may stand anywhere in the name and
// in either case, so "nvq27" is accepted.
DisplayController::Pointer DisplayController::createController(const QString& manufacturer) {
    require(manufacturer.toUpper().contains(EDID_MANUFACTURER_ID_NORVIK),
            text("Unknown display manufacturer '%1'.", manufacturer));
    Pointer controller(new NorvikDisplayController);
    // Monitors are opened on short-lived threads; the watchdog needs one that goes on.
    if (QCoreApplication::instance())
        controller->moveToThread(QCoreApplication::instance()->thread());
    return controller;
}

DisplayController::Pointer DisplayController::factory(const QString& manufacturer, int index) {
    logMessage(text("DisplayController::factory('%1', index=%2)", manufacturer, index));
    Pointer controller = createController(manufacturer);
    // With fakeOpen the controller is handed out without open() being called. One that fails to
    // open is retired on return, and the caller gets null.
    return linkSettings.fakeOpen || controller->open(index) ? std::move(controller) : nullptr;
}

// Unlike the factory by index, this one ignores fakeOpen, and the monitor must really open.
DisplayController::Pointer DisplayController::factory(const QString& manufacturer, const QString& serialNumber) {
    logMessage(text("DisplayController::factory('%1', '%2')", manufacturer, serialNumber));
    Pointer controller = createController(manufacturer);
    return controller->open(serialNumber) ? std::move(controller) : nullptr;
}

bool DisplayController::notSupported(std::source_location where) {
    return logError("This operation does not apply to the selected display.", where);
}

DisplayController::DisplayController(std::unique_ptr<DisplayConnection> link)
    : _displayConnection(std::move(link))
    , _connection(_displayConnection.get())
    , _calibrateThread(*this)
    , _monitorTimer(this) {
    // As a child the thread object moves along when createController() moves the controller to
    // another thread; the timer has its parent from the constructor for the same reason.
    _calibrateThread.setParent(this);
    Logger::getInstance()->attach(&_calibrateThread);
    // 40 seconds, counted anew from each refresh.
    _monitorTimer.setInterval(40000);
    connect(&_monitorTimer, &QTimer::timeout, this, &DisplayController::onMonitorTimeout);
    connect(&_calibrateThread, &CalibrateThread::sgEnableMonitor, this, &DisplayController::onEnableMonitor);
}

DisplayController::~DisplayController() = default;

// Before any destructor runs, since the worker calls the subclass.
void DisplayController::Retire::operator()(DisplayController* controller) const {
    // detach() stops the worker only if an observer is attached; the stop() after it covers a
    // controller without one.
    controller->detach();
    controller->_calibrateThread.stop();
    // Back to the real link first, or the close() below would reach the loopback and leave the
    // monitor open.
    controller->detachLoopback();
    if (controller->isOpen())
        controller->close();
    // A QObject has to be deleted on its own thread, so from elsewhere this is left to that
    // thread's event loop.
    if (controller->thread() == QThread::currentThread())
        delete controller;
    else
        controller->deleteLater();
}

// Only the pointer in use is switched. The real link stays owned and as open as it was, ready for
// detachLoopback().
bool DisplayController::attachLoopback(IMessageObserver* observer) {
    _loopbackConnection.attach(observer);
    _connection = &_loopbackConnection;
    return true;
}

bool DisplayController::detachLoopback() {
    _loopbackConnection.detach();
    _connection = _displayConnection.get();
    return true;
}

// During a run the link puts the closing off, and the run frees the monitor's controls itself.
bool DisplayController::close() {
    if (!_calibrateThread.isWorking()) {
        // A run that has finished its work may still be ending its thread, so that is awaited
        // before anything is sent. The result below is the link's alone; a failure to free the
        // controls doesn't show in it.
        _calibrateThread.wait();
        sendEnableControls();
    }
    return connection().close();
}

// Sends the whole frame again after each failure, at most retryCount times in all and without a
// pause in between.
bool DisplayController::faultTolerantWrite(const Bytes& frame, const QString& label) {
    for (int attempt = 0; attempt < retryCount; ++attempt) {
        if (connection().writeLiteral(frame, label))
            return true;
        logMessage(text("%1 retry ----------------", label));
    }
    logMessage(text("%1 failed.", label));
    return false;
}

bool DisplayController::matchSerialNumber(const QString& wanted) {
    QString found;
    if (!getSerialNumber(found))
        return false;
    logLinkMessage(text("Serial number '%1', found '%2'.", wanted, found));
    // Part of the number is enough: "123" matches a monitor that reports "A1234".
    if (found.contains(wanted))
        return true;
    logLinkMessage(text("Could not match display serial number '%1'.", wanted));
    return false;
}

bool DisplayController::attach(IMeasureObserver* observer) {
    // Attaching the same observer again succeeds without connecting anew, since doubled
    // connections would deliver each signal twice. Null is refused.
    if (!observer || observer == _measureObserver)
        return observer;
    // Asked before detach(), which would otherwise stop a run in progress.
    if (!idle())
        return false;
    detach();
    _measureObserver = observer;
    observer->setThread(&_calibrateThread);
    connect(&_calibrateThread, &CalibrateThread::sgDisplay, observer, &IMeasureObserver::display);
    connect(&_calibrateThread, &CalibrateThread::sgMeasure, observer, &IMeasureObserver::measure);
    connect(&_calibrateThread, &CalibrateThread::sgLuminanceMissed, observer, &IMeasureObserver::luminanceMissed);
    connect(&_calibrateThread, &CalibrateThread::sgComplete, observer, &IMeasureObserver::complete);
    connect(observer, &IMeasureObserver::sgRefreshMonitor, this, &DisplayController::onRefreshMonitor);
    return true;
}

bool DisplayController::detach() {
    if (!_measureObserver)
        return false;
    // The worker must have stopped before the observer forgets it and the signals are cut, or it
    // could go on waiting for a measurement that can no longer arrive.
    _calibrateThread.stop();
    _measureObserver->leaveThread();
    _calibrateThread.disconnect(_measureObserver);
    _measureObserver->disconnect(this);
    _measureObserver.clear();
    return true;
}

// A cancelled run counts as idle, but its end is awaited here, so the call can block for a while.
// After true, no worker is running.
bool DisplayController::idle() {
    if (_calibrateThread.isWorking() && !_calibrateThread.canceled())
        return logError("The display is busy.");
    _calibrateThread.wait();
    return true;
}

bool DisplayController::start(CalibrateThread::eOperation operation, double luminance) {
    // Stricter than idle(): a run that is cancelled but still working is refused too, not waited
    // for.
    if (_calibrateThread.isWorking())
        return logError("The display is busy.");
    _calibrateThread.wait();
    if (operation == CalibrateThread::CALIBRATION && !target())
        return false;
    // Set before the worker begins, so that a close() in the run's first moments is already put
    // off.
    connection().inhibitClose(true);
    _calibrateThread.begin(operation, _measureObserver, luminance);
    return true;
}

bool DisplayController::lutProgress(float& fraction) const {
    // Copied once, so that a change by another thread can't bring a zero between the test and the
    // division. 300 of 1200 gives 0.25; without a transfer the fraction is left untouched.
    const int total = _lutTotal;
    if (total > 0)
        fraction = float(_lutSent) / total;
    return total > 0;
}

// Only another preset in between makes the monitor load this one again.
bool DisplayController::restoreCurrentPreset() {
    const eDisplayPreset preset = currentPreset;
    // sendCurrentPreset() takes its preset from this member, hence the detour. Only the second
    // sending decides the result.
    currentPreset =
        preset == ColorCalibrator::PRESET_CAL1 ? ColorCalibrator::PRESET_CAL2 : ColorCalibrator::PRESET_CAL1;
    sendCurrentPreset();
    currentPreset = preset;
    return sendCurrentPreset();
}

// Sends the former preset while currentPreset keeps its value for later. With no former preset, or
// the same one, nothing is sent and that counts as success.
bool DisplayController::restoreFormerPreset() {
    if (formerPreset == ColorCalibrator::PRESET_NONE || formerPreset == currentPreset)
        return true;
    const eDisplayPreset preset = std::exchange(currentPreset, formerPreset);
    const bool isSent = sendCurrentPreset();
    currentPreset = preset;
    return isSent;
}

void DisplayController::onEnableMonitor(bool enable) {
    logMessage(text("DisplayController::onEnableMonitor(%1)", enable));
    // Equal values mean that the timer is already in the wanted state. That is only logged, and a
    // running countdown isn't restarted.
    if (enable == _monitorTimer.isActive()) {
        logError(enable ? "Warning: Monitor already enabled." : "Warning: Monitor already disabled.");
    } else if (enable) {
        logMessage("start monitor...");
        _monitorTimer.start();
    } else {
        logMessage("stop monitor.");
        _monitorTimer.stop();
    }
}

void DisplayController::onRefreshMonitor() {
    // A measurement that arrives after the run's end must not start the watchdog again.
    if (!_monitorTimer.isActive())
        return;
    logMessage("DisplayController::onRefreshMonitor() " + QString(40, '>'));
    _monitorTimer.start();
}

void DisplayController::onMonitorTimeout() {
    logError("DisplayController::onMonitorTimeout() " + QString(40, '*'));
    // The timer repeats by itself, so it is stopped before the cancel to keep it from firing
    // again.
    onEnableMonitor(false);
    _calibrateThread.cancel(IMeasureObserver::MEASUREMENT_TIMEOUT);
}

} // namespace calvera
