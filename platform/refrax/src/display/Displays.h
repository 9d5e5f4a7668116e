#pragma once

#include "core/Handle.h"
#include "display/Edid.h"
#include "display/WindowSystem.h"

#include <refrax/display.h>

#include <string>
#include <vector>

constexpr RFStatus installError = 76, noDisplayProfile = 77, readTableError = 81, writeTableError = 82;

// A display as the application knows it, by its place in the list.
struct _YKDisplayInfo : Handle<_YKDisplayInfo> {
    int id = 0;
    std::string name; // may be empty
    std::string manufacturer, serialNumber;
    std::string hardwareId; // of one unit, whatever it is connected to
    bool primary = false;
    int frequency = 0;             // Hz
    std::array<int, 4> identity{}; // manufacturer, model, serial number, date of manufacture
    Output output;
    bool simulated = false; // its video table lives here, not in the graphics card
};

// The primary display first, then in the window system's order, which is the toolkit's as well.
std::vector<Ref<_YKDisplayInfo>> connectedDisplays();
Ref<_YKDisplayInfo> displayAt(int index); // status 74 when there is none
bool areMirrored(const std::vector<Ref<_YKDisplayInfo>>& displays);
