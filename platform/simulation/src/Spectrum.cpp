/*
 * Builds and combines spectra of refrax::emissiveCount samples, with two curve shapes to be passed
 * through sampled.
 */
#include <simulation/spectrum.h>

#include <cmath>

namespace simulation {

Spectrum sampled(const std::function<double(double)>& curve) {
    Spectrum spectrum;
    for (int i = 0; i < refrax::emissiveCount; ++i)
        spectrum[i] = curve(wavelength(i));
    return spectrum;
}

Spectrum operator+(Spectrum a, const Spectrum& b) {
    for (int i = 0; i < refrax::emissiveCount; ++i)
        a[i] += b[i];
    return a;
}

Spectrum operator*(double factor, Spectrum spectrum) {
    for (double& sample : spectrum)
        sample *= factor;
    return spectrum;
}

// Scales by the ratio of luminances: from 50 to 100 the factor is 2. The spectrum must not be
// black, as its own luminance is the divisor.
Spectrum withLuminance(const Spectrum& spectrum, double luminance) {
    return luminance / xyz(spectrum)[1] * spectrum;
}

// Is 1 at the centre and about 0.61 one width away.
double bell(double nanometres, double centre, double width) {
    return std::exp(-0.5 * std::pow((nanometres - centre) / width, 2));
}

// Is 0.5 at the middle and climbs from 0 to 1; a negative width makes it fall.
double rise(double nanometres, double middle, double width) {
    return 1 / (1 + std::exp(-(nanometres - middle) / width));
}

} // namespace simulation
