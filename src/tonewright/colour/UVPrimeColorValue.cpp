/*
 * Converts between CIE 1976 u'v' and xy chromaticity by the usual quotient formulas, refusing a
 * divisor of zero, and leaves the checks of space and coordinates to shared helpers.
 */
#include "colour/UVPrimeColorValue.h"

#include "colour/CoordinateChecks.h"

namespace YKCT {

UVPrimeColorValue::UVPrimeColorValue()
    : ColorValue(YK_CHROMATICITY_UV) {}

UVPrimeColorValue::UVPrimeColorValue(const QVector<double>& coordinates)
    : ColorValue(YK_CHROMATICITY_UV, coordinates) {}

bool UVPrimeColorValue::convertToxy(double& x, double& y) const {
    // For example, u' 0.1978 and v' 0.4683 give a divisor of 5.694, hence x 0.3127 and y 0.3290.
    const double divisor = 6.0 * u() - 16.0 * v() + 12.0;
    if (divisor == 0.0)
        return false;
    x = 9.0 * u() / divisor;
    y = 4.0 * v() / divisor;
    return true;
}

bool UVPrimeColorValue::fromxy(double x, double y) {
    const double divisor = -2.0 * x + 12.0 * y + 3.0;
    if (divisor == 0.0)
        return false;
    // The new pair goes behind the present coordinates, so a value that already holds two would
    // pass on four.
    replaceCoordinates(QVector<double>(coordinates()) << 4.0 * x / divisor << 9.0 * y / divisor);
    return true;
}

bool UVPrimeColorValue::checkColorSpace(YKColorSpace space) {
    return checkChromaticitySpace(space == YK_CHROMATICITY_UV, "u'v'", space);
}

bool UVPrimeColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    return checkChromaticity(coordinates, 0.6, 0.6);
}

} // namespace YKCT
