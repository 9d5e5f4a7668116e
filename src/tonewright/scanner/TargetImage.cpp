/*
 * Holds one scan of a target and turns it into patch colours: crop points are found or set, sorted
 * and checked, a grid is laid between them, and its colours go to the workflow. processCropPoints
 * runs this path, with findCropPoints and readPatches as the steps that other kinds of target
 * replace. An empty Reading means failure all along the way. Pixels, crop points and the
 * workflow's colours belong together, so new crop points or a turned scan clear what was made from
 * the former ones. A turned scan lives in a temporary copy, and the user's file isn't written to.
 */
#include "scanner/TargetImage.h"

#include "foundation/FileUtility.h"
#include "foundation/Logger.h"
#include "foundation/OverrideCursor.h"
#include "scanner/HCTImage.h"
#include "scanner/ImageViewerScene.h"
#include "scanner/ScannerProfileWorkflow.h"
#include "scanner/Shares.h"
#include "scanner/SwatchbayImage.h"

#include <QFileInfo>
#include <QtMath>

#include <atomic>

namespace {

constexpr int colorRows = 12, colorColumns = 22, graySteps = 24;

// Time and size together tell whether a file was written again, without reading it.
std::pair<QDateTime, qint64> stateOf(const QString& path) {
    const QFileInfo file(path);
    return {file.lastModified(), file.size()};
}

double averageDelta(const QColor& a, const QColor& b) {
    return (std::abs(a.red() - b.red()) + std::abs(a.green() - b.green()) + std::abs(a.blue() - b.blue())) / 3.0;
}

bool isGreyNear(const QColor& color, const QColor& wanted, int delta) {
    const auto [low, high] = std::minmax({color.red(), color.green(), color.blue()});
    // The channels must lie close together, and their mean distance from the wanted grey must be
    // small. (210, 205, 200) against white has a spread of 10 and a distance of 50, so it passes
    // with a delta of 50 and fails with 49.
    return high - low <= 50 && averageDelta(color, wanted) <= delta;
}

// The lowest and the highest value, 0 to 1, of the channel in which they lie farthest apart.
std::pair<double, double> widestRange(const QList<QColor>& colors) {
    std::pair<double, double> widest;
    for (const auto channel : {&QColor::redF, &QColor::greenF, &QColor::blueF}) {
        // There must be at least one colour, as an empty list has no lowest and highest.
        const auto [lowest, highest] = std::ranges::minmax(colors, {}, channel);
        const double low = (lowest.*channel)(), high = (highest.*channel)();
        // With "or equal", colours that are all the same still give their own level instead of the
        // initial zeros.
        if (high - low >= widest.second - widest.first)
            widest = {low, high};
    }
    return widest;
}

// Degrees, of the triangle with these legs and that hypotenuse. Not a number when there is no such triangle.
double howFarFromNinety(double a, double b, double hypotenuse) {
    // In a right triangle the two other angles add up to 90: legs 3 and 4 with hypotenuse 5 give
    // 36.9 + 53.1. A leg longer than the hypotenuse has no arcsine, and the result then fails
    // every comparison.
    return std::abs(90 - qRadiansToDegrees(std::asin(a / hypotenuse) + std::asin(b / hypotenuse)));
}

} // namespace

std::unique_ptr<TargetImage> TargetImage::factory(const QString& path, eScannerTargetType type) {
    // Null for a type that isn't in the table. The families without a class of their own, IT8 and
    // Q60, are read by TargetImage itself.
    const ScannerTarget* const target = ScannerTarget::find(type);
    if (!target) {
        Logger::general().fail(QStringLiteral("Unsupported target type: %1.").arg(type));
        return nullptr;
    }
    if (target->family == ScannerTarget::HCT)
        return std::make_unique<HCTImage>(path, *target);
    if (target->family == ScannerTarget::Swatchbay)
        return std::make_unique<SwatchbayImage>(path, *target);
    return std::make_unique<TargetImage>(path, *target);
}

