#include "display/Calibration.h"

#include "display/NearestDrive.h"
#include "display/VideoTable.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double largest = 65535;

Ramps solveTable(const DisplayModel& model, const GreyTarget& target) {
    const auto colourOf = [&](const Triple& drive) { return xyzToLab(model.xyz(drive), target.white()); };
    constexpr Triple off{};
    constexpr double visible = 0.01;
    Ramps ramps(tableSize);
    Triple drive{1, 1, 1};
    for (std::size_t i = tableSteps; i-- > 0;) {
        const Triple wanted = xyzToLab(target.xyz(double(i) / (tableSteps - 1)), target.white());
        drive = i == 0 && deltaE76(wanted, colourOf(off)) < visible ? off : nearestDrive(colourOf, wanted, drive);
        for (std::size_t channel = 0; channel < 3; ++channel) {
            // No step may lead back, or darker colours would look lighter.
            std::uint16_t& entry = ramps[channel * tableSteps + i];
            entry = std::uint16_t(std::lround(largest * drive[channel]));
            if (i + 1 < tableSteps)
                entry = std::min(entry, ramps[channel * tableSteps + i + 1]);
        }
    }
    return ramps;
}

} // namespace

CalibratedDisplay::CalibratedDisplay(const DisplayModel& model, const DisplayParams& params)
    : model(model) {
    const GreyTarget target(params, model);
    table = target.isNative() ? linearTable() : solveTable(model, target);
}

Triple CalibratedDisplay::drive(const Triple& rgb) const {
    Triple drive;
    for (std::size_t channel = 0; channel < 3; ++channel) {
        const double place = std::clamp(rgb[channel], 0.0, 1.0) * (tableSteps - 1);
        const std::size_t below = std::size_t(place), above = std::min(below + 1, tableSteps - 1);
        const std::uint16_t* ramp = &table[channel * tableSteps];
        drive[channel] = std::lerp(double(ramp[below]), double(ramp[above]), place - double(below)) / largest;
    }
    return drive;
}
