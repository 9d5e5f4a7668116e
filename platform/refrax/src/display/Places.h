#pragma once

// The window system keeps a video table for every output and a profile for every position, whoever has that place now:
// another display, once one has come, gone or moved. So notes beside them say whom each was given to.

#include "display/Displays.h"

// Gives each display that has come to a place the profile and the table that it is to have, and leaves none of
// another's. What a program has loaded or published for a display that is still there stays. Tables set aside are left
// alone.
void settle(const std::vector<Ref<_YKDisplayInfo>>& displays);

// The content of a display's profile, by whichever program; empty without one.
std::string profileOf(const _YKDisplayInfo& display);

// Tables and profiles that were loaded or published in another session of the window system are gone.
std::string currentSession();
