/*
 * Simulates a USB serial engine whose pins drive a display's two-wire bus. Command bytes arrive in
 * pieces of any size; whole commands are carried out in order and the rest waits for the next
 * write. Pin changes mark the start and stop of a transfer, sent bytes gather in a frame, and a
 * stop hands the frame to the monitor. Answers queue up until they are read.
 */
#include <simulation/chip.h>

#include <algorithm>

namespace simulation {
namespace {

enum Opcode : std::uint8_t {
    BytesOut = 0x11,
    BitsOut = 0x13,
    BitsIn = 0x22,
    BytesIn = 0x24,
    SetLowPins = 0x80,
    SetHighPins = 0x82,
    LoopbackOn = 0x84,
    LoopbackOff = 0x85,
    SetDivisor = 0x86,
    SendImmediately = 0x87,
    NoPrescaler = 0x8A,
    NoThreePhases = 0x8D,
    NoAdaptiveClock = 0x97,
};
constexpr std::uint8_t badCommand = 0xFA, readAddress = 0x6F, idleBus = 0xFF;

// The length field holds the count less one, low byte first: 02 00 means three bytes, so such a
// BytesOut command is six bytes long.
std::size_t byteCount(const std::uint8_t* command) {
    return command[1] + 256 * command[2] + 1;
}

std::size_t commandLength(std::span<const std::uint8_t> rest) {
    switch (rest[0]) {
    case BytesOut:
        return rest.size() < 3 ? 3 : 3 + byteCount(rest.data());
    case BitsOut:
    case BytesIn:
    case SetLowPins:
    case SetHighPins:
    case SetDivisor:
        return 3;
    case BitsIn:
        return 2;
    default:
        return 1;
    }
}

} // namespace

void Chip::write(std::span<const std::uint8_t> commands) {
    _unfinished.insert(_unfinished.end(), commands.begin(), commands.end());
    // This is a view into _unfinished, so nothing may add to or erase from that buffer until the
    // loop is over.
    std::span<const std::uint8_t> rest = _unfinished;
    for (std::size_t length = 0; !rest.empty() && (length = commandLength(rest)) <= rest.size();) {
        carryOut(rest.data());
        rest = rest.subspan(length);
    }
    _unfinished.erase(_unfinished.begin(), _unfinished.end() - rest.size());
}

Bytes Chip::read(std::size_t count) {
    const auto end = _answers.begin() + std::min(count, _answers.size());
    const Bytes taken(_answers.begin(), end);
    _answers.erase(_answers.begin(), end);
    return taken;
}

void Chip::carryOut(const std::uint8_t* command) {
    switch (command[0]) {
    case SetLowPins: {
        const int levels = command[1] | ~command[2]; // a pin that isn't driven is pulled up
        setPins(levels & 1, levels & 2);
        break;
    }
    case BytesOut:
        std::for_each_n(command + 3, byteCount(command), [this](std::uint8_t byte) { send(byte); });
        break;
    case BitsIn:
        // Zero is an acknowledgement, as on the bus, where the receiver pulls the line low.
        _answers.push_back(_acknowledged ? 0 : 1);
        break;
    case BytesIn:
        for (std::size_t i = byteCount(command); i > 0; --i) {
            _answers.push_back(_reply.empty() ? idleBus : _reply.front());
            if (!_reply.empty())
                _reply.erase(_reply.begin());
        }
        break;
    case BitsOut:
    case SetHighPins:
    case LoopbackOn:
    case LoopbackOff:
    case SetDivisor:
    case SendImmediately:
    case NoPrescaler:
    case NoThreePhases:
    case NoAdaptiveClock:
        break;
    default:
        // Just the opcode is consumed, so the byte after an unknown one is taken as the next
        // command.
        _answers.insert(_answers.end(), {badCommand, command[0]});
    }
}

// Data that changes while the clock is high: falling, a transfer starts; rising, it stops.
void Chip::setPins(bool clock, bool data) {
    if (clock && _clock && data != _data) {
        if (data && _acknowledged)
            _monitor.receive(_frame);
        _frame.clear();
        _acknowledged = true;
    }
    _clock = clock;
    _data = data;
}

void Chip::send(std::uint8_t byte) {
    _frame.push_back(byte);
    if (_frame.size() == 1 && byte == readAddress)
        _reply = _monitor.reply();
    // Once a byte is refused, the rest of the transfer stays refused, and the stop then delivers
    // nothing.
    _acknowledged = _acknowledged && _monitor.acknowledges(_frame);
}

} // namespace simulation
