#include "scanner/SwatchbayImage.h"

#include "colour/EngineHandles.h"
#include "foundation/Logger.h"

#include <refrax/refrax_camera.h>

#include <QLineF>

namespace {

using Coordinates = std::unique_ptr<_YKCropMarkCoordinates, decltype(&YKCoordinatesRelease)>;

// Width over height, of the chart's own corners in the order of crop points.
double aspectOf(const QList<QPoint>& corners) {
    return QLineF(corners[0], corners[1]).length() / QLineF(corners[0], corners[2]).length();
}

} // namespace

QList<QPoint> SwatchbayImage::findCropPoints() {
    const double width = pixmap().width(), height = pixmap().height();
    const double whole[4][2] = {{width, height}, {0, height}, {width, 0}, {0, 0}};
    const Coordinates area(YKCoordinatesCreate(whole[0], whole[1], whole[2], whole[3]), YKCoordinatesRelease);
    RFStatus status = YK_OK;
    const Coordinates chart(YKTargetRecognitionAutoCropping(engineText(imagePath()).get(), area.get(), &status),
                            YKCoordinatesRelease);
    if (!chart) {
        Logger::scanner().fail(QStringLiteral("Target recognition ended with status %1.").arg(status));
        return {};
    }
    QList<QPoint> corners;
    for (const auto cornerOf :
         {YKCoordinatesGetTopLeft, YKCoordinatesGetTopRight, YKCoordinatesGetBottomLeft, YKCoordinatesGetBottomRight}) {
        const double* const corner = cornerOf(chart.get(), nullptr);
        corners += QPoint(int(corner[0]), int(corner[1]));
    }
    // The engine isn't told which chart to look for: 6 by 4 is wider than 14 by 10.
    if ((aspectOf(corners) > 1.46) != isSmallChart()) {
        Logger::scanner().fail(QStringLiteral("The scan shows the other Swatchbay chart."));
        return {};
    }
    _rowDirection = corners[1] - corners[0];
    return corners;
}

TargetImage::Reading SwatchbayImage::readPatches() {
    QList<QPoint> corners = cropPoints();
    const auto runsAlongRows = [&] {
        const double angle = QLineF(corners[0], corners[1]).angleTo(QLineF(QPoint(), _rowDirection));
        return angle <= 45 || angle >= 315;
    };
    for (int turn = 0; turn < 4 && !runsAlongRows(); ++turn)
        corners = {corners[1], corners[3], corners[0], corners[2]};
    if (aspectOf(corners) < 1)
        return refuseAsTurned();
    const PatchSample sample(isSmallChart() ? 4 : 10, isSmallChart() ? 6 : 14, corners, PatchSample::WholeArea);
    return {imageColorExtraction(sample), sample.getBorders()};
}
