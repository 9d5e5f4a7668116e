/*
 * A colour value whose three coordinates are filter densities, with the kind of density fixed by
 * the colour space given at construction. Storage, caching and conversion come from the base
 * class, while this class supplies the names, the checks and the profile for display.
 */
#pragma once

#include "colour/ColorValue.h"

namespace YKCT {

// An ISO density through a blue, a green and a red filter. The colour space says which kind of density it is.
class DensityColorValue : public ColorValue {
public:
    // Starts with three zeros, so the setters have coordinates to write to.
    explicit DensityColorValue(YKColorSpace kind);
    DensityColorValue(double blue, double green, double red, YKColorSpace kind);
    DensityColorValue(const double* densities, unsigned long count, YKColorSpace kind);
    DensityColorValue(const QVector<double>& densities, YKColorSpace kind);
    DensityColorValue& operator=(_YKColor* color);
    bool init(_YKColor* color) { return checkColorSpace(color); }

    // Blue comes first, the reverse of the usual RGB order; engine colours and arrays must follow
    // it too.
    double blue() const { return coordinate(0); }
    double green() const { return coordinate(1); }
    double red() const { return coordinate(2); }
    void setBlue(double density) { setCoordinate(0, density); }
    void setGreen(double density) { setCoordinate(1, density); }
    void setRed(double density) { setCoordinate(2, density); }

    void description(QString& text) const override;
    QString inputProfile() const override;
    using ColorValue::setDisplayRGB;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& densities) const override;
};

} // namespace YKCT
