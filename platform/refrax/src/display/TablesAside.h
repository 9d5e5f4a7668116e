#pragma once

// While a display is measured its video table is set aside; the profile that is assigned to it stays. The table is also
// kept in a file, so that it comes back when the program was killed or the display was switched off meanwhile.

#include "display/Displays.h"

// Loads a table. If the display is being measured, it is to have this one until it gets another.
void showTable(const _YKDisplayInfo& display, const Ramps& ramps);
bool isTableAside(const _YKDisplayInfo& display); // by this process or another one
// The display has got a profile whose table is to stay.
void forgetTableAside(const _YKDisplayInfo& display);
// Loads those that nobody keeps aside any more.
void restoreAbandonedTables(const std::vector<Ref<_YKDisplayInfo>>& displays);
