// Draws the pictures in which the profile page shows a screen before and after: a landscape with sky, water and
// foliage, and a board of greys, skin tones and pure colours. Usage: drawpreviews <folder> <sRGB profile>
#include <QColor>
#include <QFile>
#include <QImage>
#include <QLinearGradient>
#include <QPainter>
#include <QPainterPath>
#include <QRadialGradient>

#include <tiffio.h>

#include <array>
#include <cmath>
#include <cstdio>

namespace {

constexpr QSize Size(1200, 800);

using Stops = std::initializer_list<std::pair<double, QColor>>;

// Positions run from 0 at top to 1 at bottom, both in image coordinates rather than relative to
// the painted shape. Beyond the ends the outermost colours continue.
QLinearGradient vertical(double top, double bottom, Stops stops) {
    QLinearGradient gradient(0, top, 0, bottom);
    for (const auto& [position, color] : stops)
        gradient.setColorAt(position, color);
    return gradient;
}

// A range of hills: a few waves one upon the other.
QPainterPath hills(double height, double swing, double phase) {
    // The outline starts in the bottom left corner and ends in the bottom right one, so that
    // filling it covers everything below the ridge.
    QPainterPath path(QPointF(0, Size.height()));
    for (int x = 0; x <= Size.width(); x += 4) {
        const double t = x / 170.0 + phase;
        // Subtracting lifts the ridge, as y grows downwards. The factors add up to 1.62, so a
        // swing of 34 keeps the ridge within about 55 pixels of its height.
        path.lineTo(x, height - swing * (std::sin(t) + 0.5 * std::sin(2.3 * t + 1) + 0.12 * std::sin(11 * t)));
    }
    path.lineTo(Size.width(), Size.height());
    return path;
}

QImage landscape() {
    QImage image(Size, QImage::Format_RGB888);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    // Without this, drawPath and drawRect would outline the hills and the glints with the default
    // black pen.
    painter.setPen(Qt::NoPen);
    painter.fillRect(image.rect(), vertical(0, 520,
                                            {{0, QColor(38, 84, 150)},
                                             {0.55, QColor(132, 176, 214)},
                                             {0.85, QColor(240, 208, 168)},
                                             {1, QColor(250, 176, 112)}}));
    // With a radius of 260 the bright disc reaches about 31 pixels out, drops to a faint halo by
    // about 42 and fades to nothing at the rim. The last stop must stay fully transparent, because
    // its colour continues over the rest of the image.
    QRadialGradient sun(860, 400, 260);
    sun.setColorAt(0, QColor(255, 250, 226, 255));
    sun.setColorAt(0.12, QColor(255, 244, 204, 250));
    sun.setColorAt(0.16, QColor(255, 226, 160, 120));
    sun.setColorAt(1, QColor(255, 200, 130, 0));
    painter.fillRect(image.rect(), sun);

    struct Range {
        double height, swing, phase;
        QColor ridge, foot;
    };
    // The order is from far to near: each range is painted over the lower part of the one before.
    for (const Range& range : {Range{430, 34, 0.4, QColor(134, 142, 176), QColor(176, 168, 178)},
                               Range{492, 30, 2.2, QColor(84, 104, 126), QColor(120, 132, 136)},
                               Range{545, 20, 4.1, QColor(52, 84, 62), QColor(74, 112, 66)}}) {
        painter.setBrush(vertical(range.height - 40, range.height + 120, {{0, range.ridge}, {1, range.foot}}));
        painter.drawPath(hills(range.height, range.swing, range.phase));
    }
    // The water comes after the hills, since their shapes reach down to the bottom edge.
    painter.fillRect(
        QRect(0, 600, Size.width(), 200),
        vertical(600, 800, {{0, QColor(214, 170, 134)}, {0.3, QColor(84, 128, 152)}, {1, QColor(14, 40, 62)}}));
    for (int wave = 0; wave < 60; ++wave) { // the sun on the water
        // Depth grows from 0 at the horizon towards 1 at the front, and with it the possible width
        // and sideways drift, while the opacity falls. Wave 30 has depth 0.5, alpha 75 and its top
        // at 698; the last wave ends at about 792, still inside the image.
        const double depth = wave / 60.0;
        const double width = 20 + 120 * depth * std::abs(std::sin(wave * 1.7));
        painter.setBrush(QColor(255, 226, 176, int(150 * (1 - depth))));
        painter.drawRect(QRectF(860 + 30 * depth * std::sin(wave * 2.9) - width / 2, 602 + wave * 3.2, width, 1.6));
    }
    return image;
}

QImage board() {
    QImage image(Size, QImage::Format_RGB888);
    image.fill(QColor(119, 119, 119));
    QPainter painter(&image);
    constexpr int margin = 40, width = 1120;
    for (int x = 0; x < width; ++x) { // all hues, from white to black
        QLinearGradient column(0, margin, 0, 300);
        // The division stays below 1, within the range fromHsvF accepts; x = 560 gives 0.5, which
        // is cyan.
        const QColor hue = QColor::fromHsvF(x / double(width), 1, 1);
        column.setColorAt(0, Qt::white);
        column.setColorAt(0.5, hue);
        column.setColorAt(1, Qt::black);
        painter.fillRect(QRect(margin + x, margin, 1, 260), column);
    }
    // Paints the colours as equal fields from margin to margin. The width of 1120 divides evenly
    // by the 10 and 16 colours used here, into fields of 112 and 70 pixels; a count that leaves a
    // remainder would let the background show between fields.
    const auto row = [&](int top, int height, const auto& colors) {
        const int count = int(std::size(colors));
        for (int i = 0; i < count; ++i)
            painter.fillRect(QRect(margin + i * width / count, top, width / count, height), colors[size_t(i)]);
    };
    constexpr std::array<QRgb, 10> skin = {0xfff6dcc8, 0xffefc8aa, 0xffe4b08c, 0xffd69c78, 0xffc68663,
                                           0xffad6e4e, 0xff92583d, 0xff75442f, 0xff583224, 0xff3c231b};
    row(330, 110, skin);
    std::array<QRgb, 16> greys{};
    for (size_t i = 0; i < greys.size(); ++i)
        greys[i] = qRgb(int(i * 17), int(i * 17), int(i * 17));
    row(460, 110, greys);
    painter.fillRect(QRect(margin, 590, width, 60), [] {
        QLinearGradient ramp(margin, 0, margin + width, 0);
        ramp.setColorAt(0, Qt::black);
        ramp.setColorAt(1, Qt::white);
        return ramp;
    }());
    std::array<QRgb, 16> ends{}; // the darkest and the lightest steps, where a bad profile blocks up
    // Filling from both ends inwards keeps the row rising from left to right: 0, 2 and so on to
    // 14, then 241 to 255.
    for (int i = 0; i < 8; ++i) {
        ends[size_t(i)] = qRgb(2 * i, 2 * i, 2 * i);
        ends[size_t(15 - i)] = qRgb(255 - 2 * i, 255 - 2 * i, 255 - 2 * i);
    }
    row(670, 90, ends);
    return image;
}

// Expects an image in Format_RGB888, which matches the three interleaved 8-bit samples declared
// below. The profile is only embedded; the pixel values are written as they are.
bool save(const QImage& image, const QString& path, const QByteArray& profile) {
    TIFF* const file = TIFFOpen(QFile::encodeName(path).constData(), "w");
    if (!file)
        return false;
    TIFFSetField(file, TIFFTAG_IMAGEWIDTH, image.width());
    TIFFSetField(file, TIFFTAG_IMAGELENGTH, image.height());
    TIFFSetField(file, TIFFTAG_SAMPLESPERPIXEL, 3);
    TIFFSetField(file, TIFFTAG_BITSPERSAMPLE, 8);
    TIFFSetField(file, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
    TIFFSetField(file, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
    TIFFSetField(file, TIFFTAG_COMPRESSION, COMPRESSION_LZW);
    // The predictor belongs to the LZW codec, so the compression has to be set first. It stores
    // differences between neighbouring pixels, which suits smooth gradients.
    TIFFSetField(file, TIFFTAG_PREDICTOR, PREDICTOR_HORIZONTAL);
    TIFFSetField(file, TIFFTAG_ROWSPERSTRIP, 64);
    TIFFSetField(file, TIFFTAG_ICCPROFILE, profile.size(), profile.constData());
    bool written = true;
    for (int row = 0; row < image.height() && written; ++row) {
        // The copy takes just the pixel bytes, without any padding at the end of a scan line, and
        // gives libtiff a writable buffer, so the const image stays untouched.
        QByteArray line(reinterpret_cast<const char*>(image.constScanLine(row)), image.width() * 3);
        written = TIFFWriteScanline(file, line.data(), uint32_t(row), 0) == 1;
    }
    // Reached after a failed row too, so that the handle is released in either case.
    TIFFClose(file);
    return written;
}

} // namespace

int main(int argc, char** argv) {
    // A wrong number of arguments leaves the name empty, so open() fails and one check covers both
    // a wrong call and an unreadable profile. Past it, argv[1] is known to exist.
    QFile profile(argc == 3 ? QString::fromLocal8Bit(argv[2]) : QString());
    if (!profile.open(QIODevice::ReadOnly)) {
        std::fprintf(stderr, "usage: drawpreviews <folder> <sRGB profile>\n");
        return 2;
    }
    const QString folder = QString::fromLocal8Bit(argv[1]);
    const QByteArray bytes = profile.readAll();
    // The second picture is drawn only once the first is written.
    return save(landscape(), folder + "/Landscape.tif", bytes) && save(board(), folder + "/Colors and Grays.tif", bytes)
               ? 0
               : 1;
}
