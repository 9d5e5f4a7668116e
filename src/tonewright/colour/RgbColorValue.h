/*
 * Declares a colour value of three device channels that can be filled from a QColor, an engine
 * colour or plain numbers. It answers the questions of its base class about white, sRGB and the
 * input profile.
 */
#pragma once

#include "colour/DeviceDependentColorValue.h"

namespace YKCT {

// Device RGB, each channel from 0 to 255.
class RgbColorValue : public DeviceDependentColorValue {
public:
    static constexpr double MAX_RGB_CHANNEL_VALUE = 255.0;

    RgbColorValue();
    explicit RgbColorValue(const QColor& color);
    RgbColorValue(double r, double g, double b);
    RgbColorValue(const double* channels, unsigned long count);
    explicit RgbColorValue(const QVector<double>& channels);
    RgbColorValue& operator=(const QColor& color);
    RgbColorValue& operator=(_YKColor* color);
    // Only checks the colour space; the channels are not taken from the colour here.
    bool init(_YKColor* color) { return checkColorSpace(color); }

    double R() const { return coordinate(0); }
    double G() const { return coordinate(1); }
    double B() const { return coordinate(2); }
    operator QColor() const;
    QColor screenColor() const; // the channels cut to whole numbers, as screens take them

    bool isWhite() const override;
    bool convertToSrgb(RgbColorValue& rgb) override;
    QString inputProfile() const override;
    using ColorValue::checkColorSpace;
    // Overriding one overload would hide the others of the base, such as the check of an engine
    // colour, hence the using above.
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& channels) const override;
};

} // namespace YKCT
