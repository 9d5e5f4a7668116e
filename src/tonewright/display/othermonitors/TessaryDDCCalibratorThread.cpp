/*
 * Carries out one adjustment of a monitor on the calibrator's thread: through the vendor's bridge
 * if the run names one of its monitors, then over DDC/CI if that doesn't succeed. The library
 * calls block, and call back into MeasureYxy(), which signals for a reading and sleeps until the
 * other side has filled DDCData or given up. The mutex guards that reading and the monitor's
 * place, both of which change while a library is at work. startThread() and setPlace() have to
 * come before the thread starts.
 */
#include "display/othermonitors/TessaryDDCCalibratorThread.h"

#include "display/measurement/Readings.h"
#include "display/othermonitors/EizoUtil.h"
#include "foundation/Delay.h"
#include "foundation/Logger.h"

#include <QDeadlineTimer>

using Library = TessaryDDCWrapper;

DDCData* DDCData::getInstance() {
    static auto* const data = new DDCData; // a library may still be at work when the program ends
    return data;
}

void TessaryDDCCalibratorThread::startThread(const Run& run) {
    _run = run;
    // A run that was given up leaves this set. Without the reset the next one would end each
    // request for a reading at once.
    _isGivenUp = false;
}

void TessaryDDCCalibratorThread::setPlace(QPoint monitor) {
    const QMutexLocker lock(&_mutex);
    _place = monitor;
    _placed.wakeAll();
}

void TessaryDDCCalibratorThread::giveUp() {
    const QMutexLocker lock(&_mutex);
    // Set under the mutex, so that MeasureYxy() either sees it before asking or is already waiting
    // and gets woken. Both conditions are woken because the thread may be waiting for a reading or
    // for a new place.
    _isGivenUp = true;
    DDCData::getInstance()->reset();
    _measured.wakeAll();
    _placed.wakeAll();
}

// The request travels while the mutex is held, which only the wait releases: no answer comes too early.
int TessaryDDCCalibratorThread::MeasureYxy(dYxy* colour, short) {
    {
        const QMutexLocker lock(&_mutex);
        if (_isGivenUp)
            return 1;
        emit sgTakeMeasurement();
        _measured.wait(&_mutex);
        if (const YKCT::YxyColorValue* const reading = Readings::yxy(*DDCData::getInstance())) {
            colour->Y = reading->Y();
            colour->x = reading->x();
            colour->y = reading->y();
        } else {
            // The colour stays as the library passed it in, and the result is 1 all the same.
            Logger::display().fail(QStringLiteral("Failed to get Yxy color value from measurement"));
        }
    }
    // Outside the block above, so that nobody who needs the mutex is held up by the pause.
    Delay::sleep(200);
    return 1;
}

void TessaryDDCCalibratorThread::onPerformDDCCalibration() {
    Logger::display().message(QStringLiteral("Starting TessaryDDCCalibratorThread::onPerformDDCCalibration() Thread"));
    int status = _run.vendorIndex >= 0 ? performVendorCalibration() : Library::Status_NoMonitor;
    if (!Library::isDone(status) && !_isGivenUp) {
        // isVendorCalibration() reads this after the run: from here on the result counts as one of
        // DDC/CI.
        _run.vendorIndex = -1;
        const int ddcStatus = performDDCCalibration();
        // If DDC/CI finds no monitor, the vendor's failure says more: 5 from the bridge and 2 from
        // here give 5. Any other result of DDC/CI replaces the first.
        status = ddcStatus == Library::Status_NoMonitor ? status : ddcStatus;
    }
    if (status == Library::Status_OffScreen)
        emit sgDeviceOffScreen();
    emit sgFinished(!Library::isDone(status), status);
}

int TessaryDDCCalibratorThread::performVendorCalibration() {
    Ckfr_EizoIF_mac& bridge = EizoUtil::bridge();
    if (bridge.PreCalibrate(this, _run.vendorIndex, _run.luminance, _run.whiteX, _run.whiteY))
        return Library::Status_Done;
    using Bridge = Ckfr_EizoIF_mac;
    // Only a probe: the settings are thrown away, and a monitor that can't deliver them no longer
    // answers.
    if (YK_EIZO_SETTINGS settings; !bridge.SaveSettings(_run.vendorIndex, &settings))
        return Library::Status_NoAnswer;
    // White goes first: with WhiteMissed and TooDark both set, the white point is reported.
    if (bridge.GetError() & (Bridge::WhiteMissed | Bridge::GainsStuck))
        return Library::Status_WhiteMissed;
    const bool isLuminance = bridge.GetError() & (Bridge::TooBright | Bridge::TooDark | Bridge::LuminanceMissed);
    return isLuminance ? Library::Status_LuminanceMissed : Library::Status_None;
}

int TessaryDDCCalibratorThread::performDDCCalibration() {
    const auto whiteX = float(_run.whiteX), whiteY = float(_run.whiteY);
    int status = whereItIs(&Library::tessaryDDCCheckMonitor);
    Logger::display().message(
        QStringLiteral("DDC measurement thread: tessaryDDCCheckMonitor returned %1.").arg(status));
    if (status == Library::Status_Done)
        status = whereItIs([=](int x, int y) { return Library::tessaryDiscoverMonitor(x, y, whiteX, whiteY); });
    if (status != Library::Status_Done)
        return status;
    return whereItIs([=, this](int x, int y) {
        return Library::tessaryDoPrecalibration(x, y, float(_run.luminance), whiteX, whiteY);
    });
}

// The library may know before the application that the monitor has changed places.
int TessaryDDCCalibratorThread::whereItIs(const std::function<int(int x, int y)>& step) {
    constexpr int longest = 2000; // ms until the application hears of it
    QMutexLocker lock(&_mutex);
    for (;;) {
        const QPoint place = _place;
        // The step may call MeasureYxy(), which locks the same mutex: holding it here would be a
        // deadlock.
        lock.unlock();
        const int status = step(place.x(), place.y());
        lock.relock();
        if (status != Library::Status_NoMonitor)
            return status;
        const QDeadlineTimer end(longest);
        // If the place changed during the step, this doesn't wait at all and the step is repeated
        // there. Waking up without a new place goes on waiting, but no longer than the 2000 ms in
        // total.
        while (_place == place)
            if (_isGivenUp || !_placed.wait(&_mutex, end))
                return status;
    }
}

#include "moc_TessaryDDCCalibratorThread.cpp"
