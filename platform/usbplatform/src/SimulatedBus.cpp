/*
 * Plays a USB bus whose instruments follow a settings file. Callers come in through Bus::enter(),
 * which takes the lock and brings settings, time and operator input up to the present before
 * anything is answered. A command needs openInterface() first, then control() to announce its
 * length, write() to give it to the model and read() on the answer pipe to collect the result.
 * Events have a pipe of their own, where a read waits until there is one. A connection belongs to
 * one stay of its instrument on the bus and is dead once the instrument has left.
 */
#include <simulation/colourmatcher.h>
#include <simulation/operatorpipe.h>
#include <usbplatform/simulatedbus.h>

#include <algorithm>
#include <condition_variable>
#include <cstdio>
#include <filesystem>
#include <utility>

#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

namespace usb {
namespace {

namespace fs = std::filesystem;
using simulation::ColourMatcher;

constexpr int answerPipe = 1, commandPipe = 2, eventPipe = 3;
constexpr std::uint8_t announceCommand = 0x97;
constexpr std::chrono::milliseconds lookAround{20}; // how soon a waiting read notices what has become due

// Every process simulates instruments of its own, but as on a real bus only one of them at a time may hold the
// interface of each. The lock is the name of a socket: it leaves no file and ends with its process.
class Claim {
public:
    explicit Claim(const std::string& instrument)
        : _socket(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0)) {
        // The path starts with a zero byte, which on Linux puts the name in the abstract
        // namespace, outside the file system. The whole structure is the address, zeros at the end
        // included, so processes must build it alike to meet at one name.
        sockaddr_un address{AF_UNIX, ""};
        std::snprintf(address.sun_path + 1, sizeof address.sun_path - 1, "corvane-sim-%zx",
                      std::hash<std::string>()(instrument));
        // Fails when another socket has the name, and also when no socket could be made.
        isHeld = bind(_socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
    }
    Claim(const Claim&) = delete;
    ~Claim() { close(_socket); }

    bool isHeld;
    // Filled right after a successful claim, before an Instrument gets it, so catchUp() may use it
    // unchecked wherever a claim is set.
    std::optional<simulation::OperatorPipe> pipe; // the holder listens to the operator

private:
    const int _socket;
};

struct Instrument {
    Instrument(const simulation::InstrumentSettings& settings, const simulation::Printer& printer,
               simulation::Timeline& timeline)
        : settings(settings)
        , model(settings, printer, timeline) {}

    simulation::InstrumentSettings settings;
    ColourMatcher model;
    std::shared_ptr<Claim> claim; // shared with the connections; kept while the instrument is away
    // With -1 nobody has it. A connection made at 0 departures sets 0; after a replug a new one
    // made at 1 finds 0, which isn't its own number, and may take over. When the old one closes
    // later, 0 no longer matches the holder 1 and the new owner stays.
    int holder = -1;              // the departures before the connection that has the interface
};

// No thread of its own: whoever enters brings it up to the present. One lock guards it all.
class Bus : public SimulatedBus, public std::enable_shared_from_this<Bus> {
public:
    explicit Bus(const std::string& settingsFile)
        : _file(settingsFile)
        , _timeline(simulation::readSettings(settingsFile).speed) {}

    std::vector<std::string> list(Ids ids) override {
        const auto lock = enter();
        std::vector<std::string> paths;
        for (const auto& [settings, model, claim, holder] : _instruments)
            if (model.onBus() && Ids{settings.vendorId, settings.productId} == ids)
                paths.push_back(settings.path());
        return paths;
    }

    Status open(const std::string& path, std::unique_ptr<Connection>& connection) override;

    void operate(std::size_t instrument, const std::string& line) override {
        const auto lock = enter();
        if (instrument < _instruments.size())
            _instruments[instrument].model.operate(line);
        changed.notify_all();
    }

    // The mutex isn't recursive, so code that already has the lock must call catchUp() and not
    // this.
    std::unique_lock<std::mutex> enter() {
        std::unique_lock lock(_mutex);
        catchUp();
        return lock;
    }