// The pixmap is made from the image processor, so that one has to be declared before it in the
// class. Until the scan is turned, image path and source path are the same, and the destructor
// tells by this whether there is a copy to remove.
TargetImage::TargetImage(const QString& path, const ScannerTarget& target)
    : _target(target)
    , _sourcePath(path)
    , _sourceState(stateOf(path))
    , _imagePath(path)
    , _imageProcessor(path)
    , _pixmap(QPixmap::fromImage(_imageProcessor.toImage())) {}

TargetImage::~TargetImage() {
    if (_imagePath != _sourcePath)
        QFile::remove(_imagePath);
}

// --- The scan

bool TargetImage::hasChanged() const {
    // A source that is gone doesn't count as changed, since the pixels are still at hand. One that
    // is there with another time or size does.
    return _imageProcessor.hasChanged() || (QFileInfo::exists(_sourcePath) && stateOf(_sourcePath) != _sourceState);
}

bool TargetImage::hasUnsuitableResolution() const {
    double x = 0, y = 0;
    const int wanted = _target.supportedImageResolution;
    // More than a tenth off is unsuitable: for 200 pixels per inch, 180 and 220 still pass, 179
    // and 221 don't. A scan without a resolution isn't called unsuitable.
    return _target.family != ScannerTarget::Swatchbay && imageResolution(&x, &y) &&
           (x != y || 10 * std::abs(x - wanted) > wanted);
}

// Cameras and photo programs often write a resolution that isn't the scan's, or none. It counts only where the crop
// marks are about as far apart as it says. Where they aren't, it may also be the target that is larger or smaller.
QList<double> TargetImage::pixelScales() const {
    constexpr double betweenMarks = 1100, tolerance = 0.2; // about, at the resolution that each target is made for
    double x = 0, y = 0;
    // A suitable resolution counts as exactly 1. A scan at 400 for a target made for 200 gives 2.
    const double told = hasUnsuitableResolution() && imageResolution(&x, &y) ? x / _target.supportedImageResolution : 1;
    const double seen =
        QLineF(_cropPoints[CropMark_BottomLeft], _cropPoints[CropMark_BottomRight]).length() / betweenMarks;
    // With told 2 and marks 2200 pixels apart, seen is 2 as well and that one scale is enough.
    // With marks 1100 apart seen is 1, and the list is 1, 2, 1, 1. What was seen stands at the end
    // again because readPatches takes the last scale even when its samples straddle patches.
    return std::abs(told / seen - 1) < tolerance ? QList{told} : QList{seen, told, 1.0, seen};
}

// The copy is for the colour engine, which looks for charts in files.
QString TargetImage::turnedCopy() const {
    return FileUtility::getTemporaryPath() + "Rotated_" + QFileInfo(_sourcePath).fileName();
}

// The system may have cleaned the copy away. Its pixels are still there, since it is open.
QString TargetImage::imagePath() {
    if (_imagePath != _sourcePath && !QFile::exists(_imagePath)) {
        _imagePath = turnedCopy();
        // Turned by 0 degrees, because the open pixels are those of the turned scan already. Half
        // a file is worse than none, so a failed one is removed.
        if (!_imageProcessor.saveRotated(0, _imagePath))
            QFile::remove(_imagePath);
    }
    return _imagePath;
}

// Turns the scan as it is now, so turns add up. The new copy is written under another name, opened
// and only then renamed over the former one. Until that has worked no member changes, and a
// failure leaves the scan with its crop points as it was.
bool TargetImage::rotateImage(double degrees) {
    const QString copy = turnedCopy();
    const QString unfinished = copy + ".new";
    const auto giveUp = [&] {
        QFile::remove(unfinished);
        return false;
    };
    if (!_imageProcessor.saveRotated(degrees, unfinished))
        return giveUp();
    ImageProcessor turned(unfinished);
    QPixmap pixmap = QPixmap::fromImage(turned.toImage());
    if (pixmap.isNull() || std::rename(QFile::encodeName(unfinished), QFile::encodeName(copy)) != 0)
        return giveUp();
    _imagePath = copy;
    _imageProcessor = std::move(turned);
    _pixmap = std::move(pixmap);
    // Crop points and the direction of the chart refer to the pixels before the turn.
    clearCropPoints();
    forgetOrientation();
    return true;
}

