/*
 * Cuts packets out of a byte stream and writes them, in three header layouts. Create() takes at
 * most one packet from the front of the buffer, so it is called until it returns nothing: either
 * more bytes must come and the buffer is untouched, or the bytes made no sense and the buffer is
 * cleared. Header words are big-endian, while the numbers in an introduction's payload are
 * little-endian.
 */
#include <corvanedevice/protocol.h>

#include <corvanedevice/service.h>

#include <QtEndian>

#include <algorithm>

using namespace Networking;

namespace {

constexpr std::uint32_t marker = 0xFFFFFFFF;
constexpr std::size_t versionAt = 8, processIdAt = 12, timestampAt = 24;

struct Layout {
    std::size_t lengthAt, typeAt, header, trailer; // the notification follows the type
    std::size_t frame() const { return header + trailer; }
};

Layout layoutOf(int version) {
    // Version 1 starts with its length and ends with a trailer of 4 bytes. Versions 2 and 3 start
    // with the marker, and version 3 adds 8 bytes of timestamp, so the frames take 16, 24 and 32
    // bytes.
    constexpr Layout layouts[] = {{0, 4, 12, 4}, {4, 16, 24, 0}, {4, 16, 32, 0}};
    return layouts[version - 1];
}

constexpr std::size_t identifierAt = 8, identifierRoom = 1024, nameAt = identifierAt + identifierRoom;
constexpr std::size_t longestName = 4096; // a path

std::string textAt(std::span<const std::uint8_t> payload, std::size_t position, std::size_t room) {
    // Both cuts are clamped: a position beyond the end gives an empty text, and a text without a
    // zero byte runs to the end of its room.
    payload = payload.subspan(std::min(position, payload.size()));
    payload = payload.first(std::min(room, payload.size()));
    return {payload.begin(), std::ranges::find(payload, 0)};
}

} // namespace

std::optional<Protocol> Protocol::Create(SocketData& buffer) {
    const std::uint8_t* bytes = buffer.readOnlyBytes();
    const auto word = [bytes](std::size_t position) { return qFromBigEndian<std::uint32_t>(bytes + position); };
    const auto nonsense = [&buffer] {
        buffer.clear();
        return std::nullopt;
    };
    // Twelve bytes are the shortest header and also just cover the version word at 8, so both can
    // be read below.
    if (buffer.length() < layoutOf(1).header)
        return {};
    Protocol packet;
    if (word(0) == marker) {
        // 1 and 2 both mean the second layout; WriteToSocket() puts 1 there.
        if (word(versionAt) < 1 || word(versionAt) > 3)
            return nonsense();
        packet._version = word(versionAt) == 3 ? 3 : 2;
    }
    const Layout layout = layoutOf(packet._version);
    if (buffer.length() < layout.header)
        return {};
    const std::size_t length = word(layout.lengthAt);
    packet._type = Type(word(layout.typeAt));
    packet._notification = Notification(word(layout.typeAt + 4));
    // Checked before waiting for the rest, so that a senseless length doesn't leave the buffer
    // waiting for bytes that never come.
    if (length < layout.frame() || length > longestPacket || !packet.verifyIntegrity())
        return nonsense();
    if (buffer.length() < length)
        return {};

    if (packet._version >= 2)
        packet._processId = word(processIdAt);
    if (packet._version == 3)
        packet._timestamp = qFromBigEndian<quint64>(bytes + timestampAt);
    // Taken before the buffer drops the bytes. In version 1, 5 bytes of payload make a length of
    // 21, and they lie at 12 to 16.
    packet._payload = Piece::of(Bytes(bytes + layout.header, bytes + length - layout.trailer));
    buffer.removeFirstBytes(length);
    return packet;
}

bool Protocol::verifyIntegrity() const {
    return _type <= kProtocolTypeRateLimitingOff && _notification < kProtocolNotificationMax;
}

void Protocol::WriteToSocket(Socket& socket, const Piece& payload, int version, Type type, Notification notification,
                             std::uint32_t processId) {
    const Layout layout = layoutOf(version);
    if (payload.bytes.size() > longestPacket - layout.frame())
        return; // its reader would lose his place
    Bytes header(layout.header);
    const auto put = [&header](std::size_t position, std::uint32_t word) { qToBigEndian(word, &header[position]); };
    if (version >= 2) {
        put(0, marker);
        put(versionAt, version == 3 ? 3 : 1);
        put(processIdAt, processId);
    }
    if (version == 3)
        qToBigEndian(quint64(CorvaneDevice::GetSeconds()), &header[timestampAt]);
    put(layout.lengthAt, std::uint32_t(payload.bytes.size() + layout.frame()));
    put(layout.typeAt, type);
    put(layout.typeAt + 4, notification);
    static constexpr std::uint8_t zeros[4] = {};
    socket.write({Piece::of(std::move(header)), payload, Piece{nullptr, {zeros, layout.trailer}}});
}

void Protocol::WriteToSocket(Socket& socket, int version) const {
    WriteToSocket(socket, _payload, version, _type, _notification, _processId);
}

Protocol::Introduction Protocol::Introduction::read(std::span<const std::uint8_t> payload) {
    if (payload.size() < identifierAt)
        return {};
    return {qFromLittleEndian<qint32>(&payload[0]), qFromLittleEndian<qint32>(&payload[4]),
            textAt(payload, identifierAt, identifierRoom), textAt(payload, nameAt, longestName)};
}

Bytes Protocol::Introduction::payload() const {
    Bytes bytes(nameAt + name.size() + 1);
    qToLittleEndian<qint32>(kind, &bytes[0]);
    qToLittleEndian<qint32>(processId, &bytes[4]);
    // At most 1023 bytes are copied, which leaves the last of the 1024 to end the text.
    std::copy_n(uniqueIdentifier.begin(), std::min(uniqueIdentifier.size(), identifierRoom - 1), &bytes[identifierAt]);
    std::ranges::copy(name, &bytes[nameAt]);
    return bytes;
}
