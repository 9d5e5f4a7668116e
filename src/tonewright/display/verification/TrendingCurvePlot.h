#pragma once

#include <QDate>
#include <QFrame>
#include <QMap>

class QwtPlot;
class QwtPlotCurve;
class QwtPlotMarker;
class QwtPlotZoneItem;

// A display's average colour difference over the days: red above the tolerance, green below. The plot library stays
// behind this header.
class TrendingCurvePlot : public QFrame {
    Q_OBJECT

public:
    explicit TrendingCurvePlot(QWidget* parent = nullptr);

    // By the time, as in a trend file. A day shows its last value.
    void updateTrendData(const QMap<QString, double>& trend, double tolerance);
    const QMap<QDate, double>& points() const { return _points; }
    QByteArray toPDF(); // one page

signals:
    // The user asks for it.
    void sgRemoveDate(const QDate& day);
    void sgSavePlotAsPDF();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void setAxes(double maximum);
    bool onMoved(const QPoint& position); // on the canvas; whether a point is near enough to be marked
    QPoint markedPlace() const;           // on the screen
    void onRemoveDate();

    QwtPlot* const _plot;
    // The plot's
    QwtPlotCurve* const _curve;
    QwtPlotMarker* const _marker;
    QwtPlotMarker* const _tolerance;
    QwtPlotZoneItem* const _passed;
    QwtPlotZoneItem* const _failed;

    QMap<QDate, double> _points;
    QDate _marked;
    QPoint _lastPosition; // of the mouse, on the canvas
};
