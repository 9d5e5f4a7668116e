/*
 * Models a monitor whose controls the host sets as one set: a table and a gain for each channel,
 * and a brightness. The operator can change the brightness and the plugging, and drive turns it
 * all into what the panel gets, under one mutex.
 */
#include <simulation/othermonitor.h>

#include "Ramps.h"

#include <algorithm>
#include <sstream>

namespace simulation {

PanelDrive OtherMonitor::drive(const Triple& rgb) const {
    const std::lock_guard lock(_mutex);
    PanelDrive panel;
    for (int i = 0; i < 3; ++i) {
        const std::vector<double>& table = _controls.tables[i];
        // A channel without a table passes its value on, and the gain applies in both cases.
        panel.rgb[i] = (table.empty() ? rgb[i] : 255 * lookUp(table, rgb[i] / 255)) * _controls.gains[i];
    }
    panel.backlight = backlight(_controls.brightness);
    return panel;
}

void OtherMonitor::operate(const std::string& line) {
    std::istringstream words(line);
    std::string action;
    words >> action;
    const std::lock_guard lock(_mutex);
    if (action == "brightness") {
        if (int value = 0; words >> value)
            _controls.brightness = std::clamp(value, 0, 100) / 100.0;
    } else if (action == "unplug") {
        _attached = false;
    } else if (action == "plug") {
        _connections += !_attached;
        _attached = true;
    }
}

int OtherMonitor::connection() const {
    const std::lock_guard lock(_mutex);
    return _attached ? _connections : 0;
}

OtherMonitor::Controls OtherMonitor::controls() const {
    const std::lock_guard lock(_mutex);
    return _controls;
}

void OtherMonitor::set(const Controls& controls) {
    // The whole set is replaced, so a brightness that the operator changed between controls and
    // set is lost.
    const std::lock_guard lock(_mutex);
    _controls = controls;
}

} // namespace simulation
