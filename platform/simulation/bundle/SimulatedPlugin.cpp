/*
 * Runs a simulated instrument behind the plugin interface, in step with real time. catchUp() moves
 * the timeline to the elapsed time and reads the operator's pipe, and one alarm wakes it for the
 * next thing due. Commands reach the instrument through ask(), or through await() where the caller
 * needs the answer before it returns. The instrument reports back through the Host methods at the
 * end. connect() has to create the instrument before most of the other methods can run.
 */
#include "SimulatedPlugin.h"

#include <corvanedevice/simulated.h>
#include <simulation/world.h>

#include <cmath>
#include <thread>

using namespace CorvaneDevice;

namespace {

simulation::Command forModel(const Command& command) {
    simulation::Command result;
    YKSimulationReadCommand(command.get(), &result);
    return result;
}

} // namespace

SimulatedPlugin::SimulatedPlugin(YKStringRef devicePath, YKStringRef bundlePath)
    : DevicePlugin(devicePath, bundlePath)
    , _scene(simulation::world().settings) {
    _clock.start();
    // Each alarm is set anew for the next due time, since the intervals differ. Qt's default
    // coarse timer could be some percent off.
    _alarm.setSingleShot(true);
    _alarm.setTimerType(Qt::PreciseTimer);
    _alarm.callOnTimeout([this] { catchUp(); });
}

DevicePluginConnectResult SimulatedPlugin::connect() {
    const auto attached = simulation::attachedInstruments();
    const auto settings = std::ranges::find(attached, devicePath(), &simulation::InstrumentSettings::path);
    if (settings != attached.end())
        _instrument = simulation::makeInstrument(*settings, _scene, *this);
    if (!_instrument)
        return DevicePluginConnectNotFound;
    _pipe.emplace(settings->pipeName(), [this](const std::string& line) { _instrument->operate(line); });
    // Without a descriptor there is no notifier, and the pipe is read only when an alarm or a
    // command calls catchUp().
    if (_pipe->descriptor() >= 0)
        QObject::connect(&_pipeNotifier.emplace(_pipe->descriptor(), QSocketNotifier::Read),
                         &QSocketNotifier::activated, [this] { catchUp(); });
    statusChanged();
    setAlarm();
    return DevicePluginConnectSuccess;
}

// --- Time

void SimulatedPlugin::catchUp() {
    // Time moves first, so that the operator's lines act on an instrument that is up to date.
    _scene.timeline.advance(_clock.nsecsElapsed() * 1e-9);
    _pipe->read();
    setAlarm();
}

void SimulatedPlugin::setAlarm() {
    // Starting a running timer replaces its deadline, so this may be called after any change to
    // the timeline.
    if (!_scene.timeline.empty())
        _alarm.start(untilDue());
}

std::chrono::milliseconds SimulatedPlugin::untilDue() const {
    const double milliseconds = _scene.timeline.due() * 1e3 - _clock.nsecsElapsed() * 1e-6;
    // Rounded up so that the alarm does not ring too early: 2.3 ms becomes 3. What is overdue
    // gives 0.
    return std::chrono::milliseconds(std::max(0, int(std::ceil(milliseconds))));
}

// --- To the instrument

void SimulatedPlugin::didReceiveCommand(const Command& command) {
    if (!_instrument)
        return;
    catchUp();
    DevicePlugin::didReceiveCommand(command);
    // The command may have put something new on the timeline after catchUp() set the alarm.
    setAlarm();
}

void SimulatedPlugin::ask(const simulation::Command& command, const simulation::Reply& reply) {
    _instrument->attached() ? _instrument->command(command, reply) : reply({ErrorDeviceNotAvailable});
}

// Holds the run loop for as long as the instrument needs, as a real one's SDK does.
simulation::Answer SimulatedPlugin::await(const simulation::Command& command) {
    // Shared with the reply, because the loop can end before an answer comes, and a reply called
    // later must still find its target.
    const auto answer = std::make_shared<std::optional<simulation::Answer>>();
    ask(command, [answer](const simulation::Answer& given) { *answer = given; });
    // With an empty timeline nothing is left that could bring the answer, so waiting ends there as
    // well as when the instrument is gone. Both count as device not available.
    while (!*answer && _instrument->attached() && !_scene.timeline.empty()) {
        std::this_thread::sleep_for(untilDue());
        catchUp();
    }
    return answer->value_or(simulation::Answer{ErrorDeviceNotAvailable});
}

void SimulatedPlugin::clearCalibration() {
    await({DevicePluginCommandClearCalibration});
    statusChanged(); // one that needs no calibration keeps it
}

void SimulatedPlugin::advancedMeasure(const Command& command) {
    // The reply keeps its own copy of the command, as it may run after this method has returned.
    // Each call sends a separate response.
    ask(forModel(command), [command](const simulation::Answer& answer) {
        MutableResponse response(command);
        YKSimulationFillResponse(response.get(), &answer);
        response.send();
    });
}

bool SimulatedPlugin::processCommand(const Command& command, MutableResponse& response) {
    // Sent before await() blocks, so that the start of the calibration is announced ahead of its
    // result.
    if (command.name() == "CalibrateBlack")
        MutableResponse(ownCommand(DevicePluginCommandBeginCalibrate)).send();
    const simulation::Answer answer = await(forModel(command));
    YKSimulationFillResponse(response.get(), &answer);
    return true;
}

// --- From the instrument. What it begins by itself waits until the command at hand is answered.

void SimulatedPlugin::statusChanged() {
    YKSimulationDescribeDevice(device().get(), &_instrument->record());
    device().setConnected(_instrument->attached());
    device().setAvailable(_instrument->attached());
    announceStatus();
}

void SimulatedPlugin::buttonPressed(const std::string& command) {
    // A timer of 0 runs once control is back in the event loop. Any command other than measuring
    // is taken as calibration.
    QTimer::singleShot(0, [this, command] {
        command == DevicePluginCommandMeasure ? hardwareInitiatedMeasurementCommand()
                                              : hardwareInitiatedCalibrateCommand();
    });
}

void SimulatedPlugin::answerUnasked(const std::string& command) {
    QTimer::singleShot(0, [this, command] { MutableResponse(ownCommand(command)).send(); });
}

DEVICE_PLUGIN_EXPORTS(SimulatedPlugin)
