#pragma once

#include "scanner/ImageProcessor.h"
#include "scanner/PatchSample.h"
#include "scanner/ScannerTarget.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QPixmap>

#include <utility>

class ImageViewerScene;

// Why the grey ramp was refused.
enum class GrayRampStatus {
    Missing,
    Reversed,
    NoFinding,
    NotWhiteToBlack,
};

// The scan of a target: where its patches are, and their colours. This class reads IT8 and Q60 targets; the other
// families derive from it.
class TargetImage {
    Q_DECLARE_TR_FUNCTIONS(TargetImage)

public:
    // Null for an unknown type. A file that can't be read gives an object without a pixmap.
    static std::unique_ptr<TargetImage> factory(const QString& path, eScannerTargetType type);
    TargetImage(const QString& path, const ScannerTarget& target);
    virtual ~TargetImage();

    const ScannerTarget& target() const { return _target; }
    QString imagePath(); // of the turned copy, if there is one
    const QPixmap& pixmap() const { return _pixmap; }
    bool hasChanged() const; // the file: it may be another scan by now
    bool isCompressed() const { return _imageProcessor.isImageCompressed(); }
    bool imageResolution(double* x, double* y) const { return _imageProcessor.getImageResolution(x, y); }
    bool hasUnsuitableResolution() const; // for finding its crop marks
    bool rotateImage(double degrees);     // clockwise; the crop points go

    // --- Crop points: none, or four in the order of eCropMarkPosition
    const QList<QPoint>& cropPoints() const { return _cropPoints; }
    void clearCropPoints(); // and the colours that the workflow has from them
    bool setCropPoints(const QList<QPoint>& inAnyOrder);
    bool autoCrop();
    bool cropPointsValid() const; // they make a rectangle

    struct Reading {
        QList<QColor> colors; // none: failed
        QList<QPolygonF> grid;
    };
    virtual Reading readPatches(); // within valid crop points
    // Reads the patches, draws their grid and hands them to the workflow. Tells the user what is wrong, unless it is
    // the grey ramp.
    bool processCropPoints(ImageViewerScene& scene);
    GrayRampStatus grayRampStatus() const { return _grayRampStatus; } // of the last processing

    // Takes the last three patches out of the first eight rows, where makers put what they like.
    template<class Patch>
    static void pruneList(QList<Patch>& patches) {
        constexpr int kept = 19, removed = 3;
        for (int row = 1; row <= 8 && row * kept + removed <= patches.size(); ++row)
            patches.erase(patches.begin() + row * kept, patches.begin() + row * kept + removed);
    }

protected:
    virtual QList<QPoint> findCropPoints();
    virtual void forgetOrientation() {}

    QList<QColor> imageColorExtraction(const PatchSample& sample) const;
    QList<double> pixelScales() const; // pixels of this scan for one of the target's lengths; the likeliest comes first
    static Reading refuseAsTurned();
    static Reading refuseAsMisplaced();
    // An outermost row or column is of one colour: the grid is a whole patch off, and that one lies on the margin.
    static bool hasBlankEdge(const QList<QColor>& colors, int columns);

private:
    QString turnedCopy() const;
    bool straddlesPatches(const QList<QPolygonF>& grid) const;
    PatchSample grayRamp(double scale) const;
    GrayRampStatus confirmGrayRampPatches(const QList<QColor>& greys) const;

    const ScannerTarget& _target;
    const QString _sourcePath;
    const std::pair<QDateTime, qint64> _sourceState; // sums of such large files would take too long
    QString _imagePath;
    ImageProcessor _imageProcessor;
    QPixmap _pixmap;
    QList<QPoint> _cropPoints;
    GrayRampStatus _grayRampStatus = GrayRampStatus::NoFinding;
};
