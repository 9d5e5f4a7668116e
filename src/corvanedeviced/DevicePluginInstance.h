#pragma once

#include "ChildProcesses.h"

#include "framework/Device.h"

#include <corvanedevice/service.h>

#include <QDeadlineTimer>

#include <set>

class DeviceClient;
class DevicePluginHandler;

// One instrument that is plugged in. The service stands in for it with a proxy's record until a client sends it a
// command; from then until the last of its clients has gone, a host process with its plug-in serves it.
class DevicePluginInstance {
public:
    DevicePluginInstance(DevicePluginHandler& handler, YKHardwareDeviceRef hardware);

    const std::string& path() const { return _path; }
    const std::string& name() const { return _name; }
    bool isServed() const { return _state == State::Served; }

    void sendStatusIfProxy();
    void processCommandIfNeeded(const CorvaneDevice::Command& command);
    void removeClient(const std::string& uniqueIdentifier);
    void forceShutDownOfPluginInstance(CorvaneDevice::Wait patience = CorvaneDevice::Wait::Leave);

    // --- News of the host
    void setConnection(DeviceClient& connection);
    bool usesConnection(const DeviceClient& connection) const { return _connection == &connection; }
    void connectionWasLost(); // may destroy the instance
    void hostToldStatus(const CorvaneDevice::Device& device);
    void hostEnded(pid_t host);

    void showConnectNotification() const { notify("Device Connected"); }
    void showDisconnectNotification() const { notify("Device Disconnected"); }

private:
    enum class State {
        Proxy,
        Launching, // commands wait here
        Launched,  // the host lives but hasn't told its status: they wait in the device centre
        Served,
    };
    using Step = void (DevicePluginInstance::*)();

    void launch();
    void launchOncePermitted();
    void awaitAttachment();
    void launchSucceeded();
    void launchFailed(YKError code);
    void askForLifeSign();
    void giveUpHost();
    void dismissHost(CorvaneDevice::Wait patience);
    void after(std::chrono::milliseconds pause, Step step);
    void postDeviceStatus();
    void postDeviceClose() const;
    void notify(const char* text) const;

    DevicePluginHandler& _handler;
    const std::string _path, _name;
    CorvaneDevice::MutableDevice _proxy;
    State _state = State::Proxy;
    YKError _lastLaunchErrorCode = 0;
    pid_t _host = 0;
    DeviceClient* _connection = nullptr;
    std::set<std::string> _clients; // the process identifiers of their receipts
    std::vector<CorvaneDevice::Command> _waiting;
    QDeadlineTimer _attachmentLimit, _steady;
    QTimer _timer; // until the next step
    Step _next = nullptr;
};
