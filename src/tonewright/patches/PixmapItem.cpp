/*
 * Draws a frame with a shadow and moves it by animating its position for a tenth of a second.
 */
#include "patches/PixmapItem.h"

#include <QGraphicsDropShadowEffect>

PixmapItem::PixmapItem(const QPixmap& picture)
    : QGraphicsPixmapItem(picture) {
    auto* const shadow = new QGraphicsDropShadowEffect; // the item takes it over
    shadow->setBlurRadius(5);
    shadow->setOffset(3, 3);
    setGraphicsEffect(shadow);
    setShapeMode(BoundingRectShape);
    setTransformationMode(Qt::SmoothTransformation);
    setAcceptedMouseButtons(Qt::NoButton);
    _glide.setDuration(100);
    hide();
}

void PixmapItem::moveTo(const QPointF& place) {
    _glide.stop();
    if (!isVisible()) {
        setPos(place);
        show();
        return;
    }
    // Starting from where it is now, a frame that is redirected in mid-glide doesn't jump.
    _glide.setStartValue(pos());
    _glide.setEndValue(place);
    _glide.start();
}

#include "moc_PixmapItem.cpp"
