/*
 * Finds and reads the two Swatchbay charts, which have no crop marks, by asking the colour engine
 * for the corners of the chart. findCropPoints also remembers in which direction the chart's rows
 * run, because the base class sorts the corners by their place in the scan and that knowledge
 * would be lost. readPatches uses the direction to turn the corners back into the chart's own
 * order before it samples the patches. Then it checks by the colours that the grid is well placed
 * and the right way round.
 */
#include "scanner/SwatchbayImage.h"

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/refrax_camera.h>

#include <QLineF>

#include <cmath>

namespace {

using Coordinates = std::unique_ptr<_YKCropMarkCoordinates, decltype(&YKCoordinatesRelease)>;

// Width over height, of the chart's own corners in the order of crop points.
double aspectOf(const QList<QPoint>& corners) {
    return QLineF(corners[0], corners[1]).length() / QLineF(corners[0], corners[2]).length();
}

// Both charts have blue, green, red, yellow, magenta and cyan above greys from white to black. Are they there when
// the columns and the rows are counted in these directions, 1 or -1?
bool hasKey(const QList<QColor>& colors, int columns, int across, int down) {
    constexpr int hues[] = {240, 120, 0, 60, 300, 180}, length = std::size(hues);
    const QRect chart(0, 0, columns, colors.size() / columns);
    // The six hues start at this place and go on in the direction across, with the greys one row
    // further in the direction down. It's enough to check the far end, since the start always lies
    // within the chart.
    const auto beginsAt = [&](int column, int row) {
        if (!chart.contains(column + across * (length - 1), row + down))
            return false;
        for (int i = 0, greyBefore = 256; i < length; ++i) {
            const int place = row * columns + column + across * i, grey = colors[place + down * columns].green();
            // The remainder takes hues around the circle: 350 against red at 0 is 10 degrees off,
            // not 350. Each grey must be darker than the one before, and 256 lets the first be any
            // value.
            if (std::abs(std::remainder(colors[place].hue() - hues[i], 360)) > 50 || grey >= greyBefore)
                return false;
            greyBefore = grey;
        }
        return true;
    };
    for (int place = 0; place < colors.size(); ++place)
        if (beginsAt(place % columns, place / columns))
            return true;
    return false;
}

// A chart counts as flipped only when its key is found in another direction and not in the right
// one. Where it isn't found at all, nothing is claimed and the reading goes on.
bool isFlipped(const QList<QColor>& colors, int columns) {
    return !hasKey(colors, columns, 1, 1) &&
           (hasKey(colors, columns, -1, 1) || hasKey(colors, columns, 1, -1) || hasKey(colors, columns, -1, -1));
}

} // namespace

QList<QPoint> SwatchbayImage::findCropPoints() {
    const double width = pixmap().width(), height = pixmap().height();
    const double whole[4][2] = {{width, height}, {0, height}, {width, 0}, {0, 0}};
    const Coordinates area(YKCoordinatesCreate(whole[0], whole[1], whole[2], whole[3]), YKCoordinatesRelease);
    RFStatus status = YK_OK;
    const Coordinates chart(YKTargetRecognitionAutoCropping(engineText(imagePath()).get(), area.get(), &status),
                            YKCoordinatesRelease);
    if (!chart) {
        Logger::scanner().fail(QStringLiteral("Target recognition ended with status %1.").arg(status));
        return {};
    }
    QList<QPoint> corners;
    for (const auto cornerOf :
         {YKCoordinatesGetTopLeft, YKCoordinatesGetTopRight, YKCoordinatesGetBottomLeft, YKCoordinatesGetBottomRight}) {
        const double* const corner = cornerOf(chart.get(), nullptr);
        // Fractions of pixels are cut off. The corners are collected in the order of crop points,
        // which aspectOf relies on.
        corners += QPoint(int(corner[0]), int(corner[1]));
    }
    // The engine isn't told which chart to look for: 6 by 4 is wider than 14 by 10.
    if ((aspectOf(corners) > 1.46) != isSmallChart()) {
        // Counted in patches, 6 by 4 is 1.5 and 14 by 10 is 1.4, so 1.46 lies between the two.
        Logger::scanner().fail(QStringLiteral("The scan shows the other Swatchbay chart."));
        return {};
    }
    _rowDirection = corners[1] - corners[0];
    return corners;
}

TargetImage::Reading SwatchbayImage::readPatches() {
    QList<QPoint> corners = cropPoints();
    const auto runsAlongRows = [&] {
        // Angles run from 0 to 360, so up to 45 degrees to either side is below 45 or above 315.
        const double angle = QLineF(corners[0], corners[1]).angleTo(QLineF(QPoint(), _rowDirection));
        return angle <= 45 || angle >= 315;
    };
    // Each turn moves the corners on by a quarter. For a chart upside down the second turn gives
    // the corners 3, 2, 1, 0, and the rows then run from right to left in the scan.
    for (int turn = 0; turn < 4 && !runsAlongRows(); ++turn)
        corners = {corners[1], corners[3], corners[0], corners[2]};
    // Both charts are wider than high. A chart that is higher in its own order lies on its side
    // without the direction telling so, as with marks set by hand.
    if (aspectOf(corners) < 1)
        return refuseAsTurned();
    const int rows = isSmallChart() ? 4 : 10, columns = isSmallChart() ? 6 : 14;
    const PatchSample sample(rows, columns, corners, PatchSample::WholeArea);
    const QList<QColor> colors = imageColorExtraction(sample);
    if (colors.isEmpty())
        return {};
    // Tested before the direction, because colours from a misplaced grid say nothing about how the
    // chart lies.
    if (hasBlankEdge(colors, columns))
        return refuseAsMisplaced();
    if (isFlipped(colors, columns))
        return refuseAsTurned();
    return {colors, sample.getBorders()};
}
