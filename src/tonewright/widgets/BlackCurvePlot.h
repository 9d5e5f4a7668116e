#pragma once

#include "widgets/PlotWidget.h"

// Black ink over lightness, both from 0 to 100.
class BlackCurvePlot : public PlotWidget {
    Q_OBJECT

public:
    using PlotWidget::PlotWidget;

    void initialize(); // comes before the first curve
    // The axes get bars between white and the ink's colour.
    void updateColorGradients(const QColor& ink, const QColor& curve);
    void setYAxisTitle(const QString& title);
    void updateCurveData(const double* x, const double* y, int count); // copies the points
};
