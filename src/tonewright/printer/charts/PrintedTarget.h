#pragma once

#include "colour/Patch.h"
#include "vocabulary/TestChartColorSpaces.h"

// The inks that a patch is printed with; null without a target. Patches that are to improve a profile name the colour
// that was aimed at first, and the inks after it.
inline YKCT::ColorValue* printedTarget(const YKCT::Patch& patch, TestChartColorSpace ofChart) {
    YKCT::ColorValue* target = nullptr;
    const bool isFound =
        patch.targetColor(TestChartColorSpaces::convertToYKColorSpace(ofChart), target) || patch.targetColor(target);
    return isFound ? target : nullptr;
}
