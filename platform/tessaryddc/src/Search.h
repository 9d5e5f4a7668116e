#pragma once

#include <simulation/othermonitor.h>
#include <tessaryddc/tessaryddc.h>

// Sets a monitor's controls by measuring what they do. Every step throws its status when it fails.
class Search {
public:
    using XYZ = std::array<double, 3>;

    Search(simulation::OtherMonitor& monitor, CCalTargetDisplayBase& screen, CGenericCalibrator& instrument);

    void findInstrument();
    void setWhite(double x, double y);
    void setLuminance(double wanted);
    void putBack() noexcept; // the settings that the monitor had

private:
    // As the monitor counts them
    struct Controls {
        bool operator==(const Controls&) const = default;
        int brightness;
        std::array<int, 3> gains;
    };

    static Controls read(const simulation::OtherMonitor& monitor);
    void set(const Controls& controls);
    XYZ measure(short red, short green, short blue);
    XYZ measureWhite() { return measure(255, 255, 255); }
    Controls corrected(const XYZ& white, const std::array<XYZ, 3>& primaries, const XYZ& wanted) const;
    double luminanceAt(int brightness);

    simulation::OtherMonitor& _monitor;
    CCalTargetDisplayBase& _screen;
    CGenericCalibrator& _instrument;
    const Controls _before;
    Controls _now;
};
