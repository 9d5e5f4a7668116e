#pragma once

#include "widgets/PlotWidget.h"

#include <QDate>
#include <QMap>

// A display's average colour difference over the days: red above the tolerance, green below.
class TrendingCurvePlot : public PlotWidget {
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
    void mouseMoveEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;

private:
    void setAxes(double maximum);
    QPointF valueAt(const QDate& day) const; // in the plot
    void mark(const QDate& day);             // none if it is invalid
    bool onMoved(const QPoint& position);    // whether a point is near enough to be marked
    void onRemoveDate();

    QMap<QDate, double> _points;
    QDate _marked;
    QPoint _lastPosition; // of the mouse
};
