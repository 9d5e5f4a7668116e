/*
 * Picks the link for a monitor's maker and supplies what links have in common. Scanning, the open
 * check, reset and the queue check just log an error and fail here, so a link that needs them must
 * override them. The delays do work: a table with one entry for each kind of delay, which
 * settleCommand() waits by.
 */
#include "link/DisplayConnection.h"

#include "Manufacturers.h"
#include "Pause.h"
#include "link/NorvikDisplayConnection.h"

namespace calvera {
namespace {

bool isKnown(ColorCalibrator::eDelayTime kind) {
    // The kinds are used directly as indexes into the delay arrays, so this test has to come
    // before each access.
    return kind >= ColorCalibrator::DELAY_FRAME && kind <= ColorCalibrator::DELAY_STATE;
}

} // namespace

std::unique_ptr<DisplayConnection> DisplayConnection::factory(const QString& manufacturer) {
    const QString code = manufacturer.toUpper();
    if (code.contains(EDID_MANUFACTURER_ID_NORVIK))
        return std::make_unique<NorvikDisplayConnection>();
    // Raises for an unknown maker. The two named here pass and get null, which the caller has to
    // test for.
    require(code.contains(EDID_MANUFACTURER_ID_MARLOW) || code.contains(EDID_MANUFACTURER_ID_STYLAR),
            text("Unknown display manufacturer '%1'.", manufacturer));
    return nullptr;
}

bool DisplayConnection::scan(ColorCalibrator::Indexes&) {
    return logError("Not Yet Implemented.");
}

bool DisplayConnection::isOpen() {
    return logError("Not Yet Implemented.");
}

bool DisplayConnection::reset() {
    return logError("Not Yet Implemented.");
}

bool DisplayConnection::isReadyToTransmit(unsigned long&) {
    return logError("Not Yet Implemented.");
}

bool DisplayConnection::setCommandDelay(eDelayTime kind, int milliseconds) {
    if (!isKnown(kind))
        return logError(text("Setting delay %1 is not currently supported.", kind));
    // Zero is kept as it is and means no wait; a negative value brings back the default of this
    // kind.
    _commandDelays[kind] = milliseconds < 0 ? defaultDelays[kind] : milliseconds;
    return true;
}

bool DisplayConnection::commandDelay(eDelayTime kind, int& milliseconds) {
    // On failure the caller's variable is left as it was.
    if (!isKnown(kind))
        return logError(text("Reading delay %1 is not currently supported.", kind));
    milliseconds = _commandDelays[kind];
    return true;
}

void DisplayConnection::settleCommand(eDelayTime kind) {
    if (isKnown(kind))
        pause(_commandDelays[kind]);
    else
        logError(text("Unknown delay %1.", kind));
}

} // namespace calvera
