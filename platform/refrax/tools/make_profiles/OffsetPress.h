#pragma once

#include "printer/ForwardModel.h"

// The chart of a press by the textbook, on coated paper: inks lie beside and over each other by chance, and the light
// spreads in the paper. Good enough to show ink values on a screen where no measured printer is known.
std::vector<ChartPatch> offsetChart();
