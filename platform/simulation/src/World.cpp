#include <simulation/world.h>

namespace simulation {

World& world() {
    static World& world = [&]() -> World& {
        World& made = *new World; // asked until the very end of the process
        made.settings = readSettings(settingsFile());
        const auto make = []<class Played>(std::unique_ptr<Played>& monitor, const auto& settings) {
            if (settings)
                monitor = std::make_unique<Played>(*settings);
        };
        make(made.monitor, made.settings.monitor);
        make(made.ddcMonitor, made.settings.ddcMonitor);
        make(made.vendorMonitor, made.settings.vendorMonitor);
        make(made.builtInDisplay, made.settings.builtInDisplay);
        return made;
    }();
    return world;
}

} // namespace simulation
