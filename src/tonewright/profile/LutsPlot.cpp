#include "profile/LutsPlot.h"

#include <QPainter>
#include <QVBoxLayout>
#include <qwt_plot.h>
#include <qwt_plot_curve.h>

#include <iterator>

namespace {

// Light adds up: where the three curves run together, they are white.
class LightCurve : public QwtPlotCurve {
public:
    using QwtPlotCurve::QwtPlotCurve;
    void drawSeries(QPainter* painter, const QwtScaleMap& xMap, const QwtScaleMap& yMap, const QRectF& canvas, int from,
                    int to) const override {
        painter->save();
        painter->setCompositionMode(QPainter::CompositionMode_Plus);
        QwtPlotCurve::drawSeries(painter, xMap, yMap, canvas, from, to);
        painter->restore();
    }
};

} // namespace

LutsPlot::LutsPlot(QWidget* parent)
    : QFrame(parent)
    , _plot(new QwtPlot(this)) {
    setObjectName(QStringLiteral("_LutsPlot"));
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(_plot);
    if (auto* canvas = qobject_cast<QFrame*>(_plot->canvas()))
        canvas->setFrameStyle(QFrame::NoFrame);
}

void LutsPlot::initialize() {
    _plot->setCanvasBackground(Qt::black);
    _plot->setAxisScale(QwtPlot::xBottom, 0, 255);
    _plot->setAxisScale(QwtPlot::yLeft, 0, 255);
    constexpr struct {
        const char* name;
        Qt::GlobalColor color;
    } channels[] = {{"CurveR", Qt::red}, {"CurveG", Qt::green}, {"CurveB", Qt::blue}};
    for (std::size_t i = 0; i < std::size(channels); ++i) {
        if (_curves[i])
            continue;
        _curves[i] = new LightCurve(QString::fromLatin1(channels[i].name));
        _curves[i]->setPen(channels[i].color, 2);
        _curves[i]->setRenderHint(QwtPlotItem::RenderAntialiased);
        _curves[i]->attach(_plot);
    }
}

void LutsPlot::updateCurve(int channel, const double* x, const double* y, int count) {
    if (!_curves[channel])
        return;
    _curves[channel]->setSamples(x, y, count);
    _plot->replot();
}
