#pragma once

#include <corvanedevice/protocol.h>

#include <QDeadlineTimer>
#include <QElapsedTimer>
#include <QTimer>

#include <array>

class DeviceServer;

// One peer's connection: a program that uses instruments, the host of a plug-in, or the service's own device centre.
class DeviceClient final : public Networking::Socket {
public:
    DeviceClient(int descriptor, DeviceServer& server);

    const Protocol::Introduction& peer() const { return _peer; }     // of kind 0 until it has introduced itself
    std::size_t bytesReceived() const { return _received.length(); } // and not passed on yet
    void pass(const Protocol& packet);                               // leaves with the next flush
    void expel(const char* reason);

    // A host reads nothing while it loads firmware. What finds no room meanwhile is lost to it, not its connection.
    void allowToBeBusy() { _mayBeBusy = true; }

private:
    void socketDisconnected() override;
    void socketDataAvailable() override;
    void handleReceived();
    bool hasAllowance();
    void handleProtocol(const Protocol& packet);
    void handleIntroduction(const Protocol& packet);
    bool rateLimit(std::uint64_t second);
    void sendRateLimitingPacket(bool on);

    DeviceServer& _server;
    Networking::SocketData _received;
    Protocol::Introduction _peer;
    int _version = 1;                                                             // the one it spoke last
    std::array<std::size_t, Protocol::kProtocolNotificationMax> _subscriptions{}; // they filter nothing

    std::size_t _longestWaiting = 0; // of the packets that it has yet to read
    bool _mayBeBusy = false;

    // Too many commands: all that it sends is thrown away for a while.
    QElapsedTimer _sinceConnection;
    std::int64_t _secondsUsed = 0;
    std::uint64_t _second = 0;
    int _commands = 0;
    QTimer _rateLimitingTimer;

    // Too much of anything: nothing is lost, but it has to wait for its next turn.
    QDeadlineTimer _turn;
    std::size_t _bytesThisTurn = 0;
    int _packetsThisTurn = 0;
    QTimer _nextTurn;
};
