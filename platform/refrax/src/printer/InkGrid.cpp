#include "printer/InkGrid.h"

#include "printer/Hue.h"
#include "printer/Inks.h"
#include "printer/Parallel.h"
#include "printer/TableCurves.h"
#include "profile/IccProfile.h"

#include <algorithm>
#include <cmath>

namespace {

// About a quarter of a solid, so that bare paper falls on a sample of the curve. With less, inks near their ends waver.
double rangeBeyond(int bits) {
    return bits == 8 ? 42.0 / (255 - 2 * 42) : 170.0 / (curveSamples - 1 - 2 * 170);
}

// Levels follow the tone gain, so that colour changes evenly between the points. But only in part: where more of an ink
// changes nothing, the least unrest would be a leap on the plate.
ToneGain levelCurve(ToneGain gain) {
    constexpr double followed = 0.5; // held by KeepStrongColoursApart
    ToneGain::Coefficients coefficients = gain.coefficients();
    for (double& coefficient : coefficients)
        coefficient *= followed;
    gain.setCoefficients(coefficients);
    return gain;
}

} // namespace

double InkGrid::stiffnessOf(int smoothness) {
    return std::pow(2, (smoothness - 50) / 50.0);
}

InkGrid::InkGrid(ProfileTable& table, const InkSolver& solver)
    : _table(table)
    , _solver(solver)
    , _inks(solver.model.channels)
    , _beyond(rangeBeyond(table.bits)) {
    for (int ink = 0; ink < _inks; ++ink)
        _curves.push_back(levelCurve(solver.model.gain(ink)));
}

void InkGrid::fill(ProfileTable& table, const InkSolver& solver, const std::function<Point(std::size_t)>& pointAt,
                   const RowDone& rowDone) {
    const InkGrid grid(table, solver);
    const auto eachNode = [&](const auto& work) {
        inParallel(table.size() / table.gridPoints, [&](std::size_t row) {
            for (std::size_t node = row * table.gridPoints; node < (row + 1) * table.gridPoints; ++node)
                work(node);
            rowDone();
        });
    };
    std::vector<Node> nodes(table.size());
    std::vector<Levels> levels(table.size());
    eachNode([&](std::size_t node) {
        nodes[node] = grid.nodeOf(pointAt(node));
        levels[node] = grid.levelsOf(nodes[node]);
    });
    std::vector<Levels> next = levels;
    for (int pass = 1; pass < passes; ++pass) {
        eachNode([&](std::size_t node) {
            if (nodes[node].smoothing > 0)
                next[node] = grid.relaxed(nodes[node], grid.smoothedAt(levels, node));
            if (pass + 1 == passes)
                grid.store(table[node], nodes[node], next[node]);
        });
        levels.swap(next);
    }
    for (int ink = 0; ink < grid._inks; ++ink)
        table.outputCurves.push_back(grid.outputCurve(ink));
}

// The further a colour had to give way, the less there is to be exact about.
InkGrid::Node InkGrid::nodeOf(const Point& point) const {
    constexpr double inside = 14, outside = 100; // held by KeepStrongColoursApart and AreSmoothWithNarrowTables
    constexpr double halfway = 10, near = 0.1;   // Delta E
    const double distance = point.clipped.distance();
    // Where further inks can take each other's place, or a driver has its corners, neighbours have more to say.
    const double firmness = _inks == processInks ? 1 : 2;
    const double smoothing =
        firmness * point.stiffness * std::lerp(outside, inside, 1 / (1 + std::pow(distance / halfway, 2)));
    return {point.recipe, smoothing, smoothing > 0 && distance > near ? extrapolation(point) : Levels()};
}

// Outside of the gamut the inks are extrapolated (a damped Newton step without bounds). Those that are at their
// end always do, which prints the same; the others only next to the gamut, where it keeps the colours inside true.
InkGrid::Levels InkGrid::extrapolation(const Point& point) const {
    constexpr double damping = 200, nearShare = 0.7, furthest = 12, fades = 10; // held by KeepStrongColoursApart
    constexpr double lastOfInk = 0.05;
    // There the gamut bends most, and a little too much hardly shows. Held by AreSmoothWithNarrowTables.
    constexpr double fullInkGain = 1.5;
    constexpr std::array<double, mostChannels> readiness{1, 1, 1, 0.2, 0.3, 0.3, 0.3, 0.3};
    InkAmounts inside{};
    for (int ink = 0; ink < _inks; ++ink)
        inside[ink] = std::clamp(point.recipe.amounts[ink], 0.03, 0.97);
    auto slopes = _solver.model.print(inside).slopes;
    Matrix3 normal = Matrix3::diagonal({damping, damping, damping});
    for (int ink = 0; ink < _inks; ++ink) {
        slopes[ink] = readiness[ink] / slopeAt(ink, inside[ink]) * slopes[ink];
        for (std::size_t i = 0; i < normal.m.size(); ++i)
            normal.m[i] += slopes[ink][i / 3] * slopes[ink][i % 3];
    }
    const double distance = point.clipped.distance();
    const Triple way = normal.inverse() * (std::min(1.0, furthest / distance) * point.clipped.missing);
    Levels more{};
    for (int ink = 0; ink < _inks; ++ink) {
        const double step = readiness[ink] * std::inner_product(way.begin(), way.end(), slopes[ink].begin(), 0.0);
        const double level = _curves[ink](point.recipe.amounts[ink]), room = step > 0 ? 1 - level : level;
        more[ink] = float(step * std::lerp(step > 0 ? fullInkGain : 1, nearShare * gaussian(distance, fades),
                                           std::min(room / lastOfInk, 1.0)));
        more[ink] = std::min(more[ink], float(point.recipe.target.most[ink]));
    }
    return more;
}

