/*
 * Passes colours and readings between the application, which shows and measures, and the worker,
 * which waits. The worker lends pointers to its target and measurement; the application copies the
 * target, and done() writes the reading through the other pointer and lets the worker proceed. The
 * mutex guards these pointers and the link to the thread.
 */
#include "log/Log.h"
#include "run/CalibrateThread.h"

using namespace calvera;

// Here, so that the library holds the one description of each type that the application catches or derives from.
CalException::~CalException() = default;
MeasureException::~MeasureException() = default;
IMessageObserver::~IMessageObserver() = default;

bool IMeasureObserver::target(CVAL::RgbColorValue& value) {
    const std::lock_guard lock(_mutex);
    if (_target)
        value = *_target;
    return _target;
}

// The worker takes the target away when it has its measurement, so a reading that nobody asked for goes nowhere.
bool IMeasureObserver::done(CVAL::YxyColorValue& measured) {
    std::unique_lock lock(_mutex);
    // A reading that arrives after a cancel is dropped, and counts as success so that it isn't
    // logged as an error.
    if (_thread && _thread->canceled())
        return true;
    if (const char* missing = !_thread        ? "No thread connection."
                              : !_target      ? "Target has not been set."
                              : !_measurement ? "Measurement has not been set."
                                              : nullptr) {
        lock.unlock();
        return logError(missing);
    }
    *_measurement = measured;
    // Put together before proceed() and under the lock, since afterwards the worker may withdraw
    // the target that it reads.
    const QString line = text("Target RGB, Measurement Yxy = %1\t%2\t%3\t\t%4\t%5\t%6", _target->R(), _target->G(),
                              _target->B(), measured.Y(), measured.x(), measured.y());
    _thread->proceed();
    lock.unlock();
    logMessage(text("done: %1.", line));
    logTopic(LOG_REFRAX, line);
    emit sgRefreshMonitor();
    return true;
}

void IMeasureObserver::cancel(unsigned int code) {
    // The lock lasts as long as the if statement, so the error below is logged without it.
    if (const std::lock_guard lock(_mutex); _thread)
        return _thread->cancel(code);
    logError("No thread connection.");
}

void IMeasureObserver::acceptLuminance() {
    if (const std::lock_guard lock(_mutex); _thread)
        _thread->proceed();
}

// Null is allowed here and withdraws the target, whereas setMeasurement() and setThread() refuse
// it and keep what they have.
bool IMeasureObserver::setTarget(CVAL::RgbColorValue* target) {
    const std::lock_guard lock(_mutex);
    _target = target;
    return true;
}

bool IMeasureObserver::setMeasurement(CVAL::YxyColorValue* measurement) {
    const std::lock_guard lock(_mutex);
    if (measurement)
        _measurement = measurement;
    return measurement;
}

bool IMeasureObserver::setThread(CalibrateThread* thread) {
    const std::lock_guard lock(_mutex);
    if (thread)
        _thread = thread;
    return thread;
}

// The only way to clear the thread, used once the worker has been stopped.
void IMeasureObserver::leaveThread() {
    const std::lock_guard lock(_mutex);
    _thread = nullptr;
}
