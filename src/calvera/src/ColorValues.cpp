/*
 * Holds colours as coordinates tagged with a colour space, and converts them between spaces, to
 * and from Qt's colours and to and from the engine's handles. On the way out engineColor() builds
 * a handle from the coordinates; on the way back an assignment checks the space and copies the
 * coordinates. A value owns at most one handle, which ykUpdate() replaces and ykRelease() frees.
 * Changing the coordinates does not touch that handle, so ykUpdate() must be called again before
 * the engine sees the change.
 */
#include <calvera/colorvalues.h>

#include "EngineHandle.h"
#include "log/Log.h"

#include <refrax/science.h>

#include <cmath>
#include <utility>

using namespace calvera;

namespace CVAL {
namespace {

_YKColor* engineColor(const ColorValue& value, RFStatus& status) {
    return YKColorCreate(value.coordinates().data(), value.coordinates().size(), value.colorSpace(), 0, &status);
}

// The new handles belong to the caller. Each is appended before its status is looked at, so after
// a failure the list still holds those made so far, which the caller has to release.
template<class Value>
bool appendEngineColors(const QList<CalibrationPatch>& patches, Value CalibrationPatch::* member,
                        QVector<_YKColor*>& colors) {
    for (const CalibrationPatch& patch : patches) {
        RFStatus status = YK_OK;
        colors << engineColor(patch.*member, status);
        if (status != YK_OK)
            return logError(text("YKColorCreate() failed. Error = %1.", status));
    }
    return true;
}

} // namespace

ColorValue::ColorValue(int colorSpace, const std::vector<double>& coordinates)
    : _coordinates(coordinates)
    , _colorSpace(colorSpace) {}

// The engine handle is not copied, since two destructors would then release the same one.
ColorValue::ColorValue(const ColorValue& other)
    : ColorValue(other._colorSpace, other._coordinates) {}

// Takes over the other's colour space as well. The own handle stays and shows the former colour
// until the next ykUpdate().
ColorValue& ColorValue::operator=(const ColorValue& other) {
    _coordinates = other._coordinates;
    _colorSpace = other._colorSpace;
    return *this;
}

ColorValue::~ColorValue() {
    ykRelease();
}

// Only copies from the handle, which remains the caller's to release. Any failure is thrown by
// require(), caught below and logged, so callers see no exception and the value keeps its old
// coordinates.
ColorValue& ColorValue::operator=(_YKColor* color) {
    RFStatus status = YK_OK;
    // Has to follow each engine call directly, because the next one overwrites the shared status.
    const auto check = [&](const char* call) {
        require(status == YK_OK, text("%1() failed. Error = %2.", call, status));
    };
    try {
        require(color, "NULL YKColorRef.");
        const int space = YKColorGetColorSpace(color, &status);
        check("YKColorGetColorSpace");
        require(space == _colorSpace,
                text("Attempt to assign color from colorspace %1 to colorspace %2.", space, _colorSpace));
        std::vector<double> coordinates(YKColorGetNumberOfCoordinates(color, &status));
        check("YKColorGetNumberOfCoordinates");
        YKColorGetCoordinates(color, coordinates.data(), &status);
        check("YKColorGetCoordinates");
        // Assigned last, after every check, so a failure halfway can't leave a mixture.
        _coordinates = coordinates;
    } catch (const CalException& failure) {
        logError(failure.message);
    }
    return *this;
}

// The returned handle still belongs to this value. It ends with the next ykUpdate(), with
// ykRelease() or with the value itself, so callers must not release it.
_YKColor* ColorValue::ykUpdate() {
    ykRelease();
    RFStatus status = YK_OK;
    _ykColor = engineColor(*this, status);
    if (status != YK_OK)
        logError(text("ColorValue::ykUpdate(): YKColorCreate() failed. Error=%1.", status));
    return _ykColor;
}

void ColorValue::ykRelease() {
    // The member is cleared as the handle is given up, which makes a second release harmless.
    if (_ykColor)
        YKColorRelease(std::exchange(_ykColor, nullptr));
}

// An index beyond the coordinates is ignored without a message.
void ColorValue::set(std::size_t index, double value) {
    if (index < _coordinates.size())
        _coordinates[index] = value;
}

bool ColorValue::setAll(std::vector<double> coordinates) {
    _coordinates = std::move(coordinates);
    return true;
}

RgbColorValue::RgbColorValue(const std::vector<double>& coordinates)
    : ColorValue(YK_RGB, coordinates) {}

RgbColorValue::RgbColorValue(const QColor& color)
    : RgbColorValue() {
    *this = color;
}

RgbColorValue& RgbColorValue::operator=(const QColor& color) {
    setValue(color.red(), color.green(), color.blue());
    return *this;
}

RgbColorValue::operator QColor() const {
    return QColor::fromRgbF(R() / 255, G() / 255, B() / 255);
}

xyColorValue::xyColorValue(const std::vector<double>& coordinates)
    : ColorValue(YK_CHROMATICITY_XY, coordinates) {}

XYZColorValue::XYZColorValue(const std::vector<double>& coordinates)
    : ColorValue(YK_XYZ, coordinates) {}

// x and y are the shares of X and Y in the sum: XYZ (95, 100, 105) has the sum 300 and gives Y =
// 100, x = 0.3167, y = 0.3333.
bool XYZColorValue::convertTo(YxyColorValue& converted) const {
    const double sum = X() + Y() + Z();
    // Negative sums are refused here too. The output is then left as it was.
    if (sum < ZERO_THRESHOLD)
        return logError("Cannot convert XYZ to Yxy when X+Y+Z == 0.");
    return converted.setValue(Y(), X() / sum, Y() / sum);
}

YxyColorValue::YxyColorValue(const std::vector<double>& coordinates)
    : ColorValue(YK_YXY, coordinates) {}

// The inverse of the conversion above: Y = 100, x = 0.3167, y = 0.3333 leads back to X = 95 and Z
// = 100 * 0.35 / 0.3333 = 105.
bool YxyColorValue::convertTo(XYZColorValue& converted) const {
    if (y() < ZERO_THRESHOLD)
        return logError("Cannot convert Yxy to XYZ when y == 0.");
    return converted.setValue(x() * Y() / y(), Y(), Y() * (1 - x() - y()) / y());
}

bool YxyColorValue::fromTemperature(double kelvin, bool tungsten) {
    RFStatus status = YK_OK;
    // Both creators share one signature, so the flag merely picks the function. The handle
    // releases the illuminant on every return below.
    const EngineHandle<_YKIlluminant, YKIlluminantRelease> illuminant(
        (tungsten ? YKIlluminantCreateForTungsten : YKIlluminantCreateForDaylight)(kelvin, &status));
    if (status != YK_OK)
        return logError(text("Could not create an illuminant from temperature, error=%1.", status));
    const EngineColor color(YKComputeIlluminantYxy(illuminant.get(), &status));
    if (status != YK_OK)
        return logError(text("Could not compute equivalent color from illuminant, error=%1.", status));
    *this = color.get();
    return true;
}

// The plain mean of each coordinate. It is not the colour of the two lights mixed, where x and y
// would be weighted by Y / y.
YxyColorValue averageYxy(const YxyColorValue& a, const YxyColorValue& b) {
    return YxyColorValue({(a.Y() + b.Y()) / 2, (a.x() + b.x()) / 2, (a.y() + b.y()) / 2});
}

// The three differences count alike though their scales differ, so Y soon dominates: differences
// of 1, 0.01 and 0.01 give 1.0001.
double deltaYxy(const YxyColorValue& a, const YxyColorValue& b) {
    return std::hypot(a.Y() - b.Y(), a.x() - b.x(), a.y() - b.y());
}

bool PatchVec::ykTargets(QVector<_YKColor*>& colors) const {
    return appendEngineColors(_patches, &CalibrationPatch::target, colors);
}

bool PatchVec::ykMeasurements(QVector<_YKColor*>& colors) const {
    return appendEngineColors(_patches, &CalibrationPatch::measurement, colors);
}

} // namespace CVAL
