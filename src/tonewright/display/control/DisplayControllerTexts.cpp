// The library's phases and codes, in the user's words.
#include "display/control/DisplayController.h"

#include "display/control/DisplayDDCPageView.h"
#include "foundation/NumberText.h"
#include "records/CalibratedMonitors.h"

using Code = IMeasureObserver::eCompletion;
using Phase = IMessageObserver::ePhase;

// The table is built at each call, so the texts follow the translation installed at that moment. A
// code that isn't in it gets the text with its number at the end.
QString DisplayController::errorMessage(int code) {
    const QString powerCycle = tr("Power cycle the display, restart the application and try again.\n");
    // Already contains the advice to power cycle, so an entry that ends in link must not add it
    // again.
    const QString link =
        tr("Error communicating with the display.\nPlease verify the USB connection.\n\n") + powerCycle;
    const QString restart = tr("Please restart the application and try again.");
    const QString connect = tr("Please connect the device and try again.");
    // Entries without tr show the bare name of the code. SET_LUMINANCE_FAILED is one of them, but
    // handleCalibrationFailure puts its own question for that code and doesn't come here.
    const QMap<int, QString> texts{
        {Code::FAILED, tr("Calibration failed.")},
        {Code::SUCCESS, tr("Calibration successful")},
        {Code::NO_OBSERVER, tr("Could not initialize calibration.\n") + powerCycle},
        {Code::INIT_COLOR_STATE_FAILED, tr("Could not initialize the colorspace of the display.\n") + link},
        {Code::INIT_MATCHING_FAILED, tr("Could not initialize color matching library.")},
        {Code::APPLY_COLOR_STATE_FAILED, tr("Could not apply the colorspace to the display.\n") + powerCycle},
        {Code::CLOSE_COLOR_STATE_FAILED, tr("Could not close the colorspace to the display.\n") + powerCycle},
        {Code::DEFAULT_LUMINANCE_FAILED, tr("Could not set the display's default luminance.\n") + link},
        {Code::MAX_LUMINANCE_FAILED, tr("Could not set the display's maximum luminance.\n") + link},
        {Code::SET_LUMINANCE_FAILED, "SET_LUMINANCE_FAILED"},
        {Code::SET_CONTRAST_FAILED, tr("Could not set optimum contrast. Please set the monitor to a different preset, "
                                       "restart the application, and try again.")},
        {Code::CONTRAST_BOUNDS_CROSSED, tr("Measurement error while setting contrast.\n") + restart},
        {Code::MEASURE_PATCHES_FAILED, tr("Could not measure calibration color patches.\n") + restart},
        {Code::SET_PATCHES_FAILED, tr("Could not send measurements to the color matching library.")},
        {Code::BUILD_TRANSFORM_FAILED,
         tr("Could not build the color transforms.") + '\n' +
             tr("Please check that the instrument lies flat on the screen and that the display can show the chosen "
                "primaries and white point, then measure again.")},
        {Code::GET_PRELUT_FAILED, tr("Could not compute the input table data.")},
        {Code::SEND_PRELUT_FAILED, tr("Error sending the input table data to the display.\n") + link},
        {Code::GET_MATRIX_FAILED, tr("Could not compute the color matrix.")},
        {Code::SEND_MATRIX_FAILED, tr("Error sending the color matrix to the display.\n") + link},
        {Code::GET_POSTLUT_FAILED, tr("Could not compute the output table data.")},
        {Code::SEND_POSTLUT_FAILED, tr("Error sending the output table data to the display.\n") + link},
        {Code::INSTRUMENT_NOT_CONNECTED, tr("The measurement device is not connected.\n") + connect},
        {Code::INSTRUMENT_ERROR, tr("The measurement device encountered an error.\n") + connect},
        {Code::INSTRUMENT_BAD_READING,
         tr("The measurement device failed to take a measurement correctly. Please try again.")},
        {Code::GET_TARGETS_FAILED, tr("Could not get calibration patches from the color matching library.")},
        {Code::SET_PRESET_FAILED, tr("Could not set the display preset (CAL1 or CAL2).\n") + link},
        {Code::DISABLE_CONTROLS_FAILED, tr("Could not prepare the display for calibration.\n") + link},
        {Code::ENABLE_CONTROLS_FAILED, tr("Could not restore the display control settings.\n") + link},
        {Code::UNDEFINED_OPERATION, tr("Internal error: undefined thread operation.")},
        {Code::INIT_UNIFORMITY_FAILED, "INIT_UNIFORMITY_FAILED"},
        {Code::SET_UNIFORMITY_FAILED, "SET_UNIFORMITY_FAILED\n" + link},
        {Code::PRELUT_STATE_FAILED, "PRELUT_STATE_FAILED"},
        {Code::POSTLUT_STATE_FAILED, "POSTLUT_STATE_FAILED"},
        {Code::MATRIX_STATE_FAILED, "MATRIX_STATE_FAILED"},
        {Code::MEASUREMENT_TIMEOUT, tr("Timeout waiting for measurement.\n") + restart},
    };
    return texts.value(code, tr("Unknown error %1 occurred. Please restart the application and try again.").arg(code));
}

