/*
 * Gives the base class's coordinates 0 and 1 the names x and y, with no storage of its own, and
 * answers the display questions with nothing.
 */
#pragma once

#include "colour/ColorValue.h"

namespace YKCT {

// CIE 1931 chromaticity. It has no place on a screen.
class xyColorValue : public ColorValue {
public:
    xyColorValue();
    explicit xyColorValue(const QVector<double>& coordinates);
    xyColorValue& operator=(_YKColor* color);

    double x() const { return coordinate(0); }
    double y() const { return coordinate(1); }
    void setx(double x) { setCoordinate(0, x); }
    void sety(double y) { setCoordinate(1, y); }
    // Hands over both coordinates in one call, whereas setx and sety pass one each.
    void setValue(double x, double y) { replaceCoordinates({x, y}); }

    QString inputProfile() const override { return {}; }
    using ColorValue::setDisplayRGB;
    // Fails without touching the RGB value, so a caller has to look at the result.
    bool setDisplayRGB(_YKTransform*, RgbColorValue&) override { return false; }
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;
};

} // namespace YKCT
