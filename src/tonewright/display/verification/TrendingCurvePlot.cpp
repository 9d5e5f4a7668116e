#include "display/verification/TrendingCurvePlot.h"

#include "widgets/PlotAxis.h"

#include <QBuffer>
#include <QContextMenuEvent>
#include <QCoreApplication>
#include <QMenu>
#include <QPainter>
#include <QPdfWriter>
#include <QToolTip>
#include <QVBoxLayout>
#include <qwt_plot.h>
#include <qwt_plot_curve.h>
#include <qwt_plot_grid.h>
#include <qwt_plot_layout.h>
#include <qwt_plot_marker.h>
#include <qwt_plot_renderer.h>
#include <qwt_plot_zoneitem.h>
#include <qwt_scale_draw.h>
#include <qwt_scale_widget.h>
#include <qwt_symbol.h>
#include <qwt_text.h>

#include <algorithm>
#include <cmath>

namespace {

constexpr double Reach = 25;     // of the mouse, in pixels
constexpr double Highest = 1000; // no colour difference is larger; a file may say so all the same

class DateScaleDraw : public QwtScaleDraw {
public:
    explicit DateScaleDraw(const QDate& base)
        : _base(base) {
        setLabelRotation(-50);
        setLabelAlignment(Qt::AlignLeft | Qt::AlignBottom);
    }

    QwtText label(double days) const override {
        return QLocale::system().toString(_base.addDays(qint64(days)), QLocale::ShortFormat);
    }

private:
    const QDate _base;
};

QwtSymbol* dot(const QColor& color, int size) {
    return new QwtSymbol(QwtSymbol::Ellipse, color, QPen(color), QSize(size, size));
}

} // namespace

TrendingCurvePlot::TrendingCurvePlot(QWidget* parent)
    : QFrame(parent)
    , _plot(new QwtPlot(this))
    , _curve(new QwtPlotCurve(QStringLiteral("CurveDeltaE")))
    , _marker(new QwtPlotMarker)
    , _tolerance(new QwtPlotMarker)
    , _passed(new QwtPlotZoneItem)
    , _failed(new QwtPlotZoneItem) {
    (new QVBoxLayout(this))->addWidget(_plot);
    setFocusPolicy(Qt::StrongFocus);
    _plot->plotLayout()->setAlignCanvasToScales(true);
    _plot->setCanvasBackground(QColor(60, 60, 60));
    setPlotAxisTitle(*_plot, QwtPlot::xBottom, tr("Date"));
    setPlotAxisTitle(*_plot, QwtPlot::yLeft, QStringLiteral("∆E"));
    _plot->setAxisMaxMinor(QwtPlot::xBottom, 0);
    if (auto* const canvas = qobject_cast<QFrame*>(_plot->canvas()))
        canvas->setFrameStyle(QFrame::NoFrame);
    _plot->canvas()->setMouseTracking(true);
    _plot->canvas()->setCursor(Qt::ArrowCursor);
    _plot->canvas()->installEventFilter(this);

    auto* const grid = new QwtPlotGrid;
    grid->setMajorPen(Qt::black, 0, Qt::DotLine);
    _passed->setOrientation(Qt::Horizontal);
    _passed->setBrush(QColor(0, 255, 0, 50));
    _failed->setOrientation(Qt::Horizontal);
    _failed->setBrush(QColor(255, 0, 0, 50));
    _tolerance->setLineStyle(QwtPlotMarker::HLine);
    _tolerance->setLinePen(QColor(255, 255, 0, 200), 2);
    _curve->setPen(Qt::white);
    _curve->setRenderHint(QwtPlotItem::RenderAntialiased);
    for (QwtPlotItem* const item :
         std::initializer_list<QwtPlotItem*>{_passed, _failed, grid, _tolerance, _curve, _marker})
        item->attach(_plot);
}

void TrendingCurvePlot::updateTrendData(const QMap<QString, double>& trend, double tolerance) {
    _points.clear();
    for (auto entry = trend.begin(); entry != trend.end(); ++entry) {
        const QDate day = QDate::fromString(entry.key().left(10), QStringLiteral("yyyy MM dd"));
        if (day.isValid() && entry.value() >= 0 && entry.value() <= Highest)
            _points.insert(day, entry.value());
    }
    QVector<QPointF> samples;
    double greatest = 1;
    for (auto point = _points.cbegin(); point != _points.cend(); ++point) {
        samples += QPointF(double(_points.firstKey().daysTo(point.key())), point.value());
        greatest = std::max(greatest, point.value());
    }
    const bool isCrowded = samples.size() > 20;
    _curve->setSamples(samples);
    _curve->setSymbol(dot(Qt::white, isCrowded ? 5 : 10));
    _marker->setSymbol(dot(Qt::black, isCrowded ? 2 : 5));
    _marker->hide();

    const double maximum = std::ceil(greatest) + 1;
    _tolerance->setYValue(tolerance);
    _passed->setInterval(0, std::min(tolerance, maximum));
    _failed->setInterval(std::min(tolerance, maximum), maximum);
    setAxes(maximum);
    _plot->replot();
}

