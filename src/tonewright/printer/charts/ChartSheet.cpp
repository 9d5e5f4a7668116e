/*
 * Reads a chart page from a TIFF file and writes it out as PostScript or PDF for a given paper.
 * Reading checks the format, measures which parts carry ink and keeps the pixels only in
 * compressed form, which both writers embed unchanged. One placement centres the page on the
 * paper, turning it if needed, and serves the writers as well as the test for what a printable
 * area would cut off. Lengths are in points with the origin at the lower left, while pixels count
 * from the top.
 */
#include "printer/charts/ChartSheet.h"

#include <QFile>
#include <QtEndian>

#include <tiffio.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace {

constexpr double pointsPerInch = 72;
// Also keeps the byte count within the int that QByteArray is given.
constexpr qint64 largestPage = 1 << 30; // bytes

// Value must be the very type that libtiff stores for the tag, since the variadic call can't check
// it. It stays zero if the tag has neither a value nor a default.
template<class Value>
Value field(TIFF* tiff, uint32_t tag) {
    Value value{};
    TIFFGetFieldDefaulted(tiff, tag, &value);
    return value;
}

// A file that doesn't tell its resolution has one pixel to the point.
QSizeF pixelSize(TIFF* tiff) {
    const auto unit = field<uint16_t>(tiff, TIFFTAG_RESOLUTIONUNIT);
    const double x = field<float>(tiff, TIFFTAG_XRESOLUTION), y = field<float>(tiff, TIFFTAG_YRESOLUTION);
    // Written as !(x > 0) so that NaN is caught along with zero and negative values.
    if (unit == RESUNIT_NONE || !(x > 0) || !(y > 0))
        return {1, 1};
    // At 300 pixels per inch a pixel measures 72 / 300 = 0.24 points.
    return QSizeF(1 / x, 1 / y) * (unit == RESUNIT_CENTIMETER ? pointsPerInch / 2.54 : pointsPerInch);
}

QSizeF pageSize(TIFF* tiff) {
    const QSizeF pixel = pixelSize(tiff);
    return {field<uint32_t>(tiff, TIFFTAG_IMAGEWIDTH) * pixel.width(),
            field<uint32_t>(tiff, TIFFTAG_IMAGELENGTH) * pixel.height()};
}

using OpenTiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

OpenTiff openTiff(const QString& path) {
    return {TIFFOpen(QFile::encodeName(path).constData(), "r"), TIFFClose};
}

// Around all squares of one ink colour that have this side.
QRect inkedArea(const QByteArray& pixels, const QSize& size, int samples, char paper, int side) {
    // Grows with each square found. At each pixel, heights tells how far its colour reaches up,
    // and run how many neighbours to the left share the colour and reach up at least side pixels.
    // For side 2 and a block over columns 4 to 5 and rows 7 to 8, both reach 2 at (5, 8), which
    // adds the square at (4, 7).
    QRect area;
    std::vector<int> heights(size.width()); // of the colour in each column, up to the present row
    const char* pixel = pixels.constData();
    for (int y = 0; y < size.height(); ++y)
        for (int x = 0, run = 0; x < size.width(); ++x, pixel += samples) {
            const auto isLike = [&](const char* other) { return std::equal(pixel, pixel + samples, other); };
            const bool isBare = std::count(pixel, pixel + samples, paper) == samples;
            // The row above is read only if the height is positive, which it can't be in the first
            // row. The test of run below guards the first column in the same way.
            heights[x] = isBare ? 0 : heights[x] > 0 && isLike(pixel - size.width() * samples) ? heights[x] + 1 : 1;
            run = heights[x] < side ? 0 : run > 0 && isLike(pixel - samples) ? run + 1 : 1;
            if (run >= side)
                area |= QRect(x - side + 1, y - side + 1, side, side);
        }
    return area;
}

// Each followed by a blank.
QByteArray numbers(std::initializer_list<double> values) {
    QByteArray text;
    for (const double value : values)
        text += QByteArray::number(value, 'f', 3) + ' ';
    return text;
}

QByteArray numbers(const QTransform& matrix) {
    return numbers({matrix.m11(), matrix.m12(), matrix.m21(), matrix.m22(), matrix.dx(), matrix.dy()});
}

// PostScript may travel over lines that take no binary data.
QByteArray ascii85(const QByteArray& bytes) {
    QByteArray text;
    for (int i = 0; i < bytes.size(); i += 4) {
        const int count = std::min<int>(4, bytes.size() - i);
        // The last group may be short: it is filled up with zeros, and n bytes give n + 1 digits.
        // The single byte 0x41 becomes "5l".
        quint32 word = qFromBigEndian<quint32>(bytes.mid(i, count).leftJustified(4, '\0').constData());
        char digits[5];
        for (int digit = 4; digit >= 0; --digit, word /= 85)
            digits[digit] = char('!' + word % 85);
        // After a blank no line can be taken for a comment of the spooler's.
        text.append(i % 60 == 0 ? "\n " : "").append(digits, count + 1);
    }
    return text + "~>\n";
}

} // namespace

