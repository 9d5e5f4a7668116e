/*
 * Holds a CIE XYZ colour, converts it to other colour spaces and works out how it is drawn on a
 * display. Some conversions are plain arithmetic on the coordinates; others hand an engine colour
 * to the engine or to the shared Lab helpers. Drawing follows the display method: either sRGB
 * relative to the white stored for that display, or Lab and then the display's own colour. The
 * stored whites are shared by the whole program, so a display's white has to be set before drawing
 * for it to count.
 */
#include "colour/XYZColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/CoordinateChecks.h"
#include "colour/LabColorValue.h"
#include "colour/LabConversion.h"
#include "colour/RgbColorValue.h"
#include "colour/UVPrimeColorValue.h"
#include "colour/YxyColorValue.h"

#include "colour/ProfilesDirectory.h"

#include <refrax/colour.h>

#include <algorithm>
#include <cmath>
#include <map>

namespace YKCT {
namespace {

// The white measured on each display. Entries stay where they are: callers keep pointers to them.
std::map<int, XYZColorValue>& displayWhitePoints() {
    static std::map<int, XYZColorValue> whites;
    return whites;
}

} // namespace

XYZColorValue::XYZColorValue()
    : XYZColorValue(0.0, 0.0, 0.0) {}

XYZColorValue::XYZColorValue(double X, double Y, double Z)
    : ColorValue(YK_XYZ, {X, Y, Z}) {}

XYZColorValue::XYZColorValue(const double* coordinates, unsigned long count)
    : ColorValue(YK_XYZ, coordinates, count) {}

XYZColorValue::XYZColorValue(const QVector<double>& coordinates)
    : ColorValue(YK_XYZ, coordinates) {}

// The space is checked first, so a colour of another space leaves this value as it was. An
// accepted one also resets the display method through init(), so a method chosen earlier has to be
// set again.
XYZColorValue& XYZColorValue::operator=(_YKColor* color) {
    if (!checkColorSpace(color)) {
        logError(QStringLiteral("XYZColorValue::operator=(): Attempted to assign from non-XYZ color."));
        return *this;
    }
    ColorValue::operator=(color);
    init(color);
    return *this;
}

void XYZColorValue::setDisplayMethod(int method) {
    _displayMethod = method;
    // An RGB worked out by the former method no longer fits. The number itself is not checked
    // here: an unsupported one only shows in setDisplayRGB(), which logs it and draws white.
    clearRGB();
}

bool XYZColorValue::xyzSum(double& sum) const {
    sum = X() + Y() + Z();
    // The sum must reach 0.0001 in size: 0.00005 scales to 0.5 and is refused. The caller's
    // variable is written either way.
    return std::abs(sum * 10000.0) >= 1.0;
}

double XYZColorValue::deltaE(const XYZColorValue* other) const {
    // Plain Euclidean distance in XYZ, on the scale of the values themselves and not in Lab units:
    // differences of 0.03, 0.04 and 0 give 0.05.
    return std::hypot(X() - other->X(), Y() - other->Y(), Z() - other->Z());
}

bool XYZColorValue::colorTemperature(double& kelvin) const {
    RFStatus status = YK_OK;
    // Written even when the engine reports an error, so the number counts only if the method
    // returns true.
    kelvin = YKGetColorTempFromXYZ(coordinates().constData(), &status);
    return status == YK_OK ||
           failed("XYZColorValue::colorTemperature(): YKGetColorTempFromXYZ() failed. Error=%1.", status);
}

bool XYZColorValue::convertTo(YxyColorValue& yxy) {
    RFStatus status = YK_OK;
    const EngineColor result(YKConvertColor(ykUpdate(), YK_YXY, &status));
    if (!result || status != YK_OK)
        return false;
    yxy = result.get();
    return true;
}

bool XYZColorValue::convertTo(UVPrimeColorValue& uv) {
    double sum = 0.0;
    // The sum itself is not used further; the test keeps black, whose divisor would be zero, out
    // of the division below.
    if (!xyzSum(sum))
        return false;
    // For example, X 0.9505, Y 1.0 and Z 1.089 give a divisor of 19.2175, hence u' 0.1978 and v'
    // 0.4683.
    const double divisor = X() + 15.0 * Y() + 3.0 * Z();
    return uv.setCoordinates({4.0 * X() / divisor, 9.0 * Y() / divisor});
}

bool XYZColorValue::convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer) {
    return convertToLab(ykUpdate(), illuminant, observer, lab, "XYZColorValue");
}

