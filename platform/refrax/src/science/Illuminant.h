#pragma once

#include "core/Colour.h"
#include "science/Spectra.h"

// A light. Only its name changes once it is made, so that definitions and parameters may share it.
struct _YKIlluminant : Handle<_YKIlluminant> {
    static Ref<_YKIlluminant> standard(YKIlluminantType type);
    static Ref<_YKIlluminant> daylight(double kelvin);
    static Ref<_YKIlluminant> tungsten(double kelvin);
    static Ref<_YKIlluminant> custom(const _YKColor& spectrum);

    const SpectralWeights& seenBy(Observer observer) const { return weights[int(observer)]; }
    const Triple& white(Observer observer = Observer::Degrees2) const { return seenBy(observer).white; }
    double temperature() const { return kelvin > 0 ? kelvin : colourTemperature(white()); }
    // Relative power, 100 at 560 nm.
    std::vector<double> curve(double first, double last, double interval) const;

    const YKIlluminantType type;
    const double kelvin; // 0 where the light wasn't asked for by temperature
    const LightCurve power;
    const std::array<SpectralWeights, 2> weights;
    const Ref<_YKColor> spectrum; // of a custom light, as it was given
    std::string name;

private:
    _YKIlluminant(YKIlluminantType type, double kelvin, const LightCurve& power,
                  const std::array<SpectralWeights, 2>& weights, Ref<_YKColor> spectrum = {});
    static Ref<_YKIlluminant> make(YKIlluminantType type, double kelvin, const LightCurve& power,
                                   Ref<_YKColor> spectrum = {});
};

struct _YKViewingEnvironment : Handle<_YKViewingEnvironment> {
    explicit _YKViewingEnvironment(Ref<_YKIlluminant> illuminant)
        : illuminant(std::move(illuminant)) {}
    const Ref<_YKIlluminant> illuminant;
};

// A spectral colour's samples; status 27 when it holds none.
Samples samplesOf(const _YKColor& colour);
