#include "DeviceCenter.h"

#include "Autorelease.h"
#include "LocalTransport.h"
#include "ScreenProbe.h"
#include "ServiceTransport.h"
#include "WatchedPipe.h"

#include <corvanedevice/corvanedevice.h>
#include <simulation/world.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QThread>
#include <QUuid>

#include <clocale>

namespace corvane {

// --- Observers

template<class Callback>
auto ObserverList<Callback>::add(void* context, const String* name, Callback callback, bool ownCommandsToo) -> Pointer {
    auto observer = std::make_shared<Observer<Callback>>();
    observer->context = context;
    observer->name = Ref<const String>(name);
    observer->callback = callback;
    observer->ownCommandsToo = ownCommandsToo;
    _observers.push_back(observer);
    return observer;
}

template<class Callback>
void ObserverList<Callback>::remove(void* context, const String* name) {
    const auto found = std::find_if(_observers.begin(), _observers.end(), [&](const Pointer& observer) {
        return observer->context == context && equal(observer->name.get(), name);
    });
    if (found == _observers.end())
        return;
    (*found)->active = false;
    _observers.erase(found);
}

// --- Making the centre

namespace {

// The centre needs an event loop's application object; a service process may have none.
void ensureApplication() {
    if (QCoreApplication::instance())
        return;
    static int count = 1;
    static char name[] = "corvanedevice";
    static char* arguments[] = {name, nullptr};
    new QCoreApplication(count, arguments);
    std::setlocale(LC_NUMERIC, "C"); // the object took the user's; instruments' libraries print and read with points
}

std::string programName() {
    return QFileInfo(QCoreApplication::applicationFilePath()).fileName().toStdString();
}

} // namespace

DeviceCenter& DeviceCenter::instance() {
    // Never torn down: observers unregister while the program's statics go.
    static DeviceCenter& center = (ensureApplication(), *new DeviceCenter);
    return center;
}

DeviceCenter::DeviceCenter()
    : _sourceName(text(programName()))
    , _process(text(QUuid::createUuid().toString(QUuid::WithoutBraces).toStdString())) {
    const bool partOfService = __YKDeviceGetIsRunningYKDD(_sourceName.get());
    if (simulation::world().settings.local && !partOfService)
        _transport = std::make_unique<LocalTransport>(*this);
    else
        _transport = std::make_unique<ServiceTransport>(*this);
    // Simulated monitors are where their screens are, wherever the instruments are.
    if (!partOfService)
        for (const auto& [name, monitor] : simulation::world().monitors())
            _monitorPipes.push_back(std::make_unique<WatchedPipe>(
                name, [monitor = monitor](const std::string& line) { monitor->operate(line); }, [this] { runOnce(); }));
    wake();
}

DeviceCenter::~DeviceCenter() = default;

DeviceCenter::Identity DeviceCenter::identity() {
    const std::lock_guard lock(_mutex);
    return {_process, _sourceName, _servedPath};
}

void DeviceCenter::setSourceName(const String* name) {
    {
        const std::lock_guard lock(_mutex);
        _sourceName = Ref<const String>(name);
    }
    _transport->identityChanged();
}

void DeviceCenter::setServedPath(const String* path) {
    {
        const std::lock_guard lock(_mutex);
        _servedPath = Ref<const String>(path);
    }
    setSourceName(path);
}

// --- The queue

void DeviceCenter::enqueue(std::function<void()> delivery) {
    {
        const std::lock_guard lock(_mutex);
        _queue.push_back({++_lastNumber, std::move(delivery)});
    }
    wake();
}

void DeviceCenter::wake() {
    {
        const std::lock_guard lock(_mutex);
        if (std::exchange(_awake, true))
            return;
    }
    QMetaObject::invokeMethod(&_anchor, [this] { runOnce(); }, Qt::QueuedConnection);
}

std::function<void()> DeviceCenter::takeNext(std::uint64_t last) {
    const std::lock_guard lock(_mutex);
    if (_queue.empty() || _queue.front().number > last)
        return {};
    auto delivery = std::move(_queue.front().delivery);
    _queue.pop_front();
    return delivery;
}

// An event leaves the queue before it is delivered. An observer may therefore run the loop itself, by this call or by
// a message box, and what waits behind its event goes on being delivered.
void DeviceCenter::runOnce() {
    if (QThread::currentThread() != _anchor.thread())
        return _transport->flush();
    for (const auto& pipe : _monitorPipes)
        pipe->read();
    {
        const std::lock_guard lock(_mutex);
        _awake = true; // what arrives now is delivered by this pass
    }
    _transport->run();
    std::uint64_t last;
    {
        const std::lock_guard lock(_mutex);
        _awake = false;
        last = _lastNumber;
    }
    while (const auto delivery = takeNext(last)) {
        if (std::unique_lock lock(_mutex); !_queue.empty()) {
            lock.unlock();
            wake();
        }
        const auto pool = make<AutoreleasePool>();
        delivery();
    }
}

void DeviceCenter::runUntilStopped() {
    QEventLoop loop;
    QEventLoop* outer = std::exchange(_loop, &loop);
    loop.exec();
    _loop = outer;
}

void DeviceCenter::stop() {
    QMetaObject::invokeMethod(
        &_anchor,
        [this] {
            if (_loop)
                _loop->quit();
        },
        Qt::QueuedConnection);
}

// --- Sending

// A record that names no path lies where this process said that it serves.
DeviceRecord DeviceCenter::located(DeviceRecord record) {
    const std::lock_guard lock(_mutex);
    if (!record.path)
        record.path = _servedPath;
    return record;
}

// An instrument's own library or plug-in doesn't know that it is simulated: its users must.
static void tellIfSimulated(DeviceRecord& record) {
    constexpr std::string_view mark = " (simulated)";
    const std::string_view name = view(asString(record.attributes->value("DisplayName")));
    if (!name.empty() && !name.ends_with(mark) && view(record.devicePath()).starts_with("sim:"))
        record.attributes->set(text("DisplayName").get(), text(std::string(name) += mark).get());
}

void DeviceCenter::postStatus(DeviceRecord record) {
    record = located(std::move(record));
    tellIfSimulated(record);
    _transport->postStatus(std::move(record));
}

void DeviceCenter::postClose(DeviceRecord record) {
    _transport->postClose(located(std::move(record)));
}

void DeviceCenter::postResponse(const CommandResponse& response) {
    _transport->postResponse(response.duplicate());
}

// A command that came from another process is answered under that process's receipt, whoever passes it on.
void DeviceCenter::stamp(Command& command) {
    if (!command.receipt->ticket->view().empty() && !equal(command.receipt->process.get(), _process.get()))
        return;
    auto receipt = make<Receipt>();
    receipt->process = _process;
    receipt->context = command.receipt->context;
    const std::lock_guard lock(_mutex);
    receipt->source = _sourceName;
    receipt->ticket = text(std::to_string(++_lastTicket));
    command.receipt = receipt;
}

void DeviceCenter::send(Command& command, const Device& device) {
    command.deviceName = Ref<const String>(YKDeviceGetName(&device));
    command.devicePath = Ref<const String>(YKDeviceGetPath(&device));
    stamp(command);
    const auto sent = command.duplicate();
    bool ownInstrument;
    {
        const std::lock_guard lock(_mutex);
        ownInstrument = _servedPath && equal(_servedPath.get(), command.devicePath.get());
    }
    if (ownInstrument)
        return deliverCommand(*sent); // an instrument's host talking to itself relies on being heard at once
    if (equal(sent->name.get(), kYKDeviceCommandMeasure))
        addScreenColor(*sent);
    _transport->postCommand(sent);
}

void DeviceCenter::send(Command& command) {
    stamp(command);
    _transport->postCommand(command.duplicate());
}

// The service only stands in for an instrument until somebody sends it a command, and nobody sends commands to a
// stand-in. So whoever observes the instrument by its name asks for it.
void DeviceCenter::askForHost(Device& proxy) {
    const auto namesIt = [&](const auto& observer) { return equal(observer->name.get(), proxy.record.name.get()); };
    if (std::ranges::any_of(deviceObservers.copy(), namesIt) && !std::exchange(proxy.hostAskedFor, true))
        send(*make<Command>("__Unproxy__"), proxy);
}

// --- Delivering

bool DeviceCenter::knows(const Device& device) const {
    return std::any_of(_devices.begin(), _devices.end(), [&](const auto& known) { return known.get() == &device; });
}

// An observer that runs the loop itself hears of other changes meanwhile; its own are still there afterwards.
void DeviceCenter::call(const DeviceObserver& observer, Device& device, YKDeviceNotice notice,
                        YKDeviceChangeFlags changes) {
    const YKDeviceChangeFlags before = std::exchange(device.changes, changes);
    observer->callback(observer->context, &device, notice);
    device.changes = before;
}

// Whoever hears of a device for the first time is told that it appeared, then everything that is set.
void DeviceCenter::tell(const DeviceObserver& observer, const Ref<Device>& device, YKDeviceChangeFlags changes) {
    const auto listening = [&] { return observer->wants(device->record.name.get()) && knows(*device); };
    if (!listening())
        return;
    if (observer->known.insert(device.get()).second) {
        call(observer, *device, YKDeviceAppeared, 0);
        if (!device->record.available || !listening())
            return;
        changes = corvane::changes({}, device->record);
    }
    call(observer, *device, YKDeviceChanged, changes);
}

void DeviceCenter::observeDevices(void* context, const String* name, YKDeviceCallback callback) {
    const auto observer = deviceObservers.add(context, name, callback);
    for (const Ref<Device>& device : _devices)
        if (device->record.proxy && equal(name, device->record.name.get())) {
            device->hostAskedFor = false; // a start that failed gets another chance
            askForHost(*device);
        }
    enqueue([this, observer] {
        for (const auto devices = _devices; const Ref<Device>& device : devices)
            if (!observer->known.contains(device.get()))
                tell(observer, device, 0);
    });
}

Device* DeviceCenter::deviceAt(const String* path) const {
    for (const Ref<Device>& device : _devices)
        if (equal(device->record.devicePath(), path))
            return device.get();
    return nullptr;
}

// Any process can publish records. Of too many, those go first that name no hardware.
void DeviceCenter::makeRoom() {
    constexpr std::size_t mostDevices = 256;
    if (_devices.size() < mostDevices)
        return;
    const auto madeUp = std::ranges::find_if(
        _devices, [](const auto& device) { return !__YKDeviceGetIsRunningYKDD(device->record.devicePath()); });
    applyClose((madeUp == _devices.end() ? _devices.back() : *madeUp)->snapshot());
}

void DeviceCenter::applyStatus(DeviceRecord record) {
    if (!record.devicePath() || !record.name) {
        YKLogWarning("A status without device name or path was dropped.");
        return;
    }
    if (!deviceAt(record.devicePath()))
        makeRoom();
    Ref<Device> device(deviceAt(record.devicePath()));
    if (!device) {
        device = make<Device>();
        _devices.push_back(device);
    }
    const YKDeviceChangeFlags changes = corvane::changes(device->record, record);
    {
        const std::lock_guard lock(device->mutex);
        device->record = std::move(record);
    }
    if (device->record.proxy)
        askForHost(*device);
    else
        device->hostAskedFor = false;
    for (const auto& observer : deviceObservers.copy())
        tell(observer, device, changes);
}

void DeviceCenter::applyClose(const DeviceRecord& record) {
    const Ref<Device> device(deviceAt(record.devicePath()));
    if (!device)
        return;
    std::erase_if(_devices, [&](const auto& known) { return known.get() == device.get(); });
    for (const auto& observer : deviceObservers.copy())
        if (observer->known.erase(device.get()) && observer->active)
            call(observer, *device, YKDeviceGone, 0);
}

void DeviceCenter::forgetDevices() {
    for (const auto devices = _devices; const Ref<Device>& device : devices)
        if (knows(*device))
            applyClose(device->snapshot());
}

void DeviceCenter::deliverCommand(const Command& command) {
    if (const auto color = screenColorOf(command))
        screenColor = color;
    const bool own = equal(command.receipt->process.get(), _process.get());
    // A command to no device in particular is for every observer.
    for (const auto& observer : commandObservers.copy())
        if (observer->wants(command.deviceName ? command.deviceName.get() : observer->name.get()) &&
            (observer->ownCommandsToo || !own))
            observer->callback(observer->context, &command);
}

void DeviceCenter::deliverResponse(const CommandResponse& response) {
    for (const auto& observer : responseObservers.copy())
        if (observer->wants(response.command->deviceName.get()))
            observer->callback(observer->context, &response);
}

} // namespace corvane

