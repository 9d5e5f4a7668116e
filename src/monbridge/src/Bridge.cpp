/*
 * Keeps the list of monitors and moves their colour mode, brightness, gains and tables between the
 * caller and the control library. EizoIF_Init has to come first, as it fills the list; the other
 * operations name a monitor by its place there, which device() turns into a handle. The gains pass
 * through shared fields: GetRGBGains reads the present ones and their maximum, and SetRGBGains
 * fits the target gains to that maximum and writes them.
 */
#include "ControlLibrary.h"

#include <monbridge/bridge.h>

#include <algorithm>
#include <cstdint>

namespace {

constexpr std::size_t mostMonitors = 32;
using Gains = YK_EIZO_SETTINGS::Gains;
using Tables = YK_EIZO_SETTINGS::Tables;

// Red, green, blue, until one fails.
template<class Step>
bool eachChannel(Step step) {
    // Stops at the first failure; channels written before it keep their new values.
    return step(0) && step(1) && step(2);
}

bool readGains(EM_Device device, Gains& gains) {
    return eachChannel([&](int channel) { return CONTROL_DONE(EM_GetGain, device, channel, &gains[channel]); });
}

bool writeGains(EM_Device device, const Gains& gains) {
    return eachChannel([&](int channel) { return CONTROL_DONE(EM_SetGain, device, channel, gains[channel]); });
}

bool readProduct(YK_EIZO_MONITOR& monitor) {
    const int size = CONTROL(EM_GetProductSize, monitor.device);
    // The vector is built before the size is checked, and a negative size would turn into a huge
    // one. Of the record at most 31 bytes are kept, so the last byte of product stays 0.
    std::vector<unsigned char> record(std::max(size, 0));
    if (size < 0 || !CONTROL_DONE(EM_GetProduct, monitor.device, record.data(), size))
        return false;
    std::copy_n(record.begin(), std::min(record.size(), monitor.product.size() - 1), monitor.product.begin());
    return true;
}

// By the factor that brings the largest of several values down to the maximum, so that their ratios stay.
int scaledDown(int value, int largest, int maximum) {
    // With a largest of 1200 and a maximum of 1000, a value of 600 becomes 500. The product is
    // taken in 64 bits because two ints can overflow 32, and the division cuts off, so the largest
    // lands on the maximum and not above it.
    return largest > maximum ? int(std::int64_t(value) * maximum / largest) : value;
}

} // namespace

bool Ckfr_EizoIF_base::EizoIF_Init() {
    _error = 0;
    _opened = CONTROL(EM_CreateEizoDevice);
    // The result is passed over: monitors listed before a failure stay usable, and the error word
    // holds the reason.
    GetDisplayArray();
    return !_monitors.empty();
}

bool Ckfr_EizoIF_base::EizoIF_CleanUp() {
    if (_opened)
        CONTROL(EM_ReleaseEizoDevice);
    _opened = false;
    return true;
}

bool Ckfr_EizoIF_base::GetDisplayArray() {
    _monitors.clear();
    while (_monitors.size() < mostMonitors) {
        // The size of the list is also the number of the next monitor to ask for, which works
        // because each one is either added or ends the listing.
        YK_EIZO_MONITOR monitor{CONTROL(EM_EnumMonitors, int(_monitors.size()))};
        if (!monitor.device)
            break;
        if (GetEizoDisplayID(&monitor) != 0) {
            _error = NoDisplayId;
            return false;
        }
        if (CONTROL(EM_SupportsProduct, monitor.device) && !readProduct(monitor)) {
            _error = NoProduct;
            return false;
        }
        _monitors.push_back(monitor);
    }
    GetDisplayCoordinates();
    return true;
}

short Ckfr_EizoIF_base::GetDisplayIndex(short* index, int x, int y) {
    GetDisplayCoordinates(); // monitors change places
    // The edges belong to the bounds, so where two monitors share an edge or show the same area,
    // the first in the list wins.
    const auto found = std::ranges::find_if(_monitors, [&](const YK_EIZO_MONITOR& monitor) {
        return monitor.left <= x && x <= monitor.right && monitor.top <= y && y <= monitor.bottom;
    });
    _current = found == _monitors.end() ? -1 : short(found - _monitors.begin());
    return *index = _current;
}

EM_Device Ckfr_EizoIF_base::device(short index) const {
    return index >= 0 && index < GetNumberOfDisplays() ? _monitors[index].device : nullptr;
}

