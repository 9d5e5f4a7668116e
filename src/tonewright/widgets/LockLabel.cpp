/*
 * Paints everything itself without calling QLabel's painting, so only the fields text and locked
 * count, and the letter goes over the lock.
 */
#include "widgets/LockLabel.h"

#include "widgets/Pictures.h"

#include <QPainter>

LockLabel::LockLabel(QWidget* parent)
    : QLabel(parent) {}

void LockLabel::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    if (locked)
        painter.drawPixmap(rect(), Pictures::load(QStringLiteral(":/Lock_White_45x45.png")));
    painter.drawText(rect(), Qt::AlignCenter, text);
}
