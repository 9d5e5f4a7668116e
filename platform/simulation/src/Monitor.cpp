#include <simulation/monitor.h>

#include <algorithm>
#include <sstream>

namespace simulation {

PanelDrive Monitor::drive(const Triple& rgb) const {
    const std::lock_guard lock(_mutex);
    PanelDrive panel;
    for (int i = 0; i < 3; ++i)
        panel.rgb[i] = std::clamp(rgb[i] * _contrast / 80, 0., 255.);
    panel.backlight = 0.2 + 0.8 * _brightness / 100;
    return panel;
}

void Monitor::operate(const std::string& line) {
    std::istringstream words(line);
    std::string control;
    int value = 0;
    if (!(words >> control >> value))
        return;
    const std::lock_guard lock(_mutex);
    if (control == "brightness")
        _brightness = std::clamp(value, 0, 100);
    else if (control == "contrast")
        _contrast = std::clamp(value, 25, 100); // its menu goes no lower
}

} // namespace simulation
