#include "scanner/ImageProcessor.h"

#include "foundation/Logger.h"

#include <QFileInfo>
#include <QTransform>

#include <sys/mman.h>
#include <tiffio.h>

#include <cmath>
#include <cstring>

namespace {

constexpr std::uint32_t longestSide = 32767;
constexpr int markOffset = 10;  // above and below a crop mark it is dark at this distance
constexpr int shortestMark = 4; // dust is shorter, and so is the corner of a light patch that lies askew

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

Tiff openTiff(const QString& path, const char* mode) {
    constexpr auto log = [](TIFF*, void*, const char*, const char* format, va_list arguments) {
        Logger::scanner().fail(QString::vasprintf(format, arguments));
        return 1;
    };
    constexpr auto ignore = [](TIFF*, void*, const char*, const char*, va_list) { return 1; };
    const std::unique_ptr<TIFFOpenOptions, decltype(&TIFFOpenOptionsFree)> options(TIFFOpenOptionsAlloc(),
                                                                                   TIFFOpenOptionsFree);
    TIFFOpenOptionsSetErrorHandlerExtR(options.get(), log, nullptr);
    TIFFOpenOptionsSetWarningHandlerExtR(options.get(), ignore, nullptr);
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), QFileInfo(path).size() + (1 << 24));
    return {TIFFOpenExt(QFile::encodeName(path), mode, options.get()), TIFFClose};
}

template<class Value>
Value field(TIFF* tiff, std::uint32_t tag) {
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

// Page faults are most of the time that a large scan takes to load.
void preferLargePages(uchar* memory, std::size_t size) {
    constexpr std::size_t largePage = 2 << 20;
    void* start = memory;
    if (std::align(largePage, largePage, start, size))
        madvise(start, size / largePage * largePage, MADV_HUGEPAGE);
}

// Empty when the file doesn't say.
QSizeF resolutionOf(TIFF* tiff) {
    const auto unit = field<std::uint16_t>(tiff, TIFFTAG_RESOLUTIONUNIT);
    const double perInch = unit == RESUNIT_CENTIMETER ? 2.54 : unit == RESUNIT_INCH ? 1 : 0;
    const QSizeF resolution(std::round(perInch * field<float>(tiff, TIFFTAG_XRESOLUTION)),
                            std::round(perInch * field<float>(tiff, TIFFTAG_YRESOLUTION)));
    return resolution.width() < 1e5 && resolution.height() < 1e5 ? resolution : QSizeF();
}

// A file keeps its pixels in tiles or rows, and each sample in its place or in a plane of its own. Samples beyond the
// third are left out.
bool readSamples(TIFF* tiff, const QSize& size, std::size_t bytes, qint64 fileSize, uchar* samples) {
    const bool isTiled = TIFFIsTiled(tiff);
    const bool isPlanar = field<std::uint16_t>(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
    const std::size_t width = size.width(), height = size.height();
    const std::size_t blockWidth = isTiled ? field<std::uint32_t>(tiff, TIFFTAG_TILEWIDTH) : width;
    const std::size_t blockHeight = isTiled ? field<std::uint32_t>(tiff, TIFFTAG_TILELENGTH) : 1;
    const std::size_t stride = bytes * (isPlanar ? 1 : field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL));
    const std::size_t taken = bytes * (isPlanar ? 1 : 3);
    const tmsize_t blockSize = isTiled ? TIFFTileSize(tiff) : TIFFScanlineSize(tiff);
    if (blockSize <= 0 || blockSize > fileSize || std::size_t(blockSize) != blockWidth * blockHeight * stride)
        return false;

    std::vector<uchar> block(blockSize);
    for (std::uint16_t plane = 0; plane < (isPlanar ? 3 : 1); ++plane) {
        for (std::size_t top = 0; top < height; top += blockHeight) {
            for (std::size_t left = 0; left < width; left += blockWidth) {
                if ((isTiled ? TIFFReadTile(tiff, block.data(), left, top, 0, plane)
                             : TIFFReadScanline(tiff, block.data(), top, plane)) < 0)
                    return false;
                const std::size_t columns = std::min(blockWidth, width - left);
                for (std::size_t row = 0; row < std::min(blockHeight, height - top); ++row) {
                    const uchar* const from = &block[row * blockWidth * stride];
                    uchar* const to = samples + (((top + row) * width + left) * 3 + plane) * bytes;
                    if (stride == 3 * bytes)
                        std::memcpy(to, from, columns * stride);
                    else
                        for (std::size_t column = 0; column < columns; ++column)
                            std::memcpy(to + column * 3 * bytes, from + column * stride, taken);
                }
            }
        }
    }
    return true;
}

} // namespace

