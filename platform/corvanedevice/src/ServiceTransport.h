#pragma once

#include "Transport.h"

#include <corvanedevice/protocol.h>

#include <QDeadlineTimer>
#include <QTimer>

#include <deque>
#include <mutex>

namespace corvane {

class DeviceCenter;

// The connection to the device service, which passes whatever is posted on to all its peers, the sender too, and to all
// in the same order.
class ServiceTransport final : public Transport, private Networking::Socket {
public:
    explicit ServiceTransport(DeviceCenter& center);

    void postStatus(DeviceRecord record) override;
    void postClose(DeviceRecord record) override;
    void postCommand(Ref<const Command> command) override;
    void postResponse(Ref<const CommandResponse> response) override;
    void postMessage(const String* first, const String* second) override;
    void hold() override { holdWrites(); }
    void flush() override;

    void forward(Ref<const Command> command) override;
    void identityChanged() override;
    void commandsWanted() override;
    void run() override;

private:
    struct Outgoing {
        Protocol::Type type;
        Protocol::Notification notification;
        Networking::Bytes payload = {};
    };
    struct Kept {
        Ref<const Command> command;
        QDeadlineTimer deadline;
    };

    void socketDataAvailable() override;
    void join();
    void part();
    Outgoing introduction() const;
    Outgoing poll();
    void setAlarm();

    void post(Outgoing packet);
    void sendWhatMayLeave();

    void receive(const Protocol& packet);
    bool deliver(Protocol::Notification notification, std::span<const std::uint8_t> payload); // false: damaged
    void instrumentIsServed(const String* path);
    void expireKept();

    DeviceCenter& _center;
    Networking::SocketData _received;
    std::vector<Kept> _kept; // until their instrument is served
    QDeadlineTimer _nextTry;
    QTimer _alarm;
    bool _joined = false;
    bool _subscribedToCommands = false;
    bool _heardOwnStatus = false;
    int _complaints = 0;

    std::mutex _mutex; // guards the rest
    std::deque<Outgoing> _outgoing;
    bool _open = false; // introduced, and not told to be quiet
    std::uint64_t _second = 0;
    int _commandsThisSecond = 0;
};

} // namespace corvane
