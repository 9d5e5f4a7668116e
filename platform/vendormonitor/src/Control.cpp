// Drives no real monitor. A simulated one is found where the simulation's settings ask for it.

#include <vendormonitor/simulated.h>

#include <simulation/world.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <span>
#include <utility>

namespace {

constexpr int done = 0, failed = -1;
// The upper ends of the ranges that start at 0. show() divides by them to give the panel fractions
// from 0 to 1.
constexpr int fullBrightness = 100, fullGain = 255, fullEntry = 0x3FFF;
constexpr char product[32] = "simulated";

// Each colour mode has settings of its own.
struct Mode {
    Mode(bool withGains, bool withTables)
        : hasGains(withGains)
        , hasTables(withTables) {
        // Starts with a straight line that changes nothing: entry 0 is 0, entry 128 is 128 * 16383
        // / 255 = 8223, rounded down, and entry 255 is 16383.
        for (auto& table : tables)
            for (int i = 0; i < EM_LUTSize; ++i)
                table[i] = static_cast<unsigned short>(i * fullEntry / (EM_LUTSize - 1));
    }

    bool hasGains, hasTables;
    int brightness = fullBrightness;
    std::array<int, 3> gains{fullGain, fullGain, fullGain};
    std::array<std::array<unsigned short, EM_LUTSize>, 3> tables;
};

// Copied as a whole for saving and restoring. The current mode is always a key of the map, because
// EM_SetColorMode() refuses others; EM_Monitor::mode() relies on that.
struct State {
    int mode = EM_SimulatedCustom;
    std::map<int, Mode> modes{{EM_SimulatedCustom, {true, false}}, {EM_SimulatedFixed, {false, false}},
                              {EM_CM_CAL, {true, true}},           {EM_CM_CGCAL1, {true, true}},
                              {EM_CM_CGCAL2, {true, true}},        {EM_CM_CGCAL3, {true, true}}};
};

} // namespace

struct EM_Monitor {
    Mode& mode() { return state.modes.at(state.mode); }
    void show();

    // Belongs to the simulated world; null where there is no such monitor.
    simulation::OtherMonitor* panel;
    // The connection of the panel for which the state was last restored; 0 before the first.
    int connection = 0;
    State state = {}, saved = {};
};

// Tables and gains act on the signal, before the panel's gamma.
void EM_Monitor::show() {
    // Modes without gains or tables need no special case: their setters refuse changes, so what
    // goes to the panel is full gain and the straight line.
    simulation::OtherMonitor::Controls controls{double(mode().brightness) / fullBrightness, {}, {}};
    for (int channel = 0; channel < 3; ++channel) {
        controls.gains[channel] = double(mode().gains[channel]) / fullGain;
        for (const int entry : mode().tables[channel])
            controls.tables[channel].push_back(double(entry) / fullEntry);
    }
    panel->set(controls);
}

namespace {

EM_Monitor monitor; // outlasts a release, as a real one does
bool opened = false;

// Without power it forgets what was not saved.
bool answers(EM_Device device) {
    // The gate that callers pass before they touch the state, and the place where a loss of power
    // is noticed, if only at the next call. If the remembered connection is 1 and the panel now
    // tells 2, the saved state replaces the current one and is shown. While the panel tells 0, the
    // device doesn't answer and the remembered number stays.
    const int connection = opened && device == &monitor && monitor.panel ? monitor.panel->connection() : 0;
    if (connection && connection != std::exchange(monitor.connection, connection)) {
        monitor.state = monitor.saved;
        monitor.show();
    }
    return connection;
}

bool within(int value, int maximum) {
    return value >= 0 && value <= maximum;
}

// The condition is worked out before the call, so answers() has already restored the state when
// the action runs. On failure the action is skipped and the caller's variables stay untouched.
template<class Action>
int provided(bool possible, Action action) {
    if (!possible)
        return failed;
    action();
    return done;
}

// As provided(), but sends the new state to the panel after the action.
template<class Action>
int changed(bool possible, Action action) {
    return provided(possible, [&] {
        action();
        monitor.show();
    });
}

template<class Number>
int tellRange(EM_Device device, Number* minimum, Number* maximum, int full) {
    return provided(answers(device), [&] {
        *minimum = 0;
        *maximum = Number(full);
    });
}

} // namespace

// Only another panel resets the monitor, with the connection back at 0 so that the next answers()
// shows the defaults. With the same panel, the state outlives release and creation. Success is
// told even without a panel; then EM_EnumMonitors() finds nothing.
bool EM_CreateEizoDevice() {
    simulation::OtherMonitor* const panel = simulation::world().vendorMonitor.get();
    if (panel != monitor.panel)
        monitor = {panel};
    opened = true;
    return true;
}

