/*
 * Compares each white with the first one of the run and tells CalibratedMonitors when the
 * display's setting is left or found again. The state is kept in the options, so begin() has to
 * come before the first note(), whose white becomes the reference.
 */
#include "display/measurement/ShownWhite.h"

#include "colour/ProfilesDirectory.h"
#include "records/CalibratedMonitors.h"

#include <cmath>
#include <utility>

namespace {

// The tolerance on all three axes is 3 % of the former Y: 3 at a Y of 100.
bool isSame(YKCT::XYZColorValue now, YKCT::XYZColorValue former) {
    const double tolerance = 0.03 * former.Y();
    return std::abs(now.X() - former.X()) <= tolerance && std::abs(now.Y() - former.Y()) <= tolerance &&
           std::abs(now.Z() - former.Z()) <= tolerance;
}

void setTurned(DisplayProfileOptionsInfo& options, bool isTurned) {
    // Only a change goes further, so repeated readings don't begin or undo a turn twice.
    if (std::exchange(options._isTurned, isTurned) == isTurned)
        return;
    const QString& monitor = options._displayHardwareId;
    isTurned ? CalibratedMonitors::beginTurn(
                   monitor, ProfilesDirectory::getInstance()->getCurrentProfilePath(options._displayId))
             : CalibratedMonitors::undoTurn(monitor);
}

} // namespace

void ShownWhite::begin(DisplayProfileOptionsInfo& options) {
    options._firstWhite.reset();
    options._isTurned = false;
}

void ShownWhite::note(DisplayProfileOptionsInfo& options, const YKCT::XYZColorValue& white) {
    if (!options._firstWhite)
        options._firstWhite = white;
    setTurned(options, !isSame(white, *options._firstWhite));
}

void ShownWhite::lose(DisplayProfileOptionsInfo& options) {
    setTurned(options, true);
}

void ShownWhite::mistrust(DisplayProfileOptionsInfo& options) {
    setTurned(options, false);
}

void ShownWhite::settle(DisplayProfileOptionsInfo& options, const YKCT::XYZColorValue& white) {
    note(options, white);
    CalibratedMonitors::see(options._displayHardwareId, CalibratedMonitors::settingOf(white));
}
