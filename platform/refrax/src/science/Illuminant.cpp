/*
 * Builds light sources and reads them out again. A light keeps its power on one fixed grid of
 * wavelengths, together with the weights for both observers, so that conversions needn't work them
 * out for each colour. Standard lights take ready weights, while daylight, tungsten and custom
 * lights have theirs computed in make. The exported functions hand out handles that the caller
 * releases, and definitions and viewing environments hold shares of the same light.
 */
#include "science/Illuminant.h"

#include "core/Guard.h"

#include <algorithm>

namespace {

// Calls powerAt with each wavelength of the grid, in nanometres.
template<class Power>
LightCurve lightCurve(Power&& powerAt) {
    LightCurve curve;
    for (std::size_t i = 0; i < curve.size(); ++i)
        curve[i] = powerAt(lightFirst + double(i) * lightInterval);
    return curve;
}

// Lamps with lines are averaged when they are read in coarser steps; smooth light is read where it stands.
bool hasLines(YKIlluminantType type) {
    // Depends on the order of the type codes: a type numbered from F1 upwards is averaged.
    return type == YK_ILLUMINANT_CUSTOM || type >= YK_ILLUMINANT_F1;
}

// Wavelengths come from callers and files.
bool isSensible(const SpectralSampling& sampling) {
    // Written as comparisons that must hold, so a NaN in any field fails as well. The lower limit
    // of the interval also keeps it away from 0 as a divisor.
    return sampling.interval >= 0.1 && sampling.interval <= 1000 && sampling.first >= 0 && sampling.last <= 1e5;
}

_YKColor* newSpectrum(std::span<const double> values, const SpectralSampling& sampling) {
    _YKColor* colour = newColour(YK_SPECTRAL, values);
    // The values alone don't say where they lie; samplesOf needs the sampling to read the spectrum
    // back.
    colour->sampling = sampling;
    return colour;
}

} // namespace

_YKIlluminant::_YKIlluminant(YKIlluminantType type, double kelvin, const LightCurve& power,
                             const std::array<SpectralWeights, 2>& weights, Ref<_YKColor> spectrum)
    : type(type)
    , kelvin(kelvin)
    , power(power)
    , weights(weights)
    , spectrum(std::move(spectrum)) {}

Ref<_YKIlluminant> _YKIlluminant::make(YKIlluminantType type, double kelvin, const LightCurve& power,
                                       Ref<_YKColor> spectrum) {
    // The weights stand in the order 2 degrees, 10 degrees, the same as in standard.
    return Ref<_YKIlluminant>::adopt(new _YKIlluminant(
        type, kelvin, power, {spectralWeights(power, Observer::Degrees2), spectralWeights(power, Observer::Degrees10)},
        std::move(spectrum)));
}

Ref<_YKIlluminant> _YKIlluminant::standard(YKIlluminantType type) {
    const SpectralWeights& weights = standardWeights(type);
    return Ref<_YKIlluminant>::adopt(
        new _YKIlluminant(type, 0, standardLight(type), {weights, standardWeights(type, Observer::Degrees10)}));
}

Ref<_YKIlluminant> _YKIlluminant::daylight(double kelvin) {
    require(kelvin >= 4000 && kelvin <= 25000);
    return make(YK_ILLUMINANT_DAYLIGHT, kelvin, lightCurve([=](double nm) { return daylightPower(kelvin, nm); }));
}

Ref<_YKIlluminant> _YKIlluminant::tungsten(double kelvin) {
    require(kelvin >= 1000 && kelvin <= 25000);
    return make(YK_ILLUMINANT_TUNGSTEN, kelvin, lightCurve([=](double nm) { return blackbodyPower(kelvin, nm); }));
}

Ref<_YKIlluminant> _YKIlluminant::custom(const _YKColor& spectrum) {
    const Samples samples = samplesOf(spectrum);
    // Averages over one grid step, so that narrow lines between the grid points aren't lost.
    const LightCurve power = lightCurve([&](double nm) { return samples.at(nm, lightInterval); });
    // Keeps a copy of the spectrum: curve can then read it at its own resolution, and the light
    // doesn't hang on the caller's handle.
    auto light = make(YK_ILLUMINANT_CUSTOM, 0, power, Ref<_YKColor>::adopt(new _YKColor(spectrum)));
    // Darkness and light of a single colour have no white to see things against.
    require(std::ranges::all_of(light->white(), [](double value) { return std::isfinite(value) && value > 0; }),
            YK_WHITE_POINT_ERROR);
    return light;
}

std::vector<double> _YKIlluminant::curve(double first, double last, double interval) const {
    // An interval of 0 gives no usable number here, but the next check refuses it before the
    // number is used as a size.
    const double steps = (last - first) / interval;
    // Only whole steps, and at most 1000 values. 380 to 780 in steps of 5 are 80 steps and 81
    // values.
    require(isSensible({first, last, interval}) && steps >= 0 && steps < 1000 && steps == std::floor(steps));
    // A custom light is read from its original spectrum, the others from the grid.
    const Samples samples = spectrum ? samplesOf(*spectrum) : Samples{power, lightFirst, lightInterval};
    const double width = hasLines(type) ? interval : 0;
    std::vector<double> values(std::size_t(steps) + 1);
    for (std::size_t i = 0; i < values.size(); ++i)
        values[i] = samples.at(first + double(i) * interval, width);

    // A light without any power at 560 nm is scaled by its strongest part.
    const double reference = samples.at(560, width);
    // Brings the power at 560 nm to 100: with 0.5 there, a value of 0.25 becomes 50.
    const double scale = reference > 0 ? reference : std::ranges::max(values);
    // Refuses a range in which the light has no power, where the division below would have no
    // meaning.
    require(scale > 0);
    for (double& value : values)
        value *= 100 / scale;
    return values;
}

