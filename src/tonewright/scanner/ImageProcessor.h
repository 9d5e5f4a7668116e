#pragma once

#include <QColor>
#include <QImage>
#include <QList>
#include <QPoint>

#include <memory>
#include <optional>

// A scan with the scanner's own values, of 8 or 16 bits. Points count from its top left corner.
class ImageProcessor {
public:
    // Loads an uncompressed RGB TIFF. Of any other file there is no image, and the log tells why.
    explicit ImageProcessor(const QString& path);

    bool hasImage() const { return bool(_samples); }
    QSize size() const { return _size; }
    int getBitsPerComponent() const { return hasImage() ? 8 * _bytes : -1; }
    bool isImageCompressed() const { return _isCompressed; }
    bool getImageResolution(double* x, double* y) const; // pixels per inch; false when the file doesn't say

    QRgba64 getPixel(const QPoint& point) const; // which lies inside
    QImage toImage() const;                      // for the screen

    // The four crop marks: top left, top right, bottom left, bottom right. A mark is brighter than the level (of 255).
    bool getCropPoints(QList<QPoint>& points, int whiteLevel) const;

    bool rotateImage(double degrees); // clockwise; black around it
    bool saveImage(const QString& path) const;

private:
    bool initImage(const QString& path);
    std::size_t offsetOf(int x, int y) const { return (std::size_t(y) * _size.width() + x) * 3 * _bytes; }
    bool isCropPoint(const QPoint& point, int whiteLevel) const;
    std::optional<QPoint> findCropPoint(const QRect& region, const QPoint& direction, int whiteLevel) const;

    QSize _size;
    int _bytes = 1;                    // of a sample
    std::unique_ptr<uchar[]> _samples; // red, green and blue, row after row
    QSizeF _resolution;
    bool _isCompressed = false;
};
