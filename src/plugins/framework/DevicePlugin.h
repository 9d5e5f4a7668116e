#pragma once

#include "DeviceCenter.h"
#include "DeviceEntry.h"
#include "RefCountable.h"
#include "Vocabulary.h"

#include <memory>

class QTimer;

namespace CorvaneDevice {

class SignalWatch;

enum DevicePluginConnectResult : std::int32_t {
    DevicePluginConnectSuccess = 0,
    DevicePluginConnectNotFound = 1,
    DevicePluginConnectFailure = 2,
    DevicePluginConnectRetry = 3, // busy: one more try after a pause
};

// One process serves one instrument. This class publishes it, answers the commands that all instruments know, honours a
// client's lock, and ends the process when instrument or service go. A bundle derives one class from it, which says how
// its instrument is opened and measures, and names that class in DEVICE_PLUGIN_EXPORTS.
//
// All of it runs on the main thread; threads of an SDK come there by performOnMainThread.
class DevicePlugin : public ICommandObserver, public RefCountable {
public:
    DevicePlugin(YKStringRef devicePath, YKStringRef bundlePath); // without them it only tells its info

    // --- Life (DevicePlugin.cpp)
    void start(); // serves until the process ends
    bool startWithoutRunLoop();
    void stop();
    int exitCode() const { return _exitCode; }
    YKDictionaryRef copyDeviceInfo() const { return static_cast<YKDictionaryRef>(YKRetain(_info.get())); }

    // --- Commands (DevicePluginCommands.cpp)
    void didReceiveCommand(const Command& command) override;

protected:
    ~DevicePlugin() override;

    // --- What a bundle's class says
    virtual std::string displayName() { return _entry.displayName; }
    virtual Error sdkError2Error(int) { return ErrorUnknown; }
    virtual std::string sdkGetLastError() { return "<No error string, see YKError for the meaning of this error>"; }
    virtual DevicePluginConnectResult connect() { return DevicePluginConnectFailure; }
    virtual bool disconnect() { return false; } // false: the instrument stays open, and is served on
    virtual Error calibrate() { return ErrorNotImplemented; }
    virtual Error measure(MutableMeasurementSet&) { return ErrorNotImplemented; }
    virtual Error setMode(const std::string&) { return ErrorNotImplemented; }
    virtual bool wantsAdvancedMeasurements() { return false; }
    virtual void advancedMeasure(const Command&) {} // answers by itself, later or several times
    virtual bool canMeasureIfNotCalibrated() { return false; }
    virtual void clearCalibration() {}
    virtual bool processCommand(const Command&, MutableResponse&) { return false; } // false: unknown
    virtual bool wantsPolling() { return false; }
    virtual void didPoll() {}
    virtual void didStart() {}
    virtual void didStop() {}
    virtual bool getPluginHandlesDisconnection() { return _entry.handlesDisconnection; }
    virtual double timeoutForLockInSeconds() { return 30; }
    virtual void die_a_QuickDeath();
    virtual void hardwareWasMatched(YKHardwareDeviceRef hardware);
    virtual void hardwareWasRemoved(YKHardwareDeviceRef hardware);

    // --- What it may use
    MutableDevice& device() { return _device; }
    const DeviceEntry& deviceEntry() const { return _entry; }
    const std::string& deviceName() const { return _entry.deviceName; }
    const std::string& devicePath() const { return _devicePath; }
    std::string serviceVersion() const;
    // Whether the path by which an SDK knows an instrument is the beginning of this one's. Port 1 is not port 10.
    bool isOwnInstrument(const std::string& sdkPath) const;
    void announceStatus();
    // Has clients see the instrument leave, until it is attached the next time. It is served on.
    void fakeHardwareDetach();
    void logIfError(const char* context, int error);

