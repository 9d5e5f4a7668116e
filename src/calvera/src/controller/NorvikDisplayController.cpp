#include "controller/NorvikDisplayController.h"

#include "controller/NorvikFrames.h"
#include "link/NorvikDisplayConnection.h"

#include <QStringList>

namespace calvera {

using namespace norvik;

namespace {

constexpr std::size_t serialNumberLength = 11;

std::unique_ptr<DisplayConnection> newLink() {
    auto link = std::make_unique<NorvikDisplayConnection>();
    link->setClockSpeedI2C(DisplayController::linkSettings.clockSpeedKHz);
    if (DisplayController::linkSettings.latencyTimer > 0)
        link->latencyTimer = DisplayController::linkSettings.latencyTimer;
    link->setRetryCount(10000);
    return link;
}

void requireSize(bool fits, const char* subject, std::size_t expected, const Bytes& reply) {
    require(fits, text("Bad %1 reply: expected %2 bytes, got %3.", subject, expected, reply.size()));
}

} // namespace

NorvikDisplayController::NorvikDisplayController()
    : DisplayController(newLink()) {}

bool NorvikDisplayController::open(int index) {
    logMessage(text("Opening index %1...", index));
    if (unsigned short opened = index; connection().open(index, opened)) {
        logMessage(text("Open(%1) succeeded.", opened));
        return true;
    }
    logMessage(text("Open(%1) failed.", index));
    connection().close();
    return false;
}

bool NorvikDisplayController::open(const QString& serialNumber) {
    ColorCalibrator::Indexes indexes;
    if (!connection().scan(indexes))
        return logError("No Norvik displays available.");
    QStringList others;
    for (const unsigned short index : indexes) {
        if (unsigned short opened = 0; !connection().open(index, opened)) {
            logError(text("Error opening Norvik display index %1.", index));
        } else if (QString found; getSerialNumber(found)) {
            if (found == serialNumber)
                return true;
            others << text("'%1'", found);
        }
        connection().close();
    }
    return logError(
        text("No Norvik display has a serial number matching '%1': Checked { %2 }.", serialNumber, others.join(", ")));
}

bool NorvikDisplayController::send(const Bytes& payload, const QString& label) {
    return faultTolerantWrite(frame(payload), label);
}

bool NorvikDisplayController::sendAndSettle(const Bytes& payload, const QString& label) {
    if (!send(payload, label))
        return false;
    connection().settleCommand(ColorCalibrator::DELAY_STATE);
    return true;
}

bool NorvikDisplayController::readReply(Bytes& reply, const QString& label) {
    return connection().read(datMonitorAddress, reply, label);
}

bool NorvikDisplayController::query(const Bytes& payload, const char* label, int attempts,
                                    const std::function<void(const Bytes&)>& take) {
    while (attempts-- > 0) {
        try {
            Bytes reply;
            require(send(payload, label), text("WRITE %1 failed.", label));
            require(readReply(reply, label), text("READ %1 reply failed.", label));
            take(reply);
            return true;
        } catch (const CalException& failure) {
            logLinkError(failure.message);
            logLinkMessage("retry ------------------------");
        }
    }
    return false;
}

bool NorvikDisplayController::sendDisableControls() {
    if (_controlsDisabled)
        return true;
    logMessage("sendDisableControls()");
    _controlsDisabled = sendAndSettle({datCommand0, LOCK_CONTROLS}, "sendDisableControls");
    return _controlsDisabled || logError("sendDisableControls() failed.");
}

bool NorvikDisplayController::sendEnableControls() {
    logMessage(_controlsDisabled ? "sendEnableControls()" : "controls already enabled");
    _controlsDisabled = _controlsDisabled && !send({datCommand0, UNLOCK_CONTROLS}, "sendEnableControls");
    return !_controlsDisabled || logError("sendEnableControls() failed.");
}

bool NorvikDisplayController::sendControl(unsigned char code, const char* name, unsigned short value) {
    return sendDisableControls() &&
           send({datVCPSet, code, uchar(value >> 8), uchar(value)}, text("send%1(%2)", name, value));
}

bool NorvikDisplayController::receiveControl(unsigned char code, const char* name, unsigned short& value) {
    constexpr std::size_t replySize = 10;
    Bytes reply;
    if (!sendDisableControls() || !send({datVCPGet, code}, text("receive%1 WRITE", name)) ||
        !readReply(reply, text("receive%1 READ", name)))
        return false;
    if (reply.size() < replySize)
        return logError(text("Reply from command was too small. Expected %1, got %2.", replySize, reply.size()));
    value = 256 * reply[8] + reply[9];
    logMessage(text("receive%1(%2)", name, value));
    return true;
}

bool NorvikDisplayController::sendBrightness(unsigned short value) {
    return sendControl(datBrightness, "Brightness", value);
}

bool NorvikDisplayController::sendContrast(unsigned short value) {
    return sendControl(datContrast, "Contrast", value);
}

bool NorvikDisplayController::receiveBrightness(unsigned short& value) {
    return receiveControl(datBrightness, "Brightness", value);
}

bool NorvikDisplayController::receiveContrast(unsigned short& value) {
    return receiveControl(datContrast, "Contrast", value);
}

// The backlight takes seconds to settle after so large a step.
bool NorvikDisplayController::sendFactoryDefaultLuminance() {
    int usual = 0;
    connection().commandDelay(ColorCalibrator::DELAY_FRAME, usual);
    connection().setCommandDelay(ColorCalibrator::DELAY_FRAME, 3000);
    const bool sent = DisplayController::sendFactoryDefaultLuminance();
    connection().setCommandDelay(ColorCalibrator::DELAY_FRAME, usual);
    return sent;
}

unsigned char NorvikDisplayController::currentPresetCode() const {
    if (currentPreset == ColorCalibrator::PRESET_CAL2)
        return 2;
    if (currentPreset != ColorCalibrator::PRESET_CAL1)
        logMessage(text("Unknown preset code %1. Using %2.", currentPreset, 1));
    return 1;
}

bool NorvikDisplayController::sendCurrentPreset() {
    if (currentPreset == ColorCalibrator::PRESET_NONE)
        return logError("No preset selected.");
    const unsigned char code = currentPresetCode();
    return sendDisableControls() && sendAndSettle({datCommand0, PRESET, code}, text("sendCurrentPreset(%1)", code));
}

bool NorvikDisplayController::sendUniformity() {
    const unsigned char code = state.uniformityEnabled ? uniformityOn : uniformityOff;
    if (!sendAndSettle({datCommand0, UNIFORMITY, code}, text("setUniformity(%1)", code)))
        return false;
    connection().settleCommand(ColorCalibrator::DELAY_STATE); // it takes twice as long as other changes
    return true;
}

bool NorvikDisplayController::initializeUniformity() {
    return !state.uniformityEnabled ||
           sendAndSettle({datCommand0, UNIFORMITY, uniformityOn}, text("initializeUniformity(%1)", uniformityOn));
}

bool NorvikDisplayController::sendHue(eAxisColor axis, unsigned char value) {
    return send({datCommand0, HUE, uchar(axis), value}, "sendHue") || logLinkError("sendHue failed.");
}

bool NorvikDisplayController::sendSaturation(eAxisColor axis, unsigned char value) {
    return send({datCommand0, SATURATION, uchar(axis), value}, "sendSaturation") ||
           logLinkError("sendSaturation failed.");
}

bool NorvikDisplayController::getHueSaturation(Bytes& values) {
    return query({datCommand1, HUE_SATURATION}, "getHueSaturation", retryCount, [&](const Bytes& reply) {
        requireSize(reply.size() >= 15, "getHueSaturation", 15, reply);
        values.assign(&reply[2], &reply[14]);
    });
}

// Old firmware doesn't know the question, so it isn't pressed.
bool NorvikDisplayController::firmwareVersion(unsigned char& major, unsigned char& minor) {
    return query({datFirmware, 0}, "firmwareVersion", 2, [&](const Bytes& reply) {
        requireSize(reply.size() == 6, "firmwareVersion", 6, reply);
        require(reply[2] == datFirmware,
                text("Bad firmwareVersion reply: expected opcode %1, got %2.", datFirmware, reply[2]));
        major = reply[3];
        minor = reply[4];
    });
}

bool NorvikDisplayController::getSerialNumber(QString& serialNumber) {
    return query({datCommand1, SERIAL_NUMBER}, "getSerialNumber", retryCount, [&](const Bytes& reply) {
        requireSize(reply.size() >= 6 + serialNumberLength, "serial number", 6 + serialNumberLength, reply);
        serialNumber = QString::fromLatin1(reinterpret_cast<const char*>(&reply[6]), serialNumberLength);
    });
}

bool NorvikDisplayController::isReadyToReceive() {
    Bytes reply;
    return send({datCommand1, READY_STATUS}, "isReadyToReceive") && readReply(reply, "isReadyToReceive") &&
           reply.size() >= 5 && reply[4] == 0;
}

} // namespace calvera
