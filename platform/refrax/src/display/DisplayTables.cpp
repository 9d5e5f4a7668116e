/*
 * Works out the curves, matrix and tables of a profile from a view, which tells the colour of any
 * RGB. The channel path comes first, since both tables take their input curves from it. The table
 * to colour asks the view at each node, while the one to the device searches at each node for the
 * RGB whose colour comes nearest to what the path promises.
 */
#include "display/DisplayTables.h"

#include "display/NearestDrive.h"
#include "profile/IccProfile.h"

#include <algorithm>

namespace {

constexpr std::size_t curveSamples = 1024;
constexpr int gridPoints = 17;

// Where a rising curve reaches a value.
double inverse(const ToneCurve& curve, double value) {
    // Finds the first sample above the value, so a flat stretch leads to its end and the division
    // below never meets a step of 0. A value halfway between the first two samples gives 0.5 /
    // 1023.
    const auto above = std::ranges::upper_bound(curve.samples, value);
    if (above == curve.samples.begin())
        return 0;
    if (above == curve.samples.end())
        return 1;
    const auto below = above - 1;
    return (double(below - curve.samples.begin()) + (value - *below) / (*above - *below)) / (curveSamples - 1);
}

ToneCurve inverseCurve(const ToneCurve& curve) {
    std::vector<double> samples;
    for (std::size_t i = 0; i < curveSamples; ++i)
        samples.push_back(inverse(curve, double(i) / (curveSamples - 1)));
    return ToneCurve::sampled(std::move(samples));
}

// Black gives some light as well; without it a curve begins at 0, as the axis of a table does.
ToneCurve withoutBlack(ToneCurve curve) {
    // The curve must rise from its first sample to its last, or the range is 0. From 0.01 to 1, a
    // sample of 0.505 becomes 0.495 / 0.99 = 0.5.
    const double first = curve.samples.front(), range = curve.samples.back() - first;
    for (double& sample : curve.samples)
        sample = (sample - first) / range;
    return curve;
}

} // namespace

ChannelPath::ChannelPath(const ColourView& view) {
    // The light of black is shared out among the channels, so that they make it together.
    const Triple black = view({0, 0, 0});
    Matrix3 lights;
    for (int channel = 0; channel < 3; ++channel) {
        Triple alone{};
        alone[channel] = 1;
        const Triple xyz = view(alone);
        for (int axis = 0; axis < 3; ++axis)
            lights.m[3 * axis + channel] = xyz[axis] - black[axis];
    }
    const Triple dark = lights.inverse() * black;
    // `dark` is black in units of the channels. Making each channel larger by its part lets the
    // three together give their own light and that of black.
    primaries = lights * Matrix3::diagonal({1 + dark[0], 1 + dark[1], 1 + dark[2]});
    // Scales the columns so that full channels add up to the D50 white exactly, even where the
    // display's white is more or less than their sum.
    primaries = primaries * Matrix3::diagonal(primaries.inverse() * whiteD50);

    const Matrix3 channelsOf = primaries.inverse();
    for (std::size_t i = 0; i < curveSamples; ++i) {
        const double grey = double(i) / (curveSamples - 1);
        const Triple light = channelsOf * view({grey, grey, grey});
        for (int channel = 0; channel < 3; ++channel) {
            std::vector<double>& samples = curves[channel].samples;
            // No sample may fall below the one before: `inverse` searches by halves and needs them
            // in order.
            samples.push_back(std::clamp(light[channel], samples.empty() ? 0 : samples.back(), 1.0));
        }
    }
    for (ToneCurve& curve : curves)
        curve.samples.back() = 1;
}

ProfileTable tableToColour(const ColourView& view, const ChannelPath& path) {
    ProfileTable table(YK_RGB, YK_XYZ, gridPoints);
    for (const ToneCurve& curve : path.curves)
        table.inputCurves.push_back(withoutBlack(curve));
    for (std::size_t node = 0; node < table.size(); ++node) {
        Triple place, rgb;
        table.colourAt(node, place.data());
        // Programs send RGB through the input curves before they look into the grid. So a node's
        // place is led back through the curve, to store the colour of the RGB that really arrives
        // there.
        for (int channel = 0; channel < 3; ++channel)
            rgb[channel] = inverse(table.inputCurves[channel], place[channel] / fullValue(YK_RGB));
        std::ranges::copy(view(rgb), table[node].begin());
    }
    return table;
}

ProfileTable tableToDevice(const ColourView& view, const ChannelPath& path) {
    ProfileTable table(YK_XYZ, YK_RGB, gridPoints);
    // The inverse curves turn light back into drives, so the nodes are spaced evenly in drives and
    // the dark part gets its fair share of them.
    for (const ToneCurve& curve : path.curves)
        table.inputCurves.push_back(inverseCurve(curve));
    const auto colourOf = [&](const Triple& rgb) { return xyzToLab(view(rgb)); };
    std::size_t node = 0;
    for (int red = 0; red < gridPoints; ++red)
        for (int green = 0; green < gridPoints; ++green)
            for (int blue = 0; blue < gridPoints; ++blue, ++node) {
                const Triple place{double(red) / (gridPoints - 1), double(green) / (gridPoints - 1),
                                   double(blue) / (gridPoints - 1)};
                Triple light;
                for (int channel = 0; channel < 3; ++channel)
                    light[channel] = path.curves[channel](place[channel]);
                // Where light simply adds up, `place` is already the answer; elsewhere it is a
                // close start for the search.
                const Triple rgb = nearestDrive(colourOf, xyzToLab(path.primaries * light), place);
                std::ranges::transform(rgb, table[node].begin(),
                                       [](double value) { return float(value * fullValue(YK_RGB)); });
            }
    return table;
}
