#pragma once

#include "colour/ColorValue.h"

#include <refrax/science.h>

struct ViewingLight;

namespace YKCT {

class UVPrimeColorValue;

// CIE XYZ: fractions for prints, cd/m2 for displays.
class XYZColorValue : public ColorValue {
public:
    // How the value is drawn.
    enum DisplayMethod : int {
        ThroughLab = 0,            // through Lab and the display's profile
        RelativeToDisplayWhite = 1 // as sRGB, relative to the display's own white
    };

    XYZColorValue();
    XYZColorValue(double X, double Y, double Z);
    XYZColorValue(const double* coordinates, unsigned long count);
    explicit XYZColorValue(const QVector<double>& coordinates);
    XYZColorValue& operator=(_YKColor* color); // takes only XYZ colours
    void copy(const XYZColorValue& other) { _displayMethod = other._displayMethod; }
    void init(_YKColor*) { _displayMethod = RelativeToDisplayWhite; }

    double X() const { return coordinate(0); }
    double Y() const { return coordinate(1); }
    double Z() const { return coordinate(2); }
    void setValue(double X, double Y, double Z) { replaceCoordinates({X, Y, Z}); } // without a check
    void setDisplayMethod(int method);

    bool xyzSum(double& sum) const; // whether there is a sum to speak of
    double deltaE(const XYZColorValue* other) const;
    bool colorTemperature(double& kelvin) const;

    bool convertTo(YxyColorValue& yxy);
    bool convertTo(UVPrimeColorValue& uv);
    bool convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer);
    bool convertTo(LabColorValue& lab, const ViewingLight& lighting, ChromaticAdaptationType adaptation);
    // A display measurement against the white and the adaptation matrix of the display's profile.
    bool convertToD50(LabColorValue& lab, XYZColorValue& white, const QVector<double>& adaptationMatrix);
    bool convertToSRGB(QColor& color, const ColorValue* whitePoint, bool emissive);
    bool convertToDisplayRGB(int display, QColor& color);

    // The white measured on each display.
    static const XYZColorValue* whitePoint(int display);
    static bool setWhitePoint(const XYZColorValue* white, int display);

    void description(QString& text) const override;
    QString inputProfile() const override;
    bool setDisplayRGB(_YKTransform* transform, RgbColorValue& rgb) override;
    bool setDisplayRGB(int display, QColor& color) override;
    using ColorValue::checkColorSpace;
    bool checkColorSpace(YKColorSpace space) override;
    bool checkCoordinates(const QVector<double>& coordinates) const override;

private:
    int _displayMethod = RelativeToDisplayWhite;
};

} // namespace YKCT
