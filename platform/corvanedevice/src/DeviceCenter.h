#pragma once

#include "Command.h"
#include "Device.h"
#include "Transport.h"

#include <corvanedevice/devicecenter.h>

#include <QEventLoop>
#include <QObject>

#include <array>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

struct __YKDeviceCenter : corvane::Object {
    __YKDeviceCenter()
        : Object(corvane::Type::DeviceCenter, Life::Endless) {}
};

namespace corvane {

class WatchedPipe;

// Whom to tell, and about which instruments.
template<class Callback>
struct Observer {
    void* context = nullptr;
    Ref<const String> name; // null: all
    Callback callback = nullptr;
    bool ownCommandsToo = false;
    bool active = true;            // cleared when it is unregistered, also in the middle of a delivery
    std::set<const Device*> known; // the devices it has been told of and that have not gone since

    bool wants(const String* deviceName) const { return active && (!name || equal(name.get(), deviceName)); }
};

template<class Callback>
class ObserverList {
public:
    using Pointer = std::shared_ptr<Observer<Callback>>;

    Pointer add(void* context, const String* name, Callback callback, bool ownCommandsToo = false);
    void remove(void* context, const String* name);
    std::vector<Pointer> copy() const { return _observers; } // in order of registration
    bool empty() const { return _observers.empty(); }

private:
    std::vector<Pointer> _observers;
};

// The process's view of all instruments. What arrives waits in one queue and is delivered later, in order, on the
// thread that made the centre: whoever sends a command has its receipt in hand before the answer comes.
class DeviceCenter final : public __YKDeviceCenter {
public:
    static DeviceCenter& instance();

    // Any thread
    struct Identity {
        Ref<const String> process, sourceName;
        Ref<const String> servedPath; // null: a client
    };
    Identity identity();
    Transport& transport() { return *_transport; }
    void enqueue(std::function<void()> delivery);
    void wake(); // a pass of the run loop will follow
    void postStatus(DeviceRecord record);
    void postClose(DeviceRecord record);
    void postResponse(const CommandResponse& response);
    void stamp(Command& command); // with a receipt of its own
    void send(Command& command, const Device& device);
    void send(Command& command); // to everybody
    void stop();

    // The centre's thread
    void runOnce();
    void runUntilStopped();
    void applyStatus(DeviceRecord record);
    void applyClose(const DeviceRecord& record);
    void forgetDevices();
    void deliverCommand(const Command& command);
    void deliverResponse(const CommandResponse& response);

    void observeDevices(void* context, const String* name, YKDeviceCallback callback);
    ObserverList<YKDeviceCallback> deviceObservers;
    ObserverList<YKDeviceCommandCallback> commandObservers;
    ObserverList<YKDeviceCommandResponseCallback> responseObservers;

    const std::vector<Ref<Device>>& devices() const { return _devices; } // in order of appearance
    Device* deviceAt(const String* path) const;
    void setSourceName(const String* name);
    void setServedPath(const String* path);
    std::optional<std::array<double, 4>> screenColor; // of the last measuring command that told one

private:
    using DeviceObserver = ObserverList<YKDeviceCallback>::Pointer;

    DeviceCenter();
    ~DeviceCenter() override;
    void makeRoom();
    void askForHost(Device& proxy);
    DeviceRecord located(DeviceRecord record);
    std::function<void()> takeNext(std::uint64_t last);
    bool knows(const Device& device) const;
    void tell(const DeviceObserver& observer, const Ref<Device>& device, YKDeviceChangeFlags changes);
    static void call(const DeviceObserver& observer, Device& device, YKDeviceNotice notice,
                     YKDeviceChangeFlags changes);

    struct Waiting {
        std::uint64_t number;
        std::function<void()> delivery;
    };
    std::mutex _mutex; // guards the members up to the next blank line
    std::deque<Waiting> _queue;
    std::uint64_t _lastNumber = 0;
    std::uint64_t _lastTicket = 0;
    bool _awake = false;
    Ref<const String> _sourceName;
    Ref<const String> _servedPath;

    const Ref<const String> _process;
    QObject _anchor; // lives on the centre's thread
    std::vector<Ref<Device>> _devices;
    QEventLoop* _loop = nullptr;
    std::unique_ptr<Transport> _transport;
    std::vector<std::unique_ptr<WatchedPipe>> _monitorPipes;
};

} // namespace corvane