// --- Crop points

void TargetImage::clearCropPoints() {
    // The workflow's colours were read with these points and must not outlive them.
    _cropPoints.clear();
    if (ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance())
        workflow->clearTargetColors();
}

bool TargetImage::setCropPoints(const QList<QPoint>& inAnyOrder) {
    clearCropPoints();
    QList<QPoint> points;
    for (const QPoint& point : inAnyOrder) {
        // A fifth point, a point given twice and one outside the scan are refused, and the former
        // points are gone by then. The rectangle is one larger, so that x may equal the width and
        // y the height, as at the outer edge of the last pixel.
        if (points.size() == 4 || points.contains(point) || !_pixmap.rect().adjusted(0, 0, 1, 1).contains(point))
            return Logger::scanner().fail(
                QStringLiteral("Error adding track points. point x [%1] y [%2]").arg(point.x()).arg(point.y()));
        points += point;
    }
    if (points.size() < 4)
        return false;
    // After sorting by x the first two points are the left ones and the last two the right ones;
    // within each pair the smaller y is the upper. Take (10, 900), (12, 20), (800, 15), (805,
    // 890): topLeft is 1 and topRight is 0, which picks the points 1, 2, 0, 3.
    std::stable_sort(points.begin(), points.end(), [](const QPoint& a, const QPoint& b) { return a.x() < b.x(); });
    const int topLeft = points[1].y() < points[0].y(), topRight = points[3].y() < points[2].y();
    _cropPoints = {points[topLeft], points[2 + topRight], points[1 - topLeft], points[3 - topRight]};
    return true;
}

bool TargetImage::autoCrop() {
    return setCropPoints(findCropPoints()) ||
           Logger::scanner().fail(QStringLiteral("Autocrop failed on image. Target=%1, File=%2.")
                                      .arg(_target.targetTypeName(), _sourcePath));
}

QList<QPoint> TargetImage::findCropPoints() {
    QList<QPoint> points;
    _imageProcessor.getCropPoints(points, _target.cropPointWhite);
    return points;
}

bool TargetImage::cropPointsValid() const {
    if (_cropPoints.size() != 4)
        return false;
    const auto length = [this](int from, int to) { return QLineF(_cropPoints[from], _cropPoints[to]).length(); };
    const double diagonal = length(CropMark_TopRight, CropMark_BottomLeft);
    // Both corners beside the diagonal from top right to bottom left must be within 2 degrees of a
    // right angle. Points that form no triangle give no number, which isn't below 2, and so are
    // refused too.
    return std::ranges::all_of(std::array{CropMark_TopLeft, CropMark_BottomRight}, [&](int corner) {
        return howFarFromNinety(length(corner, CropMark_TopRight), length(corner, CropMark_BottomLeft), diagonal) < 2;
    });
}

// --- Colours

bool TargetImage::processCropPoints(ImageViewerScene& scene) {
    // Reset first, or the finding of an earlier attempt would remain when this one ends early.
    _grayRampStatus = GrayRampStatus::NoFinding;
    ScannerProfileWorkflow* const workflow = WorkFlow::getScannerProfileInstance();
    if (!workflow)
        return false;
    const OverrideCursor wait(Qt::WaitCursor);
    if (hasChanged()) {
        WorkFlow::msgWarning(tr("The file of this scan has changed. Please load it again."));
        return false;
    }
    if (!cropPointsValid()) {
        WorkFlow::msgWarning(tr("The crop points are not valid. Please try again."));
        return false;
    }
    Reading reading = readPatches();
    // A reading that was refused already has an empty grid, which straddles nothing, so the user
    // isn't warned twice.
    if (straddlesPatches(reading.grid))
        reading = refuseAsMisplaced();
    if (reading.colors.isEmpty())
        return false;
    scene.setGrid(reading.grid);
    // The scanned colours go in before the reference is loaded, because the reference gives its
    // colours to the workflow's patches.
    workflow->setScannedColors(reading.colors);
    workflow->loadLastReferenceFileBasedOnTarget(_target.type);
    return true;
}