// --- The public calls

using namespace corvane;

YKDeviceCenterRef YKDeviceCenterGetDistributedCenter() {
    return &DeviceCenter::instance();
}

YKStringRef YKDeviceCenterGetVersion(YKDeviceCenterRef center) {
    return center ? YKConstStringCreateWithCString(FRAMEWORK_VERSION) : nullptr;
}

void YKDeviceCenterRegisterSourceName(YKDeviceCenterRef center, YKStringRef name) {
    if (center && name)
        DeviceCenter::instance().setSourceName(name);
}

void YKDeviceCenterRegisterSourceNameAsServer(YKDeviceCenterRef center, YKStringRef devicePath) {
    if (center && devicePath)
        DeviceCenter::instance().setServedPath(devicePath);
}

void YKDeviceCenterRegisterDeviceObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                          YKDeviceCallback callback) {
    if (center && callback)
        DeviceCenter::instance().observeDevices(context, name, callback);
}

void YKDeviceCenterUnregisterDeviceObserver(YKDeviceCenterRef center, void* context, YKStringRef name) {
    if (center)
        DeviceCenter::instance().deviceObservers.remove(context, name);
}

void YKDeviceCenterRegisterCommandResponseObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                                   YKDeviceCommandResponseCallback callback, bool) {
    if (center && callback)
        DeviceCenter::instance().responseObservers.add(context, name, callback);
}

