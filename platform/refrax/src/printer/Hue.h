#pragma once

#include "science/ColourMath.h"

// Lab bends the lines on which people see one hue: blue fades into violet there. Here they are straight. Otherwise the
// three numbers mean much the same, and greys are the same.
Triple hueTrue(const Triple& lab);
Triple labOfHueTrue(const Triple& colour);
// What a small change of a Lab colour becomes there (the Jacobian).
Matrix3 hueTrueSlopes(const Triple& lab);

// What is left of a Lab colour when it fades to grey: 1 all of it, 0 the grey. More than 1 makes it stronger.
inline Triple faded(const Triple& lab, double share) {
    const Triple colour = hueTrue(lab);
    return labOfHueTrue({colour[0], share * colour[1], share * colour[2]});
}

inline double chromaOf(const Triple& lab) {
    return std::hypot(lab[1], lab[2]);
}

// 1 at no distance, and ever less beyond the width (Gauss's curve).
inline double bell(double distance, double width) {
    return std::exp(-distance * distance / (2 * width * width));
}
