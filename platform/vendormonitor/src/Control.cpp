#include <vendormonitor/simulated.h>

#include <simulation/settings.h>

#include <QSettings>

#include <algorithm>
#include <cstring>
#include <memory>
#include <span>

namespace {

constexpr int done = 0, failed = -1;
constexpr int fullBrightness = 100, fullGain = 255, fullEntry = 0x3FFF;
constexpr double leastBacklight = 0.2;
constexpr char product[32] = "simulated";

// Each colour mode has settings of its own.
struct Mode {
    Mode(bool withGains, bool withTables)
        : hasGains(withGains)
        , hasTables(withTables) {
        for (auto& table : tables)
            for (int i = 0; i < EM_LUTSize; ++i)
                table[i] = static_cast<unsigned short>(i * fullEntry / (EM_LUTSize - 1));
    }

    bool hasGains, hasTables;
    int brightness = fullBrightness;
    std::array<int, 3> gains{fullGain, fullGain, fullGain};
    std::array<std::array<unsigned short, EM_LUTSize>, 3> tables;
};

struct State {
    int mode = EM_SimulatedCustom;
    std::map<int, Mode> modes{{EM_SimulatedCustom, {true, false}}, {EM_SimulatedFixed, {false, false}},
                              {EM_CM_CAL, {true, true}},           {EM_CM_CGCAL1, {true, true}},
                              {EM_CM_CGCAL2, {true, true}},        {EM_CM_CGCAL3, {true, true}}};
};

} // namespace

struct EM_Monitor {
    Mode& mode() { return state.modes.at(state.mode); }

    std::string settingsFile;
    simulation::Display panel;
    unsigned screen;
    int input;
    bool on = true;
    State state = {}, saved = {};
};

namespace {

std::unique_ptr<EM_Monitor> monitor; // outlasts a release, as a real one does
bool opened = false;

bool answers(EM_Device device) {
    return opened && device && device == monitor.get() && device->on;
}

bool within(int value, int maximum) {
    return value >= 0 && value <= maximum;
}

template<class Action>
int provided(bool possible, Action action) {
    if (!possible)
        return failed;
    action();
    return done;
}

template<class Number>
int tellRange(EM_Device device, Number* minimum, Number* maximum, int full) {
    return provided(answers(device), [&] {
        *minimum = 0;
        *maximum = Number(full);
    });
}

} // namespace

bool EM_CreateEizoDevice() {
    const std::string file = simulation::settingsFile();
    const QSettings settings(QString::fromStdString(file), QSettings::IniFormat);
    if (!settings.value("Display/VendorMonitor").toBool())
        monitor.reset();
    else if (!monitor || monitor->settingsFile != file)
        monitor = std::make_unique<EM_Monitor>(EM_Monitor{
            file, simulation::Display(simulation::readSettings(file).display),
            settings.value("Display/VendorScreen", 0).toUInt(), settings.value("Display/VendorInput", 1).toInt()});
    opened = true;
    return true;
}

void EM_ReleaseEizoDevice() {
    opened = false;
}

EM_Device EM_EnumMonitors(int index) {
    return index == 0 && answers(monitor.get()) ? monitor.get() : nullptr;
}

int EM_GetDisplayIDForMac(EM_Device device, unsigned* screen) {
    return provided(answers(device), [&] { *screen = device->screen; });
}

bool EM_SupportsProduct(EM_Device device) {
    return answers(device);
}

int EM_GetProductSize(EM_Device device) {
    return answers(device) ? sizeof product : 0;
}

int EM_GetProduct(EM_Device device, void* buffer, int size) {
    return provided(answers(device) && size >= int(sizeof product),
                    [&] { std::memcpy(buffer, product, sizeof product); });
}

int EM_GetInputSource(EM_Device device, int* source) {
    return provided(answers(device), [&] { *source = device->input; });
}

int EM_GetColorMode(EM_Device device, int* mode) {
    return provided(answers(device), [&] { *mode = device->state.mode; });
}

int EM_SetColorMode(EM_Device device, int mode) {
    return provided(answers(device) && device->state.modes.contains(mode), [&] { device->state.mode = mode; });
}

bool EM_SupportsBrightness(EM_Device device) {
    return answers(device);
}

int EM_GetBrightness(EM_Device device, int* value) {
    return provided(answers(device), [&] { *value = device->mode().brightness; });
}

int EM_SetBrightness(EM_Device device, int value) {
    return provided(answers(device) && within(value, fullBrightness), [&] { device->mode().brightness = value; });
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
    return provided(EM_SupportsGainForCurrentColorMode(device) && within(channel, 2) && within(value, fullGain),
                    [&] { device->mode().gains[channel] = value; });
}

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
    const std::span table(entries, EM_LUTSize);
    return provided(EM_SupportsRGBLUTForCurrentColorMode(device) && within(channel, 2) &&
                        std::ranges::max(table) <= fullEntry,
                    [&] { std::ranges::copy(table, device->mode().tables[channel].begin()); });
}

int EM_GetRGBLUTDataRange(EM_Device device, unsigned short* minimum, unsigned short* maximum) {
    return tellRange(device, minimum, maximum, fullEntry);
}

int EM_Save(EM_Device device, int) {
    return provided(answers(device), [&] { device->saved = device->state; }) == done;
}

// Tables and gains act on the signal, before the panel's gamma.
void EM_SimulatedWhite(EM_Device device, double* XYZ) {
    const Mode& mode = device->mode();
    simulation::Triple drive;
    for (int channel = 0; channel < 3; ++channel)
        drive[channel] = 255.0 * mode.tables[channel].back() / fullEntry * mode.gains[channel] / fullGain;
    const double backlight = leastBacklight + (1 - leastBacklight) * mode.brightness / fullBrightness;
    std::ranges::copy(device->on ? simulation::xyz(device->panel.emission(drive, backlight)) : simulation::Triple{},
                      XYZ);
}

void EM_SimulatedPower(EM_Device device, bool on) {
    device->on = on;
    if (!on)
        device->state = device->saved;
}
