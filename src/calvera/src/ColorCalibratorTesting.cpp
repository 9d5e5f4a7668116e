// Single commands, with which a monitor's makers try its firmware.
#include <calvera/calibrator.h>

#include "CurrentDisplay.h"
#include "link/NorvikDisplayConnection.h"

#include <QScopedValueRollback>
#include <cmath>

using namespace calvera;

namespace {

// The settings are static and belong to no monitor, so this works before one is chosen. The mutex
// is the one that commands hold too, which keeps a setting from changing under a command on
// another thread.
template<class Operation>
bool withLinkSettings(Operation operation) {
    const std::lock_guard lock(CurrentDisplay::instance().mutex);
    return operation(DisplayController::linkSettings);
}

// False while the loopback stands in for the chip.
template<class Operation>
bool withChip(Operation operation) {
    // command() has already refused when no monitor is set or a run is busy. If the cast gives
    // null, operation is not called at all.
    return command([&](auto& display) {
        auto* const link = dynamic_cast<NorvikDisplayConnection*>(&display.connection());
        return link && operation(*link);
    });
}

bool sendCodes(eLut stage, eChannel channel, const Table& codes) {
    return command([&](auto& display) {
        // Switched off only for this one transfer. The rollback restores the former value on every
        // way out, and the lock held by command() covers the whole span.
        const QScopedValueRollback asTheyAre(display.encodingEnabled, false);
        return display.sendLut(stage, channel, codes);
    });
}

// Each entry is its position from 0 to 1, raised to exponent and multiplied by the channel's
// scale. Three entries with exponent 2.2 and full scale give 0, about 14263 and 65535. all_of()
// stops at the first channel that fails, so the channels before it keep their new curve and those
// after it their old one.
bool sendPowerCurves(eLut stage, double exponent, unsigned halfScaleMask, const char* heading) {
    return command([=](auto& display) {
        return std::ranges::all_of(channels, [&](eChannel channel) {
            // The shift binds tighter than the &, so bit n of the mask halves channel n: a mask of
            // 5 (1 + 4) halves channels 0 and 2.
            const double scale = halfScaleMask & 1u << channel ? 32767.5 : 65535;
            Table table(display.lutCount(stage));
            // Dividing by size - 1 lets the last entry reach exactly 1, and so the full scale. The
            // 1.0 makes it a floating-point division; in integers, all entries but the last would
            // be 0.
            for (std::size_t i = 0; i < table.size(); ++i)
                table[i] = std::pow(i / (table.size() - 1.0), exponent) * scale;
            logMessage(text(heading, channelNames[channel]));
            return display.sendLut(stage, channel, table);
        });
    });
}

// Clamped first, because converting a double outside the target's range is undefined. 70000
// becomes 65535, -3 becomes 0, and 99.9 loses its fraction and becomes 99.
unsigned short controlValue(double value) {
    return qBound(0., value, 65535.);
}

} // namespace

// The chip's own value comes first. The stored setting answers when no monitor is set, when the
// loopback is attached or when a run is busy.
bool ColorCalibrator::testGetClockSpeed(int& kHz) {
    return (displayIsSet() && withChip([&](auto& link) { return assign(kHz, link.clockSpeedI2C()); })) ||
           withLinkSettings([&](auto& settings) { return assign(kHz, settings.clockSpeedKHz); });
}

// The setting is stored first and stays stored even if the chip then refuses, so false does not
// mean that nothing changed. Without a monitor, storing it is all there is to do, and that counts
// as success. On the chip the speed must be set before it is sent.
bool ColorCalibrator::testSetClockSpeed(int kHz) {
    withLinkSettings([=](auto& settings) { return assign(settings.clockSpeedKHz, kHz); });
    return displayNotSet() ||
           withChip([=](auto& link) { return link.setClockSpeedI2C(kHz) && link.sendClockSpeedI2C(); });
}

bool ColorCalibrator::testGetLatencyTimer(int& milliseconds) {
    return withLinkSettings([&](auto& settings) { return assign(milliseconds, settings.latencyTimer); });
}

// Only the shared setting changes; nothing here hands it to a link that is already open.
bool ColorCalibrator::testSetLatencyTimer(int milliseconds) {
    return withLinkSettings([=](auto& settings) { return assign(settings.latencyTimer, milliseconds); });
}

// Answers with the former value and not with success, so that a caller can put it back later.
// False means that the flag was off before.
bool ColorCalibrator::testSetFakeOpen(bool fake) {
    return withLinkSettings([=](auto& settings) { return std::exchange(settings.fakeOpen, fake); });
}

bool ColorCalibrator::testFactoryReset() {
    return displayIsSet() && DisplayController::notSupported();
}

// The delay lives in the link itself and not in the shared settings, so unlike the clock speed it
// can be neither set nor read without the chip.
bool ColorCalibrator::testSetByteDelay(int steps) {
    return withChip([=](auto& link) { return assign(link.byteDelay, steps); });
}

bool ColorCalibrator::testGetByteDelay(int& steps) {
    return withChip([&](auto& link) { return assign(steps, link.byteDelay); });
}

