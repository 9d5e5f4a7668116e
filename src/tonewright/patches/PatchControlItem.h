#pragma once

#include "colour/Patch.h"

#include <QGraphicsItem>
#include <QPointer>

// One tile of a page that is being measured: the patch's target colour, its measured colour, or half of each. It shows
// the patch as it is at the time of painting.
class PatchControlItem : public QGraphicsItem {
public:
    PatchControlItem(YKCT::Patch* patch, int width, int height);

    // From 1, as selections count.
    int row() const { return _row; }
    int column() const { return _column; }

    QRectF boundingRect() const override { return _rectangle; }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

    bool measuredOnly = false;

protected:
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;

private:
    void paintColors(QPainter& painter) const;

    const QPointer<YKCT::Patch> _patch; // the chart may get other patches before its page is drawn again
    const int _row;
    const int _column;
    const QRectF _rectangle;
};
