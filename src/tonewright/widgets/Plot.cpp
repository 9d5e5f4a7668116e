/*
 * Lays out and paints a diagram: axes, coloured zones, grid, curves and markers. The room that the
 * axes' labels need is taken off the given area first, and what remains defines the transform from
 * values to pixels that all later steps share. Points are transformed before they are drawn, so
 * pen widths, dots and diamonds keep their size in pixels at any scale. Layers are painted from
 * back to front, and the painter gets its former state back at the end.
 */
#include "widgets/Plot.h"

#include <QPainter>
#include <QPainterPath>

#include <algorithm>
#include <iterator>

namespace {

// From corner to corner, in pixels.
constexpr double DiamondSize = 10;

// The natural cubic spline. Its slopes at the points solve a tridiagonal system (Thomas algorithm).
QPainterPath splineThrough(const QPolygonF& points) {
    // Needs at least one point, which paintCurve() sees to. Clamping the neighbours gives the end
    // rows their one-sided rise, with 2 in place of 4 on the diagonal. For heights 0, 3, 0 the
    // rises are 9, 0, -9, and the slopes come out as 4.5, 0, -4.5.
    const int last = int(points.size()) - 1;
    QVector<QPointF> slopes(last + 1);
    QVector<double> factors(last + 1);
    for (int i = 0; i <= last; ++i) {
        const QPointF rise = 3 * (points[std::min(i + 1, last)] - points[std::max(i - 1, 0)]);
        const double diagonal = (i == 0 || i == last ? 2 : 4) - (i > 0 ? factors[i - 1] : 0);
        factors[i] = 1 / diagonal;
        slopes[i] = (rise - (i > 0 ? slopes[i - 1] : QPointF())) / diagonal;
    }
    // Back substitution from the last slope, which is already final.
    for (int i = last - 1; i >= 0; --i)
        slopes[i] -= factors[i] * slopes[i + 1];

    QPainterPath path(points.first());
    // The control points of a Bézier piece lie a third of the slope away from its ends.
    for (int i = 1; i <= last; ++i)
        path.cubicTo(points[i - 1] + slopes[i - 1] / 3, points[i] - slopes[i] / 3, points[i]);
    return path;
}

// Goes up or down first and then across, so a point's height holds for the stretch before it: from
// (0, 1) to (2, 3) the path rises at x = 0 and runs level to x = 2.
QPainterPath stepsThrough(const QPolygonF& points) {
    QPainterPath path(points.first());
    for (const QPointF& point : points) {
        path.lineTo(path.currentPosition().x(), point.y());
        path.lineTo(point);
    }
    return path;
}

void paintCurve(QPainter& painter, const PlotCurve& curve, const QTransform& transform) {
    if (!curve.isVisible || curve.points.isEmpty())
        return;
    const QPolygonF points = transform.map(QPolygonF(curve.points));
    painter.setPen(curve.pen);
    painter.setBrush(Qt::NoBrush);
    painter.setRenderHint(QPainter::Antialiasing, curve.shape != PlotCurve::Steps); // which are sharp without
    if (curve.shape == PlotCurve::Lines)
        painter.drawPolyline(points);
    else
        painter.drawPath(curve.shape == PlotCurve::Steps ? stepsThrough(points) : splineThrough(points));

    painter.setPen(Qt::NoPen);
    painter.setBrush(curve.pen.color());
    if (curve.dotSize > 0)
        for (const QPointF& point : points)
            painter.drawEllipse(point, curve.dotSize / 2, curve.dotSize / 2);
}

void paintMarker(QPainter& painter, const PlotMarker& marker, const QTransform& transform, const QRectF& canvas) {
    const QPointF place = transform.map(marker.place);
    painter.setRenderHint(QPainter::Antialiasing, false);
    // Width 0 is a cosmetic pen, one pixel wide under any transform.
    painter.setPen(QPen(marker.color, 0, Qt::DashDotLine));
    painter.drawLine(QPointF(canvas.left(), place.y()), QPointF(canvas.right(), place.y()));
    painter.drawText(QRectF(canvas.left() + 3, place.y() + 3, 0, 0), Qt::TextDontClip, marker.label);

    constexpr double reach = DiamondSize / 2;
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(Qt::NoPen);
    painter.setBrush(marker.color);
    const QPointF corners[] = {place + QPointF(0, -reach), place + QPointF(reach, 0), place + QPointF(0, reach),
                               place + QPointF(-reach, 0)};
    painter.drawConvexPolygon(corners, std::size(corners));
}

} // namespace

