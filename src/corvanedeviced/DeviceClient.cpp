#include "DeviceClient.h"

#include "DeviceServer.h"

#include <corvanedevice/service.h>

using namespace CorvaneDevice;

namespace {

// Far more than any instrument has to say, and no more than every other peer can take in besides its work.
constexpr std::chrono::milliseconds turn(100);
constexpr std::size_t bytesPerTurn = 2 << 20;
constexpr int packetsPerTurn = 256;

// A peer that has left so much unread, besides one packet of any length, is not going to read it.
constexpr Networking::Socket::Backlog longestBacklog{.pieces = 20'000, .bytes = 64 << 20};

constexpr std::array notificationNames{
    "kProtocolNotificationNone",    "kProtocolNotificationCommand",  "kProtocolNotificationStatus",
    "kProtocolNotificationMessage", "kProtocolNotificationResponse", "kProtocolNotificationDeviceClose",
};

} // namespace

DeviceClient::DeviceClient(int descriptor, DeviceServer& server)
    : Socket(descriptor)
    , _server(server) {
    _sinceConnection.start();
    _rateLimitingTimer.setSingleShot(true);
    _rateLimitingTimer.callOnTimeout([this] { sendRateLimitingPacket(false); });
    _nextTurn.setSingleShot(true);
    _nextTurn.callOnTimeout([this] {
        setReading(true);
        handleReceived();
    });
}

void DeviceClient::socketDisconnected() {
    _server.didReceiveClientDisconnect(*this);
}

void DeviceClient::expel(const char* reason) {
    if (isConnected())
        YKLogWarning("[DeviceClient] - Disconnecting %s with PID %d: %s\n", _peer.name.c_str(), _peer.processId,
                     reason);
    disconnect();
}

void DeviceClient::pass(const Protocol& packet) {
    const Backlog waiting = backlog();
    _longestWaiting = std::min(_longestWaiting, waiting.bytes);
    // Half of a host's room is kept for commands.
    const std::size_t share = _mayBeBusy && packet.notification() != Protocol::kProtocolNotificationCommand ? 2 : 1;
    if (waiting.pieces > longestBacklog.pieces / share ||
        waiting.bytes - _longestWaiting > longestBacklog.bytes / share) {
        if (!_mayBeBusy)
            expel("it doesn't read");
        return;
    }
    _longestWaiting = std::max(_longestWaiting, packet.payload().size());
    holdWrites();
    packet.WriteToSocket(*this, _version);
}

// --- Receiving

void DeviceClient::socketDataAvailable() {
    const std::size_t before = _received.length();
    readAll(_received);
    _bytesThisTurn += _received.length() - before;
    handleReceived();
}

void DeviceClient::handleReceived() {
    while (isConnected() && hasAllowance()) {
        const auto packet = Protocol::Create(_received);
        if (!packet)
            break;
        ++_packetsThisTurn;
        handleProtocol(*packet);
    }
    _server.didHandlePackets();
}

bool DeviceClient::hasAllowance() {
    if (_turn.hasExpired()) {
        _turn.setRemainingTime(turn);
        _bytesThisTurn = _packetsThisTurn = 0;
    }
    if (_bytesThisTurn < bytesPerTurn && _packetsThisTurn < packetsPerTurn)
        return true;
    setReading(false);
    _nextTurn.start(int(_turn.remainingTime()));
    return false;
}

// A limited peer's packets are still cut out one by one: otherwise it would be heard again in the middle of one.
void DeviceClient::handleProtocol(const Protocol& packet) {
    if (_rateLimitingTimer.isActive())
        return;
    _version = packet.version();
    const Protocol::Notification notification = packet.notification();
    if (notification == Protocol::kProtocolNotificationCommand &&
        rateLimit(packet.version() == 3 ? packet.timestamp() : std::uint64_t(GetSeconds()))) {
        YKLogWarning("[DeviceClient::handleProtocol] <%p> - Dropping packet from %s with PID %d due to rate limiting\n",
                     static_cast<void*>(this), _peer.name.c_str(), int(packet.processId()));
        sendRateLimitingPacket(true);
        return _rateLimitingTimer.start(GetWait(Wait::Limit));
    }
    switch (packet.type()) {
    case Protocol::kProtocolTypeAck:
        return handleIntroduction(packet);
    case Protocol::kProtocolTypeRegister:
        ++_subscriptions[notification];
        return YKLogDebug("<%p> - kProtocolTypeRegister: { notif: %s }\n", static_cast<void*>(this),
                          notificationNames[notification]);
    case Protocol::kProtocolTypeUnregister:
        _subscriptions[notification] -= _subscriptions[notification] > 0;
        return YKLogDebug("<%p> - kProtocolTypeUnregister: { notif: %s }\n", static_cast<void*>(this),
                          notificationNames[notification]);
    case Protocol::kProtocolTypeRelay:
        return _server.handleReceivedProtocolFromClient(packet);
    default:
        return;
    }
}

void DeviceClient::handleIntroduction(const Protocol& packet) {
    const auto before = std::exchange(_peer, Protocol::Introduction::read(packet.payload()));
    YKLogDebug("[DeviceClient] - received Ack { type: %d, name: %s, pid: %d, uid: %s }\n", _peer.kind,
               _peer.name.c_str(), _peer.processId, _peer.uniqueIdentifier.c_str());
    if (before.uniqueIdentifier != _peer.uniqueIdentifier)
        _server.peerIsGone(before);
    if (_peer.kind == Protocol::Introduction::pluginHost)
        _server.didReceiveClientRegisteredAsServer(*this);
}

// The first command of a second isn't counted. A peer's seconds are those in which it sent, since commands may arrive
// late and together. It doesn't get more of them than have passed here, but for a few that may have been on their way.
bool DeviceClient::rateLimit(std::uint64_t second) {
    constexpr std::int64_t mostOnTheirWay = 5;
    const std::int64_t passed = _sinceConnection.elapsed() / 1000;
    if (second == _second || _secondsUsed > passed + mostOnTheirWay)
        return ++_commands > Protocol::commandsPerSecond;
    _secondsUsed = std::max(_secondsUsed, passed) + 1;
    _second = second;
    _commands = 0;
    return false;
}

void DeviceClient::sendRateLimitingPacket(bool on) {
    Protocol::WriteToSocket(*this, {}, 3,
                            on ? Protocol::kProtocolTypeRateLimitingOn : Protocol::kProtocolTypeRateLimitingOff,
                            Protocol::kProtocolNotificationStatus, GetProcessID());
}
