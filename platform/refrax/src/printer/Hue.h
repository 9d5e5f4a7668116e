#pragma once

#include "science/ColourMath.h"

// Lab with straight lines of constant hue, by the opponent signals of IPT: in plain Lab, blue fades into violet.
// Lightness and greys are the same.
Triple hueLinear(const Triple& lab);
Triple labOfHueLinear(const Triple& colour);
// What a small change of a Lab colour becomes there (the Jacobian).
Matrix3 hueLinearSlopes(const Triple& lab);

// What is left of a Lab colour when it fades to grey: 1 all of it, 0 the grey. More than 1 makes it stronger.
inline Triple withChroma(const Triple& lab, double share) {
    const Triple colour = hueLinear(lab);
    return labOfHueLinear({colour[0], share * colour[1], share * colour[2]});
}

inline double chromaOf(const Triple& lab) {
    return std::hypot(lab[1], lab[2]);
}

// 1 at no distance. The width is the standard deviation.
inline double gaussian(double distance, double width) {
    return std::exp(-distance * distance / (2 * width * width));
}
