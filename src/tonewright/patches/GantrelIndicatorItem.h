#pragma once

#include <QGraphicsItem>
#include <QPixmap>

// Points at a corner patch and tells the user to bring the scanning table's arm there.
class GantrelIndicatorItem : public QObject, public QGraphicsItem {
public:
    enum GantrelIndicatorItemPosition : int { TopLeft = 0, BottomRight = 1, BottomLeft = 2 };

    GantrelIndicatorItem(const QPixmap& picture, const QString& text, GantrelIndicatorItemPosition position);

    QRectF boundingRect() const override { return _picture.rect(); }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

private:
    const QPixmap _picture;
    const QString _text;
    const GantrelIndicatorItemPosition _position;
};
