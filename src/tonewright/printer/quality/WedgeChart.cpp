/*
 * Lays out one page of a control wedge in millimetres when it is constructed, then draws that
 * layout as a screen preview, TIFF, PDF or EPS. The constructor fills the patches, marks, name and
 * page size, and the drawing methods leave them as they are. Preview and TIFF both start from
 * blackPrint, with its marks and name, and lay the patches over it. The PDF is made from the TIFF,
 * while the EPS is written as text straight from the millimetres. Saving collects the finished
 * content before it touches the target path.
 */
#include "printer/quality/WedgeChart.h"

#include "colour/ColorValue.h"
#include "foundation/FileUtility.h"
#include "printer/charts/ChartSheet.h"
#include "records/ControlWedges.h"

#include <QPainter>
#include <QTemporaryFile>
#include <QTextStream>

#include <tiffio.h>

namespace {

constexpr double Margin = 5, NameHeight = 2.5;
constexpr double PixelsPerMm = 10; // of image files: every edge of a patch falls between two pixels
constexpr double PointsPerMm = 72 / 25.4;

// QRect counts both corners as inside, so the far one is drawn back by a pixel. At 10 pixels per
// mm a patch from 5 to 15 mm covers pixels 50 to 149 and its neighbour starts at 150, with neither
// gap nor overlap.
QRect inPixels(const QRectF& place, double pixelsPerMm) {
    return {(place.topLeft() * pixelsPerMm).toPoint(), (place.bottomRight() * pixelsPerMm).toPoint() - QPoint(1, 1)};
}

} // namespace

// Rows and columns come from the wedge's grid, so they agree with the patches; the other measures
// are fixed for each type. On an empty answer the constructor adds no marks and starts the patches
// at the plain margin.
std::optional<FeedraTestChartInfo> WedgeChart::readerLayout(ControlWedgeType type) {
    const auto [rows, columns, pages] = ControlWedges::grid(type);
    switch (type) {
    case ControlWedgeType_IDEAlliance2013Feedra:
        return {{rows, columns, 191, 168, 6, 35, 12, 179, 6, 6, 8.5}};
    case ControlWedgeType_TC2011Feedra:
    case ControlWedgeType_IT8_7_4Feedra:
        return {{rows, columns, 221, 198, 6, 35, 12, 209, 6, 6, 8.5}};
    case ControlWedgeType_P2P25XaFeedra:
        return {{rows, columns, 132.6f, 90, 6, 34.8f, 17.5, 120, 7.5, 9, 18.5}};
    case ControlWedgeType_JapanColorProofFeedra:
        return {{rows, columns, 168, 144, 8, 34, 13, 155, 6, 6, 8.5}};
    default:
        return {};
    }
}

// The reader's layout goes first, since the marks are placed by the same patch size. The sizes
// after it are for types without a layout.
QSizeF WedgeChart::patchSize(ControlWedgeType type) {
    if (const auto reader = readerLayout(type))
        return {reader->patchWidth, reader->patchHeight};
    if (type == ControlWedgeType_JapanColorProofGantrel)
        return {7.8, 7};
    return type == ControlWedgeType_UgraFograV3LFP ? QSizeF(15, 15) : QSizeF(10, 10);
}

// A patch is taken when its location has this very page number. A number that no patch has leaves
// a page with just the name and any marks.
WedgeChart::WedgeChart(ControlWedgeType type, int page)
    : _name(ControlWedgeTypes::getControlWedges().value(type)) {
    const auto [rows, columns, pages] = ControlWedges::grid(type);
    const auto reader = readerLayout(type);
    const QSizeF patch = patchSize(type);
    QPointF origin(Margin, Margin);
    if (reader) {
        // The layout's distances lead to the centre of the first patch, so half a patch is taken
        // off to get its corner: a centre at 20 mm and a patch 10 mm wide give 15.
        origin = QPointF((reader->chartWidth - reader->markerDistance) / 2 + reader->distanceToFirstField,
                         reader->distanceToLargeBar + reader->distanceToFirstLine) -
                 QPointF(patch.width(), patch.height()) / 2;
    }
    const QRectF grid(origin, QSizeF(columns * patch.width(), rows * patch.height()));
    if (reader)
        addReaderMarks(*reader, grid);
    if (pages > 1)
        _name += QStringLiteral(", %1/%2").arg(page).arg(pages);
    // Three rows of 10 mm without reader marks reach from 5 to 35 mm, so the name's base line is
    // at 40 and the page is 45 high.
    _nameStart = grid.bottomLeft() + QPointF(0, 2 * NameHeight);
    _size = {reader ? reader->chartWidth : grid.right() + Margin, _nameStart.y() + Margin};

    for (const YKCT::Patch& each : ControlWedges::patches(type)) {
        const YKCT::PatchLocation& place = each.location();
        if (place.page == page)
            _fields += {{origin + QPointF(place.column * patch.width(), place.row * patch.height()), patch}, each};
    }
}

