#include "DeviceServiceManager.h"

#include "DeviceClient.h"

#include "framework/Vocabulary.h"

#include <QStandardPaths>

#include <csignal>

using namespace CorvaneDevice;

namespace {

DeviceCenter& center() {
    return DeviceCenter::sharedDeviceCenter();
}

// The framework's own, then the machine's. Of the data folders the first is the user's, and desktops add some of
// theirs.
std::vector<std::string> copyPluginsDirectories() {
    std::vector<std::string> folders{textOf(adopt(YKFrameworkCopyBundlePath()).get()) + "/PlugIns"};
    for (const QString& data : QStandardPaths::standardLocations(QStandardPaths::GenericDataLocation).mid(1))
        folders.push_back(data.toLocal8Bit().toStdString() + "/Corvane/Devices");
    return folders;
}

const char* nameOf(YKHardwareDeviceRef hardware) {
    return YKStringGetCString(YKHardwareDeviceGetName(hardware));
}

} // namespace

DeviceServiceManager::DeviceServiceManager(IsConnected isConnected)
    : _isConnected(std::move(isConnected))
    , _hardwareManager(adopt(YKHardwareManagerCreate()))
    , _advertisement(GetServicePort(), "_ykdovertcp._tcp")
    , _powerWatcher([this](PowerNotificationEvent event) { powerNotificationCallback(event); })
    , _termination(SIGTERM, [] { YKDeviceCenterStopRunLoop(center().get()); }) {
    YKHardwareManagerRegisterCallbacks(
        _hardwareManager.get(),
        [](YKHardwareManagerRef, YKHardwareDeviceRef hardware, void* self) {
            static_cast<DeviceServiceManager*>(self)->didAttach(hardware);
        },
        [](YKHardwareManagerRef, YKHardwareDeviceRef hardware, void* self) {
            static_cast<DeviceServiceManager*>(self)->didDetach(hardware);
        },
        this);
    _resumeTimer.setSingleShot(true);
    _resumeTimer.callOnTimeout([this] {
        YKLogInfo("Resume timer callback fired.  Going to prepare for resume.\n");
        prepareForResume();
    });
}

void DeviceServiceManager::start() {
    YKLogInfo("[DeviceServiceManager] - start\n");
    load();
    _powerWatcher.StartWatching();
    // First, since a client asks for a host only once, and as soon as it hears of the instrument.
    center().registerCommandObserver(this);
    center().registerDeviceObserver(this);
    prepareForResume();
}

void DeviceServiceManager::stop() {
    YKLogInfo("[DeviceServiceManager] - stop\n");
    center().unregisterCommandObserver(this);
    center().unregisterDeviceObserver(this);
    prepareForSuspend();
}

// --- Plug-ins

void DeviceServiceManager::load() {
    const auto pool = adopt(YKAutoreleasePoolCreate());
    const auto criteria = adopt(YKArrayCreate());
    for (const std::string& folder : copyPluginsDirectories()) {
        YKLogInfo("[DeviceServiceManager] - Load plugins from %s\n", folder.c_str());
        const auto bundles = adopt(YKLibraryCreateLibrariesFromDirectory(String(folder), String("ykdevice")));
        for (YKIndex i = 0; i < YKArrayGetCount(bundles.get()); ++i) {
            const auto bundle = static_cast<YKLibraryRef>(YKArrayGetValueAtIndex(bundles.get(), i));
            YKLogInfo("[DeviceServiceManager] - Found plugin %s\n", YKStringGetCString(YKLibraryGetPath(bundle)));
            if (const auto entries = DeviceEntry::allOf(bundle))
                for (const DeviceEntry& entry : *entries)
                    loadPluginAndMatchingArrayWithInfo(bundle, criteria.get(), entry);
            else
                YKLogWarning("[DeviceServiceManager] - Device does not handle new style device info\n");
        }
    }
    YKHardwareManagerSetDeviceMultipleMatchingCriteria(_hardwareManager.get(), criteria.get());
}

void DeviceServiceManager::loadPluginAndMatchingArrayWithInfo(YKLibraryRef bundle, YKArrayRef criteria,
                                                              const DeviceEntry& entry) {
    if (entry.deviceClass.empty())
        return YKLogWarning("[DeviceServiceManager] - Plugin has no device class, cannot load\n");
    YKLogInfo("[DeviceServiceManager] - Plugin handles %s, VID_%x, PID_%x\n", entry.deviceClass.c_str(),
              entry.vendorId.value_or(0), entry.productId.value_or(0));
    IDevicePluginHandler& owner = *this;
    _handlers.push_back(std::make_unique<DevicePluginHandler>(owner, bundle, entry));
    YKArrayAppendValue(criteria, entry.matchingCriteria().get());
}

DevicePluginHandler* DeviceServiceManager::findPluginHandlerForHardware(YKHardwareDeviceRef hardware) const {
    const auto found =
        std::ranges::find_if(_handlers, [&](const auto& handler) { return handler->canHandleHardware(hardware); });
    return found == _handlers.end() ? nullptr : found->get();
}

