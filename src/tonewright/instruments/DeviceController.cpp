/*
 * Creates the controllers and carries events between the device framework and the listeners. A
 * device change first settles which instrument is current and whether it is online, then reaches
 * the family's hooks. Commands go out with a receipt; an answer is checked against it before the
 * command's name picks a hook. Both paths share the chosen path, the online flag and the waiting
 * flag. Hooks and listeners may call back into the controller, so the order of storing and calling
 * matters.
 */
#include "instruments/DeviceController.h"

#include "binding/DeviceControllerConstants.h"
#include "binding/Lock.h"
#include "foundation/Customization.h"
#include "foundation/Logger.h"
#include "instruments/FeedraDeviceController.h"
#include "instruments/GantrelDeviceController.h"
#include "instruments/Lucern3DeviceController.h"
#include "instruments/PindleDeviceController.h"
#include "instruments/SondorDeviceController.h"
#include "vocabulary/ColorTypes.h"

namespace CorvaneDevice {

using namespace DeviceControllerConstants;

namespace {

// The name is a reference, so its string must live as long as the table. Through the function
// pointer no controller exists until one is asked for.
struct Family {
    const std::string& name;
    bool supported; // by this edition
    DeviceController* (*make)();
};

template<class Controller>
DeviceController* make() {
    return new Controller;
}

// Null for an unknown name. The table is filled at the first call, so what the edition supports is
// asked once and stays fixed.
const Family* family(const std::string& name) {
    // Both generations of the hand-held spectrophotometer have one controller, which tells them apart.
    static const Family families[] = {
        {DevicePindle, Customization::isPindleSupported(), make<PindleDeviceController>},
        {DeviceLucern3, Customization::isLucern3Supported(), make<Lucern3DeviceController>},
        {DeviceSondor, Customization::isSondorSupported(), make<SondorGen2DeviceController>},
        {DeviceGantrel, Customization::isGantrelSupported(), make<GantrelDeviceController>},
        {DeviceFeedra, Customization::isFeedraSupported(), make<FeedraDeviceController>},
    };
    const auto* found = std::find_if(std::begin(families), std::end(families),
                                     [&](const Family& candidate) { return candidate.name == name; });
    return found == std::end(families) ? nullptr : found;
}

// What differs between two sets of attributes, with the new values. What is gone has an empty one.
std::map<std::string, std::string> difference(const std::map<std::string, std::string>& before,
                                              const std::map<std::string, std::string>& after) {
    // From {A=1, B=2} to {B=3, C=4} this gives {A=, B=3, C=4}. A value that became empty can't be
    // told from a key that is gone.
    std::map<std::string, std::string> changed;
    for (const auto& [key, value] : before) {
        if (!after.contains(key))
            changed[key] = {};
    }
    for (const auto& [key, value] : after) {
        const auto known = before.find(key);
        if (known == before.end() || known->second != value)
            changed[key] = value;
    }
    return changed;
}

} // namespace

// --- The shared controllers

DeviceController* DeviceController::sharedDeviceControllerWithName(const std::string& name) {
    static Lock lock;
    static std::map<std::string, DeviceController*> controllers;

    if (!isDeviceSupported(name))
        return nullptr;
    const ScopedLock locked(&lock);
    const auto known = controllers.find(name);
    if (known != controllers.end())
        return known->second;
    DeviceController* controller = createDeviceControllerByName(name);
    if (controller) {
        controllers[name] = controller;
        // Registration waits until the object is complete: during the base constructor, a call
        // from the framework would not reach the family's overrides.
        controller->registerListeners();
    }
    return controller;
}

bool DeviceController::isDeviceSupported(const std::string& name) {
    if (const Family* known = family(name))
        return known->supported;
    Logger::general().error(sourceLocation(), QStringLiteral("Unhandled device: %1").arg(QString::fromStdString(name)));
    return false;
}

// Makes a new object at each call and neither checks the edition nor registers it.
// sharedDeviceControllerWithName does both and keeps the result.
DeviceController* DeviceController::createDeviceControllerByName(const std::string& name) {
    const Family* known = family(name);
    return known ? known->make() : nullptr;
}

bool DeviceController::measurementCondition(const std::string& condition) {
    return condition != DeviceIlluminationM2;
}

DeviceController::DeviceController(const std::string& name)
    : _name(name) {}

// Destructors are noexcept by default, and a throw from one would end the process; noexcept(false)
// lets the exception out. Both registrations are undone before the throw, as nothing after it
// runs.
DeviceController::~DeviceController() noexcept(false) {
    DeviceCenter& center = DeviceCenter::sharedDeviceCenter();
    center.unregisterDeviceObserver(this, _name);
    center.unregisterCommandResponseObserver(this, _name);
    throw DeviceException("DeviceController destructor should never be called");
}

void DeviceController::registerListeners() {
    DeviceCenter& center = DeviceCenter::sharedDeviceCenter();
    center.registerDeviceObserver(this, _name);
    center.registerCommandResponseObserver(this, _name, true);
}

// --- Listeners

void DeviceController::registerDeviceControllerObserver(IDeviceControllerListener* listener) {
    if (!listener || isRegistered(listener))
        return;
    // Added before it is told, so a listener that unregisters during that first call is really
    // removed.
    _listeners.push_back(listener);
    tellOnlineStatus(listener);
}

// May be called during a notification: forEachListener walks a copy and asks isRegistered before
// each call.
void DeviceController::unRegisterDeviceControllerObserver(IDeviceControllerListener* listener) {
    std::erase(_listeners, listener);
}

bool DeviceController::isRegistered(const IDeviceControllerListener* listener) const {
    return std::find(_listeners.begin(), _listeners.end(), listener) != _listeners.end();
}

void DeviceController::reportError(DeviceController* controller, int errorCode) {
    forEachListener<IDeviceControllerListener>(
        [&](auto& listener) { listener.deviceControllerDidReceiveError(controller, errorCode); });
}

// --- Which instrument

const Device* DeviceController::device() const {
    return DeviceCenter::sharedDeviceCenter().deviceByPath(_devicePath);
}

// Also makes a choice: while no path is set, the first device asked about becomes the current one.
bool DeviceController::isCurrentDevice(const Device& device) {
    if (_devicePath.empty())
        _devicePath = device.path();
    return device.path() == _devicePath;
}

bool DeviceController::connectedDevices(QList<Device>& devices) const {
    devices.clear();
    const Owned<YKArrayRef> all(
        YKDeviceCenterCopyDevicesWithName(YKDeviceCenterGetDistributedCenter(), constant(_name)));
    if (!all)
        return false;
    for (YKIndex i = 0; i < YKArrayGetCount(all.get()); ++i) {
        const YKTypeRef object = __YKDynamicCastHelper(YKArrayGetValueAtIndex(all.get(), i), "YKDeviceRef");
        if (!object)
            continue;
        const Device device(static_cast<YKDeviceRef>(object));
        if (device.usable())
            devices.append(device);
    }
    return true;
}

bool DeviceController::setCurrentDevicePath(const std::string& path) {
    const YKDeviceRef reference =
        YKDeviceCenterGetDeviceByPath(YKDeviceCenterGetDistributedCenter(), string(path).get());
    if (!reference)
        return false;
    // Back to offline without telling anybody. If the former instrument was online,
    // updateOnlineStatus could otherwise see no change and not announce the new one. The wait ends
    // too, since an answer from the former path is ignored and would leave it open.
    _online = false;
    _awaitingResponse = false;
    setCurrentStep(Step_Offline, false);
    _devicePath = path;
    didReceiveDeviceChange(Device(reference), YKDeviceChanged);
    return true;
}

void DeviceController::chooseAnotherDevice() {
    QList<Device> devices;
    if (!connectedDevices(devices))
        return;
    const auto other = std::find_if(devices.cbegin(), devices.cend(),
                                    [&](const Device& candidate) { return candidate.path() != _devicePath; });
    // With the path empty, isCurrentDevice adopts the next device that reports a change.
    if (other == devices.cend())
        _devicePath.clear();
    else
        setCurrentDevicePath(other->path());
}

// --- What it is and can do

bool DeviceController::isEnable() const {
    const Device* instrument = device();
    return instrument && instrument->enabled();
}

int DeviceController::calibrationStatus() const {
    const Device* instrument = device();
    const int status = instrument ? instrument->calibrationStatus() : 0;
    return status == 1 || status == -1 ? status : 0;
}

bool DeviceController::isBlackCalibrated() const {
    return stringAttribute("IsBlackCalibrated") == "true";
}

int DeviceController::sensorPosition() const {
    // The place in this array is the result, so "Projector" gives 2 and the order must stay as it
    // is.
    static const std::string positions[] = {"WhiteTile", "Substrate", "Projector", "Ambient"};
    const auto* found = std::find(std::begin(positions), std::end(positions), stringAttribute("SensorPosition"));
    return found == std::end(positions) ? -1 : int(found - positions);
}

std::string DeviceController::mode() const {
    const Device* instrument = device();
    return instrument ? instrument->mode() : std::string();
}

std::vector<std::string> DeviceController::getAvailableModes() const {
    const Device* instrument = device();
    return instrument ? instrument->modes() : std::vector<std::string>();
}

bool DeviceController::isSupportedMode(const std::string& mode) const {
    const std::vector<std::string> modes = getAvailableModes();
    return std::find(modes.begin(), modes.end(), mode) != modes.end();
}

int DeviceController::getIlluminationMode() const {
    return -1;
}

int DeviceController::lastLaunchErrorCode() const {
    const Device* instrument = device();
    int code = 0;
    return instrument && instrument->intAttributeForKey(DeviceAttributesLastLaunchErrorCode, code) ? code : 0;
}

std::string DeviceController::getSerialNumber() const {
    const Device* instrument = device();
    return instrument ? instrument->serialNumber() : std::string();
}

std::string DeviceController::getCalibrationMatrix() const {
    const Device* instrument = device();
    return instrument ? instrument->calibrationMatrix() : std::string();
}

bool DeviceController::featureByKey(const std::string& key) const {
    const Device* instrument = device();
    if (!instrument)
        return false;
    const std::map<std::string, bool> features = instrument->features();
    const auto found = features.find(key);
    return found != features.end() && found->second;
}

std::string DeviceController::stringAttribute(const std::string& key) const {
    const Device* instrument = device();
    return instrument ? instrument->stringAttributeForKey(key) : std::string();
}

// Goes by the first letter of the hardware revision: "E1" and "K" are second generation, while
// "D9", "e1" and an empty revision are not.
bool DeviceController::isSecondGeneration(const Device& device) {
    const std::string revision = device.stringAttributeForKey(DeviceAttributesHardwareRevision);
    return !revision.empty() && revision.front() >= 'E' && revision.front() <= 'Z';
}

int DeviceController::spectrophotometerIllumination() const {
    const Device* instrument = device();
    switch (instrument ? instrument->intAttributeForKey(DeviceAttributesIlluminationMode) : -1) {
    case 0:
        return IlluminationMode_M2;
    case 1:
        return IlluminationMode_M0;
    default:
        return IlluminationMode_Unset;
    }
}

// --- Commands

void DeviceController::sendCommand(const Command& command) {
    const Device* instrument = device();
    if (!instrument)
        return;
    _awaitingResponse = true;
    // Only the newest receipt is kept. If a second command goes out before the first is answered,
    // the answer to the first is dropped while the wait for the second lasts.
    _lastReceipt = instrument->sendCommand(command);
}

// Leaves the waiting flag and the receipt alone, so the answer is dropped while another is awaited
// and reaches the hooks otherwise.
void DeviceController::sendDirectly(const Command& command) const {
    if (const Device* instrument = device())
        instrument->sendCommand(command);
}

void DeviceController::sendAttributeDirectly(const std::string& key, const std::string& value) const {
    sendDirectly(Command::setAttribute(key, value));
}

void DeviceController::measure() {
    sendCommand(Command(Command::CommandNamedMeasure));
}

void DeviceController::enable() {
    sendCommand(Command("Enable"));
}

void DeviceController::disable() {
    sendCommand(Command("Disable"));
}

void DeviceController::calibrate() {
    sendCommand(Command(Command::CommandNamedCalibrate));
}

void DeviceController::calibrateBlack() {
    sendCommand(Command(Command::CommandNamedCalibrateBlack));
}

void DeviceController::setMode(const std::string& mode) {
    Command command(Command::CommandNamedSetMode);
    command.setArgumentForKey(mode, "Mode");
    sendCommand(command);
}

void DeviceController::setRecognitionMode(const std::string& mode) {
    // The value read back from the instrument decides whether anything is sent, not the last value
    // asked for.
    if (_online && stringAttribute(DeviceSondorRecognitionKey) != mode)
        sendAttributeDirectly(DeviceSondorRecognitionKey, mode);
}

// --- Steps

void DeviceController::setCurrentStep(int step, bool notify) {
    // Stored first, so a listener that asks currentStep() during the call gets the new step.
    _step = step;
    if (notify)
        tell(&IDeviceControllerListener::deviceControllerDidChangeStep, _step);
}

void DeviceController::runNextStep() {
    if (const int code = lastLaunchErrorCode())
        return reportError(this, code);
    // Stored without telling, because processCurrentStep can work on it and may replace it. The
    // last line announces whatever step is then current.
    _step = nextStep();
    processCurrentStep();
    setCurrentStep(_step, true);
}

// The step is stored in either case, but the others aren't told again when only a newcomer needs
// to hear it.
void DeviceController::announce(int step, IDeviceControllerListener* newcomer) {
    setCurrentStep(step, !newcomer);
    if (newcomer)
        newcomer->deviceControllerDidChangeStep(this, step);
}

void DeviceController::fail(int errorCode) {
    reportError(this, errorCode);
    setCurrentStep(Step_Error, true);
}

bool DeviceController::reportModeWasSet(int errorCode) {
    if (errorCode) {
        fail(errorCode);
        return false;
    }
    // The mode is read back from the instrument, not taken from the command. If the instrument has
    // gone, nobody is told, yet the result is true.
    if (device())
        tell(&IDeviceControllerListener::deviceControllerDidChangeMode, mode());
    return true;
}

void DeviceController::nextStepUndefined() {
    throw DeviceException("nextStep undefined");
}

bool DeviceController::startedByInstrumentButton(const Command& command) {
    return command.argumentForKey(DeviceCommandArgSource) == DeviceCommandArgHardware;
}

// --- From the device framework

void DeviceController::didReceiveDeviceChange(const Device& device, unsigned changeKind) {
    const std::string path = device.path();
    if (isCurrentDevice(device)) {
        // The status comes first, since reportChanges passes nothing on while offline.
        updateOnlineStatus();
        if (changeKind == YKDeviceChanged)
            reportChanges(device.changesSinceLastUpdate());
    }
    // The path is compared again because listeners called above may have chosen another
    // instrument, which must then be kept. A replacement comes back into this method with
    // YKDeviceChanged, so the search isn't repeated for it.
    if (changeKind == YKDeviceGone && path == _devicePath)
        chooseAnotherDevice();
    tell(&IDeviceControllerListener::deviceControllerDidDevicesChanged);
}

// An instrument whose process didn't start counts as online: it is no use to connect it. One that starts later begins
// anew.
void DeviceController::updateOnlineStatus() {
    const Device* instrument = device();
    const bool failed = lastLaunchErrorCode(), online = failed || (instrument && instrument->usable());
    // std::exchange stores the new value and returns the old one: true only if the launch had
    // failed last time and hasn't now.
    const bool isMended = std::exchange(_startFailed, failed) && !failed;
    // A failed launch already counted as online, so a later success leaves both flags equal and
    // would pass unnoticed. If the instrument is now usable, the listeners hear offline here and
    // then online below.
    if (_online && online && isMended)
        deviceBecameOffline(nullptr);
    else if (online == _online)
        return;
    _online = online;
    // After a change of status an old answer may never come, and a wait left open would block the
    // others.
    _awaitingResponse = false;
    tellOnlineStatus(nullptr);
}

void DeviceController::tellOnlineStatus(IDeviceControllerListener* newcomer) {
    const int code = lastLaunchErrorCode();
    if (!_online)
        return deviceBecameOffline(newcomer);
    if (!code)
        return deviceBecameOnline(newcomer);
    setCurrentStep(Step_Error, false);
    if (newcomer)
        newcomer->deviceControllerDidReceiveError(this, code);
    else
        reportError(this, code);
}

void DeviceController::reportChanges(YKDeviceChangeFlags changes) {
    // Each call may end in a page that lets other events pass: the instrument can be gone after any of them.
    const auto report = [&](YKDeviceChange change, auto call) {
        // A change that arrives while offline is passed over. For attributes nothing is lost, as
        // _lastAttributes stays behind and the next attribute report compares with it.
        const Device* instrument = changes & change && _online ? device() : nullptr;
        if (instrument)
            call(*instrument);
    };
    report(YKDeviceChangeCalibrationStatus,
           [&](const Device& instrument) { deviceCalibrationStatusDidChange(instrument.calibrationStatus()); });
    report(YKDeviceChangeMode, [&](const Device& instrument) { deviceModeDidChange(instrument.mode()); });
    report(YKDeviceChangeModes, [&](const Device& instrument) { deviceModesDidChange(instrument.modes()); });
    report(YKDeviceChangeAttributes, [&](const Device& instrument) {
        const Attributes changed = difference(_lastAttributes, instrument.attributes());
        // Stored before the hook runs: a change reported during the hook is compared with these
        // values and doesn't repeat them.
        _lastAttributes = instrument.attributes();
        if (!changed.empty())
            deviceAttributesDidChange(changed);
    });
}

void DeviceController::didReceiveCommandResponse(const CommandResponse& response) {
    const Command command = response.command();
    // Answers for an instrument that isn't the chosen one stop here, so they can't end the wait
    // for the current one.
    if (command.devicePath() != _devicePath)
        return;
    const std::string name = command.name();
    // The start of a calibration passes during a wait whatever its receipt, and ends the wait. The
    // start of a measurement needs the matching receipt while waiting. With no wait, answers to
    // commands that this controller didn't send pass too.
    const bool isOwn = command.receipt().isEqualTo(_lastReceipt) || name == Command::CommandNamedBeginCalibrate;
    if (_awaitingResponse && !isOwn)
        return;
    // Cleared before the hooks, as a hook may send the next command; clearing afterwards would
    // wipe out that command's wait.
    _awaitingResponse = false;

    const int errorCode = response.errorCode();
    // A measurement without results is passed on as an empty list beside its error code. A name
    // not listed here is offered to processReceiveCommandResponse first, and
    // deviceCustomCommandCompleted gets it only if that returns false.
    if (name == Command::CommandNamedBeginCalibrate)
        deviceCalibrationCommandDidBegin(command);
    else if (name == Command::CommandNamedCalibrate || name == Command::CommandNamedCalibrateBlack)
        deviceCalibrationCommandCompleted(command, errorCode);
    else if (name == Command::CommandNameCancelMeasure)
        deviceCancelCommandCompleted(command);
    else if (name == Command::CommandNamedBeginMeasure)
        deviceMeasureCommandDidBegin(command);
    else if (name == Command::CommandNamedMeasure)
        deviceMeasureCommandCompleted(
            command, response.containsMeasurements() ? response.measurements() : Measurements(), errorCode);
    else if (name == Command::CommandNamedSetMode)
        deviceSetModeCommandCompleted(command, errorCode);
    else if (name == Command::CommandNamePrescan)
        devicePreScanCommandCompleted(command, errorCode);
    else if (!processReceiveCommandResponse(response))
        deviceCustomCommandCompleted(command, errorCode);
}

} // namespace CorvaneDevice
