#pragma once

#include <QByteArray>
#include <QRect>
#include <QSizeF>

#include <optional>

// One page of a chart on its way to the printer: the device values of a TIFF file, in their true size in the middle of
// a sheet. A page that lies across the sheet is turned. Sizes are points.
class ChartSheet {
public:
    // None for anything but RGB or CMYK of 8 bits a sample.
    static std::optional<ChartSheet> fromTiff(const QString& path);

    QSizeF size() const { return _size; }
    bool fitsOn(const QSizeF& paper) const; // with all that is printed on it

    // Both hold the pixels without loss, in the device's own colour space.
    QByteArray postScript(const QSizeF& paper) const;
    static QByteArray pdf(const QList<ChartSheet>& sheets, const QSizeF& paper);

private:
    bool isTurnedOn(const QSizeF& paper) const;
    QByteArray placementOn(const QSizeF& paper) const; // the matrix of the image
    QByteArray colorSpace() const { return _isCmyk ? "/DeviceCMYK" : "/DeviceRGB"; }

    QSize _pixels;
    QSizeF _size;
    QRect _inked; // in pixels
    bool _isCmyk = false;
    QByteArray _deflated;
};
