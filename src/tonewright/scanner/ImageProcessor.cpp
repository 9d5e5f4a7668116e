/*
 * Opens an uncompressed RGB scan in TIFF with 8 or 16 bits per sample, and gives out its pixels as
 * areas, as an 8-bit picture, as the positions of its crop marks or as a turned copy. The library
 * parses the tags and tells where tiles and strips lie, while readRow fetches the bytes itself and
 * packs them as RGB in the host's byte order. initImage has to succeed first; otherwise the size
 * is 0 x 0 and no row is read. The crop mark search and the turning go through read, whereas
 * toImage calls readRow directly, share by share. Both read and toImage check afterwards whether
 * the file has changed since it was opened, and then give nothing rather than a mixture of two
 * states.
 */
#include "scanner/ImageProcessor.h"

#include "foundation/Logger.h"
#include "scanner/Shares.h"

#include <QFileInfo>
#include <QTransform>

#include <sys/mman.h>
#include <sys/stat.h>
#include <tiffio.h>
#include <unistd.h>

#include <atomic>
#include <cmath>
#include <cstring>

namespace {

// With both sides within this limit, coordinates fit into int, but byte counts don't: 32767 x
// 32767 pixels of 6 bytes are about 6.4 billion bytes, so such products need 64 bits.
constexpr std::uint32_t longestSide = 32767;
constexpr int markOffset = 10;  // above and below a crop mark it is dark at this distance
constexpr int shortestMark = 4; // dust is shorter, and so is the corner of a light patch that lies askew

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

// The handlers belong to this one handle, not to the whole process. Returning 1 tells the library
// that the message is dealt with, so it doesn't go on to the global handler.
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
    // A damaged tag can claim a huge count. The limit of the file's size plus 16 MiB makes such an
    // allocation fail instead of exhausting the memory. For a new file the size is 0, which leaves
    // the 16 MiB.
    TIFFOpenOptionsSetMaxSingleMemAlloc(options.get(), QFileInfo(path).size() + (1 << 24));
    return {TIFFOpenExt(QFile::encodeName(path), mode, options.get()), TIFFClose};
}

template<class Value>
Value field(TIFF* tiff, std::uint32_t tag) {
    // Value must be exactly the type that the library stores for the tag, because it writes
    // through an untyped pointer. A tag that is absent and has no default leaves the zero.
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

// Page faults are most of the time that a large scan takes to load.
void preferLargePages(uchar* memory, std::size_t size) {
    constexpr std::size_t largePage = 2 << 20;
    void* start = memory;
    // std::align moves start up to the next 2 MiB boundary and takes the skipped bytes off size,
    // or returns null if no large page fits. A buffer of 7 MiB that begins 1 MiB before a boundary
    // keeps 6 MiB, so three pages are advised. The result of madvise is ignored, since it is just
    // a hint.
    if (std::align(largePage, largePage, start, size))
        madvise(start, size / largePage * largePage, MADV_HUGEPAGE);
}

// Empty when the file doesn't say.
QSizeF resolutionOf(TIFF* tiff) {
    const auto unit = field<std::uint16_t>(tiff, TIFFTAG_RESOLUTIONUNIT);
    // An unknown unit gives the factor 0 and thus an empty size. 118.11 pixels per centimetre
    // become 299.9994 and are rounded to 300 per inch.
    const double perInch = unit == RESUNIT_CENTIMETER ? 2.54 : unit == RESUNIT_INCH ? 1 : 0;
    const QSizeF resolution(std::round(perInch * field<float>(tiff, TIFFTAG_XRESOLUTION)),
                            std::round(perInch * field<float>(tiff, TIFFTAG_YRESOLUTION)));
    // Infinity and NaN fail these comparisons too, so a damaged value counts as no resolution.
    return resolution.width() < 1e5 && resolution.height() < 1e5 ? resolution : QSizeF();
}

} // namespace

// --- The file

