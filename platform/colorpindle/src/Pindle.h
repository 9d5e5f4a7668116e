#pragma once

#include <colorpindle/colorpindle.h>
#include <simulation/scene.h>

namespace pindle {

// The simulated instrument: a dial, a button, and whatever lies under it.
class Pindle {
public:
    struct Sample {
        simulation::Spectrum spectrum;
        simulation::Triple lab;
    };

    Pindle();

    PINDLE_Result connect();
    std::string pipeName() const { return _settings.pipeName(); }
    std::string option(const std::string& name) const;
    PINDLE_Result setOption(const std::string& name, const std::string& value);
    bool isOnTile() const { return option("SensorPosition") == "WhiteTile"; }
    PINDLE_Result calibrate();
    PINDLE_Result measure();
    const std::vector<Sample>& samples() const { return _samples; }
    PINDLE_Result fail(PINDLE_Result result, const std::string& text);

    // "dial Ambient", "press", "fail 6": the next calibration or measurement ends with that result.
    std::optional<PINDLE_DeviceMessage> operate(const std::string& line);

private:
    PINDLE_Result work(double seconds);
    PINDLE_Result readPaper(bool wholeColumn);

    simulation::Scene _scene;
    simulation::InstrumentSettings _settings;
    std::map<std::string, std::string> _options;
    std::vector<Sample> _samples;
    simulation::Place _next;
    int _fault = 0;
};

} // namespace pindle
