/*
 * Implements ink values in percent: building them from numbers, a QColor or an engine colour,
 * checking them and turning them back into a QColor. The constructors that take channels store
 * them and then only log a fault, whereas setCoordinates() in the base asks checkCoordinates()
 * first and refuses bad ones. Code that reads the channels therefore can't count on 0 to 100.
 */
#include "colour/CmykColorValue.h"

#include "colour/ColorToolsLogger.h"
#include "colour/CoordinateChecks.h"

#include "colour/ProfilesDirectory.h"

#include <refrax/colour.h>

#include <QStringList>

#include <algorithm>

namespace YKCT {
namespace {

// What is wrong with the channels; empty when nothing is.
QString faultOf(YKColorSpace space, const QVector<double>& channels) {
    // The count comes from the engine for the given space, so the same check serves values with
    // more than four inks.
    int expected = 0;
    if (!YKColorSpaceCoordinateCount(space, &expected))
        return QStringLiteral("Colorspace %1 not supported.").arg(space);
    if (channels.size() != expected)
        return QStringLiteral("Expected %1 coordinates, got %2.").arg(expected).arg(channels.size());

    constexpr CoordinateRange percent{0.0, CmykColorValue::MAX_CMYK_CHANNEL_VALUE};
    const auto bad =
        std::find_if_not(channels.begin(), channels.end(), [&](double channel) { return percent.holds(channel); });
    if (bad == channels.end())
        return {};
    QStringList list;
    // Three significant digits: 100.4 is listed as 100, so a channel that was refused can look
    // valid in the message.
    for (const double channel : channels)
        list += QString::number(channel, 'g', 3);
    // Counts from 1. The channels 10, 120, 0, 0 give "coordinate 2 of 4: (10 120 0 0)".
    return QStringLiteral("Bad CMYK value in coordinate %1 of %2: (%3).")
        .arg(bad - channels.begin() + 1)
        .arg(channels.size())
        .arg(list.join(QLatin1Char(' ')));
}

} // namespace

CmykColorValue::CmykColorValue()
    : DeviceDependentColorValue(YK_CMYK) {}

CmykColorValue::CmykColorValue(const QColor& color)
    : CmykColorValue() {
    *this = color;
}

CmykColorValue::CmykColorValue(const double* channels, unsigned long count)
    : CmykColorValue(YK_CMYK, channels, count) {}

CmykColorValue::CmykColorValue(const QVector<double>& channels)
    : CmykColorValue(YK_CMYK, channels) {}

// The pointer must lead to at least count numbers; they are copied.
CmykColorValue::CmykColorValue(YKColorSpace space, const double* channels, unsigned long count)
    : CmykColorValue(space, QVector<double>(channels, channels + count)) {}

CmykColorValue::CmykColorValue(YKColorSpace space, const QVector<double>& channels)
    : DeviceDependentColorValue(space, channels) {
    checkCmykCoordinates(space, channels);
}

CmykColorValue::CmykColorValue(YKColorSpace space)
    : DeviceDependentColorValue(space) {}

CmykColorValue::CmykColorValue(_YKColor* color)
    : DeviceDependentColorValue(color) {}

// QColor's parts run from 0 to 1, so 0.25 becomes 25 percent. They go in without a check.
CmykColorValue& CmykColorValue::operator=(const QColor& color) {
    replaceCoordinates({color.cyanF() * 100, color.magentaF() * 100, color.yellowF() * 100, color.blackF() * 100});
    return *this;
}

CmykColorValue& CmykColorValue::operator=(_YKColor* color) {
    // Stores a copy, so the caller keeps its engine colour.
    ColorValue::operator=(color);
    checkColorSpace(color);
    return *this;
}

CmykColorValue::operator QColor() const {
    // Clamped because stored channels can lie outside the range, which fromCmykF() doesn't accept:
    // 50 gives 0.5, and 120 gives 1.
    const auto part = [](double percent) { return std::clamp(percent / MAX_CMYK_CHANNEL_VALUE, 0.0, 1.0); };
    return QColor::fromCmykF(part(C()), part(M()), part(Y()), part(K()));
}

bool CmykColorValue::checkCmykCoordinates(YKColorSpace space, const QVector<double>& channels) const {
    const QString fault = faultOf(space, channels);
    if (!fault.isEmpty())
        logError(fault);
    return fault.isEmpty();
}

void CmykColorValue::description(QString& text) const {
    text = QStringLiteral("CMYK = { %1 %2 %3 %4 }").arg(C()).arg(M()).arg(Y()).arg(K());
}

bool CmykColorValue::isWhite() const {
    // The cast cuts off decimals, so an ink below 0.01 percent counts as none: 0.009 gives 0, 0.02
    // gives 2. A value without coordinates is white too.
    return std::all_of(coordinates().begin(), coordinates().end(), [](double ink) { return int(ink * 100) == 0; });
}

QString CmykColorValue::inputProfile() const {
    return ProfilesDirectory::getInstance()->getCMYKProfilePath();
}

bool CmykColorValue::checkColorSpace(YKColorSpace space) {
    return checkSpace(space == YK_CMYK, "CmykColorValue", "CMYK", space);
}

// setCoordinates() stores the channels only when this answers true.
bool CmykColorValue::checkCoordinates(const QVector<double>& channels) const {
    return checkCmykCoordinates(YK_CMYK, channels);
}

} // namespace YKCT
