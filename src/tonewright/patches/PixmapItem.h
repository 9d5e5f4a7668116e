#pragma once

#include <QGraphicsPixmapItem>
#include <QPropertyAnimation>

// The frame that marks what is measured next. It glides from place to place and lets clicks through.
class PixmapItem : public QObject, public QGraphicsPixmapItem {
    Q_OBJECT
    Q_PROPERTY(QPointF pos READ pos WRITE setPos)

public:
    explicit PixmapItem(const QPixmap& picture); // hidden

    void moveTo(const QPointF& place); // a hidden frame appears there at once

private:
    QPropertyAnimation _glide{this, "pos"};
};
