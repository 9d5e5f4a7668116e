#pragma once

#include "colour/Patch.h"
#include "vocabulary/ColorTypes.h"

// The compact instrument profiles a printer with two charts of 50 patches. The first is the same for every printer of
// its kind. This makes the second: the colours that people are strictest with, as the first one's readings say they
// print.
class PindleChartGenerator {
public:
    // Appends the patches. Of the first chart it needs the spectra without ultraviolet light.
    static bool generateOptimizedTestChart(TestChartColorSpace space, QList<YKCT::Patch> firstChart,
                                           QList<YKCT::Patch>& patches);
};