// A bar above the patches, and a diamond at either end of each row.
void WedgeChart::addReaderMarks(const FeedraTestChartInfo& layout, const QRectF& grid) {
    _marks += QRectF(grid.left(), layout.distanceToLargeBar, layout.largeBarWidth, layout.largeBarHeight);
    constexpr double radius = 1.5;
    const QPolygonF diamond({{-radius, 0}, {0, -radius}, {radius, 0}, {0, radius}});
    // What the markers' distance leaves of the chart's width is halved between both sides.
    // Vertically a diamond is centred on its row: with patches 6 mm high, the first pair is 3 mm
    // below the top of the grid.
    const double left = (layout.chartWidth - layout.markerDistance) / 2;
    for (int row = 0; row < layout.numberOfRows; ++row)
        for (const double x : {left, left + layout.markerDistance})
            _marks += diamond.translated(x, grid.top() + (row + 0.5) * layout.patchHeight);
}

// --- Pictures

QImage WedgeChart::blackPrint(double pixelsPerMm) const {
    QImage image((_size * pixelsPerMm).toSize(), QImage::Format_RGB32);
    image.fill(Qt::white);
    QPainter painter(&image);
    QFont font;
    // The name is drawn before the painter is scaled, so its size and place are turned into pixels
    // here: 2.5 mm at 10 pixels per mm are 25. In a tiny preview this could round to 0, which
    // setPixelSize doesn't accept.
    font.setPixelSize(std::max(1, qRound(NameHeight * pixelsPerMm)));
    // Subpixel smoothing would tint the edges of the letters. In plain greys red, green and blue
    // are equal, and writeTiff relies on that when it reads green alone.
    font.setStyleStrategy(QFont::NoSubpixelAntialias);
    painter.setFont(font);
    painter.setPen(Qt::black);
    painter.drawText(_nameStart * pixelsPerMm, _name);
    painter.scale(pixelsPerMm, pixelsPerMm);
    // An outline would grow with the scale and make the marks larger than laid out.
    painter.setPen(Qt::NoPen);
    painter.setBrush(Qt::black);
    for (const QPolygonF& mark : _marks)
        painter.drawPolygon(mark);
    return image;
}

QImage WedgeChart::preview(const QSize& room) const {
    // The tighter direction decides, so the whole page fits: 100 x 200 mm in a room of 400 x 600
    // pixels gets 3 pixels per mm and becomes 300 x 600.
    const double pixelsPerMm = std::min(room.width() / _size.width(), room.height() / _size.height());
    QImage image = blackPrint(pixelsPerMm);
    QPainter painter(&image);
    // A patch without a target colour stays white.
    for (const Field& field : _fields)
        if (YKCT::ColorValue* target = nullptr; field.patch.targetColor(target))
            painter.fillRect(inPixels(field.place, pixelsPerMm), target->displayRGB(-1));
    return image;
}

// --- Files

bool WedgeChart::save(const QString& path, TestChartImageFileFormat format) const {
    QByteArray content;
    if (format == TestChartImageFileFormat_EPS) {
        content = eps();
    } else {
        // The temporary file provides the name that writeTiff opens for itself, and is removed at
        // the end of this block. Nothing has been read through this handle yet, so readAll starts
        // at the first byte.
        QTemporaryFile tiff(FileUtility::getTemporaryPath() + QLatin1String("wedge"));
        if (!tiff.open() || !writeTiff(tiff.fileName()))
            return false;
        if (format == TestChartImageFileFormat_TIFF)
            content = tiff.readAll();
        else if (const auto sheet = ChartSheet::fromTiff(tiff.fileName()))
            content = ChartSheet::pdf({*sheet}, sheet->size());
    }
    // Empty content stands for a failed step and never reaches the target.
    return !content.isEmpty() && FileUtility::replaceFile(path, content) == FileUtility::Replaced;
}

