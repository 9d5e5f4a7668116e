/*
 * Turns a device profile into a closed skin of triangles in Lab, so that questions about a colour
 * become questions about a direction from the middle. The constructor samples the outer faces of
 * the device space, converts them in one batch and hands them to build, which fixes the middle and
 * stores each triangle as an inverted matrix. A facet is also listed under the direction sectors
 * that it may touch, so that farthest has few candidates to try. Both skin and contains rest on
 * farthest. Nothing changes after construction.
 */
#include "preview/ColourSolid.h"

#include "core/Guard.h"
#include "patches/InkBudget.h"
#include "profile/Transform.h"

#include <algorithm>
#include <bit>

namespace {

Triple operator+(const Triple& a, const Triple& b) {
    return {a[0] + b[0], a[1] + b[1], a[2] + b[2]};
}

Triple operator-(const Triple& a, const Triple& b) {
    return {a[0] - b[0], a[1] - b[1], a[2] - b[2]};
}

double dot(const Triple& a, const Triple& b) {
    return a[0] * b[0] + a[1] * b[1] + a[2] * b[2];
}

// The vector needs a length above 0, as its length is divided by.
Triple unit(const Triple& v) {
    return 1 / std::sqrt(dot(v, v)) * v;
}

// --- The outside of a device space

// More than three inks beside black make nothing that fewer don't.
bool isMud(unsigned inks) {
    // Channel 3 isn't counted. Channels 0, 1, 2 and 3 together count as three inks and stay, while
    // 0, 1, 2 and 4 count as four and are left out.
    constexpr unsigned black = 1 << 3;
    return std::popcount(inks & ~black) > 3;
}

// Along each side of a face. With the channels grows the number of faces.
int faceSteps(int channels) {
    // The entries stand for 3 to 8 channels: 3 give 24 steps, 8 give 6.
    constexpr int steps[] = {24, 12, 10, 8, 6, 6};
    return steps[channels - 3];
}

// Collects device colours in one flat array, toLab.inputs values for each, so that the transform
// runs once over all of them. It keeps references: the transform and the budget must outlive it.
class DeviceColours {
public:
    DeviceColours(const _YKTransform& toLab, const InkBudget& budget)
        : toLab(toLab)
        , budget(budget) {}

    // The channels named by a bit are full, up to two are on their way, the others empty.
    void add(unsigned fullChannels, std::initializer_list<std::pair<int, double>> running = {}) {
        // The span looks into the vector's own memory and holds only until the next insertion,
        // which may move the values.
        const std::span device(&*values.insert(values.end(), toLab.inputs, 0), toLab.inputs);
        const double full = fullValue(toLab.inputSpace);
        for (int channel = 0; channel < toLab.inputs; ++channel)
            device[channel] = fullChannels >> channel & 1 ? full : 0;
        // Running channels come second, because they overwrite the full or empty value set above.
        for (const auto& [channel, share] : running)
            device[channel] = share * full;
        budget.limit(device);
    }

