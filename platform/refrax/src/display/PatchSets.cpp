#include "display/PatchSets.h"

#include <algorithm>
#include <set>

std::vector<Triple> firstPatches(int steps) {
    constexpr double usualGamma = 2.2;
    // Black shows best what light comes from elsewhere. It is read before all others, so that any that comes on later
    // contradicts it.
    std::vector<Triple> drives{{0, 0, 0}, {1, 1, 1}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0, 1, 1}, {1, 0, 1}, {1, 1, 0}};
    for (int step = 1; step < steps - 1; ++step) {
        const double luminance = labToXyz({100.0 * step / (steps - 1), 0, 0})[1];
        const double drive = std::pow(luminance, 1 / usualGamma);
        drives.insert(drives.end(), {{drive, drive, drive}, {drive, 0, 0}, {0, drive, 0}, {0, 0, drive}});
    }
    drives.push_back({1, 1, 1});
    std::ranges::transform(drives, drives.begin(), wholeNumbers);
    return drives;
}

std::vector<Triple> secondPatches(int gridPoints, const std::vector<Triple>& first,
                                  const std::function<Triple(const Triple&)>& drive) {
    const int last = gridPoints - 1;
    const std::size_t count = std::size_t(gridPoints * gridPoints * gridPoints);
    std::set<Triple> known(first.begin(), first.end());
    std::vector<Triple> patches;
    const auto add = [&](const Triple& colour) {
        const Triple patch = wholeNumbers(drive(colour));
        if (patches.size() < count && known.insert(patch).second)
            patches.push_back(patch);
    };
    // Black and the primaries are known. Greys darker than any of the first set take their places: they tell how the
    // tone curves begin, and lie so far apart in time that one mishap spoils only one.
    constexpr double nearBlack = 0.02;
    double dark = nearBlack;
    for (int red = 0; red <= last; ++red)
        for (int green = 0; green <= last; ++green)
            for (int blue = 0; blue <= last; ++blue) {
                const int sum = red + green + blue;
                const bool isKnown = sum == std::max({red, green, blue}) && sum % last == 0;
                dark += isKnown ? nearBlack : 0;
                add(isKnown ? Triple{dark, dark, dark}
                            : Triple{double(red) / last, double(green) / last, double(blue) / last});
            }
    for (int parts = 2 * last; patches.size() < count && parts < 512; parts *= 2)
        for (int grey = 1; grey < parts; grey += 2)
            add({double(grey) / parts, double(grey) / parts, double(grey) / parts});
    return patches;
}

Triple wholeNumbers(const Triple& drive) {
    Triple patch;
    std::ranges::transform(drive, patch.begin(),
                           [](double value) { return std::round(255 * std::clamp(value, 0.0, 1.0)); });
    return patch;
}