bool Ckfr_EizoIF_base::SaveSettings(short index, YK_EIZO_SETTINGS* settings) {
    const EM_Device monitor = device(index);
    if (!monitor || !settings)
        return false;
    // Cleared first, so that after an early return RestoreSettings doesn't write gains or tables
    // that were not read.
    settings->gainsValid = settings->tablesValid = false;
    settings->brightnessValid = CONTROL_DONE(EM_GetColorMode, monitor, &settings->colorMode) &&
                                CONTROL(EM_SupportsBrightness, monitor) &&
                                CONTROL_DONE(EM_GetBrightness, monitor, &settings->brightness);
    if (!settings->brightnessValid)
        return false;
    // A colour mode without gains or tables is no failure: their flags stay false and the rest
    // counts as saved.
    if (CONTROL(EM_SupportsGainForCurrentColorMode, monitor)) {
        settings->gainsValid = readGains(monitor, settings->gains);
        if (!settings->gainsValid)
            return false;
    }
    if (!CONTROL(EM_SupportsRGBLUTForCurrentColorMode, monitor))
        return true;
    auto& [red, green, blue] = settings->tables;
    settings->tablesValid = GetInternalLUTs(index, red.data(), green.data(), blue.data());
    return settings->tablesValid;
}

bool Ckfr_EizoIF_base::RestoreSettings(short index, const YK_EIZO_SETTINGS* settings) {
    const EM_Device monitor = device(index);
    if (!monitor || !settings)
        return false;
    const auto& [red, green, blue] = settings->tables;
    // The colour mode goes first, since whether gains and tables can be set depends on the mode in
    // force. Parts without their flag are skipped.
    return CONTROL_DONE(EM_SetColorMode, monitor, settings->colorMode) &&
           (!settings->brightnessValid || CONTROL_DONE(EM_SetBrightness, monitor, settings->brightness)) &&
           (!settings->gainsValid || writeGains(monitor, settings->gains)) &&
           (!settings->tablesValid || SetInternalLUTs(index, red.data(), green.data(), blue.data()));
}

bool Ckfr_EizoIF_base::CommitSettings(short index) {
    return CONTROL(EM_Save, device(index), 0) == 1;
}

bool Ckfr_EizoIF_base::GetInternalLUTs(short index, unsigned short* red, unsigned short* green, unsigned short* blue) {
    unsigned short* const tables[] = {red, green, blue};
    return CONTROL(EM_SupportsRGBLUTForCurrentColorMode, device(index)) && eachChannel([&](int channel) {
               return CONTROL_DONE(EM_GetRGBLUT, device(index), channel, tables[channel]);
           });
}

bool Ckfr_EizoIF_base::SetInternalLUTs(short index, const unsigned short* red, const unsigned short* green,
                                       const unsigned short* blue) {
    const EM_Device monitor = device(index);
    unsigned short minimum = 0, maximum = 0;
    if (!CONTROL(EM_SupportsRGBLUTForCurrentColorMode, monitor) ||
        !CONTROL_DONE(EM_GetRGBLUTDataRange, monitor, &minimum, &maximum))
        return false;
    const unsigned short* const tables[] = {red, green, blue};
    constexpr int last = EM_LUTSize - 1;
    // The last entry stands for the highest of its table, so the tables have to rise. With last
    // entries of 1200, 1000 and 800 and a maximum of 1000, they become 1000, 833 and 666: one
    // factor for all three keeps the white's balance.
    const int largest = std::max({red[last], green[last], blue[last]});
    return eachChannel([&](int channel) {
        Tables::value_type scaled;
        for (int i = 0; i < EM_LUTSize; ++i)
            scaled[i] = static_cast<unsigned short>(scaledDown(tables[channel][i], largest, maximum));
        return CONTROL_DONE(EM_SetRGBLUT, monitor, channel, scaled.data());
    });
}

bool Ckfr_EizoIF_base::SetInternalLUTsLinear(short index) {
    unsigned short minimum = 0, maximum = 0;
    if (!CONTROL_DONE(EM_GetRGBLUTDataRange, device(index), &minimum, &maximum))
        return false;
    Tables::value_type line;
    // With a maximum of 1023, entry 128 becomes 513 and entry 255 exactly 1023, so SetInternalLUTs
    // has nothing to scale down.
    for (int i = 0; i < EM_LUTSize; ++i)
        line[i] = static_cast<unsigned short>(i * maximum / (EM_LUTSize - 1)); // to the very end
    return SetInternalLUTs(index, line.data(), line.data(), line.data());
}

// Has to run before SetRGBGains: until then the maximum gain is 0, and positive targets would all
// be scaled to 0.
bool Ckfr_EizoIF_base::GetRGBGains(short index) {
    int minimum = 0;
    return readGains(device(index), _gains) && CONTROL_DONE(EM_GetGainRange, device(index), &minimum, &_maximumGain);
}

bool Ckfr_EizoIF_base::SetRGBGains(short index) {
    const int largest = std::ranges::max(_targetGains);
    // Targets of 120, 100 and 90 with a maximum of 100 become 100, 83 and 75.
    for (int& gain : _targetGains)
        gain = scaledDown(gain, largest, _maximumGain);
    if (!writeGains(device(index), _targetGains))
        return false;
    MilliSecSleep(pause);
    return true;
}
