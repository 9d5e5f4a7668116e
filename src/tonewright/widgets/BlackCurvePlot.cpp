/*
 * Keeps a plot of one curve on two axes from 0 to 100 and repaints it after each change. That
 * curve also marks that initialize() has run: before it, curve data is dropped and the pen isn't
 * set, while title and bar colours are kept.
 */
#include "widgets/BlackCurvePlot.h"

void BlackCurvePlot::initialize() {
    if (!_plot.curves.isEmpty())
        return;
    _plot.bottom.setScale(0, 100, 25);
    _plot.left.setScale(0, 100, 25);
    _plot.bottom.title = QStringLiteral("L*");
    _plot.grid = QPen(Qt::darkGray, 0, Qt::DotLine);
    _plot.curves.resize(1);
    update();
}

void BlackCurvePlot::updateColorGradients(const QColor& ink, const QColor& curve) {
    // White stands at 100 on the lightness axis but at 0 on the ink axis, so the two bars run in
    // opposite directions.
    _plot.left.barStart = _plot.bottom.barEnd = Qt::white;
    _plot.left.barEnd = _plot.bottom.barStart = ink;
    if (!_plot.curves.isEmpty())
        _plot.curves.first().pen = QPen(curve, 3);
    update();
}

void BlackCurvePlot::setYAxisTitle(const QString& title) {
    _plot.left.title = title;
    update();
}

void BlackCurvePlot::updateCurveData(const double* x, const double* y, int count) {
    if (_plot.curves.isEmpty())
        return;
    _plot.curves.first().setPoints(x, y, count);
    update();
}
