#pragma once

#include <corvanedevice/networking.h>

#include <optional>
#include <string>

// One packet between the device service and a peer: a big-endian header, then the payload. Three versions of the
// header are in use:
//
//   1   length, type, notification; the payload is followed by four zero bytes
//   2   0xFFFFFFFF, length, version word (1 or 2), process id, type, notification
//   3   the same with version word 3, then the second of sending (64 bits)
class __attribute__((visibility("default"))) Protocol {
public:
    enum Type : std::uint32_t {
        kProtocolTypeNone,
        kProtocolTypeAck, // the peer introduces itself
        kProtocolTypeRegister,
        kProtocolTypeUnregister,
        kProtocolTypeRelay, // for everybody
        kProtocolTypeRateLimitingOn,
        kProtocolTypeRateLimitingOff,
    };
    enum Notification : std::uint32_t {
        kProtocolNotificationNone,
        kProtocolNotificationCommand,
        kProtocolNotificationStatus,
        kProtocolNotificationMessage,
        kProtocolNotificationResponse,
        kProtocolNotificationDeviceClose,
        kProtocolNotificationMax,
    };
    static constexpr std::size_t longestPacket = 0x10000000;
    static constexpr int commandsPerSecond = 50;

    // The payload of kProtocolTypeAck.
    struct Introduction {
        static constexpr std::int32_t client = 1, pluginHost = 2;
        std::int32_t kind = 0;
        std::int32_t processId = 0;
        std::string uniqueIdentifier; // as in the receipts of its commands
        std::string name;             // a host's is the path of its instrument

        static Introduction read(std::span<const std::uint8_t> payload);
        Networking::Bytes payload() const;
    };

    // Takes the first packet out of the buffer, if it is complete. A header that makes no sense empties the buffer.
    static std::optional<Protocol> Create(Networking::SocketData& buffer);

    int version() const { return _version; }
    Type type() const { return _type; }
    Notification notification() const { return _notification; }
    std::uint32_t processId() const { return _processId; } // 0 in version 1
    std::uint64_t timestamp() const { return _timestamp; } // 0 before version 3
    std::span<const std::uint8_t> payload() const { return _payload.bytes; }
    std::size_t GetDataLength() const { return _payload.bytes.size(); }

    static void WriteToSocket(Networking::Socket& socket, const Networking::Piece& payload, int version, Type type,
                              Notification notification, std::uint32_t processId);
    void WriteToSocket(Networking::Socket& socket, int version) const;

private:
    Protocol() = default;
    bool verifyIntegrity() const;

    int _version = 1;
    Type _type{};
    Notification _notification{};
    std::uint32_t _processId = 0;
    std::uint64_t _timestamp = 0;
    Networking::Piece _payload;
};
