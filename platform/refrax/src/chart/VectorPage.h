#pragma once

#include "chart/ChartColours.h"
#include "chart/Drawing.h"

#include <string>

// In DeviceRGB or DeviceCMYK, without a profile.
std::string pdfOf(const Drawing& page, const ChartColours& colours);
// The same; extra inks are named plates of a DeviceN space.
std::string epsOf(const Drawing& page, const ChartColours& colours, std::string_view title);
