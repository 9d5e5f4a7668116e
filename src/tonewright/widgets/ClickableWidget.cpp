/*
 * Turns a mouse release into a signal with its position in the widget's coordinates, rounded to
 * whole pixels.
 */
#include "widgets/ClickableWidget.h"

#include <QMouseEvent>

ClickableWidget::ClickableWidget(QWidget* parent)
    : QWidget(parent) {}

void ClickableWidget::mouseReleaseEvent(QMouseEvent* event) {
    emit sgClicked(event->position().toPoint());
}
