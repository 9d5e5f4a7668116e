#pragma once

#include "DeviceClient.h"
#include "DeviceServiceManager.h"
#include "LegacyYKDHandler.h"

// The listening socket. Whatever one peer has to say about instruments, it passes on to all, the sender too.
class DeviceServer final : public Networking::Socket, public ILegacyYKDHandler {
public:
    DeviceServer();
    void run(); // until the service is told to end

    // --- From the peers' connections
    void handleReceivedProtocolFromClient(const Protocol& packet);
    void didHandlePackets();
    void didReceiveClientRegisteredAsServer(DeviceClient& client);
    void didReceiveClientDisconnect(DeviceClient& client);
    void peerIsGone(const Protocol::Introduction& peer);

private:
    std::unique_ptr<Socket> socketCreateNewClientSocket(int descriptor) override;
    void socketAccepted(std::unique_ptr<Socket> socket) override;
    void legacyHandlerProcessDidDie() override {} // instruments are started by their first command, not by this
    bool hasPeer(const std::string& uniqueIdentifier) const;

    std::vector<std::unique_ptr<DeviceClient>> _clients; // in order of arrival
    DeviceServiceManager _manager;
};
