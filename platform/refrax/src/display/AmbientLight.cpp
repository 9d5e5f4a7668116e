/*
 * Converts a grey's luminance between what is intended for a usually lit room and what the actual
 * room needs for the same lightness. Each direction takes the lightness in one surround and looks
 * up its luminance in the other, so the two undo each other. Black and white map to themselves.
 */
#include "display/AmbientLight.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// The eye's answer to a luminance (0 to 100), before and after the adaptation to the room.
constexpr double exponent = 0.42, halfway = 27.13;

double answerTo(double luminance, double adaptation) {
    const double excitation = std::pow(adaptation * luminance / 100, exponent);
    return excitation / (halfway + excitation);
}

} // namespace

AmbientLight::Surround AmbientLight::Surround::of(double lux, double whiteLuminance) {
    // The model names three surrounds, by what white paper there gives beside the display's white.
    constexpr double darkRoom = 0.525, dimRoom = 0.59, litRoom = 0.69, dimShare = 0.1, litShare = 0.2;
    // White paper under 50 lux gives 50 / pi = 15.9 cd/m2. Beside a white of 100 the share is
    // 0.159, and the contrast 0.59 + 0.59 * 0.1 = 0.649.
    const double share = lux / std::numbers::pi / whiteLuminance;
    const double contrast =
        share < dimShare ? std::lerp(darkRoom, dimRoom, share / dimShare)
                         : std::lerp(dimRoom, litRoom, std::min((share - dimShare) / (litShare - dimShare), 1.0));
    constexpr double leastLight = 0.2; // cd/m2 that the display itself leaves in a dark room
    // Without the floor, 0 lux would make the adaptation 0 and the lightness 0 / 0. With it,
    // adapting is 1 and the adaptation about 0.1.
    const double adapting = 5 * std::max(lux / (5 * std::numbers::pi), leastLight);
    const double k = std::pow(1 / (adapting + 1), 4);
    return {contrast, 0.2 * k * adapting + 0.1 * (1 - k) * (1 - k) * std::cbrt(adapting)};
}

double AmbientLight::Surround::lightness(double luminance) const {
    return std::pow(answerTo(100 * luminance, adaptation) / answerTo(100, adaptation), contrast);
}

// Solves lightness() backwards. For a lightness up to 1 the answer stays below 1, so the divisor
// is positive.
double AmbientLight::Surround::luminance(double lightness) const {
    const double answer = std::pow(lightness, 1 / contrast) * answerTo(100, adaptation);
    return std::pow(halfway * answer / (1 - answer), 1 / exponent) / adaptation;
}

std::optional<AmbientLight> AmbientLight::around(const DisplayParams& params, double whiteLuminance) {
    constexpr double usualLux = 500;
    const bool projector = params.displayType == YK_DISPLAY_PROJECTOR;
    // Only a negative value means unmeasured; 0 lux is a dark room.
    if (!projector && params.ambientLux < 0)
        return std::nullopt;
    return AmbientLight(Surround::of(projector ? 0 : params.ambientLux, whiteLuminance),
                        Surround::of(usualLux, whiteLuminance));
}

double AmbientLight::displayed(double intended) const {
    return room.luminance(usual.lightness(std::clamp(intended, 0.0, 1.0)));
}

double AmbientLight::intended(double displayed) const {
    return usual.luminance(room.lightness(std::clamp(displayed, 0.0, 1.0)));
}
