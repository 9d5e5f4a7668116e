#pragma once

// From spectra to XYZ, on plain numbers. Reflectances come as fractions from 380 to 730 nm in 10 nm steps, the form of
// all instruments; others are resampled to it.

#include "science/ColourMath.h"

#include <refrax/emissive_table.h>

#include <span>
#include <string_view>

using Spectrum = std::array<double, refrax::emissiveCount>;

// Relative power of a light, 380 to 780 nm in 5 nm steps.
using LightCurve = std::array<double, 81>;
inline constexpr double lightFirst = 380, lightInterval = 5;

enum class Observer { Degrees2, Degrees10 };

// What each reflectance sample counts towards X, Y and Z under one light, for one observer.
struct SpectralWeights {
    Spectrum x, y, z;
    Triple white; // XYZ of the perfect white

    constexpr Triple xyz(std::span<const double, refrax::emissiveCount> reflectance) const {
        Triple sum{};
        for (int i = 0; i < refrax::emissiveCount; ++i) {
            sum[0] += x[i] * reflectance[i];
            sum[1] += y[i] * reflectance[i];
            sum[2] += z[i] * reflectance[i];
        }
        return sum;
    }
    Triple lab(std::span<const double, refrax::emissiveCount> reflectance) const {
        return xyzToLab(xyz(reflectance), white);
    }
};

// Tables of the standard illuminants; status 27 for codes that name no single light. D50 for 2 degrees has the white of
// ICC profiles.
const LightCurve& standardLight(YKIlluminantType type);
const SpectralWeights& standardWeights(YKIlluminantType type, Observer observer = Observer::Degrees2);
// "D50", "F11" ...; "Tungsten" is illuminant A.
YKIlluminantType illuminantNamed(std::string_view name);

SpectralWeights spectralWeights(const LightCurve& light, Observer observer);
// Relative power at one wavelength (nm): CIE daylight of 4000 to 25000 K, and a black body.
double daylightPower(double kelvin, double wavelength);
double blackbodyPower(double kelvin, double wavelength);

// Samples at equal steps from a first wavelength on.
struct Samples {
    std::span<const double> values;
    double first, interval;

    // The value at any wavelength: linear between the samples, the end values repeated beyond. A width above the
    // interval averages over that far to both sides, so that no line of a lamp falls between coarser steps.
    double at(double wavelength, double width = 0) const;
};

// Samples in the instruments' form: as they stand for surfaces, averaged where they are finer for lights.
Spectrum surfaceSpectrum(const Samples& samples);
Spectrum lightSpectrum(const Samples& samples);
// XYZ in cd/m2 of a spectral radiance.
Triple emissiveXyz(const Samples& samples);
