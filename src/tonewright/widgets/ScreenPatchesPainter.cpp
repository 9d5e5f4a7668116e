/*
 * Fills a widget with one colour, or its middle half on black, while painting is switched on.
 * Until startPainting(true) a call to paintOnScreen() leaves the widget as it is. Each painting
 * also runs setup(), so the redraw on a change of screen needs no call of its own.
 */
#include "widgets/ScreenPatchesPainter.h"

#include <QPainter>
#include <QScreen>
#include <QWidget>
#include <QWindow>

ScreenPatchesPainter::ScreenPatchesPainter(Logger* logger)
    : _logger(logger) {}

ScreenPatchesPainter* ScreenPatchesPainter::factory(Logger* logger) {
    return new MacScreenPatchesPainter(logger);
}

void ScreenPatchesPainter::showMessage(const QString& text) {
    _message = text;
    _messageShown = true;
}

void ScreenPatchesPainter::paintOnScreen(QWidget* widget, const QColor& color, int, bool reduced) {
    if (!_painting)
        return;
    setup(widget);

    QPainter painter(widget);
    QRect patch = widget->rect();
    if (reduced) {
        painter.fillRect(patch, Qt::black);
        const QSize half(patch.width() / 2, patch.height() / 2);
        patch = QRect(QPoint((half.width() - 1) / 2, (half.height() - 1) / 2), half);
    }
    painter.fillRect(patch, color);
}

void MacScreenPatchesPainter::setup(QWidget* widget) {
    // Before the window exists natively there is nothing to connect. As this runs at each
    // painting, UniqueConnection keeps the connections from piling up.
    if (const QWindow* window = widget->window()->windowHandle())
        connect(window, &QWindow::screenChanged, widget, qOverload<>(&QWidget::update), Qt::UniqueConnection);
}

#include "moc_ScreenPatchesPainter.cpp"