ImageProcessor::ImageProcessor(const QString& path) {
    if (initImage(path))
        return;
    _samples.reset();
    _size = {};
}

bool ImageProcessor::initImage(const QString& path) {
    Logger& log = Logger::scanner();
    const QFileInfo file(path);
    const Tiff opened = file.isFile() ? openTiff(path, "rm") : Tiff(nullptr, TIFFClose); // mapped, it would count twice
    TIFF* const tiff = opened.get();
    if (!tiff)
        return log.fail(QStringLiteral("Image source is NULL."));
    _resolution = resolutionOf(tiff);
    _isCompressed = field<std::uint16_t>(tiff, TIFFTAG_COMPRESSION) != COMPRESSION_NONE;
    if (_isCompressed)
        return log.fail(QStringLiteral("The scan is compressed."));

    const int bits = field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE);
    if ((bits != 8 && bits != 16) || field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC) != PHOTOMETRIC_RGB ||
        field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL) < 3 ||
        field<std::uint16_t>(tiff, TIFFTAG_SAMPLEFORMAT) != SAMPLEFORMAT_UINT)
        return log.fail(QStringLiteral("The scan is not RGB of 8 or 16 bits."));
    _bytes = bits / 8;

    const auto width = field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH);
    const auto height = field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH);
    if (!width || !height || std::max(width, height) > longestSide || qint64(width) * height * 3 * _bytes > file.size())
        return log.fail(QStringLiteral("The file can't hold a scan of %1 x %2 pixels.").arg(width).arg(height));
    _size = QSize(int(width), int(height));
    _samples.reset(new (std::nothrow) uchar[offsetOf(0, _size.height())]);
    if (!_samples)
        return log.fail(QStringLiteral("Failed to allocate memory for the bitmap."));
    preferLargePages(_samples.get(), offsetOf(0, _size.height()));
    return readSamples(tiff, _size, _bytes, file.size(), _samples.get()) ||
           log.fail(QStringLiteral("The scan is damaged."));
}

bool ImageProcessor::getImageResolution(double* x, double* y) const {
    if (_resolution.isEmpty())
        return false;
    *x = _resolution.width();
    *y = _resolution.height();
    return true;
}

// --- Pixels

QRgba64 ImageProcessor::getPixel(const QPoint& point) const {
    const uchar* const at = &_samples[offsetOf(point.x(), point.y())];
    if (_bytes == 1)
        return QRgba64::fromRgba(at[0], at[1], at[2], 255);
    quint16 deep[3];
    std::memcpy(deep, at, sizeof deep);
    return QRgba64::fromRgba64(deep[0], deep[1], deep[2], 65535);
}

QImage ImageProcessor::toImage() const {
    QImage image(_size, QImage::Format_RGB32);
    preferLargePages(image.bits(), image.sizeInBytes());
    const int width = _size.width(), bytes = _bytes;
    for (int y = 0; y < image.height(); ++y) {
        auto* const line = reinterpret_cast<QRgb*>(image.scanLine(y));
        const uchar* high = &_samples[offsetOf(0, y) + (Q_BYTE_ORDER == Q_LITTLE_ENDIAN ? bytes - 1 : 0)];
        for (int x = 0; x < width; ++x, high += 3 * bytes)
            line[x] = qRgb(high[0], high[bytes], high[2 * bytes]);
    }
    return image;
}

// --- Crop marks

// Bright, nearly neutral, and thin.
bool ImageProcessor::isCropPoint(const QPoint& point, int whiteLevel) const {
    constexpr int greatestCast = 24;
    const double divisor = _bytes == 1 ? 257 : 255;
    const auto rangeAt = [&](int below) {
        const QRgba64 pixel = getPixel(point + QPoint(0, below));
        const auto [low, high] = std::minmax({pixel.red(), pixel.green(), pixel.blue()});
        return std::pair(low / divisor, high / divisor);
    };
    const auto [low, high] = rangeAt(0);
    return low > whiteLevel && int(high - low) <= greatestCast && rangeAt(markOffset).second < whiteLevel &&
           rangeAt(-markOffset).second < whiteLevel;
}

