#pragma once

#include "colour/ColorValue.h"

namespace YKCT {

// CIE 1976 u'v' chromaticity. It has no place on a screen.
class UVPrimeColorValue : public ColorValue {
    Q_OBJECT

public:
    UVPrimeColorValue();
    explicit UVPrimeColorValue(const QVector<double>& coordinates);

    double u() const { return coordinate(0); }
    double v() const { return coordinate(1); }

    bool convertToxy(double& x, double& y) const;
    bool fromxy(double x, double y); // appends to the coordinates: call it on an empty value

    QString inputProfile() const override { return {}; }
    using ColorValue::setDisplayRGB;
    bool setDisplayRGB(_YKTransform*, RgbColorValue&) override { return false; }
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;
};

} // namespace YKCT
