/*
 * Simulates a handheld colour matcher at the level of its command bytes. A command's code picks a
 * handler from a table; the handler reads its parameters from the message and appends its data to
 * the same message, and the answer is a status followed by that data. Measurements finish later on
 * the timeline, and events wait in a queue until they are taken. Operator lines stand in for the
 * hand that plugs, places and presses, and can also make commands fail.
 */
#include "ColourMatcherMessage.h"
#include "TenDegrees.h"

#include <algorithm>
#include <cmath>
#include <sstream>

namespace simulation {
namespace {

enum Event : std::uint16_t {
    MeasurementStarted = 0x2203,
    PreviewOn = 0x2206,
    PreviewOff = 0x2207,
    MeasurementComplete = 0x2208,
    CalibrationStarted = 0x2252,
    CalibrationFinished = 0x2253,
    UncalibratedReading = 0x2256,
};

constexpr std::uint16_t done = 0x3301;
constexpr std::uint8_t generalMode = 1, bootLoaderMode = 8;
constexpr double measuringTime = 0.5, restartingTime = 3;
// Shared by the image of command 0x7816 and the one at the end of a record.
constexpr std::size_t imageSize = 20000;

// What it is laid on, one after the other.
constexpr struct {
    std::u16string_view name;
    // Shares of cyan, magenta, yellow and black from 0 to 1: red is full magenta and full yellow
    // together.
    std::array<double, 4> inks;
} spots[] = {{u"Cyan", {1, 0, 0, 0}}, {u"Magenta", {0, 1, 0, 0}}, {u"Yellow", {0, 0, 1, 0}},
             {u"Red", {0, 1, 1, 0}},  {u"Green", {1, 0, 1, 0}},   {u"Black", {0, 0, 0, 1}}};

// The share scales the inks, so 0.5 gives half of each. A state of 0 keeps a fandeck out of the
// matching, and 2 is held by one fandeck at a time.
ColourMatcher::Fandeck fandeckOfSpots(const Printer& printer, std::string_view name, double share, std::uint8_t state) {
    const std::u16string wide(name.begin(), name.end());
    ColourMatcher::Fandeck fandeck{std::string(name) + ".fdk", u"1.0", u"simulated-" + wide, wide, {}, 0, state};
    for (const auto& spot : spots) {
        std::array inks = spot.inks;
        for (double& ink : inks)
            ink *= share;
        fandeck.colours.push_back({std::u16string(spot.name), labUnderD65(printer.reflectance(inks))});
    }
    return fandeck;
}

// For the instrument's screen: the illuminant's white becomes the screen's.
ColourMatcher::Bytes srgb(const Triple& lab) {
    // Undoes the CIELAB curve: a cube above 6/29 and a straight line below it. L 100 with a and b
    // 0 gives f = 1 and so 255 three times; L 0 gives f = 4/29, which the line turns into 0.
    const auto linear = [](double f) { return f > 6.0 / 29 ? f * f * f : (f - 4.0 / 29) * 108 / 841; };
    const double fy = (lab[0] + 16) / 116;
    const double x = 0.9505 * linear(fy + lab[1] / 500), y = linear(fy), z = 1.089 * linear(fy - lab[2] / 200);
    ColourMatcher::Bytes rgb;
    for (const double v : {3.2406 * x - 1.5372 * y - 0.4986 * z, -0.9689 * x + 1.8758 * y + 0.0415 * z,
                           0.0557 * x - 0.2040 * y + 1.0570 * z}) {
        // A colour outside the screen's range can come out negative. It takes the straight branch,
        // never the power, and is then clamped to 0.
        const double encoded = v > 0.0031308 ? 1.055 * std::pow(v, 1 / 2.4) - 0.055 : 12.92 * v;
        rgb.push_back(std::uint8_t(std::lround(255 * std::fmin(std::fmax(encoded, 0), 1))));
    }
    return rgb;
}

// Pads with spaces or cuts to eight characters; putText then adds a zero, which makes nine bytes.
std::string versionField(std::string version) {
    version.resize(8, ' ');
    return version;
}

} // namespace

// clang-format off
#define ON(code, ...) {code, []([[maybe_unused]] ColourMatcher& self, [[maybe_unused]] Message& m) { __VA_ARGS__; }}
// The order of reads and puts in an entry is the byte layout of the command and its answer, so it
// can't be rearranged freely. A read past the end of the parameters throws BadParameter; where
// state changes after the reads, it is then untouched. Parameters left over are ignored.
const std::map<std::uint16_t, ColourMatcher::Handler> ColourMatcher::handlers{
    // What it is
    ON(0x7807, m.putBytes({{0x0A, 0x1B, 0x2C, 0x3D, 0x4E, 0x5F, std::uint8_t(0x5F + self._number)}})),
    ON(0x7701, m.putText(versionField(self._firmware))),
    ON(0x782D, m.putText(versionField(self._bootLoader))),
    ON(0x7812, m.put(6, 4);
               m.putText(self._serialNumber);
               for (const char* text : {"TK560", "(simulated)", "Total 64000000", "Used 1000000", "Free 63000000"})
                   m.putText(text)),
    ON(0x7811, m.put(0x1014, 4)),
    ON(0x7905, m.putZeros(6)),
    // Events, reset and restarts
    ON(0x7813, self._reportsEvents = m.number(1)),
    ON(0x7815, m.putText("")),
    ON(0x7714, self._modeAfterRestart = generalMode),
    ON(0x7810, m.take(4); self._modeAfterRestart = bootLoaderMode),
    // Settings and screen
    ON(0x7829, self._mode = m.number(1)),
    ON(0x782A, m.put(self._mode, 1)),
    ON(0x7824, self._aperture = m.number(1)),
    ON(0x7825, m.put(self._aperture, 1)),
    ON(0x7836, self._deltaE = m.bytes(20)),
    ON(0x7837, m.putBytes(self._deltaE)),
    ON(0x7904, self._clock = m.bytes(7)),
    ON(0x970A, m.putBytes(self._clock)),
    ON(0x7830, m.put(1, 2); m.put(1, 2); m.putWide(u"English")),
    ON(0x7831, m.take(2)),
    ON(0x7834, self.report(m.number(1) ? PreviewOn : PreviewOff)),
    ON(0x7816, m.putZeros(imageSize)),
    ON(0x7900, m.take(4)),
    ON(0x7901, m.take(4)),
    ON(0x7903, m.take(77440)),
    // Measuring
    ON(0x7818, self.calibrate()),
    ON(0x7828, m.put(self._calibrated, 1)),
    ON(0x782E, m.putZeros(4)),
    ON(0x7835, if (!self._calibrated)
                   throw NeedsCalibration;
               self.measure(m.number(1), false)),
    ON(0x7817, for (const Triple& lab : {self._last.labA, self._last.labD65})
                   for (const double value : lab)
                       m.putFloat(value);
               m.put(self._last.aperture, 1)),
    ON(0x7823, self.tellMatches(m)),
    ON(0x7819, m.put(self._records.size(), 2)),
    ON(0x7820, self.tellRecord(m)),
    ON(0x7833, self.deleteRecords(m)),
    // Fandecks and files
    ON(0x7821, self.tellFandecks(m)),
    ON(0x7822, self.setFandeckState(m)),
    ON(0x7832, const auto fandeck = self.namedFandeck(m); self._files.erase(fandeck->file); self._fandecks.erase(fandeck)),
    ON(0x7720, self.openFile(m)),
    ON(0x7721, self.closeFile(m)),
    ON(0x7722, self.readFile(m)),
    ON(0x7723, self.writeFile(m)),
    ON(0x7725, if (!self._files.erase(m.name(1)))
                   throw NoSuchFile),
    ON(0x7712, if (self._mode != bootLoaderMode)
                   throw WrongState;
               self.writeImage(m)),
    ON(0x7713, self.commitImage(m)),
};
#undef ON
// clang-format on

ColourMatcher::ColourMatcher(const InstrumentSettings& settings, const Printer& printer, Timeline& timeline)
    : _serialNumber(settings.serialNumber)
    , _number(settings.number)
    , _printer(printer)
    , _timeline(timeline)
    , _plugged(settings.attached)
    , _fandecks{fandeckOfSpots(printer, "Solids", 1, 2), fandeckOfSpots(printer, "Tints", 0.5, 1)} {
    // Five floats of four bytes make the 20 bytes that command 0x7836 replaces as a whole.
    Message deltaE({});
    for (const double value : {2, 0, 1, 1, 1})
        deltaE.putFloat(value);
    _deltaE = deltaE.data;
    // The first record is there from the start. Reading it needs the fandecks, which the
    // initializers above have already built, and it doesn't advance the spot for the next
    // measurement.
    _records.push_back(read(0, _aperture));
    const std::string_view recorded = "Date;Fandeck;Colour\r\n2012-01-01 12:00:00;Solids.fdk;Cyan\r\n";
    _files["MeasurementRecorder.csv"].assign(recorded.begin(), recorded.end());
}

// Even a command too short to hold a code gets an answer, since its code is read inside the try
// block. The status takes four bytes, high byte first, so success begins with 00 00 33 01.
auto ColourMatcher::answer(std::span<const std::uint8_t> command) -> Bytes {
    Message message(command), answer({});
    std::uint16_t status = done;
    try {
        const auto code = std::uint16_t(message.number(2));
        // A planned fault strikes before the handler runs, so the refused command changes nothing
        // else. Used-up faults stay in the list with a count of 0 and are passed over.
        const auto fault =
            std::ranges::find_if(_faults, [&](const Fault& f) { return f.command == code && f.times > 0; });
        if (fault != _faults.end()) {
            --fault->times;
            throw Refusal(fault->status);
        }
        const auto handler = handlers.find(code);
        if (handler == handlers.end())
            throw NoSuchCommand;
        handler->second(*this, message);
    } catch (Refusal refusal) {
        status = refusal;
        // Drops what the handler had already put, so a refusal is the bare status.
        message.data.clear();
    }
    answer.put(status, 4);
    answer.putBytes(message.data);
    return answer.data;
}

// --- Coming and going ------------------------------------------------------------------------------------------------

void ColourMatcher::answerTaken() {
    // A reset or restart command merely notes the new mode, so its own answer is still made in the
    // old one. The change happens here, once.
    if (!_modeAfterRestart)
        return;
    _mode = *std::exchange(_modeAfterRestart, std::nullopt);
    _restarting = true;
    leaveBus();
    _timeline.after(restartingTime, [this] { _restarting = false; });
}

// Waiting events and an open file are lost, including what was written to it but not closed.
// Records, stored files and the calibration stay.
void ColourMatcher::leaveBus() {
    ++_departures;
    _events.clear();
    _open.reset();
}

void ColourMatcher::report(std::uint16_t event) {
    if (_reportsEvents && onBus())
        _events.push_back(event);
}

std::optional<std::uint16_t> ColourMatcher::takeEvent() {
    if (_events.empty())
        return std::nullopt;
    const std::uint16_t event = _events.front();
    _events.pop_front();
    return event;
}

void ColourMatcher::operate(const std::string& line) {
    std::istringstream words(line);
    std::string action, times;
    words >> action >> std::hex;
    if (action == "plug" || action == "unplug") {
        // The exchange yields the former state, so only a real change from plugged to unplugged
        // counts as leaving; unplugging twice counts once.
        if (std::exchange(_plugged, action == "plug") && !_plugged)
            leaveBus();
    } else if (action == "tile" || action == "sheet") {
        _onTile = action == "tile";
    } else if (action == "press") {
        // A press on the sheet stores its reading as a record, unlike a measurement asked for by
        // command 0x7835.
        _onTile ? calibrate() : _calibrated ? measure(_aperture, true) : report(UncalibratedReading);
    } else if (std::uint16_t code = 0, status = 0; action == "event" && words >> code) {
        report(code);
    } else if (action == "fail" && words >> code >> status) {
        words >> times;
        // Codes and statuses are hexadecimal, the count is decimal. "fail 7817 3304 times=2"
        // refuses the next two 0x7817 commands with 0x3304 and lets the third through; without a
        // count it is one.
        _faults.push_back({code, status, times.starts_with("times=") ? std::atoi(times.c_str() + 6) : 1});
    }
}

// --- Measuring -------------------------------------------------------------------------------------------------------

void ColourMatcher::calibrate() {
    _calibrated = true;
    // Both events come at once, as calibrating takes no simulated time.
    report(CalibrationStarted);
    report(CalibrationFinished);
}

// The two nearest colours of the enabled fandecks, by the distance in CIELAB.
auto ColourMatcher::read(std::size_t spot, std::uint8_t aperture) const -> Reading {
    // Spots wrap around: with six of them, spot 7 is magenta again.
    const Spectrum reflectance = _printer.reflectance(spots[spot % std::size(spots)].inks);
    Reading reading{labUnderA(reflectance), labUnderD65(reflectance), aperture, {}, _clock};
    for (const Fandeck& fandeck : _fandecks)
        for (const Colour& colour : fandeck.colours)
            if (fandeck.state != 0)
                reading.matches.push_back({fandeck.file, colour});
    // The sort is stable, so colours at equal distance keep the order of their fandecks. Full cyan
    // finds the Solids cyan first, at distance 0.
    std::ranges::stable_sort(reading.matches, {}, [&lab = reading.labD65](const Match& match) {
        const Triple& other = match.colour.lab;
        return std::hypot(lab[0] - other[0], lab[1] - other[1], lab[2] - other[2]);
    });
    // The minimum matters, because resizing a shorter list to 2 would add blank matches.
    reading.matches.resize(std::min<std::size_t>(reading.matches.size(), 2));
    return reading;
}

void ColourMatcher::measure(std::uint8_t aperture, bool isStored) {
    report(MeasurementStarted);
    _timeline.after(measuringTime, [=, this] {
        // The reading and its record are in place before the completion event, so whoever reacts
        // to the event finds the new values. Until then the previous reading is still told.
        _last = read(_nextSpot++, aperture);
        if (isStored)
            _records.push_back(_last);
        report(MeasurementComplete);
    });
}

void ColourMatcher::tellMatches(Message& message) const {
    message.putZeros(2);
    message.put(_last.matches.size(), 2);
    for (const auto& [file, colour] : _last.matches) {
        message.putBytes(srgb(colour.lab));
        message.putBytes(srgb(colour.lab));
        message.putWide(file);
        message.putWide(colour.name);
        message.putZeros(3 * 2 + 1); // three more texts and a byte
    }
}

void ColourMatcher::tellRecord(Message& message) const {
    const std::size_t index = message.number(2);
    if (index >= _records.size())
        throw BadParameter;
    const Reading& record = _records[index];
    // Without an enabled fandeck there is no match, and the blank one gives two empty texts, which
    // keeps the layout intact.
    const Match best = record.matches.empty() ? Match{} : record.matches.front();
    message.put(index, 2);
    message.putBytes(record.clock);
    message.putBytes(srgb(record.labA));
    message.putBytes(srgb(record.labD65));
    message.putWide(best.file);
    message.putWide(best.colour.name);
    message.putZeros(8 * 2 + 1 + 1); // eight more texts, no sound, a byte
    // The image is one even tone: its 20000 bytes all hold the green component of the record's
    // colour.
    message.data.resize(message.data.size() + imageSize, srgb(record.labD65)[1]);
}

void ColourMatcher::deleteRecords(Message& message) {
    const std::size_t index = message.number(2);
    // A flag other than 0 clears the list and makes the index irrelevant. Otherwise one record
    // goes and later ones move down: deleting index 1 of three answers 2, and the former index 2
    // is now 1.
    if (message.number(4) != 0)
        _records.clear();
    else if (index < _records.size())
        _records.erase(_records.begin() + index);
    else
        throw BadParameter;
    message.put(_records.size(), 2);
}

} // namespace simulation