    // Needs the lock. Settings come first, so that new instruments exist before the time moves on;
    // the operator's lines are read at the new time.
    void catchUp() {
        followSettings();
        _timeline.advance(std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count());
        for (Instrument& instrument : _instruments) {
            if (instrument.claim)
                instrument.claim->pipe->read();
            releaseUnused(instrument);
        }
    }

    // One claim serves the whole process, so a second call succeeds at once; which connection has
    // the interface is told by holder. The name joins settings file and path, so instruments of
    // different files don't exclude each other. The operator's pipe keeps a pointer to the model,
    // which must not move.
    bool claim(Instrument& instrument) const {
        if (instrument.claim)
            return true;
        const auto claim = std::make_shared<Claim>(_file + '\n' + instrument.settings.path());
        if (!claim->isHeld)
            return false;
        claim->pipe.emplace(instrument.settings.pipeName(),
                            std::bind_front(&ColourMatcher::operate, &instrument.model));
        instrument.claim = claim;
        return true;
    }

    // A count of 1 means that the instrument's own share is the last. Letting go also ends the
    // operator's pipe, so an instrument that is away goes on listening.
    static void releaseUnused(Instrument& instrument) {
        if (instrument.claim.use_count() == 1 && instrument.model.onBus())
            instrument.claim.reset();
    }

    std::condition_variable changed;

private:
    // Of a changed file only new instruments and "Attached" count.
    void followSettings() {
        std::error_code missing;
        // Time and size together are the mark of a version. A missing file yields error values
        // that serve as a mark too, so it is read once and again when it appears.
        const auto written = std::pair(fs::last_write_time(_file, missing), fs::file_size(_file, missing));
        if (std::exchange(_written, written) == written)
            return;
        const simulation::Settings all = simulation::readSettings(_file);
        std::size_t index = 0;
        for (const simulation::InstrumentSettings& settings : all.instruments) {
            if (settings.name != "tk560")
                continue;
            // Instruments are matched by position among the entries that pass the name check,
            // which is also the index that operate() takes. Entries beyond the known ones are
            // added; none is ever removed.
            if (index == _instruments.size())
                _instruments.emplace_back(settings, all.printer, _timeline);
            Instrument& instrument = _instruments[index++];
            // A new instrument already has this value and gets no command; a known one gets one
            // only when the value flips.
            if (std::exchange(instrument.settings.attached, settings.attached) != settings.attached)
                instrument.model.operate(settings.attached ? "plug" : "unplug");
        }
    }

    const std::string _file;
    std::pair<fs::file_time_type, std::uintmax_t> _written;
    std::mutex _mutex;
    simulation::Timeline _timeline;
    // A deque, since connections and operator pipes keep references to its elements, which
    // appending must not move. Declared after the timeline that the models are given, so it is
    // destroyed first.
    std::deque<Instrument> _instruments;
};

class SimulatedConnection : public Connection {
public:
    SimulatedConnection(std::shared_ptr<Bus> bus, Instrument& instrument)
        : _bus(std::move(bus))
        , _instrument(instrument)
        , _departures(instrument.model.departures()) {}

    // The own share must go before releaseUnused() counts, or it would keep the claim. The lock
    // ends with this body, before _bus can take the Bus and its mutex along.
    ~SimulatedConnection() override {
        const auto lock = _bus->enter();
        if (_claim && _instrument.holder == _departures)
            _instrument.holder = -1;
        _claim.reset();
        Bus::releaseUnused(_instrument);
    }

    Ids ids() override { return {_instrument.settings.vendorId, _instrument.settings.productId}; }
    Status countConfigurations(int& count) override { return count = 1, state(); }
    Status firstConfiguration(int& value) override { return value = 1, state(); }
    Status setConfiguration(int value) override { return value == 1 ? state() : BadArgument; }
    Status clearHalt(int) override { return state(); }

    Status openInterface() override {
        const auto lock = _bus->enter();
        if (isDead())
            return NotResponding;
        // Refused if a connection of the same stay already has the interface, this one included,
        // or if another process holds the claim.
        if (_instrument.holder == _departures || !_bus->claim(_instrument))
            return ExclusiveAccess;
        _claim = _instrument.claim;
        _instrument.holder = _departures;
        return Success;
    }

