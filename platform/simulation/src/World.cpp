#include <simulation/world.h>

namespace simulation {

World& world() {
    static World& world = [&]() -> World& {
        auto& made = *new World{readSettings(settingsFile()), nullptr}; // asked until the very end of the process
        if (made.settings.monitor)
            made.monitor = std::make_unique<Monitor>(*made.settings.monitor);
        return made;
    }();
    return world;
}

} // namespace simulation
