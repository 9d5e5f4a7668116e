/*
 * Keeps a monitor's brightness and contrast, changed by text lines and applied to colours, under
 * one lock so that both are read together.
 */
#include <simulation/monitor.h>

#include <algorithm>
#include <sstream>

namespace simulation {

PanelDrive Monitor::drive(const Triple& rgb) const {
    const std::lock_guard lock(mutex_);
    PanelDrive panel;
    // Contrast 80 leaves the colour as it is; at 100 a 200 becomes 250, and 240 is cut to 255.
    for (int i = 0; i < 3; ++i)
        panel.rgb[i] = std::clamp(rgb[i] * contrast_ / 80, 0., 255.);
    // Runs from 0.2 at brightness 0 to 1 at 100, so the panel never goes dark.
    panel.backlight = 0.2 + 0.8 * brightness_ / 100;
    return panel;
}

void Monitor::operate(const std::string& line) {
    std::istringstream words(line);
    std::string control;
    int value = 0;
    // A line without a control and a whole number changes nothing.
    if (!(words >> control >> value))
        return;
    const std::lock_guard lock(mutex_);
    if (control == "brightness")
        brightness_ = std::clamp(value, 0, 100);
    else if (control == "contrast")
        contrast_ = std::clamp(value, 25, 100); // its menu goes no lower
}

} // namespace simulation
