/*
 * Brings readings into XYZ and Yxy, finds them again by the colour that was shown, and derives
 * from them the gamma, the mixture of the primaries, the light of the room and the illuminance.
 * Readings enter through add(), which makes XYZ out of a spectrum; the calculations then fetch it
 * with xyz(), of() and ofGrey(). These return null for what is missing, so each calculation has
 * its own answer for that case.
 */
#include "display/measurement/Readings.h"

#include "colour/MeasuredColorValue.h"
#include "colour/Patch.h"
#include "colour/RgbColorValue.h"
#include "colour/SpectralColorValue.h"
#include "foundation/Logger.h"
#include "records/DisplayMeasurementInfo.h"

#include <QMatrix4x4>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

using namespace YKCT;

constexpr YKMeasurementType Emission = 0;

const SpectralColorValue* spectrum(const MeasuredColorValue& value) {
    ColorValue* held = nullptr;
    SpectralColorValue* found = nullptr;
    return value.colorValue(YK_SPECTRAL, held) && held->toSpectral(found) ? found : nullptr;
}

// Adds a colour that convert() can fill, unless there is one of its kind.
template<class Color, class Convert>
bool addIfMissing(MeasuredColorValue& value, YKColorSpace space, Convert convert) {
    // A colour that is already held counts as success and isn't replaced, so a second call changes
    // nothing.
    ColorValue* held = nullptr;
    if (value.colorValue(space, held))
        return true;
    auto color = std::make_unique<Color>();
    // The value gets the colour only after a successful conversion; otherwise the unique_ptr
    // deletes it.
    return convert(*color) && value.addColorValue(color.release());
}

// Having no spectrum is a success too: an instrument that gives only XYZ leaves nothing to
// convert.
bool addFromSpectrum(MeasuredColorValue& value) {
    const SpectralColorValue* const measured = spectrum(value);
    return !measured || addIfMissing<XYZColorValue>(
                            value, YK_XYZ, [&](XYZColorValue& color) { return measured->convertTo(color, Emission); });
}

} // namespace

bool Readings::add(const CorvaneDevice::Measurement& measurement, MeasuredColorValue& value) {
    if (value.addColorValues(measurement) && addFromSpectrum(value))
        return true;
    Logger::display().error(sourceLocation(), QStringLiteral("A measurement could not be converted."));
    return false;
}

const XYZColorValue* Readings::xyz(const MeasuredColorValue& value) {
    ColorValue* held = nullptr;
    XYZColorValue* found = nullptr;
    return value.colorValue(YK_XYZ, held) && held->toXYZ(found) ? found : nullptr;
}

const YxyColorValue* Readings::yxy(const MeasuredColorValue& value) {
    ColorValue* held = nullptr;
    YxyColorValue* found = nullptr;
    return value.colorValue(YK_YXY, held) && held->toYxy(found) ? found : nullptr;
}

// The first patch with that colour and an emissive measurement decides, even if it holds no XYZ
// and the result is null.
const XYZColorValue* Readings::of(const QList<Patch>& patches, const QColor& shown) {
    for (const Patch& patch : patches) {
        ColorValue* value = nullptr;
        RgbColorValue* rgb = nullptr;
        MeasuredColorValue* measurement = nullptr;
        if (patch.targetColor(YK_RGB, value) && value->toRgb(rgb) && rgb->screenColor() == shown &&
            patch.measuredColor(IlluminationMode_Emissive, measurement))
            return xyz(*measurement);
    }
    return nullptr;
}

const XYZColorValue* Readings::ofGrey(const QList<Patch>& patches, int level) {
    return of(patches, {level, level, level});
}

// The mean of the gammas at the single greys from 64 to 200, as far as they were measured. Without
// black or white the loop doesn't start, and the result is 0.
double Readings::gamma(const QList<Patch>& patches) {
    constexpr int dark = 64, light = 200; // beyond them little errors count much
    const XYZColorValue *const black = ofGrey(patches, 0), *const white = ofGrey(patches, 255);
    double sum = 0;
    int count = 0;
    for (int level = dark; black && white && level <= light; ++level)
        if (const XYZColorValue* const grey = ofGrey(patches, level)) {
            // A grey of 128 that lies 22 % of the way from black to white gives log 0.22 / log
            // 0.502, about 2.2. Black is taken off first, since its light isn't part of the tone
            // curve.
            sum += std::log((grey->Y() - black->Y()) / (white->Y() - black->Y())) / std::log(level / 255.0);
            ++count;
        }
    return count > 0 ? sum / count : 0;
}