// It keeps its pixels in tiles or strips, and each sample in its place or in a plane of its own. The library knows
// where they are, but can't read a part of a row.
struct ImageProcessor::File {
    Tiff tiff;
    // In a plane of its own a sample is followed directly by the next pixel's, so stride equals
    // bytes; otherwise it is bytes times the samples per pixel. For strips, blockWidth is the
    // width of the scan.
    std::size_t bytes, stride, blockWidth, blockHeight; // of a sample; from one pixel to the next
    bool isPlanar;
    struct stat state; // when it was opened

    bool hasChanged() const {
        struct stat now;
        // This looks at the open descriptor, not at the path: a file written in place is noticed,
        // while one that was put under the same name leaves the opened one readable. A failing
        // fstat counts as a change.
        return fstat(TIFFFileno(tiff.get()), &now) != 0 || now.st_size != state.st_size ||
               now.st_mtim.tv_sec != state.st_mtim.tv_sec || now.st_mtim.tv_nsec != state.st_mtim.tv_nsec;
    }

    // Samples beyond the third are left out.
    bool readRow(int y, int left, int right, uchar* samples) const;
};

// Writes the pixels from left up to but not including right as packed RGB, so samples needs room
// for 3 * bytes * (right - left) bytes. On false the buffer may be partly filled.
bool ImageProcessor::File::readRow(int y, int left, int right, uchar* samples) const {
    const std::size_t pixel = 3 * bytes;
    std::vector<uchar> strided;
    for (std::uint16_t plane = 0; plane < (isPlanar ? 3 : 1); ++plane) {
        for (std::size_t x = left, next; x < std::size_t(right); x = next) {
            // Each piece ends at a block's edge or at right. With tiles 256 wide, a row from 200
            // to 600 is read as 200 to 255, 256 to 511 and 512 to 599; a strip takes one piece.
            next = std::min<std::size_t>(right, (x / blockWidth + 1) * blockWidth);
            const std::uint32_t block = TIFFIsTiled(tiff.get()) ? TIFFComputeTile(tiff.get(), x, y, 0, plane)
                                                                : TIFFComputeStrip(tiff.get(), y, plane);
            const std::size_t size = (next - x) * stride;
            const std::uint64_t inBlock = (y % blockHeight * blockWidth + x % blockWidth) * stride,
                                inFile = TIFFGetStrileOffset(tiff.get(), block) + inBlock;
            // The piece must lie inside its block and inside the file as it was when opened. A
            // block that was never written has a byte count of 0 and fails here.
            if (inBlock + size > TIFFGetStrileByteCount(tiff.get(), block) ||
                inFile + size > std::uint64_t(state.st_size))
                return false;

            // Plane 1 of a 16-bit scan starts 2 bytes into each 6-byte pixel, which puts green
            // behind red.
            uchar* const to = samples + (x - left) * pixel + plane * bytes;
            if (stride != pixel)
                strided.resize(size);
            // Three interleaved samples already have the wanted layout and are read straight into
            // the result. Others go through a buffer, from which one sample per pixel is copied
            // for planes, or the first three where there are more.
            uchar* const from = stride == pixel ? to : strided.data();
            // pread takes its own offset and doesn't move the descriptor's position, so calls from
            // several shares don't disturb each other. A short read is a failure.
            if (pread(TIFFFileno(tiff.get()), from, size, off_t(inFile)) != ssize_t(size))
                return false;
            for (std::size_t i = 0; stride != pixel && i < next - x; ++i)
                std::memcpy(to + i * pixel, from + i * stride, std::min(stride, pixel));
        }
    }
    // The bytes were read past the library, so what it would do when decoding is done here: first
    // the bits within each byte, then the two bytes of each 16-bit sample.
    const tmsize_t count = 3 * (right - left);
    if (field<std::uint16_t>(tiff.get(), TIFFTAG_FILLORDER) == FILLORDER_LSB2MSB)
        TIFFReverseBits(samples, count * tmsize_t(bytes));
    if (bytes == 2 && TIFFIsByteSwapped(tiff.get()))
        TIFFSwabArrayOfShort(reinterpret_cast<std::uint16_t*>(samples), count);
    return true;
}

