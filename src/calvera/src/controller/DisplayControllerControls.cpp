// Brightness and contrast: what was sent counts only when the monitor says so too.
#include "controller/DisplayController.h"

#include <algorithm>

namespace calvera {

struct DisplayController::Control {
    const char* name;
    bool (DisplayController::*send)(unsigned short);
    bool (DisplayController::*receive)(unsigned short&);
    bool settles;  // before it is read back
    double lowest; // what the monitor makes of anything below

    static const Control brightness, contrast;
};

const DisplayController::Control DisplayController::Control::brightness{
    "Brightness", &DisplayController::sendBrightness, &DisplayController::receiveBrightness, true, 0};
const DisplayController::Control DisplayController::Control::contrast{"Contrast", &DisplayController::sendContrast,
                                                                      &DisplayController::receiveContrast, false, 25};

bool DisplayController::sendBrightnessAndVerify(double value) {
    return sendAndVerify(Control::brightness, value);
}

bool DisplayController::receiveBrightnessAndRetry(double& value) {
    return receiveAndRetry(Control::brightness, value);
}

bool DisplayController::sendContrastAndVerify(double value) {
    if (isUsingContrastAdjustment())
        return sendAndVerify(Control::contrast, value);
    logMessage("Error Setting Contrast - Contrast setting not supported by this display");
    return false;
}

bool DisplayController::receiveContrastAndRetry(double& value) {
    if (isUsingContrastAdjustment())
        return receiveAndRetry(Control::contrast, value);
    logMessage("Error Receiving Contrast - Contrast setting not supported by this display");
    return false;
}

bool DisplayController::sendAndVerify(const Control& control, double value) {
    const QString label = text("send%1AndVerify(%2)", control.name, value);
    logMessage(label);
    if (!(value >= 0 && value <= 65535))
        return logError(text("%1 failed.", label));
    for (int attempt = 0; attempt < retryCount; ++attempt) {
        if (attempt > 0)
            logMessage(text("%1 retry --------------", label));
        if (!(this->*control.send)(static_cast<unsigned short>(value))) {
            logMessage(text("%1 failed.\n", label));
            continue;
        }
        if (!readCommandsEnabled)
            return true;
        if (control.settles)
            connection().settleCommand(ColorCalibrator::DELAY_FRAME);
        double received = 0;
        if (!receiveAndRetry(control, received))
            logMessage(text("%1: receive%2AndRetry() failed.\n", label, control.name));
        else if (received == value || received == std::max(value, control.lowest))
            return true;
        else
            logMessage(text("%1 failed. expected %2, received %3.\n", label, value, received));
    }
    return false;
}

bool DisplayController::receiveAndRetry(const Control& control, double& value) {
    for (int attempt = 0; attempt < retryCount; ++attempt) {
        try {
            if (unsigned short received = 0; (this->*control.receive)(received)) {
                value = received;
                return true;
            }
        } catch (const CalException& failure) {
            logLinkError(failure.message);
        }
        logMessage(text("receive%1AndRetry() retry --------------", control.name));
    }
    return false;
}

} // namespace calvera
