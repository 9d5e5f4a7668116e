#include "scanner/HCTImage.h"

namespace {

// The places without a patch, as (first column, first row), (last column, last row)
constexpr QRect emptyPlaces[] = {{QPoint(2, 0), QPoint(13, 0)},   {QPoint(16, 0), QPoint(26, 0)},
                                 {QPoint(0, 2), QPoint(0, 9)},    {QPoint(28, 2), QPoint(28, 9)},
                                 {QPoint(0, 12), QPoint(0, 18)},  {QPoint(28, 12), QPoint(28, 18)},
                                 {QPoint(0, 19), QPoint(12, 19)}, {QPoint(1, 20), QPoint(12, 20)},
                                 {QPoint(2, 21), QPoint(13, 21)}, {QPoint(16, 21), QPoint(23, 21)}};

} // namespace

QList<QPoint> HCTImage::cropPointsMovedOut(int pixels) const {
    const int by = qRound(pixels * pixelScales().first());
    const QList<QPoint>& at = cropPoints();
    return {at[0] + QPoint(-by, -by), at[1] + QPoint(by, -by), at[2] + QPoint(-by, by), at[3] + QPoint(by, by)};
}

// The crop marks stand 13 pixels nearer to the patches than those of an IT8 target would. The grid that is drawn is the
// one that is read.
TargetImage::Reading HCTImage::readPatches() {
    const PatchSample sample(Rows, Columns, cropPointsMovedOut(13), PatchSample::HalfPatchMargin);
    Reading reading{imageColorExtraction(sample), {}};
    if (reading.colors.isEmpty())
        return {};
    if (hasBlankEdge(reading.colors, Columns))
        return refuseAsMisplaced();
    if (reading.colors.first().lightness() <= reading.colors.last().lightness())
        return refuseAsTurned();
    for (int place = 0; place < Rows * Columns; ++place) {
        const auto holdsIt = [place](const QRect& places) { return places.contains(place % Columns, place / Columns); };
        if (std::ranges::none_of(emptyPlaces, holdsIt))
            reading.grid += sample.getBorders()[place];
    }
    return reading;
}
