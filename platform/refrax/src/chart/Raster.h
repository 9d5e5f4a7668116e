#pragma once

#include "chart/ChartColours.h"
#include "chart/Drawing.h"
#include "profile/Picture.h"

#include <span>

// For the screen: the page fills width x height pixels of 0xffRRGGBB in sRGB, with soft lettering.
void paintPreview(const Drawing& page, const ChartColours& colours, int width, int height, std::span<unsigned> pixels);

// For the printer: device values as they are. No pixel is a blend of two colours.
Picture paintForPrint(const Drawing& page, const ChartColours& colours);
