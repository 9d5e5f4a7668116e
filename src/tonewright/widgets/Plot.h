#pragma once

#include "widgets/PlotAxis.h"

#include <QBrush>
#include <QPen>
#include <QTransform>
#include <QVector>

struct PlotCurve {
    enum Shape { Lines, Steps, Spline }; // a spline's points are equally far apart

    void setPoints(const double* x, const double* y, int count);

    QString title;
    QPen pen;
    Shape shape = Lines;
    QVector<QPointF> points;
    double dotSize = 0; // of each point, in pixels
    bool isVisible = true;
};

// A point with its label and a line through it.
struct PlotMarker {
    QPointF place;
    QColor color;
    QString label;
};

// Everything between two heights
struct PlotZone {
    double from, to;
    QColor color;
};

// Curves over two axes, for the screen and for paper.
struct Plot {
    PlotAxis bottom{Qt::Horizontal};
    PlotAxis left{Qt::Vertical};

    QBrush canvas = Qt::black;
    double margin = 4; // of the canvas around the scales, in pixels
    QPen grid = Qt::NoPen;
    QPen minorGrid = Qt::NoPen; // upright lines only
    bool addsLight = false;     // where curves run together, their colours add up

    // From the ground up
    QVector<PlotZone> zones;
    QVector<PlotCurve> curves;
    QVector<PlotMarker> markers;

    // From values to pixels.
    QTransform transform(const QRectF& area, const QFontMetricsF& metrics) const;
    // The axes have the painter's colour and font.
    void paint(QPainter& painter, const QRectF& area) const;

private:
    QRectF scales(const QRectF& area, const QFontMetricsF& metrics) const;
    void paintGrid(QPainter& painter, const QRectF& ground, const QTransform& transform) const;
};
