/*
 * Plays a hand-held instrument and whoever draws it over the chart. Commands come in through
 * handle and change record_; calibrations and measurements are answered later, from callbacks
 * given to after. The place of a paper reading is in stroke_, which moveTo sets together with
 * begun_ and advance_. These two steer next: the top of the chart before the first reading, the
 * same place until judge accepts it, then the one that follows. With the automatic operator on,
 * beginChart and judge plan the next press through pressSoon.
 */
#include "spectrophotometer.h"

#include <algorithm>
#include <limits>

namespace simulation {
namespace {

// HasUVCutFilter needs both a first generation and the setting; the flags taken from second are 1
// from generation 2 on.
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
    , paper_(scene, settings.serialNumber) {
    record_.calibration = 0;
    record_.modes = {"SingleReflectance",  "ScanningReflectance",   "SingleEmission",
                     "SingleAmbientLight", "SingleReflectanceDual", "ScanningReflectanceDual"};
    // Taken from the front of the list, so moving the entries would change the mode at the start.
    record_.mode = record_.modes.front();
    // "0" for IlluminationMode, which a first generation with the cut filter gets, makes lamps()
    // give M2 in place of M0.
    record_.attributes.insert({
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
    // Built at the first command and shared by all instances; the object comes in through
    // dispatch.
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
    // Only the spot modes may be measured by command. A change of mode also begins the chart anew.
    record_.softwareMeasure = !scanning();
    beginChart();
}

// Modes on paper ask for the full calibration, those for light only for the black flag, which
// calibrate sets as well when it succeeds.
bool Spectrophotometer::calibrated() const {
    return onPaper() ? record_.calibration == 1 : record_.text("IsBlackCalibrated") == "true";
}

void Spectrophotometer::forgetCalibration() {
    record_.calibration = 0;
    record_.set("IsBlackCalibrated", "false");
}

void Spectrophotometer::calibrate(const Command&, const Reply& reply) {
    // Stays at -1 until the callback runs, which keeps paper modes from measuring in the meantime.
    record_.calibration = -1;
    changed();
    after(2, [=, this] {
        // Decided at the end of the wait, not when the command comes in, so the instrument may
        // still be laid on the tile.
        const bool onTile = layOnTile_ || scene_.settings.automaticOperator;
        record_.calibration = onTile;
        if (onTile)
            record_.set("IsBlackCalibrated", "true");
        changed();
        reply({onTile ? Done : NotCalibrated});
        // Comes after the calibration is stored, since beginChart plans a press only when
        // calibrated() holds.
        if (onTile)
            beginChart();
    });
}

void Spectrophotometer::calibrateBlack(const Command&, const Reply& reply) {
    after(2, [=, this] {
        const bool onTile = layOnTile_ || scene_.settings.automaticOperator;
        // Sets the flag either way, so a failed try also takes back an earlier success.
        record_.set("IsBlackCalibrated", onTile ? "true" : "false");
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
    if (key == "Reset" && value == "All") {
        // Puts the direction back too, so a dual scan left on its second pass starts with the
        // first one again.
        record_.set("ScanningDirection", "1");
        return clearCalibration(command, reply);
    }
    if (key == "SimulateLampRestore") {
        reply({});
        if (value == "yes")
            host_.answerUnasked("LampRestore");
        return;
    }
    // The new value has to be in the record before judge plans a press, because that press asks
    // backward() for the direction.
    storeAttribute(command, reply);
    // Succeeded and wrong row both finish the reading. A failure or a change of direction keeps
    // the place, so the next press goes over the same row again.
    if (key == "IndicatorLed" && (value == "MeasureSucceeded" || value == "MeasureWrongRow"))
        judge(true);
    else if ((key == "IndicatorLed" && value == "MeasureFailed") || key == "ScanningDirection")
        judge(false);
}

// --- Measuring

void Spectrophotometer::measure(const Command& command, const Reply& reply) {
    if (!calibrated())
        return reply({NotCalibrated});
    // A press has already set the stroke. A command has not, so the next place of the chart is
    // taken, or the default one when the chart has no more.
    if (command.argument("source") != "hardware" && onPaper())
        moveTo({next().value_or(Place{})});
    // Reading happens after the wait, from the sheet and the mode of that moment.
    after(scanning() ? 1 : 0.3, [=, this] {
        const Answer answer = read(command);
        // Stored before the answer goes out, whether or not the row was read.
        if (scanning()) {
            record_.set("LastScanningDirection", stroke_.rightToLeft ? "RightToLeft" : "LeftToRight");
            changed();
        }
        reply(answer);
        // The first generation gets no signs: whoever holds it goes on.
        if (answer.code == Done && settings_.generation < 2)
            judge(true);
    });
}

Answer Spectrophotometer::read(const Command& command) {
    if (record_.mode == "SingleEmission")
        return {Done, {emissive(view_.light(scene_, command), true)}};
    if (record_.mode == "SingleAmbientLight")
        return {Done, {ambient(scene_, true)}};
    // Only paper can fail: without a sheet, or when a scan gives no readings, the answer is
    // StripNotRead.
    const auto sheet = scene_.sheet(Order::Strips);
    std::vector<Reading> readings = sheet ? readPaper(*sheet) : std::vector<Reading>();
    return readings.empty() ? Answer{StripNotRead} : Answer{Done, std::move(readings)};
}

// A row that is drawn twice gives all three lamps on its way back.
std::vector<std::string> Spectrophotometer::lamps() const {
    // In a dual scan the first pass has M0 alone and the second all three; a dual spot has all
    // three at once.
    if (dual())
        return scanning() && !backward() ? std::vector<std::string>{"M0"} : std::vector<std::string>{"M0", "M1", "M2"};
    return {record_.text("IlluminationMode") == "0" ? "M2" : "M0"};
}

// A spot gives one reading, from bare paper if there is no patch. A scan gives columns + extra -
// dropped: 10, 1 and 2 make 9. A row below the page gives none.
std::vector<Reading> Spectrophotometer::readPaper(const Sheet& sheet) {
    const auto lamps = this->lamps();
    const auto& place = stroke_.place;
    static const std::vector<double> paper;
    if (!scanning()) {
        const auto* inks = sheet.inks(place);
        return {paper_.read(inks ? *inks : paper, place, lamps)};
    }
    if (place.row >= sheet.rowsOf(place.page))
        return {};

    // Charts for the second generation print a light grey where their last row has no patches.
    const Spectrum grey = sampled([](double) { return 0.65; });
    // Any number above 0 replaces the sheet's columns; "0" or text that is no number leaves them
    // in force.
    const int asked = std::atoi(record_.text("NumberOfPatchesPerLine").c_str());
    std::vector<Reading> row;
    for (int column = 0; column < (asked > 0 ? asked : sheet.columns()); ++column) {
        const Place spot{place.page, place.row, column};
        const auto* inks = sheet.inks(spot);
        // Generation 1 sees an empty ink list where there is no patch, later ones the grey.
        if (inks || settings_.generation < 2)
            row.push_back(paper_.read(inks ? *inks : paper, spot, lamps));
        else
            row.push_back(paper_.read(grey, spot, lamps));
    }
    if (stroke_.rightToLeft && !backward()) // the instrument itself turns the second pass round
        std::ranges::reverse(row);
    // Put in after the reversal, so the extra readings come first whichever way the row was drawn.
    row.insert(row.begin(), stroke_.extra, paper_.read(paper, place, lamps));
    // Limited to 0, as a negative count would become a huge size. An emptied row ends as
    // StripNotRead.
    row.resize(std::max(0, int(row.size()) - stroke_.dropped));
    return row;
}

// --- The person who holds it

bool Spectrophotometer::act(const std::string& action, const std::vector<std::string>& arguments) {
    if (action == "tile" || action == "sheet") {
        layOnTile_ = action == "tile";
        return true;
    }
    if (action != "press")
        return view_.act(action, arguments);
    // Starts from the place that is due, so arguments need only name what differs.
    Stroke stroke{next().value_or(Place{}), backward()};
    // The order matters, since page clears row and column: "page=2 row=4" ends at row index 3,
    // "row=4 page=2" at row index 0.
    for (const std::string& argument : arguments) {
        const std::string key = argument.substr(0, argument.find('='));
        // The minimum keeps substr within the text when there is no '='; the value is then empty
        // and its number 0.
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
    // The tile turns the button into calibration and leaves stroke_ alone.
    if (layOnTile_)
        return host_.buttonPressed("Calibrate");
    // Before the button, so that the measurement finds the new place.
    moveTo(stroke);
    host_.buttonPressed("Measure");
}

void Spectrophotometer::moveTo(const Stroke& stroke) {
    stroke_ = stroke;
    begun_ = true;
    advance_ = false;
}

std::optional<Place> Spectrophotometer::next() {
    if (!begun_)
        return Place{};
    if (!advance_)
        return stroke_.place;
    const auto sheet = scene_.sheet(Order::Strips);
    // Without a sheet there is no next place, and the automatic operator stops pressing.
    return sheet ? sheet->following(stroke_.place, scanning()) : std::nullopt;
}

void Spectrophotometer::beginChart() {
    begun_ = false;
    if (onPaper() && calibrated())
        pressSoon();
}

// A page may give several signs for one reading, in any order: once the reading is done with, it stays so.
void Spectrophotometer::judge(bool accepted) {
    // Signs are ignored until something on this chart has been read.
    if (!begun_)
        return;
    advance_ = advance_ || accepted;
    pressSoon();
}

void Spectrophotometer::pressSoon() {
    if (!scene_.settings.automaticOperator)
        return;
    // The newest plan wins: an older callback sees that plans_ has moved on and does nothing, so
    // several signs in a row lead to one press.
    after(scene_.settings.pace, [this, plan = ++plans_] {
        if (plan != plans_)
            return;
        // While the instrument is busy the press is put off by another pace. After a press nothing
        // more is planned here; the next sign does that through judge.
        if (busy())
            pressSoon();
        else if (const auto place = next())
            press({*place, backward()});
    });
}

} // namespace simulation