// The test for a valid adaptation relies on the enumerators lying next to each other, with
// Bradford first and CMCCAT2000 last. One added outside these bounds would be treated as no
// adaptation.
bool XYZColorValue::convertTo(LabColorValue& lab, const ViewingLight& lighting, ChromaticAdaptationType adaptation) {
    // Any other choice than the four adaptations stands for none: the numbers count as seen under D50.
    if (adaptation < ChromaticAdaptationType_Bradford || adaptation > ChromaticAdaptationType_CMCCAT2000)
        return convertTo(lab, YK_ILLUMINANT_D50, 0);
    const EngineColor color(YKColorCreate(coordinates().constData(), coordinates().size(), YK_XYZ, 0));
    return convertToLab(color, lighting, adaptation, lab, "XYZColorValue");
}

bool XYZColorValue::convertToD50(LabColorValue& lab, XYZColorValue& white, const QVector<double>& adaptationMatrix) {
    return convertDisplayMeasurementToLab(*this, white, adaptationMatrix, lab);
}

bool XYZColorValue::convertToSRGB(QColor& color, const ColorValue* whitePoint, bool emissive) {
    _YKColor* source = ykUpdate();
    const QVector<double>& white = whitePoint->coordinates();
    // Starts as an error so that a white with fewer than three coordinates takes the failure path
    // below without the engine being called.
    RFStatus status = YK_BAD_PARAMETER;
    if (white.size() >= 3)
        YKColorSetWhitePoint(source, white.constData(), &status);
    if (status != YK_OK)
        return failed("YKColorSetWhitePoint() failed. error = %1.", status);
    // The white and the emissive flag belong to the source colour, so both have to be set before
    // it is converted.
    YKColorSetEmmisive(source, emissive, &status);
    if (status != YK_OK)
        return failed("YKColorSetEmmisive() failed. error = %1.", status);

    const EngineSpaceDefinition sRGB(YKCreate_sRGB_ColorSpaceDefinition());
    if (!sRGB) {
        logError(QStringLiteral("YKCreate_sRGB_ColorSpaceDefinition() failed."));
        return false;
    }
    const EngineColor result(YKConvertColorWithColorSpaceDefinition(source, sRGB.get(), &status));
    if (!result || status != YK_OK)
        return failed("Error calling YKConvertColorWithColorSpaceDefinition(xyzRef, sRGBDef, &ykStatus):%1", status);
    QVector<double> channels(3);
    YKColorGetCoordinates(result.get(), channels.data(), &status);
    if (status != YK_OK)
        return failed("YKColorGetCoordinates() failed. error = %1.", status);

    const QColor screen = RgbColorValue(channels).screenColor();
    // The caller's alpha is kept. As this is the only write to the colour, a failure further up
    // leaves it unchanged.
    color.setRgb(screen.red(), screen.green(), screen.blue(), color.alpha());
    return true;
}

bool XYZColorValue::convertToDisplayRGB(int display, QColor& color) {
    LabColorValue lab;
    if (!convertTo(lab, YK_ILLUMINANT_D50, 0))
        return false;
    color = lab.displayRGB(display);
    return true;
}

const XYZColorValue* XYZColorValue::whitePoint(int display) {
    static const XYZColorValue defaultWhitePoint(95.0, 100.0, 108.9);
    // A pointer to the default white does not follow a later setWhitePoint(); callers have to ask
    // again once a white has been stored.
    const auto white = displayWhitePoints().find(display);
    return white == displayWhitePoints().end() ? &defaultWhitePoint : &white->second;
}

bool XYZColorValue::setWhitePoint(const XYZColorValue* white, int display) {
    // Overwrites an existing entry in place, so pointers handed out earlier for this display see
    // the new white.
    displayWhitePoints()[display] = *white;
    return true;
}

void XYZColorValue::description(QString& text) const {
    text = QStringLiteral("X : %1\t Y : %2\t Z : %3\n").arg(X()).arg(Y()).arg(Z());
}

QString XYZColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getXYZProfilePath();
}

bool XYZColorValue::setDisplayRGB(_YKTransform*, RgbColorValue&) {
    return false;
}

bool XYZColorValue::setDisplayRGB(int display, QColor& color) {
    bool drawn = false;
    switch (_displayMethod) {
    case RelativeToDisplayWhite:
        drawn = convertToSRGB(color, whitePoint(display), true);
        break;
    case ThroughLab:
        drawn = convertToDisplayRGB(display, color);
        break;
    default:
        logError(QStringLiteral("XYZColorValue::setDisplayRGB(): unsupported method."));
    }
    // Also replaces whatever alpha the caller had, as Qt::white is opaque.
    if (!drawn)
        color = Qt::white;
    return drawn;
}

bool XYZColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_XYZ, "XYZColorValue", "XYZ", space);
}

// Silent: a dark patch often reads slightly below zero.
bool XYZColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    // Zero passes, -0.001 does not, and neither does NaN, since its comparison is false.
    return coordinates.size() == 3 &&
           std::all_of(coordinates.begin(), coordinates.end(), [](double value) { return value >= 0.0; });
}

} // namespace YKCT
