/*
 * Works out in XYZ how bright a monitor's white can be, how far it is from the wanted one and
 * which channels are too strong. Both the brightness and the gains rest on shares(), which splits
 * a colour into three primaries: the measured ones for the brightness, fixed sRGB ones for the
 * gains. The primaries have to be measured and set before getTargetLuminance() can succeed. The
 * wanted white is read from the options at each call.
 */
#include "display/measurement/PreCalModels.h"

#include "colour/RgbColorValue.h"
#include "display/measurement/Readings.h"
#include "foundation/Logger.h"
#include "records/DisplayProfileOptionsInfo.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

using Triple = std::array<double, 3>;

// The three colours are the columns. The result is 0 when they lie in one plane, so that they
// can't mix every colour.
double determinant(const Triple& a, const Triple& b, const Triple& c) {
    return a[0] * (b[1] * c[2] - b[2] * c[1]) - b[0] * (a[1] * c[2] - a[2] * c[1]) + c[0] * (a[1] * b[2] - a[2] * b[1]);
}

// How much of each primary together makes the colour.
std::optional<Triple> shares(const std::array<Triple, 3>& primaries, const Triple& color) {
    const auto& [red, green, blue] = primaries;
    const double all = determinant(red, green, blue);
    // Two equal primaries or a black one end here, before the division.
    if (std::abs(all) < 1e-9)
        return {};
    // Cramer's rule: the colour takes the place of one primary after the other. The sum of all
    // three primaries gives 1, 1, 1.
    return Triple{determinant(color, green, blue) / all, determinant(red, color, blue) / all,
                  determinant(red, green, color) / all};
}

// Of luminance 1
Triple fromxy(double x, double y) {
    return {x / y, 1, (1 - x - y) / y};
}

std::optional<Triple> chromaticity(const YKCT::XYZColorValue& color) {
    // Written as a negation so that NaN is turned away together with 0.
    if (!(color.Y() > 0))
        return {};
    return Triple{color.X() / color.Y(), 1, color.Z() / color.Y()};
}

// None when any white will do.
std::optional<Triple> targetWhite(const DisplayProfileOptionsInfo& options) {
    const QList<double> Yxy = options.getWhitePointYxy();
    // The last entry is y, by which fromxy() divides. The first one isn't used: a wanted luminance
    // has no influence here.
    if (Yxy.size() != 3 || !(Yxy[2] > 0))
        return {};
    return fromxy(Yxy[1], Yxy[2]);
}

std::optional<Triple> emission(const YKCT::MeasuredColorValue& measurement) {
    const YKCT::XYZColorValue* const xyz = Readings::xyz(measurement);
    if (!xyz)
        return {};
    return Triple{xyz->X(), xyz->Y(), xyz->Z()};
}

} // namespace

// --- Brightness

PreCalBrightnessModel::PreCalBrightnessModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

// The measured patches have to come first in the list that is set later: getTargetLuminance()
// takes the first three by position and doesn't check their colours.
QList<YKCT::Patch> PreCalBrightnessModel::getPrimaryPatches() const {
    QList<YKCT::Patch> patches;
    for (const QColor& color : {QColor(255, 0, 0), QColor(0, 255, 0), QColor(0, 0, 255)}) {
        YKCT::Patch patch;
        patch.addTargetColor(YKCT::RgbColorValue(color));
        patches.append(patch);
    }
    return patches;
}

// Finds which channel runs out first. If white holds shares of 1, 1, 1 and the wanted colour takes
// 0.008, 0.01 and 0.0125 for each unit of luminance, the channels last until 125, 100 and 80, so
// the answer is 80. On failure the luminance is left as it was.
bool PreCalBrightnessModel::getTargetLuminance(const YKCT::MeasuredColorValue& white, double* luminance) const {
    const std::optional<Triple> nativeWhite = emission(white);
    if (!nativeWhite) {
        Logger::display().error(sourceLocation(), QStringLiteral("Could not get XYZ measurement for white patch."));
        return false;
    }
    std::array<Triple, 3> primaries;
    for (int i = 0; i < 3; ++i) {
        YKCT::MeasuredColorValue* measurement = nullptr;
        const bool isMeasured =
            i < _measured.size() && _measured[i].measuredColor(IlluminationMode_Emissive, measurement);
        const std::optional<Triple> primary = isMeasured ? emission(*measurement) : std::nullopt;
        if (!primary)
            return false;
        primaries[i] = *primary;
    }
    // Stands in when no white is wanted; the result is then the luminance of the measured white.
    const Triple own{(*nativeWhite)[0] / (*nativeWhite)[1], 1, (*nativeWhite)[2] / (*nativeWhite)[1]};
    const std::optional<Triple> drive = shares(primaries, targetWhite(_options).value_or(own));
    // The channels' light is taken from white: the backlight may have changed since the primaries were read.
    const std::optional<Triple> available = shares(primaries, *nativeWhite);
    // A share of 0 or less means that the primaries can't mix that colour with all channels lit,
    // and 0 would be a divisor below.
    if (!drive || !available || !(std::ranges::min(*drive) > 0 && std::ranges::min(*available) > 0))
        return false;
    *luminance =
        std::min({(*available)[0] / (*drive)[0], (*available)[1] / (*drive)[1], (*available)[2] / (*drive)[2]});
    return true;
}

// --- White point

PreCalWhitePointModel::PreCalWhitePointModel(DisplayProfileOptionsInfo& options)
    : _options(options) {}

double PreCalWhitePointModel::distance(const YKCT::XYZColorValue& white) const {
    const auto uv = [](const Triple& XYZ) {
        const double sum = XYZ[0] + 15 * XYZ[1] + 3 * XYZ[2];
        return std::pair(4 * XYZ[0] / sum, 9 * XYZ[1] / sum);
    };
    const std::optional<Triple> measured = chromaticity(white);
    const std::optional<Triple> wanted = targetWhite(_options);
    // So 0 means either a perfect match or that there is nothing to compare.
    if (!measured || !wanted)
        return 0;
    const auto [u, v] = uv(*measured);
    const auto [wantedU, wantedV] = uv(*wanted);
    return std::hypot(u - wantedU, v - wantedV);
}

// Both colours are taken at luminance 1, so only the balance counts, not the brightness. A red of
// 1.1 says that there is a tenth more red than wanted. Without a usable reading or a wanted white
// all gains stay 1, which asks for no change.
PreCalWhitePointModel::Gains PreCalWhitePointModel::advice(const YKCT::XYZColorValue& white) const {
    static const std::array<Triple, 3> sRGB{fromxy(0.64, 0.33), fromxy(0.30, 0.60), fromxy(0.15, 0.06)};
    const std::optional<Triple> color = chromaticity(white);
    const std::optional<Triple> wantedColor = targetWhite(_options);
    if (!color || !wantedColor)
        return {};
    const Triple measured = *shares(sRGB, *color);
    const Triple wanted = *shares(sRGB, *wantedColor);
    return {measured[0] / wanted[0], measured[1] / wanted[1], measured[2] / wanted[2]};
}
