#include "DeviceServer.h"

#include <algorithm>

using namespace CorvaneDevice;

namespace {

constexpr std::size_t mostPeers = 128;
constexpr std::size_t mostBytesReceived = Protocol::longestPacket + (8 << 20); // in all unfinished packets together

} // namespace

DeviceServer::DeviceServer()
    : _manager([this](const std::string& client) { return hasPeer(client); }) {}

void DeviceServer::run() {
    _manager.start();
    YKDeviceCenterRunLoop(DeviceCenter::sharedDeviceCenter().get());
    _manager.stop();
}

// --- Peers come and go

// Connections that never say who they are must not keep out those that do.
std::unique_ptr<Networking::Socket> DeviceServer::socketCreateNewClientSocket(int descriptor) {
    if (_clients.size() >= mostPeers) {
        const auto stranger = std::ranges::find_if(
            _clients, [](const auto& client) { return client->peer().kind == 0 && client->isConnected(); });
        if (stranger == _clients.end())
            return nullptr;
        (*stranger)->disconnect();
    }
    return std::make_unique<DeviceClient>(descriptor, *this);
}

void DeviceServer::socketAccepted(std::unique_ptr<Socket> socket) {
    _clients.emplace_back(static_cast<DeviceClient*>(socket.release()));
}

void DeviceServer::didReceiveClientRegisteredAsServer(DeviceClient& client) {
    _manager.pluginSocketConnected(client);
}

void DeviceServer::didReceiveClientDisconnect(DeviceClient& client) {
    const auto found = std::ranges::find(_clients, &client, &std::unique_ptr<DeviceClient>::get);
    const std::shared_ptr<DeviceClient> gone = std::move(*found);
    _clients.erase(found);
    peerIsGone(client.peer());
    _manager.pluginSocketDisconnected(client);
    QTimer::singleShot(0, [gone] {}); // it is the caller
}

void DeviceServer::peerIsGone(const Protocol::Introduction& peer) {
    if (!__YKDeviceGetIsRunningYKDD(String(peer.name)) && !hasPeer(peer.uniqueIdentifier))
        _manager.clientSocketDisconnected(peer.uniqueIdentifier);
}

bool DeviceServer::hasPeer(const std::string& uniqueIdentifier) const {
    return !uniqueIdentifier.empty() && std::ranges::any_of(_clients, [&](const auto& client) {
        return client->peer().uniqueIdentifier == uniqueIdentifier;
    });
}

// --- Relay

void DeviceServer::handleReceivedProtocolFromClient(const Protocol& packet) {
    for (const auto& client : _clients)
        client->pass(packet);
}

void DeviceServer::didHandlePackets() {
    std::size_t received = 0;
    for (auto client = _clients.rbegin(); client != _clients.rend(); ++client) { // the service's own centre can wait
        (*client)->flush();
        received += (*client)->bytesReceived();
    }
    if (received > mostBytesReceived)
        (*std::ranges::max_element(_clients, {}, &DeviceClient::bytesReceived))->expel("its packet finds no room");
}
