#include "printer/PrinterTables.h"

#include "printer/Hue.h"
#include "printer/Parallel.h"
#include "printer/TableCurves.h"
#include "profile/IccProfile.h"

#include <algorithm>
#include <cmath>

namespace {

// Where an amount of ink lies on its axis of the grid, and which amount lies there.
ToneCurve coverageCurve(const ForwardModel& model, int ink) {
    return sampledCurve([&](double share) {
        return inkShare(model.deviceSpace, model.coverage(ink, inkShare(model.deviceSpace, share)));
    });
}

// --- Axes of Lab

// Most printed colours are pale: the axes of a and b have their points closer together around grey. Both ways of the
// axis from -1 to 1.
constexpr double greyDensity = 0.6;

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
std::vector<ToneCurve> colourCurves(int bits, double lowest) {
    const double whiteShare = bits == 8 ? 1 : 1019.0 / 1023;
    const double range = bits == 8 ? 255 : 65535 / 256.0;
    const ToneCurve lightness =
        sampledCurve([=](double share) { return (100 * share / whiteShare - lowest) / (100 - lowest); });
    const ToneCurve colour =
        sampledCurve([=](double share) { return (placeOf((range * share - mostColour) / mostColour) + 1) / 2; });
    return {lightness, colour, colour};
}

Triple colourOfNode(std::size_t node, int gridPoints, double lowest) {
    const double last = gridPoints - 1;
    const std::size_t b = node % gridPoints, a = node / gridPoints % gridPoints, l = node / gridPoints / gridPoints;
    return {std::lerp(lowest, 100, double(l) / last), mostColour * colourAt(2 * double(a) / last - 1),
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

ProfileTable tableToDevice(const Separator& separator, const ColourMapping& mapping, const TableShape& shape,
                           double stiffness, const RowDone& rowDone) {
    ProfileTable table(YK_LAB, separator.model.deviceSpace, shape.gridPoints, shape.bits);
    table.inputCurves = colourCurves(shape.bits, shape.lowest);
    const double fineness = std::pow(shape.gridPoints / 25.0, 2); // so that tables of all sizes are equally smooth
    const auto pointAt = [&](std::size_t node) {
        const Triple lab = colourOfNode(node, shape.gridPoints, shape.lowest);
        const Separator::Aim aim = mapping(lab);
        const bool isGrey = chromaOf(lab) < 0.01; // they stay as they are
        return InkGrid::Point{aim, separator.recipe(aim), isGrey ? 0 : stiffness * fineness};
    };
    InkGrid::fill(table, separator.solver, pointAt, rowDone);
    return table;
}

ProfileTable exactTable(const Separator& separator, int gridPoints, int bits, double stiffness,
                        const RowDone& rowDone) {
    // Black has the second points. The first are for the few colours that are darker still.
    const double black = separator.black()[0], lowest = black - (100 - black) / (gridPoints - 2);
    const auto exact = [&](const Triple& lab) { return separator.aimAt(separator.towardsBlack(lab)); };
    return tableToDevice(separator, exact, {gridPoints, bits, lowest}, stiffness, rowDone);
}

ProfileTable gamutTable(const Separator& separator, int gridPoints, int bits, const RowDone& rowDone) {
    constexpr double surface = 3; // Delta E up to which a colour counts as printable
    ProfileTable table(YK_LAB, YK_GRAY, gridPoints, bits);
    table.inputCurves = colourCurves(bits, 0);
    inParallel(table.size() / gridPoints, [&](std::size_t row) {
        for (std::size_t node = row * gridPoints; node < (row + 1) * gridPoints; ++node)
            if (separator.aimAt(colourOfNode(node, gridPoints, 0)).distance() > surface)
                table[node][0] = float(fullValue(YK_GRAY));
        rowDone();
    });
    return table;
}
