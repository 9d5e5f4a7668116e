/*
 * Simulates a measuring table that moves an arm over a chart and reads it row by row. Commands
 * arrive in handle(), and answers that take time are sent from callbacks scheduled with after(). A
 * corner is shown by storing its place in x_ and y_ and pressing the Measure button; the place is
 * then asked for with a Measure command whose source is the hardware. Scans and corners share
 * sheet_ and page_, the page now lying on the table. The counters scans_ and rounds_ tell which
 * scheduled work is still current: a callback that finds a newer count does nothing.
 */
#include "table.h"

#include <algorithm>

namespace simulation {
namespace {

constexpr double margin = 20;  // from the table's origin to the chart, mm
constexpr double patchGap = 1; // between the patches of a row, mm

} // namespace

Table::Table(const InstrumentSettings& settings, Scene& scene, Host& host)
    : Instrument(settings, scene, host)
    , paper_(scene, settings.serialNumber) {
    const bool second = settings.generation >= 2;
    record_.calibration = 0;
    record_.modes = {"SingleReflectance", "ScanningReflectance"};
    if (second)
        record_.modes.insert(record_.modes.end(), {"SingleReflectanceDual", "ScanningReflectanceDual"});
    record_.mode = record_.modes.front();
    // The first generation has the ultraviolet cut as a filter, and with it starts in
    // IlluminationMode "0", which readRow() turns into M2. The second generation starts in "1".
    record_.attributes.insert({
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
    // -1 stands while the calibration runs and 1 once it is done. The reply comes after the change
    // to 1, so whoever gets it finds the table calibrated.
    record_.calibration = -1;
    changed();
    after(2, [=, this] {
        record_.calibration = 1;
        changed();
        reply({});
    });
}

// The raised count ends a round of corners that is still going on, so holding the paper again
// starts over at corner 1. Without the automatic operator the corners come through act().
void Table::setAttribute(const Command& command, const Reply& reply) {
    storeAttribute(command, reply);
    // The paper is held: now somebody shows the corners.
    if (command.argument("key") == "EnableElectrostaticFoil" && command.argument("value") == "yes" &&
        scene_.settings.automaticOperator)
        showCorners(1, ++rounds_);
}

void Table::moveArm(const Command& command, const Reply& reply) {
    // The new place counts at once, although the reply comes later. Text that is no number gives
    // 0.
    x_ = std::atof(command.argument("x").c_str());
    y_ = std::atof(command.argument("y").c_str());
    after(0.5, [=] { reply({}); });
}

// Firmware 1.07, as the table counts: 256 for the first figure.
void Table::tellOption(const Command&, const Reply& reply) {
    reply({.text = "263"});
}

// --- Corners

// The user begins a new chart with its first page.
std::shared_ptr<const Sheet> Table::printedSheet() {
    // Sheets are compared by pointer: another sheet object, or none, goes back to page 1, while
    // the same one keeps the page that scan() has reached.
    if (const auto printed = scene_.sheet(Order::FullStrips); printed != sheet_) {
        sheet_ = printed;
        page_ = 1;
    }
    return sheet_;
}

void Table::pressCorner(int corner, double dx, double dy) {
    const auto sheet = printedSheet();
    if (!sheet)
        return;
    const double patchWidth = sheet->patchWidth > 0 ? sheet->patchWidth : scene_.settings.patchWidth;
    const double patchHeight = sheet->patchHeight > 0 ? sheet->patchHeight : scene_.settings.patchHeight;
    // Corner 1 is the chart's origin, 2 lies below it and 3 is across from it. With 10 columns and
    // 5 rows of patches 8 mm wide and high, corner 3 is at x = 20 + 10 * 9 = 110 and y = 20 + 5 *
    // 8 = 60.
    x_ = margin + dx + (corner == 3 ? sheet->columns() * (patchWidth + patchGap) : 0);
    y_ = margin + dy + (corner >= 2 ? sheet->rowsOf(page_) * patchHeight : 0);
    host_.buttonPressed("Measure");
}

void Table::showCorners(int next, int round) {
    if (next > 3)
        return;
    after(scene_.settings.pace, [=, this] {
        if (round != rounds_)
            return;
        // A press now would fall into a running command, so the same corner is tried again after
        // another pace.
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
    for (const std::string& argument : arguments)
        if (argument.starts_with("dx=") || argument.starts_with("dy="))
            (argument[1] == 'x' ? dx : dy) = std::atof(argument.c_str() + 3);
    // "corner 3 dx=0.5" presses corner 3, half a millimetre to the side. Numbers outside 1 to 3 go
    // to the nearer end, and text that is no number counts as 1.
    pressCorner(std::clamp(std::atoi(arguments.front().c_str()), 1, 3), dx, dy);
    return true;
}

Reading Table::position() const {
    return {"Unknown", {{"Position", {}, {{"x", std::to_string(x_)}, {"y", std::to_string(y_)}}}}};
}

// --- Measuring

// One answer for the asked row, or one for each row of the page.
void Table::measure(const Command& command, const Reply& reply) {
    if (command.argument("source") == "hardware")
        return reply({Done, {position()}});
    const auto number = [&](const char* key) { return std::atoi(command.argument(key).c_str()); };
    // Rows still scheduled for an earlier measurement stop at their check of the count.
    ++scans_;
    // With measurements per spot only the asked row is read; otherwise 20 rows mean rows 0 to 19.
    if (number("ChartNumberOfMeasurementsPerSpot") > 0)
        scan(number("ChartRowToScan"), number("ChartRowToScan"), reply);
    else
        scan(0, number("ChartNumberOfRows") - 1, reply);
}

void Table::scan(int row, int lastRow, const Reply& reply) {
    // The count is captured here, and the next row is scheduled only after this one is answered,
    // so one raised count stops the whole chain.
    after(1, [=, this, round = scans_] {
        if (round != scans_)
            return;
        const auto sheet = printedSheet();
        std::vector<Reading> readings = sheet ? readRow(*sheet, row) : std::vector<Reading>();
        // A row without patches ends the run, and the page stays.
        if (readings.empty())
            return reply({StripNotRead});
        const bool pageDone = row + 1 >= sheet->rowsOf(page_);
        reply({Done, std::move(readings)});
        if (row < lastRow)
            return scan(row + 1, lastRow, reply);
        // Of three pages, 1 leads to 2, 2 to 3, and 3 back to 1.
        if (pageDone) // the user lays the next page there
            page_ = page_ % sheet->pages() + 1;
    });
}

std::vector<Reading> Table::readRow(const Sheet& sheet, int row) {
    std::vector<std::string> lamps{record_.text("IlluminationMode") == "0" ? "M2" : "M0"};
    if (record_.mode.ends_with("Dual"))
        lamps = {"M0", "M1", "M2"};
    std::vector<Reading> readings;
    for (int column = 0; column < sheet.columns(); ++column) {
        const Place place{page_, row, column};
        const auto* inks = sheet.inks(place);
        // Places without inks are left out, so a row can give fewer readings than the sheet has
        // columns.
        if (!inks)
            continue;
        readings.push_back(paper_.read(*inks, place, lamps));
        addPosition(readings.back(), place);
    }
    return readings;
}

void Table::cancel(const Command&, const Reply& reply) {
    ++scans_;
    reply({});
}

} // namespace simulation