    void registerCommand(const std::string& name);
    void registerCommandArgument(const std::string& command, const std::string& argument);
    bool autoCalibratesOnButtonPress() const { return _autoCalibrates; }
    void setAutoCalibrateOnButtonPress(bool automatic);
    Command ownCommand(const std::string& name) const; // addressed to this instrument
    void hardwareInitiatedMeasurementCommand();
    void hardwareInitiatedCalibrateCommand();
    void softwareInitiatedMeasurementCommand(const Command& command); // dispatched before the call returns

private:
    bool findEntry();
    void installRunLoopSignalHandler();
    void watchParent();
    void registerIfNeeded();
    bool isOwnHardware(YKHardwareDeviceRef hardware) const;
    void didAttach();
    DevicePluginConnectResult connectInTurn(DevicePluginConnectResult failure, const char* attempt);
    void didDetach();
    bool TestAndSetDying();
    void ResetDying();
    bool IsDying() const { return _dying; }
    void exitDeviceService(int code);
    bool deviceExistsAndIsStillPluggedIn() const;
    void beginPolling();
    void stopPolling();

    // A handler says whether its response is to be posted.
    enum class Reply { Post, None };
    void registerDefaultCommands();
    Reply handle(const Command& command, MutableResponse& response);
    Reply handleLock(const Command& command, MutableResponse& response);
    Reply handleUnlock(const Command& command, MutableResponse& response);
    Reply handleClearCalibration(const Command& command, MutableResponse& response);
    Reply handleGetCommands(const Command& command, MutableResponse& response);
    Reply handleStatus(const Command&, MutableResponse&) { return Reply::None; }
    Reply handleQuit(const Command&, MutableResponse&) { return Reply::Post; }
    Reply handleDeprecated(const Command& command, MutableResponse& response);
    Reply handleSetAttribute(const Command& command, MutableResponse& response);
    Reply handleCalibrate(const Command& command, MutableResponse& response);
    Reply handleMeasure(const Command& command, MutableResponse& response);
    Reply handleSetMode(const Command& command, MutableResponse& response);
    Reply handleOther(const Command& command, MutableResponse& response);
    bool checkLockAndRespondAccordinglyForCommand(const Command& command); // true: refused
    bool isLocked() const { return !_lockHolder.empty(); }
    void startLockTimer();
    void giveUpLock();

    const std::string _devicePath;
    const Object<YKLibraryRef> _bundle;
    const Object<YKHardwareManagerRef> _hardwareManager = adopt(YKHardwareManagerCreate());
    const Object<YKDictionaryRef> _info = adopt(YKDictionaryCreate());
    const Object<YKDictionaryRef> _commands = adopt(YKDictionaryCreate()); // name: the names of its arguments
    DeviceEntry _entry;
    MutableDevice _device;
    std::string _logName;
    std::string _lockHolder; // the process identifier in that client's receipts
    std::unique_ptr<QTimer> _lockTimer, _pollingTimer;
    std::unique_ptr<SignalWatch> _signalWatch;
    bool _dying = false;
    bool _complete = false; // the instrument was there, and the bundle has an entry for it
    bool _registered = false;
    bool _attached = false;
    bool _ownsRunLoop = false;
    bool _autoCalibrates = true;
    int _exitCode = 0;
};

// --- What a bundle exports (DevicePluginExports.cpp)

using PluginMaker = DevicePlugin* (*)(YKStringRef devicePath, YKStringRef bundlePath);
int runPlugin(PluginMaker make, int count, const char* const* arguments);
YKDictionaryRef copyPluginInfo(PluginMaker make);

template<class Plugin>
DevicePlugin* makePlugin(YKStringRef devicePath, YKStringRef bundlePath) {
    return new Plugin(devicePath, bundlePath);
}

} // namespace CorvaneDevice

#pragma GCC visibility push(default)
extern "C" {
// Device path, bundle path and perhaps "-norunloop". The result is the process's.
int DevicePluginEntry(int count, const char* const* arguments);
YKDictionaryRef DevicePluginCopyDeviceInfo();
int __InternalDevicePluginRunWithInstance(CorvaneDevice::DevicePlugin* plugin, int count, const char* const* arguments);
}
#pragma GCC visibility pop

#define DEVICE_PLUGIN_EXPORTS(Plugin)                                                                                  \
    int DevicePluginEntry(int count, const char* const* arguments) {                                                   \
        return CorvaneDevice::runPlugin(CorvaneDevice::makePlugin<Plugin>, count, arguments);                          \
    }                                                                                                                  \
    YKDictionaryRef DevicePluginCopyDeviceInfo() {                                                                     \
        return CorvaneDevice::copyPluginInfo(CorvaneDevice::makePlugin<Plugin>);                                       \
    }
