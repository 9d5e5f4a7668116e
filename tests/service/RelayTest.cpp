// The service as its peers meet it, the well-behaved and the others.
#include "Peer.h"
#include "ServiceTest.h"

#include <QNetworkInterface>
#include <QProcess>
#include <QRandomGenerator>

#include <csignal>

namespace {

class Relay : public ServiceTest {
protected:
    // The kernel's peak of resident memory, given in kB, covers the whole life of the process, so
    // a burst that is already over still counts.
    int peakMegabytes() const {
        QFile status(QString("/proc/%1/status").arg(service.processId()));
        status.open(QFile::ReadOnly);
        const QByteArray text = status.readAll();
        return std::atoi(text.data() + text.indexOf("VmHWM:") + 6) / 1024;
    }
};

// What the service's own centre and the test's say to everybody is passed over.
std::optional<Peer::Packet> nextButPolls(Peer& peer) {
    // The filter looks for "poll" anywhere in the payload, so no test may use that word in a
    // packet it wants to see.
    auto packet = peer.next();
    while (packet && packet->payload.contains("poll"))
        packet = peer.next();
    return packet;
}

TEST_F(Relay, ListensOnTheLoopbackAddressOnly) {
    start();
    // The second loopback address is added because it would accept a connection if the service
    // listened on all interfaces, even on a machine without a network.
    QList<QHostAddress> others = QNetworkInterface::allAddresses() << QHostAddress("127.0.0.2");
    others.removeAll(QHostAddress::LocalHost);
    for (const QHostAddress& address : others) {
        QTcpSocket socket;
        socket.connectToHost(address, DeviceService::port());
        EXPECT_FALSE(socket.waitForConnected()) << qPrintable(address.toString());
    }
    EXPECT_TRUE(Peer().hears("hello"));
}

TEST_F(Relay, EndsAtOnceWhereItHasNothingToDo) {
    start();
    // Apart from the first, each call has one flaw: values missing, the device missing, a capital
    // letter in the option, or a bundle that does not exist.
    const QStringList calls[] = {
        {}, // the port is taken
        {"-plugin"},
        {"-plugin", "x", "-device"},
        {"-Plugin", "x", "-device", "y"},
        {"-plugin", "/no/bundle", "-device", "sim:pdl:1"},
    };
    for (const QStringList& arguments : calls) {
        QProcess program;
        program.setProcessEnvironment(service.environment);
        program.start(DeviceService::program(), arguments);
        ASSERT_TRUE(program.waitForFinished());
        EXPECT_EQ(program.exitCode(), 1) << qPrintable(arguments.join(' '));
    }
}

TEST_F(Relay, SpeaksToEachPeerInItsOwnVersion) {
    start();
    // The first of these sends nothing before it receives, and is therefore served in version 1.
    Peer silent, second, third;
    second.write(Peer::packet(2, Peer::Relay, Peer::Message, "from 2"));
    ASSERT_EQ(nextButPolls(second)->payload, "from 2");
    ASSERT_TRUE(third.hears("from 3"));
    // Messages go to all peers, the sender included. This peer still has "from 2" waiting ahead of
    // "from 3", while the second has already read its own echo.
    ASSERT_EQ(nextButPolls(silent)->payload, "from 2");
    for (const auto& [peer, version] : {std::pair{&silent, 1}, {&second, 2}}) {
        const auto packet = nextButPolls(*peer);
        EXPECT_EQ(packet->version, version);
        EXPECT_EQ(packet->notification, Peer::Message);
        EXPECT_EQ(packet->payload, "from 3");
    }
    silent.write(Peer::packet(1, Peer::Relay, Peer::Message, "from 1"));
    const auto packet = nextButPolls(third);
    EXPECT_EQ(packet->version, 3);
    EXPECT_EQ(packet->payload, "from 1");
}

TEST_F(Relay, StopsHearingAPeerThatSendsTooManyCommands) {
    service.setWaits("limit=0.3");
    start();
    Peer peer;
    // The packet is cut after 20 of its 45 bytes, inside the header. Its first part arrives while
    // the service is not listening, and its rest after that.
    const QByteArray last = Peer::packet(3, Peer::Relay, Peer::Message, "in two halves");
    // The commands share the same second in their headers. 51 of them are passed on; the 52nd
    // brings LimitOn, and the message behind it is dropped.
    peer.write(Peer::packet(3, Peer::Relay, Peer::Command, "command", 1000).repeated(52) +
               Peer::packet(3, Peer::Relay, Peer::Message, "lost") + last.left(20));
    for (int command = 1; command <= 51; ++command)
        ASSERT_EQ(nextButPolls(peer)->payload, "command") << command;
    EXPECT_EQ(nextButPolls(peer)->type, Peer::LimitOn);
    EXPECT_EQ(nextButPolls(peer)->type, Peer::LimitOff);
    // The halves must still join into one packet, so the service has to keep its place in the
    // stream while it drops packets.
    peer.write(last.mid(20));
    EXPECT_EQ(nextButPolls(peer)->payload, "in two halves");
}

TEST_F(Relay, AClockThatRunsAheadBuysNoCommands) {
    start();
    Peer peer;
    QByteArray commands;
    // By the sender's clock this is one command a second, well within the limit, but they arrive
    // in one burst.
    for (quint32 second = 1; second <= 2000; ++second)
        commands += Peer::packet(3, Peer::Relay, Peer::Command, "command", second);
    peer.write(commands);
    auto packet = nextButPolls(peer);
    while (packet && packet->type == Peer::Relay)
        packet = nextButPolls(peer);
    ASSERT_TRUE(packet);
    EXPECT_EQ(packet->type, Peer::LimitOn);
}

TEST_F(Relay, AClientKeepsWithinTheLimitByItself) {
    start("[Stubborn]\nVendorID=0xFFFF\nProductID=0x99\n");
    User user("Stubborn");
    ASSERT_TRUE(user.isServed());
    // More than twice the 51 commands that the service passes on in one go, so the client has to
    // hold some back.
    for (int command = 0; command < 120; ++command)
        user.send("Count");
    ASSERT_TRUE(waitFor([&] { return user.responses.size() == 120; }));
    // The answers count upwards from 1, which shows that no command was lost, repeated or
    // overtaken.
    for (int command = 0; command < 120; ++command)
        EXPECT_EQ(user.responses[command].code, command + 1);
}

TEST_F(Relay, ServesOnAmongPeersThatTalkRubbish) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    // The process number is compared at the end: a host that had died and been replaced would have
    // another.
    const int host = user.host();

