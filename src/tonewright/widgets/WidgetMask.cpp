/*
 * Covers an area with translucent black and paints a wheel of 16 bars on it if wanted. showMask()
 * and hideMask() start a fade of the opacity property, whose setter repaints; finishAnimation()
 * follows and, at 0, empties the geometry and stops the timer. The timer turns the wheel, 16 ticks
 * of 75 ms for one turn.
 */
#include "widgets/WidgetMask.h"

#include <QDropEvent>
#include <QPaintEvent>
#include <QPainter>

namespace {

constexpr int FullOpacity = 150;
constexpr int Bars = 16;
constexpr int TickMilliseconds = 75;

} // namespace

WidgetMask::WidgetMask(QWidget* parent)
    : QWidget(parent)
    , _fade(this, "opacity") {
    setGeometry({});
    setAcceptDrops(true);
    connect(&_timer, &QTimer::timeout, this, &WidgetMask::timesup);
    _fade.setDuration(250);
    _fade.setEasingCurve(QEasingCurve::OutCubic);
    connect(&_fade, &QPropertyAnimation::finished, this, &WidgetMask::finishAnimation);
}

void WidgetMask::showMask(const QRect& area) {
    setGeometry(area);
    raise();
    show();
    _timer.start(TickMilliseconds);
    fadeTo(FullOpacity);
}

void WidgetMask::hideMask() {
    fadeTo(0);
}

// A fade under way turns towards the new end.
void WidgetMask::fadeTo(int opacity) {
    _fade.setEndValue(opacity);
    _fade.start();
}

void WidgetMask::finishAnimation() {
    if (_opacity > 0) {
        _tick = 0;
        _timer.start(TickMilliseconds);
    } else {
        setGeometry({});
        _timer.stop();
    }
}

void WidgetMask::setOpacity(int opacity) {
    _opacity = opacity;
    update();
}

void WidgetMask::timesup() {
    _tick = _tick % Bars + 1;
    // One more repaint is needed after the wheel is switched off, to remove it.
    if (_showWaitCursor || _wheelIsPainted)
        update();
}

QColor WidgetMask::colorBaseOnTick(int bar) const {
    // The bar after the tick is brightest: at tick 1, bar 2 gets 255, bar 1 gets 240 and bar 3,
    // the farthest behind, 16.
    const int behind = (_tick + Bars + 1 - bar) % Bars;
    const int gray = 255 - behind * 255 / Bars;
    return {gray, gray, gray};
}

void WidgetMask::paintEvent(QPaintEvent* event) {
    QPainter painter(this);
    painter.fillRect(event->rect(), QColor(0, 0, 0, _opacity));
    _wheelIsPainted = _showWaitCursor;
    if (!_showWaitCursor)
        return;

    painter.setRenderHint(QPainter::Antialiasing);
    painter.translate(rect().center());
    for (int bar = 0; bar < Bars; ++bar) {
        painter.fillRect(-3, -45, 6, 25, colorBaseOnTick(bar));
        painter.rotate(360.0 / Bars);
    }
}

void WidgetMask::dragEnterEvent(QDragEnterEvent* event) {
    event->acceptProposedAction();
}

void WidgetMask::dropEvent(QDropEvent* event) {
    // The event lives only during this call, so the slot has to be connected directly.
    emit sgDropFile(event);
}