// From the region's corner that faces the middle of the scan, outward.
std::optional<QPoint> ImageProcessor::findCropPoint(const QRect& region, const QPoint& direction,
                                                    int whiteLevel) const {
    const int startX = direction.x() > 0 ? region.left() + markOffset : region.right() - markOffset;
    const int startY = direction.y() > 0 ? region.top() + markOffset : region.bottom() - markOffset;
    for (int row = 0; row < region.height() - 2 * markOffset - 1; ++row) {
        for (int column = 0; column < region.width() - 2 * markOffset - 1; ++column) {
            const QPoint point(startX + column * direction.x(), startY + row * direction.y());
            int length = 0;
            while (length < shortestMark && isCropPoint(point + QPoint(length * direction.x(), 0), whiteLevel))
                ++length;
            if (length == shortestMark)
                return point;
        }
    }
    return {};
}

bool ImageProcessor::getCropPoints(QList<QPoint>& points, int whiteLevel) const {
    constexpr int lettering = 100; // rows at the bottom
    const int sixth = _size.width() / 6, right = 5 * _size.width() / 6, half = _size.height() / 2;
    const std::pair<QRect, QPoint> searches[] = {{{0, 0, sixth, half}, {-1, -1}},
                                                 {{right, 0, sixth, half}, {1, -1}},
                                                 {{0, half, sixth, half - lettering}, {-1, 1}},
                                                 {{right, half, sixth, half - lettering}, {1, 1}}};
    QList<QPoint> found;
    for (const auto& [region, direction] : searches) {
        const std::optional<QPoint> point = findCropPoint(region, direction, whiteLevel);
        if (!point)
            return false;
        found += *point;
    }
    points = found;
    return true;
}

// --- Turning

// Nearest neighbour, which makes no new values. Quarter turns are exact.
bool ImageProcessor::rotateImage(double degrees) {
    if (!hasImage())
        return false;
    const QTransform turn = QTransform().rotate(degrees), back = turn.inverted();
    const QRectF bounds = turn.mapRect(QRectF(QPointF(), _size));
    const QSize size(int(bounds.width()), int(bounds.height()));
    const std::size_t pixel = 3 * _bytes;
    std::unique_ptr<uchar[]> turned(new (std::nothrow) uchar[pixel * size.width() * size.height()]());
    if (!turned)
        return Logger::scanner().fail(QStringLiteral("Failed to create bitmap context to rotate the Image"));
    uchar* to = turned.get();
    for (int y = 0; y < size.height(); ++y) {
        for (int x = 0; x < size.width(); ++x, to += pixel) {
            const QPointF from = back.map(bounds.topLeft() + QPointF(x + 0.5, y + 0.5));
            if (from.x() >= 0 && from.y() >= 0 && from.x() < _size.width() && from.y() < _size.height())
                std::memcpy(to, &_samples[offsetOf(int(from.x()), int(from.y()))], pixel);
        }
    }
    _samples = std::move(turned);
    _size = size;
    return true;
}

bool ImageProcessor::saveImage(const QString& path) const {
    const Tiff tiff = hasImage() ? openTiff(path, "w") : Tiff(nullptr, TIFFClose);
    if (!tiff)
        return false;
    const std::pair<int, int> fields[] = {
        {TIFFTAG_IMAGEWIDTH, _size.width()},        {TIFFTAG_IMAGELENGTH, _size.height()},
        {TIFFTAG_BITSPERSAMPLE, 8 * _bytes},        {TIFFTAG_SAMPLESPERPIXEL, 3},
        {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB},     {TIFFTAG_ROWSPERSTRIP, 16},
        {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG}};
    for (const auto& [tag, value] : fields)
        TIFFSetField(tiff.get(), tag, value);
    for (int y = 0; y < _size.height(); ++y)
        if (TIFFWriteScanline(tiff.get(), &_samples[offsetOf(0, y)], y) < 0)
            return false;
    return TIFFFlush(tiff.get());
}
