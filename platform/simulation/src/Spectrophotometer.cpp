/*
 * Plays a hand-held measuring instrument and the person who moves it. Commands enter through
 * handle, change _record and are mostly answered from a callback given to after, so what counts
 * there is the state at that later moment. A press, from act or from the automatic operator,
 * passes through moveTo, which sets _stroke before the host hears of the button; a paper reading
 * is then taken where _stroke points. Signs from the page come in as attributes and reach judge,
 * which settles whether next stays on the place or goes on, and pressSoon plans the press that
 * follows.
 */
#include "Spectrophotometer.h"

#include <algorithm>
#include <limits>

namespace simulation {
namespace {

// In paces: how long a page may think about a reading
constexpr int patience = 100, patienceWithPage = 15;

// The flags are 1 or 0. Generation 1 with ultravioletCut has the cut filter but neither ruler
// sensor nor LEDs; from generation 2 on the filter flag is 0 whatever that setting says.
std::map<std::string, int> features(const InstrumentSettings& settings) {
    const int second = settings.generation >= 2;
    return {
        {"HasUVCutFilter", !second && settings.ultravioletCut},
        {"HasZebraRulerSensor", second},
        {"HasIndicatorLed", second},
        {"HasAmbientLight", 1},
        {"HasLowResolution", 1},
        {"HasUVLed", second},
        {"HasWavelengthLed", second},
    };
}

} // namespace

Spectrophotometer::Spectrophotometer(const InstrumentSettings& settings, Scene& scene, Host& host)
    : Instrument(settings, scene, host)
    , _paper(scene, settings.serialNumber) {
    // Takes three values: 0 for none, -1 while calibrate is under way, 1 when it succeeded. Only 1
    // lets a paper mode measure.
    _record.calibration = 0;
    _record.modes = {"SingleReflectance",  "ScanningReflectance",   "SingleEmission",
                     "SingleAmbientLight", "SingleReflectanceDual", "ScanningReflectanceDual"};
    // The first entry of the list is the mode at the start, so the order of the list matters here.
    _record.mode = _record.modes.front();
    // IlluminationMode and ScanningDirection are more than answers for a page: lamps() turns "0"
    // of the former into M2, and backward() looks for "2" in the latter.
    _record.attributes.insert({
        {"HardwareRevision", settings.generation >= 2 ? "E" : "B"},
        {"Features", features(settings)},
        {"IsBlackCalibrated", "false"},
        {"IlluminationMode", settings.generation < 2 && settings.ultravioletCut ? "0" : "1"},
        {"OnMeasurementSuccessNoLedIndication", "false"},
        {"ScanningDirection", "1"},
        {"LastScanningDirection", "Undefined"},
        {"Recognition", "RecognitionBasic"},
        {"NumberOfPatchesPerLine", "0"},
        {"LowResolutionScan", "false"},
        {"AdaptiveMeasurements", "true"},
    });
}

bool Spectrophotometer::handle(const Command& command, const Reply& reply) {
    // One table serves all instances, since it holds member pointers that are called on *this.
    // SetMode leads to a handler inherited from Instrument.
    static const Handlers<Spectrophotometer> handlers{
        {"SetMode", &Spectrophotometer::setMode},
        {"Calibrate", &Spectrophotometer::calibrate},
        {"CalibrateBlack", &Spectrophotometer::calibrateBlack},
        {"ClearCalibration", &Spectrophotometer::clearCalibration},
        {"SetAttribute", &Spectrophotometer::setAttribute},
        {"Measure", &Spectrophotometer::measure},
    };
    return dispatch(*this, handlers, command, reply);
}

// --- Modes and calibration

void Spectrophotometer::modeTaken() {
    // Spots can be measured by command, rows need the button. The new mode starts at the top of
    // the chart because beginChart drops the memory of the last reading.
    _record.softwareMeasure = !scanning();
    beginChart();
}

// Paper needs the full calibration, light only the black one. After CalibrateBlack alone,
// SingleEmission measures while SingleReflectance is refused.
bool Spectrophotometer::calibrated() const {
    return onPaper() ? _record.calibration == 1 : _record.text("IsBlackCalibrated") == "true";
}

void Spectrophotometer::forgetCalibration() {
    _record.calibration = 0;
    _record.set("IsBlackCalibrated", "false");
}

void Spectrophotometer::calibrate(const Command&, const Reply& reply) {
    // Until the callback has run, paper modes count as uncalibrated, so a Measure that comes in
    // between is refused.
    _record.calibration = -1;
    changed();
    // Capturing by value copies reply, which is only a reference here and could be gone when the
    // callback runs.
    after(2, [=, this] {
        // Looked up after the wait, so it is enough to lie on the tile by then. The automatic
        // operator counts as lying there.
        const bool onTile = _layOnTile || _scene.settings.automaticOperator;
        // Becomes 1 or 0. A failure takes away an earlier paper calibration but leaves the black
        // flag as it was.
        _record.calibration = onTile;
        if (onTile)
            _record.set("IsBlackCalibrated", "true");
        changed();
        reply({onTile ? Done : NotCalibrated});
        if (onTile)
            beginChart();
    });
}

void Spectrophotometer::calibrateBlack(const Command&, const Reply& reply) {
    // Unlike calibrate, a failure here withdraws the black flag, while the paper calibration stays
    // untouched and no chart is begun.
    after(2, [=, this] {
        const bool onTile = _layOnTile || _scene.settings.automaticOperator;
        _record.set("IsBlackCalibrated", onTile ? "true" : "false");
        changed();
        reply({onTile ? Done : NotCalibrated});
    });
}

void Spectrophotometer::clearCalibration(const Command&, const Reply& reply) {
    forgetCalibration();
    changed();
    reply({});
}

void Spectrophotometer::setAttribute(const Command& command, const Reply& reply) {
    const std::string key = command.argument("key"), value = command.argument("value");
    // Returns before storeAttribute, so "Reset" is not stored as an attribute, and
    // clearCalibration gives the one reply.
    if (key == "Reset" && value == "All") {
        _record.set("ScanningDirection", "1");
        return clearCalibration(command, reply);
    }
    // The command gets its own reply before the unasked message goes out.
    if (key == "SimulateLampRestore") {
        reply({});
        if (value == "yes")
            _host.answerUnasked("LampRestore");
        return;
    }
    // Must come before the signs are judged: backward() reads ScanningDirection from the record
    // and would still see the old value.
    storeAttribute(command, reply);
    // A wrong row is also done with, so the chart goes on after it. Direction "2" in a dual scan
    // is no acceptance: the place is kept, and the same row is drawn a second time.
    if (key == "IndicatorLed" && (value == "MeasureSucceeded" || value == "MeasureWrongRow"))
        judge(true);
    else if ((key == "IndicatorLed" && value == "MeasureFailed") || (key == "ScanningDirection" && backward()))
        judge(false);
}

// --- Measuring

void Spectrophotometer::measure(const Command& command, const Reply& reply) {
    if (!calibrated())
        return reply({NotCalibrated});
    // For a command from the page nobody has pressed the button, so the instrument is first moved
    // to where the chart goes on, or to the default place if next() has none.
    if (command.argument("source") != "hardware" && onPaper())
        moveTo({next().value_or(Place{})});
    // Calibration is checked at once, but mode and stroke are those found when the wait is over.
    after(scanning() ? 1 : 0.3, [=, this] {
        const Answer answer = read(command);
        // Recorded ahead of the reply, and for a failed row too, so that whoever handles the
        // answer finds the new direction.
        if (scanning()) {
            _record.set("LastScanningDirection", _stroke.rightToLeft ? "RightToLeft" : "LeftToRight");
            changed();
        }
        reply(answer);
        // The first generation gets no signs: whoever holds it goes on.
        if (answer.code == Done && _settings.generation < 2)
            judge(true);
    });
}

// Light modes ignore _stroke and succeed. On paper, no readings means StripNotRead: no sheet lies
// there, the row is below the page, or the stroke dropped all of it.
Answer Spectrophotometer::read(const Command& command) {
    if (_record.mode == "SingleEmission")
        return {Done, {emissive(_view.light(_scene, command), true)}};
    if (_record.mode == "SingleAmbientLight")
        return {Done, {ambient(_scene, true)}};
    const auto sheet = _scene.sheet(Order::Strips);
    std::vector<Reading> readings = sheet ? readPaper(*sheet) : std::vector<Reading>();
    return readings.empty() ? Answer{StripNotRead} : Answer{Done, std::move(readings)};
}

// A row that is drawn twice gives all three lamps on its way back.
std::vector<std::string> Spectrophotometer::lamps() const {
    // Dual spots get three lamps in one go. A dual scan gets M0 on the first pass; outside the
    // dual modes there is a single lamp.
    if (dual())
        return scanning() && !backward() ? std::vector<std::string>{"M0"} : std::vector<std::string>{"M0", "M1", "M2"};
    return {_record.text("IlluminationMode") == "0" ? "M2" : "M0"};
}

// Charts for the second generation print a light grey where their last row has no patches.
Reading Spectrophotometer::readSpot(const Sheet& sheet, const Place& spot, const std::vector<std::string>& lamps) {
    // No inks means no patch at this spot. Generation 1 then reads with an empty ink list, later
    // ones with a curve that is 0.65 at all wavelengths.
    if (const auto* inks = sheet.inks(spot))
        return _paper.read(*inks, spot, lamps);
    return _settings.generation < 2 ? _paper.read(std::vector<double>(), spot, lamps)
                                    : _paper.read(sampled([](double) { return 0.65; }), spot, lamps);
}

// A spot mode gives exactly one reading. A scan gives the row plus stroke.extra minus
// stroke.dropped: 10 columns with 2 extra and 3 dropped make 12, then 9.
std::vector<Reading> Spectrophotometer::readPaper(const Sheet& sheet) {
    const auto lamps = this->lamps();
    const auto& place = _stroke.place;
    static const std::vector<double> paper;
    if (!scanning()) {
        const auto* inks = sheet.inks(place);
        return {_paper.read(inks ? *inks : paper, place, lamps)};
    }
    if (place.row >= sheet.rowsOf(place.page))
        return {};

    // The number counts only under RecognitionPosition: "12" then reads 12 spots, whatever the
    // sheet's columns. Text that is no number becomes 0 and falls back to the sheet.
    const int asked = _record.text("Recognition") == "RecognitionPosition"
                          ? std::atoi(_record.text("NumberOfPatchesPerLine").c_str())
                          : 0;
    std::vector<Reading> row;
    for (int column = 0; column < (asked > 0 ? asked : sheet.columns()); ++column) {
        const Place spot{place.page, place.row, column};
        if (!backward()) {
            row.push_back(readSpot(sheet, spot, lamps));
            continue;
        }
        // The first stroke was the one under M0.
        row.push_back(readSpot(sheet, {_firstPlace.page, _firstPlace.row, column}, {"M0"}));
        // Appended to the reading just pushed, so a patch stays one Reading with M0 first. If the
        // first stroke went over row 3 and this one over row 4, M0 belongs to row 3 and M1 and M2
        // to row 4.
        std::ranges::copy(readSpot(sheet, spot, {"M1", "M2"}).colors, std::back_inserter(row.back().colors));
    }
    if (_stroke.rightToLeft && !backward()) // the instrument itself turns the second pass round
        std::ranges::reverse(row);
    // Comes after the reversal, so stray readings stay outside the row. A stroke on its way back
    // meets them at the row's far end, hence behind the last column.
    row.insert(backward() ? row.end() : row.begin(), _stroke.extra, _paper.read(paper, place, lamps));
    // The cut is at the end and stops at 0; a negative size would turn into a huge one.
    row.resize(std::max(0, int(row.size()) - _stroke.dropped));
    return row;
}

// --- The person who holds it

bool Spectrophotometer::act(const std::string& action, const std::vector<std::string>& arguments) {
    if (action == "tile" || action == "sheet") {
        _layOnTile = action == "tile";
        return true;
    }
    if (action != "press")
        return _view.act(action, arguments);
    // Arguments only override what the page asks for or what would come next, so a bare "press"
    // does the expected reading.
    Stroke stroke{selected(), backward()};
    // Applied in the order given, and page sets row and column back. "page=1 row=3" gives page 1,
    // row index 2; "row=3 page=1" gives row index 0. Rows and columns are counted from 1 here,
    // pages are taken as they are.
    for (const std::string& argument : arguments) {
        const std::string key = argument.substr(0, argument.find('='));
        // Without a '=' the whole argument is the key; the minimum then yields an empty value,
        // where substr would throw for a start past the end.
        const std::string value = argument.substr(std::min(argument.size(), key.size() + 1));
        const int number = std::atoi(value.c_str());
        if (key == "page")
            stroke.place = {number, 0, 0};
        else if (key == "row")
            stroke.place.row = number - 1;
        else if (key == "column")
            stroke.place.column = number - 1;
        else if (key == "dir")
            stroke.rightToLeft = value == "rl";
        else if (key == "extra")
            stroke.extra = std::max(0, number);
        else if (key == "drop")
            stroke.dropped = number;
    }
    press(stroke);
    return true;
}

void Spectrophotometer::press(const Stroke& stroke) {
    // On the tile the button means calibration, and the last stroke stays as it was.
    if (_layOnTile)
        return _host.buttonPressed("Calibrate");
    moveTo(stroke);
    _host.buttonPressed("Measure");
}

void Spectrophotometer::moveTo(const Stroke& stroke) {
    _stroke = stroke;
    // The way back keeps the place of the first stroke, which readPaper still needs for M0.
    if (!backward())
        _firstPlace = stroke.place;
    // Remembered so that next() can tell when another sheet lies there; it compares the pointers,
    // not the contents.
    _sheet = _scene.sheet(Order::Strips);
    _begun = true;
    _advance = false;
    _pacesToWait = patience;
}

std::optional<Place> Spectrophotometer::next() {
    // An open request decides alone: if urgent, its own place is taken, otherwise nothing is
    // pressed. In spot modes a request that is not shown is passed over, and the chart goes on in
    // its own order.
    if (const auto request = _host.request(); request && (request->isShown || scanning()))
        return request->isUrgent ? request->place : std::nullopt;
    const auto sheet = _scene.sheet(Order::Strips);
    if (scanning() && !sheet)
        return std::nullopt;
    if (!_begun || sheet != _sheet) // whoever lays down another chart begins at its top
        return Place{};
    // Not accepted yet, so the same place is read again. This also serves the second pass of a
    // dual scan.
    if (!_advance)
        return _stroke.place;
    return sheet ? sheet->following(_stroke.place, scanning()) : std::nullopt;
}

// Takes the request's place even if it is not urgent, where next() would have none.
Place Spectrophotometer::selected() {
    const auto request = _host.request();
    return (request && request->place ? request->place : next()).value_or(Place{});
}

void Spectrophotometer::beginChart() {
    _begun = false;
    _pacesToWait = 0;
    if (onPaper() && calibrated())
        pressSoon();
}

// A page may give several signs for one reading, in any order: once the reading is done with, it stays so.
void Spectrophotometer::judge(bool accepted) {
    // Without a reading on this chart a sign has nothing to refer to.
    if (!_begun)
        return;
    _advance = _advance || accepted;
    // The sign has come, so there is nothing left to wait for.
    _pacesToWait = 0;
    pressSoon();
}

// Uses up one pace per call, so asking is not free. After moveTo there are 100; a shown request
// cuts them to 15, which gives 15 calls with true and then false.
bool Spectrophotometer::waitsForPage() {
    if (const auto request = _host.request(); request && request->isShown) {
        _pacesToWait = std::min(_pacesToWait, patienceWithPage);
        if (request->place != _stroke.place) // it asks for more by now
            _pacesToWait = 0;
    } else if (request && scanning()) { // nobody hears of it
        _pacesToWait = 0;
    }
    return _pacesToWait-- > 0;
}

// Pages sign for every reading that they asked for, on a busy machine after a while. A press that nobody heard is
// repeated; and whoever is at the end of a chart looks out for the next one.
void Spectrophotometer::pressSoon(int paces, bool again) {
    if (!_scene.settings.automaticOperator)
        return;
    // Raising _plans outdates the callbacks planned earlier: they find another number and do
    // nothing, so a single chain of presses is alive.
    after(paces * _scene.settings.pace, [this, again, plan = ++_plans] {
        // The mode or the calibration may have changed during the wait. The chain then ends until
        // beginChart or judge starts it anew.
        if (plan != _plans || !onPaper() || !calibrated())
            return;
        // In the condition below waitsForPage comes last on purpose: its paces are only spent when
        // the instrument is idle and the host's messages are all heard.
        const auto request = _host.request();
        // Until then a page may ask for what has just been read, and its signs may be about an earlier reading.
        const bool waits = busy() || !_host.isAllHeard() || waitsForPage();
        // Another page that wants one spot more gives a sign.
        const bool isAsked = !again || scanning() || !request || request->isShown;
        const auto place = waits || !isAsked ? std::nullopt : next();
        if (place)
            press({*place, backward()});
        // After a press the next look comes 4 paces later, otherwise after 1. In spot modes
        // without a request and with nothing to wait for the chain ends, and a sign has to start
        // it again.
        if (waits || scanning() || request)
            pressSoon(place ? 4 : 1, !waits);
    });
}

} // namespace simulation