    Status control(const ControlRequest& request, std::span<std::uint8_t>) override {
        const auto lock = _bus->enter();
        if (isDead())
            return NotResponding;
        if (request.request != announceCommand)
            return PipeStalled;
        // The length of the next command, high half in value and low half in index: 1 and 4
        // announce 65540 bytes.
        _announced = std::size_t(request.value) << 16 | request.index;
        return Success;
    }

    Status write(int pipe, std::span<const std::uint8_t> data, Timeouts) override {
        const auto lock = _bus->enter();
        if (isDead())
            return NotResponding;
        if (pipe != commandPipe || !_claim)
            return BadArgument;
        // The announcement is used up even if the length doesn't match, so each write needs a new
        // one.
        if (std::exchange(_announced, 0) != data.size())
            return PipeStalled;
        _answer = _instrument.model.answer(data);
        _bus->changed.notify_all();
        return Success;
    }

    Status read(int pipe, std::span<std::uint8_t> buffer, std::size_t& count, Timeouts) override {
        auto lock = _bus->enter();
        count = 0;
        if (pipe == eventPipe && buffer.size() >= 2)
            return readEvent(lock, buffer, count);
        if (isDead())
            return NotResponding;
        if (pipe != answerPipe)
            return BadArgument;
        // Answers are ready as soon as write() returns, so there is nothing to wait for.
        if (_answer.empty())
            return TransactionTimeout;
        // Taken out as a whole: of 10 bytes read into a buffer of 8, the caller gets 8 and
        // Overrun, and the other 2 are gone.
        const ColourMatcher::Bytes answer = std::exchange(_answer, {});
        count = std::min(answer.size(), buffer.size());
        std::copy_n(answer.begin(), count, buffer.begin());
        _instrument.model.answerTaken();
        _bus->changed.notify_all();
        return count == answer.size() ? Success : Overrun;
    }

    Status abort(int pipe) override {
        const auto lock = _bus->enter();
        // A counter rather than a flag: readEvent() compares it with the value at its start, so an
        // abort ends the reads now waiting and not a later one.
        _aborts += pipe == eventPipe;
        _bus->changed.notify_all();
        return Success;
    }

private:
    bool isDead() const { return _instrument.model.departures() != _departures; }
    // Takes the lock itself, so it must not be called with the lock held.
    Status state() const {
        const auto lock = _bus->enter();
        return isDead() ? NotResponding : Success;
    }

    Status readEvent(std::unique_lock<std::mutex>& lock, std::span<std::uint8_t> buffer, std::size_t& count) {
        // The wait gives up the lock, so others may operate, abort or unplug meanwhile. After each
        // wait the bus catches up, because no thread moves the time; then an abort is looked for
        // before a departure or an event.
        for (const int aborts = _aborts; aborts == _aborts; _bus->catchUp()) {
            if (isDead())
                return NotResponding;
            if (const auto event = _instrument.model.takeEvent()) {
                // Low byte first: 0x0102 is delivered as 02 01.
                buffer[0] = std::uint8_t(*event);
                buffer[1] = std::uint8_t(*event >> 8);
                count = 2;
                return Success;
            }
            _bus->changed.wait_for(lock, lookAround);
        }
        return Aborted;
    }

    const std::shared_ptr<Bus> _bus;
    Instrument& _instrument;
    const int _departures;
    std::shared_ptr<Claim> _claim;
    std::size_t _announced = 0;
    ColourMatcher::Bytes _answer;
    int _aborts = 0;
};

Status Bus::open(const std::string& path, std::unique_ptr<Connection>& connection) {
    // Must come before the lock: the destructor of an old simulated connection enters the bus
    // itself and would block for good.
    connection.reset();
    const auto lock = enter();
    for (Instrument& instrument : _instruments)
        if (instrument.settings.path() == path && instrument.model.onBus())
            connection = std::make_unique<SimulatedConnection>(shared_from_this(), instrument);
    return connection ? Success : NoDevice;
}

} // namespace

std::shared_ptr<SimulatedBus> makeSimulatedBus(const std::string& settingsFile) {
    return std::make_shared<Bus>(settingsFile);
}

} // namespace usb