    std::vector<Triple> lab() const {
        std::vector<Triple> result(values.size() / toLab.inputs);
        // The result is filled as one flat run of doubles, so at least one colour must have been
        // added before.
        toLab.apply(values.data(), result.front().data(), result.size());
        return result;
    }

private:
    const _YKTransform& toLab;
    const InkBudget& budget;
    std::vector<double> values;
};

// --- Directions

// Sectors are the squares on the six sides of a cube around the middle.
constexpr int sectorsAlongSide = 16;

// Numbers the sector that a direction of any length above 0 passes through. The largest coordinate
// picks the side, the two others the square on it. For (0, 2, 1) the axis is 1 and the side 2; the
// places are 0.75 * 16 = 12 and 0.5 * 16 = 8, which gives (2 * 16 + 12) * 16 + 8 = 712.
int sectorOf(const Triple& direction) {
    const auto size = [&](int axis) { return std::abs(direction[axis]); };
    const int axis = size(0) >= size(1) && size(0) >= size(2) ? 0 : size(1) >= size(2) ? 1 : 2;
    const auto place = [&](int other) {
        const double along = (direction[(axis + other) % 3] / size(axis) + 1) / 2;
        // A coordinate as large as the main one gives exactly 16, which belongs to the last
        // square, 15.
        return std::min(int(along * sectorsAlongSide), sectorsAlongSide - 1);
    };
    const int side = 2 * axis + (direction[axis] < 0);
    return (side * sectorsAlongSide + place(1)) * sectorsAlongSide + place(2);
}

// The order of these loops must match the numbering in sectorOf, since a place in this list is
// used as a sector number.
std::vector<Triple> sectorMiddles() {
    std::vector<Triple> middles;
    for (int side = 0; side < 6; ++side)
        for (int first = 0; first < sectorsAlongSide; ++first)
            for (int second = 0; second < sectorsAlongSide; ++second) {
                Triple direction;
                direction[side / 2] = side % 2 ? -1 : 1;
                direction[(side / 2 + 1) % 3] = (2 * first + 1.0) / sectorsAlongSide - 1;
                direction[(side / 2 + 2) % 3] = (2 * second + 1.0) / sectorsAlongSide - 1;
                middles.push_back(unit(direction));
            }
    return middles;
}

} // namespace

ColourSolid::ColourSolid(const Ref<_YKProfile>& profile)
    : facetsBySector(6 * sectorsAlongSide * sectorsAlongSide) {
    const int space = profile->colorSpace(), channels = fixedCoordinateCount(space);
    // Lab and XYZ have three coordinates too, but they are no device whose limits could be walked
    // along.
    require(channels >= 3 && space != YK_LAB && space != YK_XYZ, YK_GAMUT_NOT_SUPPORTED);
    const auto toLab = _YKTransform::toLab(profile, INTENT_ABSOLUTE_COLORIMETRIC);
    const InkBudget budget(profile);

    const int steps = faceSteps(channels), edgeSteps = 4 * steps;
    const unsigned mixtures = 1u << channels;
    DeviceColours faces(*toLab, budget), lines(*toLab, budget);
    // All full and empty mixtures go in first, so that the first corners entries of edgeWays are
    // the corners of the device space.
    for (unsigned ends = 0; ends < mixtures; ++ends)
        lines.add(ends);
    corners = mixtures;
    for (unsigned ends = 0; ends < mixtures; ++ends)
        for (int first = 0; first < channels; ++first) {
            // If the channel is full already, this edge is met from its empty end instead. So each
            // edge is walked once.
            const unsigned edge = ends | 1u << first;
            if (edge == ends || isMud(edge))
                continue;
            // Both ends are left out, as they are among the corners. Three channels give 12 edges
            // of 95 colours each.
            for (int i = 1; i < edgeSteps; ++i)
                lines.add(ends, {{first, double(i) / edgeSteps}});
            for (int second = first + 1; second < channels; ++second) {
                const unsigned face = edge | 1u << second;
                if (face == edge || isMud(face))
                    continue;
                // The second channel runs fastest, and build relies on that order. Three channels
                // give 6 faces of 25 * 25 colours.
                for (int i = 0; i <= steps; ++i)
                    for (int j = 0; j <= steps; ++j)
                        faces.add(ends, {{first, double(i) / steps}, {second, double(j) / steps}});
            }
        }
    // This must come before the edges are made into ways, because build sets the centre that is
    // subtracted from them.
    build(faces.lab(), steps);
    edgeWays = lines.lab();
    for (Triple& way : edgeWays)
        way = way - centre;
}

// The colours of square faces, each row after row.
void ColourSolid::build(const std::vector<Triple>& colours, int steps) {
    // Triples compare by their first coordinate first, here the lightness. The centre must be
    // known before any facet is added, as facets are measured from it.
    const auto [darkest, lightest] = std::ranges::minmax_element(colours);
    centre = 0.5 * (*darkest + *lightest);
    const std::size_t row = steps + 1;
    for (std::size_t face = 0; face < colours.size(); face += row * row)
        for (int i = 0; i < steps; ++i)
            for (int j = 0; j < steps; ++j) {
                const Triple* corner = &colours[face + i * row + j];
                // The two triangles share the diagonal from corner[1] to corner[row], so the
                // square has no gap.
                addFacet(corner[0], corner[1], corner[row]);
                addFacet(corner[1], corner[row], corner[row + 1]);
            }
}

