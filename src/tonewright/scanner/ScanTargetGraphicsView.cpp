/*
 * Turns the levels of a slider into a scale of the view, and asks the page through sgResizeImage
 * to lay out the scan at level 0.
 */
#include "scanner/ScanTargetGraphicsView.h"

#include "desktop/Utilities.h"

#include <QSlider>

#include <cmath>

ScanTargetGraphicsView::ScanTargetGraphicsView(QWidget* parent)
    : QGraphicsView(parent) {
    setFrameStyle(QFrame::NoFrame);
    setRenderHints(QPainter::Antialiasing);
    setAcceptDrops(false); // they are for the page
}

void ScanTargetGraphicsView::setZoomSlider(QSlider* slider) {
    _slider = slider;
    slider->setRange(Utilities::MIN_ZOOM, Utilities::MAX_ZOOM);
    connect(slider, &QSlider::valueChanged, this, &ScanTargetGraphicsView::onSliderValueChanged);
}

void ScanTargetGraphicsView::resetZoom() {
    // Set before the slider moves, so that its signal finds no steps left and scales nothing.
    _zoomLevel = 0;
    if (_slider)
        _slider->setValue(0);
    emit sgResizeImage();
}

void ScanTargetGraphicsView::onSliderValueChanged(int level) {
    // From level 3 to 5 the view grows by 1.05 squared, or 1.1025.
    const int steps = level - _zoomLevel;
    _zoomLevel = level;
    const double factor = std::pow(1.05, steps);
    scale(factor, factor);
}

void ScanTargetGraphicsView::resizeEvent(QResizeEvent* event) {
    QGraphicsView::resizeEvent(event);
    // A zoom that the user chose survives the resize.
    if (_zoomLevel == 0)
        emit sgResizeImage();
}
