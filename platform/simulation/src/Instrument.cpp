/*
 * Holds what the simulated instruments have in common and picks the kind that a name in the
 * settings asks for. A command first meets the faults that were planted for it, then the handler
 * of the kind, and gets UnknownCommand if neither takes it. Lines from the operator plug the
 * device in or out, plant faults, or go on to the kind's own act. Delayed work is tied to the
 * plugging under which it began, so it dies with an unplug.
 */
#include <simulation/instrument.h>

#include "ChartReader.h"
#include "Colorimeter.h"
#include "Spectrophotometer.h"
#include "Table.h"

#include <algorithm>
#include <sstream>

namespace simulation {

// An attribute that is absent or holds something other than text gives an empty string.
std::string Record::text(const std::string& attribute) const {
    const auto found = attributes.find(attribute);
    const auto* text = found == attributes.end() ? nullptr : std::get_if<std::string>(&found->second);
    return text ? *text : std::string();
}

std::string Command::argument(const std::string& key) const {
    const auto found = arguments.find(key);
    return found == arguments.end() ? std::string() : found->second;
}

Instrument::Instrument(const InstrumentSettings& settings, Scene& scene, Host& host)
    : _settings(settings)
    , _scene(scene)
    , _host(host)
    , _attached(settings.attached) {
    _record.name = settings.name;
    _record.path = settings.path();
    _record.serialNumber = settings.serialNumber;
    _record.attributes = {
        {"DevicePath", _record.path},
        {"DisplayName", settings.name + " (simulated)"},
        {"AutoCalibratesOnButtonPress", "true"},
    };
}

void Instrument::after(double seconds, std::function<void()> task) {
    // The task remembers the count of plug changes at its start. Unplugging and plugging in again
    // moves that count by two, so an old task stays silent even though the device is attached
    // again.
    _scene.timeline.after(seconds, [this, plugged = _plugged, task = std::move(task)] {
        if (plugged == _plugged)
            task();
    });
}

void Instrument::command(const Command& command, const Reply& reply) {
    // Copies of counted that a handler keeps for a later answer share this one Reply, to which
    // _lastCommand refers as well.
    const auto kept = std::make_shared<const Reply>(reply);
    _lastCommand = kept;
    const Reply counted = [kept](const Answer& answer) { (*kept)(answer); };
    if (!answerFault(command, counted) && !handle(command, counted))
        counted({UnknownCommand});
}

bool Instrument::answerFault(const Command& command, const Reply& reply) {
    const auto fault =
        std::find_if(_faults.begin(), _faults.end(), [&](const Fault& f) { return f.command == command.name; });
    if (fault == _faults.end())
        return false;
    // The code is copied first, since erasing the fault ends its life. The list is up to date
    // before the reply runs, so a command sent from within the reply meets the new count.
    const int code = fault->code;
    if (--fault->times <= 0)
        _faults.erase(fault);
    reply({code});
    return true;
}

void Instrument::setMode(const Command& command, const Reply& reply) {
    const std::string mode = command.argument("Mode");
    // Only a mode that the record lists is taken. The new mode is in the record before modeTaken
    // and changed run, and the reply comes last.
    if (std::ranges::find(_record.modes, mode) == _record.modes.end())
        return reply({UnsupportedMode});
    _record.mode = mode;
    modeTaken();
    changed();
    reply({});
}

void Instrument::storeAttribute(const Command& command, const Reply& reply) {
    // Presence is checked here because argument gives an empty string for a missing key, while an
    // empty value may be stored.
    if (!command.arguments.contains("key") || !command.arguments.contains("value"))
        return reply({InvalidArgument});
    _record.set(command.argument("key"), command.argument("value"));
    changed();
    reply({});
}

void Instrument::plug(bool in) {
    // Plugging in what is already in must not move _plugged, or it would cancel the pending tasks.
    if (_attached == in)
        return;
    _attached = in;
    ++_plugged;
    changed();
}

void Instrument::operate(const std::string& line) {
    std::istringstream words(line);
    std::string action;
    words >> action;
    std::vector<std::string> arguments;
    for (std::string word; words >> word;)
        arguments.push_back(word);

    if (action == "unplug" || action == "plug")
        return plug(action == "plug");
    // Faults can be planted while the device is unplugged. "fail open 7 times=3" answers the next
    // three "open" commands with code 7; without "times=" it is one.
    if (action == "fail" && arguments.size() >= 2) {
        const auto number = [](const std::string& text) { return std::atoi(text.c_str()); };
        const int times =
            arguments.size() > 2 && arguments[2].starts_with("times=") ? number(arguments[2].substr(6)) : 1;
        _faults.push_back({arguments[0], number(arguments[1]), times});
        return;
    }
    if (_attached)
        act(action, arguments);
}

std::unique_ptr<Instrument> makeInstrument(const InstrumentSettings& settings, Scene& scene, Host& host) {
    const auto make = [&]<class Kind>(std::in_place_type_t<Kind>) -> std::unique_ptr<Instrument> {
        return std::make_unique<Kind>(settings, scene, host);
    };
    if (settings.name == "Sondor")
        return make(std::in_place_type<Spectrophotometer>);
    if (settings.name == "Gantrel")
        return make(std::in_place_type<Table>);
    if (settings.name == "Feedra")
        return make(std::in_place_type<ChartReader>);
    if (settings.name == "lucern3")
        return make(std::in_place_type<Colorimeter>);
    // A name that matches none of the kinds gives null, so callers have to check.
    return nullptr;
}

} // namespace simulation
