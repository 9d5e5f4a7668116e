#include "DevicePluginInstance.h"

#include "DeviceClient.h"
#include "DevicePluginHandler.h"

#include "framework/DeviceCenter.h"
#include "framework/GlobalLock.h"
#include "framework/Vocabulary.h"

#include <QCoreApplication>
#include <QFile>

using namespace CorvaneDevice;

namespace {

constexpr std::chrono::milliseconds moment(50);
constexpr std::size_t mostWaiting = 64;

void refuse(const Command& command) {
    MutableResponse response(command);
    response.setCode(ErrorDeviceNotAvailable);
    response.send();
}

void forward(const Command& command) {
    YKDeviceCenterForwardCommand(DeviceCenter::sharedDeviceCenter().get(), command.get());
}

} // namespace

DevicePluginInstance::DevicePluginInstance(DevicePluginHandler& handler, YKHardwareDeviceRef hardware)
    : _handler(handler)
    , _path(textOf(YKHardwareDeviceGetPath(hardware)))
    , _name(textOf(YKHardwareDeviceGetName(hardware))) {
    const bool isDisplay = YKEqual(YKHardwareDeviceGetDeviceClass(hardware), kYKHardwareDeviceClassDisplay);
    YKDeviceSetIsProxy(_proxy.get(), true);
    _proxy.setName(handler.entry().deviceName);
    _proxy.setAvailable(false);
    _proxy.setAttributeForKey(isDisplay ? _name : handler.entry().displayName, DevicePluginAttributeDisplayName);
    _proxy.setAttributeForKey(_path, DevicePluginAttributeDevicePath);
    _timer.setSingleShot(true);
    _timer.callOnTimeout([this] { (this->*_next)(); });
}

void DevicePluginInstance::after(std::chrono::milliseconds pause, Step step) {
    _next = step;
    _timer.start(pause);
}

// --- The proxy

void DevicePluginInstance::sendStatusIfProxy() {
    if (_state == State::Proxy)
        postDeviceStatus();
}

void DevicePluginInstance::postDeviceStatus() {
    const auto pool = adopt(YKAutoreleasePoolCreate());
    YKDeviceSetAttributeForKey(_proxy.get(), kYKDeviceLastLaunchErrorCode, YKNumberWithInteger(_lastLaunchErrorCode));
    _proxy.postStatus();
}

void DevicePluginInstance::postDeviceClose() const {
    MutableDevice gone;
    gone.setName(_proxy.name());
    gone.setAttributeForKey(_path, DevicePluginAttributeDevicePath);
    gone.postClose();
}

void DevicePluginInstance::notify(const char* text) const {
    const std::string notifier =
        textOf(adopt(YKFrameworkCopyBundlePath()).get()) + "/Resources/Corvane Device Services";
    if (QFile::exists(QFile::decodeName(notifier.c_str())))
        _handler.children().start({notifier, {notifier, "Corvane Device Service", _name, text}});
}

// --- Clients

// A host hears the commands that come after its first status. Those before it are kept for it: none is lost, and none
// carried out twice.
void DevicePluginInstance::processCommandIfNeeded(const Command& command) {
    const std::string name = command.name();
    if (name == "__PROXY__")
        return;
    const Receipt receipt = command.receipt();
    YKLogDebug("[DevicePluginInstance] {%p} - '%s' cmd came in from %s\n", static_cast<void*>(this), name.c_str(),
               receipt.source().c_str());
    _clients.insert(receipt.processIdentifier());
    if (_state != State::Served && name != DevicePluginCommandUnproxy) {
        if (_waiting.size() == mostWaiting)
            return refuse(command);
        if (_state == State::Launched)
            forward(command);
        else
            _waiting.push_back(command.copy());
    }
    if (_state == State::Proxy)
        launch();
}

// The host may be in the middle of loading firmware for that client: it gets the time to finish.
void DevicePluginInstance::removeClient(const std::string& uniqueIdentifier) {
    if (!_clients.erase(uniqueIdentifier) || !_clients.empty())
        return;
    YKLogInfo("[DevicePluginInstance] {%p} - connected clients is empty, need to shut down instance for device {%s}\n",
              static_cast<void*>(this), _path.c_str());
    if (_state != State::Proxy)
        forceShutDownOfPluginInstance(Wait::Hung);
    postDeviceStatus();
}

// --- Starting the host. It takes seconds, in which the service goes on with its other work.

