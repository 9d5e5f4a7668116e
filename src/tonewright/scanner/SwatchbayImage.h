#pragma once

#include "scanner/TargetImage.h"

// The two charts without crop marks. The colour engine finds them, also on their side or upside down.
class SwatchbayImage : public TargetImage {
public:
    using TargetImage::TargetImage;

private:
    QList<QPoint> findCropPoints() override;
    Reading readPatches() override;
    void forgetOrientation() override { _rowDirection = {1, 0}; }

    bool isSmallChart() const { return target().type == ScannerTargetType_Swatchbay24; }

    QPoint _rowDirection{1, 0}; // as it was found; crop marks moved by hand don't change it
};
