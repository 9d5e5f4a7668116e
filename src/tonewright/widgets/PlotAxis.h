#pragma once

#include <QColor>
#include <QFontMetricsF>
#include <QString>
#include <QVector>

#include <functional>

class QPainter;

// The lower or the left side of a plot: a scale with ticks and labels, and a title.
class PlotAxis {
public:
    explicit PlotAxis(Qt::Orientation orientation);

    // With a label at every multiple of the step. Where they would overlap, some are left out.
    void setScale(double from, double to, double step);
    double from() const { return _from; }
    double to() const { return _to; }
    double step() const { return _step; }

    struct Tick {
        double value;
        int length; // in pixels
        bool isMajor;
    };
    QVector<Tick> ticks(double length, const QFontMetricsF& metrics) const;

    QRectF labelBounds(const QFontMetricsF& metrics) const; // of the largest label, seen from its tick's end
    double thickness(const QFontMetricsF& metrics) const;   // from the canvas outwards
    // Beside the canvas, along the scale, in the painter's colour and font.
    void paint(QPainter& painter, const QRectF& canvas, const QRectF& scale) const;

    bool isVisible = true;
    bool hasMinorTicks = true;
    QString title;
    std::function<QString(double)> label;
    double labelAngle = 0;
    QColor barStart, barEnd; // if valid, a bar of colours accompanies the scale

private:
    bool isVertical() const { return _orientation == Qt::Vertical; }
    QPointF outwards() const { return isVertical() ? QPointF(-1, 0) : QPointF(0, 1); }
    QSizeF labelSize(const QFontMetricsF& metrics) const; // the largest
    int lineDistance() const;                             // from the canvas

    Qt::Orientation _orientation;
    double _from = 0;
    double _to = 1000;
    double _step = 200;
};
