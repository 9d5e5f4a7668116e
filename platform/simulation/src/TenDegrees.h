#pragma once

#include <simulation/spectrum.h>

namespace simulation {

// CIELAB for the 10 degree observer.
Triple labUnderA(const Spectrum& reflectance);
Triple labUnderD65(const Spectrum& reflectance);

} // namespace simulation
