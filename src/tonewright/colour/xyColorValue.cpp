/*
 * Ties a colour of two numbers to the xy space: both constructors fix the space, and the checks
 * hand their conditions to shared chromaticity helpers.
 */
#include "colour/xyColorValue.h"

#include "colour/CoordinateChecks.h"

namespace YKCT {

xyColorValue::xyColorValue()
    : ColorValue(YK_CHROMATICITY_XY, {0.0, 0.0}) {}

xyColorValue::xyColorValue(const QVector<double>& coordinates)
    : ColorValue(YK_CHROMATICITY_XY, coordinates) {}

xyColorValue& xyColorValue::operator=(_YKColor* color) {
    // The base does the work; this returns the derived type.
    ColorValue::operator=(color);
    return *this;
}

bool xyColorValue::checkColorSpace(YKColorSpace space) {
    return checkChromaticitySpace(space == YK_CHROMATICITY_XY, "xy", space);
}

bool xyColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    return checkChromaticity(coordinates, 0.75, 0.85);
}

} // namespace YKCT
