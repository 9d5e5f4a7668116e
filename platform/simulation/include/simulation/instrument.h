#pragma once

#include <simulation/scene.h>

#include <memory>
#include <string_view>
#include <variant>

namespace simulation {

using Texts = std::map<std::string, std::string>;
using Attribute = std::variant<std::string, int, std::vector<std::string>, std::map<std::string, int>>;

// What an instrument tells about itself.
struct Record {
    std::string name;
    std::string path;
    std::string serialNumber;
    int calibration = 1; // 1 calibrated, 0 not, -1 calibrating
    std::string mode;
    std::vector<std::string> modes;
    bool softwareMeasure = true;
    std::map<std::string, Attribute> attributes;

    std::string text(const std::string& attribute) const; // empty for one that is absent or no text
    void set(const std::string& attribute, std::string value) { attributes[attribute] = std::move(value); }
};

struct Representation {
    std::string space;
    std::vector<double> values;
    Texts attributes = {};
};

struct Reading {
    std::string mode; // "Emissive", "Ambient", "Reflective", "Unknown"
    std::vector<Representation> colors = {};
};

struct Command {
    std::string name;
    Texts arguments = {};

    std::string argument(const std::string& key) const;
};

struct Answer {
    int code = 0;
    std::vector<Reading> readings = {};
    std::string text = {};        // travels as bytes
    std::vector<Texts> list = {}; // travels as an encoded array
};

// Some commands are answered several times.
using Reply = std::function<void(const Answer&)>;

// Who carries the instrument: the program itself, or a process of the device service.
class Host {
public:
    virtual ~Host() = default;
    virtual void statusChanged() = 0;                           // also when it was plugged in or out
    virtual void buttonPressed(const std::string& command) = 0; // "Measure" or "Calibrate", by the instrument's user
    virtual void answerUnasked(const std::string& command) = 0;

    // What a program's page says about a chart, if somebody can see it.
    struct Request {
        bool isShown = false;       // else the user looks at another page
        std::optional<Place> place; // that the hand-held instrument is to measure next
        bool isUrgent = false;      // there is no reading of it yet, or the user has just chosen it
    };
    virtual std::optional<Request> request() { return std::nullopt; }
    virtual int requestedSheet() { return 0; } // by a page that measures whole sheets; 0 without one
    // Whether everything has arrived that the instruments and the program have told each other.
    virtual bool isAllHeard() const { return true; }
};

// A simulated instrument does what its commands and the person beside it say. It tells its host what has changed
// before it answers, and never waits: what takes time is due later.
class Instrument {
public:
    Instrument(const InstrumentSettings& settings, Scene& scene, Host& host);
    virtual ~Instrument() = default;
    Instrument(const Instrument&) = delete;

    const Record& record() const { return _record; }
    bool attached() const { return _attached; }
    virtual bool measuresUncalibrated() const { return false; } // knows itself when it must refuse

    void command(const Command& command, const Reply& reply);
    void operate(const std::string& line);

protected:
    template<class Self>
    using Handlers = std::map<std::string_view, void (Self::*)(const Command&, const Reply&)>;

    // Both answer false to what this kind of instrument does not know.
    virtual bool handle(const Command& command, const Reply& reply) = 0;
    virtual bool act(const std::string& action, const std::vector<std::string>& arguments) = 0;

    void after(double seconds, std::function<void()> task); // forgotten when the instrument is unplugged
    bool busy() const { return !_lastCommand.expired(); }   // it has not been answered to its end
    void changed() { _host.statusChanged(); }

    // Commands that several kinds carry out alike. Any attribute is taken, as it was sent.
    void setMode(const Command& command, const Reply& reply);
    void storeAttribute(const Command& command, const Reply& reply);
    virtual void modeTaken() {}

    template<class Self>
    static bool dispatch(Self& self, const Handlers<Self>& handlers, const Command& command, const Reply& reply) {
        const auto handler = handlers.find(command.name);
        if (handler == handlers.end())
            return false;
        (self.*handler->second)(command, reply);
        return true;
    }

    const InstrumentSettings _settings;
    Scene& _scene;
    Host& _host;
    Record _record;

private:
    struct Fault {
        std::string command;
        int code, times;
    };
    bool answerFault(const Command& command, const Reply& reply);
    void plug(bool in);

    std::vector<Fault> _faults;
    std::weak_ptr<const Reply> _lastCommand;
    bool _attached;
    int _plugged = 0; // how often it came or went
};

// Null for a name that nothing here simulates.
std::unique_ptr<Instrument> makeInstrument(const InstrumentSettings& settings, Scene& scene, Host& host);

// Result codes of commands.
enum Code : int {
    Done = 0,
    CalibrationFailed = 5,
    UnsupportedMode = 7,
    CalibrationRunning = 8,
    InvalidArgument = 9,
    NotCalibrated = 11,
    NoSoftwareMeasurement = 13,
    UnknownCommand = 15,
    NoChart = 19,
    StripNotRead = 25,
    MarksNotFound = 43,
    NoCalibrationByButton = 47,
};

} // namespace simulation
