#pragma once

#include <simulation/spectrum.h>

namespace pindle {

// Under D50, for the 2 degree observer. Light is held against a white of 100 cd/m2.
simulation::Triple labOfSurface(const simulation::Spectrum& reflectance);
simulation::Triple labOfLight(const simulation::Spectrum& radiance);

} // namespace pindle
