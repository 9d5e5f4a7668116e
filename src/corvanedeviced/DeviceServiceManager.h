#pragma once

#include "BonjourService.h"
#include "DevicePluginHandler.h"
#include "PowerNotificationWatcher.h"

#include "framework/DeviceCenter.h"

// Brings the instruments that are plugged in together with the plug-ins that are installed, and the clients' commands
// to them. Everything here happens on the main run loop.
class DeviceServiceManager final : private IDevicePluginHandler,
                                   private CorvaneDevice::ICommandObserver,
                                   private CorvaneDevice::IDeviceObserver {
public:
    using IsConnected = std::function<bool(const std::string& client)>;

    explicit DeviceServiceManager(IsConnected isConnected);
    void start();
    void stop();

    void pluginSocketConnected(DeviceClient& connection);
    void pluginSocketDisconnected(const DeviceClient& connection);
    void clientSocketDisconnected(const std::string& uniqueIdentifier);

private:
    void load();
    void loadPluginAndMatchingArrayWithInfo(YKLibraryRef bundle, YKArrayRef criteria,
                                            const CorvaneDevice::DeviceEntry& entry);
    void powerNotificationCallback(PowerNotificationEvent event);
    void prepareForSuspend();
    void prepareForResume();

    void didAttach(YKHardwareDeviceRef hardware);
    void didDetach(YKHardwareDeviceRef hardware);
    void tryToBringCrashedPluginBackUp(const std::string& path);
    DevicePluginHandler* findPluginHandlerForHardware(YKHardwareDeviceRef hardware) const;
    DevicePluginInstance* instanceAt(const std::string& path) const;
    std::vector<DevicePluginInstance*> instances() const;

    ChildProcesses& children() override { return _children; }
    void devicePluginHandlerLostInstance(const std::string& path) override;
    void didReceiveCommand(const CorvaneDevice::Command& command) override;
    void deviceDidChange(const CorvaneDevice::Device& device) override;

    const IsConnected _isConnected;
    const CorvaneDevice::Object<YKHardwareManagerRef> _hardwareManager;
    BonjourService _advertisement;
    PowerNotificationWatcher _powerWatcher;
    CorvaneDevice::SignalWatch _termination;
    ChildProcesses _children;
    std::vector<std::unique_ptr<DevicePluginHandler>> _handlers; // the first that fits serves an instrument
    QTimer _resumeTimer;
};
