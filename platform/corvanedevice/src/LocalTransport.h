#pragma once

#include "SimulatedDevice.h"
#include "Transport.h"
#include "WatchedPipe.h"

#include <simulation/scene.h>

#include <QElapsedTimer>
#include <QTimer>

#include <atomic>

namespace corvane {

class DeviceCenter;

// A loop inside the process: whatever is sent comes back to everybody in it, among them the simulated instruments.
class LocalTransport final : public Transport {
public:
    explicit LocalTransport(DeviceCenter& center);

    void postStatus(DeviceRecord record) override;
    void postClose(DeviceRecord record) override;
    void postCommand(Ref<const Command> command) override;
    void postResponse(Ref<const CommandResponse> response) override;
    void run() override;
    bool isAllHeard() const { return _unheard == 0; }

private:
    void begin();
    void catchUp(); // with the time
    void deliver(const Command& command);

    DeviceCenter& _center;
    simulation::Scene _scene;
    std::vector<std::unique_ptr<SimulatedDevice>> _devices;
    std::vector<std::unique_ptr<WatchedPipe>> _pipes;
    bool _begun = false;
    std::atomic<int> _unheard = 0; // commands and answers on their way
    QElapsedTimer _clock;
    QTimer _alarm;
};

} // namespace corvane
