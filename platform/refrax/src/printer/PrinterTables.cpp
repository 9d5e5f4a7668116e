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

// The axes of a grid over Lab. Most printed colours are pale: those of a and b have their points closer together around
// grey. But curves of 8 bits would make steps of that, and stay straight.
class LabAxes {
public:
    explicit LabAxes(const TableShape& shape)
        : _points(shape.gridPoints)
        , _lowest(shape.lowest)
        , _narrow(shape.bits == 8) {}

    // From encoded Lab to the grid. White has to meet its point exactly: the curve gets there with a sample.
    std::vector<ToneCurve> curves() const {
        constexpr double range = 65535 / 256.0;
        const double whiteShare = _narrow ? 1 : 1019.0 / 1023;
        const ToneCurve lightness =
            sampledCurve([=, this](double share) { return (100 * share / whiteShare - _lowest) / (100 - _lowest); });
        const ToneCurve colour = sampledCurve([=, this](double share) {
            return _narrow ? share : (placeOf((range * share - mostColour) / mostColour) + 1) / 2;
        });
        return {lightness, colour, colour};
    }

    Triple colourOf(std::size_t node) const {
        const double last = double(_points - 1), l = double(node / _points / _points) / last,
                     a = double(node / _points % _points) / last, b = double(node % _points) / last;
        const double lightness = std::lerp(_lowest, 100, l);
        if (!_narrow)
            return {lightness, mostColour * colourAt(2 * a - 1), mostColour * colourAt(2 * b - 1)};
        constexpr double middle = 0.5; // half a unit beside grey, which white has to ignore
        if (l == 1 && a == middle && b == middle)
            return {100, 0, 0};
        return {lightness, 255 * a - mostColour, 255 * b - mostColour};
    }

private:
    static constexpr double greyDensity = 0.6, mostColour = 128;

    // Both ways of the axis from -1 to 1.
    static double colourAt(double place) { return place * (greyDensity + (1 - greyDensity) * place * place); }
    static double placeOf(double colour) {
        double place = colour;
        for (int step = 0; step < 20; ++step)
            place -= (colourAt(place) - colour) / (greyDensity + 3 * (1 - greyDensity) * place * place);
        return place;
    }

    const std::size_t _points;
    const double _lowest;
    const bool _narrow;
};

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
            std::ranges::copy(model.print(model.driver().inksOf(inks)).lab, table[row * gridPoints + point].begin());
        }
        rowDone();
    });
    std::ranges::copy(Triple{100, 0, 0}, table[model.deviceSpace == YK_RGB ? table.size() - 1 : 0].begin());
    return table;
}

ProfileTable tableToDevice(const Separator& separator, const ColourMapping& mapping, const TableShape& shape,
                           double stiffness, const RowDone& rowDone) {
    ProfileTable table(YK_LAB, separator.model.deviceSpace, shape.gridPoints, shape.bits);
    const LabAxes axes(shape);
    table.inputCurves = axes.curves();
    const double fineness = std::pow(shape.gridPoints / 25.0, 2); // so that tables of all sizes are equally smooth
    const auto pointAt = [&](std::size_t node) {
        const Triple lab = axes.colourOf(node);
        const Separator::Clipped clipped = mapping(lab);
        const bool isGrey = chromaOf(lab) < 1; // they stay as they are
        return InkGrid::Point{clipped, separator.recipe(clipped), isGrey ? 0 : stiffness * fineness};
    };
    InkGrid::fill(table, separator.solver, pointAt, rowDone);
    return table;
}

ProfileTable exactTable(const Separator& separator, int gridPoints, int bits, double stiffness,
                        const RowDone& rowDone) {
    // Black has the second points. The first are for the few colours that are darker still.
    const double black = separator.black()[0], lowest = black - (100 - black) / (gridPoints - 2);
    const auto exact = [&](const Triple& lab) { return separator.clip(separator.towardsBlack(lab)); };
    return tableToDevice(separator, exact, {gridPoints, bits, lowest}, stiffness, rowDone);
}

ProfileTable gamutTable(const Separator& separator, int gridPoints, int bits, const RowDone& rowDone) {
    constexpr double surface = 3; // Delta E up to which a colour counts as printable
    ProfileTable table(YK_LAB, YK_GRAY, gridPoints, bits);
    const LabAxes axes({gridPoints, bits, 0});
    table.inputCurves = axes.curves();
    inParallel(table.size() / gridPoints, [&](std::size_t row) {
        for (std::size_t node = row * gridPoints; node < (row + 1) * gridPoints; ++node)
            if (separator.clip(axes.colourOf(node)).distance() > surface)
                table[node][0] = float(fullValue(YK_GRAY));
        rowDone();
    });
    return table;
}
