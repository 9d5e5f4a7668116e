#pragma once

#include "chart/ChartColours.h"
#include "chart/Drawing.h"

#include <span>

enum GamutMark { NoMark, MarkOnLight, MarkOnDark };

// Patches, titles, labels and the marks that the instrument needs. Pages count from 1; `marks` may be empty.
Drawing drawChartPage(const ChartSettings& settings, const ChartColours& colours, std::span<const int> marks, int page);
