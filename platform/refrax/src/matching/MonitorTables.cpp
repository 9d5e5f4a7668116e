#include "matching/MonitorTables.h"

#include "core/Guard.h"
#include "display/GreyTarget.h"

#include <algorithm>

namespace {

constexpr Triple full{1, 1, 1};

const Range& boundsOf(const MatchingAims& aims, int entry) {
    return entry % 4 == 0 ? aims.diagonal : aims.offDiagonal;
}

double tone(const MatchingAims& aims, double value) {
    return aims.srgbCurve ? srgbDecoded(value) : std::pow(value, aims.gamma);
}

// From the space's linear light to shares of the panel's channels, with white going to (1, 1, 1).
Matrix3 mixing(const DisplayModel& panel, const MatchingAims& aims, const Triple& white) {
    if (aims.nativePrimaries)
        return {};
    const Matrix3 space = rgbToXyzMatrix(aims.primaries, xyzToChromaticity(white));
    for (int channel = 0; channel < 3; ++channel)
        require(space.m[3 + channel] > 0); // else white isn't made of these primaries
    const Matrix3 shares = panel.primaries().inverse() * space;
    const Triple ofWhite = shares * full;
    require(std::ranges::min(ofWhite) > 0, YK_WHITE_POINT_ERROR);
    return Matrix3::diagonal({1 / ofWhite[0], 1 / ofWhite[1], 1 / ofWhite[2]}) * shares;
}

// How much of its light a matrix may keep, if no colour is to ask a channel for more than it has and the monitor is to
// hold every entry.
double headroom(const Matrix3& matrix, const MatchingAims& aims) {
    double share = 1;
    for (int row = 0; row < 3; ++row) {
        double most = 0;
        for (int entry = 3 * row; entry < 3 * row + 3; ++entry) {
            const double value = matrix.m[entry];
            most += std::max(value, 0.0);
            if (entry % 4 == 0 && value > aims.diagonal.last)
                share = std::min(share, aims.diagonal.last / value);
        }
        share = std::min(share, 1 / most);
    }
    return share;
}

// What a bound takes from a row goes to its diagonal, so that white stays.
Matrix3 bounded(Matrix3 matrix, const MatchingAims& aims) {
    const Matrix3 wanted = matrix;
    const auto bound = [&](int entry) {
        const Range& range = boundsOf(aims, entry);
        require(range.first <= range.last);
        matrix.m[entry] = std::clamp(matrix.m[entry], range.first, range.last);
    };
    for (int row = 0; row < 3; ++row) {
        for (const int entry : {3 * row + (row + 1) % 3, 3 * row + (row + 2) % 3}) {
            bound(entry);
            matrix.m[4 * row] += wanted.m[entry] - matrix.m[entry];
        }
        bound(4 * row);
    }
    return matrix;
}

// Light can be added to the panel's black, but not taken away: neutral begins where its strongest channel is matched.
double darkestNeutral(const DisplayModel& panel, const Triple& white) {
    const Matrix3 channelsOf = panel.primaries().inverse();
    const Triple black = channelsOf * panel.black(), neutral = channelsOf * white;
    return std::max({black[0] / neutral[0], black[1] / neutral[1], black[2] / neutral[2], 0.0});
}

// The greys that are wanted, in linear light from 0 to 1.
struct GreyScale {
    GreyScale(const DisplayModel& panel, const MatchingAims& aims, const Triple& white)
        : white(white)
        , black(std::min(std::max(darkestNeutral(panel, white), aims.contrastRatio > 0 ? 1 / aims.contrastRatio : 0),
                         1 / leastContrast)) {}

    Triple operator()(double light) const { return std::lerp(black, 1.0, light) * white; }

