/*
 * Keeps the last position and the largest width and height the panel has had, so that inflate()
 * can undo shrink().
 */
#include "widgets/YKShrinkWidget.h"

#include "widgets/Pictures.h"

#include <QPainter>
#include <QResizeEvent>
#include <QTimer>

YKShrinkWidget::YKShrinkWidget(QWidget* parent)
    : QWidget(parent)
    , _position(pos()) {
    setAttribute(Qt::WA_StyledBackground); // as any plain widget
}

void YKShrinkWidget::shrink() {
    hide();
    setGeometry({_position, QSize(_largestSize.width(), 0)});
}

void YKShrinkWidget::inflate() {
    setGeometry({_position, _largestSize});
    show();
}

void YKShrinkWidget::triggerShow() {
    // Runs once control is back in the event loop; being bound to this object, it is dropped if
    // the panel dies first.
    QTimer::singleShot(10, this, &YKShrinkWidget::onShow);
}

void YKShrinkWidget::triggerHide() {
    QTimer::singleShot(600, this, &YKShrinkWidget::onHide);
}

void YKShrinkWidget::moveEvent(QMoveEvent* event) {
    _position = event->pos();
}

void YKShrinkWidget::resizeEvent(QResizeEvent* event) {
    // Width and height grow separately: 300x100 and then 200x150 give 300x150. A shrink to height
    // 0 therefore loses nothing.
    _largestSize = _largestSize.expandedTo(event->size());
}

void YKShrinkWidget::paintEvent(QPaintEvent*) {
    if (!showBackgroundPicture)
        return;
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawPixmap(rect(), Pictures::load(backgroundPicture));
}