ImageProcessor::ImageProcessor(const QString& path) {
    // The size may already be set when a later check fails. It is reset because an empty size is
    // what keeps the other methods from using the missing file.
    if (!initImage(path))
        _size = {0, 0};
}

bool ImageProcessor::initImage(const QString& path) {
    Logger& log = Logger::scanner();
    const QFileInfo file(path);
    Tiff opened = file.isFile() ? openTiff(path, "rm") : Tiff(nullptr, TIFFClose); // mapped, it would fill the memory
    TIFF* const tiff = opened.get();
    if (!tiff)
        return log.fail(QStringLiteral("Image source is NULL."));
    _resolution = resolutionOf(tiff);
    // Rows are found by computing byte offsets, which works only for uncompressed data. The
    // resolution and this flag are set before the checks, so they remain known for a scan that is
    // refused.
    _isCompressed = field<std::uint16_t>(tiff, TIFFTAG_COMPRESSION) != COMPRESSION_NONE;
    if (_isCompressed)
        return log.fail(QStringLiteral("The scan is compressed."));

    const int bits = field<std::uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE);
    const std::size_t samples = field<std::uint16_t>(tiff, TIFFTAG_SAMPLESPERPIXEL);
    if ((bits != 8 && bits != 16) || field<std::uint16_t>(tiff, TIFFTAG_PHOTOMETRIC) != PHOTOMETRIC_RGB ||
        samples < 3 || field<std::uint16_t>(tiff, TIFFTAG_SAMPLEFORMAT) != SAMPLEFORMAT_UINT)
        return log.fail(QStringLiteral("The scan is not RGB of 8 or 16 bits."));
    _bytes = bits / 8;

    const auto width = field<std::uint32_t>(tiff, TIFFTAG_IMAGEWIDTH);
    const auto height = field<std::uint32_t>(tiff, TIFFTAG_IMAGELENGTH);
    // Even three samples per pixel must fit into the file, so a false size is refused before
    // memory is taken for it. At 16 bits, 20000 x 15000 pixels need at least 1.8 billion bytes.
    if (!width || !height || std::max(width, height) > longestSide || qint64(width) * height * 3 * _bytes > file.size())
        return log.fail(QStringLiteral("The file can't hold a scan of %1 x %2 pixels.").arg(width).arg(height));
    _size = QSize(int(width), int(height));

    const bool isTiled = TIFFIsTiled(tiff);
    const bool isPlanar = field<std::uint16_t>(tiff, TIFFTAG_PLANARCONFIG) == PLANARCONFIG_SEPARATE;
    const std::size_t blockWidth = isTiled ? field<std::uint32_t>(tiff, TIFFTAG_TILEWIDTH) : width;
    const std::size_t blockHeight = field<std::uint32_t>(tiff, isTiled ? TIFFTAG_TILELENGTH : TIFFTAG_ROWSPERSTRIP);
    struct stat state;
    if (!blockWidth || !blockHeight || fstat(TIFFFileno(tiff), &state) != 0)
        return log.fail(QStringLiteral("The scan is damaged."));
    // The file takes over the handle at the very end, so _file isn't set by an attempt that fails.
    _file = std::make_shared<File>(File{std::move(opened), std::size_t(_bytes), _bytes * (isPlanar ? 1 : samples),
                                        blockWidth, blockHeight, isPlanar, state});
    return true;
}

bool ImageProcessor::getImageResolution(double* x, double* y) const {
    // On false, x and y keep the caller's values.
    if (_resolution.isEmpty())
        return false;
    *x = _resolution.width();
    *y = _resolution.height();
    return true;
}

bool ImageProcessor::hasChanged() const {
    return _file && _file->hasChanged();
}

// --- Pixels

