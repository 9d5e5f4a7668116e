#pragma once

#include <simulation/scene.h>

#include <deque>
#include <span>
#include <string_view>

namespace simulation {

// The hand-held colour-matching instrument as its firmware would behave: command messages in, answers and events out.
// It measures a few printed colours in turn and matches them against the fandecks it holds. The pipes around it are in
// platform/usbplatform.
class ColourMatcher {
public:
    using Bytes = std::vector<std::uint8_t>;

    ColourMatcher(const InstrumentSettings& settings, const Printer& printer, Timeline& timeline);
    ColourMatcher(const ColourMatcher&) = delete;

    Bytes answer(std::span<const std::uint8_t> command);
    void answerTaken(); // a restart waits for this
    std::optional<std::uint16_t> takeEvent();
    void operate(const std::string& line);

    bool onBus() const { return _plugged && !_restarting; }
    int departures() const { return _departures; } // each kills the connections made before it

    struct Colour {
        std::u16string name;
        Triple lab; // D65, 10 degrees
    };
    struct Fandeck {
        std::string file;
        std::u16string version, guid, sku;
        std::vector<Colour> colours; // those that may be matched
        std::uint32_t length = 0;
        std::uint8_t state = 1; // 0 disabled, 2 preferred
    };

private:
    class Message;
    struct Match {
        std::string file;
        Colour colour;
    };
    struct Reading {
        Triple labA{}, labD65{};
        std::uint8_t aperture = 0;
        std::vector<Match> matches; // the nearest first
        Bytes clock;
    };
    struct Fault {
        std::uint16_t command, status;
        int times;
    };
    using Handler = void (*)(ColourMatcher& self, Message& message);
    static const std::map<std::uint16_t, Handler> handlers;

    void report(std::uint16_t event);
    void leaveBus();
    void calibrate();
    Reading read(std::size_t spot, std::uint8_t aperture) const;
    void measure(std::uint8_t aperture, bool isStored);

    void tellMatches(Message& message) const;
    void tellRecord(Message& message) const;
    void deleteRecords(Message& message);
    void tellFandecks(Message& message) const;
    std::vector<Fandeck>::iterator namedFandeck(Message& message);
    void setFandeckState(Message& message);
    void openFile(Message& message);
    void readFile(Message& message);
    void writeFile(Message& message);
    void closeFile(Message& message);
    void writeImage(Message& message);
    void commitImage(Message& message);

    const std::string _serialNumber;
    const int _number;
    const Printer _printer;
    Timeline& _timeline;

    bool _plugged, _restarting = false, _onTile = false;
    int _departures = 0;
    std::optional<std::uint8_t> _modeAfterRestart;
    std::vector<Fault> _faults;
    bool _reportsEvents = false;
    std::deque<std::uint16_t> _events;

    std::string _firmware = "1.02", _bootLoader = "1.00";
    std::uint8_t _mode = 1, _aperture = 1;
    Bytes _deltaE, _clock{0x07, 0xDC, 1, 1, 12, 0, 0};
    bool _calibrated = false;
    std::size_t _nextSpot = 0;
    Reading _last;
    std::vector<Reading> _records;

    std::vector<Fandeck> _fandecks;
    std::map<std::string, Bytes> _files;
    struct OpenFile {
        std::string name;
        bool isWritten;
        Bytes content; // what has come, or what is still to go
    };
    std::optional<OpenFile> _open;
    Bytes _image; // what the boot loader has been sent
};

} // namespace simulation
