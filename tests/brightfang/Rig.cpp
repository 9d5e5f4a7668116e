/*
 * Puts simulated instruments under the SDK and listens in between. The constructor writes their
 * settings, builds the bus and installs Tap as the USB platform; Tap wraps what it opens in a
 * TappedConnection, which notes writes in sent, counts events and lets tamper rewrite answers.
 * Messages take another way: the handler from listen() files them under _mutex on the SDK's thread
 * and wakes heard(). The tap refers back to the Rig, so the destructor waits until each connection
 * is gone before it removes the platform.
 */
#include "Rig.h"

#include <cstdio>
#include <fstream>
#include <thread>

#include <unistd.h>

using namespace std::chrono_literals;

namespace {

std::uint16_t codeOf(const Bytes& command) {
    // High byte first: 33 01 gives 0x3301. The command must have at least two bytes.
    return command[0] << 8 | command[1];
}

} // namespace

Bytes hex(std::string_view digits) {
    Bytes bytes;
    for (std::size_t i = 0; i < digits.size(); ++i) {
        // "33 'Hi' [Hi]" gives 33 48 69 48 00 69 00. Spaces count only inside a text, and a text
        // must be closed, since the scan ends at its delimiter alone.
        if (const bool isWide = digits[i] == '['; isWide || digits[i] == '\'') {
            while (digits[++i] != (isWide ? ']' : '\''))
                bytes = isWide ? bytes + Bytes{std::uint8_t(digits[i]), 0} : bytes + Bytes{std::uint8_t(digits[i])};
        } else if (digits[i] != ' ') {
            bytes.push_back(std::stoi(std::string(digits.substr(i++, 2)), nullptr, 16));
        }
    }
    return bytes;
}

