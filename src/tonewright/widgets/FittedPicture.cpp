/*
 * Scales the picture anew at each paint, so it follows the widget's size, and writes the text
 * instead while the picture is null.
 */
#include "widgets/FittedPicture.h"

#include <QPainter>
#include <QStyle>

void FittedPicture::setPicture(const QPixmap& picture, const QString& otherwise) {
    _picture = picture;
    _text = otherwise;
    update();
}

void FittedPicture::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    if (_picture.isNull()) {
        painter.setPen(Qt::black);
        painter.drawText(rect(), Qt::AlignCenter | Qt::TextWordWrap, _text);
        return;
    }
    // In a widget of 100 by 100 a picture of 200 by 100 becomes 100 by 50, with 25 free above and
    // below. At a device pixel ratio of 2 it is scaled to 200 by 100 pixels for that same area,
    // which keeps it sharp.
    const QSize fitted = _picture.size().scaled(size(), Qt::KeepAspectRatio);
    painter.drawPixmap(QStyle::alignedRect(Qt::LeftToRight, Qt::AlignCenter, fitted, rect()),
                       _picture.scaled(fitted * devicePixelRatioF(), Qt::IgnoreAspectRatio, Qt::SmoothTransformation));
}
