/*
 * Simulates a colorimeter that measures either the screen or the room, depending on where its
 * diffuser is. Commands are dispatched by name to the methods below, while actions from outside
 * turn the diffuser or go on to the screen view. The diffuser's place is kept in the record's
 * mode, which decides what the next measurement returns.
 */
#include "Colorimeter.h"

#include <algorithm>
#include <utility>

namespace simulation {
namespace {

constexpr const char* screenMode = "SingleEmission";
constexpr const char* roomMode = "SingleAmbientLight";

// One factory calibration for each display technology, then the one for any observer.
const std::vector<Texts>& calibrations() {
    // Built on the first call and then shared, so the reference stays valid for later callers.
    static const auto list = [] {
        std::vector<Texts> entries;
        for (int type = 1; type <= 22; ++type)
            entries.push_back(
                {{"Type", std::to_string(type)}, {"InternalKey", "Generic Type " + std::to_string(type)}});
        entries.push_back({{"Type", "23"}, {"InternalKey", "__Generic CMF__"}});
        return entries;
    }();
    return list;
}

} // namespace

Colorimeter::Colorimeter(const InstrumentSettings& settings, Scene& scene, Host& host)
    : Instrument(settings, scene, host) {
    _record.modes = {screenMode, roomMode};
    _record.mode = screenMode;
    _record.attributes["DisplayName"] = "Lucern (simulated)"; // the model, whatever its generation
    _record.attributes.insert({
        {"HardwareRevision", "A"},
        {"ProductType", 1},
        {"AIOModeSupported", "false"},
        {"Calibration_InternalKey", "Generic Type 9"},
        {"ScreenMeasureMode", "LCD"},
    });
}

bool Colorimeter::handle(const Command& command, const Reply& reply) {
    static const Handlers<Colorimeter> handlers{
        {"SetLED", &Colorimeter::setLight},
        {"Measure", &Colorimeter::measure},
        {"GetCalibrations", &Colorimeter::listCalibrations},
        {"SetAttribute", &Colorimeter::setAttribute},
        {"MeasureBacklightFrequency", &Colorimeter::tellRefreshRate},
    };
    return dispatch(*this, handlers, command, reply);
}

bool Colorimeter::act(const std::string& action, const std::vector<std::string>& arguments) {
    // A diffuser action without an argument also goes to the view, which turns down whatever isn't
    // "screen".
    if (action != "diffuser" || arguments.empty())
        return _view.act(action, arguments);
    turnDiffuser(arguments.front() == "on");
    return true;
}

void Colorimeter::turnDiffuser(bool closed) {
    // Cleared here so that a later flash can arrange another turn.
    _turning = false;
    _record.mode = closed ? roomMode : screenMode;
    changed();
}

// The page flashes the light fast when the diffuser is in the wrong place, and waits for somebody to turn it.
void Colorimeter::setLight(const Command& command, const Reply& reply) {
    const bool wrongPlace = command.argument("LEDConfig") == "FLASH" && command.argument("LEDOffTime") == "0.1" &&
                            command.argument("LEDOnTime") == "0.1";
    // The flag is tested last, so it is set only when a turn is really arranged, and repeated
    // flashes don't queue a second one that would undo the first.
    if (wrongPlace && _scene.settings.automaticOperator && !std::exchange(_turning, true))
        after(_scene.settings.pace, [this] { turnDiffuser(_record.mode == screenMode); });
    reply({});
}

void Colorimeter::measure(const Command& command, const Reply& reply) {
    // Command and reply are copied because the timer fires after this method has returned. The
    // mode is read at that moment, so a turn within the 0.3 counts.
    after(0.3, [=, this] {
        const bool room = _record.mode == roomMode;
        reply({Done, {room ? ambient(_scene, false) : emissive(_view.light(_scene, command), false)}});
    });
}

void Colorimeter::listCalibrations(const Command&, const Reply& reply) {
    reply({.list = calibrations()});
}

void Colorimeter::setAttribute(const Command& command, const Reply& reply) {
    const std::string key = command.argument("key"), value = command.argument("value");
    const auto sameKey = [&](const Texts& entry) { return entry.at("InternalKey") == value; };
    // A calibration has to be one of those listed: "Generic Type 22" is stored, but "Generic Type
    // 23" is refused, as the last entry has another key.
    if (key == "Calibration_InternalKey" && std::ranges::none_of(calibrations(), sameKey))
        return reply({InvalidArgument});
    storeAttribute(command, reply);
}

void Colorimeter::tellRefreshRate(const Command&, const Reply& reply) {
    reply({.text = "60"});
}

} // namespace simulation
