#pragma once

#include "Command.h"

#include <simulation/instrument.h>

namespace corvane {

class DeviceCenter;
class LocalTransport;

// Carries one simulated instrument inside the program and answers for it as the process of a real one does.
class SimulatedDevice final : public simulation::Host {
public:
    SimulatedDevice(const simulation::InstrumentSettings& settings, simulation::Scene& scene, LocalTransport& transport,
                    DeviceCenter& center);

    bool exists() const { return _instrument != nullptr; } // false for a name that nothing simulates
    void receive(const Command& command);
    void operate(const std::string& line) { _instrument->operate(line); }

    void statusChanged() override;
    void buttonPressed(const std::string& command) override;
    void answerUnasked(const std::string& command) override;
    std::optional<Request> request() override;
    int requestedSheet() override;
    bool isAllHeard() const override;

private:
    int refusal(const Command& command) const; // code of a command that never reaches the instrument, else 0
    bool calibratesByButton() const;
    void announce(const char* name, const char* source);
    Ref<Command> ownCommand(const std::string& name, const char* source) const;
    void answer(const Command& command, const simulation::Answer& answer);

    LocalTransport& _transport;
    DeviceCenter& _center;
    std::unique_ptr<simulation::Instrument> _instrument;
};

} // namespace corvane
