/*
 * Makes new colours out of given ones, along two routes. Plain calls look up a pair of spaces in a
 * table of coordinate changes; calls with a definition work out Lab, sRGB or densities from a
 * surface, with spectra weighted by a light. Calls that take raw samples wrap them as a spectrum
 * and use the same arithmetic. Batch calls settle light, white and matrix once, then run one
 * lambda over the array. The exported functions do their work inside guarded, with null as the
 * result of a failure.
 */
#include "core/Guard.h"
#include "science/Definition.h"
#include "science/Tables.h"

#include <algorithm>

namespace {

// --- From one space to another, as a plain change of coordinates

struct Conversion {
    int from, to;
    Triple (*convert)(const Triple&); // the third number counts only where the target has one
};

// Pads two coordinates to the shape that Conversion expects; convert cuts the 0 off again.
constexpr Triple pair(const std::array<double, 2>& values) {
    return {values[0], values[1], 0};
}

// Single steps only, in the direction given: Lab to Yxy isn't listed, so a caller goes through
// XYZ. Lambdas stand where a function has a default white, which a function pointer can't supply;
// Lab and Luv are therefore against D50 here.
constexpr Conversion conversions[] = {
    {YK_LAB, YK_XYZ, [](const Triple& lab) { return labToXyz(lab); }},
    {YK_XYZ, YK_LAB, [](const Triple& xyz) { return xyzToLab(xyz); }},
    {YK_XYZ, YK_YXY, xyzToYxy},
    {YK_YXY, YK_XYZ, yxyToXyz},
    {YK_LAB, YK_LCH, labToLch},
    {YK_LCH, YK_LAB, lchToLab},
    {YK_XYZ, YK_LUV, [](const Triple& xyz) { return xyzToLuv(xyz); }},
    {YK_XYZ, YK_CHROMATICITY_XY, [](const Triple& xyz) { return pair(xyzToChromaticity(xyz)); }},
    {YK_XYZ, YK_CHROMATICITY_UV, [](const Triple& xyz) { return pair(xyzToUvPrime(xyz)); }},
};

_YKColor* convert(const _YKColor& colour, int space) {
    const auto conversion = std::ranges::find_if(conversions, [&](const Conversion& candidate) {
        return candidate.from == colour.space && candidate.to == space;
    });
    // Also refuses a colour that is already in the wanted space, as no entry leads from a space to
    // itself.
    require(conversion != std::end(conversions));
    const Triple converted = conversion->convert(colour.triple());
    return newColour(space, std::span(converted).first(fixedCoordinateCount(space)));
}

// --- By a definition

// XYZ of a surface under a light; coordinates are taken as they stand.
Triple surfaceXyz(const _YKColor& colour, const SpectralWeights& light) {
    // The light matters for spectra alone. Callers that have ruled spectra out may pass empty
    // weights.
    switch (colour.space) {
    case YK_SPECTRAL:
        return light.xyz(surfaceSpectrum(samplesOf(colour)));
    case YK_XYZ:
        return colour.triple();
    case YK_YXY:
        return yxyToXyz(colour.triple());
    }
    // Lab and LCh end here too; toLab deals with them before it calls this function.
    fail(YK_BAD_PARAMETER);
}

// Lab and LCh keep their numbers whatever the light is, without adaptation. Other colours are set
// against the white of the light.
Triple toLab(const _YKColor& colour, const SpectralWeights& light) {
    if (colour.space == YK_LAB)
        return colour.triple();
    if (colour.space == YK_LCH)
        return lchToLab(colour.triple());
    return xyzToLab(surfaceXyz(colour, light), light.white);
}

// A display's colour is drawn relative to the display's own white.
Triple emissiveToSrgb(const _YKColor& colour) {
    // Stands in on the scale where white has Y = 100, so the colour has to be on that scale as
    // well.
    const Triple white = colour.hasWhitePoint ? colour.whitePoint : Triple{95, 100, 108.9};
    require(white[0] > 0 && white[1] > 0 && white[2] > 0, YK_WHITE_POINT_ERROR);
    // Adaptation regards the chromaticity of the whites and not their level, so the level is
    // divided out here: Y = 50 under a white of 100 becomes 0.5, the fraction xyzToSrgb works on.
    return xyzToSrgb(adaptation(white, whiteD65) * (1 / white[1] * surfaceXyz(colour, {})));
}

// An emissive flag counts for XYZ and Yxy only. Everything else is treated as a surface under D50,
// whatever illuminant and observer the definition holds.
Triple toSrgb(const _YKColor& colour) {
    if (colour.emissive && (colour.space == YK_XYZ || colour.space == YK_YXY))
        return emissiveToSrgb(colour);
    const SpectralWeights& d50 = standardWeights(YK_ILLUMINANT_D50);
    const bool isLab = colour.space == YK_LAB || colour.space == YK_LCH;
    return xyzToSrgb(adaptation(whiteD50, whiteD65) * (isLab ? labToXyz(toLab(colour, d50)) : surfaceXyz(colour, d50)));
}

Triple toDensity(const _YKColor& colour, int kind) {
    // The density codes must follow each other in the order of the tables. A code below the visual
    // one wraps round to a huge index and fails the same check as one beyond the end.
    const auto table = std::size_t(kind - YK_DENSITY_VISUAL);
    require(table < tables::densities.size(), YK_NOT_SUPPORTED); // nobody has published Status I
    // Densities need a spectrum; samplesOf refuses any other space.
    const Spectrum spectrum = surfaceSpectrum(samplesOf(colour));
    Triple densities;
    // Each density is the negative logarithm of a weighted mean reflectance. A surface that
    // returns 0.1 at every wavelength gets 1, a perfect white gets 0, and one brighter than that
    // is held at 0.
    std::ranges::transform(tables::densities[table], densities.begin(), [&](const Spectrum& products) {
        double light = 0, returned = 0;
        for (std::size_t i = 0; i < products.size(); ++i) {
            light += products[i];
            returned += products[i] * spectrum[i];
        }
        // Noise in a deep black may sum up to nothing; no print is denser than 5.
        return std::max(0.0, -std::log10(std::max(returned / light, 1e-5)));
    });
    return densities;
}

// Whatever isn't Lab or sRGB is taken for a density; toDensity checks the code.
_YKColor* convert(const _YKColor& colour, const _YKColorSpaceDefinition& definition) {
    switch (definition.space) {
    case YK_LAB:
        return newColour(YK_LAB, toLab(colour, definition.illuminant->seenBy(definition.observer)));
    case YK_RGB:
        return newColour(YK_RGB, toSrgb(colour));
    }
    return newColour(definition.space, toDensity(colour, definition.space));
}

// --- Many at once

template<class Convert>
_YKColor** convertAll(_YKColor* const* colours, int count, Convert&& convert) {
    // Holds the finished colours until the whole array is done, so that a failure halfway releases
    // them instead of leaking them.
    std::vector<Ref<_YKColor>> converted;
    // Has to come before reserve, where a negative count would turn into a huge size. A null array
    // is fine if the count is 0.
    require(count >= 0 && (colours || count == 0));
    converted.reserve(count);
    for (const _YKColor* colour : std::span(colours, count)) {
        // One null entry fails the whole batch.
        require(colour);
        converted.push_back(Ref<_YKColor>::adopt(convert(*colour)));
    }
    return toColourArray(std::move(converted));
}

// Expects nine numbers, row after row. The parameter is a plain pointer, so its length can't be
// checked here.
Matrix3 toMatrix(const double matrix[9]) {
    require(matrix);
    Matrix3 copy;
    std::copy_n(matrix, copy.m.size(), copy.m.begin());
    return copy;
}

// What an instrument read from a display, in cd/m2.
Triple displayXyz(const _YKColor& colour) {
    // A display shines by itself: its spectrum is summed without an illuminant, and XYZ or Yxy
    // don't look at the empty weights.
    return colour.space == YK_SPECTRAL ? emissiveXyz(samplesOf(colour)) : surfaceXyz(colour, {});
}

// Both ends count: 380 to 730 in steps of 10 are 36 values. The steps must come out even, and the
// caller's array must hold that many numbers.
Samples samplesOf(const double* values, int first, int last, int interval) {
    require(values && interval > 0 && last >= first && (last - first) % interval == 0);
    return {std::span(values, (last - first) / interval + 1), double(first), double(interval)};
}

// The observer is given in degrees here, unlike the 0 or 1 of
// YKSetColorSpaceDefinitionObserverCurve.
const SpectralWeights& lightOf(const char* illuminant, int degrees) {
    require(illuminant && (degrees == 2 || degrees == 10));
    return standardWeights(illuminantNamed(illuminant), degrees == 2 ? Observer::Degrees2 : Observer::Degrees10);
}

} // namespace