std::optional<ChartSheet> ChartSheet::fromTiff(const QString& path) {
    const OpenTiff file = openTiff(path);
    TIFF* const tiff = file.get();
    if (!tiff)
        return std::nullopt;
    ChartSheet sheet;
    const auto photometric = field<uint16_t>(tiff, TIFFTAG_PHOTOMETRIC);
    sheet._isCmyk = photometric == PHOTOMETRIC_SEPARATED;
    const int samples = sheet._isCmyk ? 4 : 3;
    // In 64 bits, so that a large width from the file can't overflow.
    const qint64 line = samples * qint64(field<uint32_t>(tiff, TIFFTAG_IMAGEWIDTH));
    const qint64 lines = field<uint32_t>(tiff, TIFFTAG_IMAGELENGTH);
    // The scanline size rules out extra channels and separate planes. The limit is divided, not
    // the size multiplied, to avoid an overflow, and line must be known not to be 0 by then. A
    // CMYK page 2480 pixels wide has lines of 9920 bytes and may have 108240 of them.
    if ((!sheet._isCmyk && photometric != PHOTOMETRIC_RGB) || field<uint16_t>(tiff, TIFFTAG_BITSPERSAMPLE) != 8 ||
        TIFFScanlineSize(tiff) != line || line == 0 || lines == 0 || lines > largestPage / line)
        return std::nullopt;

    QByteArray pixels(int(line * lines), Qt::Uninitialized);
    // Rows are read in order, as compressed TIFF data allows no free jumping. One unreadable row
    // rejects the file.
    for (int row = 0; row < lines; ++row)
        if (TIFFReadScanline(tiff, pixels.data() + row * line, row) < 0)
            return std::nullopt;
    sheet._pixels = QSize(int(line / samples), int(lines));
    sheet._size = pageSize(tiff);
    // One millimetre in points. At 300 pixels per inch that makes squares of int(2.83 / 0.24) = 11
    // pixels, which thin strokes don't fill.
    constexpr double widerThanLetters = pointsPerInch / 25.4;
    // No ink in CMYK, full light in RGB.
    const char paper = sheet._isCmyk ? '\0' : '\xff';
    sheet._inked = inkedArea(pixels, sheet._pixels, samples, paper, 1);
    sheet._solid =
        inkedArea(pixels, sheet._pixels, samples, paper, std::max(2, int(widerThanLetters / pixelSize(tiff).width())));
    // What remains is a plain zlib stream, as FlateDecode expects it.
    sheet._deflated = qCompress(pixels).mid(4); // without the length that Qt puts first
    return sheet;
}

QSizeF ChartSheet::sizeOf(const QString& path) {
    const OpenTiff file = openTiff(path);
    return file ? pageSize(file.get()) : QSizeF();
}

bool ChartSheet::isTurnedOn(const QSizeF& paper) const {
    // A square counts as upright, so it is turned only against a landscape partner.
    return (_size.width() > _size.height()) != (paper.width() > paper.height());
}

ChartSheet::Loss ChartSheet::lossBeyond(const QRectF& part, const QSizeF& paper) const {
    const double width = _pixels.width(), height = _pixels.height();
    // Qt applies the left factor first: pixels shrink to the unit square, which is flipped so that
    // row 0 lies at the top, and then go to their place on the paper.
    const QTransform place =
        QTransform::fromScale(1 / width, -1 / height) * QTransform::fromTranslate(0, 1) * placementOn(paper);
    const double pixel = _size.width() / width;
    // One pixel of tolerance on each side. An area without ink is never lost.
    const auto isOnIt = [&, room = part.adjusted(-pixel, -pixel, pixel, pixel)](const QRect& area) {
        return area.isNull() || room.contains(place.mapRect(QRectF(area)));
    };
    // The solid area lies within the inked one, so it must be tested first, or lost patches would
    // be reported as lost text.
    return !isOnIt(_solid) ? Loss::Patches : !isOnIt(_inked) ? Loss::Text : Loss::None;
}

