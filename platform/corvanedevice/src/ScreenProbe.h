#pragma once

#include "Command.h"

#include <simulation/instrument.h>

#include <array>
#include <optional>

namespace corvane {

// Simulated instruments can't look at the screen. The measuring command tells them what they would see: red, green and
// blue (0 to 255) as they drive the panel, the share of the backlight, and 1 when they are held away from the glass.
void addScreenColor(const Command& command);
std::optional<std::array<double, 4>> screenColorOf(const Command& command);

// Nor can whoever holds them read what the program's page asks for.
std::optional<simulation::Host::Request> pageRequest();
int sheetRequest();

} // namespace corvane