// True means that the calibration is not to go on, false that the user accepts the luminance
// achieved. The page turns the result round to decide between forward and back. SUCCESS gives true
// as well, without a box.
bool DisplayController::handleCalibrationFailure(QWidget* parent, int statusCode) {
    if (statusCode != Code::SET_LUMINANCE_FAILED) {
        if (statusCode != Code::SUCCESS)
            DisplayDDCPageView::tell(parent, QMessageBox::Critical, errorMessage(statusCode));
        return true;
    }
    // The question was already put during the run, by onLuminanceMissed. Its answer is used again
    // when the run ends with the same code, so the user isn't asked twice.
    if (_isLuminanceRefused)
        return *_isLuminanceRefused;
    double desired = 0, achieved = 0;
    // Both values are needed for the comparison. If either can't be had, the box says so in their
    // place but still offers the choice.
    const bool isKnown = _calibrator.desiredLuminance(desired) && _calibrator.achievedLuminance(achieved);
    const QString text = tr("Could not achieve the desired luminance.\n\n") +
                         (isKnown ? tr("Target Luminance:\t %1\nLuminance Achieved:\t %2")
                                        .arg(NumberText::plain(desired), NumberText::plain(achieved))
                                  : tr("Internal error.")) +
                         tr("\n\nClick OK to accept the luminance achieved and continue with measurements.\n\nClick "
                            "Cancel to cancel the "
                            "calibration process \n(Use the Display Settings page to set a new target luminance).");
    // Anything but OK is a refusal, also when the box is closed without a button.
    return DisplayDDCPageView::tell(parent, QMessageBox::Warning, text, QMessageBox::Ok | QMessageBox::Cancel) !=
           QMessageBox::Ok;
}

// Asked while the monitor still has its former tables. Either way the run ends with the code of a missed luminance.
void DisplayController::onLuminanceMissed() {
    // The stored answer has to be empty here, or handleCalibrationFailure would return the old one
    // without asking. It fills the answer in for the later call at the end of the run.
    _isLuminanceRefused = handleCalibrationFailure(_precalMessageObserver.view(), Code::SET_LUMINANCE_FAILED);
    // The cancel carries the luminance code and not CanceledByUser. That leads
    // handleCalibrationFailure past its first branch to the stored answer, where another code
    // would bring up an error box.
    if (*_isLuminanceRefused)
        _measureObserver.cancel(Code::SET_LUMINANCE_FAILED);
    else
        _measureObserver.acceptLuminance();
}

