#include "printer/PrinterTables.h"

#include "printer/Parallel.h"
#include "profile/IccProfile.h"

#include <algorithm>
#include <cmath>

namespace {

// --- Curves

constexpr int curveSamples = 1024; // as many as the writer wants

template<class Curve>
ToneCurve sampledCurve(const Curve& curve) {
    std::vector<double> samples(curveSamples);
    for (int i = 0; i < curveSamples; ++i)
        samples[i] = std::clamp<double>(curve(double(i) / (curveSamples - 1)), 0, 1);
    return ToneCurve::sampled(std::move(samples));
}

// RGB is the light that an ink leaves.
double inkShare(int deviceSpace, double deviceShare) {
    return deviceSpace == YK_RGB ? 1 - deviceShare : deviceShare;
}

// Where an amount of ink lies on its axis of the grid, and which amount lies there.
ToneCurve coverageCurve(const ForwardModel& model, int ink) {
    return sampledCurve([&](double share) {
        return inkShare(model.deviceSpace, model.coverage(ink, inkShare(model.deviceSpace, share)));
    });
}

// Tables to the device may know less than no ink and more than all of it, that much of a solid. Their curves end where
// the inks do. Bare paper falls on a sample of the curve. Eight bits are too few for it.
double rangeBeyond(int bits) {
    constexpr double samples = 170;
    return bits == 8 ? 0 : samples / (curveSamples - 1 - 2 * samples);
}

ToneCurve amountCurve(const ForwardModel& model, int ink, int bits) {
    const double beyond = rangeBeyond(bits);
    // With 8 bits white lies a little beside its grid point. The first steps of ink are none, so that paper stays bare.
    const double bare = bits == 8 ? 2.5 / 255 : 0;
    return sampledCurve([&](double share) {
        const double coverage = std::lerp(-beyond, 1 + beyond, inkShare(model.deviceSpace, share));
        return inkShare(model.deviceSpace, coverage > bare ? model.amount(ink, coverage) : 0);
    });
}

// --- Points of the tables to the device

InkAmounts coverageOf(const ForwardModel& model, const InkAmounts& amounts) {
    InkAmounts coverage{};
    for (int ink = 0; ink < model.channels; ++ink)
        coverage[ink] = model.coverage(ink, amounts[ink]);
    return coverage;
}

// Whatever lies between points that keep to the limit has to keep to it, too: more than all of an ink counts as what
// the last of it brings.
double countedInk(const ForwardModel& model, const InkAmounts& coverage) {
    constexpr double last = 0.95;
    double sum = 0;
    for (int ink = 0; ink < model.channels; ++ink)
        sum += model.amount(ink, coverage[ink]) +
               std::max(coverage[ink] - 1, 0.0) * std::max((1 - model.amount(ink, last)) / (1 - last), 1.0);
    return sum;
}

// What the inks cover at a point of the table. Outside of what the printer has they go on as they came: if they ended
// there, colours halfway to the last point inside would become too pale. But not so far that the point itself would get
// another colour.
InkAmounts coverageAt(const Separator& separator, const Triple& wanted, const Separator::Print& print, double beyond) {
    constexpr double sameColour = 0.05, fadeBegins = 12, fadeEnds = 24; // Delta E
    constexpr double bare = -0.001;
    const ForwardModel& model = separator.model;
    // By the distance. Black changes its course at the surface, and where it went on there would be dark rings.
    const double mostChange = model.deviceSpace == YK_RGB ? 1 : 0.2;
    InkAmounts end = coverageOf(model, print.amounts);
    if (beyond == 0)
        return end;
    if (print.amounts == InkAmounts()) {
        end.fill(bare);
        return end;
    }
    const double distance = deltaE76(wanted, print.lab);
    if (distance < sameColour || distance > fadeEnds)
        return end;
    Triple mirrored;
    for (int axis = 0; axis < 3; ++axis)
        mirrored[axis] = 2 * print.lab[axis] - wanted[axis];
    const InkAmounts inside = coverageOf(model, separator.print(mirrored).amounts);
    for (double share = std::min((fadeEnds - distance) / (fadeEnds - fadeBegins), 1.0); share > 0.05; share /= 2) {
        InkAmounts continued{}, printed{};
        for (int ink = 0; ink < model.channels; ++ink) {
            continued[ink] = std::clamp(end[ink] + share * (end[ink] - inside[ink]), -beyond, 1 + beyond);
            printed[ink] = model.amount(ink, continued[ink]);
        }
        if (countedInk(model, continued) <= separator.inkLimit() &&
            deltaE76(model.print(printed).lab, print.lab) < mostChange * distance)
            return continued;
    }
    return end;
}

// --- Axes of a and b

// Most printed colours are pale: the axes of a and b have their points closer together around grey. Both ways of the
// axis from -1 to 1.
constexpr double greyDensity = 0.65;

double colourAt(double place) {
    return place * (greyDensity + (1 - greyDensity) * place * place);
}

double placeOf(double colour) {
    double place = colour;
    for (int step = 0; step < 20; ++step)
        place -= (colourAt(place) - colour) / (greyDensity + 3 * (1 - greyDensity) * place * place);
    return place;
}

constexpr double mostColour = 128;

// From encoded Lab to the axes of the grid. White has to meet its point exactly: the curve gets there with a sample.
std::vector<ToneCurve> colourCurves(int bits) {
    const double whiteShare = bits == 8 ? 1 : 1019.0 / 1023;
    const double range = bits == 8 ? 255 : 65535 / 256.0;
    const ToneCurve lightness = sampledCurve([=](double share) { return share / whiteShare; });
    const ToneCurve colour =
        sampledCurve([=](double share) { return (placeOf((range * share - mostColour) / mostColour) + 1) / 2; });
    return {lightness, colour, colour};
}

Triple colourOfNode(std::size_t node, int gridPoints) {
    const double last = gridPoints - 1;
    const std::size_t b = node % gridPoints, a = node / gridPoints % gridPoints, l = node / gridPoints / gridPoints;
    return {100 * double(l) / last, mostColour * colourAt(2 * double(a) / last - 1),
            mostColour * colourAt(2 * double(b) / last - 1)};
}

} // namespace

