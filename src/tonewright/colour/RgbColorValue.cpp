/*
 * Implements device RGB values on a scale from 0 to 255 and their exchange with QColor and engine
 * colours. Values built from channels are checked against that range as they are made. On the way
 * out there are two roads to a QColor: the conversion operator keeps fractions, while
 * screenColor() cuts to whole channels.
 */
#include "colour/RgbColorValue.h"

#include "colour/CoordinateChecks.h"

#include "colour/ProfilesDirectory.h"

#include <algorithm>

namespace YKCT {
namespace {

// Float noise of a conversion must not turn white into 254.
int wholeChannel(double channel) {
    // A channel of 254.9999999 becomes 255.0000009 and is clamped to 255; without the addition,
    // int() would cut it to 254.
    constexpr double noise = 1e-6;
    return int(std::clamp(channel + noise, 0.0, RgbColorValue::MAX_RGB_CHANNEL_VALUE));
}

} // namespace

RgbColorValue::RgbColorValue()
    : DeviceDependentColorValue(YK_RGB) {}

RgbColorValue::RgbColorValue(const QColor& color)
    : RgbColorValue() {
    *this = color;
}

RgbColorValue::RgbColorValue(double r, double g, double b)
    : RgbColorValue(QVector<double>{r, g, b}) {}

RgbColorValue::RgbColorValue(const double* channels, unsigned long count)
    : DeviceDependentColorValue(YK_RGB, channels, count) {
    // The class is named because a constructor does not reach overrides of derived classes anyway.
    RgbColorValue::checkCoordinates(coordinates());
}

RgbColorValue::RgbColorValue(const QVector<double>& channels)
    : DeviceDependentColorValue(YK_RGB, channels) {
    RgbColorValue::checkCoordinates(coordinates());
}

RgbColorValue& RgbColorValue::operator=(const QColor& color) {
    replaceCoordinates({double(color.red()), double(color.green()), double(color.blue())});
    return *this;
}

RgbColorValue& RgbColorValue::operator=(_YKColor* color) {
    ColorValue::operator=(color);
    checkColorSpace(color);
    return *this;
}

RgbColorValue::operator QColor() const {
    // Clamping keeps channels slightly outside the range from reaching QColor, which expects parts
    // from 0 to 1.
    const auto part = [](double channel) { return std::clamp(channel / MAX_RGB_CHANNEL_VALUE, 0.0, 1.0); };
    return QColor::fromRgbF(part(R()), part(G()), part(B()));
}

QColor RgbColorValue::screenColor() const {
    return {wholeChannel(R()), wholeChannel(G()), wholeChannel(B())};
}

bool RgbColorValue::isWhite() const {
    // Compares whole hundredths, cutting off the rest: 255.004 gives 25500 and is white, 254.99
    // gives 25499 and is not.
    return std::all_of(coordinates().begin(), coordinates().end(),
                       [](double channel) { return int(channel * 100) == 25500; });
}

bool RgbColorValue::convertToSrgb(RgbColorValue& rgb) {
    // The channels are taken as sRGB already, so there is nothing to compute and no way to fail.
    rgb = *this;
    return true;
}

QString RgbColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getRGBProfilePath();
}

bool RgbColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_RGB, "RgbColorValue", "RGB", space);
}

bool RgbColorValue::checkCoordinates(const QVector<double>& channels) const {
    constexpr CoordinateRange channel{0.0, MAX_RGB_CHANNEL_VALUE};
    return checkTriple("RgbColorValue", channels, {channel, channel, channel});
}

} // namespace YKCT
