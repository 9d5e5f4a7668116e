/*
 * Paints another widget upside down, fading away from the edge where the two meet. The picture is
 * rendered anew in each paintEvent(), and nothing here watches the other widget, so its changes
 * show only after a repaint.
 */
#include "widgets/ReflectionWidget.h"

#include <QPainter>

namespace {

// The lower part of the widget, the more opaque the nearer to its lower edge.
QPixmap fadingPicture(QWidget& widget) {
    // Sized in device pixels, to stay sharp on a scaled screen.
    QPixmap picture(widget.size() * widget.devicePixelRatioF());
    picture.setDevicePixelRatio(widget.devicePixelRatioF());
    picture.fill(Qt::transparent);
    widget.render(&picture);

    QLinearGradient fade(0, 0, 0, widget.height() - 1);
    fade.setColorAt(0.6, QColor(0, 0, 0, 0));
    fade.setColorAt(1.0, QColor(0, 0, 0, 128));
    QPainter painter(&picture);
    // Multiplies the picture by the fade's opacity: nothing remains of the upper 60 %, about half
    // at the lower edge.
    painter.setCompositionMode(QPainter::CompositionMode_DestinationIn);
    painter.fillRect(widget.rect(), fade);
    return picture;
}

} // namespace

ReflectionWidget::ReflectionWidget(QWidget* parent)
    : QWidget(parent) {}

void ReflectionWidget::setWidgetToReflect(QWidget* widget) {
    _reflected = widget;
    repaint();
}

void ReflectionWidget::paintEvent(QPaintEvent*) {
    if (!_reflected || _reflected->size().isEmpty())
        return;
    QPainter painter(this);
    // Together these turn y into height - y, so the lower edge comes out on top.
    painter.scale(1, -1);
    painter.translate(0, -_reflected->height());
    painter.drawPixmap(0, 0, fadingPicture(*_reflected));
}
