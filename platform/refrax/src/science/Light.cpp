// What light does: its colour temperature, how bright it makes a place, and how well it shows colours.

#include "core/Guard.h"
#include "science/Illuminant.h"
#include "science/Tables.h"

namespace {

// Borrows the caller's array without copying it. It must hold a value for each step of the grid,
// since its length can't be checked here.
Samples fullSpectrum(const double* samples) {
    require(samples);
    return {std::span(samples, refrax::emissiveCount), refrax::emissiveFirst, refrax::emissiveInterval};
}

// A black colour has no chromaticity, so a sum of zero is turned away before the conversion. NaN
// fails the comparison with zero, infinity the second test.
double temperatureOf(const Triple& xyz) {
    const double sum = xyz[0] + xyz[1] + xyz[2];
    require(sum > 0 && std::isfinite(sum));
    return colourTemperature(xyz);
}

// Spectra of ambient light are radiances of a white surface that spreads it evenly.
double illuminance(const Samples& samples) {
    // Y is a luminance in cd/m2, and an evenly spreading white gives back the illuminance divided
    // by pi: 100 cd/m2 stand for about 314 lux.
    return std::numbers::pi * emissiveXyz(samples)[1];
}

// --- Colour rendering after CIE 13.3

struct Uv {
    explicit Uv(const Triple& xyz)
        : Uv(xyzToUvPrime(xyz)) {}
    double u, v; // CIE 1960

    double c() const { return (4 - u - 10 * v) / v; }
    double d() const { return (1.708 * v + 0.404 - 1.481 * u) / v; }

private:
    // Both diagrams share their u, but v' is half as large again as v: 0.48 becomes 0.32.
    explicit Uv(const std::array<double, 2>& prime)
        : u(prime[0])
        , v(prime[1] * 2 / 3) {}
};

Triple reflectedXyz(const Spectrum& light, const Spectrum& reflectance) {
    Spectrum reflected;
    for (std::size_t i = 0; i < light.size(); ++i)
        reflected[i] = light[i] * reflectance[i];
    return refrax::emissiveXyz(reflected.data());
}

// U*V*W* of a surface whose chromaticity may have been adapted.
Triple uvw(double u, double v, double relativeLuminance, const Uv& white) {
    const double w = 25 * std::cbrt(100 * relativeLuminance) - 17;
    return {13 * w * (u - white.u), 13 * w * (v - white.v), w};
}

// Compares the test colours under this light with the same colours under an ideal light of equal
// colour temperature, and averages the scores.
double generalRenderingIndex(const Spectrum& light) {
    const Triple white = refrax::emissiveXyz(light.data());
    const double kelvin = temperatureOf(white);
    require(white[1] > 0);

    Spectrum reference;
    for (std::size_t i = 0; i < reference.size(); ++i) {
        const double nm = refrax::emissiveFirst + double(i) * refrax::emissiveInterval;
        // The temperature found never exceeds 25000 K, where the daylight formula ends. Exactly
        // 5000 K already counts as daylight.
        reference[i] = kelvin < 5000 ? blackbodyPower(kelvin, nm) : daylightPower(kelvin, nm);
    }
    const Triple referenceWhite = refrax::emissiveXyz(reference.data());
    const Uv tested(white), ideal(referenceWhite);

    double sum = 0;
    for (const Spectrum& surface : tables::testColours) {
        const Triple xyz = reflectedXyz(light, surface), idealXyz = reflectedXyz(reference, surface);
        const Uv seen(xyz), wanted(idealXyz);
        // Moves the colour from the tested white to the ideal one. A neutral surface has the c and
        // d of the tested white, so the ratios cancel and it lands on the ideal white.
        const double c = ideal.c() / tested.c() * seen.c(), d = ideal.d() / tested.d() * seen.d();
        const double divisor = 16.518 + 1.481 * c - d;
        const Triple a = uvw((10.872 + 0.404 * c - 4 * d) / divisor, 5.520 / divisor, xyz[1] / white[1], ideal);
        const Triple b = uvw(wanted.u, wanted.v, idealXyz[1] / referenceWhite[1], ideal);
        // A colour difference of 10 costs 46 points and leaves 54. A score may fall below zero and
        // enters the mean as it is.
        sum += 100 - 4.6 * deltaE76(a, b);
    }
    return sum / double(tables::testColours.size());
}

} // namespace

double YKGetColorTempFromXYZ(const double xyz[3], RFStatus* status) {
    return guarded(status, 0.0, [&] {
        require(xyz);
        return temperatureOf({xyz[0], xyz[1], xyz[2]});
    });
}

double YKGetColorTempFromSpectralEmissive(_YKColor* spectrum, RFStatus* status) {
    return guarded(status, 0.0, [&] {
        require(spectrum);
        return temperatureOf(emissiveXyz(samplesOf(*spectrum)));
    });
}

double YKGetColorTempFromSpectralReflectance(const double* samples, RFStatus* status) {
    return guarded(status, 0.0, [&] {
        // A reflectance needs a light to be seen by, here D50. Only its shape matters: an even
        // grey gives the temperature of D50 however dark it is, while pure black is refused.
        return temperatureOf(standardWeights(YK_ILLUMINANT_D50).xyz(surfaceSpectrum(fullSpectrum(samples))));
    });
}

double YKGetLUXFromSpectral(const double* samples, RFStatus* status) {
    return guarded(status, 0.0, [&] { return illuminance(fullSpectrum(samples)); });
}

double YKGetLUXFromEmissiveSpectral31Or36(const double* samples, int, int count, RFStatus* status) {
    return guarded(status, 0.0, [&] {
        require(samples && (count == 31 || count == 36));
        return illuminance({std::span(samples, count), usualSampling(count).first, refrax::emissiveInterval});
    });
}

double YKGetCRIFromSpectral(const double* samples, int* rounded, char* text, RFStatus* status) {
    // Set before the calculation, so that a failure leaves zero and not an old result.
    if (rounded)
        *rounded = 0;
    if (text)
        *text = 0;
    return guarded(status, 0.0, [&] {
        const double index = generalRenderingIndex(lightSpectrum(fullSpectrum(samples)));
        if (rounded)
            *rounded = int(std::lround(index));
        return index;
    });
}
