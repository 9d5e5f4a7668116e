#pragma once

#include <QImage>
#include <QList>
#include <QPoint>
#include <QRgba64>

#include <cstring>
#include <memory>
#include <optional>
#include <vector>

// A part of a scan, with the scanner's own values. Its pixels go by their places in the scan.
class ScanArea {
public:
    ScanArea() = default; // no pixel
    ScanArea(const QRect& rect, int bytes)
        : _rect(rect)
        , _bytes(bytes)
        , _samples(offsetOf(rect.left(), rect.top() + rect.height())) {}

    const QRect& rect() const { return _rect; }
    const uchar* at(int x, int y) const { return &_samples[offsetOf(x, y)]; } // red, green and blue
    uchar* at(int x, int y) { return &_samples[offsetOf(x, y)]; }
    QRgba64 getPixel(int x, int y) const {
        const uchar* const samples = at(x, y);
        if (_bytes == 1)
            return QRgba64::fromRgba(samples[0], samples[1], samples[2], 255);
        quint16 deep[3];
        std::memcpy(deep, samples, sizeof deep);
        return QRgba64::fromRgba64(deep[0], deep[1], deep[2], 65535);
    }

private:
    std::size_t offsetOf(int x, int y) const {
        return (std::size_t(y - _rect.top()) * _rect.width() + (x - _rect.left())) * 3 * _bytes;
    }

    QRect _rect;
    int _bytes = 1; // of a sample
    std::vector<uchar> _samples;
};

// The file of a scan, of 8 or 16 bits. It stays open, and pixels are read when they are asked for: a large scan would
// fill the memory. Points count from the top left corner.
class ImageProcessor {
public:
    // Opens an uncompressed RGB TIFF. Of any other file there is no image, and the log tells why.
    explicit ImageProcessor(const QString& path);

    bool hasImage() const { return !_size.isEmpty(); }
    QSize size() const { return _size; }
    int getBitsPerComponent() const { return hasImage() ? 8 * _bytes : -1; }
    bool isImageCompressed() const { return _isCompressed; }
    bool getImageResolution(double* x, double* y) const; // pixels per inch; false when the file doesn't say

    // Without pixels when the file is damaged, or has changed since it was opened.
    ScanArea read(const QRect& rect) const; // as much of it as lies in the scan
    QImage toImage() const;                 // the whole, for the screen
    bool hasChanged() const;

    // The four crop marks: top left, top right, bottom left, bottom right. A mark is brighter than the level (of 255).
    bool getCropPoints(QList<QPoint>& points, int whiteLevel) const;

    bool saveRotated(double degrees, const QString& path) const; // clockwise; black around it

private:
    struct File;

    bool initImage(const QString& path);
    std::optional<QPoint> findCropPoint(const QRect& region, const QPoint& direction, int whiteLevel) const;

    std::shared_ptr<const File> _file;
    QSize _size{0, 0};
    int _bytes = 1; // of a sample
    QSizeF _resolution;
    bool _isCompressed = false;
};
