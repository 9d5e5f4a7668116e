#include "BrightfangProtocol.h"

#include "usb/USBNotification.h"

#include <algorithm>
#include <cstdio>

namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel {
namespace {

std::string Formatted(const char* format, unsigned number) {
    char text[16];
    std::snprintf(text, sizeof text, format, number);
    return text;
}

// Up to a zero or to the end: most answers of this kind have no data at all.
std::string PlainText(ByteReader& answer) {
    const ByteSpan bytes = answer.ReadBytes(answer.Left());
    return {bytes.begin(), std::ranges::find(bytes, 0)};
}

std::string ChipId(ByteReader& answer) {
    ByteReader ahead = answer;
    if (ahead.ReadBytes(2)[1] == '-')
        return Hexadecimal(answer.ReadBytes(8), "%02X");
    const std::string family = Hexadecimal(answer.ReadBytes(1), "%02x");
    return family + '-' + Hexadecimal(answer.ReadBytes(6), "%02x");
}

std::string Version(ByteReader& answer) {
    const ByteSpan field = answer.ReadBytes(std::clamp<std::size_t>(answer.Left(), 1, 8));
    std::string text(field.begin(), std::ranges::find(field, ' '));
    std::erase(text, '\0');
    return text;
}

std::string FirstOfList(ByteReader& answer) {
    return answer.ReadUInt32() == 0 ? "" : answer.ReadString();
}

std::string BufferSize(ByteReader& answer) {
    return Formatted("%08X", answer.ReadUInt32() - 20);
}

std::string NumberOfEntries(ByteReader& answer) {
    return Formatted("%08d", answer.ReadUInt16());
}

struct Information {
    std::string_view key;
    std::uint16_t code;
    std::string (*text)(ByteReader&) = PlainText;
    std::size_t parameterSize = 0;
    std::uint32_t parameter = 0;
};

constexpr Information informations[] = {
    {"ChipId", 0x7807, ChipId},
    {"FirmwareVersion", 0x7701, Version},
    {"BootloaderVersion", 0x782D, Version},
    {"SerialNumber", 0x7812, FirstOfList},
    {"InfoStrings", 0x7812},
    {"GetBufferSize", 0x7811, BufferSize},
    {"GetNbrOfEntries", 0x7819, NumberOfEntries},
    {"PIPE_On", 0x7813, PlainText, 1, 1},
    {"PIPE_Off", 0x7813, PlainText, 1, 0},
    {"RebootDevice", 0x7714},
    {"EnterBootLoader", 0x7810, PlainText, 4, bootLoaderConfirmation},
};
constexpr Information unknownInformation{"", 0x0000};
constexpr std::size_t informationCapacity = 32768;

std::int32_t EventCodeOf(std::uint16_t word) {
    constexpr std::pair<int, int> passedOn[] = {{0x0001, 0x0001}, {0x0100, 0x0100}, {0x2201, 0x2208},
                                                {0x2210, 0x2217}, {0x2220, 0x2227}, {0x2250, 0x2258}};
    for (const auto& [first, last] : passedOn)
        if (word >= first && word <= last)
            return word;
    return word == 0 ? GoneEvent : word == 2 ? ButtonReleasedEvent : UnknownEvent;
}

} // namespace

void BrightfangProtocol::Pack(ByteVector& message, Commands::Text text) {
    AppendBytes(message, BytesOf(text));
    message.push_back(0);
}

void BrightfangProtocol::Pack(ByteVector& message, Commands::WideText text) {
    AppendUtf16(message, text);
    AppendUInt16(message, 0);
}

Answer BrightfangProtocol::Exchange(ByteSpan message, std::size_t capacity) {
    constexpr std::size_t headSize = 4;
    const std::lock_guard lock(_commandLock);
    ByteVector bytes;
    if (!_device.CmdType1(message, bytes, capacity, USBTimeoutType{}))
        return {};
    if (bytes.size() < headSize)
        return {.status = 0, .arrived = true};
    return {std::uint16_t(bytes[2] << 8 | bytes[3]), {bytes.begin() + headSize, bytes.end()}, true};
}

std::uint16_t BrightfangProtocol::GetInfo(std::string_view key, std::string& value) {
    if (key == "KestrelDeviceIdentifier") {
        value = _device.DevicePath();
        return StatusSuccess;
    }
    const auto known = std::ranges::find(informations, key, &Information::key);
    const Information& information = known == std::end(informations) ? unknownInformation : *known;
    ByteVector message;
    Pack(message, information.code);
    AppendNumber(message, information.parameter, information.parameterSize, std::endian::big);

    const Answer answer = Exchange(message, informationCapacity);
    if (answer.Result() != BQ_Success)
        return answer.status;
    ByteReader reader = answer.Reader();
    value = information.text(reader);
    return StatusSuccess;
}

Answer BrightfangProtocol::ReadFileBlock(std::size_t wanted) {
    Answer answer = Send(Commands::ReadFileBlock);
    constexpr std::size_t unread = 4;
    answer.data.erase(answer.data.begin(), answer.data.begin() + std::min(unread, answer.data.size()));
    return answer.data.size() <= wanted ? answer : Answer{};
}

std::int32_t BrightfangProtocol::ReadEvent(bool isFirst) {
    if (isFirst)
        AbortReadEvent(); // clears a stall
    ByteVector word(2);
    IgnoringExceptions([&] { _device.Read(EventPipe, word, {}); });
    return EventCodeOf(ByteReader(word, std::endian::little).ReadUInt16());
}

} // namespace OstwickPellam::DeviceDriver::Brightfang::LowLevel
