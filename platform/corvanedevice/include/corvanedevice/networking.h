#pragma once

#include <chrono>
#include <cstdint>
#include <memory>
#include <span>
#include <vector>

#pragma GCC visibility push(default)
namespace Networking {

using Bytes = std::vector<std::uint8_t>;

// What has arrived and is not dealt with yet.
class SocketData {
public:
    const std::uint8_t* readOnlyBytes() const { return _bytes.data() + _first; }
    std::size_t length() const { return _bytes.size() - _first; }
    void append(const void* bytes, std::size_t length);
    void removeFirstBytes(std::size_t count);
    void clear();

private:
    Bytes _bytes;
    std::size_t _first = 0;
};

// Bytes to be sent. What goes to many peers is in memory once, however slowly they take it.
struct Piece {
    std::shared_ptr<const Bytes> owner;
    std::span<const std::uint8_t> bytes;

    static Piece of(Bytes bytes);
};

// A TCP socket on the loopback address that never blocks and that no started program inherits. Its events come from
// the run loop of the thread that made it; writing is open to every thread.
class Socket {
public:
    Socket();
    explicit Socket(int acceptedDescriptor);
    virtual ~Socket();

    bool serve(std::uint16_t port); // false: errno says why
    bool connect(std::uint16_t port);
    void disconnect(); // socketDisconnected follows
    bool isConnected() const;

    void readAll(SocketData& buffer); // of a torrent only so much that others get their turn
    void setReading(bool reading);    // false: the peer has to wait

    void write(std::initializer_list<Piece> pieces); // in order; what the system doesn't take now waits here
    void holdWrites();                               // until the next flush, so that they leave together
    void flush(std::chrono::milliseconds patience = {});
    struct Backlog {
        std::size_t pieces, bytes;
    };
    Backlog backlog() const;

protected:
    virtual void socketDisconnected() {} // once for each connection
    virtual void socketDataAvailable() {}
    // A listener is asked for the object that will own a new connection, and is then handed it.
    virtual std::unique_ptr<Socket> socketCreateNewClientSocket(int /*descriptor*/) { return nullptr; }
    virtual void socketAccepted(std::unique_ptr<Socket>) {}

private:
    void adopt(int descriptor, void (Socket::*whenReadable)());
    void accept();

    struct State;
    const std::unique_ptr<State> _state;
};

} // namespace Networking
#pragma GCC visibility pop
