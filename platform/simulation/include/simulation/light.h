#pragma once

#include <simulation/spectrum.h>

namespace simulation {

// A panel with three primaries. Synthetic displays of other kinds change these figures, or what they pass to it.
struct DisplayModel {
    struct Primary {
        double centre, width; // nm
    };
    double whiteX = 0.3127, whiteY = 0.3290;
    double luminance = 250; // of full white, cd/m2
    double black = 0.25;    // cd/m2
    double gamma = 2.2;
    std::array<Primary, 3> primaries{{{622, 14}, {530, 18}, {460, 12}}};
};

class Display {
public:
    explicit Display(const DisplayModel& model = {});

    // Light of a colour (0 to 255) with that share of the full backlight.
    Spectrum emission(const Triple& rgb, double backlight = 1) const;

private:
    double _gamma;
    std::array<Spectrum, 3> _primaries; // at full drive
    Spectrum _black;
};

// Light in the room, as it falls on an instrument's diffuser: its luminance is illuminance / pi.
Spectrum ambientLight(double lux, double kelvin);

} // namespace simulation
