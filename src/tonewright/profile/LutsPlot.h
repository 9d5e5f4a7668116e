#pragma once

#include "widgets/PlotWidget.h"

// The three curves that a display profile loads into the graphics card, from 0 to 255.
class LutsPlot : public PlotWidget {
    Q_OBJECT

public:
    explicit LutsPlot(QWidget* parent = nullptr);

    void initialize(); // comes before the first curve

    // Copy the points.
    void updateRCurveData(const double* x, const double* y, int count) { updateCurve(0, x, y, count); }
    void updateGCurveData(const double* x, const double* y, int count) { updateCurve(1, x, y, count); }
    void updateBCurveData(const double* x, const double* y, int count) { updateCurve(2, x, y, count); }

private:
    void updateCurve(int channel, const double* x, const double* y, int count);
};
