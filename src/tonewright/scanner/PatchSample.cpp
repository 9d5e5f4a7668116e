/*
 * Finds the patches of a target in a scan and measures their colours. PatchSample maps a regular
 * grid through the four corners and keeps one outline per patch, around its middle. For each
 * outline a PatchPixelSampler lists the runs of pixels, row by row, reads them from the scan and
 * averages them twice, the second time without the outliers. The patches are worked on in shares
 * that have only the scan and the outlines in common, and both are just read.
 */
#include "scanner/PatchSample.h"

#include "foundation/Logger.h"
#include "scanner/ImageProcessor.h"
#include "scanner/Shares.h"

#include <QTransform>

#include <array>
#include <cmath>

namespace {

constexpr double sampleSize = 0.4; // of a patch, each way
// The mean is taken of the values to the power of 1 / 1.6 and raised again at the end, so bright
// pixels weigh less than in a plain mean: 0 and 1 give 0.5 there, which comes out as 0.33.
constexpr double averagingGamma = 1.6;

using Encoded = std::array<float, 3>;

Encoded encoded(QRgba64 pixel) {
    // Filled once, at the first call, even if several threads arrive together. After that a pixel
    // costs three look-ups instead of three calls of pow.
    static const std::vector<float> table = [] {
        std::vector<float> values(65536);
        for (std::size_t i = 0; i < values.size(); ++i)
            values[i] = float(std::pow(double(i) / 65535, 1 / averagingGamma));
        return values;
    }();
    return {table[pixel.red()], table[pixel.green()], table[pixel.blue()]};
}

struct Pixel {
    Encoded value;
    float distance = 0; // from the mean, squared
};

// Needs at least one pixel, or it divides by zero; colorIn returns before that.
std::array<double, 3> meanOf(const std::vector<Pixel>& pixels) {
    std::array<double, 3> sum{};
    for (const Pixel& pixel : pixels)
        for (int channel = 0; channel < 3; ++channel)
            sum[channel] += pixel.value[channel];
    for (double& channel : sum)
        channel /= double(pixels.size());
    return sum;
}

// Where a row crosses an outline.
struct Span {
    double low = 1e20, high = -1e20;

    Span(const QPolygonF& outline, int y) {
        for (int i = 0; i < outline.size(); ++i) {
            const QPointF a = outline[i], b = outline[(i + 1) % outline.size()];
            // A level edge would divide by zero, and its ends come with the neighbouring edges. An
            // edge from (10, 0) to (20, 10) meets row 4 at x = 14.
            if (a.y() == b.y() || y < std::min(a.y(), b.y()) || y > std::max(a.y(), b.y()))
                continue;
            const double x = std::lerp(a.x(), b.x(), (y - a.y()) / (b.y() - a.y()));
            low = std::min(low, x);
            high = std::max(high, x);
        }
    }
    bool isEmpty() const { return low > high; }
};

} // namespace

// A row of pixels reaches from its own line to the next.
PatchPixelSampler::PatchPixelSampler(const QPolygonF& outline) {
    const QRectF bounds = outline.boundingRect();
    for (int y = int(std::ceil(bounds.top())); y < bounds.bottom(); ++y) {
        const Span above(outline, y), below(outline, y + 1);
        if (!below.isEmpty())
            _runs.push_back(
                {y, int(std::floor(std::min(above.low, below.low))), int(std::ceil(std::max(above.high, below.high)))});
    }
}