DevicePluginInstance* DeviceServiceManager::instanceAt(const std::string& path) const {
    for (const auto& handler : _handlers)
        if (DevicePluginInstance* instance = handler->getInstanceForPath(path))
            return instance;
    return nullptr;
}

std::vector<DevicePluginInstance*> DeviceServiceManager::instances() const {
    std::vector<DevicePluginInstance*> all;
    for (const auto& handler : _handlers)
        for (const auto& instance : handler->instances())
            all.push_back(instance.get());
    return all;
}

// --- Sleep

void DeviceServiceManager::powerNotificationCallback(PowerNotificationEvent event) {
    const bool sleeps = event == kEnteringSuspend;
    YKLogInfo(">>>>>>>>>>>>>>>>>>>>>>>> [DeviceServiceManager] - %s\n",
              sleeps ? "kEnteringSuspend" : "kResumingFromSuspend");
    sleeps ? prepareForSuspend() : _resumeTimer.start(GetWait(Wait::Wake));
}

void DeviceServiceManager::prepareForSuspend() {
    _resumeTimer.stop();
    _advertisement.stop();
    YKHardwareManagerClose(_hardwareManager.get());
    for (const auto& handler : _handlers)
        handler->killAllHardwareNow();
    _children.awaitHosts();
}

void DeviceServiceManager::prepareForResume() {
    _advertisement.start();
    YKHardwareManagerOpen(_hardwareManager.get());
    YKDeviceCenterSendCommand(center().get(), Command(DevicePluginCommandpoll).get());
}

// --- Instruments

void DeviceServiceManager::didAttach(YKHardwareDeviceRef hardware) {
    DevicePluginHandler* handler = findPluginHandlerForHardware(hardware);
    if (!handler)
        return YKLogWarning("[DeviceServiceManager] - didAttach, cannot find handler for hardware: %s\n",
                            nameOf(hardware));
    YKLogInfo("[DeviceServiceManager] - didAttach, handling hardware {%s}\n", nameOf(hardware));
    if (!handler->handleHardwareAttached(hardware))
        YKLogInfo("[DeviceServiceManager] - didAttach, hardware not handled {%s}\n", nameOf(hardware));
}

void DeviceServiceManager::didDetach(YKHardwareDeviceRef hardware) {
    if (DevicePluginHandler* handler = findPluginHandlerForHardware(hardware))
        handler->handleHardwareDetached(hardware);
}

void DeviceServiceManager::devicePluginHandlerLostInstance(const std::string& path) {
    YKLogWarning("[DeviceServiceManager::pluginSocketDisconnected] - will try and reboot plugin %s\n", path.c_str());
    QTimer::singleShot(GetWait(Wait::Restart), [this, path] { tryToBringCrashedPluginBackUp(path); });
}

void DeviceServiceManager::tryToBringCrashedPluginBackUp(const std::string& path) {
    const YKHardwareDeviceRef hardware = YKHardwareManagerGetDeviceByPath(_hardwareManager.get(), String(path));
    YKLogInfo("[DeviceServiceManager::tryToBringCrashedPluginBackUp] %s plugged in device %s\n",
              hardware ? "found" : "no", path.c_str());
    if (hardware)
        didAttach(hardware);
}

// --- Peers

// A host runs for its clients: not for the service's own processes, nor for one who has gone since he sent his command.
void DeviceServiceManager::didReceiveCommand(const Command& command) {
    const std::string name = command.name(), path = command.devicePath(), source = command.receipt().source();
    YKLogDebug("[DeviceServiceManager::receivedCommand] - name: %s, from: %s, for: %s\n", name.c_str(),
               source.empty() ? "Unknown Source" : source.c_str(), path.empty() ? "no device specified" : path.c_str());
    if (equalIgnoringCase(name, DevicePluginCommandpoll)) {
        for (DevicePluginInstance* instance : instances())
            instance->sendStatusIfProxy();
    } else if (DevicePluginInstance* instance = instanceAt(path)) {
        if (!__YKDeviceGetIsRunningYKDD(String(source)) && _isConnected(command.receipt().processIdentifier()))
            instance->processCommandIfNeeded(command);
    }
}

void DeviceServiceManager::deviceDidChange(const Device& device) {
    if (DevicePluginInstance* instance = instanceAt(device.path()); instance && !device.isProxy())
        instance->hostToldStatus(device);
}

void DeviceServiceManager::pluginSocketConnected(DeviceClient& connection) {
    if (DevicePluginInstance* instance = instanceAt(connection.peer().name))
        instance->setConnection(connection);
}

void DeviceServiceManager::pluginSocketDisconnected(const DeviceClient& connection) {
    for (DevicePluginInstance* instance : instances())
        if (instance->usesConnection(connection))
            instance->connectionWasLost();
}

void DeviceServiceManager::clientSocketDisconnected(const std::string& uniqueIdentifier) {
    for (DevicePluginInstance* instance : instances())
        instance->removeClient(uniqueIdentifier);
}
