#include "widgets/ColorChartView.h"

#include <QKeyEvent>

ColorChartView::ColorChartView(QWidget* parent)
    : QGraphicsView(parent) {
    setRubberBandSelectionMode(Qt::ContainsItemBoundingRect);
    setTransformationAnchor(NoAnchor);
}

QVector<QLineF> ColorChartView::visibleGridLines(const QRectF& rectangle, int gridSize) const {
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
