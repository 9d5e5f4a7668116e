/*
 * Measures and paints one axis of a plot. setScale() settles range and step, ticks() widens the
 * step until the labels fit the given length, and paint() works outwards from the canvas: colour
 * bar, line, ticks, labels, title. thickness() adds up the same distances beforehand, so a change
 * to the layout in one needs the same change in the other.
 */
#include "widgets/PlotAxis.h"

#include "foundation/NumberText.h"

#include <QPainter>
#include <QtMath>

#include <algorithm>
#include <cmath>

namespace {

// In pixels
constexpr int Gap = 3;
constexpr int BarWidth = 10;
constexpr int MajorTick = 8, MediumTick = 6, MinorTick = 4;
constexpr int LabelGap = 4, TitleGap = 5;

// Bounds the loop in labelSize(), which asks for the text at every step.
constexpr int MostLabels = 50;

// The next of 1, 2, 5, 10, 20, 50...
double roundUp(double value) {
    // For 30 the decade is 10; 10 and 20 are too small, so 50 is returned. The tolerance lets 20
    // stay 20 despite rounding. The logarithm needs a value above zero.
    const double decade = std::pow(10, std::floor(std::log10(value)));
    for (const int factor : {1, 2, 5})
        if (factor * decade > value * (1 - 1e-9))
            return factor * decade;
    return 10 * decade;
}

// Where a text lies in its own, turned coordinates, so that the side or corner that faces the origin touches it.
QRectF textPlace(const QSizeF& size, double angle, const QPointF& outwards) {
    // The direction as the turned text sees it. Rounded to -1, 0 or 1, it picks a side or a
    // corner: (0, 1) centres the text below the origin, (-1, 0) lets it end there.
    const QPointF away = QTransform().rotate(-angle).map(outwards);
    return {QPointF((std::round(away.x()) - 1) * size.width() / 2, (std::round(away.y()) - 1) * size.height() / 2),
            size};
}

void paintText(QPainter& painter, const QPointF& origin, double angle, const QPointF& outwards, const QString& text) {
    const QSizeF size = QFontMetricsF(painter.font(), painter.device()).size(0, text);
    painter.save();
    painter.translate(origin);
    painter.rotate(angle);
    painter.drawText(textPlace(size, angle, outwards), Qt::AlignCenter | Qt::TextDontClip, text);
    painter.restore();
}

} // namespace

// Whoever replaces the label function must not leave it empty, as it is called without a check.
PlotAxis::PlotAxis(Qt::Orientation orientation)
    : label([](double value) { return NumberText::plain(value); })
    , _orientation(orientation) {}

void PlotAxis::setScale(double from, double to, double step) {
    _from = from;
    _to = to > from && std::isfinite(to) ? to : from + 1; // measured data may be all zero
    // From 0 to 1000, a step of 10 would make 100 parts, so it becomes roundUp(20) = 20.
    _step = (_to - _from) / step <= MostLabels ? step : roundUp((_to - _from) / MostLabels);
}

QSizeF PlotAxis::labelSize(const QFontMetricsF& metrics) const {
    QSizeF size;
    for (double value = std::ceil(_from / _step) * _step; value <= _to; value += _step)
        size = size.expandedTo(metrics.size(0, label(value)));
    return size;
}

QVector<PlotAxis::Tick> PlotAxis::ticks(double length, const QFontMetricsF& metrics) const {
    // Equal labels in a row, turned against it, stay apart if they do so along their width or along their height.
    const QSizeF size = labelSize(metrics);
    const double angle = qDegreesToRadians(labelAngle + (isVertical() ? 90 : 0));
    // The smaller of the two distances is enough. The 1e-9 avoids a division by zero when the text
    // lies exactly along or across the row.
    const double room = std::min((size.width() + LabelGap) / std::max(std::abs(std::cos(angle)), 1e-9),
                                 size.height() / std::max(std::abs(std::sin(angle)), 1e-9));
    // The pixels a label needs, divided by those a step has: 60 against 40 gives 1.5, so every
    // second step is labelled. The factor is whole, which keeps labels on multiples of the step.
    const double crowding = room * (_to - _from) / (_step * std::max(length, 1.));
    const double major = crowding > 1 ? _step * roundUp(crowding) : _step;

    // A major step of 200 gets 4 parts of 50, one of 100 gets 5 parts of 20. Only an even number
    // has a middle for the medium tick.
    const int parts = hasMinorTicks ? qRound(major / roundUp(major / 5)) : 1;
    const double minor = major / parts;
    QVector<Tick> result;
    const int last = int(std::floor(_to / minor + 1e-6));
    // Counting whole multiples keeps rounding errors from adding up, and the 1e-6 saves a tick
    // that lies on an end of the scale.
    for (int i = int(std::ceil(_from / minor - 1e-6)); i <= last; ++i) {
        // Below zero the remainder is negative, hence the absolute value.
        const int part = std::abs(i % parts);
        result.append({i * minor, part == 0 ? MajorTick : 2 * part == parts ? MediumTick : MinorTick, part == 0});
    }
    return result;
}

QRectF PlotAxis::labelBounds(const QFontMetricsF& metrics) const {
    if (!isVisible)
        return {};
    return QTransform().rotate(labelAngle).mapRect(textPlace(labelSize(metrics), labelAngle, outwards()));
}

int PlotAxis::lineDistance() const {
    return barStart.isValid() ? Gap + BarWidth + Gap : Gap;
}

double PlotAxis::thickness(const QFontMetricsF& metrics) const {
    if (!isVisible)
        return 0;
    const QRectF labels = labelBounds(metrics);
    return lineDistance() + MajorTick + LabelGap + (isVertical() ? labels.width() : labels.height()) +
           (title.isEmpty() ? 0 : TitleGap + metrics.height());
}

void PlotAxis::paint(QPainter& painter, const QRectF& canvas, const QRectF& scale) const {
    if (!isVisible)
        return;
    const auto place = [&](double value, double distance) {
        const double part = (value - _from) / (_to - _from);
        return isVertical() ? QPointF(canvas.left() - distance, scale.bottom() - part * scale.height())
                            : QPointF(scale.left() + part * scale.width(), canvas.bottom() + distance);
    };
    if (barStart.isValid()) {
        QLinearGradient colors(place(_from, 0), place(_to, 0));
        colors.setColorAt(0, barStart);
        colors.setColorAt(1, barEnd);
        // On the vertical axis the second corner lies above and to the left of the first, so the
        // rectangle has to be normalized.
        painter.fillRect(QRectF(place(_from, Gap), place(_to, Gap + BarWidth)).normalized(), colors);
    }

    const QFontMetricsF metrics(painter.font(), painter.device());
    const int line = lineDistance();
    painter.drawLine(place(_from, line), place(_to, line));
    for (const Tick& tick : ticks(isVertical() ? scale.height() : scale.width(), metrics)) {
        painter.drawLine(place(tick.value, line), place(tick.value, line + tick.length));
        if (tick.isMajor)
            paintText(painter, place(tick.value, line + MajorTick + LabelGap), labelAngle, outwards(),
                      label(tick.value));
    }

    painter.save();
    QFont bold = painter.font();
    bold.setBold(true);
    painter.setFont(bold);
    // The title starts one line height inside the outer edge and grows outwards to it. The
    // thickness comes from the metrics taken before the font turned bold, as in the layout.
    paintText(painter, place((_from + _to) / 2, thickness(metrics) - metrics.height()), isVertical() ? -90 : 0,
              outwards(), title);
    painter.restore();
}
