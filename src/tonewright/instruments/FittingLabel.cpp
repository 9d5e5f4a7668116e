/*
 * Draws the text of a label in smaller letters when the wrapped text is higher than the label.
 */
#include "instruments/FittingLabel.h"

#include <QPainter>
#include <QStyle>

void FittingLabel::paintEvent(QPaintEvent* event) {
    if (heightForWidth(width()) <= height())
        return QLabel::paintEvent(event);

    const int flags = int(alignment()) | Qt::TextWordWrap;
    const auto fits = [&](const QFont& letters) {
        return QFontMetrics(letters).boundingRect(rect(), flags, text()).height() <= height();
    };
    // The style sheet holds on to the label's own font.
    QFont letters = font();
    // Goes down pixel by pixel. Size 7 is the last and is used even if the text still does not
    // fit.
    for (int size = fontInfo().pixelSize() - 1; size >= 7 && !fits(letters); --size)
        letters.setPixelSize(size);
    QPainter painter(this);
    painter.setFont(letters);
    style()->drawItemText(&painter, rect(), flags, palette(), isEnabled(), text(), foregroundRole());
}