    QByteArray garbage(1 << 20, 0);
    // The fixed seed gives the same garbage with each run, so a failure can be repeated.
    QRandomGenerator(1).fillRange(reinterpret_cast<quint32*>(garbage.data()), garbage.size() / 4);
    QByteArray damaged;
    // Makes 6 * 5 * 2 = 60 packets whose headers are sound where their payloads are not. Among
    // these are a count with all bits set and nothing behind it, and a chain of 9999 headers that
    // each announce one more value.
    for (int notification = 0; notification <= 5; ++notification)
        for (const QByteArray& payload : {QByteArray(), garbage.left(300), QByteArray("\1A\xFF\xFF\xFF\xFF"),
                                          "\1M" + Peer::words({0}), '\1' + ('A' + Peer::words({1})).repeated(9999)})
            damaged += Peer::packet(3, Peer::Relay, notification, payload) + Peer::packet(1, 1, 0, payload);
    std::vector<std::unique_ptr<Peer>> peers;
    for (const QByteArray& bytes :
         {garbage, damaged, Peer::words({0x10000000, 4, 1}) + "a quarter of a gigabyte, it says",
          Peer::packet(3, Peer::Relay, Peer::Status, "half").left(30)}) {
        // The peers are kept in the vector so that their connections, some with half a packet
        // pending, stay open while the instrument is used.
        peers.emplace_back(std::make_unique<Peer>())->write(bytes);
        EXPECT_EQ(user.codeOf("Measure"), 0);
    }
    {
        Peer impostor;
        impostor.introduce("impostor", 2, "sim:pdl:1");
        // The echo shows that the service has dealt with the introduction before the impostor's
        // connection closes at the end of the block.
        ASSERT_TRUE(impostor.hears("and goes"));
    }
    while (peers.size() < 200) // more than it takes
        peers.push_back(std::make_unique<Peer>());
    Peer late;
    late.introduce("late");
    EXPECT_EQ(late.ask("Measure", "pdl", "sim:pdl:1"), 0);
    EXPECT_EQ(user.codeOf("Measure"), 0);
    EXPECT_EQ(user.host(), host);
    EXPECT_LT(peakMegabytes(), 100);
}

