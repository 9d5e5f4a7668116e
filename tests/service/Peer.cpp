/*
 * Builds and cuts the service's packets by hand in each of their three versions, so that the tests
 * do not lean on the library they examine. Outgoing commands are nested text and dictionary values
 * behind a packet header. Incoming bytes gather in one buffer, from which next() takes a packet at
 * a time. Call introduce() before ask(): the identifier stored there goes into the receipt by
 * which ask() knows its answer.
 */
#include "Peer.h"

#include "ServiceTest.h"

#include <QtEndian>

namespace {

QByteArray text(const QByteArray& characters) {
    // The length goes before the characters as a big-endian word: "pid" becomes 'S', 0, 0, 0, 3,
    // 'p', 'i', 'd'.
    return 'S' + Peer::words({quint32(characters.size())}) + characters;
}

QByteArray dictionary(std::initializer_list<std::pair<const char*, QByteArray>> entries) {
    // The count is of entries, not bytes. Keys are encoded here, but values are appended as they
    // are and must be encoded already.
    QByteArray bytes = 'M' + Peer::words({quint32(entries.size())});
    for (const auto& [key, value] : entries)
        bytes += text(key) + value;
    return bytes;
}

} // namespace

QByteArray Peer::words(std::initializer_list<quint32> values) {
    QByteArray bytes(int(4 * values.size()), 0);
    qToBigEndian<quint32>(values.begin(), qsizetype(values.size()), bytes.data());
    return bytes;
}

QByteArray Peer::packet(int version, int type, int notification, const QByteArray& payload, quint32 second) {
    // The length word counts the whole packet. Version 1 has 12 bytes before the payload and a
    // zero word after it, hence 16; version 2 has 24 bytes before it and version 3 has 32.
    const quint32 size = payload.size();
    const QByteArray kind = words({quint32(type), quint32(notification)});
    if (version == 1)
        return words({size + 16}) + kind + payload + words({0});
    if (version == 2)
        return words({0xFFFFFFFF, size + 24, 1, 4711}) + kind + payload;
    return words({0xFFFFFFFF, size + 32, 3, 4711}) + kind + words({0, second}) + payload;
}

Peer::Peer() {
    socket.connectToHost("127.0.0.1", DeviceService::port());
    EXPECT_TRUE(socket.waitForConnected());
}

void Peer::write(const QByteArray& bytes) {
    socket.write(bytes);
    socket.flush();
}

void Peer::introduce(const QByteArray& identifier, int kind, const QByteArray& name) {
    _identifier = identifier;
    write(packet(3, Introduction, 0,
                 QByteArray(1, char(kind)).leftJustified(8, 0) + identifier.leftJustified(1024, 0) + name));
}

void Peer::send(const char* command, const char* device, const char* path) {
    // The ticket is raised while the receipt is built, so the header below and ask() afterwards
    // use the number just sent.
    const QByteArray receipt = dictionary({{"pid", text(_identifier)},
                                           {"source", text("peer")},
                                           {"context", text("")},
                                           {"ticket", text(QByteArray::number(++_tickets))}});
    const QByteArray payload = dictionary({{"name", text(command)},
                                           {"device", text(device)},
                                           {"path", text(path)},
                                           {"args", dictionary({})},
                                           {"data", "N"},
                                           {"receipt", receipt}});
    write(packet(3, Relay, Command, '\1' + payload, _tickets));
}

int Peer::ask(const char* command, const char* device, const char* path) {
    send(command, device, path);
    const QByteArray ticket = text("ticket") + text(QByteArray::number(_tickets)), code = text("code") + 'I';
    // Packets that do not match are dropped for good, among them answers to earlier tickets.
    while (const auto answer = next())
        if (const QByteArray& bytes = answer->payload;
            answer->notification == Response && bytes.contains(text(_identifier)) && bytes.contains(ticket))
            return int(qFromBigEndian<qint64>(bytes.data() + bytes.indexOf(code) + code.size()));
    return User::noAnswer;
}

std::optional<Peer::Packet> Peer::next() {
    const auto word = [this](int index) { return qFromBigEndian<qint32>(_received.data() + 4 * index); };
    const auto length = [&] { return word(0) == -1 ? word(1) : word(0); };
    // Sixteen bytes are the shortest packet, a version 1 without payload, so the length can be
    // read once they are there.
    const auto isComplete = [&] { return _received.size() >= 16 && _received.size() >= length(); };
    if (!isComplete() && !waitFor([&] { return _received += socket.readAll(), isComplete(); }))
        return {};
    const int version = word(0) != -1 ? 1 : word(2) == 3 ? 3 : 2;
    // Version 1 loses its 12 leading and 4 trailing bytes; 8 + 8 * version gives the header's 24
    // bytes for version 2 and 32 for version 3.
    const Packet packet = version == 1
                              ? Packet{1, word(1), word(2), _received.mid(12, length() - 16)}
                              : Packet{version, word(4), word(5), _received.left(length()).mid(8 + 8 * version)};
    _received.remove(0, length());
    return packet;
}

bool Peer::hears(const QByteArray& message) {
    write(packet(3, Relay, Message, message));
    while (const auto heard = next())
        if (heard->payload == message)
            return true;
    return false;
}
