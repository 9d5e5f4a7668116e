#pragma once

#include <simulation/monitor.h>

#include <memory>

namespace simulation {

// What all layers of the process see alike: the colour engine lists the monitor as a display, the device framework
// runs the instruments and reads the light that the monitor gives.
struct World {
    Settings settings;
    std::unique_ptr<Monitor> monitor; // null: no simulated monitor
};

// Read on first use. The one symbol that the simulation's shared library exports.
__attribute__((visibility("default"))) World& world();

} // namespace simulation
