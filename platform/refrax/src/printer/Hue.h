#pragma once

#include "science/ColourMath.h"

// Lab bends the lines on which people see one hue: blue fades into violet there. Here they are straight. Otherwise the
// three numbers mean much the same, and greys are the same.
Triple hueTrue(const Triple& lab);
Triple labOfHueTrue(const Triple& colour);

// What is left of a Lab colour when it fades to grey: 1 all of it, 0 the grey.
inline Triple faded(const Triple& lab, double share) {
    const Triple colour = hueTrue(lab);
    return labOfHueTrue({colour[0], share * colour[1], share * colour[2]});
}
