/*
 * Plays the instrument's part: it keeps the dial, the mode and the last error as texts in one
 * option map, and the readings in a list that each measurement starts afresh. Calibrating and
 * measuring both go through work, which spends the time and settles whether they fail. Paper is
 * then read from the chart at a position that moves on from reading to reading, light from the
 * screen or the surroundings. Nothing here locks; callers on several threads have to take turns.
 */
#include "Pindle.h"

#include "Lab.h"

#include <corvanedevice/devicecenter.h>
#include <simulation/world.h>

#include <algorithm>
#include <sstream>
#include <thread>
#include <utility>

using namespace simulation;

namespace pindle {
namespace {

const std::string modes = "SingleReflectance;ScanningReflectance;SingleEmission;SingleAmbientLight";

// Or the top of the next column. Behind the last patch comes the first.
Place below(const Sheet& sheet, const Place& place) {
    // Tried in this order: at the foot of a column the next row has no inks, so the top of the
    // next column is taken, and after the last column the next page.
    for (const Place& next : {Place{place.page, place.row + 1, place.column}, Place{place.page, 0, place.column + 1},
                              Place{place.page + 1, 0, 0}})
        if (sheet.inks(next))
            return next;
    return {};
}

} // namespace

// MeasurementMode is left out on purpose of the first options' effect: work refuses until a
// program has set one.
Pindle::Pindle()
    : _scene(world().settings)
    , _options{{"ChipId", "0A1B2C3D"},
               {"VersionString", "1.00"},
               {"Supplier", "Corvane (simulated)"},
               {"IsPhoto", "yes"},
               {"IsDesign", "no"},
               {"SensorPosition", "Substrate"},
               {"AvailableMeasurementModes", modes}} {}

// Returns the result it was given, so that callers can record the text and leave in one statement.
// A later success doesn't clear the text.
PINDLE_Result Pindle::fail(PINDLE_Result result, const std::string& text) {
    _options["LastErrorText"] = text;
    return result;
}

PINDLE_Result Pindle::connect() {
    const auto attached = attachedInstruments();
    const auto found = std::ranges::find(attached, "ColorPindle", &InstrumentSettings::name);
    if (found == attached.end())
        return fail(PINDLE_NotConnected, "No instrument is connected");
    _settings = *found;
    _options["KestrelDeviceIdentifier"] = _settings.path();
    _options["SerialNumber"] = _settings.serialNumber;
    return PINDLE_NoError;
}

std::string Pindle::option(const std::string& name) const {
    const auto found = _options.find(name);
    return found == _options.end() ? std::string() : found->second;
}

PINDLE_Result Pindle::setOption(const std::string& name, const std::string& value) {
    // The semicolons around both texts keep a part of a name, such as "Single", from matching; an
    // empty value is refused too.
    if (name == "MeasurementMode" && (';' + modes + ';').find(';' + value + ';') == std::string::npos)
        return fail(PINDLE_InvalidArgument, "No such measurement mode");
    // Forgets only the mode, whatever the value; the dial and the other options stay.
    if (name == "Reset")
        _options.erase("MeasurementMode");
    else
        _options[name] = value;
    return PINDLE_NoError;
}

PINDLE_Result Pindle::work(double seconds) {
    if (option("MeasurementMode").empty())
        return fail(PINDLE_NoMeasurementMode, "No measurement mode is set");
    // With a speed of 0.1, a calibration's 0.5 seconds become 0.05. Attachment is checked after
    // the wait, so that unplugging during it is noticed.
    std::this_thread::sleep_for(std::chrono::duration<double>(seconds * _scene.settings.speed));
    if (!isAttached(_settings))
        return fail(PINDLE_NotConnected, "The instrument was disconnected");
    // The exchange clears the fault, so "fail 6" spoils one run and the next one succeeds again.
    return _fault ? fail(PINDLE_Result(std::exchange(_fault, 0)), "Simulated fault") : PINDLE_NoError;
}

PINDLE_Result Pindle::calibrate() {
    if (!isOnTile() && !_scene.settings.automaticOperator)
        return fail(PINDLE_WrongSensorPosition, "Turn the dial to the white tile");
    // Reading starts over at the first patch, even when the work below fails.
    _next = {};
    return work(0.5);
}

PINDLE_Result Pindle::measure() {
    // Emptied before anything can fail, so that a failed measurement never leaves the former
    // samples to be read as new ones.
    _samples.clear();
    if (const PINDLE_Result result = work(0.3))
        return result;
    if (isOnTile())
        return fail(PINDLE_WrongSensorPosition, "The dial is on the white tile");
    const std::string mode = option("MeasurementMode");
    if (mode.ends_with("Reflectance"))
        return readPaper(mode == "ScanningReflectance");
    double panel[4] = {0, 0, 0, 1};
    YKSimulationGetScreenColor(panel);
    const Spectrum light =
        mode == "SingleEmission" ? _scene.screen({{panel[0], panel[1], panel[2]}, panel[3]}) : _scene.ambient();
    _samples.push_back({light, labOfLight(light)});
    return PINDLE_NoError;
}

// Patch after patch or column after column. Its lamp has no ultraviolet.
PINDLE_Result Pindle::readPaper(bool wholeColumn) {
    const auto sheet = _scene.sheet(Order::Pages);
    if (!sheet)
        return fail(PINDLE_StripNotRead, "No chart lies under the instrument");
    // Starts at the top even if single readings had stopped halfway down this column.
    if (wholeColumn)
        _next.row = 0;
    // Runs at least once, as the row may be 0 at the start. In a column of three, rows 0, 1 and 2
    // are read; then below gives row 0 of another column and the loop ends.
    do {
        // A place without inks, as after a change to a smaller chart, is read with an empty ink
        // list instead of failing.
        const auto* inks = sheet->inks(_next);
        const Spectrum reflectance = _scene.settings.printer.reflectance(inks ? *inks : std::vector<double>());
        _samples.push_back({reflectance, labOfSurface(reflectance)});
        _next = below(*sheet, _next);
    } while (wholeColumn && _next.row > 0);
    return PINDLE_NoError;
}

std::optional<PINDLE_DeviceMessage> Pindle::operate(const std::string& line) {
    std::string action, argument;
    std::istringstream(line) >> action >> argument;
    if (action == "press")
        return PINDLE_ButtonPressed;
    if (action == "dial") {
        _options["SensorPosition"] = argument;
        return PINDLE_PositionChanged;
    }
    // Gives no message to the handler. An argument that isn't a number becomes 0, which takes back
    // a waiting fault.
    if (action == "fail")
        _fault = std::atoi(argument.c_str());
    return {};
}

} // namespace pindle