bool WedgeChart::writeTiff(const QString& path) const {
    using Pixel = std::array<uchar, 4>;
    const QImage black = blackPrint(PixelsPerMm);
    const int width = black.width(), height = black.height();
    std::vector<Pixel> pixels(size_t(width) * height);
    // White paper becomes 0 and full black 255 in the fourth ink; the other three stay 0.
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            pixels[y * width + x][3] = 255 - qGreen(black.pixel(x, y));
    for (const Field& field : _fields) {
        Pixel inks;
        // Percent to bytes: 50 % is 127.5 and rounds to 128.
        std::ranges::transform(*YKCT::cmykTarget(field.patch), inks.begin(),
                               [](double ink) { return qRound(ink * 255 / 100); });
        const QRect place = inPixels(field.place, PixelsPerMm);
        for (int y = place.top(); y <= place.bottom(); ++y)
            std::fill_n(&pixels[y * width + place.left()], place.width(), inks);
    }

    const std::unique_ptr<TIFF, decltype(&TIFFClose)> file(TIFFOpen(QFile::encodeName(path).constData(), "w"),
                                                           TIFFClose);
    TIFF* const tiff = file.get();
    if (!tiff)
        return false;
    const std::pair<uint32_t, int> fields[] = {{TIFFTAG_IMAGEWIDTH, width},
                                               {TIFFTAG_IMAGELENGTH, height},
                                               {TIFFTAG_ROWSPERSTRIP, 64},
                                               {TIFFTAG_BITSPERSAMPLE, 8},
                                               {TIFFTAG_SAMPLESPERPIXEL, 4},
                                               {TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_SEPARATED},
                                               {TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG},
                                               {TIFFTAG_COMPRESSION, COMPRESSION_LZW},
                                               {TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH}};
    // libtiff needs the tags before the first line of pixels, as they determine how lines are
    // packed.
    for (const auto& [tag, value] : fields)
        TIFFSetField(tiff, tag, value);
    // Resolution is per inch, 254 here, and gives the print its true size. These tags take
    // floating point values, so they can't go through the integer list above.
    for (const uint32_t tag : {TIFFTAG_XRESOLUTION, TIFFTAG_YRESOLUTION})
        TIFFSetField(tiff, tag, PixelsPerMm * 25.4);
    for (int y = 0; y < height; ++y)
        if (TIFFWriteScanline(tiff, &pixels[y * width], y) < 0)
            return false;
    // TIFFClose returns nothing, so the last strip and the directory are written here, where a
    // failure can still be reported.
    return TIFFFlush(tiff);
}

QByteArray WedgeChart::eps() const {
    QByteArray text;
    QTextStream out(&text);
    const QSizeF box = _size * PointsPerMm;
    // The bounding box takes whole points, so 100 mm, or 283.46 points, become 284. Moving the
    // origin to the top and scaling y by a negative factor lets all that follows be given in
    // millimetres downwards, as it was laid out.
    out << "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 " << int(box.width() + 1) << ' ' << int(box.height() + 1)
        << "\n%%LanguageLevel: 2\n%%DocumentNeededResources: font Helvetica\n%%EndComments\ngsave\n"
        << "0 " << box.height() << " translate " << PointsPerMm << " dup neg scale\n";
    for (const Field& field : _fields) {
        const YKCT::Cmyk inks = *YKCT::cmykTarget(field.patch);
        for (const double ink : inks)
            out << ink / 100 << ' ';
        const QRectF& place = field.place;
        out << "setcmykcolor " << place.x() << ' ' << place.y() << ' ' << place.width() << ' ' << place.height()
            << " rectfill\n";
    }
    out << "0 0 0 1 setcmykcolor\n";
    for (const QPolygonF& mark : _marks) {
        for (int i = 0; i < mark.size(); ++i)
            out << mark[i].x() << ' ' << mark[i].y() << (i == 0 ? " moveto " : " lineto ");
        out << "fill\n";
    }
    // Under the flipped axis the letters would stand on their heads, so y is turned back once the
    // start has been set.
    out << "/Helvetica " << NameHeight << " selectfont " << _nameStart.x() << ' ' << _nameStart.y()
        << " moveto 1 -1 scale (" << _name << ") show\ngrestore showpage\n%%EOF\n";
    // The stream buffers, and without this the end of the text could be missing from the returned
    // bytes.
    out.flush();
    return text;
}
