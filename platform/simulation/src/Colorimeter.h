#pragma once

#include "Emission.h"

namespace simulation {

// The third-generation display colorimeter. Its diffuser arm decides what it measures: the screen, or the room's light.
class Colorimeter final : public Instrument {
public:
    Colorimeter(const InstrumentSettings& settings, Scene& scene, Host& host);

private:
    bool handle(const Command& command, const Reply& reply) override;
    bool act(const std::string& action, const std::vector<std::string>& arguments) override;

    void setLight(const Command& command, const Reply& reply);
    void measure(const Command& command, const Reply& reply);
    void listCalibrations(const Command& command, const Reply& reply);
    void setAttribute(const Command& command, const Reply& reply);
    void tellRefreshRate(const Command& command, const Reply& reply);
    void turnDiffuser(bool closed);

    ScreenView _view;
    bool _turning = false; // somebody is about to turn the diffuser
};

} // namespace simulation
