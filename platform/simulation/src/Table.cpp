/*
 * Plays a table whose arm scans a chart by itself. Corner presses put the arm's position into _x
 * and _y and press the button, and a measurement from the button answers with that position only.
 * A Measure by command reads rows of the current page instead, one callback and one reply per row.
 * Both chains carry a number, _scans or _rounds, and stop once the counter has moved on. _page
 * belongs to the sheet in _sheet, so both are brought up to date through printedSheet.
 */
#include "Table.h"

#include <algorithm>

namespace simulation {
namespace {

constexpr double margin = 20;  // from the table's origin to the chart, mm
constexpr double patchGap = 1; // between the patches of a row, mm

} // namespace

Table::Table(const InstrumentSettings& settings, Scene& scene, Host& host)
    : Instrument(settings, scene, host)
    , _paper(scene, settings.serialNumber) {
    const bool second = settings.generation >= 2;
    _record.calibration = 0;
    _record.modes = {"SingleReflectance", "ScanningReflectance"};
    // Dual modes exist from generation 2 on. They go to the end, so SingleReflectance stays first
    // and is the mode at the start.
    if (second)
        _record.modes.insert(_record.modes.end(), {"SingleReflectanceDual", "ScanningReflectanceDual"});
    _record.mode = _record.modes.front();
    _record.attributes.insert({
        {"HardwareRevision", second ? "E" : "B"},
        {"Features",
         std::map<std::string, int>{{"HasUVLed", second}, {"HasUVCutFilter", !second && settings.ultravioletCut}}},
        {"IlluminationMode", !second && settings.ultravioletCut ? "0" : "1"},
        {"EnableElectrostaticFoil", "no"},
        {"EnableElectrostaticFoilButton", "no"},
        {"LowResolutionScan", "no"},
        {"Recognition", "RecognitionBasic"},
    });
}

bool Table::handle(const Command& command, const Reply& reply) {
    static const Handlers<Table> handlers{
        {"SetMode", &Table::setMode},           {"Calibrate", &Table::calibrate},
        {"SetAttribute", &Table::setAttribute}, {"SetDevicePosition", &Table::moveArm},
        {"GetOption", &Table::tellOption},      {"Measure", &Table::measure},
        {"CancelMeasure", &Table::cancel},
    };
    return dispatch(*this, handlers, command, reply);
}

void Table::calibrate(const Command&, const Reply& reply) {
    // Shows -1 while the calibration runs. It cannot fail here: the callback sets 1 in any case.
    _record.calibration = -1;
    changed();
    after(2, [=, this] {
        _record.calibration = 1;
        changed();
        reply({});
    });
}

void Table::setAttribute(const Command& command, const Reply& reply) {
    storeAttribute(command, reply);
    // The paper is held: now somebody shows the corners.
    if (command.argument("key") == "EnableElectrostaticFoil" && command.argument("value") == "yes" &&
        _scene.settings.automaticOperator)
        showCorners(1, ++_rounds);
}

// The position is taken over at once, only the reply waits. A missing or unreadable coordinate
// becomes 0.
void Table::moveArm(const Command& command, const Reply& reply) {
    _x = std::atof(command.argument("x").c_str());
    _y = std::atof(command.argument("y").c_str());
    after(0.5, [=] { reply({}); });
}

// Firmware 1.07, as the table counts: 256 for the first figure.
void Table::tellOption(const Command&, const Reply& reply) {
    // 1 * 256 + 7 = 263.
    reply({.text = "263"});
}

// --- Corners

// The user begins a new chart with its first page.
std::shared_ptr<const Sheet> Table::printedSheet() {
    // Another pointer counts as another chart, and no sheet at all resets the page as well.
    // Callers have to expect null.
    if (const auto printed = _scene.sheet(Order::FullStrips); printed != _sheet) {
        _sheet = printed;
        _page = 1;
    }
    return _sheet;
}

void Table::pressCorner(int corner, double dx, double dy) {
    const auto sheet = printedSheet();
    if (!sheet)
        return;
    // Only the first corner chooses the page, so all three belong to the same one. 0 means no
    // wish; a number beyond the last page becomes the last.
    if (const int asked = corner == 1 ? _host.requestedSheet() : 0)
        _page = std::min(asked, sheet->pages());
    // A sheet without a patch size of its own takes the one from the settings.
    const double patchWidth = sheet->patchWidth > 0 ? sheet->patchWidth : _scene.settings.patchWidth;
    const double patchHeight = sheet->patchHeight > 0 ? sheet->patchHeight : _scene.settings.patchHeight;
    // Corner 1 is the chart's origin, 2 lies below it, 3 below and to the right. With 10 columns
    // of 8 mm and 5 rows of 10 mm, corner 3 is at x = 20 + 10 * 9 = 110 and y = 20 + 50 = 70.
    _x = margin + dx + (corner == 3 ? sheet->columns() * (patchWidth + patchGap) : 0);
    _y = margin + dy + (corner >= 2 ? sheet->rowsOf(_page) * patchHeight : 0);
    _host.buttonPressed("Measure");
}

// Shows one corner per callback and then plans the next, up to the third. A newer round outdates
// this one.
void Table::showCorners(int next, int round) {
    if (next > 3)
        return;
    after(_scene.settings.pace, [=, this] {
        if (round != _rounds)
            return;
        // The same corner is tried again a pace later, so none is skipped while the table is busy.
        if (busy())
            return showCorners(next, round);
        pressCorner(next, 0, 0);
        showCorners(next + 1, round);
    });
}

bool Table::act(const std::string& action, const std::vector<std::string>& arguments) {
    if (action != "corner" || arguments.empty())
        return false;
    double dx = 0, dy = 0;
    // The second letter picks the axis, and the number starts after the three characters of "dx="
    // or "dy=".
    for (const std::string& argument : arguments)
        if (argument.starts_with("dx=") || argument.starts_with("dy="))
            (argument[1] == 'x' ? dx : dy) = std::atof(argument.c_str() + 3);
    // "7" becomes corner 3, and text that is no number becomes corner 1.
    pressCorner(std::clamp(std::atoi(arguments.front().c_str()), 1, 3), dx, dy);
    return true;
}

Reading Table::position() const {
    return {"Unknown", {{"Position", {}, {{"x", std::to_string(_x)}, {"y", std::to_string(_y)}}}}};
}

// --- Measuring

// One answer for the asked row, or one for each row of the page.
void Table::measure(const Command& command, const Reply& reply) {
    if (command.argument("source") == "hardware")
        return reply({Done, {position()}});
    const auto number = [&](const char* key) { return std::atoi(command.argument(key).c_str()); };
    // Outdates a scan that is still running, so two scans never answer in turn.
    ++_scans;
    // With measurements per spot given, just the row asked for is scanned; otherwise rows 0 to
    // ChartNumberOfRows - 1.
    if (number("ChartNumberOfMeasurementsPerSpot") > 0)
        scan(number("ChartRowToScan"), number("ChartRowToScan"), reply);
    else
        scan(0, number("ChartNumberOfRows") - 1, reply);
}

void Table::scan(int row, int lastRow, const Reply& reply) {
    after(1, [=, this, round = _scans] {
        // An outdated scan ends here without another reply.
        if (round != _scans)
            return;
        const auto sheet = printedSheet();
        std::vector<Reading> readings = sheet ? readRow(*sheet, row) : std::vector<Reading>();
        // A row without readings ends the whole scan; the rows after it are not tried.
        if (readings.empty())
            return reply({StripNotRead});
        // Worked out before the reply, for the page that was just read.
        const bool pageDone = row + 1 >= sheet->rowsOf(_page);
        reply({Done, std::move(readings)});
        if (row < lastRow)
            return scan(row + 1, lastRow, reply);
        // Goes round: with 3 pages, 1, 2, 3 and then 1 again. A scan that ends above the page's
        // last row leaves the page where it is.
        if (pageDone) // the user lays the next page there
            _page = _page % sheet->pages() + 1;
    });
}

std::vector<Reading> Table::readRow(const Sheet& sheet, int row) {
    std::vector<std::string> lamps{_record.text("IlluminationMode") == "0" ? "M2" : "M0"};
    if (_record.mode.ends_with("Dual"))
        lamps = {"M0", "M1", "M2"};
    std::vector<Reading> readings;
    for (int column = 0; column < sheet.columns(); ++column) {
        const Place place{_page, row, column};
        const auto* inks = sheet.inks(place);
        // Gaps are left out, so a row may have fewer readings than the sheet has columns; the
        // position added below tells where a reading belongs.
        if (!inks)
            continue;
        readings.push_back(_paper.read(*inks, place, lamps));
        addPosition(readings.back(), place);
    }
    return readings;
}

void Table::cancel(const Command&, const Reply& reply) {
    // The running scan notices at its next callback; only the cancel command itself is answered
    // here.
    ++_scans;
    reply({});
}

} // namespace simulation
