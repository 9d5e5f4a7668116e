/*
 * Replaces each pixel of a picture by the colour that the given display needs for it, converting a
 * colour once and looking it up afterwards.
 */
#include "colour/DisplayPicture.h"

#include "colour/RgbColorValue.h"

#include <QHash>
#include <QImage>
#include <QPixmap>

QPixmap YKCT::displayPicture(const QPixmap& picture, int display) {
    // RGB32 gives one QRgb per pixel, which the loop below relies on; transparency is lost.
    QImage image = picture.toImage().convertToFormat(QImage::Format_RGB32);
    if (display == -1)
        display = ColorValue::currentDisplay();
    // A drawing of 100 by 100 pixels in 3 colours needs 3 conversions instead of 10,000.
    QHash<QRgb, QRgb> shown;
    for (int y = 0; y < image.height(); ++y) {
        auto* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
        for (int x = 0; x < image.width(); ++x) {
            const auto known = shown.constFind(line[x]);
            line[x] = known != shown.constEnd()
                          ? *known
                          : *shown.insert(line[x], RgbColorValue(QColor(line[x])).displayRGB(display).rgb());
        }
    }
    return QPixmap::fromImage(image);
}