_YKColor* YKConvertColor(_YKColor* color, int colorSpace, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(color);
        return convert(*color, colorSpace);
    });
}

// The source must really be Lab, since no other space leads to LCh in the table.
_YKColor* YKConvertLabToLch(_YKColor* lab, RFStatus* status) {
    return YKConvertColor(lab, YK_LCH, status);
}

_YKColor* YKConvertColorWithColorSpaceDefinition(_YKColor* color, _YKColorSpaceDefinition* definition,
                                                 RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        require(color && definition);
        return convert(*color, *definition);
    });
}

_YKColor** YKConvertColorsWithColorSpaceDefinition(_YKColor* const* colors, int count,
                                                   _YKColorSpaceDefinition* definition, RFStatus* status) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(definition);
        return convertAll(colors, count, [&](const _YKColor& colour) { return convert(colour, *definition); });
    });
}

_YKColor** YKConvertColorsWithColorSpaceDefinitionAndChromaticAdaptation(_YKColor* const* colors, int count,
                                                                         _YKIlluminant* source,
                                                                         _YKColorSpaceDefinition* definition,
                                                                         int transform, RFStatus* status) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        // Densities are left out because they have no white to adapt to.
        require(source && definition && (definition->space == YK_LAB || definition->space == YK_RGB));
        const bool toScreen = definition->space == YK_RGB;
        // The source is seen by the definition's observer, so that both whites of a Lab target
        // belong to the same one.
        const SpectralWeights& light = source->seenBy(definition->observer);
        const Triple white = toScreen ? whiteD65 : definition->illuminant->white(definition->observer);
        const Matrix3 matrix = adaptation(light.white, white, transform);
        return convertAll(colors, count, [&](const _YKColor& colour) {
            // Goes through surfaceXyz and not toLab, so Lab and LCh are refused: they can't be
            // adapted from the source light as they stand.
            const Triple xyz = matrix * surfaceXyz(colour, light);
            // Lab is set against the white that was adapted to. A surface with the chromaticity of
            // the source's white thus comes out with a and b of 0.
            return newColour(definition->space, toScreen ? xyzToSrgb(xyz) : xyzToLab(xyz, white));
        });
    });
}

