#pragma once

#include "widgets/Plot.h"

#include <QFrame>

// Shows a plot. Its text has the widget's colour.
class PlotWidget : public QFrame {
    Q_OBJECT

public:
    explicit PlotWidget(QWidget* parent = nullptr);

    const Plot& plot() const { return _plot; }
    QSize sizeHint() const override { return {250, 250}; }
    QSize minimumSizeHint() const override { return {200, 200}; }

protected:
    void paintEvent(QPaintEvent* event) override;
    QTransform toPixels() const; // from the plot's values

    Plot _plot; // after a change: update()
};
