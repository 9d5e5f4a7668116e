#pragma once

#include <simulation/othermonitor.h>

#include <memory>

namespace simulation {

// What all layers of the process see alike: the colour engine lists the monitor as a display, the device framework
// runs the instruments and reads the light that the monitor gives.
struct World {
    Settings settings;
    std::unique_ptr<Monitor> monitor; // of the edition firm; null, as the others, when it isn't simulated
    std::unique_ptr<OtherMonitor> ddcMonitor, vendorMonitor, builtInDisplay;

    // By the names of their operators' pipes. Of two on one screen the first counts.
    std::vector<std::pair<const char*, AnyMonitor*>> monitors() const {
        std::vector<std::pair<const char*, AnyMonitor*>> all{{"Monitor", monitor.get()},
                                                             {"DDCMonitor", ddcMonitor.get()},
                                                             {"VendorMonitor", vendorMonitor.get()},
                                                             {"BuiltInDisplay", builtInDisplay.get()}};
        std::erase_if(all, [](const auto& named) { return !named.second; });
        return all;
    }
};

// Read on first use. The one symbol that the simulation's shared library exports.
__attribute__((visibility("default"))) World& world();

} // namespace simulation
