/*
 * Converts device values to ink amounts and back, and models a driver that stretches the first
 * three amounts away from a grey; inksOf clips what leaves 0 to 1, amountsFor doesn't.
 */
#include "printer/Driver.h"

#include "core/Colour.h"

#include <algorithm>
#include <cmath>
#include <span>

InkAmounts amountsOf(const DeviceValues& device, int deviceSpace) {
    InkAmounts amounts{};
    for (int i = 0; i < fixedCoordinateCount(deviceSpace); ++i)
        amounts[i] = deviceSpace == YK_RGB ? 1 - device[i] / 255 : device[i] / 100;
    return amounts;
}

DeviceValues deviceOf(const InkAmounts& amounts, int deviceSpace) {
    DeviceValues device{};
    for (int i = 0; i < fixedCoordinateCount(deviceSpace); ++i)
        device[i] = deviceSpace == YK_RGB ? 255 * (1 - amounts[i]) : 100 * amounts[i];
    return device;
}

// The grey is the same for all that lie on one way from it.
InkAmounts Driver::fromGrey(InkAmounts colour, double factor) const {
    // Stretching leaves this grey where it was, so a factor of 1 / strength undoes strength: with
    // darkness 0 and factor 1.5, 0.2, 0.4, 0.6 become 0.1, 0.4, 0.7 and come back, unless clipped.
    const std::span inks = std::span(colour).first(3);
    const double mean = (inks[0] + inks[1] + inks[2]) / 3, grey = std::lerp(mean, std::ranges::max(inks), darkness);
    for (double& ink : inks)
        ink = std::lerp(grey, ink, factor);
    return colour;
}

InkAmounts Driver::inksOf(const InkAmounts& amounts) const {
    if (isPlain())
        return amounts;
    InkAmounts inks = fromGrey(amounts, strength);
    for (double& ink : inks)
        ink = std::clamp(ink, 0.0, 1.0);
    return inks;
}

InkAmounts Driver::amountsFor(const InkAmounts& inks) const {
    return isPlain() ? inks : fromGrey(inks, 1 / strength);
}
