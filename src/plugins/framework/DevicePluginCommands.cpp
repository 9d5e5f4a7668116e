/*
 * Takes commands from clients and from the instrument's own button along one path and answers
 * them. didReceiveCommand drops what is addressed to another instrument, asks the lock check, lets
 * handle pick a handler by name, and announces the status before it sends the response. A handler
 * fills in a code or data and tells by its Reply whether that response is posted at all. Button
 * presses become ordinary commands marked with a hardware source, and that mark takes them past
 * the lock. The lock is a holder's process identifier together with a timer, and the two have to
 * change together.
 */
#include "DevicePlugin.h"

#include <QTimer>

#include <algorithm>
#include <map>

namespace CorvaneDevice {
namespace {

constexpr double longestLock = 30; // seconds after the holder's last command

// This argument alone tells a button press from a client's command. byButton sets it, and the
// lock, calibration and measurement checks depend on it.
bool fromHardware(const Command& command) {
    return command.argumentForKey(DevicePluginCommandArgumentSource) == DevicePluginCommandArgumentHardware;
}

bool onlyAsks(const std::string& name) {
    return name == DevicePluginCommandGetCommands || name == DevicePluginCommandPoll ||
           name == DevicePluginCommandpoll || name == DevicePluginCommandStatus;
}

// The work that follows a notice may hold the run loop for long. Nothing is received here: a command that came after
// this one must not overtake it.
void postNotice(const Command& command) {
    MutableResponse(command).send();
    YKDeviceCenterFlush(DeviceCenter::sharedDeviceCenter().get());
}

} // namespace

// --- The table that clients can ask for

void DevicePlugin::registerDefaultCommands() {
    // The table only feeds the answer of handleGetCommands. Dispatch goes by the map in handle, so
    // an entry here routes nothing, and a command without an entry still reaches its handler.
    for (const char* name :
         {DevicePluginCommandGetCommands, DevicePluginCommandPoll, DevicePluginCommandpoll, DevicePluginCommandStatus,
          DevicePluginCommandDisable, DevicePluginCommandEnable, DevicePluginCommandQuit})
        registerCommand(name);
    registerCommandArgument(DevicePluginCommandMeasure, DevicePluginCommandArgumentSource);
    registerCommandArgument(DevicePluginCommandSetMode, DevicePluginCommandArgumentMode);
    registerCommandArgument(DevicePluginCommandCalibrate, DevicePluginCommandArgumentSource);
    registerCommandArgument(DevicePluginCommandSetAttribute, DevicePluginCommandArgumentKey);
    registerCommandArgument(DevicePluginCommandSetAttribute, DevicePluginCommandArgumentValue);
}

void DevicePlugin::registerCommand(const std::string& name) {
    // An entry that exists is left alone, since a new empty array would lose the arguments
    // registered before.
    if (!YKDictionaryGetValue(_commands.get(), String(name)))
        YKDictionarySetValue(_commands.get(), String(name), arrayOf({}).get());
}

void DevicePlugin::registerCommandArgument(const std::string& command, const std::string& argument) {
    registerCommand(command);
    // Duplicates are not looked for: the same argument registered twice is listed twice.
    YKArrayAppendValue(asArray(YKDictionaryGetValue(_commands.get(), String(command))), String(argument).get());
}

// --- Dispatch

void DevicePlugin::didReceiveCommand(const Command& received) {
    // Comes before the path is compared, so even a command for another instrument ends this
    // process once its own is gone. A plug-in that handles disconnection itself is exempt.
    if (!getPluginHandlesDisconnection() && !deviceExistsAndIsStillPluggedIn())
        return die_a_QuickDeath();
    const std::string name = received.name(), path = received.devicePath();
    // An empty path addresses every instrument.
    if (!path.empty() && !equalIgnoringCase(path, _devicePath))
        return;
    if (!equalIgnoringCase(name, DevicePluginCommandpoll))
        YKLogDebug("[DevicePlugin::didReceiveCommand] %s\n", name.c_str());
    if (name == DevicePluginCommandKillInstanceNow || name == DevicePluginCommandUnproxy || IsDying())
        return;
    // Stands before the lock check, so a client's lock does not hold it off.
    if (name == DevicePluginCommandDieAQuickDeath)
        return die_a_QuickDeath();

    // The copy names this instrument even if the command was sent to all, so handlers and response
    // work with a full address.
    Command command = received;
    command.setDeviceName(deviceName());
    command.setDevicePath(_devicePath);
    MutableResponse response(command);
    if (checkLockAndRespondAccordinglyForCommand(command)) {
        response.setCode(ErrorLocked);
        return response.send();
    }
    const Reply reply = handle(command, response);
    // Either the status is the whole answer, or advancedMeasure sends its own responses.
    if (reply == Reply::None)
        return announceStatus();
    // Replaces whatever message a handler may have set, but only on failure.
    if (response.code() != ErrorNone)
        response.setMessage(sdkGetLastError());
    const YKDeviceCenterRef center = DeviceCenter::sharedDeviceCenter().get();
    YKDeviceCenterHoldPosts(center);
    announceStatus(); // first: clients read mode and calibration from the record when they have the response
    response.send();
    YKDeviceCenterFlush(center);
    YKLogInfo("[DevicePlugin::didReceiveCommand] - posting response for cmd %s\n", name.c_str());
}

DevicePlugin::Reply DevicePlugin::handle(const Command& command, MutableResponse& response) {
    static const std::map<std::string_view, decltype(&DevicePlugin::handleOther)> handlers{
        {DevicePluginCommandLock, &DevicePlugin::handleLock},
        {DevicePluginCommandUnlock, &DevicePlugin::handleUnlock},
        {DevicePluginCommandClearCalibration, &DevicePlugin::handleClearCalibration},
        {DevicePluginCommandGetCommands, &DevicePlugin::handleGetCommands},
        {DevicePluginCommandPoll, &DevicePlugin::handleStatus},
        {DevicePluginCommandpoll, &DevicePlugin::handleStatus},
        {DevicePluginCommandStatus, &DevicePlugin::handleStatus},
        {DevicePluginCommandDisable, &DevicePlugin::handleDeprecated},
        {DevicePluginCommandEnable, &DevicePlugin::handleDeprecated},
        {DevicePluginCommandSetAttribute, &DevicePlugin::handleSetAttribute},
        {DevicePluginCommandQuit, &DevicePlugin::handleQuit},
        {DevicePluginCommandCalibrate, &DevicePlugin::handleCalibrate},
        {DevicePluginCommandMeasure, &DevicePlugin::handleMeasure},
        {DevicePluginCommandSetMode, &DevicePlugin::handleSetMode},
    };
    const auto found = handlers.find(command.name());
    // An exception from a bundle's code must not reach the run loop. It becomes ErrorUnknown, and
    // the client still gets a response.
    try {
        return (this->*(found == handlers.end() ? &DevicePlugin::handleOther : found->second))(command, response);
    } catch (...) {
        YKLogError("[DevicePlugin::didReceiveCommand] - exception in cmd %s\n", command.name().c_str());
        response.setCode(ErrorUnknown);
        return Reply::Post;
    }
}

DevicePlugin::Reply DevicePlugin::handleClearCalibration(const Command&, MutableResponse&) {
    // Set before the bundle's hook runs, so the record says NotCalibrated even if clearCalibration
    // throws.
    _device.setCalibrationStatus(NotCalibrated);
    clearCalibration();
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleGetCommands(const Command&, MutableResponse& response) {
    response.setData(Data::encoded(_commands.get()));
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleDeprecated(const Command& command, MutableResponse&) {
    YKLogWarning("[DevicePlugin::didReceiveCommand] - Cmd %s call is deprecated\n", command.name().c_str());
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleSetAttribute(const Command& command, MutableResponse& response) {
    if (command.argumentForKey(DevicePluginCommandArgument_key) != DevicePluginAttributeAutoCalibratesOnButtonPress)
        return handleOther(command, response);
    setAutoCalibrateOnButtonPress(
        YKStringGetBoolValue(String(command.argumentForKey(DevicePluginCommandArgumentValue))));
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleCalibrate(const Command& command, MutableResponse& response) {
    // Sent before calibrate, which may block for long. It also goes out when the next line refuses
    // the button press.
    postNotice(ownCommand(DevicePluginCommandBeginCalibrate));
    response.setCode(fromHardware(command) && !_autoCalibrates ? ErrorNoCalibrationByButton : calibrate());
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleMeasure(const Command& command, MutableResponse& response) {
    // The order decides which error a client sees: missing calibration is reported before missing
    // software measurement. With automatic calibration off, the first case gives
    // ErrorNoCalibrationByButton instead of ErrorNotCalibrated.
    if (_device.calibrationStatus() != Calibrated && !canMeasureIfNotCalibrated()) {
        response.setCode(_autoCalibrates ? ErrorNotCalibrated : ErrorNoCalibrationByButton);
    } else if (!fromHardware(command) && !_device.softwareMeasurementAvailable()) {
        response.setCode(ErrorNoSoftwareMeasurement);
    } else if (wantsAdvancedMeasurements()) {
        advancedMeasure(command);
        return Reply::None;
    } else {
        MutableMeasurementSet set;
        response.setCode(measure(set));
        // A set left half filled by a failed measurement is not handed out.
        if (response.code() == ErrorNone)
            response.setMeasurementSet(set);
    }
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleSetMode(const Command& command, MutableResponse& response) {
    const std::string mode = command.argumentForKey(DevicePluginCommandArgumentMode);
    // setMode is not called at all while a calibration runs.
    response.setCode(_device.calibrationStatus() == Calibrating ? ErrorCalibrationRunning : setMode(mode));
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleOther(const Command& command, MutableResponse& response) {
    if (!processCommand(command, response))
        response.setCode(ErrorUnknownCommand);
    return Reply::Post;
}

// --- A client's lock: a courtesy among the programs of one machine, no access right

bool DevicePlugin::checkLockAndRespondAccordinglyForCommand(const Command& command) {
    if (!isLocked() || fromHardware(command))
        return false;
    // Others may still ask for commands and status. Everything else from them is refused,
    // including an attempt to lock or unlock.
    if (command.receipt().processIdentifier() != _lockHolder)
        return !onlyAsks(command.name());
    // Each command of the holder starts the time anew, so the lock runs out only after a pause.
    startLockTimer();
    return false;
}

DevicePlugin::Reply DevicePlugin::handleLock(const Command& command, MutableResponse&) {
    // A holder who locks again merely renews the lock, because didReceiveCommand has already
    // refused other clients.
    _lockHolder = command.receipt().processIdentifier();
    startLockTimer();
    return Reply::Post;
}

DevicePlugin::Reply DevicePlugin::handleUnlock(const Command& command, MutableResponse&) {
    // An unlock without a lock changes nothing and still succeeds. The test for a lock also
    // ensures that giveUpLock finds a timer.
    if (isLocked() && command.receipt().processIdentifier() == _lockHolder)
        giveUpLock();
    return Reply::Post;
}

void DevicePlugin::startLockTimer() {
    if (!_lockTimer) {
        _lockTimer = std::make_unique<QTimer>();
        _lockTimer->callOnTimeout([this] {
            giveUpLock();
            announceStatus();
        });
    }
    // Seconds become milliseconds within 0 to 30000: a timeout of 2.5 gives 2500, and one of 45
    // gives 30000. Starting a running timer restarts it. The timer would repeat, but giveUpLock
    // stops it at the first timeout.
    _lockTimer->start(int(1000 * std::clamp(timeoutForLockInSeconds(), 0., longestLock)));
}

// Needs the timer that startLockTimer creates. Stopping it keeps an old timeout from ending the
// next holder's lock early.
void DevicePlugin::giveUpLock() {
    _lockTimer->stop();
    _lockHolder.clear();
}

// --- The instrument's own button

void DevicePlugin::setAutoCalibrateOnButtonPress(bool automatic) {
    // Clients hear of it only if the value really changed.
    if (std::exchange(_autoCalibrates, automatic) != automatic)
        announceStatus();
}

Command DevicePlugin::ownCommand(const std::string& name) const {
    Command command(name);
    command.setDeviceName(deviceName());
    command.setDevicePath(_devicePath);
    return command;
}

namespace {

Command byButton(Command command) {
    // The value comes first and the key second.
    command.setArgumentForKey(DevicePluginCommandArgumentHardware, DevicePluginCommandArgumentSource);
    return command;
}

} // namespace

void DevicePlugin::hardwareInitiatedMeasurementCommand() {
    // Lets clients know of the button press before the measurement can hold up the run loop. For
    // calibration, handleCalibrate sends such a notice itself.
    postNotice(byButton(ownCommand(DevicePluginCommandBeginMeasure)));
    _device.sendCommand(byButton(ownCommand(DevicePluginCommandMeasure)));
}

void DevicePlugin::hardwareInitiatedCalibrateCommand() {
    _device.sendCommand(byButton(ownCommand(DevicePluginCommandCalibrate)));
}

void DevicePlugin::softwareInitiatedMeasurementCommand(const Command& command) {
    _device.sendCommand(command);
}

} // namespace CorvaneDevice
