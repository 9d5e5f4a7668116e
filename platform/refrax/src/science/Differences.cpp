/*
 * Measures how far two Lab colours lie apart, by several formulas on plain numbers. The exported
 * functions pass one of them to difference, which checks handles, spaces and weights first, so the
 * formulas may divide by their weights. The order of the colours matters for CIE94 and CMC, which
 * scale by the reference; CIEDE2000 works with means of both.
 */
#include "core/Colour.h"
#include "core/Guard.h"
#include "science/ColourMath.h"

namespace {

constexpr double square(double value) {
    return value * value;
}

// Chroma and hue parts of a difference. The hue part is what chroma leaves of the distance in a and b.
struct ChromaAndHue {
    // From a, b of 3, 4 to 5, 0 the chroma stays 5, so the whole squared distance of 4 + 16 = 20
    // is hue. Rounding could push the rest just below 0, hence the max.
    ChromaAndHue(const Triple& reference, const Triple& sample)
        : referenceChroma(std::hypot(reference[1], reference[2]))
        , chroma(std::hypot(sample[1], sample[2]) - referenceChroma)
        , hueSquared(
              std::max(0.0, square(sample[1] - reference[1]) + square(sample[2] - reference[2]) - square(chroma))) {}
    // Members are initialised in this order, and each of the later two needs those before it.
    double referenceChroma, chroma, hueSquared;
};

} // namespace

// Strong colours are judged more leniently: a reference chroma of 20 divides the chroma part by
// 1.9 and the hue part by 1.3.
double deltaE94(const Triple& reference, const Triple& sample, double kL, double kC, double kH) {
    const ChromaAndHue d(reference, sample);
    const double sC = 1 + 0.045 * d.referenceChroma, sH = 1 + 0.015 * d.referenceChroma;
    return std::sqrt(square((sample[0] - reference[0]) / kL) + square(d.chroma / (kC * sC)) +
                     d.hueSquared / square(kH * sH));
}

double deltaECmc(const Triple& reference, const Triple& sample, double l, double c) {
    const ChromaAndHue d(reference, sample);
    const double lightness = reference[0], chroma = d.referenceChroma, hue = hueAngle(reference[1], reference[2]);
    // The two branches meet at a lightness of 16, where the formula also gives about 0.511.
    const double sL = lightness < 16 ? 0.511 : 0.040975 * lightness / (1 + 0.01765 * lightness);
    const double sC = 0.0638 * chroma / (1 + 0.0131 * chroma) + 0.638;
    // Runs from 0 for a grey reference towards 1 for strong colours, so the hue term t fades out
    // near grey. The 1900 keeps the divisor above 0.
    const double f = std::sqrt(square(square(chroma)) / (square(square(chroma)) + 1900));
    const double t = hue >= 164 && hue <= 345 ? 0.56 + std::abs(0.2 * std::cos(radians(hue + 168)))
                                              : 0.36 + std::abs(0.4 * std::cos(radians(hue + 35)));
    const double sH = sC * (f * t + 1 - f);
    return std::sqrt(square((sample[0] - reference[0]) / (l * sL)) + square(d.chroma / (c * sC)) +
                     d.hueSquared / square(sH));
}

double deltaE2000(const Triple& reference, const Triple& sample, double kL, double kC, double kH) {
    const auto chromaFactor = [](double chroma) { // near 1 for strong colours
        // A chroma of 25 gives the square root of one half, about 0.71.
        const double power = std::pow(chroma, 7);
        return std::sqrt(power / (power + 6103515625.0)); // 25^7
    };
    // Greys get a stretched a axis.
    const double meanChroma = (std::hypot(reference[1], reference[2]) + std::hypot(sample[1], sample[2])) / 2;
    // 1.5 for greys, falling towards 1 as the chroma grows.
    const double stretch = 1 + 0.5 * (1 - chromaFactor(meanChroma));
    const double a1 = stretch * reference[1], a2 = stretch * sample[1];
    const double c1 = std::hypot(a1, reference[2]), c2 = std::hypot(a2, sample[2]);
    const double h1 = hueAngle(a1, reference[2]), h2 = hueAngle(a2, sample[2]);

    // Hue difference and mean hue go the shorter way round; a grey has no hue of its own.
    const bool grey = c1 * c2 == 0, wraps = std::abs(h2 - h1) > 180;
    double hueStep = grey ? 0 : h2 - h1;
    // A grey has hue angle 0, so the sum is the hue of the other colour.
    double meanHue = grey ? h1 + h2 : (h1 + h2) / 2;
    if (!grey && wraps) {
        // From 350 to 10 degrees the step of -340 becomes 20, and the mean of 180 becomes 0.
        hueStep += h2 > h1 ? -360 : 360;
        meanHue += meanHue < 180 ? 180 : -180;
    }

    const double dL = sample[0] - reference[0], dC = c2 - c1;
    const double dH = 2 * std::sqrt(c1 * c2) * std::sin(radians(hueStep / 2));
    const double l50 = square((reference[0] + sample[0]) / 2 - 50), mean = (c1 + c2) / 2;
    const double t = 1 - 0.17 * std::cos(radians(meanHue - 30)) + 0.24 * std::cos(radians(2 * meanHue)) +
                     0.32 * std::cos(radians(3 * meanHue + 6)) - 0.20 * std::cos(radians(4 * meanHue - 63));
    // Lightness counts most around a mean of 50 and less towards black and white.
    const double lightness = dL / (kL * (1 + 0.015 * l50 / std::sqrt(20 + l50)));
    const double chroma = dC / (kC * (1 + 0.045 * mean)), hue = dH / (kH * (1 + 0.015 * mean * t));
    // Ties chroma and hue together for blues: strongest at a mean hue of 275 degrees, and fading
    // quickly on both sides.
    const double rotation = -2 * chromaFactor(mean) * std::sin(radians(60 * std::exp(-square((meanHue - 275) / 25))));
    return std::sqrt(std::max(0.0, square(lightness) + square(chroma) + square(hue) + rotation * chroma * hue));
}

namespace {

// The formula's extra parameters and the trailing arguments must agree in number and type. With
// deltaE76 there are none, and the check of the weights holds by itself.
template<class... Weights>
double difference(double (*formula)(const Triple&, const Triple&, Weights...), _YKColor* reference, _YKColor* sample,
                  RFStatus* status, Weights... weights) {
    // A failure returns 0, just like two equal colours; the status tells them apart.
    return guarded(status, 0.0, [&] {
        require(reference && sample && reference->space == YK_LAB && sample->space == YK_LAB);
        require(((weights > 0) && ...));
        return formula(reference->triple(), sample->triple(), weights...);
    });
}

} // namespace

double YKCalculateDeltaE(_YKColor* lab1, _YKColor* lab2, RFStatus* status) {
    return difference(deltaE76, lab1, lab2, status);
}

double YKCalculateDeltaECMC(_YKColor* lab1, _YKColor* lab2, double l, double c, RFStatus* status) {
    return difference(deltaECmc, lab1, lab2, status, l, c);
}

// Takes Lab in spite of its name: difference refuses LCh handles.
double YKCalculateDeltaE94WithLch(_YKColor* lab1, _YKColor* lab2, double kL, double kC, double kH, RFStatus* status) {
    return difference(deltaE94, lab1, lab2, status, kL, kC, kH);
}

double YKCalculateDeltaE2000(_YKColor* lab1, _YKColor* lab2, double kL, double kC, double kH, RFStatus* status) {
    return difference(deltaE2000, lab1, lab2, status, kL, kC, kH);
}