_YKColor* YKConvertSpectralToXyz(const double* samples, int, int measurementType, int count, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        // The wavelengths are derived from the number of samples alone; the unnamed parameter
        // isn't read. A sampling without a positive interval is refused below.
        const SpectralSampling sampling = usualSampling(count);
        require(samples && sampling.interval > 0 &&
                (measurementType == YK_MEASURED_LIGHT || measurementType == YK_MEASURED_REFLECTION));
        const Samples spectrum{std::span(samples, count), sampling.first, sampling.interval};
        // Measured light already carries its own power, while a reflection needs a light to be
        // seen under, here D50.
        return newColour(YK_XYZ, measurementType == YK_MEASURED_LIGHT
                                     ? emissiveXyz(spectrum)
                                     : standardWeights(YK_ILLUMINANT_D50).xyz(surfaceSpectrum(spectrum)));
    });
}

_YKColor* YKConvertSpectralToLabWithIlluminant(const double* samples, const char* illuminant, int observer, int first,
                                               int last, int interval, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        const SpectralWeights& light = lightOf(illuminant, observer);
        return newColour(YK_LAB, light.lab(surfaceSpectrum(samplesOf(samples, first, last, interval))));
    });
}

_YKColor* YKConvertSpectralToSrgb(const double* samples, const char* illuminant, int observer, int first, int last,
                                  int interval, RFStatus* status) {
    return guarded<_YKColor*>(status, nullptr, [&] {
        const SpectralWeights& light = lightOf(illuminant, observer);
        const Triple xyz = light.xyz(surfaceSpectrum(samplesOf(samples, first, last, interval)));
        // Moves the light's white to D65, the white of sRGB, so that neutral surfaces stay
        // neutral.
        return newColour(YK_RGB, xyzToSrgb(adaptation(light.white, whiteD65) * xyz));
    });
}

_YKColor** YKConvertSpectralToLabWithChromaticAdaption(_YKColor* const* spectra, int count, _YKIlluminant* illuminant,
                                                       const double matrix[9], RFStatus* status) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(illuminant);
        const Matrix3 adapt = toMatrix(matrix);
        const SpectralWeights& light = illuminant->seenBy(Observer::Degrees2);
        return convertAll(spectra, count, [&](const _YKColor& colour) {
            // The Lab values are against D50, so the caller's matrix must lead from the white of
            // this illuminant to D50.
            return newColour(YK_LAB, xyzToLab(adapt * light.xyz(surfaceSpectrum(samplesOf(colour)))));
        });
    });
}

_YKColor** YKConvertDisplayMeasurmentsToD50Lab(_YKColor* const* colors, int count, _YKColor* white,
                                               const double matrix[9], RFStatus* status) {
    return guarded<_YKColor**>(status, nullptr, [&] {
        require(white);
        // The luminance of the white is the scale for the whole batch and must be above 0 before
        // anything is divided by it.
        const double luminance = displayXyz(*white)[1];
        require(luminance > 0, YK_WHITE_POINT_ERROR);
        const Matrix3 adapt = toMatrix(matrix);
        return convertAll(colors, count, [&](const _YKColor& colour) {
            // With a white of 200 cd/m2, a patch of 50 gets Y = 0.25, which is L of about 57 if
            // the matrix leaves Y alone.
            return newColour(YK_LAB, xyzToLab(adapt * (1 / luminance * displayXyz(colour))));
        });
    });
}
