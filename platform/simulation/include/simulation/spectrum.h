#pragma once

#include <refrax/emissive_table.h>

#include <array>
#include <functional>

namespace simulation {

// 36 samples from 380 to 730 nm: radiance in W/(sr m2 nm), or reflectance from 0 to 1.
using Spectrum = std::array<double, refrax::emissiveCount>;
using Triple = std::array<double, 3>;

constexpr double wavelength(int sample) {
    return refrax::emissiveFirst + sample * refrax::emissiveInterval;
}

Spectrum sampled(const std::function<double(double nanometres)>& curve);
Spectrum operator+(Spectrum a, const Spectrum& b);
Spectrum operator*(double factor, Spectrum spectrum);

inline Triple xyz(const Spectrum& radiance) {
    return refrax::emissiveXyz(radiance.data());
}
// The spectrum at another luminance in cd/m2.
Spectrum withLuminance(const Spectrum& spectrum, double luminance);

double bell(double nanometres, double centre, double width);
double rise(double nanometres, double middle, double width); // from 0 to 1

} // namespace simulation