int gridPointsToColour(int tableSize, int channels) {
    // By size from small to extra large, and by channels from 3 on.
    constexpr int points[4][6] = {
        {17, 9, 7, 5, 4, 3}, {25, 13, 8, 6, 5, 4}, {33, 17, 10, 7, 5, 4}, {45, 21, 11, 8, 6, 5}};
    const bool isNamed = tableSize >= 1 && tableSize <= 4;
    return points[isNamed ? tableSize - 1 : 1][channels - 3];
}

int gridPointsToDevice(int tableSize) {
    constexpr int points[] = {17, 25, 33, 45};
    return points[std::clamp(tableSize, 1, 4) - 1];
}

ProfileTable tableToColour(const ForwardModel& model, int gridPoints, int bits, const RowDone& rowDone) {
    ProfileTable table(model.deviceSpace, YK_LAB, gridPoints, bits);
    for (int ink = 0; ink < model.channels; ++ink)
        table.inputCurves.push_back(coverageCurve(model, ink));
    std::vector<std::array<double, mostChannels>> amounts(gridPoints); // of each ink
    for (int point = 0; point < gridPoints; ++point)
        for (int ink = 0; ink < model.channels; ++ink)
            amounts[point][ink] = model.amount(ink, inkShare(model.deviceSpace, double(point) / (gridPoints - 1)));
    const std::size_t rows = table.size() / gridPoints;
    inParallel(rows, [&](std::size_t row) {
        InkAmounts inks{};
        std::size_t rest = row;
        for (int ink = model.channels - 2; ink >= 0; --ink, rest /= gridPoints)
            inks[ink] = amounts[rest % gridPoints][ink];
        for (int point = 0; point < gridPoints; ++point) {
            inks[model.channels - 1] = amounts[point][model.channels - 1];
            std::ranges::copy(model.print(inks).lab, table[row * gridPoints + point].begin());
        }
        rowDone();
    });
    std::ranges::copy(Triple{100, 0, 0}, table[model.deviceSpace == YK_RGB ? table.size() - 1 : 0].begin());
    return table;
}

DeviceTables tablesToDevice(const Separator& separator, const ColourMapping& mapping, int gridPoints, int bits,
                            const RowDone& rowDone) {
    constexpr double surface = 3; // Delta E up to which a colour counts as printable
    const ForwardModel& model = separator.model;
    DeviceTables tables{{YK_LAB, model.deviceSpace, gridPoints, bits}, {YK_LAB, YK_GRAY, gridPoints, bits}};
    const double beyond = rangeBeyond(bits);
    tables.toDevice.inputCurves = tables.gamut.inputCurves = colourCurves(bits);
    for (int ink = 0; ink < model.channels; ++ink)
        tables.toDevice.outputCurves.push_back(amountCurve(model, ink, bits));
    inParallel(std::size_t(gridPoints) * gridPoints, [&](std::size_t row) {
        for (std::size_t node = row * gridPoints; node < (row + 1) * gridPoints; ++node) {
            const Triple lab = colourOfNode(node, gridPoints);
            const Triple wanted = mapping(lab);
            const Separator::Print print = separator.print(wanted);
            const InkAmounts coverage = coverageAt(separator, wanted, print, beyond);
            for (int ink = 0; ink < model.channels; ++ink)
                tables.toDevice[node][ink] =
                    float(fullValue(model.deviceSpace) *
                          inkShare(model.deviceSpace, (coverage[ink] + beyond) / (1 + 2 * beyond)));
            tables.gamut[node][0] = deltaE76(lab, print.lab) > surface ? float(fullValue(YK_GRAY)) : 0;
        }
        rowDone();
    });
    return tables;
}
