#pragma once

#include "operatorpipe.h"
#include "simulateddevice.h"
#include "transport.h"

#include <simulation/scene.h>

#include <QElapsedTimer>
#include <QTimer>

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

private:
    void begin();
    void catchUp(); // with the time
    void deliver(const Command& command);

    DeviceCenter& center_;
    simulation::Scene scene_;
    std::vector<std::unique_ptr<SimulatedDevice>> devices_;
    std::vector<std::unique_ptr<OperatorPipe>> pipes_;
    bool begun_ = false;
    QElapsedTimer clock_;
    QTimer alarm_;
};

} // namespace corvane