// Conversions read their spectra through this function, so other spaces and senseless wavelengths
// are turned away here.
Samples samplesOf(const _YKColor& colour) {
    require(colour.space == YK_SPECTRAL && isSensible(colour.sampling));
    return {colour.coordinates(), colour.sampling.first, colour.sampling.interval};
}

// Here and in the creators below, detach passes the reference on to the caller, who gives it back
// with YKIlluminantRelease.
_YKIlluminant* YKIlluminantCreateForStandard(int type, RFStatus* status) {
    return guarded<_YKIlluminant*>(status, nullptr, [&] { return _YKIlluminant::standard(type).detach(); });
}

_YKIlluminant* YKIlluminantCreateForDaylight(double kelvin, RFStatus* status) {
    return guarded<_YKIlluminant*>(status, nullptr, [&] { return _YKIlluminant::daylight(kelvin).detach(); });
}

_YKIlluminant* YKIlluminantCreateForTungsten(double kelvin, RFStatus* status) {
    return guarded<_YKIlluminant*>(status, nullptr, [&] { return _YKIlluminant::tungsten(kelvin).detach(); });
}

_YKIlluminant* YKIlluminantCreateForCustom(_YKColor* spectrum, RFStatus* status) {
    return guarded<_YKIlluminant*>(status, nullptr, [&] {
        require(spectrum);
        return _YKIlluminant::custom(*spectrum).detach();
    });
}

// The name belongs to the light itself, so whoever shares the handle sees the new one.
void YKIlluminantSetName(_YKIlluminant* illuminant, _YKUniString* name, RFStatus* status) {
    guarded(status, [&] {
        require(illuminant && name);
        illuminant->name = name->utf8;
    });
}

_YKUniString* YKIlluminantGetName(_YKIlluminant* illuminant, RFStatus* status) {
    return guarded<_YKUniString*>(status, nullptr, [&] {
        require(illuminant);
        return newText(illuminant->name);
    });
}

int YKIlluminantGetType(_YKIlluminant* illuminant, RFStatus* status) {
    // A missing illuminant is answered with -1.
    return illuminant ? answer(status, YK_OK, illuminant->type) : answer(status, YK_BAD_PARAMETER, -1);
}

double YKIlluminantGetCCT(_YKIlluminant* illuminant, RFStatus* status) {
    return illuminant ? answer(status, YK_OK, illuminant->temperature()) : answer(status, YK_BAD_PARAMETER, 0.0);
}

_YKColor* YKIlluminantGetIlluminantCurve(_YKIlluminant* illuminant, RFStatus* status) {
    // A custom light gives back its spectrum as it was supplied, with its own wavelengths and not
    // scaled to 100 at 560 nm.
    if (illuminant && illuminant->spectrum)
        return YKColorCopy(illuminant->spectrum.get(), status);
    // A null illuminant gets here as well and is reported by the called function.
    return YKComputeIlluminantCurve(illuminant, refrax::emissiveFirst, refrax::emissiveLast, refrax::emissiveInterval,
                                    status);
}

void YKIlluminantRelease(_YKIlluminant* illuminant) {
    releaseHandle(illuminant);
}

_YKColor* YKComputeIlluminantCurve(_YKIlluminant* illuminant, double first, double last, double interval,
                                   RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(illuminant);
        return newSpectrum(illuminant->curve(first, last, interval), {first, last, interval});
    });
}

_YKColor* YKComputeIlluminantXYZ(_YKIlluminant* illuminant, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(illuminant);
        return newColour(YK_XYZ, illuminant->white());
    });
}

_YKColor* YKComputeIlluminantYxy(_YKIlluminant* illuminant, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(illuminant);
        return newColour(YK_YXY, xyzToYxy(illuminant->white()));
    });
}

_YKViewingEnvironment* YKViewingEnvironmentCreateWithIlluminant(_YKIlluminant* illuminant, RFStatus* status) {
    return guarded<_YKViewingEnvironment*>(status, nullptr, [&] {
        require(illuminant);
        // The environment holds its own share, so the caller may release the illuminant
        // afterwards.
        return new _YKViewingEnvironment(Ref<_YKIlluminant>::share(illuminant));
    });
}

_YKIlluminant* YKViewingEnvironmentCreateIlluminantCopy(_YKViewingEnvironment* environment, RFStatus* status) {
    return guarded<_YKIlluminant*>(status, nullptr, [&] {
        require(environment);
        return environment->illuminant.copy();
    });
}

void YKViewingEnvironmentRelease(_YKViewingEnvironment* environment) {
    releaseHandle(environment);
}
