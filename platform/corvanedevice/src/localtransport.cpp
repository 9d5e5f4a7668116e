/*
 * Hands whatever is posted back to the centre's queue as closures, and plays simulated devices
 * against a running clock. The first run() creates the devices and their pipes. Timeline and clock
 * are brought together before and after pipes are read or a command is delivered. The pipes and
 * the alarm don't call run() themselves but go through the centre's runOnce().
 */
#include "localtransport.h"

#include "devicecenter.h"

#include <simulation/world.h>

#include <cmath>

namespace corvane {

LocalTransport::LocalTransport(DeviceCenter& center)
    : center_(center)
    , scene_(simulation::world().settings) {
    clock_.start();
    alarm_.setSingleShot(true);
    alarm_.setTimerType(Qt::PreciseTimer);
    QObject::connect(&alarm_, &QTimer::timeout, [this] { center_.runOnce(); });
}

void LocalTransport::postStatus(DeviceRecord record) {
    center_.enqueue([this, record = std::move(record)] { center_.applyStatus(record); });
}

void LocalTransport::postClose(DeviceRecord record) {
    center_.enqueue([this, record = std::move(record)] { center_.applyClose(record); });
}

void LocalTransport::postCommand(Ref<const Command> command) {
    // The closure owns a reference, which keeps the command alive until it is delivered.
    center_.enqueue([this, command = std::move(command)] { deliver(*command); });
}

void LocalTransport::postResponse(Ref<const CommandResponse> response) {
    center_.enqueue([this, response = std::move(response)] { center_.deliverResponse(*response); });
}

void LocalTransport::begin() {
    begun_ = true;
    const auto wake = [this] { center_.runOnce(); };
    for (const auto& settings : scene_.settings.instruments) {
        auto device = std::make_unique<SimulatedDevice>(settings, scene_, *this, center_);
        if (!device->exists())
            continue;
        // The raw pointer stays good when the unique_ptr moves into devices_, and pipes_ is
        // destroyed before devices_.
        pipes_.push_back(std::make_unique<OperatorPipe>(
            settings.name, [device = device.get()](const std::string& line) { device->operate(line); }, wake));
        devices_.push_back(std::move(device));
    }
    if (auto* monitor = simulation::world().monitor.get())
        pipes_.push_back(std::make_unique<OperatorPipe>(
            "Monitor", [monitor](const std::string& line) { monitor->operate(line); }, wake));
    for (const auto& device : devices_)
        device->statusChanged();
}

void LocalTransport::run() {
    if (!begun_)
        begin();
    catchUp();
    for (const auto& pipe : pipes_)
        pipe->read();
    catchUp();
}

void LocalTransport::catchUp() {
    auto& timeline = scene_.timeline;
    timeline.advance(clock_.nsecsElapsed() * 1e-9);
    // Rounds up so that the alarm doesn't ring before the entry is due: 2000.5 ms due at 1998.1 ms
    // elapsed leaves 2.4, so it waits 3. An overdue entry gives 0.
    if (!timeline.empty())
        alarm_.start(std::max(0, int(std::ceil(timeline.due() * 1e3 - clock_.nsecsElapsed() * 1e-6))));
}

void LocalTransport::deliver(const Command& command) {
    center_.deliverCommand(command);
    catchUp();
    for (const auto& device : devices_)
        device->receive(command);
    // Sets the alarm anew for what the devices may have put on the timeline.
    catchUp();
}

} // namespace corvane
