/*
 * Connects the device centre to the service: it keeps a socket joined, queues packets until they
 * may leave, and turns arriving ones into work for the centre. run() does one round: join if it is
 * time, read and deliver, answer commands kept too long, send, and set the alarm for the next
 * thing due. _joined tells that the connection stands, _open that packets may leave; _open and the
 * queue are guarded by _mutex. Delivered work goes into the centre's queue instead of being done
 * in place.
 */
#include "ServiceTransport.h"

#include "Coder.h"
#include "DeviceCenter.h"
#include "Payloads.h"

#include <corvanedevice/log.h>
#include <corvanedevice/service.h>

#include <cmath>

using namespace CorvaneDevice;
using enum Protocol::Type;
using enum Protocol::Notification;

namespace corvane {
namespace {

constexpr int version = 3;
constexpr YKError timedOut = -1024;
constexpr int mostComplaints = 100; // for each connection: a peer that sends rubbish mustn't fill the disk

} // namespace

ServiceTransport::ServiceTransport(DeviceCenter& center)
    : _center(center) {
    _alarm.setSingleShot(true);
    _alarm.setTimerType(Qt::PreciseTimer);
    _alarm.callOnTimeout([this] { _center.runOnce(); });
}

void ServiceTransport::socketDataAvailable() {
    _center.runOnce();
}

void ServiceTransport::run() {
    if (!_joined && _nextTry.hasExpired())
        join();
    if (_joined) {
        // What came before the peer closed is still read and delivered; only then is the
        // connection given up.
        readAll(_received);
        while (const auto packet = Protocol::Create(_received))
            receive(*packet);
        if (!isConnected())
            part();
    }
    // The order matters: expired commands post responses, sending may leave packets behind, and
    // the alarm must count what is then left.
    expireKept();
    sendWhatMayLeave();
    setAlarm();
}

void ServiceTransport::setAlarm() {
    QDeadlineTimer next = _joined ? QDeadlineTimer(QDeadlineTimer::Forever) : _nextTry;
    // Kept commands all wait equally long and join at the end, so the first has the earliest
    // deadline.
    if (!_kept.empty())
        next = std::min(next, _kept.front().deadline);
    // Packets that the command limit held back wait for the second to turn: with _second at 100
    // and the time at 100.25, that is 750 ms. Rounding up avoids waking just before it.
    if (const std::lock_guard lock(_mutex); _open && !_outgoing.empty())
        next = std::min(next, QDeadlineTimer(qint64(std::ceil(1000 * std::clamp(_second + 1 - GetSeconds(), 0., 1.)))));
    next.isForever() ? _alarm.stop() : _alarm.start(int(next.remainingTime()));
}

// --- Joining and parting

void ServiceTransport::join() {
    if (!connect(GetServicePort()))
        return part();
    _joined = true;
    _complaints = 0;
    // The introduction goes first and the poll last, behind the registrations for its answers.
    std::vector<Outgoing> greeting{introduction()};
    for (const auto notification :
         {kProtocolNotificationStatus, kProtocolNotificationResponse, kProtocolNotificationDeviceClose})
        greeting.push_back({kProtocolTypeRegister, notification});
    if (_subscribedToCommands)
        greeting.push_back({kProtocolTypeRegister, kProtocolNotificationCommand});
    greeting.push_back(poll());

    const std::lock_guard lock(_mutex);
    // Goes ahead of what was posted before the connection stood, so that none of it precedes the
    // introduction.
    _outgoing.insert(_outgoing.begin(), greeting.begin(), greeting.end());
    _open = true;
}

// A host stays away: the service cuts its connection on purpose, and would take it for the next one that it starts.
void ServiceTransport::part() {
    // A failed try comes through here too, and then there are no devices to forget.
    if (std::exchange(_joined, false))
        _center.enqueue([this] { _center.forgetDevices(); });
    _nextTry = _center.identity().servedPath ? QDeadlineTimer(QDeadlineTimer::Forever)
                                             : QDeadlineTimer(GetWait(Wait::Reconnect));
    _received.clear();
    const std::lock_guard lock(_mutex);
    // Unsent packets are dropped, not kept for the next connection.
    _outgoing.clear();
    _open = false;
}

ServiceTransport::Outgoing ServiceTransport::introduction() const {
    const DeviceCenter::Identity self = _center.identity();
    const Protocol::Introduction introduction{
        self.servedPath ? Protocol::Introduction::pluginHost : Protocol::Introduction::client, GetProcessID(),
        std::string(self.process->view()), std::string(self.sourceName->view())};
    return {kProtocolTypeAck, kProtocolNotificationNone, introduction.payload()};
}

// Running hosts answer it with their status, the service with that of the other instruments.
ServiceTransport::Outgoing ServiceTransport::poll() {
    const auto command = make<Command>("poll");
    _center.stamp(*command);
    return {kProtocolTypeRelay, kProtocolNotificationCommand, toPayload(*command)};
}

void ServiceTransport::identityChanged() {
    if (_joined)
        return post(introduction());
    // A host that isn't joined yet does so at once. After it has parted, _nextTry is forever and
    // this is skipped.
    if (_center.identity().servedPath && !_nextTry.isForever()) {
        join();
        sendWhatMayLeave();
    }
}

void ServiceTransport::commandsWanted() {
    // Later calls change nothing. Before the connection stands the flag is enough, since join()
    // registers for commands when it is set.
    if (!std::exchange(_subscribedToCommands, true) && _joined)
        post({kProtocolTypeRegister, kProtocolNotificationCommand});
}

// --- Sending

void ServiceTransport::postStatus(DeviceRecord record) {
    post({kProtocolTypeRelay, kProtocolNotificationStatus, toPayload(record)});
}

void ServiceTransport::postClose(DeviceRecord record) {
    post({kProtocolTypeRelay, kProtocolNotificationDeviceClose, toPayload(record)});
}

void ServiceTransport::postCommand(Ref<const Command> command) {
    post({kProtocolTypeRelay, kProtocolNotificationCommand, toPayload(*command)});
}

void ServiceTransport::postResponse(Ref<const CommandResponse> response) {
    post({kProtocolTypeRelay, kProtocolNotificationResponse, toPayload(*response)});
}

void ServiceTransport::postMessage(const String* first, const String* second) {
    post({kProtocolTypeRelay, kProtocolNotificationMessage,
          encode(texts({std::string(view(first)), std::string(view(second))}).get())});
}

void ServiceTransport::post(Outgoing packet) {
    {
        const std::lock_guard lock(_mutex);
        _outgoing.push_back(std::move(packet));
    }
    // Takes the lock itself, hence the block above that gives it up first.
    sendWhatMayLeave();
    if (const std::lock_guard lock(_mutex); !_outgoing.empty())
        _center.wake(); // to set the alarm
}

// The service stops listening to a peer that sends too many commands in one second. So the next one waits for the next
// second, and everything else behind it.
void ServiceTransport::sendWhatMayLeave() {
    const std::lock_guard lock(_mutex);
    for (; _open && !_outgoing.empty(); _outgoing.pop_front()) {
        Outgoing& packet = _outgoing.front();
        if (packet.notification == kProtocolNotificationCommand) {
            // The whole second numbers the window, and a new number starts the count again.
            if (const auto now = std::uint64_t(GetSeconds()); std::exchange(_second, now) != now)
                _commandsThisSecond = 0;
            // Returning skips pop_front(), so the packet stays at the head and nothing overtakes
            // it.
            if (_commandsThisSecond == Protocol::commandsPerSecond)
                return;
            ++_commandsThisSecond;
        }
        Protocol::WriteToSocket(*this, Networking::Piece::of(std::move(packet.payload)), version, packet.type,
                                packet.notification, GetProcessID());
    }
}

void ServiceTransport::flush() {
    // Commands that the limit holds back stay in the queue and are not flushed.
    sendWhatMayLeave();
    Socket::flush(std::chrono::seconds(1));
}

// --- Receiving

void ServiceTransport::receive(const Protocol& packet) {
    // While limiting is on, packets gather in the queue. run() sends after it has read, so they
    // can leave in the round that ends it.
    if (packet.type() == kProtocolTypeRateLimitingOn || packet.type() == kProtocolTypeRateLimitingOff) {
        const std::lock_guard lock(_mutex);
        _open = packet.type() == kProtocolTypeRateLimitingOff;
    } else if (packet.type() == kProtocolTypeRelay && !deliver(packet.notification(), packet.payload()) &&
               _complaints < mostComplaints) {
        ++_complaints;
        YKLogWarning("A damaged packet of process %u was dropped.", packet.processId());
    }
}

// False only for a payload that can't be read; what isn't wanted here counts as fine. receive()
// calls this before it looks at the number of complaints, so delivery goes on when the warnings
// have stopped.
bool ServiceTransport::deliver(Protocol::Notification notification, std::span<const std::uint8_t> payload) {
    switch (notification) {
    case kProtocolNotificationStatus: {
        const auto record = recordFrom(payload);
        // Only a record that is no proxy releases the commands kept for its path.
        if (record && !record->proxy)
            instrumentIsServed(record->devicePath());
        if (record)
            _center.enqueue([this, record] { _center.applyStatus(*record); });
        return record.has_value();
    }
    case kProtocolNotificationDeviceClose: {
        const auto record = recordFrom(payload);
        if (record)
            _center.enqueue([this, record] { _center.applyClose(*record); });
        return record.has_value();
    }
    case kProtocolNotificationCommand: {
        // What came before a host's first status, the service keeps for it and sends again.
        if (!_subscribedToCommands || (_center.identity().servedPath && !_heardOwnStatus))
            return true;
        const auto command = commandFrom(payload);
        if (command)
            _center.enqueue([this, command] { _center.deliverCommand(*command); });
        return bool(command);
    }
    case kProtocolNotificationResponse: {
        // Without observers the response, which may be large, isn't even decoded.
        if (_center.responseObservers.empty())
            return true;
        const auto response = responseFrom(payload);
        if (response)
            _center.enqueue([this, response] { _center.deliverResponse(*response); });
        return bool(response);
    }
    default:
        return true;
    }
}

// --- First commands

void ServiceTransport::forward(Ref<const Command> command) {
    const Device* device = _center.deviceAt(command->devicePath.get());
    // Sent straight away only while nothing is kept, or it would overtake a command that still
    // waits.
    if (device && !device->record.proxy && _kept.empty())
        return postCommand(std::move(command));
    _kept.push_back({std::move(command), QDeadlineTimer(GetWait(Wait::Forward))});
    post(poll());
    // The alarm has to take in the new deadline.
    _center.wake();
}

void ServiceTransport::instrumentIsServed(const String* path) {
    // Once true it stays true, and deliver() then passes commands on to a host.
    _heardOwnStatus = _heardOwnStatus || equal(path, _center.identity().servedPath.get());
    const auto isForIt = [path](const Kept& kept) { return equal(kept.command->devicePath.get(), path); };
    for (const Kept& kept : _kept)
        if (isForIt(kept))
            postCommand(kept.command);
    std::erase_if(_kept, isForIt);
}

void ServiceTransport::expireKept() {
    // Stops at the first deadline still ahead, since later entries expire later. An expired
    // command is answered with timedOut instead of being dropped silently.
    for (; !_kept.empty() && _kept.front().deadline.hasExpired(); _kept.erase(_kept.begin())) {
        const auto response = make<CommandResponse>(*_kept.front().command);
        response->code = timedOut;
        postResponse(response);
    }
}

} // namespace corvane
