/*
 * Holds a colour as Y, x and y, in that order, and converts it to XYZ by arithmetic or to Lab
 * through the shared engine helper. Drawing goes through Lab under D50 and then the display's
 * colour. The coordinate check reports unsound numbers but does not take them back.
 */
#include "colour/YxyColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/CoordinateChecks.h"
#include "colour/LabColorValue.h"
#include "colour/LabConversion.h"
#include "colour/XYZColorValue.h"

#include "colour/ProfilesDirectory.h"
#include "foundation/Logger.h"

namespace YKCT {

YxyColorValue::YxyColorValue()
    : YxyColorValue(0.0, 0.0, 0.0) {}

YxyColorValue::YxyColorValue(double Y, double x, double y)
    : YxyColorValue(QVector<double>{Y, x, y}) {}

YxyColorValue::YxyColorValue(const double* coordinates, unsigned long count)
    : YxyColorValue(QVector<double>(coordinates, coordinates + count)) {}

YxyColorValue::YxyColorValue(const QVector<double>& coordinates)
    : ColorValue(YK_YXY, coordinates) {
    // Named with its class because virtual dispatch in a constructor stops at this class anyway.
    // The answer is not used, so construction goes on with the numbers given.
    YxyColorValue::checkCoordinates(coordinates);
}

YxyColorValue& YxyColorValue::operator=(_YKColor* color) {
    ColorValue::operator=(color);
    checkColorSpace(color);
    return *this;
}

bool YxyColorValue::setChecked(int index, double value) {
    // Written before the check, so a refused number stays in the value.
    setCoordinate(index, value);
    return checkCoordinates(coordinates());
}

bool YxyColorValue::convertTo(XYZColorValue& xyz) const {
    // Keeps the division below away from zero. A default value, with all three at zero, is
    // therefore refused as well.
    if (y() < 0.001) {
        logError(QStringLiteral("%1 -> Cannot convert Yxy to XYZ when y == 0.").arg(sourceLocation()));
        return false;
    }
    // For example, Y 0.5, x 0.3 and y 0.25 give a scale of 2, hence X 0.6 and Z 0.9.
    const double scale = Y() / y();
    xyz.setValue(x() * scale, Y(), (1.0 - x() - y()) * scale);
    return true;
}

bool YxyColorValue::convertTo(LabColorValue& lab, YKIlluminantType illuminant, YKObserverType observer) {
    return convertToLab(ykUpdate(), illuminant, observer, lab, nullptr);
}

QString YxyColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getXYZProfilePath();
}

bool YxyColorValue::setDisplayRGB(_YKTransform*, RgbColorValue&) {
    return false;
}

bool YxyColorValue::setDisplayRGB(int display, QColor& color) {
    LabColorValue lab;
    // On failure the caller's colour is left as it was, whereas XYZColorValue turns it white.
    if (!convertTo(lab, YK_ILLUMINANT_D50, 0))
        return false;
    color = lab.displayRGB(display);
    return true;
}

bool YxyColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_YXY, "YxyColorValue", "Yxy", space);
}

bool YxyColorValue::checkCoordinates(const QVector<double>& coordinates) const {
    return checkTriple("YxyColorValue", coordinates, {notNegative, notNegative, notNegative});
}

} // namespace YKCT