void YKDeviceCenterUnregisterCommandResponseObserver(YKDeviceCenterRef center, void* context, YKStringRef name) {
    if (center)
        DeviceCenter::instance().responseObservers.remove(context, name);
}

void YKDeviceCenterRegisterCommandObserver(YKDeviceCenterRef center, void* context, YKStringRef name,
                                           YKDeviceCommandCallback callback, bool ownCommandsToo) {
    if (!center || !callback)
        return;
    DeviceCenter::instance().commandObservers.add(context, name, callback, ownCommandsToo);
    DeviceCenter::instance().transport().commandsWanted();
}

void YKDeviceCenterUnregisterCommandObserver(YKDeviceCenterRef center, void* context, YKStringRef name) {
    if (center)
        DeviceCenter::instance().commandObservers.remove(context, name);
}

YKDeviceRef YKDeviceCenterGetDeviceByPath(YKDeviceCenterRef center, YKStringRef path) {
    return center && path ? DeviceCenter::instance().deviceAt(path) : nullptr;
}

YKDeviceRef YKDeviceCenterGetDeviceByName(YKDeviceCenterRef center, YKStringRef name) {
    if (center && name)
        for (const auto& device : DeviceCenter::instance().devices())
            if (equal(device->record.name.get(), name))
                return device.get();
    return nullptr;
}

