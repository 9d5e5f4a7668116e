/*
 * Builds a video table from a display's model and the wanted greys, then predicts what a colour
 * becomes behind it. The ramps stand one after another, tableSteps entries for each channel, and
 * drive() depends on that order.
 */
#include "display/Calibration.h"

#include "display/VideoTable.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double largest = 65535;

Ramps solveTable(const DisplayModel& model, const GreyTarget& target) {
    const std::vector<Triple> drives = greyDrives(model, [&](double value) { return target.xyz(value); }, tableSteps);
    Ramps ramps;
    for (std::size_t channel = 0; channel < 3; ++channel)
        for (const Triple& drive : drives)
            ramps.push_back(std::uint16_t(std::lround(largest * drive[channel])));
    return ramps;
}

} // namespace

// The model is kept by reference and must outlive this object.
CalibratedDisplay::CalibratedDisplay(const DisplayModel& model, const DisplayParams& params)
    : model(model) {
    const GreyTarget target(params, model);
    table = target.isNative() ? linearTable() : solveTable(model, target);
}

Triple CalibratedDisplay::drive(const Triple& rgb) const {
    Triple drive;
    for (std::size_t channel = 0; channel < 3; ++channel) {
        const double place = std::clamp(rgb[channel], 0.0, 1.0) * (tableSteps - 1);
        // At 1 the place is the last entry, and above stays there instead of running into the next
        // channel's ramp.
        const std::size_t below = std::size_t(place), above = std::min(below + 1, tableSteps - 1);
        const std::uint16_t* ramp = &table[channel * tableSteps];
        drive[channel] = std::lerp(double(ramp[below]), double(ramp[above]), place - double(below)) / largest;
    }
    return drive;
}
