/*
 * Finds regular grids of square patches in a reduced picture, without knowing their colours, size
 * or rotation. Pixels with little gradient are joined into regions, and regions shaped like
 * squares become candidates. From each untried square and its nearest like neighbour a grid is
 * grown, numbered in columns and rows, and kept if an affine map fits it. The first corner and the
 * direction of the rows are arbitrary, so a caller has to try the four turns. A separate step
 * measures, on a finished lattice, how far its patches reach.
 */
#include "camera/Lattice.h"

#include <algorithm>
#include <map>
#include <optional>

namespace {

// The side is the root of the region's area, so it does not depend on how the square is turned.
struct Square {
    Point centre;
    double side;
};

// The largest difference in a single channel, so a change of hue alone counts as much as one of
// brightness.
double difference(const Triple& a, const Triple& b) {
    return std::max({std::abs(a[0] - b[0]), std::abs(a[1] - b[1]), std::abs(a[2] - b[2])});
}

// Takes a copy because nth_element reorders it. The list must not be empty; of four values the
// third smallest is returned.
double median(std::vector<double> values) {
    const auto middle = values.begin() + std::ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    return *middle;
}

// Where the gradient (Prewitt) stays within the picture's noise, which is the median gradient.
std::vector<bool> flatPixels(const Thumbnail& picture) {
    // Pixels on the border keep this huge value and so never count as flat. The region search
    // relies on that: it looks at all four neighbours without checking bounds.
    std::vector<double> gradients(picture.pixels.size(), 1e9);
    for (int y = 1; y < picture.height - 1; ++y) {
        for (int x = 1; x < picture.width - 1; ++x) {
            double steepest = 0;
            for (int channel = 0; channel < 3; ++channel) {
                double alongX = 0, alongY = 0;
                for (int i = -1; i <= 1; ++i) {
                    alongX += picture.at(x + 1, y + i)[channel] - picture.at(x - 1, y + i)[channel];
                    alongY += picture.at(x + i, y + 1)[channel] - picture.at(x + i, y - 1)[channel];
                }
                steepest = std::max({steepest, std::abs(alongX), std::abs(alongY)});
            }
            // Three differences were summed, so this is their mean, in units of the colour scale.
            gradients[std::size_t(y) * picture.width + x] = steepest / 3;
        }
    }
    // The clamp keeps a very clean picture from splitting patches and a noisy one from joining
    // them to the frame: a median of 1 gives 4, one of 6 gives 15, one of 20 gives 30.
    const double limit = std::clamp(2.5 * median(gradients), 4.0, 30.0);
    std::vector<bool> flat(gradients.size());
    for (std::size_t i = 0; i < flat.size(); ++i)
        flat[i] = gradients[i] < limit;
    return flat;
}

// Connected components of flat pixels that have the second moments of a square, however it is turned.
std::vector<Square> findSquares(const Thumbnail& picture) {
    constexpr int smallestArea = 36;
    std::vector<bool> open = flatPixels(picture); // never at the picture's edge
    std::vector<Square> squares;
    std::vector<int> region;
    for (int seed = 0; seed < int(open.size()); ++seed) {
        if (!open[seed])
            continue;
        open[seed] = false;
        region = {seed};
        Point sum, sumOfSquares;
        double sumOfNorms = 0;
        // Runs by index because the region grows during the loop. A pixel is closed when it is
        // added, not when it is visited, so it cannot enter twice.
        for (std::size_t next = 0; next < region.size(); ++next) {
            const int pixel = region[next];
            const Point place(pixel % picture.width + 0.5, pixel / picture.width + 0.5);
            sum += place;
            // The complex square holds x² - y² and 2xy. After the mean is removed, both vanish for
            // a square at any angle.
            sumOfSquares += place * place;
            sumOfNorms += std::norm(place);
            for (const int neighbour : {pixel - 1, pixel + 1, pixel - picture.width, pixel + picture.width}) {
                if (open[neighbour]) {
                    open[neighbour] = false;
                    region.push_back(neighbour);
                }
            }
        }
        const double area = double(region.size());
        const Point centre = sum / area;
        // A square of side s has a variance of s²/12 along each axis, together s²/6.
        const double spread = sumOfNorms / area - std::norm(centre); // a sixth of a square's area
        const double elongation = std::abs(sumOfSquares / area - centre * centre) / spread;
        // Ragged or hollow regions fail the spread test, oblong ones the elongation test: sides of
        // 1.2 to 1 give 0.18 and pass, 1.25 to 1 give 0.22 and fail.
        if (area >= smallestArea && 6 * spread < 1.3 * area && elongation < 0.2)
            squares.push_back({centre, std::sqrt(area)});
    }
    return squares;
}

// Not symmetric, as the tolerance comes from the first square: 20 rejects 24.5, but 24.5 accepts
// 20.
bool areAlike(const Square& a, const Square& b) {
    return std::abs(a.side - b.side) < 0.2 * a.side;
}

// The square like that one which is nearest to a place.
std::optional<std::size_t> nearest(const std::vector<Square>& squares, const Square& like, Point place, double within) {
    std::optional<std::size_t> found;
    double least = within * within;
    for (std::size_t i = 0; i < squares.size(); ++i) {
        const double distance = std::norm(squares[i].centre - place);
        // The square itself is excluded by address, so the reference passed in has to be an
        // element of this same list.
        if (distance < least && &squares[i] != &like && areAlike(like, squares[i])) {
            least = distance;
            found = i;
        }
    }
    return found;
}

using Members = std::map<std::size_t, Point>; // squares with their column and row

// Region growing, also diagonally: a black patch may not stand out from the frame, and leaves a gap.
Members grow(const std::vector<Square>& squares, std::size_t seed, Point step) {
    // The seed is cell (0, 0), so cells to its left or above get negative numbers.
    Members members{{seed, {}}};
    std::vector<std::size_t> queue{seed};
    for (std::size_t next = 0; next < queue.size(); ++next) {
        const Square& square = squares[queue[next]];
        for (const Point way : {Point(1, 0), {-1, 0}, {0, 1}, {0, -1}, {1, 1}, {1, -1}, {-1, 1}, {-1, -1}}) {
            // Multiplying by a complex way turns the step, so one step serves all eight
            // directions. Starting from each square's own centre keeps small errors from adding up
            // across the grid.
            const auto found = nearest(squares, square, square.centre + way * step, 0.2 * std::abs(step));
            // A square that already has a cell keeps it and is not queued again, which ends the
            // loop.
            if (found && members.emplace(*found, members[queue[next]] + way).second)
                queue.push_back(*found);
        }
    }
    return members;
}

// An affine map by least squares. None when too many places are empty, or the squares lie beside theirs.
std::optional<Lattice> fit(const std::vector<Square>& squares, const Members& members) {
    // Zero is a valid start for all four bounds because the seed's cell is (0, 0).
    double left = 0, right = 0, top = 0, bottom = 0;
    Matrix3 normal = Matrix3::diagonal({});
    Triple forX{}, forY{};
    for (const auto& [square, cell] : members) {
        left = std::min(left, cell.real());
        right = std::max(right, cell.real());
        top = std::min(top, cell.imag());
        bottom = std::max(bottom, cell.imag());
        const Triple terms{1, cell.real(), cell.imag()};
        for (int i = 0; i < 3; ++i) {
            for (int j = 0; j < 3; ++j)
                normal.m[3 * i + j] += terms[i] * terms[j];
            forX[i] += terms[i] * squares[square].centre.real();
            forY[i] += terms[i] * squares[square].centre.imag();
        }
    }
    const int columns = int(right - left) + 1, rows = int(bottom - top) + 1;
    // A grid of 6 by 4 needs at least 17 of its 24 squares. The determinant is that of a matrix of
    // whole numbers, so below 1 means 0: the cells lie on one line and cannot be solved for.
    if (std::min(columns, rows) < 2 || double(members.size()) < 0.7 * columns * rows || normal.determinant() < 1)
        return {};
    const Triple x = normal.inverse() * forX, y = normal.inverse() * forY;
    Lattice lattice{columns, rows, {x[0], y[0]}, {x[1], y[1]}, {x[2], y[2]}};
    // A single square that is off by more than 0.15 of a step rejects the whole lattice.
    for (const auto& [square, cell] : members)
        if (std::abs(lattice.at(cell.real(), cell.imag()) - squares[square].centre) > 0.15 * std::abs(lattice.across))
            return {};
    // Only now may the origin move to the first corner, since the check above uses cells counted
    // from the seed. That corner may be an empty place.
    lattice.origin = lattice.at(left, top);
    return lattice;
}

} // namespace