void TrendingCurvePlot::setAxes(double maximum) {
    const QDate first = _points.isEmpty() ? QDate::currentDate() : _points.firstKey();
    const int span = _points.isEmpty() ? 1 : std::max(int(first.daysTo(_points.lastKey())), 1);
    const int step = std::max(span / 20, 1);
    _plot->setAxisScaleDraw(QwtPlot::xBottom, new DateScaleDraw(first));
    _plot->setAxisScale(QwtPlot::xBottom, -step, span + step, step);
    _plot->setAxisScale(QwtPlot::yLeft, 0, maximum, maximum > 100 ? 10 : maximum > 50 ? 5 : maximum > 20 ? 2 : 1);
}

// The labels, light on the screen, are black on paper.
QByteArray TrendingCurvePlot::toPDF() {
    _marker->hide();
    const QPalette light = _plot->axisWidget(QwtPlot::yLeft)->palette();
    const auto paintLabels = [this](const QPalette& palette) {
        for (const int axis : {QwtPlot::yLeft, QwtPlot::xBottom})
            _plot->axisWidget(axis)->setPalette(palette);
    };
    paintLabels(QPalette(Qt::white));
    QBuffer pdf;
    pdf.open(QIODevice::WriteOnly);
    {
        QPdfWriter writer(&pdf);
        writer.setResolution(96); // that of the screen, for which the lines are made
        writer.setPageOrientation(QPageLayout::Landscape);
        writer.setCreator(QCoreApplication::applicationName());
        QPainter page(&writer);
        constexpr int margin = 20; // slanting labels reach beyond the plot
        QwtPlotRenderer renderer;
        renderer.setDiscardFlag(QwtPlotRenderer::DiscardBackground);
        renderer.render(_plot, &page, page.viewport().adjusted(margin, 0, -margin, 0));
    }
    paintLabels(light);
    return pdf.data();
}

// --- Mouse and keys

bool TrendingCurvePlot::onMoved(const QPoint& position) {
    _lastPosition = position;
    double distance = Reach;
    const int index = _curve->closestPoint(position, &distance);
    if (index < 0 || distance >= Reach)
        return false;
    _marked = _points.firstKey().addDays(qint64(_curve->sample(index).x()));
    _marker->setValue(_curve->sample(index));
    _marker->show();
    _plot->replot();
    return true;
}

QPoint TrendingCurvePlot::markedPlace() const {
    const QPointF place(_plot->transform(QwtPlot::xBottom, _marker->xValue()),
                        _plot->transform(QwtPlot::yLeft, _marker->yValue()));
    return _plot->canvas()->mapToGlobal(place.toPoint());
}

bool TrendingCurvePlot::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::MouseMove) {
        const auto* const move = static_cast<QMouseEvent*>(event);
        if (onMoved(move->pos())) {
            setFocus();
            QToolTip::showText(markedPlace(),
                               QStringLiteral("%1 : ∆E %2").arg(_marked.toString()).arg(_points[_marked], 0, 'f', 2),
                               this);
        } else {
            QToolTip::hideText();
        }
    } else if (event->type() == QEvent::ContextMenu) {
        const auto* const click = static_cast<QContextMenuEvent*>(event);
        QMenu menu(this);
        if (onMoved(click->pos()))
            menu.addAction(tr("Remove Date"), this, &TrendingCurvePlot::onRemoveDate);
        if (!_points.isEmpty())
            menu.addAction(tr("Save as PDF..."), this, &TrendingCurvePlot::sgSavePlotAsPDF);
        if (!menu.isEmpty())
            menu.exec(click->globalPos());
        return true;
    }
    return QFrame::eventFilter(watched, event);
}

void TrendingCurvePlot::keyPressEvent(QKeyEvent* event) {
    if (event->key() == Qt::Key_Backspace || event->key() == Qt::Key_Delete)
        onRemoveDate();
    else
        QFrame::keyPressEvent(event);
}

// If the day goes, the nearest that is left is marked.
void TrendingCurvePlot::onRemoveDate() {
    if (!_marker->isVisible())
        return;
    emit sgRemoveDate(_marked);
    onMoved(_lastPosition);
}

#include "moc_TrendingCurvePlot.cpp"
