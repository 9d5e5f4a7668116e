/*
 * Joins two interfaces in one class: the device service calls it as a plugin, and the simulated
 * instrument calls it as its host. Time and the operator's pipe enter through Qt's event loop,
 * while calls that must return a result wait in await() and keep the simulation moving themselves.
 */
#pragma once

#include "framework/DevicePlugin.h"

#include <simulation/instrument.h>
#include <simulation/operatorpipe.h>

#include <QElapsedTimer>
#include <QSocketNotifier>
#include <QTimer>

// Carries one of the application's four simulated instruments in a host process of the device service.
class SimulatedPlugin final : public CorvaneDevice::DevicePlugin, private simulation::Host {
public:
    SimulatedPlugin(YKStringRef devicePath, YKStringRef bundlePath);

private:
    using Command = CorvaneDevice::Command;
    using Error = CorvaneDevice::Error;

    CorvaneDevice::DevicePluginConnectResult connect() override;
    bool disconnect() override { return true; }
    void didReceiveCommand(const Command& command) override;
    // await() returns only when the outcome is known, so the code is the final one.
    Error calibrate() override { return await({"Calibrate"}).code; }
    void clearCalibration() override;
    Error setMode(const std::string& mode) override { return await({"SetMode", {{"Mode", mode}}}).code; }
    // Reads the instrument directly and therefore needs a successful connect() first.
    bool canMeasureIfNotCalibrated() override { return _instrument->measuresUncalibrated(); }
    bool wantsAdvancedMeasurements() override { return true; } // rows come one by one, and may be cancelled
    void advancedMeasure(const Command& command) override;
    bool processCommand(const Command& command, CorvaneDevice::MutableResponse& response) override;

    void statusChanged() override;
    void buttonPressed(const std::string& command) override;
    void answerUnasked(const std::string& command) override;

    void ask(const simulation::Command& command, const simulation::Reply& reply);
    simulation::Answer await(const simulation::Command& command);
    void catchUp(); // with the operator and the time
    void setAlarm();
    std::chrono::milliseconds untilDue() const;

    // The order matters at destruction, which runs backwards: the notifier goes before the pipe it
    // watches, the pipe before the instrument its callback uses, and the instrument before the
    // scene it was made with.
    simulation::Scene _scene;
    std::unique_ptr<simulation::Instrument> _instrument;
    std::optional<simulation::OperatorPipe> _pipe;
    std::optional<QSocketNotifier> _pipeNotifier;
    // Started once in the constructor; the timeline counts its seconds from there.
    QElapsedTimer _clock;
    QTimer _alarm;
};
