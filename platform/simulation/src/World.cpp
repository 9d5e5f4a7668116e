/*
 * Holds the one simulated world of the process and links it to the colour engine. The first call
 * of world() reads the settings and makes the monitors they describe. StandIn lists these monitors
 * for the engine and turns its prints into print jobs, and it is handed over while the library
 * loads.
 */
#include <simulation/sheet.h>
#include <simulation/world.h>

#include <refrax/stand_in.h>

#pragma weak YKSetStandIn // the device service and its hosts have no colour engine

namespace simulation {

World& world() {
    // Initialisation of a local static runs once, even if several threads ask at the same time.
    static World& world = [&]() -> World& {
        World& made = *new World; // asked until the very end of the process
        made.settings = readSettings(settingsFile());
        // A monitor without settings stays a null pointer.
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

namespace {

class StandIn final : public refrax::StandIn {
    std::vector<refrax::PlayedMonitor> monitors() const override {
        std::vector<refrax::PlayedMonitor> played;
        for (const auto& [name, monitor] : world().monitors())
            played.push_back({monitor->screen(), monitor->name(), monitor->manufacturer(), monitor->serialNumber(),
                              monitor->hardwareId()});
        return played;
    }

    void takePrint(const refrax::PrintedChart& chart) const override {
        PrintJob job{chart.name, chart.grid.rows, chart.grid.columns, chart.patchWidth, chart.patchHeight, {}};
        for (const auto& [place, inks] : chart.patches)
            job.patches[{place.page, place.row, place.column}] = inks;
        // Without a folder in the settings the print is dropped.
        if (const std::string& folder = world().settings.sheet; !folder.empty())
            job.printInto(folder);
    }
};

// Initialised at compile time, so it is ready when the constructor function below runs, which may
// be before dynamic initialisation.
constinit const StandIn standIn;

// As soon as the library is there.
[[gnu::constructor]] void handToEngine() {
    // The weak symbol is null in a process without the engine, and calling it would crash.
    if (YKSetStandIn)
        YKSetStandIn(&standIn);
}

} // namespace

} // namespace simulation
