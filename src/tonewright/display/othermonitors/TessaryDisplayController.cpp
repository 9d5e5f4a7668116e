/*
 * Runs the adjustment from the application's side: it prepares the libraries, starts the
 * calibrator's thread and hands each reading over under the mutex they share. A request arrives as
 * a signal and is answered through measurementTaken(), which wakes the waiting library. Cancelling
 * or a failed instrument only makes the calibrator give up; the end still comes through
 * onFinished(), which stops the thread, so that startCalibration() can start it again.
 */
#include "display/othermonitors/TessaryDisplayController.h"

#include "colour/DisplayChanges.h"
#include "display/othermonitors/EizoUtil.h"
#include "display/othermonitors/MonitorPoint.h"
#include "foundation/Logger.h"
#include "foundation/MessageBox.h"

TessaryDisplayController::TessaryDisplayController(DisplayProfileOptionsInfo& options, const std::string& instrument)
    : BaseDisplayController(options, instrument) {
    using Calibrator = TessaryDDCCalibratorThread;
    // Makes the slot below run on the thread, while the calibrator's signals are queued to this
    // object's own.
    _calibrator.moveToThread(&_thread);
    connect(&_thread, &QThread::started, &_calibrator, &Calibrator::onPerformDDCCalibration);
    connect(&_calibrator, &Calibrator::sgTakeMeasurement, this, &TessaryDisplayController::onTakeMeasurement);
    connect(&_calibrator, &Calibrator::sgDeviceOffScreen, this, &TessaryDisplayController::sgDeviceOffScreen);
    connect(&_calibrator, &Calibrator::sgFinished, this, &TessaryDisplayController::onFinished);
    connect(&_screen, &CalTargetDisplayBulwark::sgDisplayPatchForDDC, this,
            &TessaryDisplayController::sgDisplayPatchForDDC);
    // A direct call from this side. Queued to the calibrator it would arrive only after the
    // library has returned, too late for whereItIs().
    connect(DisplayChanges::instance(), &DisplayChanges::changed, this,
            [this] { _calibrator.setPlace(monitorPoint(_options._displayId)); });
}

TessaryDisplayController::~TessaryDisplayController() {
    // Has to be first: the library may be waiting for a reading that nobody delivers while this
    // thread is blocked in wait().
    _calibrator.giveUp();
    _thread.quit();
    _thread.wait();
}

// Each time: monitors come and go, and the DDC library serves whichever controller has asked last.
bool TessaryDisplayController::initializeCalibration() {
    const int screen = _options._displayId;
    const QPoint point = monitorPoint(screen);
    // Done for the vendor's monitors too, since a run that fails there goes on over DDC/CI.
    const bool isDDCReady = TessaryDDCWrapper::tessaryDDCInit(&_screen, &_calibrator);
    return (EizoUtil::bridge().EizoIF_Init() && EizoUtil::getEizoDisplayIndex(screen) >= 0) ||
           (isDDCReady &&
            TessaryDDCWrapper::tessaryDDCCheckMonitor(point.x(), point.y()) == TessaryDDCWrapper::Status_Done);
}

void TessaryDisplayController::startCalibration() {
    Logger::display().message(QStringLiteral("TessaryDisplayController ::: startCalibration"));
    const int screen = _options._displayId;
    const short vendorIndex = EizoUtil::getEizoDisplayIndex(screen);
    // Before anything is adjusted, as these are the settings a failed run goes back to. If they
    // can't be saved, the user is warned and the run starts nevertheless.
    if (vendorIndex >= 0 && !EizoUtil::getInstance().saveSettings(screen, true))
        MessageBox::warning(nullptr, Customization::instance()->productName(),
                            tr("Failed to save the state of the display"));

    QList<double> white = _options.getWhitePointYxy();
    if (_options.isNativeWhitePoint() || white.size() != 3) {
        if (!_options.isNativeWhitePoint())
            Logger::display().fail(QStringLiteral("Dispatrol Failed to get white Yxy"));
        // Only the last two go into the run, where -1 stands for the monitor's own white. A chosen
        // white point that doesn't have three values ends up here as well.
        white = {1, -1, -1};
    }
    Logger::display().message(QStringLiteral("TessaryDisplayController ::: Starting Tessary DDC thread"));
    _hasInstrumentFailed = false;
    _calibrator.setPlace(monitorPoint(screen));
    _calibrator.startThread({vendorIndex, _options.targetLuminance(), white[1], white[2]});
    _thread.start();
}

void TessaryDisplayController::measurementTaken(const YKCT::MeasuredColorValue& value) {
    // MeasureYxy() holds this mutex from its request until it waits, so the wake-up can't come
    // before the wait.
    const QMutexLocker lock(&_measuring);
    DDCData::getInstance()->setMeasurementData(value);
    _measured.wakeAll();
}

void TessaryDisplayController::handleDeviceError() {
    // Lets onFinished() tell the instrument's failure from one of the monitor.
    _hasInstrumentFailed = true;
    _calibrator.giveUp();
}

bool TessaryDisplayController::isAsBefore() {
    const QPoint point = monitorPoint(_options._displayId);
    return !_calibrator.isVendorCalibration() && _status != TessaryDDCWrapper::Status_NoAnswer &&
           TessaryDDCWrapper::tessaryDDCCheckMonitor(point.x(), point.y()) == TessaryDDCWrapper::Status_Done;
}

void TessaryDisplayController::onFinished(bool failed, int status) {
    dropMeasurement();
    _thread.quit();
    // The thread must have ended: start() does nothing on one that is still running.
    _thread.wait();
    _status = status;
    // Ahead of the return below, so that a failed instrument doesn't leave the monitor half
    // adjusted.
    if (failed) // the next try begins with them, too
        EizoUtil::getInstance().putBackSettings();
    if (_hasInstrumentFailed)
        return emit sgMeasurementError(_instrumentError);
    const QMap<int, QString> failures{
        {TessaryDDCWrapper::Status_LuminanceMissed, tr("Could not achieve the desired luminance.")},
        {TessaryDDCWrapper::Status_WhiteMissed, tr("Could not achieve the desired white point.")},
        {TessaryDDCWrapper::Status_NoAnswer, tr("The display no longer answers.")},
    };
    // Empty for a status that isn't in the map, such as Status_OffScreen, which has its own
    // signal.
    _failure = failures.value(status);
    // False also when the vendor's library failed and DDC/CI then succeeded, as the run has lost
    // its vendor index by then.
    _options._useLinearVideoLuts = !failed && _calibrator.isVendorCalibration(); // the profile's go into the monitor
    if (_options._useLinearVideoLuts)
        EizoUtil::getInstance().saveSettings(_options._displayId, false);
    emit sgFinished(failed, status);
}

#include "moc_TessaryDisplayController.cpp"
