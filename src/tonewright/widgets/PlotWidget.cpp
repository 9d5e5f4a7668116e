/*
 * Draws a plot within the frame's contents and offers subclasses the transform from its values to
 * pixels.
 */
#include "widgets/PlotWidget.h"

#include <QPainter>

PlotWidget::PlotWidget(QWidget* parent)
    : QFrame(parent) {
    setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
}

void PlotWidget::paintEvent(QPaintEvent* event) {
    QFrame::paintEvent(event);
    QPainter painter(this);
    painter.setPen(palette().color(QPalette::WindowText));
    _plot.paint(painter, contentsRect());
}

// Uses paintEvent's rectangle and font, so that both agree.
QTransform PlotWidget::toPixels() const {
    return _plot.transform(contentsRect(), QFontMetricsF(font(), this));
}