TargetImage::Reading TargetImage::readPatches() {
    const PatchSample field(colorRows, colorColumns, _cropPoints, PatchSample::HalfPatchMargin);
    Reading reading{imageColorExtraction(field), field.getBorders()};
    if (reading.colors.isEmpty())
        return {};
    QList<double> scales = pixelScales();
    if (hasBlankEdge(reading.colors, colorColumns)) // with marks that are a patch off, a wrong scale may find the ramp
        scales = scales.mid(0, 1);
    // Colours and grid are pruned alike, so that each colour keeps its polygon. It has to come
    // after hasBlankEdge, which counts on full rows of 22, and before the greys are added.
    if (_target.family == ScannerTarget::Q60) {
        pruneList(reading.colors);
        pruneList(reading.grid);
    }
    // A scale whose samples lie on two patches each is a wrong one. Only the last is taken as it comes. Where none is
    // right, the user reads what most was seen of.
    GrayRampStatus status = GrayRampStatus::Missing;
    while (!scales.isEmpty()) {
        const PatchSample ramp = grayRamp(scales.takeFirst());
        const QList<QColor> greys = imageColorExtraction(ramp);
        const GrayRampStatus finding = confirmGrayRampPatches(greys);
        if (finding == GrayRampStatus::NoFinding && (scales.isEmpty() || !straddlesPatches(ramp.getBorders())))
            return {reading.colors + greys, reading.grid + ramp.getBorders()};
        // Of several failed scales the most telling finding is kept: reversed outranks a ramp that
        // isn't white to black, and that outranks a missing one.
        if (finding == GrayRampStatus::Reversed ||
            (finding == GrayRampStatus::NotWhiteToBlack && status == GrayRampStatus::Missing))
            status = finding;
    }
    _grayRampStatus = status;
    return {};
}

TargetImage::Reading TargetImage::refuseAsTurned() {
    WorkFlow::msgWarning(tr("Please rotate and rescan your target before you try again."));
    return {};
}

TargetImage::Reading TargetImage::refuseAsMisplaced() {
    WorkFlow::msgWarning(tr("With these crop marks the grid doesn't lie on the patches. Please check the target type "
                            "and set the crop marks again."));
    return {};
}

bool TargetImage::hasBlankEdge(const QList<QColor>& colors, int columns) {
    // An edge whose patches all look alike lies beside the chart. With 0.8 as the highest value, a
    // lowest of 0.7 is blank, since 0.1 is within 0.12, and 0.6 isn't. In a dark scan 0.1 and 0.05
    // still count as different.
    constexpr double unevenLight = 0.15; // relative, so that dark patches of a linear scan still differ
    QList<QColor> left, right;
    for (int first = 0; first < colors.size(); first += columns) {
        left += colors[first];
        right += colors[first + columns - 1];
    }
    return std::ranges::any_of(std::array{colors.mid(0, columns), colors.mid(colors.size() - columns), left, right},
                               [](const QList<QColor>& edge) {
                                   const auto [low, high] = widestRange(edge);
                                   return high - low <= unevenLight * high;
                               });
}

