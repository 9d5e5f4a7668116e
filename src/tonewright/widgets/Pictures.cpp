#include "widgets/Pictures.h"

#include <QCache>
#include <QFile>
#include <QGuiApplication>

namespace Pictures {
namespace {

// Of the finest screen: on the others the picture is shown smaller, never larger than it is.
qreal screenDensity() {
    return qApp->devicePixelRatio();
}

// The toolkit takes a picture's density from its name.
QString sharpestPath(const QString& path) {
    QString doubled = path;
    doubled.insert(path.lastIndexOf(QLatin1Char('.')), QLatin1String("@2x"));
    return screenDensity() > 1 && QFile::exists(doubled) ? doubled : path;
}

// The toolkit's own cache is too small for large pictures at doubled density.
template<typename Make>
QImage remembered(const QString& key, Make make) {
    static QCache<QString, QImage> images(64 * 1024); // kilobytes
    if (const QImage* image = images.object(key))
        return *image;
    const QImage image = make();
    images.insert(key, new QImage(image), static_cast<int>(image.sizeInBytes() / 1024));
    return image;
}

} // namespace

QPixmap load(const QString& path) {
    return QPixmap(sharpestPath(path));
}

QPixmap blank(const QSize& size) {
    QPixmap picture(size);
    picture.fill(Qt::transparent);
    return picture;
}

QPixmap loadScaled(const QString& path, const QSize& size) {
    const QString source = sharpestPath(path);
    const QSize pixels = size * screenDensity();
    const QImage scaled =
        remembered(QStringLiteral("%1 %2x%3").arg(source).arg(pixels.width()).arg(pixels.height()), [&] {
            return remembered(source, [&] { return QImage(source); })
                .scaled(pixels, Qt::KeepAspectRatio, Qt::SmoothTransformation);
        });
    // A copy of its own: pixmaps of one image share its key, and a label ignores a pixmap whose key it already has,
    // whatever was drawn on it since.
    QImage own = scaled.copy();
    own.setDevicePixelRatio(screenDensity());
    return QPixmap::fromImage(own);
}

QSize size(const QPixmap& picture) {
    return picture.size() / picture.devicePixelRatio();
}

} // namespace Pictures
