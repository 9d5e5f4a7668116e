/*
 * Turns whatever is posted into jobs in the center's queue and, when they run, hands commands to
 * the center and then to the simulated instruments. The instruments live on a timeline that is
 * brought up to the real clock before and after each piece of work.
 */
#include "LocalTransport.h"

#include "DeviceCenter.h"

#include <simulation/world.h>

#include <cmath>

namespace corvane {

LocalTransport::LocalTransport(DeviceCenter& center)
    : _center(center)
    , _scene(simulation::world().settings) {
    _clock.start();
    _alarm.setSingleShot(true);
    _alarm.setTimerType(Qt::PreciseTimer);
    QObject::connect(&_alarm, &QTimer::timeout, [this] { _center.runOnce(); });
}

void LocalTransport::postStatus(DeviceRecord record) {
    _center.enqueue([this, record = std::move(record)] { _center.applyStatus(record); });
}

void LocalTransport::postClose(DeviceRecord record) {
    _center.enqueue([this, record = std::move(record)] { _center.applyClose(record); });
}

void LocalTransport::postCommand(Ref<const Command> command) {
    // Counted before it is queued, so isAllHeard() can't be true while the command waits. It
    // counts until the instruments have received it.
    ++_unheard;
    _center.enqueue([this, command = std::move(command)] {
        deliver(*command);
        --_unheard;
    });
}

void LocalTransport::postResponse(Ref<const CommandResponse> response) {
    ++_unheard;
    _center.enqueue([this, response = std::move(response)] {
        --_unheard; // a page may open a question about it
        _center.deliverResponse(*response);
    });
}

void LocalTransport::begin() {
    _begun = true;
    const auto wake = [this] { _center.runOnce(); };
    for (const auto& settings : _scene.settings.instruments) {
        auto device = std::make_unique<SimulatedDevice>(settings, _scene, *this, _center);
        if (!device->exists())
            continue;
        // The pipe keeps a plain pointer to the device. Moving the unique_ptr doesn't move the
        // device, and _pipes is destroyed before _devices.
        _pipes.push_back(std::make_unique<WatchedPipe>(
            settings.pipeName(), [device = device.get()](const std::string& line) { device->operate(line); }, wake));
        _devices.push_back(std::move(device));
    }
    // Only when all devices and pipes exist does the first one report its status.
    for (const auto& device : _devices)
        device->statusChanged();
}

void LocalTransport::run() {
    if (!_begun)
        begin();
    catchUp();
    for (const auto& pipe : _pipes)
        pipe->read();
    catchUp();
}

void LocalTransport::catchUp() {
    auto& timeline = _scene.timeline;
    timeline.advance(_clock.nsecsElapsed() * 1e-9);
    // Rounded up, or the alarm would ring too early: due at 2.5 s with 2.4993 s gone leaves 0.7
    // ms, so it waits 1 ms. Overdue events give 0.
    if (!timeline.empty())
        _alarm.start(std::max(0, int(std::ceil(timeline.due() * 1e3 - _clock.nsecsElapsed() * 1e-6))));
}

void LocalTransport::deliver(const Command& command) {
    _center.deliverCommand(command);
    catchUp();
    for (const auto& device : _devices)
        device->receive(command);
    catchUp();
}

} // namespace corvane
