#include "display/GreyTarget.h"

#include "core/Guard.h"
#include "display/AmbientLight.h"

#include <algorithm>
#include <cmath>

namespace {

// 0 where the display's own counts.
double wantedLuminance(const DisplayParams& params, const Triple& black) {
    constexpr int nativeLuminance = 2;
    if (!params.hitLuminance || params.luminanceType == nativeLuminance || params.luminance <= 0)
        return 0;
    return std::max(params.luminance, leastContrast * black[1]);
}

double wantedBlack(const DisplayParams& params, double white) {
    const double byRatio = params.contrastRatio > 0 ? white / params.contrastRatio : 0;
    return std::min(params.blackLuminance > 0 ? params.blackLuminance : byRatio, white / leastContrast);
}

std::function<double(double)> toneCurve(const DisplayParams& params, const DisplayModel& model) {
    if (params.gammaType == YK_GAMMA_SRGB)
        return srgbDecoded;
    if (params.nativeGamma)
        return [&model, dark = model.black()[1], white = model.white()[1]](double value) {
            return (model.xyz({value, value, value})[1] - dark) / (white - dark);
        };
    if (params.gammaType == YK_GAMMA_POWER)
        return [gamma = params.gamma[0]](double value) { return std::pow(value, gamma); };
    // A curve that somebody made up needn't begin at 0 or end at 1.
    const auto [g, a, b, c, d] = params.gamma;
    const auto curve = [=](double value) { return c + (value >= d ? std::pow(std::max(a * value + b, 0.0), g) : 0); };
    return [=, first = curve(0), last = curve(1)](double value) {
        return last > first ? std::clamp((curve(value) - first) / (last - first), 0.0, 1.0) : value;
    };
}

// Where a panel dims itself, more drive gives no more light, and nothing shows the way down: then it is looked for from
// below.
Triple greyDrive(const DisplayModel& model, const Triple& lab, const std::function<Triple(const Triple&)>& labOf,
                 const Triple& start, double missed) {
    constexpr double below = 0.8;
    const auto error = [&](const Triple& drive) { return deltaE76(lab, labOf(model.xyz(drive))); };
    const Triple drive = model.driveFor(lab, labOf, start);
    if (error(drive) < missed)
        return drive;
    const Triple other = model.driveFor(lab, labOf, below * start);
    return error(other) < error(drive) ? other : drive;
}

} // namespace

Triple brightestWhite(const DisplayModel& model, const std::array<double, 2>& chromaticity) {
    constexpr int halvings = 16;
    constexpr double visible = 0.01; // in Lab
    const Triple full = model.white();
    const auto colourOf = [&](const Triple& xyz) { return xyzToLab(xyz, full); };
    const auto white = [&](double luminance) {
        return xyzFromChromaticity(chromaticity[0], chromaticity[1], luminance);
    };
    double reached = 0, step = full[1];
    for (int i = 0; i < halvings; ++i, step /= 2) {
        const Triple wanted = xyzToLab(white(reached + step), full);
        if (deltaE76(wanted, colourOf(model.xyz(greyDrive(model, wanted, colourOf, {1, 1, 1}, visible)))) < visible)
            reached += step;
    }
    constexpr double leastShare = 0.1; // of its light that a display keeps for any white worth the name
    require(reached > leastShare * full[1], YK_WHITE_POINT_ERROR);
    return white(reached);
}

GreyTarget::GreyTarget(const DisplayParams& params, const DisplayModel& model)
    : wantedWhite(model.white())
    , nativeBlack(model.black())
    , tone(toneCurve(params, model))
    , native(params.linearVideoTables) {
    if (native)
        return;
    const auto chromaticity = params.whiteChromaticity();
    if (chromaticity)
        wantedWhite = brightestWhite(model, *chromaticity);
    const double luminance = wantedLuminance(params, nativeBlack);
    const bool darker = luminance > 0 && luminance < wantedWhite[1];
    if (darker)
        wantedWhite = luminance / wantedWhite[1] * wantedWhite;
    const double black = wantedBlack(params, wantedWhite[1]);
    darkest = std::max(black, nativeBlack[1]) / wantedWhite[1];
    fading = fadingOfBlack(model);

    const auto ambient = params.adaptToAmbient ? AmbientLight::around(params, wantedWhite[1]) : std::nullopt;
    if (ambient)
        tone = [light = *ambient, tone = std::move(tone)](double value) { return light.displayed(tone(value)); };
    native = params.nativeGamma && !chromaticity && !darker && black <= nativeBlack[1] && !ambient;
}

// A black that isn't neutral holds too much of some channel. Greys get rid of it the sooner the less they add of that
// channel; they may not take any away.
double GreyTarget::fadingOfBlack(const DisplayModel& model) const {
    const Matrix3 channelsOf = model.primaries().inverse();
    const Triple neutral = channelsOf * (nativeBlack[1] / wantedWhite[1] * wantedWhite),
                 black = channelsOf * nativeBlack;
    double fastest = 100;
    for (int channel = 0; channel < 3; ++channel)
        if (const double excess = black[channel] - neutral[channel]; excess > 0)
            fastest = std::min(fastest, neutral[channel] / excess);
    return fastest;
}

Triple GreyTarget::xyz(double value) const {
    constexpr double softness = 1.15; // 1 would hold the channel back at 0 and then let it start with a bend
    const double luminance = std::lerp(darkest, 1.0, tone(value)) * wantedWhite[1], dark = nativeBlack[1];
    double rest = 0; // of black's own colour
    if (dark > 0)
        rest = std::pow(std::max(1 - fading * (luminance - dark) / dark / softness, 0.0), softness);
    Triple grey;
    for (int axis = 0; axis < 3; ++axis) {
        const double neutral = wantedWhite[axis] / wantedWhite[1];
        grey[axis] = neutral * luminance + rest * (nativeBlack[axis] - neutral * dark);
    }
    return grey;
}

std::vector<Triple> greyDrives(const DisplayModel& model, const std::function<Triple(double)>& wanted, int steps) {
    constexpr double visible = 0.01, missed = 0.5, plainlyWrong = 3; // in Lab, the last in CIEDE2000
    const auto labOf = [white = wanted(1)](const Triple& xyz) { return xyzToLab(xyz, white); };
    const Triple black = labOf(model.xyz({}));
    // Next to black the display's own colour shows, which no drive takes away.
    const double unavoidable = deltaE2000(labOf(wanted(0)), black);
    std::vector<Triple> drives(std::size_t(steps), Triple{});
    Triple drive{1, 1, 1};
    for (int i = steps; i-- > 0;) {
        const Triple lab = labOf(wanted(double(i) / (steps - 1)));
        if (i == 0 && deltaE76(lab, black) < visible)
            break;
        drive = greyDrive(model, lab, labOf, drive, missed);
        // No step may lead back, or darker colours would look lighter.
        for (int channel = 0; channel < 3; ++channel)
            drives[i][channel] = std::min(drive[channel], i + 1 < steps ? drives[i + 1][channel] : 1);
        const double allowed = plainlyWrong + (lab[0] < black[0] + 10 ? unavoidable : 0);
        require(deltaE2000(lab, labOf(model.xyz(drives[i]))) < allowed, YK_TARGET_DATA_INVALID);
    }
    return drives;
}
