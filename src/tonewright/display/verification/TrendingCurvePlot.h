#pragma once

#include "display/verification/DisplayQATrendingFile.h"
#include "widgets/PlotWidget.h"

#include <QDate>
#include <QMap>

// A display's average colour difference over the days: red above the tolerance, green below.
class TrendingCurvePlot : public PlotWidget {
    Q_OBJECT

public:
    explicit TrendingCurvePlot(QWidget* parent = nullptr);

    using Result = DisplayQATrendingFile::Result;

    void updateTrendData(const DisplayQATrendingFile::Trend& trend, double tolerance); // a day shows its last value
    const QMap<QDate, Result>& points() const { return _points; }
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

    QMap<QDate, Result> _points;
    QDate _marked;
    QPoint _lastPosition; // of the mouse
};
