/*
 * Puts a scan's crop points into the scene and has its patches read, clearing the points on both
 * sides when marks are missing or processing fails.
 */
#include "scanner/TargetView.h"

#include "scanner/ImageViewerScene.h"
#include "scanner/TargetImage.h"

bool TargetView::showAndProcessCropPoints(TargetImage& image) {
    _scene.clearCropPoints();
    for (const QPoint& point : image.cropPoints())
        _scene.addCropPoint(point);
    if (_scene.haveAllCropMarks() && image.processCropPoints(_scene))
        return true;
    eraseCropPoints(image);
    return false;
}

void TargetView::eraseCropPoints(TargetImage& image) {
    _scene.clearCropPoints();
    image.clearCropPoints();
}
