#include "DevicePlugin.h"

#include "GlobalLock.h"
#include "RemoteObjectPerformer.h"
#include "SignalWatch.h"

#include <corvanedevice/service.h>

#include <QTimer>

#include <csignal>
#include <thread>

#include <unistd.h>

namespace CorvaneDevice {
namespace {

YKDeviceCenterRef center() {
    return DeviceCenter::sharedDeviceCenter().get();
}

// What an instrument's SDK throws never leaves the plug-in.
template<class Result, class Call>
Result guarded(Result whenThrown, const std::string& logLine, Call call) {
    try {
        return call();
    } catch (...) {
        YKLogError("%s\n", logLine.c_str());
        return whenThrown;
    }
}

} // namespace

// --- Beginning

DevicePlugin::DevicePlugin(YKStringRef devicePath, YKStringRef bundlePath)
    : _devicePath(textOf(devicePath))
    , _bundle(adopt(YKLibraryCreate(bundlePath))) {
    registerDefaultCommands();
    if (!devicePath || !bundlePath)
        return;
    installRunLoopSignalHandler();
    _complete = findEntry();
    if (!_complete)
        return;

    _logName = deviceName() + "_" + std::to_string(getpid()) + ".log";
    YKLogSetOutputFile(_logName.c_str());
    YKLogInfo("[DevicePlugin::DevicePlugin] - Plugin Device Path: %s\n", _devicePath.c_str());
    YKLogInfo("[DevicePlugin::DevicePlugin] - Plugin: %s\n", YKStringGetCString(bundlePath));
    YKLogBuildInformationForPlatform();
    YKLogInfo("%s %s\n", deviceName().c_str(), serviceVersion().c_str());

    watchParent();
    YKHardwareManagerRegisterCallbacks(
        _hardwareManager.get(),
        [](YKHardwareManagerRef, YKHardwareDeviceRef hardware, void* self) {
            static_cast<DevicePlugin*>(self)->hardwareWasMatched(hardware);
        },
        [](YKHardwareManagerRef, YKHardwareDeviceRef hardware, void* self) {
            static_cast<DevicePlugin*>(self)->hardwareWasRemoved(hardware);
        },
        this);
}

DevicePlugin::~DevicePlugin() {
    if (!_registered)
        return;
    DeviceCenter::sharedDeviceCenter().unregisterCommandObserver(this, deviceName());
    stop();
}

bool DevicePlugin::findEntry() {
    const auto hardware = adopt(YKHardwareDeviceCreateWithPath(String(_devicePath)));
    const auto entries = DeviceEntry::allOf(_bundle.get());
    if (!hardware || !entries)
        return false;
    const auto found = std::ranges::find_if(*entries, [&](const DeviceEntry& entry) {
        return entry.vendorId == YKHardwareDeviceGetVendorID(hardware.get()) &&
               entry.productId == YKHardwareDeviceGetProductID(hardware.get());
    });
    if (found != entries->end())
        _entry = *found;
    return found != entries->end();
}

// It is how the service sends a plug-in home.
void DevicePlugin::installRunLoopSignalHandler() {
    SignalWatch::block(SIGUSR1);
    DeviceCenter::sharedDeviceCenter(); // makes the run loop
    _signalWatch = std::make_unique<SignalWatch>(SIGUSR1, [this] {
        YKLogDebug("[DevicePlugin::handleSignalFromRunLoop]\n");
        die_a_QuickDeath();
    });
}

// The instrument is closed by the main thread, which may be inside its SDK just now. If it never comes out, nobody is
// left to end this process but this thread.
void DevicePlugin::watchParent() {
    retain();
    std::thread([this, parent = getppid()] {
        while (getppid() == parent)
            std::this_thread::sleep_for(GetWait(Wait::Watch));
        performOnMainThread(*this, [this] { die_a_QuickDeath(); });
        std::this_thread::sleep_for(GetWait(Wait::Leave));
        yk::GlobalLock::abandonAll();
        _exit(0);
    }).detach();
}

void DevicePlugin::start() {
    _ownsRunLoop = true;
    if (startWithoutRunLoop())
        YKDeviceCenterRunLoop(center());
}

bool DevicePlugin::startWithoutRunLoop() {
    if (_complete) {
        registerIfNeeded();
        YKHardwareManagerOpen(_hardwareManager.get());
    }
    if (!_complete || !deviceExistsAndIsStillPluggedIn()) {
        _exitCode = ErrorNoHardware;
        return false;
    }
    didStart();
    announceStatus();
    if (wantsPolling())
        beginPolling();
    return true;
}

void DevicePlugin::registerIfNeeded() {
    if (std::exchange(_registered, true))
        return;
    _device.setName(deviceName());
    _device.setSerialNumber({});
    _device.setCalibrationStatus(NotCalibrated);
    _device.setSoftwareMeasurementAvailable(false);
    DeviceCenter::sharedDeviceCenter().registerSourceAsServer(_devicePath);
    DeviceCenter::sharedDeviceCenter().registerCommandObserver(this, deviceName());
    YKHardwareManagerSetDeviceMatchingCriteria(_hardwareManager.get(), _entry.matchingCriteria().get());
}

// --- The instrument comes and goes

bool DevicePlugin::isOwnHardware(YKHardwareDeviceRef hardware) const {
    return equalIgnoringCase(textOf(YKHardwareDeviceGetPath(hardware)), _devicePath);
}

bool DevicePlugin::isOwnInstrument(const std::string& sdkPath) const {
    return !sdkPath.empty() && equalIgnoringCase(sdkPath, _devicePath.substr(0, sdkPath.size())) &&
           !std::isdigit(static_cast<unsigned char>(_devicePath[sdkPath.size()]));
}

void DevicePlugin::hardwareWasMatched(YKHardwareDeviceRef hardware) {
    YKLogDebug("[DevicePlugin::hardwareWasMatched]\n");
    if (isOwnHardware(hardware))
        didAttach();
}

void DevicePlugin::hardwareWasRemoved(YKHardwareDeviceRef hardware) {
    YKLogDebug("[DevicePlugin::hardwareWasRemoved]\n");
    if (isOwnHardware(hardware))
        didDetach();
}

void DevicePlugin::didAttach() {
    YKLogDebug("[DevicePlugin::didAttach] - %s\n", _devicePath.c_str());
    const yk::GlobalLock startUp(_devicePath); // tells the service that the instrument is still being opened
    _attached = false;
    DevicePluginConnectResult result = connectInTurn(DevicePluginConnectFailure, "1st");
    if (result == DevicePluginConnectRetry) {
        YKLogWarning("[DevicePlugin::didAttach] - Sleeping a bit then trying to connect again in 5 seconds\n");
        std::this_thread::sleep_for(GetWait(Wait::Busy));
        result = connectInTurn(DevicePluginConnectRetry, "2nd");
    }
    if (result == DevicePluginConnectSuccess) {
        YKLogDebug("Device is now available\n");
        _device.setAvailable(true);
        _device.setConnected(true);
        _attached = true;
        return announceStatus();
    }
    YKLogDebug("The connection result was not okay, it was %d\n", result);
    if (!TestAndSetDying())
        return;
    YKLogError("[DevicePlugin::didAttach] - Failed to connect to device, killing with restart error code\n");
    YKHardwareManagerClose(_hardwareManager.get());
    stopPolling();
    exitDeviceService(ErrorNoHardware);
}

DevicePluginConnectResult DevicePlugin::connectInTurn(DevicePluginConnectResult failure, const char* attempt) {
    const yk::GlobalLock family(_entry.familyLockName);
    if (!family.obtained()) {
        YKLogError("[DevicePlugin::didAttach] - Failed to aquire connection lock {%s}\n",
                   _entry.familyLockName.c_str());
        return failure;
    }
    return guarded(failure, std::string("[DevicePlugin::didAttach] - connect ") + attempt + " try excetion",
                   [this] { return connect(); });
}

void DevicePlugin::didDetach() {
    YKLogInfo("[DevicePlugin::didDetach]\n");
    if (!TestAndSetDying())
        return;
    _attached = false;
    if (!guarded(true, "[DevicePlugin::didDetach] - disconnect exception", [this] { return disconnect(); })) {
        _attached = true;
        return ResetDying();
    }
    stop();
    exitDeviceService(0);
}

void DevicePlugin::fakeHardwareDetach() {
    _device.setConnected(false);
    announceStatus();
}

bool DevicePlugin::deviceExistsAndIsStillPluggedIn() const {
    if (YKHardwareManagerGetDeviceByPath(_hardwareManager.get(), String(_devicePath)))
        return true;
    YKLogDebug("--------> [DevicePlugin::deviceExistsAndIsStillPluggedIn] - device not connnected to computer "
               "anymore!\n");
    return false;
}

// --- Ending. Every way begins with the same test, so that only the first is taken.

bool DevicePlugin::TestAndSetDying() {
    YKLogInfo("[DevicePlugin::TestAndSetDying] - {%s}\n", _devicePath.c_str());
    if (std::exchange(_dying, true))
        return false;
    YKLogInfo("[DevicePlugin::TestAndSetDying] - device was not dying, setting it up to die now\n");
    return true;
}

void DevicePlugin::ResetDying() {
    YKLogInfo("[DevicePlugin::ResetDying] {%s}\n", _devicePath.c_str());
    _dying = false;
}

void DevicePlugin::die_a_QuickDeath() {
    YKLogDebug("[DevicePlugin::die_a_QuickDeath]\n");
    if (!TestAndSetDying())
        return;
    YKLogDebug("[DevicePlugin::die_a_QuickDeath] - IN\n");
    _attached = false;
    guarded(true, "[DevicePlugin::die_a_QuickDeath()] - disconnect excetion", [this] { return disconnect(); });
    YKLogDebug("[DevicePlugin::die_a_QuickDeath] - OUT\n");
    exitDeviceService(0);
}

void DevicePlugin::stop() {
    stopPolling();
    YKHardwareManagerClose(_hardwareManager.get());
    didStop();
    announceStatus();
    if (_ownsRunLoop)
        YKDeviceCenterStopRunLoop(center());
}

// Without destructors and exit handlers: threads of an SDK may still be running.
void DevicePlugin::exitDeviceService(int code) {
    YKLogDebug("[DevicePlugin::exitDeviceService] - error code: %d\n", code);
    _exitCode = code;
    YKDeviceCenterFlush(center());
    YKDeviceCenterStopRunLoop(center());
    if (!_ownsRunLoop)
        return;
    yk::GlobalLock::abandonAll();
    _exit(code);
}

// --- Status

std::string DevicePlugin::serviceVersion() const {
    return textOf(adopt(YKLibraryCopyPropertyForKey(_bundle.get(), String("CFBundleVersion"))).get());
}

void DevicePlugin::announceStatus() {
    if (!_attached || deviceName().empty()) {
        YKLogDebug("[DevicePlugin::announceStatusNoRunLoop] - Cannot annouce status at this time.\n");
        return;
    }
    _device.setAttributeForKey(_autoCalibrates ? DevicePluginAttributeTrue : DevicePluginAttributeFalse,
                               DevicePluginAttributeAutoCalibratesOnButtonPress);
    _device.setAttributeForKey(displayName(), DevicePluginAttributeDisplayName);
    _device.setLockHolder(_lockHolder);
    _device.setAttributeForKey(_devicePath, DevicePluginAttributeDevicePath);
    _device.setAttributeForKey(std::to_string(getpid()), DevicePluginAttributeDeviceProcessPID);
    _device.setAttributeForKey(_logName, DevicePluginAttributeDeviceLogName);
    _device.setServiceVersion(serviceVersion());
    _device.postStatus();
}

void DevicePlugin::logIfError(const char* context, int error) {
    if (error != 0)
        YKLogError("[DevicePlugin::logIfError] - { func: %s, err: %d, msg: %s }\n", context, error,
                   sdkGetLastError().c_str());
}

// --- Polling, for instruments that must be looked at

void DevicePlugin::beginPolling() {
    _pollingTimer = std::make_unique<QTimer>();
    _pollingTimer->callOnTimeout([this] {
        _pollingTimer->setInterval(GetWait(Wait::Poll));
        didPoll();
    });
    _pollingTimer->start(0);
}

void DevicePlugin::stopPolling() {
    if (_pollingTimer)
        _pollingTimer->stop();
}

} // namespace CorvaneDevice
