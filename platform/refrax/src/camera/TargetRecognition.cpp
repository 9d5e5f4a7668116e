// Finds the charts of 24 and of 140 patches in a scan. Whatever is in doubt counts as not found: the user can still
// crop by hand, while a wrong grid would give a wrong profile.

#include "camera/Lattice.h"
#include "core/Guard.h"

#include <refrax/refrax_camera.h>
#include <refrax/text.h>

#include <algorithm>

// The enum indexes the array, and its clockwise order is what the test for containment depends on.
struct _YKCropMarkCoordinates : Handle<_YKCropMarkCoordinates> {
    enum Corner { TopLeft, TopRight, BottomRight, BottomLeft };
    std::array<Point, 4> corners;
};

namespace {

using Coordinates = _YKCropMarkCoordinates;

// The width of the pattern that tells which way up a chart lies: six primaries with six greys
// below.
constexpr int keyLength = 6;

// Columns and rows are not interchangeable, so a chart on its side fails here, and two of its four
// turns remain for the colours to decide.
bool hasChartSize(const Lattice& lattice) {
    return (lattice.columns == 6 && lattice.rows == 4) || (lattice.columns == 14 && lattice.rows == 10);
}

// A radius of a fifth of a step keeps away from the patch's edge.
Triple colourOf(const Thumbnail& picture, const Lattice& lattice, int column, int row) {
    return picture.around(lattice.at(column, row), 0.2 * std::abs(lattice.across));
}

// Both charts have a row of blue, green, red, yellow, magenta and cyan above greys from white to black. No turn of a
// chart and no mirror image has that elsewhere.
bool isKey(const Thumbnail& picture, const Lattice& lattice, int column, int row) {
    constexpr Triple primaries[keyLength] = {{0, 0, 1}, {0, 1, 0}, {1, 0, 0}, {1, 1, 0}, {1, 0, 1}, {0, 1, 1}};
    // Grey maps to 0 and the angle is the hue: red lies at 0 degrees, green at 120, blue at -120.
    const auto hue = [](const Triple& rgb) { return Point(2 * rgb[0] - rgb[1] - rgb[2], 1.732 * (rgb[1] - rgb[2])); };
    std::array<double, keyLength> greys;
    for (int i = 0; i < keyLength; ++i) {
        // Dividing by the expected hue leaves the angle between the two. Each primary has length
        // 2, so (200, 50, 50) against red gives 150 at 0 degrees; a length below 10 is too close
        // to grey to have a hue.
        const Point offset = hue(colourOf(picture, lattice, column + i, row)) / hue(primaries[i]);
        if (std::abs(offset) < 10 || std::abs(std::arg(offset)) > radians(50))
            return false;
        greys[i] = colourOf(picture, lattice, column + i, row + 1)[1];
    }
    // Equal neighbours still count as sorted, so clipped whites get as far as the exposure check.
    // The ratio rules out a row of nearly uniform patches.
    return std::ranges::is_sorted(greys, std::greater()) && greys.front() > 1.5 * greys.back();
}

// Status 79 when white and the next grey are both at the top of the scale.
bool isUpright(const Thumbnail& picture, const Lattice& lattice) {
    // One row has to remain below for the greys. With 6 columns only column 0 is tried, with 14
    // columns 0 to 8.
    for (int row = 0; row + 1 < lattice.rows; ++row) {
        for (int column = 0; column + keyLength <= lattice.columns; ++column) {
            if (!isKey(picture, lattice, column, row))
                continue;
            // The smallest channel is tested, so all three have to reach 254. This ends the whole
            // recognition, not just the look at this lattice.
            require(std::ranges::min(colourOf(picture, lattice, column + 1, row + 1)) < 254, YK_SCAN_OVEREXPOSED);
            return true;
        }
    }
    return false;
}

std::array<Point, 4> cornersOf(const Thumbnail& picture, const Lattice& chart) {
    // Positions count from patch centres: with 6 columns and a half size of 0.45 the chart runs
    // from -0.45 to 5.45.
    const double half = halfPatchSize(picture, chart), right = chart.columns - 1 + half, bottom = chart.rows - 1 + half;
    std::array corners{chart.at(-half, -half), chart.at(right, -half), chart.at(right, bottom),
                       chart.at(-half, bottom)};
    // From the reduced picture back to pixels of the full one, in which the reference area is
    // given too.
    for (Point& corner : corners)
        corner *= picture.reduction;
    return corners;
}

// Of a convex quadrilateral that runs clockwise on the screen.
bool contains(const Coordinates& area, Point place) {
    // The imaginary part is the cross product of edge and place, positive on the inner side
    // because y points down. A place on an edge counts as inside; corners in the opposite order
    // would turn the answer round.
    for (std::size_t i = 0; i < 4; ++i)
        if ((std::conj(area.corners[(i + 1) % 4] - area.corners[i]) * (place - area.corners[i])).imag() < 0)
            return false;
    return true;
}

const double* cornerOf(const Coordinates* coordinates, Coordinates::Corner corner, RFStatus* status) {
    if (!coordinates)
        return answer<const double*>(status, YK_BAD_PARAMETER, nullptr);
    // A complex number may be read as two doubles, x and then y. The pointer leads into the handle
    // and is valid only as long as that lives.
    return answer(status, YK_OK, reinterpret_cast<const double*>(&coordinates->corners[corner]));
}

} // namespace

