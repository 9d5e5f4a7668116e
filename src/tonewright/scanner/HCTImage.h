#pragma once

#include "scanner/TargetImage.h"

// All places of its grid are read; the reference tells which of them are patches.
class HCTImage : public TargetImage {
public:
    static constexpr int Rows = 22, Columns = 29;
    using TargetImage::TargetImage;

private:
    Reading readPatches() override;
    QList<QPoint> cropPointsMovedOut(int pixels) const;
};
