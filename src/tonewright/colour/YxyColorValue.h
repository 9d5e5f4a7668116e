/*
 * Declares a colour value stored as Y, x, y whose setters write one number and then check all
 * three together. While several numbers are being changed in turn, an early setter can therefore
 * answer false because of one not yet replaced.
 */
#pragma once

#include "colour/ColorValue.h"

#include <refrax/science.h>

namespace YKCT {

// CIE Yxy: luminance or reflectance, then the chromaticity.
class YxyColorValue : public ColorValue {
public:
    YxyColorValue();
    YxyColorValue(double Y, double x, double y);
    YxyColorValue(const double* coordinates, unsigned long count);
    explicit YxyColorValue(const QVector<double>& coordinates);
    YxyColorValue& operator=(_YKColor* color);
    // Only checks the space and answers the result; there are no further fields here to fill from
    // the colour.
    bool init(_YKColor* color) { return checkColorSpace(color); }

    double Y() const { return coordinate(0); }
    double x() const { return coordinate(1); }
    double y() const { return coordinate(2); }
    // Write the number and answer whether the whole value is sound.
    bool setY(double Y) { return setChecked(0, Y); }
    bool setx(double x) { return setChecked(1, x); }
    bool sety(double y) { return setChecked(2, y); }

    // Const because it works on the coordinates alone, while the Lab conversion needs ykUpdate()
    // and so a value that may change.
    bool convertTo(XYZColorValue& xyz) const;
    bool convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer);

    QString inputProfile() const override;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
    bool setDisplayRGB(int display, QColor& color) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;

private:
    // The order there is the reverse of the one stored here.
    void take(const CorvaneDevice::MeasurementRep& representation) override; // holds y, x, Y
    bool setChecked(int index, double value);
};

} // namespace YKCT