void DevicePluginInstance::launch() {
    _state = State::Launching;
    if (_handler.children().hasHostFor(_path)) // the last one has the instrument open until it has ended
        return after(moment, &DevicePluginInstance::launch);
    const pid_t host = _handler.children().start({
        .program = QFile::encodeName(QCoreApplication::applicationFilePath()).toStdString(),
        .arguments = {_name, "-plugin", _handler.bundlePath(), "-device", _path},
        .instrument = _path,
        .ended = [&handler = _handler, path = _path](pid_t ended) { handler.hostEnded(path, ended); },
    });
    if (host == ChildProcesses::noProcess) {
        YKLogError("[DevicePluginInstance] {%p} - fork failed\n", static_cast<void*>(this));
        return launchFailed(ErrorNoProcess);
    }
    if (host == ChildProcesses::notPermitted) {
        launchFailed(ErrorNoProcess);
        return after(GetWait(Wait::Restart), &DevicePluginInstance::launchOncePermitted);
    }
    _host = host;
    _attachmentLimit.setRemainingTime(GetWait(Wait::Launch) + GetWait(Wait::Attach));
    _steady.setRemainingTime(GetWait(Wait::Launch) + GetWait(Wait::Steady));
    after(GetWait(Wait::Launch), &DevicePluginInstance::awaitAttachment);
}

// Clients ask for an instrument once, or starts that fail would never end. So this is for those who have asked.
void DevicePluginInstance::launchOncePermitted() {
    if (_clients.empty())
        return;
    if (ChildProcesses::mayStart())
        launch();
    else
        after(GetWait(Wait::Restart), &DevicePluginInstance::launchOncePermitted);
}

// The host holds the lock of its path while it opens the instrument. One that is slow to start takes it late.
void DevicePluginInstance::awaitAttachment() {
    if (!yk::GlobalLock(_path, yk::GlobalLock::Patience::None).obtained()) {
        if (_attachmentLimit.hasExpired())
            return launchFailed(ErrorNoHardware);
        _steady.setRemainingTime(GetWait(Wait::Steady));
    } else if (_steady.hasExpired()) {
        return launchSucceeded();
    }
    after(moment, &DevicePluginInstance::awaitAttachment);
}

void DevicePluginInstance::launchSucceeded() {
    YKLogInfo("[DevicePluginInstance] {%p} - child is done starting up\n", static_cast<void*>(this));
    _state = State::Launched;
    _lastLaunchErrorCode = 0;
    for (const Command& command : std::exchange(_waiting, {}))
        forward(command);
    after(GetWait(Wait::Hung), &DevicePluginInstance::giveUpHost);
}

void DevicePluginInstance::launchFailed(YKError code) {
    YKLogError("[DevicePluginInstance] {%p} - child is NOT running\n", static_cast<void*>(this));
    _lastLaunchErrorCode = code;
    postDeviceStatus();
    dismissHost(Wait::Leave);
}

// --- Watching it

// Anybody can call himself the host of an instrument.
void DevicePluginInstance::setConnection(DeviceClient& connection) {
    if (_host == 0 || connection.peer().processId != _host || _connection)
        return;
    _connection = &connection;
    connection.allowToBeBusy(); // a hung one is found by asking
}

void DevicePluginInstance::hostToldStatus(const Device& device) {
    const std::string teller = device.attributeForKey(DevicePluginAttributeDeviceProcessPID);
    if (_host == 0 || (!teller.empty() && teller != std::to_string(_host))) // the last words of an earlier one
        return;
    if (_state == State::Launching)
        launchSucceeded();
    _state = State::Served;
    after(GetWait(Wait::Quiet), &DevicePluginInstance::askForLifeSign);
}

void DevicePluginInstance::askForLifeSign() {
    _proxy.sendCommand(Command(DevicePluginCommandStatus));
    after(GetWait(Wait::Hung), &DevicePluginInstance::giveUpHost);
}

void DevicePluginInstance::giveUpHost() {
    YKLogError("[DevicePluginInstance] {%p} - the host of %s doesn't answer\n", static_cast<void*>(this),
               _path.c_str());
    _handler.hostWasLost(*this);
}

void DevicePluginInstance::connectionWasLost() {
    _connection = nullptr;
    if (isServed())
        _handler.hostWasLost(*this);
    else
        launchFailed(ErrorNoHardware);
}

// Where there is a connection, its end tells the same, and after the host's last packets.
void DevicePluginInstance::hostEnded(pid_t host) {
    if (host == _host && !_connection)
        connectionWasLost();
}

// --- Ending it

void DevicePluginInstance::forceShutDownOfPluginInstance(Wait patience) {
    dismissHost(patience);
    postDeviceClose();
}

void DevicePluginInstance::dismissHost(Wait patience) {
    _timer.stop();
    _state = State::Proxy;
    if (_connection)
        std::exchange(_connection, nullptr)->disconnect();
    _handler.children().dismiss(std::exchange(_host, 0), GetWait(patience));
    for (const Command& command : std::exchange(_waiting, {}))
        refuse(command);
}
