/*
 * Keeps the state of a monitor with two presets and works out what its panel shows for a colour.
 * Colours pass the current preset's pipeline, then contrast, while brightness sets the backlight.
 * The operator's lines act on the same state as the frames from the bus, so public methods take
 * the mutex and the private helpers expect it to be held. Presets are read from the memory file at
 * the start and written back as a whole.
 */
#include <simulation/monitor.h>

#include "Ramps.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace simulation {
namespace {

std::vector<double> ramp(int entries) {
    std::vector<double> table(entries);
    for (int i = 0; i < entries; ++i)
        table[i] = i / (entries - 1.0);
    return table;
}

// Reads to the end of the line or to the first word that is no hexadecimal number, so "f0 60 0"
// gives three bytes and no words give none.
Bytes hexBytes(std::istream& words) {
    Bytes bytes;
    for (int byte = 0; words >> std::hex >> byte;)
        bytes.push_back(byte);
    return bytes;
}

// Every number of the presets, in the order of the memory's file.
template<class Presets, class Visit>
void eachNumber(Presets& presets, Visit visit) {
    // Reading and writing both go through this order. A change to it makes existing memory files
    // unreadable or, worse, shifts their numbers.
    const auto each = [&](auto& numbers) { std::ranges::for_each(numbers, visit); };
    for (auto& preset : presets) {
        visit(preset.brightness);
        visit(preset.contrast);
        visit(preset.uniformity);
        each(preset.hueSaturation);
        std::ranges::for_each(preset.pipeline.pre, each);
        each(preset.pipeline.matrix);
        std::ranges::for_each(preset.pipeline.post, each);
    }
}

} // namespace

Pipeline::Pipeline() {
    // Linear tables, which pass values through until others are loaded.
    pre.fill(ramp(256));
    post.fill(ramp(1024));
}

Triple Pipeline::apply(const Triple& rgb) const {
    Triple result{};
    for (int row = 0; row < 3; ++row) {
        double mixed = 0;
        // The matrix is stored row by row: each row mixes the three pre-table results into one
        // output channel.
        for (int column = 0; column < 3; ++column)
            mixed += matrix[3 * row + column] * lookUp(pre[column], rgb[column]);
        result[row] = lookUp(post[row], mixed);
    }
    return result;
}

Monitor::Monitor(const MonitorSettings& settings)
    : _settings(settings)
    , _attached(settings.attached) {
    readMemory();
}

// Contrast comes last: tables are made for the panel as it was measured with that contrast.
PanelDrive Monitor::drive(const Triple& rgb) const {
    const std::lock_guard lock(_mutex);
    const Preset& preset = _presets[_current];
    Triple colour{rgb[0] / 255, rgb[1] / 255, rgb[2] / 255};
    // During a calibration the panel is shown without the preset's pipeline, but contrast and
    // brightness still apply.
    if (!_calibration)
        colour = preset.pipeline.apply(colour);
    PanelDrive panel;
    // A contrast of 80 is neutral: 40 halves the drive, and 100 clips whatever lies above 0.8.
    for (int i = 0; i < 3; ++i)
        panel.rgb[i] = 255 * std::clamp(colour[i] * preset.contrast / 80, 0., 1.);
    panel.backlight = backlight(preset.brightness / 100.0);
    return panel;
}

void Monitor::operate(const std::string& line) {
    std::istringstream words(line);
    std::string action;
    words >> action;
    const std::lock_guard lock(_mutex);
    if (action == "brightness" || action == "contrast") {
        // The user's controls are dead while the host holds the lock.
        if (int value = 0; !_locked && words >> value)
            setControl(action == "brightness" ? 0x10 : 0x12, value);
    } else if (action == "unplug") {
        // With bytes, the unplugging waits until a frame with just this payload arrives; without,
        // it happens at once.
        _unplugAt = hexBytes(words);
        if (_unplugAt.empty())
            unplug();
    } else if (action == "plug") {
        // The number grows only when the monitor was really detached, so a host that compares
        // connection numbers notices each new plugging, and a second "plug" changes nothing.
        _connections += !_attached;
        _attached = true;
        _unplugAt.clear();
    } else if (action == "refuse") {
        _refused = hexBytes(words);
    } else if (action == "garble") {
        words >> _blocksToGarble;
    } else if (action == "mute") {
        _mute = true;
    } else if (action == "accept") {
        _mute = false;
        _refused.clear();
        _blocksToGarble = 0;
    }
}

// Left alone in the middle of a calibration, it goes back to how it was and frees its controls.
void Monitor::unplug() {
    if (_calibration)
        current() = _calibration->before;
    _calibration.reset();
    _unplugAt.clear();
    _attached = _locked = false;
}

int Monitor::connection() const {
    const std::lock_guard lock(_mutex);
    return _attached ? _connections : 0;
}

int Monitor::presetNumber() const {
    const std::lock_guard lock(_mutex);
    return _current + 1;
}

Preset Monitor::preset(int number) const {
    const std::lock_guard lock(_mutex);
    // Numbers start at 1 here and at 0 in _presets; a number without a preset throws
    // std::out_of_range.
    return _presets.at(number - 1);
}

bool Monitor::locked() const {
    const std::lock_guard lock(_mutex);
    return _locked;
}

bool Monitor::calibrating() const {
    const std::lock_guard lock(_mutex);
    return _calibration.has_value();
}

void Monitor::save() const {
    const std::lock_guard lock(_mutex);
    writeMemory();
}

void Monitor::readMemory() {
    std::ifstream file(_settings.memory);
    file.imbue(std::locale::classic());
    int current = -1;
    if (!(file >> current) || current < 0 || current > 1)
        return;
    // Numbers go into a copy first, so a file that is cut short or malformed leaves the defaults
    // untouched.
    auto presets = _presets;
    eachNumber(presets, [&](auto& number) { file >> number; });
    if (!file)
        return;
    _presets = presets;
    _current = current;
}

void Monitor::writeMemory() const {
    std::error_code ignored;
    // Untouched defaults don't create a file, but they do overwrite one that exists.
    const bool fresh = _current == 0 && _presets[0] == Preset() && _presets[1] == Preset();
    if (_settings.memory.empty() || (fresh && !std::filesystem::exists(_settings.memory, ignored)))
        return;
    // The draft replaces the memory only after it was written and closed without error, so a
    // failed write leaves the old file in place.
    const std::string draft = _settings.memory + ".new";
    std::ofstream file(draft);
    file.imbue(std::locale::classic());
    // With 17 digits a double comes back from the text exactly.
    file.precision(17);
    file << _current << '\n';
    eachNumber(_presets, [&](auto number) { file << number << '\n'; });
    file.close();
    if (file)
        std::filesystem::rename(draft, _settings.memory, ignored);
}

} // namespace simulation
