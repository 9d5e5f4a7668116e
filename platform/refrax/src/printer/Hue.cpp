#include "printer/Hue.h"

#include <algorithm>

namespace {

// The cones of IPT (Ebner and Fairchild), each 1 for white. It is made for D65, to which Bradford's matrix leads.
constexpr Matrix3 toD65{
    {0.9555766, -0.0230393, 0.0631636, -0.0282895, 1.0099416, 0.0210077, 0.0122982, -0.0204830, 1.3299098}};
constexpr Matrix3 answers = Matrix3{{0.4002, 0.7075, -0.0807, -0.2280, 1.1500, 0.0612, 0, 0, 0.9184}} * toD65;
constexpr Matrix3 cones = Matrix3::diagonal(answers * whiteD50).inverse() * answers * Matrix3::diagonal(whiteD50);
constexpr Matrix3 xyzOfCones = cones.inverse();
// Its opponent signals, scaled for a chroma like that of Lab.
constexpr Matrix3 opponents =
    Matrix3::diagonal({100, 150, 150}) * Matrix3{{0.4, 0.4, 0.2, 4.455, -4.851, 0.396, 0.8056, 0.3572, -1.1628}};
constexpr Matrix3 signalsOfOpponents = opponents.inverse();
constexpr Matrix3 rootsOfLab{{1 / 116.0, 1 / 500.0, 0, 1 / 116.0, 0, 0, 1 / 116.0, 0, -1 / 200.0}};

// What a cone makes of its light. In the dark it goes straight on, as Lab does.
constexpr double exponent = 0.43;
constexpr double darkSignal = 0.131015203, darkSlope = exponent * darkSignal / cie::epsilon;

double signalOf(double light) {
    return light > cie::epsilon ? std::pow(light, exponent) : darkSignal + darkSlope * (light - cie::epsilon);
}

double signalSlope(double light) {
    return light > cie::epsilon ? exponent * std::pow(light, exponent - 1) : darkSlope;
}

double lightOf(double signal) {
    return signal > darkSignal ? std::pow(signal, 1 / exponent) : cie::epsilon + (signal - darkSignal) / darkSlope;
}

double cubeSlope(double root) {
    return root * root * root > cie::epsilon ? 3 * root * root : 116 / cie::kappa;
}

Triple each(const Triple& values, double (*function)(double)) {
    return {function(values[0]), function(values[1]), function(values[2])};
}

Triple rootsOf(const Triple& lab) {
    return rootsOfLab * Triple{lab[0] + 16, lab[1], lab[2]};
}

} // namespace

Triple hueLinear(const Triple& lab) {
    Triple colour = opponents * each(cones * each(rootsOf(lab), cie::cube), signalOf);
    colour[0] = lab[0];
    return colour;
}

Matrix3 hueLinearSlopes(const Triple& lab) {
    const Triple roots = rootsOf(lab);
    Matrix3 slopes = opponents * Matrix3::diagonal(each(cones * each(roots, cie::cube), signalSlope)) * cones *
                     Matrix3::diagonal(each(roots, cubeSlope)) * rootsOfLab;
    std::ranges::copy(Triple{1, 0, 0}, slopes.m.begin());
    return slopes;
}

// All signals rise together until the light is the right one.
Triple labOfHueLinear(const Triple& colour) {
    constexpr int rounds = 6;
    const double wanted = signalOf(cie::cube((colour[0] + 16) / 116));
    Triple signals = signalsOfOpponents * Triple{100 * wanted, colour[1], colour[2]}, light{};
    for (int round = 0; round < rounds; ++round) {
        light = xyzOfCones * each(signals, lightOf);
        const double missing = wanted - signalOf(light[1]);
        for (double& signal : signals)
            signal += missing;
    }
    const Triple lab = xyzToLab(light, {1, 1, 1});
    return {colour[0], lab[1], lab[2]};
}
