#pragma once

// The desktop's colour service, colord. It remembers which profile belongs to which display, and the desktop loads that
// profile at every log-in. Under Wayland there is no other way to a display's ramps.

#include "display/WindowSystem.h"

namespace ColourService {

// As desktops name the profiles that they find at log-in: by the checksum in the header, else by that of the file.
std::string idOf(std::string_view profile);
std::string idOfFile(const std::string& path); // reads no more of it than needed

// False where no service runs, or it doesn't know the display.
bool assignProfile(const Output& output, const std::string& path, std::string_view content);

// The desktop leaves the display without a profile as long as the result lives, and no longer than this process does.
// Null where there is no service to ask.
std::shared_ptr<void> suspendProfile(const Output& output);

} // namespace ColourService