bool ColorCalibrator::testInitUniformity() {
    return command([](auto& display) { return display.initializeUniformity(); });
}

bool ColorCalibrator::testSendUniformity() {
    return command([](auto& display) { return display.sendUniformity(); });
}

bool ColorCalibrator::testSendRedPreLUT(Table& codes) {
    return sendCodes(PRE_LUT, RED, codes);
}

bool ColorCalibrator::testSendGreenPreLUT(Table& codes) {
    return sendCodes(PRE_LUT, GREEN, codes);
}

bool ColorCalibrator::testSendBluePreLUT(Table& codes) {
    return sendCodes(PRE_LUT, BLUE, codes);
}

bool ColorCalibrator::testSendRedPostLUT(Table& codes) {
    return sendCodes(POST_LUT, RED, codes);
}

bool ColorCalibrator::testSendGreenPostLUT(Table& codes) {
    return sendCodes(POST_LUT, GREEN, codes);
}

bool ColorCalibrator::testSendBluePostLUT(Table& codes) {
    return sendCodes(POST_LUT, BLUE, codes);
}

// The exponents of the two stages nearly cancel: 2.2 * 0.45 = 0.99. The mask of 0 leaves every
// channel at full scale here, while testSetPostLUT() lets its caller halve some.
bool ColorCalibrator::testSetPreLUT() {
    return sendPowerCurves(PRE_LUT, 2.2, 0, "\n%1 PreLUT ========================\n");
}

bool ColorCalibrator::testSetPostLUT(unsigned int halfScaleMask) {
    return sendPowerCurves(POST_LUT, 0.45, halfScaleMask, "%1 PostLUT ========================");
}

bool ColorCalibrator::testGetColorMatrix() {
    return command([](auto& display) { return display.receiveColorMatrix(); });
}

// Only the nine matrix elements are sent, row by row. The six unnamed arguments are accepted and
// ignored.
bool ColorCalibrator::testSendColorMatrix(double d00, double d01, double d02, double d10, double d11, double d12,
                                          double d20, double d21, double d22, double, double, double, double, double,
                                          double) {
    return command(
        [=](auto& display) { return display.sendColorMatrix({d00, d01, d02, d10, d11, d12, d20, d21, d22}); });
}

// Fails with any value and leaves the code untouched. It goes through ask() so that an unset
// display is reported as such.
bool ColorCalibrator::encode(double, unsigned short&) {
    return ask(
        [](auto&) { return logError("encodeMatrix() is not used by Norvik; see encode(eNorvikDataEncoding)."); });
}

// Uses ask() and not command(), as do the two encoders below, so it also answers while a run is
// going on.
bool ColorCalibrator::testMatrixEncode(double value, unsigned short& code) {
    return ask([&](auto& display) { return display.encodeMatrix(value, code); });
}

bool ColorCalibrator::testPreEncode(double value, unsigned short& code) {
    return ask([&](auto& display) { return assign(code, display.encodeOn8BitScale(PRE_LUT, value)); });
}

bool ColorCalibrator::testPostEncode(double value, unsigned short& code) {
    return ask([&](auto& display) { return assign(code, display.encodeOn8BitScale(POST_LUT, value)); });
}

bool ColorCalibrator::testReset() {
    return command([](auto& display) { return display.connection().reset(); });
}

bool ColorCalibrator::testCompression(const Table&, Bytes&, Bytes&) {
    return ask([](auto&) { return DisplayController::notSupported(); });
}

// Only changes how later matrices are encoded. Nothing is sent, so a matrix already in the monitor
// stays as it is until it is sent again. command() keeps the encoding from changing in the middle
// of a run.
bool ColorCalibrator::testSetEncodingSignMagnitude() {
    return command([](auto& display) { return assign(display.matrixEncoding, DisplayController::SIGN_MAGNITUDE); });
}

bool ColorCalibrator::testSetEncodingTwosComplement() {
    return command([](auto& display) { return assign(display.matrixEncoding, DisplayController::TWOS_COMPLEMENT); });
}

bool ColorCalibrator::testBadLengthCommand() {
    return command([](auto& display) { return display.sendBadLengthCommand(); });
}

bool ColorCalibrator::testReadyToReceive() {
    return command([](auto& display) { return display.isReadyToReceive(); });
}

bool ColorCalibrator::testInitColorSpace() {
    return command([](auto& display) { return display.sendInitializeColorState(); });
}

bool ColorCalibrator::testCloseColorSpace() {
    return command([](auto& display) { return display.sendCloseColorState(); });
}

// Closed in any case, or a refusal would leave the monitor's controls locked.
bool ColorCalibrator::testApplyColorSpace() {
    return command([](auto& display) {
        // The result is kept aside so that close() is reached even after a refusal; with the
        // operands of the && swapped, a refusal would skip it. Both must succeed for true.
        const bool applied = display.sendApplyColorState();
        return display.close() && applied;
    });
}

bool ColorCalibrator::test_sendBackLight(double value) {
    return command([=](auto& display) { return display.sendBrightness(controlValue(value)); });
}

bool ColorCalibrator::test_sendContrast(double value) {
    return command([=](auto& display) { return display.sendContrast(controlValue(value)); });
}
