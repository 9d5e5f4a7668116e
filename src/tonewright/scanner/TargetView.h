#pragma once

#include "vocabulary/WorkflowEnums.h"

#include <QWidget>

class ImageViewerScene;
class TargetImage;

// A page that shows the scan.
class TargetView : public QWidget {
    Q_OBJECT

signals:
    void sgWorkflowStepSetGreen(eWorkflowStep step, bool isGreen);

protected:
    explicit TargetView(ImageViewerScene& scene)
        : _scene(scene) {}

    // Marks the image's crop points and reads its patches. A failure leaves neither marks nor crop points.
    bool showAndProcessCropPoints(TargetImage& image);
    void eraseCropPoints(TargetImage& image);

    ImageViewerScene& _scene;
};
