/*
 * Translates the SDK's device modes and apertures to names and back by their position in two
 * tables. The order of the names must therefore be that of the SDK's numbers.
 */
#pragma once

#include <brightfang/brightfang.h>

#include <algorithm>
#include <iterator>
#include <string>

// The SDK's enumerations as attributes and arguments name them.
inline constexpr const char* deviceModes[] = {"Undefined", "General", "Battery", "Sync", "Remote"};
inline constexpr const char* apertures[] = {"Small", "Medium", "Auto"};

inline const char* deviceModeToString(BQ_DeviceMode mode) {
    // The cast turns a negative value into a huge one, so one comparison covers both ends: 3 gives
    // "Sync", 5 gives an empty text.
    return std::size_t(mode) < std::size(deviceModes) ? deviceModes[mode] : "";
}

inline BQ_DeviceMode stringToDeviceMode(const std::string& name) {
    const auto* const found = std::ranges::find(deviceModes, name);
    return found == std::end(deviceModes) ? BQ_ModeUndefined : BQ_DeviceMode(found - deviceModes);
}

inline const char* apertureTypeToString(BQ_ApertureType aperture) {
    return std::size_t(aperture) < std::size(apertures) ? apertures[aperture] : "Unknown";
}

inline BQ_ApertureType stringToApertureType(const std::string& name) {
    // An unknown name is found at the end, position 3, and is lowered to 2, "Auto"; "Medium" stays
    // 1.
    return BQ_ApertureType(std::min(std::ranges::find(apertures, name) - apertures, std::ptrdiff_t(2)));
}