ScanArea ImageProcessor::read(const QRect& wanted) const {
    // The area is cut to the scan, so callers who need all they asked for must compare its
    // rectangle. Without an image it is empty, and the loop doesn't reach _file.
    const QRect rect = wanted & QRect({}, _size);
    ScanArea area(rect, _bytes);
    for (int y = rect.top(); y <= rect.bottom(); ++y)
        if (!_file->readRow(y, rect.left(), rect.right() + 1, area.at(rect.left(), y)))
            return {};
    // The check comes after the last row, so that a change during the reading is noticed too.
    return hasChanged() ? ScanArea() : area;
}

QImage ImageProcessor::toImage() const {
    QImage image(_size, QImage::Format_RGB32);
    if (image.isNull())
        return image;
    // bits() can detach the image, so the pointer is taken once, before the shares start.
    uchar* const pixels = image.bits();
    preferLargePages(pixels, image.sizeInBytes());
    std::atomic<bool> isDamaged = false;
    inShares(_size, [&](int share, int shares) {
        const int width = _size.width(), height = _size.height(), bytes = _bytes;
        std::vector<uchar> row(std::size_t(width) * 3 * bytes);
        // One share ends where the next begins: 1000 rows in 3 shares give 0 to 332, 333 to 665
        // and 666 to 999. A damaged row in one share stops the others at their next row.
        for (int y = height * share / shares; y < height * (share + 1) / shares && !isDamaged; ++y) {
            if (!_file->readRow(y, 0, width, row.data()))
                isDamaged = true;
            // The offset needs 64 bits: 32767 rows of 131068 bytes go beyond the range of int.
            auto* const line = reinterpret_cast<QRgb*>(pixels + y * qsizetype(image.bytesPerLine()));
            // This is the more significant byte of a 16-bit sample, which comes second on a
            // little-endian machine. The picture thus takes the upper 8 bits: 0xABCD becomes 0xAB.
            const uchar* high = &row[Q_BYTE_ORDER == Q_LITTLE_ENDIAN ? bytes - 1 : 0];
            for (int x = 0; x < width; ++x, high += 3 * bytes)
                line[x] = qRgb(high[0], high[bytes], high[2 * bytes]);
        }
    });
    if (!isDamaged && !hasChanged())
        return image;
    Logger::scanner().fail(QStringLiteral("The scan is damaged."));
    return {};
}

// --- Crop marks

namespace {

// Bright, nearly neutral, and thin.
bool isCropPoint(const ScanArea& area, const QPoint& point, double divisor, int whiteLevel) {
    constexpr int greatestCast = 24;
    const auto rangeAt = [&](int below) {
        const QRgba64 pixel = area.getPixel(point.x(), point.y() + below);
        const auto [low, high] = std::minmax({pixel.red(), pixel.green(), pixel.blue()});
        return std::pair(low / divisor, high / divisor);
    };
    const auto [low, high] = rangeAt(0);
    // The darkest channel must exceed the white level here, and the brightest must stay under it
    // 10 rows above and below, so a light patch fails at its inner points. The cast is cut to
    // whole numbers, so a difference of 24.9 still passes. The caller must keep those rows inside
    // the area.
    return low > whiteLevel && int(high - low) <= greatestCast && rangeAt(markOffset).second < whiteLevel &&
           rangeAt(-markOffset).second < whiteLevel;
}

} // namespace

// From the region's corner that faces the middle of the scan, outward.
std::optional<QPoint> ImageProcessor::findCropPoint(const QRect& region, const QPoint& direction,
                                                    int whiteLevel) const {
    const ScanArea area = read(region);
    // A region that reaches beyond the scan or couldn't be read gives no point.
    if (area.rect() != region)
        return {};
    const double divisor = _bytes == 1 ? 257 : 255;
    const int startX = direction.x() > 0 ? region.left() + markOffset : region.right() - markOffset;
    const int startY = direction.y() > 0 ? region.top() + markOffset : region.bottom() - markOffset;
    // The limits keep the rows 10 above and below inside the area. In a region from 0 to 99
    // searched leftward, x runs from 89 down to 11, and the other three points of a mark reach 8
    // at the least.
    for (int row = 0; row < region.height() - 2 * markOffset - 1; ++row) {
        for (int column = 0; column < region.width() - 2 * markOffset - 1; ++column) {
            const QPoint point(startX + column * direction.x(), startY + row * direction.y());
            int length = 0;
            while (length < shortestMark &&
                   isCropPoint(area, point + QPoint(length * direction.x(), 0), divisor, whiteLevel))
                ++length;
            // The first hit is the end of the mark that lies nearest the middle, since the run is
            // followed outward.
            if (length == shortestMark)
                return point;
        }
    }
    return {};
}

