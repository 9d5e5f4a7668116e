/*
 * Holds densities as three coordinates in the order blue, green, red and passes them through the
 * shared checks. The constructors that are given numbers all end in the one taking a vector, where
 * the check is made. For display, the base class builds a transform from the CMYK profile named
 * here and hands it back to setDisplayRGB(), which runs the colour through it.
 */
#include "colour/DensityColorValue.h"

#include "colour/CoordinateChecks.h"

#include "colour/ProfilesDirectory.h"

namespace YKCT {

DensityColorValue::DensityColorValue(YKColorSpace kind)
    : ColorValue(kind, {0.0, 0.0, 0.0}) {}

DensityColorValue::DensityColorValue(double blue, double green, double red, YKColorSpace kind)
    : DensityColorValue(QVector<double>{blue, green, red}, kind) {}

DensityColorValue::DensityColorValue(const double* densities, unsigned long count, YKColorSpace kind)
    : DensityColorValue(QVector<double>(densities, densities + count), kind) {}

DensityColorValue::DensityColorValue(const QVector<double>& densities, YKColorSpace kind)
    : ColorValue(kind, densities) {
    // Named with its class because virtual calls don't reach further derived classes during
    // construction. The result isn't used: a density of -0.2 is logged, not thrown.
    DensityColorValue::checkCoordinates(densities);
}

DensityColorValue& DensityColorValue::operator=(_YKColor* color) {
    ColorValue::operator=(color);
    checkColorSpace(color);
    return *this;
}

void DensityColorValue::description(QString& text) const {
    // A missing coordinate shows as -10000.
    text = QStringLiteral("blue: %1\t green: %2\t red: %3\n").arg(blue()).arg(green()).arg(red());
}

QString DensityColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getCMYKProfilePath();
}

bool DensityColorValue::setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) {
    return transformTo(rgb, transform);
}

bool DensityColorValue::checkColorSpace(YKColorSpace space) {
    // Being some density isn't enough: a value of one kind refuses the other kinds. The range test
    // relies on the density spaces being numbered without foreign ones in between.
    const bool accepted = space >= YK_DENSITY_VISUAL && space <= YK_DENSITY_I && space == colorSpace();
    return checkSpace(accepted, "DensityColorValue", "current density type", space);
}

bool DensityColorValue::checkCoordinates(const QVector<double>& densities) const {
    return checkTriple("DensityColorValue", densities, {notNegative, notNegative, notNegative});
}

} // namespace YKCT