void ColourSolid::addFacet(const Triple& a, const Triple& b, const Triple& c) {
    const std::array ways{a - centre, b - centre, c - centre};
    Matrix3 columns;
    for (int corner = 0; corner < 3; ++corner)
        for (int axis = 0; axis < 3; ++axis)
            columns.m[3 * axis + corner] = ways[corner][axis];
    constexpr double least = 1e-3; // of a volume: less has a line, or a triangle that shows its edge
    // This also keeps the steps below sound: with a volume, no way has length 0 and the three unit
    // ways can't cancel out.
    if (std::abs(columns.determinant()) < least)
        return;

    // Its sectors are those whose surrounding circle touches its own.
    static const std::vector<Triple> middles = sectorMiddles();
    // Half the diagonal of a square in the middle of a side, seen from the centre: about 0.088
    // radians.
    const double sectorRadius = std::atan(std::numbers::sqrt2 / sectorsAlongSide); // of the largest ones
    const Triple middle = unit(unit(ways[0]) + unit(ways[1]) + unit(ways[2]));
    double radius = sectorRadius;
    for (const Triple& way : ways)
        radius = std::max(radius, sectorRadius + std::acos(std::min(dot(middle, unit(way)), 1.0)));
    // Rounding may lift a dot product above 1, where acos has no value, hence the cap above. Past
    // pi the cosine would rise again, so the radius stops there and every sector passes.
    const double nearness = std::cos(std::min(radius, std::numbers::pi));
    for (std::size_t sector = 0; sector < middles.size(); ++sector)
        if (dot(middles[sector], middle) >= nearness)
            facetsBySector[sector].push_back(int(facets.size()));
    // The inverse turns a direction into its shares of the three corners. It is stored after the
    // sectors are filled, because they use the size before it as its number.
    facets.push_back(columns.inverse());
}

// Where several facets lie in the direction, the outermost wins. Shares of 0.2, 0.2 and 0.1 add up
// to 0.5, so the skin lies at twice the direction's length. The direction must not be 0.
ColourSolid::Hit ColourSolid::farthest(const Triple& direction) const {
    constexpr double seam = -1e-7; // neighbours overlap by a hair, so that no direction slips through between them
    Hit hit;
    for (const int number : facetsBySector[sectorOf(direction)]) {
        const Triple shares = facets[number] * direction;
        const double sum = shares[0] + shares[1] + shares[2];
        // The seam is scaled by the sum, so the length of the direction doesn't matter. A sum
        // below 0 can't pass, as its smallest share would have to be positive. With reach still 0,
        // the first facet that is hit is taken.
        if (std::min({shares[0], shares[1], shares[2]}) >= seam * sum && sum * hit.reach < 1)
            hit = {1 / sum, &facets[number]};
    }
    require(hit.facet, YK_GAMUT_NOT_SUPPORTED);
    return hit;
}

Triple ColourSolid::skin(const Triple& direction) const {
    return farthest(direction).reach * direction;
}

bool ColourSolid::contains(const Triple& lab, double tolerance) const {
    const Triple way = lab - centre;
    // Near the centre the answer is plain, and a way of length 0 would have no direction to look
    // up.
    if (dot(way, way) <= tolerance * tolerance)
        return true;
    // The sum of the shares is 1 on the plane of the facet and grows along its normal.
    const auto& m = farthest(way).facet->m;
    // Adding the rows gives the gradient of the sum of shares. With a growth of (0.02, 0, 0), a
    // way of (51, 0, 0) gives (1.02 - 1) / 0.02 = 1, so it lies 1 outside the plane of the facet.
    const Triple growth{m[0] + m[3] + m[6], m[1] + m[4] + m[7], m[2] + m[5] + m[8]};
    return (dot(growth, way) - 1) / std::sqrt(dot(growth, growth)) <= tolerance;
}