QColor PatchPixelSampler::colorIn(const ImageProcessor& scan) const {
    QRect bounds;
    for (const auto& [y, left, right] : _runs)
        bounds |= QRect(QPoint(left, y), QPoint(right, y));
    // One read serves the whole patch. It may hold less than was asked for, or nothing, so the
    // loops below keep to what it holds.
    const ScanArea area = scan.read(bounds);
    const QRect& held = area.rect();
    std::vector<Pixel> pixels;
    if (!_runs.empty())
        pixels.reserve(_runs.size() * (_runs[_runs.size() / 2].right - _runs[_runs.size() / 2].left + 1));
    for (const auto& [y, left, right] : _runs)
        if (y >= held.top() && y <= held.bottom())
            for (int x = std::max(left, held.left()); x <= std::min(right, held.right()); ++x)
                pixels.push_back({encoded(area.getPixel(x, y))});
    if (pixels.empty())
        return {};

    const std::array<double, 3> first = meanOf(pixels);
    for (Pixel& pixel : pixels)
        for (int channel = 0; channel < 3; ++channel)
            pixel.distance += float((pixel.value[channel] - first[channel]) * (pixel.value[channel] - first[channel]));
    // Of 100 pixels 6 go, of fewer than 16 none. nth_element only moves the farthest behind the
    // rest, which is enough to cut them off and cheaper than sorting.
    const auto outliers = pixels.end() - std::ptrdiff_t(pixels.size() / 16);
    std::ranges::nth_element(pixels, outliers, {}, &Pixel::distance);
    pixels.erase(outliers, pixels.end());

    const auto [red, green, blue] = meanOf(pixels);
    return QColor::fromRgbF(std::pow(red, averagingGamma), std::pow(green, averagingGamma),
                            std::pow(blue, averagingGamma));
}

// The homography that takes the unit square to the corners.
PatchSample::PatchSample(int rows, int columns, const QList<QPoint>& corners, Layout layout) {
    QTransform toScan;
    // squareToQuad goes round the square, while the corners come row by row, so the last two
    // change places. If there is no usable mapping, the outlines stay empty.
    if (corners.size() != 4 ||
        !QTransform::squareToQuad(QVector<QPointF>{corners[0], corners[1], corners[3], corners[2]}, toScan) ||
        !toScan.isInvertible())
        return;
    // With half a patch of margin the corners lie columns + 1 patches apart: for 4 columns the
    // grid begins at 0.1, is 0.8 wide, and a patch takes 0.2.
    const QRectF area = layout == WholeArea ? QRectF(QPointF(-0.01, -0.01), QPointF(1.01, 1.02))
                                            : QRectF(0.5 / (columns + 1), 0.5 / (rows + 1), columns / (columns + 1.0),
                                                     rows / (rows + 1.0));
    const double width = area.width() / columns, height = area.height() / rows;
    QRectF sample(0, 0, sampleSize * width, sampleSize * height);
    for (int patch = 0; patch < rows * columns; ++patch) {
        // With 4 columns, patch 6 is in column 2 of row 1, both counted from 0.
        sample.moveCenter(area.topLeft() + QPointF((patch % columns + 0.5) * width, (patch / columns + 0.5) * height));
        QPolygonF outline;
        // To a thousandth of a pixel: the last digits of the arithmetic shall not decide about a row.
        for (const QPointF& corner : {sample.topLeft(), sample.topRight(), sample.bottomRight(), sample.bottomLeft()})
            outline += QPointF((1000 * toScan.map(corner)).toPoint()) / 1000;
        _borders += outline;
    }
}

QList<QColor> PatchSample::extractPatchesColor(const ImageProcessor& scan) const {
    std::vector<QColor> colors(_borders.size());
    inShares(scan.size(), [&](int share, int shares) {
        // Of three shares, share 1 takes patches 1, 4, 7 and so on. No two write the same element,
        // and the vector has its full size beforehand, so no lock is needed.
        for (std::size_t i = share; i < colors.size(); i += shares)
            colors[i] = PatchPixelSampler(_borders[int(i)]).colorIn(scan);
    });
    // One patch without a colour voids the whole list. Without outlines the test holds too, and
    // the empty list goes back with no entry in the log.
    if (std::ranges::all_of(colors, &QColor::isValid))
        return {colors.begin(), colors.end()};
    Logger::scanner().fail(QStringLiteral("Error extracting color patches. [GetPatchRGB returns false]"));
    return {};
}
