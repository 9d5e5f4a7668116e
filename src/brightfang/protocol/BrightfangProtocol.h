#pragma once

#include "Answer.h"
#include "Commands.h"
#include "usb/USBDevice.h"

#include <mutex>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {

// Speaks with one instrument: commands from any thread, one at a time, and events beside them.
class BrightfangProtocol {
public:
    static std::int16_t CountConnectedInstruments() { return CountDevices(instrumentIds); }
    void Open(std::int16_t index, const std::string& path) { _device.Open(index, path); }

    // Of a number that is too wide for its parameter, the low bits are sent.
    template<class... Parameters>
    Answer Send(const Command<Parameters...>& command, std::type_identity_t<Parameters>... parameters) {
        ByteVector message;
        Pack(message, command.code);
        (Pack(message, parameters), ...);
        return Exchange(message, command.capacity);
    }

    // A named piece of information as text, or one of a few named requests. The value is written only on success.
    std::uint16_t GetInfo(std::string_view key, std::string& value);
    // The next block of the open file, empty at its end. The instrument chooses its length: one of more than the bytes
    // wanted can't be delivered, and counts as no answer.
    Answer ReadFileBlock(std::size_t wanted);

    // Waits for the next event and gives its code; GoneEvent when none can be read.
    std::int32_t ReadEvent(bool isFirst);
    void AbortReadEvent() { _device.Abort(EventPipe); }

private:
    template<class Number>
    static void Pack(ByteVector& message, Number number) {
        AppendNumber(message, number, sizeof number, std::endian::big);
    }
    static void Pack(ByteVector& message, float number) { Pack(message, std::bit_cast<std::uint32_t>(number)); }
    static void Pack(ByteVector& message, ByteSpan bytes) { AppendBytes(message, bytes); }
    static void Pack(ByteVector& message, Commands::Text text);
    static void Pack(ByteVector& message, Commands::WideText text);

    Answer Exchange(ByteSpan message, std::size_t capacity);

    USBDevice _device{instrumentIds};
    std::mutex _commandLock;
};

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