// Each lattice is tried in all four turns, and the turn that matches size and colours also fixes
// which corner is the top left. A chart counts only if it lies wholly within the reference area.
Coordinates* YKTargetRecognitionAutoCropping(_YKUniString* image, Coordinates* reference, RFStatus* status) {
    return guarded<Coordinates*>(status, nullptr, [&] {
        require(image && reference);
        const Thumbnail picture = Thumbnail::read(YKUniStringToUtf8(image));
        std::vector<std::array<Point, 4>> charts;
        for (Lattice lattice : findLattices(picture)) {
            for (int turn = 0; turn < 4; ++turn, lattice = lattice.turned()) {
                if (!hasChartSize(lattice) || !isUpright(picture, lattice))
                    continue;
                const std::array<Point, 4> corners = cornersOf(picture, lattice);
                if (std::ranges::all_of(corners, [&](Point corner) { return contains(*reference, corner); }))
                    charts.push_back(corners);
            }
        }
        // Two matching charts are as much a failure as none, since nothing tells which one is
        // meant.
        require(charts.size() == 1, YK_TARGET_NOT_RECOGNISED);
        auto* const found = new Coordinates;
        found->corners = charts.front();
        return found;
    });
}

Coordinates* YKCoordinatesCreate(const double* corner1, const double* corner2, const double* corner3,
                                 const double* corner4) {
    return guarded<Coordinates*>(nullptr, nullptr, [&] {
        std::vector<Point> points;
        for (const double* const corner : {corner1, corner2, corner3, corner4}) {
            // Besides null this refuses NaN, which would leave the sort below without a valid
            // order.
            require(corner && std::isfinite(corner[0]) && std::isfinite(corner[1]));
            points.emplace_back(corner[0], corner[1]);
        }
        const Point centre = (points[0] + points[1] + points[2] + points[3]) / 4.0;
        // With y pointing down, rising angles run clockwise. The corners of a square from (0, 0)
        // to (10, 10) lie at -135, -45, 45 and 135 degrees around (5, 5), which is the order of
        // the enum.
        std::ranges::sort(points, {}, [&](Point point) { return std::arg(point - centre); });
        auto* const coordinates = new Coordinates;
        std::ranges::copy(points, coordinates->corners.begin());
        return coordinates;
    });
}

// For coordinates made from four points the name refers to the place in the picture; for a
// recognised chart it refers to the chart itself.
const double* YKCoordinatesGetTopLeft(Coordinates* coordinates, RFStatus* status) {
    return cornerOf(coordinates, Coordinates::TopLeft, status);
}

const double* YKCoordinatesGetTopRight(Coordinates* coordinates, RFStatus* status) {
    return cornerOf(coordinates, Coordinates::TopRight, status);
}

const double* YKCoordinatesGetBottomRight(Coordinates* coordinates, RFStatus* status) {
    return cornerOf(coordinates, Coordinates::BottomRight, status);
}

const double* YKCoordinatesGetBottomLeft(Coordinates* coordinates, RFStatus* status) {
    return cornerOf(coordinates, Coordinates::BottomLeft, status);
}

// Pointers obtained from the four getters must not be used once the last reference is gone.
void YKCoordinatesRelease(Coordinates* coordinates) {
    releaseHandle(coordinates);
}
