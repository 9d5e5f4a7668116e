#include "widgets/SpectralCurvePlot.h"

#include "widgets/PlotAxis.h"

#include <QVBoxLayout>
#include <algorithm>
#include <array>
#include <qwt_color_map.h>
#include <qwt_curve_fitter.h>
#include <qwt_painter.h>
#include <qwt_plot.h>
#include <qwt_plot_curve.h>
#include <qwt_plot_grid.h>
#include <qwt_plot_marker.h>
#include <qwt_scale_widget.h>
#include <qwt_symbol.h>
#include <utility>

class SpectralCurve : public QwtPlotCurve {
public:
    explicit SpectralCurve(const QString& title)
        : QwtPlotCurve(title) {
        setRenderHint(QwtPlotItem::RenderAntialiased);
        setYAxis(QwtPlot::yRight);
    }

protected:
    // The library rounds points to whole pixels before it lays a spline through them, which gives it corners.
    void drawSeries(QPainter* painter, const QwtScaleMap& xMap, const QwtScaleMap& yMap, const QRectF& canvas, int from,
                    int to) const override {
        const bool rounds = QwtPainter::roundingAlignment();
        QwtPainter::setRoundingAlignment(rounds && !testCurveAttribute(Fitted));
        QwtPlotCurve::drawSeries(painter, xMap, yMap, canvas, from, to);
        QwtPainter::setRoundingAlignment(rounds);
    }
};

namespace {

constexpr int Samples = 36;
constexpr int FirstWavelength = 380;
constexpr int LastWavelength = 730;
constexpr int WavelengthStep = 10;

// By the order in which the curves come.
constexpr std::array CurveColors = {Qt::white,       Qt::red,        Qt::green,    Qt::blue,
                                    Qt::cyan,        Qt::magenta,    Qt::yellow,   Qt::lightGray,
                                    Qt::darkRed,     Qt::darkGreen,  Qt::darkBlue, Qt::darkCyan,
                                    Qt::darkMagenta, Qt::darkYellow, Qt::darkGray, Qt::gray};

// Measurement conditions have colours of their own, wherever their curves are.
constexpr std::pair<const char*, Qt::GlobalColor> ConditionColors[] = {
    {"M0", Qt::red}, {"M1", Qt::magenta}, {"M2", Qt::green}};

// Major step of the value axis for maxima above the bound.
constexpr std::pair<double, double> ValueSteps[] = {{100, 20}, {50, 10}, {25, 5}, {10, 2}, {5, 1}, {2, 0.5}};
constexpr double SmallestValueStep = 0.2;

QColor curveColor(const QString& title, int index) {
    for (const auto& [condition, color] : ConditionColors)
        if (title.contains(QLatin1String(condition)))
            return color;
    return CurveColors[index % CurveColors.size()];
}

double valueStep(double maximum) {
    for (const auto& [bound, step] : ValueSteps)
        if (maximum > bound)
            return step;
    return SmallestValueStep;
}

QVector<double> wavelengths() {
    QVector<double> result(Samples);
    for (int i = 0; i < Samples; ++i)
        result[i] = FirstWavelength + i * WavelengthStep;
    return result;
}

QVector<double> copySamples(const double* values) {
    return values ? QVector<double>(values, values + Samples) : QVector<double>();
}

void fitSpline(QwtPlotCurve& curve) {
    auto* fitter = new QwtSplineCurveFitter;
    fitter->setFitMode(QwtSplineCurveFitter::Auto);
    curve.setCurveFitter(fitter);
    curve.setCurveAttribute(QwtPlotCurve::Fitted);
}

QwtPlotMarker* createMarker(const QColor& color) {
    auto* marker = new QwtPlotMarker;
    marker->setLineStyle(QwtPlotMarker::HLine);
    marker->setLinePen(color, 0, Qt::DashDotLine);
    marker->setLabelAlignment(Qt::AlignLeft | Qt::AlignBottom);
    marker->setSymbol(new QwtSymbol(QwtSymbol::Diamond, color, color, QSize(10, 10)));
    return marker;
}

void placeMarker(QwtPlotMarker& marker, int wavelength, double value, const QColor& color) {
    QwtText label(QString::asprintf("%d[nm]: %.3f", wavelength, value));
    label.setFont(QFont(QStringLiteral("Helvetica"), 10, QFont::Bold));
    label.setColor(color);
    marker.setValue(wavelength, value);
    marker.setLabel(label);
}

// Draws nothing while a curve is put together, and everything once it is there.
class ReplotOnce {
public:
    explicit ReplotOnce(QwtPlot& plot)
        : _plot(plot)
        , _auto(plot.autoReplot()) {
        _plot.setAutoReplot(false);
    }
    ~ReplotOnce() {
        _plot.setAutoReplot(_auto);
        _plot.replot();
    }
    Q_DISABLE_COPY_MOVE(ReplotOnce)

private:
    QwtPlot& _plot;
    bool _auto;
};

} // namespace