bool ImageProcessor::getCropPoints(QList<QPoint>& points, int whiteLevel) const {
    constexpr int lettering = 100; // rows at the bottom
    // A scan of 6000 x 4000 pixels is searched in columns 0 to 999 and 5000 to 5999, and at the
    // bottom in rows 2000 to 3899.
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
    // The order is top left, top right, bottom left, bottom right. The caller's list is replaced
    // only when all four are found.
    points = found;
    return true;
}

// --- Turning

// Nearest neighbour, which makes no new values. Quarter turns are exact.
bool ImageProcessor::saveRotated(double degrees, const QString& path) const {
    constexpr int bandHeight = 256; // what is read for so many rows fits into the memory
    // Each pixel of the result is traced back to its source, which leaves no holes. At 90 degrees
    // a scan of 600 x 400 has bounds from -400 to 0 across, so pixel (0, 0) has its centre at
    // (-399.5, 0.5) and comes from (0, 399), the lower left corner.
    const QTransform turn = QTransform().rotate(degrees), back = turn.inverted();
    const QRectF bounds = turn.mapRect(QRectF(QPointF(), _size));
    const QSize size(int(bounds.width()), int(bounds.height()));
    // Opening for writing empties the file at once, so path must not be that of the scan itself.
    const Tiff tiff = hasImage() ? openTiff(path, "w") : Tiff(nullptr, TIFFClose);
    if (!tiff)
        return false;
    const std::pair<int, int> fields[] = {
        {TIFFTAG_IMAGEWIDTH, size.width()},          {TIFFTAG_IMAGELENGTH, size.height()},
        {TIFFTAG_BITSPERSAMPLE, 8 * _bytes},         {TIFFTAG_SAMPLESPERPIXEL, 3},
        {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB},      {TIFFTAG_ROWSPERSTRIP, 16},
        {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG}, {TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH}};
    for (const auto& [tag, value] : fields)
        TIFFSetField(tiff.get(), tag, value);
    if (!_resolution.isEmpty()) {
        TIFFSetField(tiff.get(), TIFFTAG_XRESOLUTION, _resolution.width());
        TIFFSetField(tiff.get(), TIFFTAG_YRESOLUTION, _resolution.height());
    }

    const std::size_t pixel = 3 * _bytes;
    ScanArea band;
    for (int y = 0; y < size.height(); ++y) {
        // The next 256 rows are turned back into the scan and the rectangle around them is read,
        // rounded outward so that it holds each source pixel they need.
        if (y % bandHeight == 0)
            band =
                read(back.mapRect(QRectF(bounds.left(), bounds.top() + y, size.width(), bandHeight)).toAlignedRect());
        if (band.rect().isEmpty())
            return false;
        // The row starts as zeros, so places that no scan pixel covers, as in the corners of an
        // oblique turn, come out black.
        std::vector<uchar> row(pixel * size.width());
        for (int x = 0; x < size.width(); ++x) {
            // The half steps to the pixel's centre. Without them a quarter turn would land on the
            // borders between pixels, where rounding could pick the neighbour.
            const QPointF from = back.map(bounds.topLeft() + QPointF(x + 0.5, y + 0.5));
            if (from.x() >= 0 && from.y() >= 0 && from.x() < _size.width() && from.y() < _size.height())
                std::memcpy(&row[x * pixel], band.at(int(from.x()), int(from.y())), pixel);
        }
        if (TIFFWriteScanline(tiff.get(), row.data(), y) < 0)
            return false;
    }
    // Closing the handle reports nothing, so what is still pending is written here, where a
    // failure can be returned.
    return TIFFFlush(tiff.get());
}
