#include "printer/Hue.h"

namespace {

// The eye's cones after von Kries.
constexpr Matrix3 cones{{0.40024, 0.70760, -0.08081, -0.22630, 1.16532, 0.04570, 0, 0, 0.91822}};
constexpr Matrix3 xyzOfCones = cones.inverse();
constexpr Triple white = cones * whiteD50;
constexpr double redScale = 700, blueScale = 200; // for a chroma like that of Lab

} // namespace

Triple hueTrue(const Triple& lab) {
    Triple answer = cones * labToXyz(lab);
    for (int cone = 0; cone < 3; ++cone)
        answer[cone] = cie::root(answer[cone] / white[cone]);
    const auto [red, green, blue] = answer;
    return {116 * (2 * red + green) / 3 - 16, redScale * (red - green), blueScale * ((red + green) / 2 - blue)};
}

Triple labOfHueTrue(const Triple& colour) {
    const double lightness = (colour[0] + 16) / 116, more = colour[1] / redScale;
    const double red = lightness + more / 3, green = red - more, blue = (red + green) / 2 - colour[2] / blueScale;
    return xyzToLab(xyzOfCones *
                    Triple{white[0] * cie::cube(red), white[1] * cie::cube(green), white[2] * cie::cube(blue)});
}
