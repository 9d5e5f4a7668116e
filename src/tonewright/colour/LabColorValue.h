#pragma once

#include "colour/ColorValue.h"

#include <refrax/science.h>

namespace YKCT {

class LchColorValue;

// CIE L*a*b*, the space in which colours are read and compared. Illuminant and observer name the conditions that the
// coordinates belong to.
class LabColorValue : public ColorValue {
public:
    LabColorValue();
    LabColorValue(double L, double a, double b, YKIlluminantType illuminant = YK_ILLUMINANT_D50,
                  YKObserverType observer = 0);
    LabColorValue(const double* coordinates, unsigned long count, YKIlluminantType illuminant, YKObserverType observer);
    explicit LabColorValue(const QVector<double>& coordinates, YKIlluminantType illuminant = YK_ILLUMINANT_D50,
                           YKObserverType observer = 0);
    LabColorValue& operator=(_YKColor* color);
    void copy(const LabColorValue& other); // illuminant and observer only
    bool init(_YKColor* color);

    double L() const { return coordinate(0); }
    double a() const { return coordinate(1); }
    double b() const { return coordinate(2); }
    void setL(double L) { setCoordinate(0, L); }
    void setA(double a) { setCoordinate(1, a); }
    void setB(double b) { setCoordinate(2, b); }
    YKIlluminantType illuminant() const { return _illuminant; }
    YKObserverType observer() const { return _observer; }
    void setConditions(YKIlluminantType illuminant, YKObserverType observer);

    bool convertTo(XYZColorValue& xyz);
    bool convertTo(LchColorValue& lch);
    // Device colours through an ICC profile, and back. A new value belongs to the caller.
    bool convertWithProfile(const QString& profilePath, ColorValue*& out);
    bool convertWithProfile(const QString& profilePath, QVector<double>& out);
    bool importWithProfile(const QString& profilePath, const QVector<double>& deviceCoordinates);

    double deltaE(eDeltaEType type, const LabColorValue* other) const; // -1.0 when it can't be computed
    static bool getDeltaEAB(const QVector<double>& first, const QVector<double>& second, double& out);
    static bool getDeltaE2000(const QVector<double>& first, const QVector<double>& second, double kL, double kC,
                              double kH, double& out);

    void description(QString& text) const override;
    QString inputProfile() const override;
    using ColorValue::setDisplayRGB;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;

private:
    YKIlluminantType _illuminant = YK_ILLUMINANT_D50;
    YKObserverType _observer = 0;
};

} // namespace YKCT