// Device pointers stay the same, but the functions refuse them until the next
// EM_CreateEizoDevice().
void EM_ReleaseEizoDevice() {
    opened = false;
}

EM_Device EM_EnumMonitors(int index) {
    return index == 0 && answers(&monitor) ? &monitor : nullptr;
}

int EM_GetDisplayIDForMac(EM_Device device, unsigned* screen) {
    return provided(answers(device), [&] { *screen = unsigned(device->panel->screen()); });
}

bool EM_SupportsProduct(EM_Device device) {
    return answers(device);
}

int EM_GetProductSize(EM_Device device) {
    return answers(device) ? sizeof product : 0;
}

int EM_GetProduct(EM_Device device, void* buffer, int size) {
    // The size is compared as an int, so that a negative one is refused rather than turned into a
    // huge unsigned number.
    return provided(answers(device) && size >= int(sizeof product),
                    [&] { std::memcpy(buffer, product, sizeof product); });
}

int EM_GetInputSource(EM_Device device, int* source) {
    return provided(answers(device), [&] { *source = device->panel->input(); });
}

int EM_GetColorMode(EM_Device device, int* mode) {
    return provided(answers(device), [&] { *mode = device->state.mode; });
}

int EM_SetColorMode(EM_Device device, int mode) {
    // answers() must come first here and in the calls below, as it also keeps a null or foreign
    // pointer from being followed. Changing the mode brings back the settings which that mode had
    // before.
    return changed(answers(device) && device->state.modes.contains(mode), [&] { device->state.mode = mode; });
}

bool EM_SupportsBrightness(EM_Device device) {
    return answers(device);
}

int EM_GetBrightness(EM_Device device, int* value) {
    return provided(answers(device), [&] { *value = device->mode().brightness; });
}

int EM_SetBrightness(EM_Device device, int value) {
    return changed(answers(device) && within(value, fullBrightness), [&] { device->mode().brightness = value; });
}

int EM_GetBrightnessRange(EM_Device device, int* minimum, int* maximum) {
    return tellRange(device, minimum, maximum, fullBrightness);
}

bool EM_SupportsContrastForCurrentColorMode(EM_Device) {
    return false;
}

bool EM_SupportsGainForCurrentColorMode(EM_Device device) {
    return answers(device) && device->mode().hasGains;
}

int EM_GetGain(EM_Device device, int channel, int* value) {
    return provided(EM_SupportsGainForCurrentColorMode(device) && within(channel, 2),
                    [&] { *value = device->mode().gains[channel]; });
}

int EM_SetGain(EM_Device device, int channel, int value) {
    return changed(EM_SupportsGainForCurrentColorMode(device) && within(channel, 2) && within(value, fullGain),
                   [&] { device->mode().gains[channel] = value; });
}

// Told in modes without gains too.
int EM_GetGainRange(EM_Device device, int* minimum, int* maximum) {
    return tellRange(device, minimum, maximum, fullGain);
}

bool EM_SupportsRGBLUTForCurrentColorMode(EM_Device device) {
    return answers(device) && device->mode().hasTables;
}

int EM_GetRGBLUT(EM_Device device, int channel, unsigned short* entries) {
    return provided(EM_SupportsRGBLUTForCurrentColorMode(device) && within(channel, 2),
                    [&] { std::ranges::copy(device->mode().tables[channel], entries); });
}

int EM_SetRGBLUT(EM_Device device, int channel, const unsigned short* entries) {
    // Only a view; the entries are read after the device, mode and channel have passed. A single
    // entry above 16383 refuses the whole table, and nothing of it is copied.
    const std::span table(entries, EM_LUTSize);
    return changed(EM_SupportsRGBLUTForCurrentColorMode(device) && within(channel, 2) &&
                       std::ranges::max(table) <= fullEntry,
                   [&] { std::ranges::copy(table, device->mode().tables[channel].begin()); });
}

int EM_GetRGBLUTDataRange(EM_Device device, unsigned short* minimum, unsigned short* maximum) {
    return tellRange(device, minimum, maximum, fullEntry);
}

// Keeps the current mode and the settings of all modes, not just of the current one. The
// comparison turns the usual 0 for success into 1, and a failure into 0.
int EM_Save(EM_Device device, int) {
    return provided(answers(device), [&] { device->saved = device->state; }) == done;
}