// A sample within one patch has the same colour in its middle and in its corners. Some may not: dust, scratches, a
// maker's picture.
bool TargetImage::straddlesPatches(const QList<QPolygonF>& grid) const {
    constexpr double probeSize = 0.2, anotherColor = 0.08, toleratedShare = 0.15;
    const auto isMixed = [this](const QPolygonF& sample) {
        QList<QColor> probes;
        for (const QPointF& towards : sample + QPolygonF({sample.boundingRect().center()})) {
            QPolygonF probe;
            // Shrinks the sample to a fifth around one of its corners or its middle, so each probe
            // stays inside. In a square from 0 to 10 the probe at the corner (10, 10) covers 8 to
            // 10, the one in the middle 4 to 6.
            for (const QPointF& corner : sample)
                probe += towards + probeSize * (corner - towards);
            if (const QColor color = PatchPixelSampler(probe).colorIn(_imageProcessor); color.isValid())
                probes += color;
        }
        if (probes.isEmpty()) // too few pixels to tell
            return false;
        const auto [low, high] = widestRange(probes);
        return high - low > anotherColor;
    };
    // Several threads add to it. The count is complete below because inShares returns only after
    // all its helpers have ended.
    std::atomic<int> mixed = 0;
    inShares(_pixmap.size(), [&](int share, int shares) {
        // Each share takes every so many-th sample from its own start, so each sample is looked at
        // exactly once.
        for (int i = share; i < int(grid.size()); i += shares)
            mixed += isMixed(grid[i]);
    });
    // For 288 samples the limit is 43.2, so 43 mixed ones pass and 44 don't; for a ramp of 24 it's
    // 3.6.
    return mixed > toleratedShare * grid.size();
}

QList<QColor> TargetImage::imageColorExtraction(const PatchSample& sample) const {
    Logger& log = Logger::scanner();
    const QList<QColor> colors = sample.extractPatchesColor(_imageProcessor);
    if (colors.isEmpty()) {
        log.fail(QStringLiteral("There was an Error extracting color patches from image."));
        return {};
    }
    const QString stars(25, '*');
    log.message(stars + "COLORS EXTRACTED (R, G, B)" + stars);
    for (int i = 0; i < colors.size(); ++i)
        log.message(
            QStringLiteral("(%1) %2 %3 %4").arg(i).arg(colors[i].red()).arg(colors[i].green()).arg(colors[i].blue()));
    log.message(stars.repeated(3));
    return colors;
}

PatchSample TargetImage::grayRamp(double scale) const {
    // With scale 1, factors 45 and 120 and lower marks at (300, 2000) and (1400, 2000), the ramp
    // reaches from x 255 to 1445 and from y 2000 to 2120. Scale 2 doubles both factors but not the
    // place of the marks.
    const QPoint beyond = scale * QPoint(_target.grayRampXFactor, 0),
                 depth = scale * QPoint(0, _target.grayRampYFactor);
    const QPoint left = _cropPoints[CropMark_BottomLeft] - beyond, right = _cropPoints[CropMark_BottomRight] + beyond;
    return {1, graySteps, {left, right, left + depth, right + depth}, PatchSample::HalfPatchMargin};
}

GrayRampStatus TargetImage::confirmGrayRampPatches(const QList<QColor>& greys) const {
    if (greys.size() != graySteps) // it would lie outside the scan
        return GrayRampStatus::Missing;
    // Only the two ends are compared. The first step may be off by the target's own threshold, the
    // last by 50.
    const auto runs = [&](const QColor& from, const QColor& to) {
        return isGreyNear(greys.first(), from, _target.whiteThreshold) && isGreyNear(greys.last(), to, 50);
    };
    if (runs(Qt::white, Qt::black))
        return GrayRampStatus::NoFinding;
    const double range = averageDelta(greys.first(), greys.last());
    // Ends that differ by 25 to 190 look like a ramp with the wrong tones, such as 200 to 90. Less
    // is nearly one colour, and more without being white and black isn't taken for a grey ramp.
    return runs(Qt::black, Qt::white)    ? GrayRampStatus::Reversed
           : range >= 25 && range <= 190 ? GrayRampStatus::NotWhiteToBlack
                                         : GrayRampStatus::Missing;
}