SpectralCurvePlot::SpectralCurvePlot(QWidget* parent)
    : QFrame(parent)
    , _plot(new QwtPlot(this)) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(_plot);
    _plot->setAutoReplot(true);
    if (auto* canvas = qobject_cast<QFrame*>(_plot->canvas()))
        canvas->setFrameStyle(QFrame::NoFrame);
}

SpectralCurvePlot::~SpectralCurvePlot() = default;

void SpectralCurvePlot::initializeCurvePlot(SpectralType type, bool showValueAxis) {
    const ReplotOnce replotOnce(*_plot);
    _type = type;
    clearCurves();

    _plot->setCanvasBackground(Qt::black);
    _plot->canvas()->setCursor(Qt::ArrowCursor);
    if (spectrumBackground)
        _plot->canvas()->setStyleSheet(
            QStringLiteral("background: qlineargradient(spread:pad, x1:0, y1:0, x2:1, y2:0, stop:0 rgb(0, 0, 0), "
                           "stop:0.3 rgb(0, 0, 255), stop:0.4 rgb(0, 255, 0), stop:0.6 rgb(255, 255, 0), "
                           "stop:0.75 rgb(255, 0, 0), stop:1 rgb(0, 0, 0));"));

    _plot->detachItems(QwtPlotItem::Rtti_PlotGrid);
    auto* grid = new QwtPlotGrid;
    grid->enableXMin(true);
    grid->setMajorPen(QPen(Qt::darkGray, 0, Qt::DotLine));
    grid->setMinorPen(QPen(Qt::lightGray, 0, Qt::DotLine));
    grid->attach(_plot);

    _plot->enableAxis(QwtPlot::yLeft, showValueAxis);
    if (showValueAxis)
        _plot->setAxisLabelRotation(QwtPlot::yLeft, -90);
    _plot->setAxisScale(QwtPlot::xBottom, FirstWavelength, LastWavelength, 100);
    setPlotAxisTitle(*_plot, QwtPlot::xBottom, QStringLiteral("nm"));
    _plot->setAxisAutoScale(QwtPlot::yLeft);
    _plot->setAxisAutoScale(QwtPlot::yRight); // never shown; the curves lie on it
    if (!showsLight()) {
        _plot->setAxisScale(QwtPlot::yLeft, 0, 1.2, 0.2);
        setColorBar(1.2);
    }
    _plot->axisWidget(QwtPlot::yLeft)->setColorBarEnabled(spectrumBackground && !showsLight());
    setContextMenuPolicy(Qt::NoContextMenu);
}

void SpectralCurvePlot::addSpectralCurve(const double* values, const QString& title) {
    const ReplotOnce replotOnce(*_plot);
    auto* curve = new SpectralCurve(title);
    curve->setPen(curveColor(title, _curves.size()), 2);
    if (showsLight())
        curve->setStyle(QwtPlotCurve::Steps);
    else
        fitSpline(*curve);
    curve->setSamples(wavelengths(), copySamples(values));
    curve->attach(_plot);
    _curves.append(curve);
}

void SpectralCurvePlot::setMarkerValues(const double* values, const double* uvValues) {
    _markerValues = copySamples(values);
    _uvMarkerValues = copySamples(uvValues);
}

void SpectralCurvePlot::setMaxSpectralValue(double maximum) {
    const double step = valueStep(maximum);
    _plot->setAxisScale(QwtPlot::yLeft, 0, maximum, step);
    _plot->setAxisScale(QwtPlot::yRight, 0, maximum, step); // so that the left axis tells the truth about the curves
    if (!showsLight())
        setColorBar(maximum);
}

void SpectralCurvePlot::setColorBar(double maximum) {
    _plot->axisWidget(QwtPlot::yLeft)
        ->setColorMap(QwtInterval(0, maximum), new QwtLinearColorMap(Qt::black, Qt::white));
}

void SpectralCurvePlot::clearCurves() {
    qDeleteAll(_curves); // each leaves the plot by itself
    _curves.clear();
}

void SpectralCurvePlot::showUVData(bool show) {
    if (show == (_uvMarker != nullptr))
        return;
    if (show) {
        _uvMarker = createMarker(Qt::magenta);
        _uvMarker->attach(_plot);
    } else {
        delete std::exchange(_uvMarker, nullptr);
    }
}

void SpectralCurvePlot::drawMarker(int wavelength) {
    if (_markerValues.isEmpty())
        return;
    if (!_marker) {
        _marker = createMarker(Qt::white);
        _marker->attach(_plot);
    }
    const int sample = std::clamp((wavelength - FirstWavelength) / WavelengthStep, 0, Samples - 1);
    placeMarker(*_marker, wavelength, _markerValues[sample], Qt::white);
    if (_uvMarker && !_uvMarkerValues.isEmpty())
        placeMarker(*_uvMarker, wavelength, _uvMarkerValues[sample], Qt::magenta);
}

void SpectralCurvePlot::onMoved(const QPoint& pos) {
    drawMarker(static_cast<int>(_plot->invTransform(QwtPlot::xBottom, pos.x())));
}

void SpectralCurvePlot::onShowCurve(QwtPlotItem* item, bool on) {
    item->setVisible(on);
}