// Maps the unit square, in which both formats draw an image, to the paper. A page larger than the
// paper hangs over equally on opposite sides.
QTransform ChartSheet::placementOn(const QSizeF& paper) const {
    const double width = _size.width(), height = _size.height();
    // A quarter turn to the left: 800 x 600 on paper of 600 x 900 gets the offsets 600 and 50, and
    // so covers x from 0 to 600 and y from 50 to 850.
    if (isTurnedOn(paper))
        return {0, width, -height, 0, (paper.width() + height) / 2, (paper.height() - width) / 2};
    return {width, 0, 0, height, (paper.width() - width) / 2, (paper.height() - height) / 2};
}

QByteArray ChartSheet::postScript(const QSizeF& paper) const {
    const QByteArray width = QByteArray::number(_pixels.width()), height = QByteArray::number(_pixels.height());
    const QByteArray box = QByteArray::number(qRound(paper.width())) + ' ' + QByteArray::number(qRound(paper.height()));
    // The braces make the interpreter read the whole procedure before exec runs it, so that the
    // data can follow directly. The flushfile then skips what is left of it, which would otherwise
    // be run as program text.
    return "%!PS-Adobe-3.0\n%%BoundingBox: 0 0 " + box +
           "\n%%LanguageLevel: 3\n%%Pages: (atend)\n%%EndComments\n"
           "%%BeginSetup\n<< /PageSize [" +
           box +
           "] >> setpagedevice\n%%EndSetup\n"
           "%%Page: 1 1\nsave\n[" +
           numbers(placementOn(paper)) + "] concat\n" + colorSpace() +
           " setcolorspace\n"
           "/samples currentfile /ASCII85Decode filter def\n"
           "{ << /ImageType 1 /Width " +
           width + " /Height " + height +
           " /BitsPerComponent 8 /Interpolate false\n"
           "/Decode [" +
           QByteArray("0 1 ").repeated(_isCmyk ? 4 : 3) + "] /ImageMatrix [" + width + " 0 0 -" + height + " 0 " +
           height +
           "]\n"
           "/DataSource samples /FlateDecode filter >> image samples flushfile } exec" +
           ascii85(_deflated) + "restore showpage\n%%Trailer\n%%Pages: 1\n%%EOF\n";
}

QByteArray ChartSheet::pdf(const QList<ChartSheet>& sheets, const QSizeF& paper) {
    // The catalogue names object 2 as the page tree. Its place is held empty until the pages are
    // known.
    QByteArrayList objects{"<< /Type /Catalog /Pages 2 0 R /ViewerPreferences << /PrintScaling /None >> >>", {}};
    const auto add = [&](const QByteArray& object) {
        objects += object;
        // Objects count from 1, so the new size is the number of the one just added. The first
        // sheet gets 3 for its image, 4 for its content and 5 for its page.
        return QByteArray::number(objects.size()) + " 0 R ";
    };
    const auto addStream = [&](const QByteArray& entries, const QByteArray& data) {
        // The length leaves out the line break before endstream.
        return add("<< " + entries + " /Length " + QByteArray::number(data.size()) + " >>\nstream\n" + data +
                   "\nendstream");
    };
    QByteArray pages;
    for (const ChartSheet& sheet : sheets) {
        const QByteArray image =
            addStream("/Type /XObject /Subtype /Image /BitsPerComponent 8 /Filter /FlateDecode /Width " +
                          QByteArray::number(sheet._pixels.width()) + " /Height " +
                          QByteArray::number(sheet._pixels.height()) + " /ColorSpace " + sheet.colorSpace(),
                      sheet._deflated);
        const QByteArray content = addStream({}, numbers(sheet.placementOn(paper)) + "cm /Chart Do");
        pages += add("<< /Type /Page /Parent 2 0 R /MediaBox [" + numbers({0, 0, paper.width(), paper.height()}) +
                     "] /Resources << /XObject << /Chart " + image + ">> >> /Contents " + content + ">>");
    }
    objects[1] = "<< /Type /Pages /Kids [" + pages + "] /Count " + QByteArray::number(sheets.size()) + " >>";

    // One more than the objects, for the free entry 0 that opens the table.
    const QByteArray count = QByteArray::number(objects.size() + 1);
    QByteArray file = "%PDF-1.6\n%\xE2\xE3\xCF\xD3\n", table = "xref\n0 " + count + "\n0000000000 65535 f \n";
    for (int i = 0; i < objects.size(); ++i) {
        // The offset is taken before the object is appended. Each entry must be exactly 20 bytes
        // long, hence the ten digits and the blank before the line break.
        table += QByteArray::number(file.size()).rightJustified(10, '0') + " 00000 n \n";
        file += QByteArray::number(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    // The table follows the objects directly, so the size of file is the table's offset.
    return file + table + "trailer\n<< /Size " + count + " /Root 1 0 R >>\nstartxref\n" +
           QByteArray::number(file.size()) + "\n%%EOF\n";
}
