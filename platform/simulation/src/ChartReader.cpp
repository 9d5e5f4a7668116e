/*
 * Plays an instrument that draws in printed pages and reads them two rows at a time, with one lamp
 * or with each in turn. Programs reach it through handle, the person beside it through act, and
 * both work on the same sheet, page number and "IsChartInDevice" attribute. A measurement that
 * runs to its end ejects the page, and an automatic operator then inserts the next. Delayed steps
 * look for the sheet again when they come due, as it may have gone meanwhile.
 */
#include "ChartReader.h"

#include <algorithm>
#include <sstream>

namespace simulation {
namespace {

// An empty part in the middle is kept, one after a last comma is not: "a,,b" gives three parts,
// "a,b," two, an empty list none.
std::vector<std::string> split(const std::string& list) {
    std::vector<std::string> parts;
    std::istringstream stream(list);
    for (std::string part; std::getline(stream, part, ',');)
        parts.push_back(part);
    return parts;
}

// The classic locale keeps the decimal point a dot whatever the program's locale: 10.5 gives
// "10.5", 200 gives "200".
std::string plain(double value) {
    std::ostringstream stream;
    stream.imbue(std::locale::classic());
    stream << value;
    return stream.str();
}

} // namespace

ChartReader::ChartReader(const InstrumentSettings& settings, Scene& scene, Host& host)
    : Instrument(settings, scene, host)
    , _lamps{"M0", "M2"}
    , _paper(scene, settings.serialNumber) {
    // Must come before the attributes are filled, since they take a copy of the list. Its order is
    // also that of the passes in dual mode.
    if (settings.m1)
        _lamps.push_back("M1");
    _record.modes = {"ScanningReflectance", "ScanningReflectanceDual"};
    _record.mode = _record.modes.front();
    _record.attributes.insert({
        {"HardwareRevision", "A"},
        {"IsChartInDevice", scene.settings.automaticOperator ? "YES" : "NO"},
        {"IsXL", settings.large ? "YES" : "NO"},
        {"AvailableIlluminations", _lamps},
        {"ChartType", "BarcodeChartInfo"},
        {"BarCodeText", ""},
    });
}

bool ChartReader::handle(const Command& command, const Reply& reply) {
    static const Handlers<ChartReader> handlers{
        {"SetMode", &ChartReader::setMode},
        {"SetAttribute", &ChartReader::storeAttribute},
        {"SetAttributes", &ChartReader::setAttributes},
        {"Prescan", &ChartReader::prescan},
        {"Measure", &ChartReader::measure},
        {"CancelMeasure", &ChartReader::cancel},
    };
    return dispatch(*this, handlers, command, reply);
}

void ChartReader::setAttributes(const Command& command, const Reply& reply) {
    const auto keys = split(command.argument("keys")), values = split(command.argument("values"));
    // Checked before anything is stored, so a refused command leaves the record as it was.
    if (keys.empty() || keys.size() != values.size())
        return reply({InvalidArgument});
    for (std::size_t i = 0; i < keys.size(); ++i)
        _record.set(keys[i], values[i]);
    changed();
    reply({});
}

// --- Sheets

std::shared_ptr<const Sheet> ChartReader::insertedSheet() {
    if (_record.text("IsChartInDevice") != "YES")
        return nullptr;
    // A chart that was printed meanwhile takes the place of the former one, with its first page.
    if (const auto printed = _scene.sheet(Order::Pages); printed != _sheet) {
        _sheet = printed;
        _page = 1;
    }
    return _sheet;
}

void ChartReader::insert(int page) {
    _page = page;
    _record.set("IsChartInDevice", "YES");
    changed();
}

int ChartReader::nextPage() {
    const auto sheet = _scene.sheet(Order::Pages);
    // Wraps round: of three pages, 1 leads to 2 and 3 back to 1.
    return sheet ? _page % sheet->pages() + 1 : 1;
}

// The next page counts only with an automatic operator; otherwise the reader stays empty until an
// insert action, and _page keeps its value.
void ChartReader::eject(int next) {
    _record.set("IsChartInDevice", "NO");
    changed();
    if (_scene.settings.automaticOperator)
        after(_scene.settings.pace, [=, this] { insert(next); });
}

bool ChartReader::act(const std::string& action, const std::vector<std::string>& arguments) {
    if (action == "eject") {
        eject(nextPage());
    } else if (action == "insert") {
        // Taken over first, or insertedSheet would find a newly printed chart later and set the
        // page named here back to 1.
        _sheet = _scene.sheet(Order::Pages);
        const bool named = !arguments.empty() && arguments.front().starts_with("page=");
        insert(named ? std::atoi(arguments.front().c_str() + 5) : _page);
    } else {
        return false;
    }
    return true;
}

// --- Finding out which chart it is

void ChartReader::prescan(const Command&, const Reply& reply) {
    after(1, [=, this] {
        const auto sheet = insertedSheet();
        if (!sheet)
            return reply({NoChart});
        // Asked for sheet 5 of a chart with 3 pages, it takes the third; 0 leaves the page as it
        // is.
        if (const int asked = _scene.settings.automaticOperator ? _host.requestedSheet() : 0)
            _page = std::min(asked, sheet->pages());
        // Here the stored rows and columns must match the sheet, and a missing one counts as 0. No
        // bar code is read.
        if (_record.text("ChartType") == "Native") {
            const bool same = std::atoi(_record.text("ChartNumberOfRows").c_str()) == sheet->rows() &&
                              std::atoi(_record.text("ChartNumberOfColumns").c_str()) == sheet->columns();
            return reply({same ? Done : MarksNotFound});
        }
        readBarCode(*sheet);
        changed();
        reply({});
    });
}

// The bar code names page and chart; bars and marks lie around the patches as the charts are printed.
void ChartReader::readBarCode(const Sheet& sheet) {
    const double width = sheet.patchWidth > 0 ? sheet.patchWidth : _scene.settings.patchWidth;
    const double height = sheet.patchHeight > 0 ? sheet.patchHeight : _scene.settings.patchHeight;
    // For example, 25 columns of 8 mm make a bar of 200, a chart width of 228 and a marker
    // distance of 214.
    const double bar = sheet.columns() * width;
    const std::pair<const char*, double> measures[] = {
        {"ChartNumberOfRows", sheet.rows()},
        {"ChartNumberOfColumns", sheet.columns()},
        {"ChartWidth", 28 + bar},
        {"ChartLargeBarWidth", bar},
        {"ChartLargeBarHeight", 6},
        {"ChartDistanceToLargeBar", 35},
        {"ChartDistanceToFirstLineY", 0.5 * height + 9},
        {"ChartMarkerDistance", bar + 14},
        {"ChartPatchWidth", width},
        {"ChartPatchHeight", height},
        {"ChartDistanceToFirstField", 10.5},
    };
    for (const auto& [key, value] : measures)
        _record.set(key, plain(value));
    _record.set("BarCodeText", std::to_string(_page) + " " + sheet.name());
}

// --- Measuring

// The whole page is read once for each lamp.
void ChartReader::measure(const Command&, const Reply& reply) {
    if (!insertedSheet())
        return reply({NoChart});
    // Raised before the first pass notes it; a pass still waiting from an earlier measurement then
    // ends without an answer.
    ++_scans;
    scan(_record.mode.ends_with("Dual") ? _lamps : std::vector<std::string>{"M2"}, 0, reply);
}

// Answers for one pair of rows, then books the next pair, the next lamp from row 0, or the
// ejection. Five rows give three answers a lamp: 0 and 1, 2 and 3, 4 alone.
void ChartReader::scan(const std::vector<std::string>& passes, int row, const Reply& reply) {
    after(1, [=, this, round = _scans] {
        const auto sheet = insertedSheet();
        if (round != _scans)
            return;
        std::vector<Reading> readings = sheet ? readRows(*sheet, row, passes.front()) : std::vector<Reading>();
        // Also when the chart has left the reader. The measurement ends here, without ejecting.
        if (readings.empty())
            return reply({StripNotRead});
        reply({Done, std::move(readings)});
        if (row + 2 < sheet->rows())
            scan(passes, row + 2, reply);
        else if (passes.size() > 1)
            scan({passes.begin() + 1, passes.end()}, 0, reply);
        else
            eject(nextPage());
    });
}

// The reader follows the marks, which also stand beside the rows that a short page leaves bare.
std::vector<Reading> ChartReader::readRows(const Sheet& sheet, int row, const std::string& lamp) {
    // No ink at all stands for bare paper, read in the rows from rowsOf(_page) on. A gap within
    // the printed rows gives no reading.
    static const std::vector<double> paper;
    std::vector<Reading> readings;
    for (Place place{_page, row, 0}; place.row < std::min(row + 2, sheet.rows()); ++place.row)
        for (place.column = 0; place.column < sheet.columns(); ++place.column)
            if (const auto* inks = sheet.inks(place); inks || place.row >= sheet.rowsOf(_page)) {
                readings.push_back(_paper.read(inks ? *inks : paper, place, {&lamp, 1}));
                addPosition(readings.back(), place);
            }
    return readings;
}

void ChartReader::cancel(const Command&, const Reply& reply) {
    // Without this the waiting pass would still come due and answer the cancelled measurement.
    ++_scans;
    eject(_page); // it is still to be measured
    reply({});
}

} // namespace simulation
