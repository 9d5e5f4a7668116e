#pragma once

#include <QByteArray>
#include <QRect>
#include <QSizeF>
#include <QTransform>

#include <optional>

// One page of a chart on its way to the printer: the device values of a TIFF file, in their true size in the middle of
// a sheet. A page that lies across the sheet is turned. Sizes are points.
class ChartSheet {
public:
    // Among the patches is all that instruments look for. A driver that converts colours loses the inks.
    enum class Loss { None, Text, Patches, Inks };

    // None for anything but RGB or CMYK of 8 bits a sample.
    static std::optional<ChartSheet> fromTiff(const QString& path);
    static QSizeF sizeOf(const QString& tiff); // empty for no such file

    QSizeF size() const { return _size; }
    bool isCmyk() const { return _isCmyk; }
    // What doesn't come to lie on that part of the paper, which is measured from its lower left corner.
    Loss lossBeyond(const QRectF& part, const QSizeF& paper) const;

    // Both hold the pixels without loss, in the device's own colour space.
    QByteArray postScript(const QSizeF& paper) const;
    static QByteArray pdf(const QList<ChartSheet>& sheets, const QSizeF& paper);

private:
    bool isTurnedOn(const QSizeF& paper) const;
    QTransform placementOn(const QSizeF& paper) const; // of the image, which is a unit square
    QByteArray colorSpace() const { return _isCmyk ? "/DeviceCMYK" : "/DeviceRGB"; }

    QSize _pixels;
    QSizeF _size;
    QRect _inked, _solid; // in pixels
    bool _isCmyk = false;
    QByteArray _deflated;
};