void DisplayController::updateMessage(int phase) {
    // Blocks come in the middle of loading a table. They have no text of their own, and would
    // replace the table's message with the one for an unexpected status.
    if (phase == Phase::CAL_LUT_DATA_BLOCK)
        return;
    // CAL_EMPTY is listed with an empty text so that it clears the message; left out, it would be
    // reported as unexpected.
    const QMap<int, QString> texts{
        {Phase::CAL_EMPTY, {}},
        {Phase::CAL_SET_CONTRAST, tr("Loading display contrast...")},
        {Phase::CAL_SET_LUMINANCE, tr("Loading display luminance...")},
        {Phase::CAL_LOAD_PRELUT_DATA, tr("Loading input gamma tables...")},
        {Phase::CAL_LOAD_COLOR_MATRIX, tr("Loading color matrix...")},
        {Phase::CAL_LOAD_POSTLUT_DATA, tr("Loading output gamma tables...")},
        {Phase::CAL_SET_PRESET, tr("Setting preset...")},
        {Phase::CAL_DISABLE_OSD, tr("Disable the on-screen display menus...")},
        {Phase::CAL_INIT_PIPELINE, tr("Initialize color pipeline...")},
        {Phase::CAL_SET_UNIFORMITY, tr("Loading uniformity...")},
        {Phase::CAL_UPDATE_PIPELINE, tr("Update color pipeline...")},
    };
    emit sgSendMessage(texts.value(phase, QStringLiteral("Load Calibration unexpected status = %1.").arg(phase)));
}

// Six phases of 5 and the matrix with 10 make 40, and 240 blocks of 0.248 add 59.52. A run that
// goes through each once thus ends at 99.52, just short of 100. Whoever changes a share or the
// number of blocks has to keep the sum within 100.
void DisplayController::updateProgress(int phase) {
    // In percent; the 240 blocks of the tables make up the rest.
    static const QMap<int, double> shares{
        {Phase::CAL_SET_PRESET, 5},         {Phase::CAL_DISABLE_OSD, 5},        {Phase::CAL_INIT_PIPELINE, 5},
        {Phase::CAL_SET_UNIFORMITY, 5},     {Phase::CAL_SET_LUMINANCE, 5},      {Phase::CAL_SET_CONTRAST, 5},
        {Phase::CAL_LOAD_COLOR_MATRIX, 10}, {Phase::CAL_LUT_DATA_BLOCK, 0.248},
    };
    // A phase without a share adds 0, so the last value is sent again. The total goes on from call
    // to call until sendCalibration sets it back to 0.
    _progressTotal += shares.value(phase);
    emit sgSendProgress(_progressTotal);
}

void DisplayController::onSendCalibrationFinished(int statusCode) {
    // Comes first, so that the observers are off the calibrator before anyone hears of the end and
    // perhaps sends again.
    detachSendObservers();
    // If merely the controls couldn't be enabled again, the calibration still counts as loaded and
    // is remembered. The signal below nevertheless reports an error with the code, since success
    // there means SUCCESS alone.
    if (statusCode == Code::SUCCESS || statusCode == Code::ENABLE_CONTROLS_FAILED) {
        rememberCalibration(_sentTo, _sentPreset);
    } else {
        noteFormerPreset(_sentTo);
        // The change noted by sendCalibration is taken back just when the monitor is as before.
        // After a run that broke off halfway it stays on record.
        if (isAsBefore())
            CalibratedMonitors::undoChange(_sentTo._displayHardwareId);
    }
    emit sgSendComplete(statusCode == Code::SUCCESS,
                        statusCode == Code::SUCCESS ? tr("Calibration loaded successfully.")
                        : statusCode == CanceledByUser
                            ? tr("Load canceled by user.")
                            : tr("Load Calibration error. Status code = %1.").arg(statusCode));
}

// The result tells whether name has been filled in. Native is answered here; for other white
// points the library decides both the name and the result.
bool DisplayController::whitePointName(QString& name) {
    if (!_calibrator.isWhitePointNative())
        return _calibrator.whitePointName(name);
    name = tr("Native");
    return true;
}

// False leaves name as it was, so the caller has to describe a luminance that isn't native by
// other means.
bool DisplayController::luminanceName(QString& name) {
    const bool isNative = _calibrator.isNativeLuminance();
    if (isNative)
        name = tr("Native");
    return isNative;
}

// Works like luminanceName: a name for the one curve known here, otherwise false and name
// untouched.
bool DisplayController::gammaName(QString& name) {
    const bool isSrgb = _calibrator.isGammaSrgb();
    if (isSrgb)
        name = QStringLiteral("sRGB");
    return isSrgb;
}