std::vector<Lattice> findLattices(const Thumbnail& picture) {
    const std::vector<Square> squares = findSquares(picture);
    std::vector<bool> isTried(squares.size());
    std::vector<Lattice> lattices;
    for (std::size_t seed = 0; seed < squares.size(); ++seed) {
        if (isTried[seed])
            continue;
        const Square& square = squares[seed];
        // Patches are found only if their centres lie less than two sides apart.
        const auto neighbour = nearest(squares, square, square.centre, 2 * square.side);
        if (!neighbour)
            continue;
        const Members members = grow(squares, seed, squares[*neighbour].centre - square.centre);
        // Marked before the fit, so that a failed group is not grown again from each of its
        // members.
        for (const auto& [member, cell] : members)
            isTried[member] = true;
        if (const auto lattice = fit(squares, members))
            lattices.push_back(*lattice);
    }
    return lattices;
}

// The median over all edges of where the colour is half way between patch and frame.
double halfPatchSize(const Thumbnail& picture, const Lattice& lattice) {
    constexpr double leastContrast = 30, stride = 0.0025;
    std::vector<double> sizes;
    for (int cell = 0; cell < lattice.rows * lattice.columns; ++cell) {
        const Point centre = lattice.at(cell % lattice.columns, cell / lattice.columns);
        const Triple colour = picture.around(centre, 0.2 * std::abs(lattice.across));
        for (const Point way : {lattice.across, -lattice.across, lattice.down, -lattice.down}) {
            const double contrast = difference(colour, picture.at(centre + 0.5 * way));
            // An edge that hardly stands out, such as black against a black frame, would give a
            // random size and is left out.
            if (contrast < leastContrast)
                continue;
            double size = 0.5;
            // Walks inwards from the middle between two centres. With a contrast of 100 it stops
            // where the difference has dropped to 50, at 0.43 for instance.
            while (size > 0 && difference(colour, picture.at(centre + size * way)) > contrast / 2)
                size -= stride;
            sizes.push_back(size);
        }
    }
    // Without a usable edge the patches are taken to reach half way to their neighbours.
    return sizes.empty() ? 0.5 : median(sizes);
}
