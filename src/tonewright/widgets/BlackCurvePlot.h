#pragma once

#include <QFrame>

class QwtPlot;
class QwtPlotCurve;

// Black ink over lightness, both from 0 to 100. The plot library stays behind this header.
class BlackCurvePlot : public QFrame {
    Q_OBJECT

public:
    explicit BlackCurvePlot(QWidget* parent = nullptr);

    void initialize(); // comes before the first curve
    // The axes get bars between white and the ink's colour.
    void updateColorGradients(const QColor& ink, const QColor& curve);
    void setYAxisTitle(const QString& title);
    void updateCurveData(const double* x, const double* y, int count); // copies the points

private:
    QwtPlot* const _plot;
    QwtPlotCurve* _curve = nullptr;
};
