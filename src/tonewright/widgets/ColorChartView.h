#pragma once

#include <QGraphicsView>
#include <QLineF>
#include <QVector>

// Shows a chart of colour samples on whatever ground the page has. Holding Shift lets the user select samples with a
// rubber band.
class ColorChartView : public QGraphicsView {
    Q_OBJECT

public:
    explicit ColorChartView(QWidget* parent = nullptr);

    // What to do when there are no samples; stands in their place.
    bool isEmpty() const;
    const QString& emptyText() const { return _emptyText; }
    void setEmptyText(const QString& text);

    QVector<QLineF> visibleGridLines(const QRectF& rectangle, int gridSize) const;

signals:
    // The view has a new size; pages lay their samples out again.
    void sgRedraw();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void drawBackground(QPainter* painter, const QRectF& rectangle) override;
    void drawForeground(QPainter* painter, const QRectF& rectangle) override;

private:
    QString _emptyText;
};
