#pragma once

#include "params/ProfileParams.h"

#include <optional>

// How the light of the room changes the greys of a display, after the CIECAM02 model: in the dark they look flatter
// than in a lit room, and have to differ more. Luminances are shares of white, which stays as it is.
class AmbientLight {
public:
    // None where nobody measured it. Projectors stand in the dark.
    static std::optional<AmbientLight> around(const DisplayParams& params, double whiteLuminance);

    double displayed(double intended) const; // what has to be shown
    double intended(double displayed) const;

private:
    struct Surround {
        double contrast;   // c of the model
        double adaptation; // F_L
        double lightness(double luminance) const;
        double luminance(double lightness) const;
        static Surround of(double lux, double whiteLuminance);
    };
    AmbientLight(const Surround& room, const Surround& usual)
        : room(room)
        , usual(usual) {}

    Surround room, usual;
};
