#pragma once

#include "colour/ColorValue.h"

#include <refrax/science.h>

namespace YKCT {

// CIE LCh, L*a*b* in polar form; the hue angle in degrees.
class LchColorValue : public ColorValue {
public:
    LchColorValue();
    // The light and the observer are those of the L*a*b* value that the numbers come from.
    LchColorValue(double L, double C, double h, YKIlluminantType = YK_ILLUMINANT_D50, YKObserverType = 0);
    LchColorValue(const double* coordinates, unsigned long count);
    explicit LchColorValue(const QVector<double>& coordinates);
    LchColorValue& operator=(_YKColor* color);
    bool init(_YKColor* color) { return checkColorSpace(color); }

    double L() const { return coordinate(0); }
    double c() const { return coordinate(1); }
    double h() const { return coordinate(2); }

    bool convertTo(LabColorValue& lab) const;

    QString inputProfile() const override;
    using ColorValue::setDisplayRGB;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;
};

} // namespace YKCT
