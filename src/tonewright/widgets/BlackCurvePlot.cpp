#include "widgets/BlackCurvePlot.h"

#include "widgets/PlotAxis.h"

#include <qwt_color_map.h>
#include <qwt_interval.h>
#include <qwt_plot.h>
#include <qwt_plot_curve.h>
#include <qwt_plot_grid.h>
#include <qwt_scale_widget.h>

#include <QVBoxLayout>

#include <algorithm>

BlackCurvePlot::BlackCurvePlot(QWidget* parent)
    : QFrame(parent)
    , _plot(new QwtPlot(this)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(_plot);
    if (auto* canvas = qobject_cast<QFrame*>(_plot->canvas()))
        canvas->setFrameStyle(QFrame::NoFrame);
}

void BlackCurvePlot::initialize() {
    if (_curve)
        return;
    _plot->setCanvasBackground(Qt::black);
    _plot->canvas()->setCursor(Qt::ArrowCursor);
    _plot->setAxisScale(QwtPlot::xBottom, 0, 100, 25);
    _plot->setAxisScale(QwtPlot::yLeft, 0, 100, 25);
    setPlotAxisTitle(*_plot, QwtPlot::xBottom, QStringLiteral("L*"));

    auto* grid = new QwtPlotGrid;
    grid->setMajorPen(QPen(Qt::darkGray, 0, Qt::DotLine));
    grid->attach(_plot);
    _curve = new QwtPlotCurve;
    _curve->setRenderHint(QwtPlotItem::RenderAntialiased);
    _curve->attach(_plot);
}

void BlackCurvePlot::updateColorGradients(const QColor& ink, const QColor& curve) {
    const auto showBar = [this](int axis, const QColor& atZero, const QColor& atHundred) {
        _plot->axisWidget(axis)->setColorBarEnabled(true);
        _plot->axisWidget(axis)->setColorMap(QwtInterval(0, 100), new QwtLinearColorMap(atZero, atHundred));
    };
    showBar(QwtPlot::yLeft, Qt::white, ink);
    showBar(QwtPlot::xBottom, ink, Qt::white);
    if (_curve)
        _curve->setPen(curve, 3);
}

void BlackCurvePlot::setYAxisTitle(const QString& title) {
    setPlotAxisTitle(*_plot, QwtPlot::yLeft, title);
}

void BlackCurvePlot::updateCurveData(const double* x, const double* y, int count) {
    if (!_curve)
        return;
    _curve->setSamples(x, y, std::max(count, 0));
    _plot->replot();
}
