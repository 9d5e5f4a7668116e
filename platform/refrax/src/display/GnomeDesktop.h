#pragma once

// GNOME under Wayland. The X server there only translates for programs: it knows neither the monitors nor their ramps.
// The desktop does.

#include "display/WindowSystem.h"

namespace GnomeDesktop {

// The X server's outputs with what the desktop knows of them, and those that are off. Where no GNOME answers they stay
// as they are.
std::vector<Output> recognise(std::vector<Output> outputs);

Ramps readRamps(const Output& output);
bool writeRamps(const Output& output, const Ramps& ramps);
std::uint32_t nightTemperature(); // 0 where there are no night colours

} // namespace GnomeDesktop
