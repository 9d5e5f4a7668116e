/*
 * Finds the settings file, splits it into named groups of keys and turns these into Settings.
 * Groups are handled in file order, and a group whose name is not one of the known ones describes
 * an instrument of that name. Values start at their defaults and a reader changes just what its
 * group names. Nothing is kept between calls: attachedInstruments() and isAttached() read the file
 * again, so an edit shows at the next call.
 */
#include <simulation/settings.h>

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace simulation {
namespace {

// Removing "\r" as well lets files with Windows line ends read the same.
std::string trimmed(std::string_view text) {
    const auto first = text.find_first_not_of(" \t\r");
    if (first == text.npos)
        return {};
    return std::string(text.substr(first, text.find_last_not_of(" \t\r") - first + 1));
}

std::string environment(const char* name) {
    const char* value = std::getenv(name);
    return value ? value : "";
}

// One group of the file. A key that is absent, or has no sense, leaves the value as it is.
class Group {
public:
    std::string name;
    std::map<std::string, std::string> values;

    // A key that is there with nothing after the equals sign does empty the string; the other two
    // overloads then keep their value.
    void read(const char* key, std::string& value) const {
        if (const auto found = values.find(key); found != values.end())
            value = found->second;
    }
    // The first letter decides, so "yes" and "true" are true. "on" needs its own test because
    // "off" begins with the same letter; other text is false.
    void read(const char* key, bool& value) const {
        std::string text;
        read(key, text);
        if (!text.empty())
            value = std::string("1tTyY").find(text.front()) != std::string::npos || text == "on";
    }
    // from_chars ignores the locale and leaves the value alone if no number stands at the start or
    // it doesn't fit the type. Text after the number is ignored: "12 mm" gives 12.
    template<class Number>
    void read(const char* key, Number& value) const {
        std::string text;
        read(key, text);
        std::from_chars(text.data(), text.data() + text.size(), value);
    }
};

std::vector<Group> readGroups(const std::string& file) {
    std::vector<Group> groups;
    std::ifstream stream(file);
    for (std::string line; std::getline(stream, line);) {
        line = trimmed(line);
        const auto equals = line.find('=');
        if (line.empty() || line.front() == ';' || line.front() == '#')
            continue;
        // The brackets are tested first, so a group name may contain an equals sign. Keys before
        // the first group are dropped, the last of equal keys wins, and a group named twice stays
        // two groups. A file that can't be opened gives no groups.
        if (line.front() == '[' && line.back() == ']')
            groups.push_back({line.substr(1, line.size() - 2), {}});
        else if (equals != line.npos && !groups.empty())
            groups.back().values[trimmed(line.substr(0, equals))] = trimmed(line.substr(equals + 1));
    }
    return groups;
}

std::string dataFolder() {
    // A relative XDG_DATA_HOME counts as unset, as the XDG rules ask.
    const char *named = std::getenv("XDG_DATA_HOME"), *home = std::getenv("HOME");
    return named && *named == '/' ? named : std::string(home ? home : "") + "/.local/share";
}

void readGeneral(const Group& group, const std::string& file, Settings& settings) {
    std::string transport, person;
    group.read("Transport", transport);
    group.read("Operator", person);
    group.read("Pace", settings.pace);
    group.read("Speed", settings.speed);
    group.read("Repeats", settings.repeats);
    group.read("Sheet", settings.sheet);
    // Both words start empty, so without these keys the transport is not local and the operator is
    // automatic.
    settings.local = transport == "local";
    settings.automaticOperator = person != "manual";
    // This has to come before the join below. Once replaced, the name is absolute and the join
    // keeps it as it is; otherwise "$XDG_DATA_HOME" would be taken for a folder beside the
    // settings.
    if (const std::string data = "$XDG_DATA_HOME"; settings.sheet.starts_with(data))
        settings.sheet.replace(0, data.size(), dataFolder());
    if (!settings.sheet.empty()) // a relative name starts where the settings are
        settings.sheet = std::filesystem::path(file).parent_path() / settings.sheet;
}

void readUsbIds(const Group& group, InstrumentSettings& instrument) {
    constexpr int maker = 0xFFFF, formerMaker = 0xFFFE;
    static const std::map<std::string, std::pair<int, int>> usual{
        {"Sondor", {maker, 1}},      {"Gantrel", {maker, 2}},
        {"Feedra", {maker, 3}},      {"lucern3", {maker, 4}},
        {"ColorPindle", {maker, 5}}, {"tk560", {maker, 0x6001}},
        {"pdl", {maker, 0x6003}},    {"lucern2", {formerMaker, 0x2003}},
    };
    if (const auto found = usual.find(instrument.name); found != usual.end())
        std::tie(instrument.vendorId, instrument.productId) = found->second;
    // Runs after the table, so a key in the file overrides the usual id, and an instrument with an
    // unlisted name gets its ids here. Base 0 takes the base from the prefix: "0x2003" is 8195.
    for (const auto& [key, id] : {std::pair{"VendorID", &instrument.vendorId}, {"ProductID", &instrument.productId}})
        if (const auto found = group.values.find(key); found != group.values.end())
            *id = int(std::strtol(found->second.c_str(), nullptr, 0)); // "0x2003" too
}

InstrumentSettings readInstrument(const Group& group) {
    InstrumentSettings instrument{group.name, {}};
    readUsbIds(group, instrument);
    // A serial number that is empty or has anything but digits, such as "A12", is replaced below
    // by a fixed one.
    group.read("Serial", instrument.serialNumber);
    group.read("Attached", instrument.attached);
    group.read("Generation", instrument.generation);
    group.read("UVCut", instrument.ultravioletCut);
    group.read("XL", instrument.large);
    group.read("M1", instrument.m1);
    // Pages keep serial numbers as integers.
    if (instrument.serialNumber.find_first_not_of("0123456789") != std::string::npos || instrument.serialNumber.empty())
        instrument.serialNumber = "1000001";
    return instrument;
}

MonitorSettings readMonitor(const Group& group, const std::string& file) {
    MonitorSettings monitor;
    // Lies beside the settings under the same name: "a.ini" gives "a.monitor".
    monitor.memory = std::filesystem::path(file).replace_extension(".monitor");
    group.read("Screen", monitor.screen);
    group.read("Model", monitor.model);
    group.read("Serial", monitor.serialNumber);
    group.read("Firmware", monitor.firmware);
    group.read("Attached", monitor.attached);
    return monitor;
}

// False for a group that is none of them.
bool readOtherMonitor(const Group& group, Settings& settings) {
    const struct {
        const char* group;
        std::optional<OtherMonitorSettings> Settings::* kind;
        OtherMonitorSettings usual;
    } kinds[] = {
        {"DDCMonitor", &Settings::ddcMonitor, {"DDC monitor", "SIM", "DDC1"}},
        {"VendorMonitor", &Settings::vendorMonitor, {"Vendor monitor", "SIM", "VENDOR1"}},
        {"BuiltInDisplay", &Settings::builtInDisplay, {"Built-in display", "APP", "1"}},
    };
    for (const auto& [name, kind, usual] : kinds) {
        if (group.name != name)
            continue;
        // The group's mere presence makes the monitor exist. emplace starts from the usual values,
        // so a second group of that name keeps nothing of the first.
        OtherMonitorSettings& monitor = (settings.*kind).emplace(usual);
        group.read("Screen", monitor.screen);
        group.read("Input", monitor.input);
        return true;
    }
    return false;
}

void readDisplay(const Group& group, Settings& settings) {
    std::string white;
    group.read("White", white);
    std::istringstream numbers(white);
    numbers.imbue(std::locale::classic());
    double x = 0, y = 0;
    // Both coordinates must be there and positive, or the white point stays whole as it was.
    if (numbers >> x >> y && x > 0 && y > 0) {
        settings.display.whiteX = x;
        settings.display.whiteY = y;
    }
    group.read("Luminance", settings.display.luminance);
    group.read("Black", settings.display.black);
    group.read("Gamma", settings.display.gamma);
    std::string corners;
    group.read("Corners", corners);
    // Reading White to its end leaves the stream's end or fail flag set, and str() doesn't reset
    // it. Without this no corner could be read.
    numbers.clear();
    numbers.str(corners);
    for (double& corner : settings.corners) {
        // A negative share skips its own corner. A word that is no number stops the stream, so "1
        // 0.9 x 0.8" sets two corners and leaves the rest.
        if (double share = 0; numbers >> share && share >= 0)
            corner = share;
    }
    group.read("Reflection", settings.reflection);
}

} // namespace

std::string settingsFile() {
    // A variable that is set but empty counts as unset, here and below.
    if (std::string file = environment("YK_SIMULATED_INSTRUMENTS"); !file.empty())
        return file;
    std::string folder = environment("XDG_CONFIG_HOME");
    if (folder.empty())
        folder = environment("HOME") + "/.config";
    return folder + "/Corvane/SimulatedInstruments.ini";
}

Settings readSettings(const std::string& file) {
    Settings settings;
    for (const Group& group : readGroups(file)) {
        if (group.name == "General") {
            readGeneral(group, file, settings);
        } else if (group.name == "Monitor") {
            settings.monitor = readMonitor(group, file);
        } else if (group.name == "Display") {
            readDisplay(group, settings);
        } else if (group.name == "Ambient") {
            group.read("Lux", settings.lux);
            group.read("Kelvin", settings.kelvin);
        } else if (group.name == "Paper") {
            group.read("Brightener", settings.printer.brightener);
            group.read("DotGain", settings.printer.dotGain);
            group.read("PatchWidth", settings.patchWidth);
            group.read("PatchHeight", settings.patchHeight);
        } else if (!readOtherMonitor(group, settings)) {
            settings.instruments.push_back(readInstrument(group));
            // Counts after the push, so numbers start at 1 and two groups of one name get 1 and 2.
            // Detached instruments count too, so switching one off doesn't renumber the others.
            settings.instruments.back().number =
                int(std::ranges::count(settings.instruments, group.name, &InstrumentSettings::name));
        }
    }
    return settings;
}

std::vector<InstrumentSettings> attachedInstruments() {
    std::vector<InstrumentSettings> instruments = readSettings(settingsFile()).instruments;
    std::erase_if(instruments, [](const InstrumentSettings& instrument) { return !instrument.attached; });
    return instruments;
}

bool isAttached(const InstrumentSettings& instrument) {
    return std::ranges::count(attachedInstruments(), instrument.path(), &InstrumentSettings::path) > 0;
}

} // namespace simulation
