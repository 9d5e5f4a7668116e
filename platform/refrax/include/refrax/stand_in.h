#pragma once

// Screens that play another monitor, and paper that simulated instruments measure. Whoever has such things hands itself
// to the engine, which else knows only real ones.

#include <refrax/chart_order.h>

#include <string>
#include <utility>
#include <vector>

namespace refrax {

struct PlayedMonitor {
    int screen = 0; // a display's number
    std::string name, manufacturer, serialNumber, hardwareId;
};

struct PrintedChart {
    std::string name;
    ChartGrid grid;
    double patchWidth = 0, patchHeight = 0;                          // millimetres
    std::vector<std::pair<ChartPlace, std::vector<double>>> patches; // RGB to 255, or inks to 100
};

class StandIn {
public:
    virtual std::vector<PlayedMonitor> monitors() const = 0;
    virtual void takePrint(const PrintedChart& chart) const = 0; // which goes to paper, or into files for it

protected:
    ~StandIn() = default;
};

} // namespace refrax

#pragma GCC visibility push(default)
extern "C" void YKSetStandIn(const refrax::StandIn* standIn); // who lives as long as the engine; also before main
#pragma GCC visibility pop
