#pragma once

// The desktop's colour service, colord. It remembers which profile belongs to which display, and the desktop loads that
// profile at every log-in.

#include "display/WindowSystem.h"

namespace ColourService {

// As most desktops name the profiles that they find at log-in: by the checksum in the header, else by that of the file.
// GNOME only knows the latter.
std::string idOf(std::string_view profile);
std::string idOfFile(const std::string& path); // reads no more of it than needed

// False where no service runs, or it doesn't know the display.
bool assignProfile(const Output& output, const std::string& path, std::string_view content);

// The content of the profile that the service has for the display; empty without one. None where no service knows the
// display, or the user may not read it: another user's.
std::optional<std::string> profileOf(const Output& output);

// The desktop leaves the display without a profile as long as the result lives, and no longer than this process does.
// Null where there is no service to ask.
std::shared_ptr<void> suspendProfile(const Output& output);

} // namespace ColourService
