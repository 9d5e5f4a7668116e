/*
 * A graphics view that paints no background and, while it has no visible item, writes a text
 * across its viewport instead. It leaves the layout to its pages, which hear of a new size through
 * sgRedraw and can ask for the lines of a grid. A key press with Shift held switches it to rubber
 * band selection.
 */
#include "widgets/ColorChartView.h"

#include <QGraphicsItem>
#include <QKeyEvent>

#include <algorithm>

ColorChartView::ColorChartView(QWidget* parent)
    : QGraphicsView(parent) {
    // A sample has to lie in the rubber band with its whole bounding rectangle; touching it isn't
    // enough.
    setRubberBandSelectionMode(Qt::ContainsItemBoundingRect);
    setTransformationAnchor(NoAnchor);
}

bool ColorChartView::isEmpty() const {
    return std::ranges::none_of(items(), &QGraphicsItem::isVisible);
}

void ColorChartView::setEmptyText(const QString& text) {
    _emptyText = text;
    viewport()->update();
}

QVector<QLineF> ColorChartView::visibleGridLines(const QRectF& rectangle, int gridSize) const {
    // The cast cuts towards zero, so one more step back makes sure that the first line isn't
    // behind the edge, also for negative coordinates. With a grid size of 10, an edge at 25 gives
    // 10 and one at -25 gives -30. The grid size has to be above 0, as it is the divisor here and
    // the step of both loops.
    const auto firstLine = [gridSize](double edge) {
        return static_cast<int>(edge / gridSize) * static_cast<double>(gridSize) - gridSize;
    };
    QVector<QLineF> lines;
    for (double x = firstLine(rectangle.left()); x < rectangle.right() + gridSize; x += gridSize)
        lines.append({x, rectangle.top(), x, rectangle.bottom()});
    for (double y = firstLine(rectangle.top()); y < rectangle.bottom() + gridSize; y += gridSize)
        lines.append({rectangle.left(), y, rectangle.right(), y});
    return lines;
}

void ColorChartView::keyPressEvent(QKeyEvent* event) {
    QGraphicsView::keyPressEvent(event);
    // A key that the scene or the base class has used up doesn't change the mode.
    if (event->isAccepted() || !event->modifiers().testFlag(Qt::ShiftModifier))
        return;
    setDragMode(RubberBandDrag);
    setCursor(Qt::CrossCursor);
}

// The pages fit their chart into the new size themselves.
void ColorChartView::resizeEvent(QResizeEvent*) {
    emit sgRedraw();
}

void ColorChartView::drawBackground(QPainter*, const QRectF&) {}

void ColorChartView::drawForeground(QPainter* painter, const QRectF&) {
    if (!isEmpty())
        return;
    constexpr int edge = 20;
    // The painter arrives with the scene's transformation. Without it the text is laid out in
    // pixels of the viewport and keeps its size at any zoom.
    painter->resetTransform();
    painter->setPen(QColor(20, 20, 20));
    painter->drawText(viewport()->rect().adjusted(edge, edge, -edge, -edge), Qt::AlignCenter | Qt::TextWordWrap,
                      _emptyText);
}
