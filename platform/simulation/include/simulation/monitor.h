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
        : settings_(settings) {}

    int screen() const { return settings_.screen; }
    std::string name() const { return "Norvik " + settings_.model + " (simulated)"; }
    std::string manufacturer() const { return "NVQ"; }
    std::string serialNumber() const { return settings_.serialNumber; }
    std::string hardwareId() const { return manufacturer() + "-" + serialNumber(); }

    // Of a colour (0 to 255) that has passed the screen's video table.
    PanelDrive drive(const Triple& rgb) const;

    // The user turns one of its own controls: "brightness 40", "contrast 75".
    void operate(const std::string& line);

private:
    const MonitorSettings settings_;
    mutable std::mutex mutex_;
    int brightness_ = 100;
    int contrast_ = 80;
};

} // namespace simulation
