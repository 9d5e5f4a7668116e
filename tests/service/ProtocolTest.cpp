/*
 * Feeds bytes made by the tests' own encoder to the library's packet reader and compares both the
 * payloads cut out and the bytes left in the buffer. The reader of introductions is tried with
 * lengths around the borders of its fields. The last test uses real sockets to check that neither
 * connecting nor writing waits for a listener that does not answer.
 */
#include "Peer.h"
#include "corvanedevice/Client.h"

#include <corvanedevice/networking.h>
#include <corvanedevice/protocol.h>

#include <QElapsedTimer>

#include <array>
#include <gtest/gtest.h>

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

TEST(Packets, AreCutOutOfWhatHasArrived) {
    // The third packet has 32 + 5 = 37 bytes, so the 34 used below are its header and two bytes of
    // payload.
    const QByteArray first = Peer::packet(1, 4, 3, "one"), second = Peer::packet(2, 0, 0, "two"),
                     third = Peer::packet(3, 4, 5, "three", 77);
    // An unfinished packet stays in the buffer, whereas a damaged header empties it, along with
    // the sound packet behind it. The greatest length accepted is 0x10000000; one more counts as
    // damage.
    const struct {
        const char* what;
        QByteArray bytes;
        QByteArrayList payloads;
        int left;
    } cases[] = {
        {"three bytes", third.left(3), {}, 3},
        {"two and a half", first + second + third.left(34), {"one", "two"}, 34},
        {"version word 2", Peer::words({0xFFFFFFFF, 25, 2, 0, 4, 1}) + 'x', {"x"}, 0},
        {"version word 7", Peer::words({0xFFFFFFFF, 24, 7}) + third, {}, 0},
        {"no length", Peer::words({0, 4, 1}) + third, {}, 0},
        {"shorter than its header", Peer::words({0xFFFFFFFF, 31, 3, 0, 4, 1, 0, 0}) + third, {}, 0},
        {"too long", Peer::words({0x10000001, 4, 1}), {}, 0},
        {"as long as may be", Peer::words({0x10000000, 4, 1}), {}, 12},
        {"no such type", third + Peer::packet(3, 7, 1) + third, {"three"}, 0},
        {"no such notification", Peer::packet(1, 4, 6) + third, {}, 0},
    };
    for (const auto& arrived : cases) {
        Networking::SocketData buffer;
        buffer.append(arrived.bytes.data(), arrived.bytes.size());
        QByteArrayList payloads;
        // Create() gives nothing both for an unfinished packet and for a damaged one; what is left
        // in the buffer tells them apart.
        while (const auto packet = Protocol::Create(buffer))
            payloads << QByteArray(reinterpret_cast<const char*>(packet->payload().data()),
                                   int(packet->GetDataLength()));
        EXPECT_EQ(payloads, arrived.payloads) << arrived.what;
        EXPECT_EQ(int(buffer.length()), arrived.left) << arrived.what;
    }
}

TEST(Packets, AnIntroductionIsReadNoFurtherThanItGoes) {
    // There is no zero among these bytes, so the identifier can end only at its field's border or
    // where the data ends.
    const Networking::Bytes endless(1040, 'x');
    for (const std::size_t length : {0, 7, 8, 20, 1032, 1040}) {
        const auto peer = Protocol::Introduction::read(std::span(endless).first(length));
        // The identifier lies between bytes 8 and 1032: a length of 7 gives 0 characters, 20 gives
        // 12, and 1040 gives 1024 with 8 left for the name.
        EXPECT_EQ(peer.uniqueIdentifier.size(), std::clamp<std::size_t>(length, 8, 1032) - 8);
        EXPECT_EQ(peer.name.size(), length == 1040 ? 8u : 0u);
    }
}

// As with a firewall that drops what goes to the service's port: here the queue of a busy listener is full.
TEST(Sockets, WaitForNoAnswer) {
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    socklen_t size = sizeof address;
    ASSERT_EQ(bind(listener, reinterpret_cast<const sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(listener, 0), 0);
    // The listener was bound to port 0, so the system chose the port, which is read back here.
    getsockname(listener, reinterpret_cast<sockaddr*>(&address), &size);

    std::array<Networking::Socket, 2> clients;
    QElapsedTimer clock;
    clock.start();
    for (Networking::Socket& client : clients)
        EXPECT_TRUE(client.connect(ntohs(address.sin_port)));
    // Both calls must have returned at once with success, though the second connection cannot be
    // complete yet.
    EXPECT_LT(clock.elapsed(), 500);

    // Once the way is free, what was written meanwhile arrives.
    const Networking::Bytes text{'l', 'a', 't', 'e'};
    clients.back().write({Networking::Piece::of(text)});
    int arrived = 0;
    EXPECT_TRUE(waitFor([&] {
        // Looks without waiting, because accept() would block the loop in which the clients send
        // their backlog.
        pollfd waiting{listener, POLLIN, 0};
        if (poll(&waiting, 1, 0) == 1)
            close(accept(listener, nullptr, nullptr)), ++arrived;
        return clients.back().backlog().bytes == 0 && arrived == int(clients.size());
    }));
    close(listener);
}

} // namespace
