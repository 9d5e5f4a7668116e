#pragma once

// A plotter's lettering, so that a chart needs no font and looks the same in every format.

#include "chart/Drawing.h"

#include <string_view>

struct Lettering {
    std::vector<Polyline> lines; // begins at x = 0; the base line is y = 0, capitals reach up to y = -1
    double width = 0;
};

// Accents are left off, and letters of other scripts become question marks.
Lettering letteringOf(std::string_view utf8);
