// What the monitor does with the frames that reach it over its I2C bus.
#include <simulation/monitor.h>

#include <algorithm>
#include <cstdio>
#include <functional>
#include <numeric>
#include <span>

namespace simulation {
namespace {

// A frame is the address, a second byte, lengthBase plus the payload's length, the payload and a
// checksum that brings the exclusive or of all bytes to 0. Brightness 50 arrives as 6E 51 84 03 10
// 00 32 9A.
constexpr std::uint8_t address = 0x6E, lengthBase = 0x80, replySumBase = 0x50;
constexpr std::size_t headerSize = 3;

enum : std::uint8_t { GetControl = 0x01, SetControl = 0x03, Command = 0xF0, Query = 0xF1, Firmware = 0xF9 };
enum : std::uint8_t { Brightness = 0x10, Contrast = 0x12 };
enum : std::uint8_t {
    Matrix = 0x20,
    SelectPreset = 0x22,
    Uniformity = 0x28,
    PostTable = 0x30,
    PreTable = 0x34,
    SerialNumber = 0x44,
    HueAndSaturation = 0x49,
    Status = 0x50,
    Lock = 0x55,
    Unlock = 0x56,
    OpenOrApply = 0x60,
    Drop = 0x66,
    Hue = 0x71,
    Saturation = 0x72,
};

std::uint8_t exclusiveOr(std::span<const std::uint8_t> bytes, std::uint8_t start = 0) {
    return std::accumulate(bytes.begin(), bytes.end(), start, std::bit_xor<std::uint8_t>());
}

// Low byte first, unlike the values of SetControl, which come high byte first.
int word(const Bytes& bytes, std::size_t at) {
    return bytes[at] + 256 * bytes[at + 1];
}

bool payloadIs(const Bytes& frame, const Bytes& payload) {
    // An empty payload matches nothing, so clearing _unplugAt or _refused switches it off.
    return !payload.empty() && frame.size() > headerSize &&
           std::ranges::equal(std::span(frame).subspan(headerSize), payload);
}

} // namespace

bool Monitor::acknowledges(const Bytes& frameSoFar) {
    const std::lock_guard lock(_mutex);
    // The comparison sees the frame without its checksum, so the cable goes as soon as the last
    // payload byte is in, and that very byte is no longer acknowledged.
    if (payloadIs(frameSoFar, _unplugAt))
        unplug();
    // The lowest bit of the address tells reading from writing, and both are acknowledged.
    return _attached && (frameSoFar.front() & ~1) == address && !payloadIs(frameSoFar, _refused);
}

void Monitor::receive(const Bytes& frame) {
    // The least length leaves two payload bytes, which is why the code below may look at
    // payload[1] unchecked. A frame that fails here is dropped and the earlier reply stays.
    if (frame.size() < headerSize + 3 || frame[0] != address ||
        frame[2] != lengthBase + frame.size() - headerSize - 1 || exclusiveOr(frame) != 0)
        return;
    const Bytes payload(frame.begin() + headerSize, frame.end() - 1);
    const std::lock_guard lock(_mutex);
    if (payload[0] == SetControl && payload.size() == 4)
        setControl(payload[1], 256 * payload[2] + payload[3]);
    else if (payload[0] == Command)
        command(payload);
    else
        _reply = answer(payload);
}

Bytes Monitor::reply() const {
    const std::lock_guard lock(_mutex);
    if (_mute)
        return {};
    // The reply stays until the next question, so reading twice gives the same frame. An empty one
    // still has its envelope: 6E 80 BE. Only a mute monitor sends no bytes.
    Bytes frame = _reply;
    frame.insert(frame.begin(), {address, std::uint8_t(lengthBase + _reply.size())});
    frame.push_back(exclusiveOr(frame, replySumBase));
    return frame;
}

void Monitor::setControl(int code, int value) {
    // The lock isn't looked at here: it stops the user's controls, not the host.
    if (code == Brightness)
        current().brightness = std::clamp(value, 0, 100);
    else if (code == Contrast)
        current().contrast = std::clamp(value, 25, 100); // its menu goes no lower
}

void Monitor::command(const Bytes& payload) {
    // A missing operand becomes -1, which selects no preset and neither opens nor applies a
    // calibration, but does turn uniformity off.
    const int operand = payload.size() > 2 ? payload[2] : -1;
    switch (payload[1]) {
    case Lock:
        _locked = true;
        break;
    case Unlock:
        _locked = false;
        // Unlocking is the moment at which the host's changes reach the memory file.
        writeMemory();
        break;
    case SelectPreset:
        if (operand == 1 || operand == 2) {
            _current = operand - 1;
            _calibration.reset();
        }
        break;
    case Uniformity:
        current().uniformity = operand == 0xA5;
        break;
    case Hue:
    case Saturation:
        if (payload.size() == 4 && operand < 6)
            current().hueSaturation[operand + (payload[1] == Hue ? 0 : 6)] = payload[3];
        break;
    case OpenOrApply:
        if (operand == 0) {
            // Uploads gather in a fresh pipeline beside the preset, so a table that isn't sent
            // stays linear. The copy of the preset is what an unplug brings back.
            _calibration = {Pipeline(), current(), std::nullopt};
        } else if (operand == 0xFF && _calibration) {
            // Only the pipeline has to be copied, since brightness, contrast and uniformity went
            // into the preset directly.
            current().pipeline = _calibration->uploaded;
            _calibration.reset();
        }
        break;
    case Drop:
        if (_calibration)
            current().uniformity = _calibration->before.uniformity; // it was sent as a part of the new set
        _calibration.reset();
        break;
    default:
        if (_calibration)
            upload(payload);
    }
}

void Monitor::upload(const Bytes& payload) {
    // Needs an open calibration, which command checks.
    Pipeline& pipeline = _calibration->uploaded;
    if (payload[1] == Matrix && payload.size() == 22) {
        for (int i = 0; i < 9; ++i) {
            // 1024 stands for 1, so 0x0400 is 1.0 and 0x1C00 is 7168 - 8192 = -1024, or -1.0.
            const int code = word(payload, 4 + 2 * i) & 0x1FFF; // two's complement of 13 bits
            pipeline.matrix[i] = (code < 0x1000 ? code : code - 0x2000) / 1024.0;
        }
        return;
    }
    const bool pre = payload[1] == PreTable;
    // Six bytes come before the data, and payload[3] counts the data bytes. At least two of them
    // are needed, as garbling touches data[1].
    if ((!pre && payload[1] != PostTable) || payload.size() < 8 || payload.size() != 6u + payload[3])
        return;
    // Unsigned, so a code below 0x10 wraps to a huge number and fails the same test as one above
    // 0x12.
    const unsigned channel = payload[2] - 0x10u;
    if (channel > 2)
        return;
    Bytes data(payload.begin() + 6, payload.end());
    if (_blocksToGarble > 0) {
        --_blocksToGarble;
        // The bit flips before the sum is taken, so the host can discover the damage by asking for
        // the status.
        data[1] ^= 0x08;
    }
    std::vector<double>& table = (pre ? pipeline.pre : pipeline.post)[channel];
    // The offset counts bytes and an entry has two: offset 64 starts at entry 32. Entries beyond
    // the end of the table are dropped.
    const std::size_t first = word(payload, 4) / 2;
    for (std::size_t i = 0; i < data.size() / 2 && first + i < table.size(); ++i)
        table[first + i] = word(data, 2 * i) / (pre ? 4094.0 : 16383.0);
    _calibration->lastBlockSum = exclusiveOr(data);
}

// Nothing, to a question that it doesn't know.
Bytes Monitor::answer(const Bytes& payload) {
    const Preset& preset = current();
    const std::uint8_t subject = payload[1];
    if (payload[0] == GetControl && (subject == Brightness || subject == Contrast))
        return {0x02, 0,   subject, 0,
                0,    100, 0,       std::uint8_t(subject == Brightness ? preset.brightness : preset.contrast)};
    if (payload[0] == Firmware) {
        unsigned major = 0, minor = 0;
        // A part that can't be read stays 0; "2.14" gives 2 and 14.
        std::sscanf(_settings.firmware.c_str(), "%3u.%3u", &major, &minor);
        return {Firmware, std::uint8_t(major), std::uint8_t(minor)};
    }
    if (payload[0] != Query)
        return {};
    switch (subject) {
    case Status: {
        const auto sum = _calibration ? _calibration->lastBlockSum : std::nullopt;
        return {Query, Status, sum.has_value(), sum.value_or(0)};
    }
    case SerialNumber: {
        std::string text = std::string{char(Query), char(SerialNumber), 0, 0} + _settings.serialNumber;
        // Always 11 characters: a shorter number is filled with spaces, a longer one is cut.
        text.resize(4 + 11, ' ');
        return Bytes(text.begin(), text.end());
    }
    case HueAndSaturation:
        return Bytes(preset.hueSaturation.begin(), preset.hueSaturation.end());
    case Matrix: {
        Bytes reply{Query, Matrix};
        for (const double coefficient : preset.pipeline.matrix) {
            // Masking gives the 13-bit two's complement that upload reads: -0.5 becomes -512, then
            // 0x1E00, sent as 00 1E.
            const int code = int(coefficient * 1024) & 0x1FFF;
            reply.push_back(code & 0xFF);
            reply.push_back(code >> 8);
        }
        return reply;
    }
    default:
        return {};
    }
}

} // namespace simulation