    Triple white; // cd/m2
    double black; // as a share of it
};

// What a channel alone adds to black, as a share of all it can add.
double shareOf(const DisplayModel& panel, int channel, double drive) {
    const auto light = [&](double value) {
        Triple alone{};
        alone[channel] = value;
        const Triple xyz = panel.xyz(alone);
        return xyz[0] + xyz[1] + xyz[2];
    };
    return (light(drive) - light(0)) / (light(1) - light(0));
}

// The least drive that gives a share, by bisection.
double driveOf(const DisplayModel& panel, int channel, double share) {
    constexpr int halvings = 20;
    double low = 0, high = 1;
    for (int i = 0; i < halvings; ++i) {
        const double middle = (low + high) / 2;
        (shareOf(panel, channel, middle) < share ? low : high) = middle;
    }
    return high;
}

// How far white leads each channel from the wanted black to the end of its light.
Triple reachOfWhite(const DisplayModel& panel, const GreyScale& greys) {
    const std::vector<Triple> ends = greyDrives(panel, greys, 2);
    Triple reach;
    for (int channel = 0; channel < 3; ++channel) {
        const double black = shareOf(panel, channel, ends[0][channel]);
        reach[channel] = std::min((shareOf(panel, channel, ends[1][channel]) - black) / (1 - black), 1.0);
    }
    return reach;
}

// Up to white the tables are solved for the greys, which so come out right even where the channels don't simply add up.
// Beyond it each follows its own channel.
MonitorTable postTable(const DisplayModel& panel, const GreyScale& greys, const Triple& reach, int steps) {
    constexpr int greySteps = 512; // spaced by the square root of their light, where drives run nearly straight
    const MonitorTable ofGreys{greyDrives(panel, [&](double root) { return greys(root * root); }, greySteps)};
    MonitorTable table{std::vector<Triple>(std::size_t(steps), full)};
    for (int channel = 0; channel < 3; ++channel) {
        const double white = shareOf(panel, channel, ofGreys.entries.back()[channel]), end = reach[channel];
        double drive = 0;
        for (int i = 0; i + 1 < steps; ++i) {
            const double input = double(i) / (steps - 1);
            drive = std::max(drive, input <= end
                                        ? ofGreys(std::sqrt(input / end) * full)[channel]
                                        : driveOf(panel, channel, std::lerp(white, 1.0, (input - end) / (1 - end))));
            table.entries[i][channel] = drive;
        }
    }
    return table;
}

} // namespace

Triple MonitorTable::operator()(const Triple& input) const {
    const std::size_t last = entries.size() - 1;
    Triple output;
    for (int channel = 0; channel < 3; ++channel) {
        const double place = std::clamp(input[channel], 0.0, 1.0) * double(last);
        const std::size_t below = std::min(std::size_t(place), last - 1);
        output[channel] = std::lerp(entries[below][channel], entries[below + 1][channel], place - double(below));
    }
    return output;
}

MonitorTables::MonitorTables(const DisplayModel& panel, const MatchingAims& aims) {
    const Triple brightest = aims.nativeWhite ? panel.white() : brightestWhite(panel, aims.white);
    const Matrix3 mixed = mixing(panel, aims, brightest);
    const auto matrixFor = [&](const GreyScale& greys) {
        return Matrix3::diagonal(reachOfWhite(panel, greys)) * mixed;
    };

    constexpr double leastShare = 0.25; // a space that costs more light lies far outside the panel's
    const double share = headroom(matrixFor({panel, aims, brightest}), aims);
    require(share > leastShare, YK_GAMUT_NOT_SUPPORTED);
    const GreyScale greys(panel, aims, share * brightest);

    for (int i = 0; i < aims.preSteps; ++i)
        pre.entries.push_back((i + 1 < aims.preSteps ? tone(aims, double(i) / (aims.preSteps - 1)) : 1) * full);
    matrix = bounded(matrixFor(greys), aims);
    require(std::ranges::min(matrix * full) > 0);
    post = postTable(panel, greys, matrix * full, aims.postSteps);

    // The whole way once more, as the monitor will go it.
    constexpr int testGreys = 32;
    constexpr double plainlyWrong = 3; // in CIEDE2000
    for (int i = 0; i <= testGreys; ++i) {
        const double value = double(i) / testGreys;
        const Triple wanted = greys(tone(aims, value)), shown = panel.xyz(drive(value * full));
        require(deltaE2000(xyzToLab(wanted, greys.white), xyzToLab(shown, greys.white)) < plainlyWrong,
                YK_GAMUT_NOT_SUPPORTED);
    }
}
