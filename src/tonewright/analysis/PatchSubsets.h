#pragma once

#include "colour/CmykTargetIndex.h"

#include <QSet>

#include <functional>

// Whether a row of a comparison counts for a statistic. The patch is that of data set A.
using PatchFilter = std::function<bool(int row, const YKCT::Patch& patch)>;

namespace PatchSubsets {

PatchFilter indexMask(const QSet<int>& excludedRows);
// The patches with one of these targets. They are recognised as wherever charts are matched: a solid that a file gives
// as 99.95 % is a solid of the wedge, and must not escape its tolerance.
PatchFilter targetSet(const std::vector<YKCT::Cmyk>& targets);
PatchFilter iso12642();
PatchFilter outerGamut(); // the 226 of them that ISO 12647-7 names
// The same of all four inks, and the tints of black alone.
PatchFilter grays();
// The grays of C, M and Y without K: all equal, or magenta and yellow less by what the wedges' gray balance takes.
PatchFilter coloredGrays();

} // namespace PatchSubsets