// Each column of the matrix is the light that one full primary adds to black. Its inverse turns a
// reading into linear shares of the primaries, and the tone curve turns these into channel values.
// The function that is returned holds copies of the matrix and of black, so it doesn't need the
// patches any more.
std::function<QColor(const XYZColorValue&)> Readings::mixture(const QList<Patch>& patches) {
    const XYZColorValue* const black = ofGrey(patches, 0);
    QMatrix4x4 light;
    for (int primary = 0; primary < 3; ++primary) {
        const XYZColorValue* const own =
            of(patches, QColor(primary == 0 ? 255 : 0, primary == 1 ? 255 : 0, primary == 2 ? 255 : 0));
        if (!black || !own)
            return {};
        for (int axis = 0; axis < 3; ++axis)
            light(axis, primary) = float(own->coordinates()[axis] - black->coordinates()[axis]);
    }
    // Fails when the primaries don't span all colours, for example when two were read alike.
    bool isPossible = false;
    const QMatrix4x4 shares = light.inverted(&isPossible);
    if (!isPossible)
        return {};
    constexpr double usualGamma = 2.2;
    // Without greys gamma() is 0, and its reciprocal would be no exponent.
    const double own = gamma(patches), exponent = 1 / (own > 0 ? own : usualGamma);
    const auto sharesOf = [shares, black = *black](const XYZColorValue& reading) {
        return shares.map(
            QVector3D(float(reading.X() - black.X()), float(reading.Y() - black.Y()), float(reading.Z() - black.Z())));
    };
    const auto common = [](const QVector3D& share) { return std::min({share.x(), share.y(), share.z()}); };
    const XYZColorValue* const white = ofGrey(patches, 255);
    // If white has shares of 1.6, the white segment adds 0.6 at full drive. A grey with shares of
    // 0.8 then owes 0.8 * (1 - 1 / 1.6) = 0.3 to the segment; 0.5 is left for the channels, which
    // at a gamma of 2.2 is 186. A pure primary has a common share of 0 and is left as it is.
    const float full = white ? std::max(common(sharesOf(*white)), 1.F) : 1; // more with a white segment
    return [=](const XYZColorValue& reading) {
        const QVector3D share = sharesOf(reading);
        const float added = common(share) * (1 - 1 / full);
        const auto channel = [=](float part) {
            // Colours beyond the reach of the display are cut off at 0 or 255.
            return qRound(255 * std::pow(std::clamp(part - added, 0.F, 1.F), exponent));
        };
        return QColor(channel(share.x()), channel(share.y()), channel(share.z()));
    };
}

// XYZ has to come first: the second step uses it without a check, as && lets that step run only
// once XYZ is there.
bool Readings::complete(MeasuredColorValue& value) {
    return addIfMissing<XYZColorValue>(
               value, YK_XYZ, [&](XYZColorValue& color) { return yxy(value) && yxy(value)->convertTo(color); }) &&
           addIfMissing<YxyColorValue>(value, YK_YXY, [&](YxyColorValue& color) {
               // When there is no sum, the conversion is skipped but still counts as done, so a
               // black reading gets a Yxy as it was constructed and complete() doesn't fail.
               XYZColorValue light(*xyz(value));
               double sum = 0;
               return !light.xyzSum(sum) || light.convertTo(color); // darkness has no chromaticity
           });
}

// From readings of black, if there are any, else of white.
XYZColorValue Readings::veil(const DisplayMeasurementInfo& measurements) {
    QList<Patch> patches;
    measurements.getAllTypeDisplayPatches(patches);
    const XYZColorValue *const black = ofGrey(patches, 0), *const white = ofGrey(patches, 255);
    if (!black || !white)
        return {0, 0, 0};
    double sums[2][3] = {}; // over black, over white
    int counts[2] = {};
    for (const MeasuredColorValue* const measured : measurements.getFlareMeasurements()) {
        const XYZColorValue* const seen = xyz(*measured);
        if (!seen)
            continue;
        // The nearer side by luminance tells what was shown. With black at 0.2 and white at 100
        // the border is 50.1: a reading of 1.2 counts as black with 1 more, one of 103 as white
        // with 3 more.
        const bool isWhite = seen->Y() >= (black->Y() + white->Y()) / 2;
        const XYZColorValue& own = isWhite ? *white : *black;
        const double more[] = {seen->X() - own.X(), seen->Y() - own.Y(), seen->Z() - own.Z()};
        for (int axis = 0; axis < 3; ++axis)
            sums[isWhite][axis] += more[axis];
        ++counts[isWhite];
    }
    // Readings over white count only when there is none over black; the two are never mixed.
    // Without any, the divisor of 1 gives 0, and a mean below 0 is raised to 0, as a room can't
    // take light away.
    const bool fromWhite = counts[0] == 0;
    const auto mean = [&](int axis) { return std::max(sums[fromWhite][axis] / std::max(counts[fromWhite], 1), 0.0); };
    return {mean(0), mean(1), mean(2)};
}

// The instrument's own lux comes first, then the spectrum. The last resort is pi times Y, as for a
// perfectly diffusing white surface: a Y of 100 gives about 314 lux.
double Readings::illuminance(const MeasuredColorValue& value) {
    double lux = 0;
    if (value.lux(lux))
        return lux;
    if (const SpectralColorValue* const measured = spectrum(value))
        return measured->lux();
    return xyz(value) ? M_PI * xyz(value)->Y() : 0;
}
