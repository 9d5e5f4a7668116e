/*
 * Keeps a colour as lightness, chroma and hue angle, and reaches the display by way of L*a*b*.
 * setDisplayRGB first converts into a temporary LabColorValue and lets that do the rest, while
 * inputProfile gives the path of the Lab profile. The constructors that take numbers all end in
 * the one with a QVector, which checks the ranges.
 */
#include "colour/LchColorValue.h"

#include "colour/CoordinateChecks.h"
#include "colour/LabColorValue.h"

#include "colour/ProfilesDirectory.h"

#include <cmath>
#include <numbers>

namespace YKCT {

LchColorValue::LchColorValue()
    : ColorValue(YK_LCH) {}

LchColorValue::LchColorValue(double L, double C, double h, YKIlluminantType, YKObserverType)
    : LchColorValue(QVector<double>{L, C, h}) {}

LchColorValue::LchColorValue(const double* coordinates, unsigned long count)
    : LchColorValue(QVector<double>(coordinates, coordinates + count)) {}

LchColorValue::LchColorValue(const QVector<double>& coordinates)
    : ColorValue(YK_LCH, coordinates) {
    LchColorValue::checkCoordinates(coordinates);
}

LchColorValue& LchColorValue::operator=(_YKColor* color) {
    ColorValue::operator=(color);
    checkColorSpace(color);
    return *this;
}

bool LchColorValue::convertTo(LabColorValue& lab) const {
    // The angle is stored in degrees, but cos and sin take radians. L = 50, C = 20, h = 90 gives
    // L* = 50, a* = 0 (but for rounding), b* = 20.
    const double hue = h() * std::numbers::pi / 180.0;
    return lab.setCoordinates({L(), c() * std::cos(hue), c() * std::sin(hue)});
}

QString LchColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getLabProfilePath();
}

bool LchColorValue::setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) {
    LabColorValue lab;
    return convertTo(lab) && lab.setDisplayRGB(transform, rgb);
}

bool LchColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_LCH, "LchColorValue", "LCh", space);
}

bool LchColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    return checkTriple("LchColorValue", coordinates, {{{0.0, 100.0}, {0.0, 100.0}, {0.0, 360.0}}});
}

} // namespace YKCT
