/*
 * Paints a label's text itself, so that it can be cut to the room there is. Painting and tool tip
 * both compare shownText() with text() to learn whether anything is left out.
 */
#include "widgets/ElidedLabel.h"

#include <QHelpEvent>
#include <QPainter>
#include <QStyle>
#include <QToolTip>

QString ElidedLabel::shownText() const {
    const QRect room = contentsRect();
    // Wrapping is used only if the whole text then fits; otherwise it becomes one shortened line.
    if (wordWrap() && room.contains(fontMetrics().boundingRect(room, Qt::TextWordWrap, text())))
        return text();
    return fontMetrics().elidedText(text(), Qt::ElideMiddle, room.width());
}

bool ElidedLabel::event(QEvent* event) {
    if (event->type() != QEvent::ToolTip)
        return QLabel::event(event);
    // An empty hint makes QToolTip show nothing and hide an open tip. Escaping keeps angle
    // brackets in a name from being read as markup.
    const QString hint = shownText() == text() ? QString() : text().toHtmlEscaped();
    QToolTip::showText(static_cast<QHelpEvent*>(event)->globalPos(), hint, this);
    return true;
}

void ElidedLabel::paintEvent(QPaintEvent* event) {
    // Draws just the frame, as QLabel's own painting would put the full text underneath.
    QFrame::paintEvent(event);
    const QString shown = shownText();
    const int wrap = shown == text() && wordWrap() ? Qt::TextWordWrap : 0;
    QPainter painter(this);
    style()->drawItemText(&painter, contentsRect(), int(alignment()) | wrap, palette(), isEnabled(), shown,
                          foregroundRole());
}
