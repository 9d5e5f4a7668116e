#pragma once

#include <simulation/monitor.h>

namespace simulation {

// A monitor of another maker, or the display that is built into the machine. Programs set it through the stand-in for
// the library that drives such a one.
class OtherMonitor : public AnyMonitor {
public:
    struct Controls {
        bool operator==(const Controls&) const = default;

        double brightness = 1;                     // 0 to 1
        Triple gains{1, 1, 1};                     // of the signal, before the panel's gamma
        std::array<std::vector<double>, 3> tables; // 0 to 1; empty: straight
    };

    explicit OtherMonitor(const OtherMonitorSettings& settings)
        : _settings(settings) {}

    int screen() const override { return _settings.screen; }
    std::string name() const override { return _settings.name + " (simulated)"; }
    std::string manufacturer() const override { return _settings.manufacturer; }
    std::string serialNumber() const override { return _settings.serialNumber; }
    PanelDrive drive(const Triple& rgb) const override;
    void operate(const std::string& line) override;

    int input() const { return _settings.input; }
    int connection() const; // a number that changes whenever it answers again; 0 while it doesn't
    Controls controls() const;
    void set(const Controls& controls);

private:
    const OtherMonitorSettings _settings;
    mutable std::mutex _mutex;
    Controls _controls;
    bool _attached = true;
    int _connections = 1;
};

} // namespace simulation
