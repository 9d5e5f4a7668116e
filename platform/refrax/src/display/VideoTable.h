#pragma once

#include "display/Displays.h"
#include "profile/IccProfile.h"

#include <filesystem>

// A display's ramps with as many steps as colours have. Graphics cards may have others.
constexpr std::size_t tableSteps = 256, tableSize = 3 * tableSteps;

Ramps linearTable();
Ramps resampled(const Ramps& ramps, std::size_t steps);
Ramps videoTable(const _YKProfile& profile); // linear for a profile without one

// Both fail with a status where the display has no ramps.
Ramps loadedTable(const _YKDisplayInfo& display);
void loadTable(const _YKDisplayInfo& display, const Ramps& ramps);
// What a profile wants, or a straight one without a profile.
void loadTableOf(const _YKDisplayInfo& display, const std::string& profile);
bool hasTable(const _YKDisplayInfo& display, const Ramps& ramps); // as exactly as the graphics card keeps it

// The profile that is assigned to a display; empty without one.
std::string currentProfile(const _YKDisplayInfo& display);
// Xfce saves a profile anew before it publishes it. That one has texts and an id of its own, and its curves and tables
// may have another form.
bool holdsColoursOf(const std::filesystem::path& path, std::string_view profile);
