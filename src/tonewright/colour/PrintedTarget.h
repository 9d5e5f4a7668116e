#pragma once

#include "colour/ColorValue.h"
#include "colour/Patch.h"
#include "vocabulary/TestChartColorSpaces.h"

namespace YKCT {

// The inks that a patch is printed with, wherever it is printed, written or shown. Patches that are to improve a
// profile name the colour that was aimed at first, and the inks after it. A patch without inks answers that colour, or
// null.
inline ColorValue* printedTarget(const Patch& patch, TestChartColorSpace ofChart = TestChartColorSpace_Unset) {
    ColorValue* target = nullptr;
    if (patch.targetColor(TestChartColorSpaces::convertToYKColorSpace(ofChart), target))
        return target;
    for (const auto& value : patch.targets())
        if (value->isDeviceDependentColorSpace())
            return value.get();
    return patch.targetColor(target) ? target : nullptr;
}

// Their amounts; empty for a patch without inks.
inline QVector<double> printedInks(const Patch& patch, TestChartColorSpace ofChart = TestChartColorSpace_Unset) {
    const ColorValue* const target = printedTarget(patch, ofChart);
    return target && target->isDeviceDependentColorSpace() ? target->coordinates() : QVector<double>();
}

} // namespace YKCT
