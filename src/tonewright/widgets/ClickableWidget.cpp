#include "widgets/ClickableWidget.h"

ClickableWidget::ClickableWidget(QWidget* parent)
    : QWidget(parent) {}

void ClickableWidget::mouseReleaseEvent(QMouseEvent*) {
    emit sgClicked();
}
