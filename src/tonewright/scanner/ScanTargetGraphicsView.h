#pragma once

#include <QGraphicsView>

class QSlider;

// Shows the scan. At zoom level 0 the page decides how; each level from there is 5 % larger or smaller.
class ScanTargetGraphicsView : public QGraphicsView {
    Q_OBJECT

public:
    explicit ScanTargetGraphicsView(QWidget* parent);

    void setZoomSlider(QSlider* slider);
    void resetZoom();
    void fitScene() { fitInView(sceneRect(), Qt::KeepAspectRatio); }

signals:
    void sgResizeImage(); // asks the page for level 0

protected:
    void resizeEvent(QResizeEvent* event) override;

private:
    void onSliderValueChanged(int level);

    QSlider* _slider = nullptr;
    int _zoomLevel = 0;
};
