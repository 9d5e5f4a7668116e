#include <corvanedevice/networking.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QSocketNotifier>

#include <array>
#include <deque>
#include <mutex>
#include <utility>

#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace Networking {
namespace {

constexpr int socketFlags = SOCK_NONBLOCK | SOCK_CLOEXEC;

// The protocol knows no login, and all its peers are processes of this machine: it stays off the network.
sockaddr_in loopback(std::uint16_t port) {
    return {AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
}

void switchOn(int descriptor, int level, int option) {
    const int on = 1;
    setsockopt(descriptor, level, option, &on, sizeof on);
}

bool becomesWritable(int descriptor, int milliseconds) {
    pollfd watched{descriptor, POLLOUT, 0};
    return poll(&watched, 1, milliseconds) == 1 && !(watched.revents & (POLLERR | POLLHUP));
}

bool giveUp(int descriptor) {
    const int reason = errno;
    close(descriptor);
    errno = reason;
    return false;
}

} // namespace

struct Socket::State {
    void send();
    void close();

    QObject anchor; // lives on the socket's thread, and owns the notifiers
    QSocketNotifier *readable = nullptr, *writable = nullptr;

    std::mutex mutex; // guards the rest; only the socket's thread changes the descriptor
    int descriptor = -1;
    std::deque<Piece> waiting;
    std::size_t waitingBytes = 0;
    bool held = false;
    bool full = false; // the system takes no more; the notifier will tell when it does
};

void Socket::State::send() {
    while (!waiting.empty()) {
        std::array<iovec, 64> parts;
        msghdr message{};
        message.msg_iov = parts.data();
        message.msg_iovlen = std::min(parts.size(), waiting.size());
        for (std::size_t i = 0; i < message.msg_iovlen; ++i)
            parts[i] = {const_cast<std::uint8_t*>(waiting[i].bytes.data()), waiting[i].bytes.size()};
        const ssize_t result = TEMP_FAILURE_RETRY(sendmsg(descriptor, &message, MSG_NOSIGNAL));
        if (result < 0 && errno == EAGAIN) {
            if (!std::exchange(full, true))
                QMetaObject::invokeMethod(writable, [notifier = writable] { notifier->setEnabled(true); });
            return;
        }
        std::size_t sent = result < 0 ? waitingBytes : result; // the reading side will find the connection broken
        waitingBytes -= sent;
        for (; !waiting.empty() && sent >= waiting.front().bytes.size(); waiting.pop_front())
            sent -= waiting.front().bytes.size();
        if (sent > 0)
            waiting.front().bytes = waiting.front().bytes.subspan(sent);
    }
}

void Socket::State::close() {
    const std::lock_guard lock(mutex);
    if (descriptor < 0)
        return;
    for (QSocketNotifier* notifier : {std::exchange(readable, nullptr), std::exchange(writable, nullptr)}) {
        notifier->setEnabled(false);
        QCoreApplication::removePostedEvents(notifier);
        notifier->deleteLater(); // it may be the one that is being served
    }
    shutdown(descriptor, SHUT_RDWR);
    ::close(std::exchange(descriptor, -1));
    waiting.clear();
    waitingBytes = 0;
    held = full = false;
}

Socket::Socket()
    : _state(std::make_unique<State>()) {}

Socket::Socket(int acceptedDescriptor)
    : Socket() {
    adopt(acceptedDescriptor, &Socket::socketDataAvailable);
}

Socket::~Socket() {
    _state->close();
}

void Socket::adopt(int descriptor, void (Socket::*whenReadable)()) {
    switchOn(descriptor, IPPROTO_TCP, TCP_NODELAY);
    State& state = *_state;
    const std::lock_guard lock(state.mutex);
    state.descriptor = descriptor;
    state.readable = new QSocketNotifier(descriptor, QSocketNotifier::Read, &state.anchor);
    QObject::connect(state.readable, &QSocketNotifier::activated, [=, this] { (this->*whenReadable)(); });
    state.writable = new QSocketNotifier(descriptor, QSocketNotifier::Write, &state.anchor);
    state.writable->setEnabled(false);
    QObject::connect(state.writable, &QSocketNotifier::activated, [&state] {
        const std::lock_guard lock(state.mutex);
        state.writable->setEnabled(false);
        state.full = false;
        state.send();
    });
}

// --- Connections

bool Socket::serve(std::uint16_t port) {
    const int descriptor = socket(AF_INET, SOCK_STREAM | socketFlags, 0);
    switchOn(descriptor, SOL_SOCKET, SO_REUSEADDR);
    const sockaddr_in address = loopback(port);
    if (bind(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 ||
        listen(descriptor, SOMAXCONN) != 0)
        return giveUp(descriptor);
    adopt(descriptor, &Socket::accept);
    return true;
}

void Socket::accept() {
    const int descriptor = accept4(_state->descriptor, nullptr, nullptr, socketFlags);
    if (descriptor < 0)
        return;
    if (auto client = socketCreateNewClientSocket(descriptor))
        socketAccepted(std::move(client));
    else
        close(descriptor);
}

// On the loopback address the system itself answers, and at once. Where a firewall swallows the question, the
// connection stays under way until the system gives it up, and nobody waits.
bool Socket::connect(std::uint16_t port) {
    const int descriptor = socket(AF_INET, SOCK_STREAM | socketFlags, 0);
    const sockaddr_in address = loopback(port);
    if (::connect(descriptor, reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 && errno != EINPROGRESS)
        return giveUp(descriptor);
    adopt(descriptor, &Socket::socketDataAvailable);
    return true;
}

void Socket::disconnect() {
    if (!isConnected())
        return;
    _state->close();
    QMetaObject::invokeMethod(&_state->anchor, [this] { socketDisconnected(); }, Qt::QueuedConnection);
}

bool Socket::isConnected() const {
    const std::lock_guard lock(_state->mutex);
    return _state->descriptor >= 0;
}

// --- Reading

// The end of the connection is left to a call of its own: what came before it is dealt with first.
void Socket::readAll(SocketData& buffer) {
    constexpr int mostBlocks = 16;
    std::array<std::uint8_t, 64 << 10> block;
    for (int blocks = 0; blocks < mostBlocks && _state->descriptor >= 0; ++blocks) {
        const ssize_t length = TEMP_FAILURE_RETRY(recv(_state->descriptor, block.data(), block.size(), 0));
        if (length > 0)
            buffer.append(block.data(), length);
        else if (blocks == 0 && (length == 0 || errno != EAGAIN))
            disconnect();
        if (length < ssize_t(block.size()))
            return;
    }
}

void Socket::setReading(bool reading) {
    if (_state->readable)
        _state->readable->setEnabled(reading);
}

// --- Writing

void Socket::write(std::initializer_list<Piece> pieces) {
    State& state = *_state;
    const std::lock_guard lock(state.mutex);
    if (state.descriptor < 0)
        return;
    for (const Piece& piece : pieces) {
        if (!piece.bytes.empty())
            state.waiting.push_back(piece);
        state.waitingBytes += piece.bytes.size();
    }
    if (!state.held && !state.full)
        state.send();
}

void Socket::holdWrites() {
    const std::lock_guard lock(_state->mutex);
    _state->held = true;
}

void Socket::flush(std::chrono::milliseconds patience) {
    State& state = *_state;
    const std::lock_guard lock(state.mutex);
    state.held = false;
    if (!state.full)
        state.send();
    if (state.waiting.empty())
        return;
    for (const QDeadlineTimer deadline(patience); !state.waiting.empty() && !deadline.hasExpired() &&
                                                  becomesWritable(state.descriptor, int(deadline.remainingTime()));)
        state.send();
}

Socket::Backlog Socket::backlog() const {
    State& state = *_state;
    const std::lock_guard lock(state.mutex);
    return {state.waiting.size(), state.waitingBytes};
}

} // namespace Networking