TEST_F(Relay, ServesOnInAFloodAndLetsGoOfAPeerThatNeverReads) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    Peer deaf, flood;
    // With so small a buffer the socket stops reading, and what the service sends to this peer
    // backs up.
    deaf.socket.setReadBufferSize(1);
    deaf.introduce("deaf", 1, "deaf");
    ASSERT_TRUE(flood.hears("here it comes"));
    // The flood discards its own echoes so as not to become deaf itself. This has to follow
    // hears(), which needs those bytes.
    QObject::connect(&flood.socket, &QTcpSocket::readyRead, [&] { flood.socket.skip(flood.socket.bytesAvailable()); });
    const QByteArray wave = Peer::packet(3, Peer::Relay, Peer::Status, "small").repeated(50) +
                            Peer::packet(3, Peer::Relay, Peer::Message, QByteArray(1 << 20, 'x'));
    for (int waves = 0; waves < 100; ++waves) {
        flood.write(wave);
        ASSERT_EQ(user.codeOf("Measure"), 0);
        // Keeps the sender within four waves of the service; otherwise the flood would pile up in
        // the test's own memory.
        ASSERT_TRUE(waitFor([&] { return flood.socket.bytesToWrite() < 4 * wave.size(); }));
    }
    EXPECT_TRUE(isLogged("Disconnecting deaf"));
    // The instrument must not have gone for a moment, or a notice of it would be among these.
    EXPECT_EQ(std::ranges::count(user.notices, YKDeviceGone, &Client::Notice::kind), 0);
    EXPECT_LT(peakMegabytes(), 150);
}

TEST_F(Relay, OneLongPacketCostsNobodyHisConnection) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    Peer sender;
    QObject::connect(&sender.socket, &QTcpSocket::readyRead,
                     [&] { sender.socket.skip(sender.socket.bytesAvailable()); });
    sender.write(Peer::packet(3, Peer::Relay, Peer::Message, QByteArray(66 << 20, 'x')) +
                 Peer::packet(3, Peer::Relay, Peer::Status, "and a damaged one behind it"));
    // Waiting for the first half and then for the rest gives each its own time limit.
    ASSERT_TRUE(waitFor([&] { return sender.socket.bytesToWrite() < 33 << 20; }));
    ASSERT_TRUE(waitFor([&] { return sender.socket.bytesToWrite() == 0; }));
    // The log entry proves that the reader found its way to the packet behind the long one.
    EXPECT_TRUE(isLogged("damaged packet"));
    EXPECT_EQ(user.codeOf("Measure"), 0);
    EXPECT_FALSE(service.logs().contains("Disconnecting"));
}

// A host reads nothing while it is inside its SDK, which may be loading firmware.
TEST_F(Relay, AFloodDoesNotEndABusyHost) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    const int host = user.host();
    Peer flood;
    // A stopped process keeps its connection open but reads nothing, which is how a busy host
    // looks to the service.
    kill(host, SIGSTOP);
    // Each megabyte must come back before the next is sent, so the service has handled it by then.
    for (int megabytes = 0; megabytes < 80 && flood.hears(QByteArray(1 << 20, 'x'));)
        ++megabytes;
    // The host is woken before the assertions, since a failed one would leave the test with the
    // host still stopped.
    kill(host, SIGCONT);
    ASSERT_FALSE(service.logs().contains("Disconnecting"));
    EXPECT_EQ(user.codeOf("Measure"), 0);
    EXPECT_EQ(user.host(), host);
    EXPECT_LT(peakMegabytes(), 150);
}

TEST_F(Relay, MadeUpInstrumentsDoNotPileUp) {
    start("[pdl]\n");
    User user("pdl");
    ASSERT_TRUE(user.isServed());
    CorvaneDevice::MutableDevice madeUp;
    madeUp.setName("MadeUp");
    for (int number = 0; number < 1000; ++number) {
        // A new path makes each round a different instrument, although the name and the object
        // stay the same.
        madeUp.setAttributeForKey("nowhere:" + std::to_string(number), "DevicePath");
        madeUp.postStatus();
    }
    EXPECT_EQ(user.codeOf("Measure"), 0);
    const Held<YKArrayRef> known(YKDeviceCenterCopyDevicesWithName(center(), string("MadeUp").get()));
    // Of the thousand paths the client's centre must keep 255.
    EXPECT_EQ(YKArrayGetCount(known.get()), 255);
}

} // namespace
