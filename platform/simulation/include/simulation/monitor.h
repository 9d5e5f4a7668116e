#pragma once

#include <simulation/settings.h>

#include <mutex>

namespace simulation {

// What reaches the panel for a colour: its drive (0 to 255) and the share of the backlight.
struct PanelDrive {
    Triple rgb{};
    double backlight = 1;
};

// A monitor of the edition firm, played by one of the real screens. Several threads ask it.
class Monitor {
public:
    explicit Monitor(const MonitorSettings& settings)
        : _settings(settings) {}

    int screen() const { return _settings.screen; }
    std::string name() const { return "Norvik " + _settings.model + " (simulated)"; }
    std::string manufacturer() const { return "NVQ"; }
    std::string serialNumber() const { return _settings.serialNumber; }
    std::string hardwareId() const { return manufacturer() + "-" + serialNumber(); }

    // Of a colour (0 to 255) that has passed the screen's video table.
    PanelDrive drive(const Triple& rgb) const;

    // The user turns one of its own controls: "brightness 40", "contrast 75".
    void operate(const std::string& line);

private:
    const MonitorSettings _settings;
    mutable std::mutex _mutex;
    int _brightness = 100;
    int _contrast = 80;
};

} // namespace simulation
