#pragma once

#include "core/Handle.h"
#include "display/Edid.h"
#include "display/WindowSystem.h"

#include <refrax/display.h>

#include <string>
#include <vector>

constexpr RFStatus installError = 76, noDisplayProfile = 77, readTableError = 81, writeTableError = 82;

// A display as the application knows it, by its number.
struct _YKDisplayInfo : Handle<_YKDisplayInfo> {
    int id = 0; // the same one's as long as the process lives, also when it comes back
    // Among those connected now, the primary one first: the number that its profile is published under.
    int position = 0;
    std::string name; // may be empty
    std::string manufacturer, serialNumber;
    std::string hardwareId; // of one unit: see Identity.h
    bool primary = false;
    int frequency = 0;             // Hz
    std::array<int, 4> identity{}; // manufacturer, model, serial number, date of manufacture
    Output output;
    bool simulated = false; // its video table lives here, not in the graphics card
};

// In the order of their numbers, each with its own profile and table, whatever has come, gone or moved: see Places.h.
std::vector<Ref<_YKDisplayInfo>> connectedDisplays();
Ref<_YKDisplayInfo> displayAt(int id); // status 74 when it isn't connected
bool areMirrored(const std::vector<Ref<_YKDisplayInfo>>& displays);
