/*
 * Declares the four-ink colour value on top of the device-dependent base. Constructors and checks
 * take the colour space as a parameter, so that classes with more inks can reuse them.
 */
#pragma once

#include "colour/DeviceDependentColorValue.h"

namespace YKCT {

// Ink amounts of cyan, magenta, yellow and black in percent; base of the values with further inks.
class CmykColorValue : public DeviceDependentColorValue {
public:
    static constexpr double MAX_CMYK_CHANNEL_VALUE = 100.0;

    CmykColorValue();
    explicit CmykColorValue(const QColor& color);
    CmykColorValue(const double* channels, unsigned long count);
    explicit CmykColorValue(const QVector<double>& channels);
    // Reads count numbers from the pointer and copies them.
    CmykColorValue(YKColorSpace space, const double* channels, unsigned long count);
    CmykColorValue(YKColorSpace space, const QVector<double>& channels);
    explicit CmykColorValue(YKColorSpace space);
    explicit CmykColorValue(_YKColor* color);
    CmykColorValue& operator=(const QColor& color);
    CmykColorValue& operator=(_YKColor* color);
    // A null colour passes, because the base's check accepts it.
    bool init(_YKColor* color) { return checkColorSpace(color); }

    // These four accessors rely on the order cyan, magenta, yellow, black, which the assignment
    // from a QColor also writes.
    double C() const { return coordinate(0); }
    double M() const { return coordinate(1); }
    double Y() const { return coordinate(2); }
    double K() const { return coordinate(3); }
    operator QColor() const;

    bool checkCmykCoordinates(YKColorSpace space, const QVector<double>& channels) const;

    void description(QString& text) const override;
    bool isWhite() const override;
    QString inputProfile() const override;
    using ColorValue::checkColorSpace;
    // This override alone would hide the base's overload for engine colours, which init() calls;
    // the using declaration keeps it visible.
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& channels) const override;
};

} // namespace YKCT