InkGrid::Levels InkGrid::levelsOf(const Node& node) const {
    Levels levels = node.extrapolation;
    for (int ink = 0; ink < _inks; ++ink)
        levels[ink] += float(_curves[ink](node.recipe.amounts[ink]));
    return levels;
}

// One damped Jacobi step towards the least bending energy. Straight courses are left alone.
InkGrid::Levels InkGrid::smoothedAt(const std::vector<Levels>& levels, std::size_t node) const {
    const int points = _table.gridPoints;
    const float share = 1 / (12.0f * float(_table.inputs));
    Levels smoothed = levels[node];
    std::size_t stride = 1;
    for (int axis = 0; axis < _table.inputs; ++axis, stride *= points) {
        const int place = int(node / stride % points);
        for (int middle = std::max(place - 1, 1); middle <= std::min(place + 1, points - 2); ++middle) {
            const std::size_t at = node + middle * stride - place * stride;
            const float weight = middle == place ? 2 * share : -share;
            for (int ink = 0; ink < mostChannels; ++ink)
                smoothed[ink] += weight * (levels[at - stride][ink] - 2 * levels[at][ink] + levels[at + stride][ink]);
        }
    }
    return smoothed;
}

// One step towards a node's own target and the smooth course.
InkGrid::Levels InkGrid::relaxed(Node& node, const Levels& smoothed) const {
    constexpr double nearLimit = 0.25, longest = 0.25; // solids
    InkSolver::Target target = node.recipe.target;
    InkAmounts& amounts = node.recipe.amounts;
    Levels levels = levelsOf(node);
    const bool isFull = totalInk(amounts) > _solver.inkLimit - nearLimit;
    for (int ink = 0; ink < _inks; ++ink) {
        const double slope = slopeAt(ink, amounts[ink]);
        const double own = std::pow(target.amountWeights[ink], 2), both = own + std::pow(node.smoothing * slope, 2);
        // Where its curve is flat, an ink would go much too far at once: the way there is steeper.
        double smooth = amounts[ink] + std::clamp((smoothed[ink] - levels[ink]) / slope, -longest, longest);
        // Next to the ink limit, one that isn't to print would still take the place of others, and make a spot.
        if (isFull && smoothed[ink] <= 0)
            smooth = std::min(smooth, 0.0);
        target.amounts[ink] = std::lerp(smooth, target.amounts[ink], own / both);
        target.amountWeights[ink] = std::sqrt(both);
    }
    amounts = _solver.improved(target, amounts);
    levels = levelsOf(node);
    for (int ink = 0; ink < _inks; ++ink)
        if (amounts[ink] <= 0)
            levels[ink] = std::min(levels[ink], smoothed[ink]);
        else if (amounts[ink] >= 1)
            levels[ink] = std::max(levels[ink], smoothed[ink]);
    return levels;
}

// The table leads to what the driver is given for such inks.
InkGrid::Levels InkGrid::beforeDriver(Levels levels) const {
    InkAmounts inks{};
    for (int ink = 0; ink < _inks; ++ink) {
        const double inside = std::clamp<double>(levels[ink], 0, 1);
        inks[ink] = _curves[ink].amountFor(inside) + levels[ink] - inside;
    }
    const InkAmounts amounts = _solver.model.driver().amountsFor(inks);
    for (int ink = 0; ink < _inks; ++ink) {
        const double inside = std::clamp(amounts[ink], 0.0, 1.0);
        levels[ink] = float(std::clamp(_curves[ink](inside) + amounts[ink] - inside, -_beyond, 1 + _beyond));
    }
    return levels;
}

// Whatever lies between points that keep to the ink limit has to keep to it, too: more than all of an ink counts as
// what the last of it brings.
void InkGrid::store(std::span<float> entry, const Node& node, Levels levels) const {
    constexpr double last = 0.95;
    constexpr double hair = 0.001; // bare paper and solids stay so, however the curves are rounded
    const InkAmounts& amounts = node.recipe.amounts;
    double counted = 0;
    for (int ink = 0; ink < _inks; ++ink) {
        levels[ink] = float(std::clamp<double>(levels[ink], -_beyond, 1 + _beyond));
        counted +=
            _curves[ink].amountFor(levels[ink]) + std::max(levels[ink] - 1, 0.0f) / std::min(slopeAt(ink, last), 1.0);
    }
    const double excess = counted - _solver.inkLimit;
    const double back = excess > 0 ? excess / std::max(counted - totalInk(amounts), excess) : 0;
    const int space = _table.outputSpace;
    for (int ink = 0; ink < _inks; ++ink)
        if (levels[ink] > 0 || amounts[ink] > 0)
            levels[ink] = std::lerp(levels[ink], float(_curves[ink](amounts[ink])), float(back));
    if (!_solver.model.driver().isPlain())
        levels = beforeDriver(levels);
    for (int ink = 0; ink < _inks; ++ink) {
        double level = levels[ink];
        if (level == 0 || level == 1)
            level += level == 0 ? -hair : hair;
        entry[ink] = float(fullValue(space) * inkShare(space, (level + _beyond) / (1 + 2 * _beyond)));
    }
}

ToneCurve InkGrid::outputCurve(int ink) const {
    // With 8 bits white lies a little beside its grid point. The first steps of ink are none, so that paper stays bare.
    const double bare = _table.bits == 8 && _table.inputSpace == YK_LAB ? 2.5 / 255 : 0;
    return sampledCurve([&](double share) {
        const double level = std::lerp(-_beyond, 1 + _beyond, inkShare(_table.outputSpace, share));
        return inkShare(_table.outputSpace, level > bare ? _curves[ink].amountFor(level) : 0);
    });
}