// Copies the values, so the arrays need not outlive the call. Both must hold count numbers, and a
// count of 0 leaves the curve empty.
void PlotCurve::setPoints(const double* x, const double* y, int count) {
    points.clear();
    for (int i = 0; i < count; ++i)
        points.append(QPointF(x[i], y[i]));
}

// Whole pixels, for sharp lines.
QRectF Plot::scales(const QRectF& area, const QFontMetricsF& metrics) const {
    // Each side takes the larger of two needs: the axis with the margin, or what the other axis's
    // end labels jut out. With a thickness of 30, a margin of 5 and below.left() at -40, the left
    // side gets 40 and not 35.
    const QRectF below = bottom.labelBounds(metrics);
    const QRectF beside = left.labelBounds(metrics);
    return area
        .adjusted(std::max(left.thickness(metrics) + margin, -below.left()), std::max(margin, -beside.top()),
                  -std::max(margin, below.right()), -std::max(bottom.thickness(metrics) + margin, beside.bottom()))
        .toRect();
}

QTransform Plot::transform(const QRectF& area, const QFontMetricsF& metrics) const {
    const QRectF pixels = scales(area, metrics);
    // Applied from left to right: the axes' starts move to the origin, values become pixels, and
    // the origin moves to the lower left corner. The height is negated as pixels count downwards.
    // With 0 to 100 across 200 pixels that begin at 50, the value 25 lands at 100. Neither axis
    // may have a span of zero, which is divided by here.
    return QTransform::fromTranslate(-bottom.from(), -left.from()) *
           QTransform::fromScale(pixels.width() / (bottom.to() - bottom.from()),
                                 -pixels.height() / (left.to() - left.from())) *
           QTransform::fromTranslate(pixels.left(), pixels.bottom());
}

void Plot::paintGrid(QPainter& painter, const QRectF& ground, const QTransform& transform) const {
    const QFontMetricsF metrics(painter.font(), painter.device());
    for (const PlotAxis::Tick& tick : bottom.ticks(ground.width(), metrics)) {
        // The transform has no shear or rotation, so the 0 for the other coordinate doesn't
        // influence the result.
        const double x = transform.map(QPointF(tick.value, 0)).x();
        painter.setPen(tick.isMajor ? grid : minorGrid);
        painter.drawLine(QPointF(x, ground.top()), QPointF(x, ground.bottom()));
    }
    painter.setPen(grid);
    for (const PlotAxis::Tick& tick : left.ticks(ground.height(), metrics)) {
        const double y = transform.map(QPointF(0, tick.value)).y();
        // Across the height only the major ticks get a line, unlike those of the bottom axis.
        if (tick.isMajor)
            painter.drawLine(QPointF(ground.left(), y), QPointF(ground.right(), y));
    }
}

void Plot::paint(QPainter& painter, const QRectF& area) const {
    const QFontMetricsF metrics(painter.font(), painter.device());
    const QRectF inner = scales(area, metrics);
    // With no room left beside the labels nothing is painted, not even the axes.
    if (inner.isEmpty())
        return;
    // Wider than the scales by the margin, so that lines and dots at the very ends of an axis
    // aren't cut in half by the clipping.
    const QRectF ground = inner.adjusted(-margin, -margin, margin, margin);
    const QTransform toPixels = transform(area, metrics);

    painter.save();
    painter.setPen(QPen(painter.pen().color(), 0));
    // The axes come before the clipping, as their labels lie outside the ground.
    bottom.paint(painter, ground, inner);
    left.paint(painter, ground, inner);

    painter.setClipRect(ground);
    painter.fillRect(ground, canvas);
    // A zone spans the bottom axis and lies between two values of the left one. mapRect() gives an
    // upright rectangle although the height is flipped.
    for (const PlotZone& zone : zones)
        painter.fillRect(
            toPixels.mapRect(QRectF(bottom.from(), zone.from, bottom.to() - bottom.from(), zone.to - zone.from)),
            zone.color);
    paintGrid(painter, ground, toPixels);
    // Switched on after the background and the grid. Colours of curves that cross then add up, red
    // and green to yellow, and the mode stays on for the markers until restore().
    if (addsLight)
        painter.setCompositionMode(QPainter::CompositionMode_Plus);
    for (const PlotCurve& curve : curves)
        paintCurve(painter, curve, toPixels);
    painter.setFont(QFont(QStringLiteral("Helvetica"), 10, QFont::Bold));
    for (const PlotMarker& marker : markers)
        paintMarker(painter, marker, toPixels, ground);
    painter.restore();
}
