#pragma once

#include "colour/Patch.h"

#include <QGraphicsItem>
#include <QPen>

// One patch of a chart as a square: its target colour, its measured colour, or both. A double click asks for the patch
// viewer.
class ColorSample : public QGraphicsItem {
public:
    enum DrawMode : int {
        TargetAndMeasured = 0, // split along the diagonal when there is a measurement
        TargetOnly = 1,
        MeasuredElseTarget = 2,
    };

    // The widget is the page that shows the sample; the sample doesn't belong to it.
    ColorSample(const YKCT::Patch& patch, int side, QWidget* page);

    // In place of how the screen's profile shows the patch
    void setColors(const QColor& target, const QColor& measured) {
        _target = target;
        _measured = measured;
    }
    void setRoundedRect(bool rounded) { _rounded = rounded; }
    void setRectPenColor(const QColor& color) { _pen.setColor(color); }
    void setRectPenWidth(double width) { _pen.setWidth(static_cast<int>(width)); }
    const YKCT::Patch& patch() const { return _patch; }

    QRectF boundingRect() const override;
    void paint(QPainter* painter, const QStyleOptionGraphicsItem* option, QWidget* widget) override;

    bool highlighted = false;
    bool fadeUnhighlighted = false; // paint what is not highlighted faintly
    int drawMode = TargetAndMeasured;

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QGraphicsSceneMouseEvent* event) override;

private:
    YKCT::Patch _patch;
    int _side;
    QColor _target, _measured;
    bool _rounded = true;
    QPen _pen{Qt::black, 5};
};