YKArrayRef YKDeviceCenterCopyDevicesWithName(YKDeviceCenterRef center, YKStringRef name) {
    auto array = make<Array>();
    if (center && name)
        for (const auto& device : DeviceCenter::instance().devices())
            if (equal(device->record.name.get(), name))
                array->values.push_back(device);
    return array.detach();
}

void YKDeviceCenterSendCommand(YKDeviceCenterRef center, YKDeviceCommandRef command) {
    if (center && command)
        DeviceCenter::instance().send(*edit(command));
}

void YKDeviceCenterForwardCommand(YKDeviceCenterRef center, YKDeviceCommandRef command) {
    if (center && command)
        DeviceCenter::instance().transport().forward(command->duplicate());
}

void YKDeviceCenterPostSimpleMessage(YKDeviceCenterRef center, YKStringRef first, YKStringRef second) {
    if (center)
        DeviceCenter::instance().transport().postMessage(first, second);
}

void YKDeviceCenterHoldPosts(YKDeviceCenterRef center) {
    if (center)
        DeviceCenter::instance().transport().hold();
}

void YKDeviceCenterFlush(YKDeviceCenterRef center) {
    if (center)
        DeviceCenter::instance().transport().flush();
}

void YKDeviceCenterRunLoopOnce(YKDeviceCenterRef center) {
    if (center)
        DeviceCenter::instance().runOnce();
}

void YKDeviceCenterRunLoop(YKDeviceCenterRef center) {
    if (center)
        DeviceCenter::instance().runUntilStopped();
}

void YKDeviceCenterStopRunLoop(YKDeviceCenterRef center) {
    if (center)
        DeviceCenter::instance().stop();
}

bool YKSimulationGetScreenColor(double color[4]) {
    const auto& known = DeviceCenter::instance().screenColor;
    if (!known || !color)
        return false;
    std::copy(known->begin(), known->end(), color);
    return true;
}