Bytes operator+(Bytes a, const Bytes& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

bool holds(const Bytes& file, const Bytes& part) {
    // An empty part is never held, as its match is empty too.
    return !std::ranges::search(file, part).empty();
}

std::string sampleFandeck() {
    std::ifstream file(TEST_DATA_DIR "/Small.cxf");
    return {std::istreambuf_iterator<char>(file), {}};
}

class Rig::TappedConnection : public usb::Connection {
public:
    TappedConnection(Rig& rig, std::unique_ptr<usb::Connection> inner)
        : _rig(rig)
        , _inner(std::move(inner)) {
        ++_rig._connections;
    }
    ~TappedConnection() override {
        // The inner connection closes before the count falls, so a count of zero means that
        // nothing is open below.
        _inner.reset();
        --_rig._connections;
    }

    usb::Ids ids() override { return _inner->ids(); }
    usb::Status countConfigurations(int& count) override { return _inner->countConfigurations(count); }
    usb::Status firstConfiguration(int& value) override { return _inner->firstConfiguration(value); }
    usb::Status setConfiguration(int value) override { return _inner->setConfiguration(value); }
    usb::Status openInterface() override { return _inner->openInterface(); }
    usb::Status abort(int pipe) override { return _inner->abort(pipe); }
    usb::Status clearHalt(int pipe) override { return _inner->clearHalt(pipe); }
    usb::Status control(const usb::ControlRequest& request, std::span<std::uint8_t> data) override {
        return _inner->control(request, data);
    }
    usb::Status write(int pipe, std::span<const std::uint8_t> data, usb::Timeouts timeouts) override {
        // Noted before the write, so a failed one is here as well, and read() finds the command
        // its answer belongs to.
        _rig.sent.emplace_back(data.begin(), data.end());
        return _inner->write(pipe, data, timeouts);
    }
    usb::Status read(int pipe, std::span<std::uint8_t> buffer, std::size_t& count, usb::Timeouts timeouts) override {
        const usb::Status status = _inner->read(pipe, buffer, count, timeouts);
        _rig.eventsRead += pipe == 3 && count > 0;
        if (pipe == 1 && _rig.tamper) {
            // tamper works on a copy, so it may lengthen the answer; 80 bytes for a buffer of 64
            // are cut to 64. The status stays that of the inner read.
            Bytes answer(buffer.begin(), buffer.begin() + count);
            _rig.tamper(codeOf(_rig.sent.back()), answer);
            count = std::min(answer.size(), buffer.size());
            std::copy_n(answer.begin(), count, buffer.begin());
        }
        return status;
    }

private:
    Rig& _rig;
    std::unique_ptr<usb::Connection> _inner;
};

class Rig::Tap : public usb::USBPlatform {
public:
    explicit Tap(Rig& rig)
        : _rig(rig) {}

    std::vector<std::string> list(usb::Ids ids) override { return _rig._instruments->list(ids); }
    usb::Status open(const std::string& path, std::unique_ptr<usb::Connection>& connection) override {
        if (_rig.refusal)
            return _rig.refusal;
        const usb::Status status = _rig._instruments->open(path, connection);
        if (connection)
            connection = std::make_unique<TappedConnection>(_rig, std::move(connection));
        return status;
    }
    void pause(std::chrono::milliseconds time) override {
        // Shorter pauses are skipped. A pause of 5 s costs 100 ms by default, the time onLongPause
        // sleeps.
        if (time >= 100ms)
            _rig.onLongPause();
    }

private:
    Rig& _rig;
};

Rig::Rig(int instruments)
    : onLongPause([] { std::this_thread::sleep_for(100ms); }) {
    static int number = 0;
    // Process id and counter keep the files of parallel runs and successive fixtures apart.
    _settings = testing::TempDir() + "brightfang-" + std::to_string(getpid()) + "-" + std::to_string(++number) + ".ini";
    std::ofstream settings(_settings);
    settings << "[General]\nSpeed=0\n";
    for (int i = 1; i <= instruments; ++i)
        settings << "[tk560]\nSerial=560000" << i << "\n";
    settings.close();
    _instruments = usb::makeSimulatedBus(_settings);
    usb::replacePlatform(std::make_shared<Tap>(*this));
}

Rig::~Rig() {
    // The test body is over and tamper may refer to its locals, so it goes before closing causes
    // more reads.
    tamper = {};
    BQ_RemoveErrorHandler(nullptr);
    BQ_SetOption("Reset", "All");
    for (BQ_deviceHandleType handle = 1; handle <= 10; ++handle)
        BQ_CloseDevice(handle);
    awaitAllClosed();
    usb::replacePlatform(nullptr);
    std::remove(_settings.c_str());
}

void Rig::awaitAllClosed() const {
    // There is no time limit: a connection that stays open shows as a hang.
    while (_connections > 0)
        std::this_thread::sleep_for(1ms);
}

void Rig::open(int index) {
    ASSERT_EQ(BQ_OpenDevice(index, &device), 0);
}

void Rig::listen() {
    const auto handler = [](BQ_DeviceMessage message, const char* text, unsigned value, void* user) {
        Rig& rig = *static_cast<Rig*>(user);
        // Expects the listening instrument to have handle 1; an attachment comes with 0 instead.
        EXPECT_EQ(value, message == eDeviceAttached ? 0u : 1u);
        EXPECT_THAT(text, testing::StartsWith(message == eDeviceAttached ? "unknown" : "0a-1b2c3d4e5f6"));
        std::unique_lock lock(rig._mutex);
        rig._messages.push_back(message);
        rig._arrived.notify_all();
        // Unlocked first, because onMessage may block while the test calls heard() or messages().
        lock.unlock();
        if (rig.onMessage)
            rig.onMessage(message);
    };
    ASSERT_EQ(BQ_EnableDeviceInterrupt(device, true), 0);
    ASSERT_EQ(BQ_AddDeviceMessageHandler(handler, this), 0);
}

bool Rig::heard(BQ_DeviceMessage message, int times) {
    std::unique_lock lock(_mutex);
    // Counts from the start of the test, so messages that came before the call count too; false
    // after 60 s.
    return _arrived.wait_for(lock, 60s, [&] { return std::ranges::count(_messages, message) >= times; });
}

std::vector<BQ_DeviceMessage> Rig::messages() {
    const std::lock_guard lock(_mutex);
    return _messages;
}

void Rig::answer(std::uint16_t command, Bytes data, std::uint16_t status) {
    tamper = [=](std::uint16_t asked, Bytes& answer) {
        // The instrument still gets the command; only its answer is swapped. With the default
        // status it starts 00 00 33 01. This serves one command at a time, as the next call
        // replaces tamper.
        if (asked == command)
            answer = Bytes{0, 0, std::uint8_t(status >> 8), std::uint8_t(status)} + data;
    };
}

int Rig::sentCount(std::uint16_t command) const {
    return std::ranges::count(sent, command, codeOf);
}

Bytes Rig::received(std::uint16_t command, std::size_t headSize) const {
    Bytes all;
    // With a headSize of 2, 33 01 AA BB and 33 01 CC give AA BB CC. No matching message may be
    // shorter than its head.
    for (const Bytes& message : sent)
        if (codeOf(message) == command)
            all.insert(all.end(), message.begin() + headSize, message.end());
    return all;
}

std::string Rig::option(const char* key) {
    char value[BQ_LONG_TEXT_SIZE];
    const BQ_ResultType result = BQ_GetOption(key, value);
    return result == 0 ? value : "result " + std::to_string(result);
}

std::string Rig::info(const char* key) {
    std::vector<char> value(key == std::string("KestrelDeviceIdentifier") ? 4096 : 260);
    const BQ_ResultType result = BQ_GetInfo(device, key, value.data());
    return result == 0 ? value.data() : "result " + std::to_string(result);
}

// Closes also after a failed chunk, and answers with what the close says.
BQ_ResultType Rig::upload(const char* name, std::string_view content, const sFileMetaData& about) {
    BQ_FileHandle file{};
    file.metaData = about;
    std::uint32_t chunk = 0;
    if (const BQ_ResultType failure = BQ_FileOpen(device, name, BQ_FileModeWrite, &chunk, &file))
        return failure;
    // Relies on BQ_FileWrite to advance file.total: 2500 bytes in chunks of 1000 go as 1000, 1000
    // and 500. Empty content writes nothing.
    for (std::uint32_t count; (count = std::min<std::size_t>(chunk, content.size() - file.total)) > 0;)
        if (BQ_FileWrite(&file, content.data() + file.total, &count) != 0)
            break;
    return BQ_FileClose(&file);
}

BQ_ResultType Rig::download(const char* name, Bytes& content) {
    BQ_FileHandle file{};
    std::uint32_t count = 0;
    BQ_ResultType result = BQ_FileOpen(device, name, BQ_FileModeRead, &count, &file);
    // In each round count goes in as the room and comes out as the bytes read; zero ends the loop.
    // The limit of 1000000 stops a file that never ends.
    for (content.clear(); result == 0 && count > 0 && content.size() < 1000000;) {
        Bytes chunk(count = file.bufferSize);
        if ((result = BQ_FileRead(&file, chunk.data(), &count)) == 0)
            content.insert(content.end(), chunk.begin(), chunk.begin() + count);
    }
    return result ? result : BQ_FileClose(&file);
}

std::vector<sFileMetaData> Rig::files() {
    std::uint32_t count = 0;
    EXPECT_EQ(BQ_GetVersionInfo(device, &count, nullptr), 0);
    std::vector<sFileMetaData> files(count);
    EXPECT_EQ(BQ_GetVersionInfo(device, &count, files.data()), 0);
    return files;
}
