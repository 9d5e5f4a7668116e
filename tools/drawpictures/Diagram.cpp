/*
 * Paints a chromaticity diagram in two layers. First the colours are computed pixel by pixel and
 * filled into the outline of the spectral locus; then grid, ticks and labels are written as SVG
 * text, expanded by SvgSource and rendered on top. A Plane supplies the coordinates and a Mapping
 * ties them to the picture, once in real pixels for the colours and once in units of normal
 * density for the SVG. Both must come from the same Plane, or the lines would not sit on the
 * colours.
 */
#include "Diagram.h"

#include "Observer1931.h"

#include <QPainter>
#include <QPainterPath>
#include <QSvgRenderer>
#include <algorithm>
#include <array>
#include <cmath>
#include <iterator>

namespace {

/// Where a chromaticity lies in the picture, and back; both axes are linear.
struct Mapping {
    // The unit is the length that a coordinate difference of 1.0 takes along each axis.
    QPointF origin, unit; // in pixels; the second axis points upwards

    QPointF toPicture(QPointF c) const { return {origin.x() + c.x() * unit.x(), origin.y() - c.y() * unit.y()}; }
    QPointF fromPicture(QPointF p) const { return {(p.x() - origin.x()) / unit.x(), (origin.y() - p.y()) / unit.y()}; }
};

/// The two diagrams differ in their coordinates and in the place of these in the picture. The places are agreed with
/// the widgets that draw markers over the pictures.
struct Plane {
    QPointF origin, unit; // as shares of the picture's width and height
    // The two functions must be inverses: the outline is drawn with fromXy and the colours are
    // looked up with toXy, so a mismatch would shift one against the other.
    QPointF (*fromXy)(QPointF);
    QPointF (*toXy)(QPointF);

    Mapping mapping(QSizeF size) const {
        return {{origin.x() * size.width(), origin.y() * size.height()},
                {unit.x() * size.width(), unit.y() * size.height()}};
    }
};

QPointF same(QPointF xy) {
    return xy;
}

// CIE 1976 u'v'. White at x 0.3127, y 0.3290 has the scale 6.3226 and becomes u' 0.1978, v'
// 0.4683.
QPointF uvFromXy(QPointF xy) {
    const double scale = -2 * xy.x() + 12 * xy.y() + 3;
    return {4 * xy.x() / scale, 9 * xy.y() / scale};
}

// The inverse of uvFromXy. The scale stays positive all over the u'v' picture: at its upper left
// corner, about -0.033 and 0.632, it is still 1.7.
QPointF xyFromUv(QPointF uv) {
    const double scale = 6 * uv.x() - 16 * uv.y() + 12;
    return {9 * uv.x() / scale, 4 * uv.y() / scale};
}

// In a picture of 750 by 576 the origin is at 46.5 and 557.1, and 1.0 takes 700 pixels across and
// 557 upwards. The second plane, at 365 by 350, has its origin at 18 and 333 and units of 550 and
// 527.
const Plane xyPlane{{0.062, 0.9671875}, {14. / 15, 557. / 576}, same, same};
const Plane uvPlane{{18. / 365, 333. / 350}, {550. / 365, 527. / 350}, uvFromXy, xyFromUv};

// The table has one entry per nanometre and the index isn't checked, so the wavelength must lie
// within the table.
QPointF spectralXy(int wavelength) {
    const Tristimulus& t = observer1931[wavelength - observerFirstWavelength];
    const double sum = t.x + t.y + t.z;
    return {t.x / sum, t.y / sum};
}

QPainterPath spectralLocus(const Plane& plane, const Mapping& mapping) {
    QPolygonF locus;
    for (int i = 0; i < int(std::size(observer1931)); ++i)
        locus << mapping.toPicture(plane.fromXy(spectralXy(observerFirstWavelength + i)));
    QPainterPath path;
    path.addPolygon(locus);
    // The closing edge joins the two ends of the spectrum, which is the straight line of purples.
    path.closeSubpath();
    return path;
}

// The sRGB transfer curve for values from 0 to 1; 0.5 becomes 0.735, or 188 as a byte.
double encoded(double linear) {
    return linear <= 0.0031308 ? 12.92 * linear : 1.055 * std::pow(linear, 1 / 2.4) - 0.055;
}

/// The brightest sRGB colour of a chromaticity. One that sRGB doesn't reach is mixed with white until it does, which
/// keeps its hue.
QRgb brightest(QPointF xy) {
    // Keeps the division below from failing on the base line, where y is 0.
    const double y = std::max(xy.y(), 1e-4);
    // X and Z for a luminance Y of 1, which is why the middle terms of the matrix below stand
    // without a factor.
    const double X = xy.x() / y, Z = (1 - xy.x() - y) / y;
    std::array<double, 3> rgb{3.2404542 * X - 1.5371385 - 0.4985314 * Z, -0.9692660 * X + 1.8760108 + 0.0415560 * Z,
                              0.0556434 * X - 0.2040259 + 1.0572252 * Z};

    // The plain minimum and maximum would show as edges in the picture, along the border of sRGB and where another
    // channel takes the lead. Rounded off, they don't.
    constexpr double rounding = 0.12, order = 5;
    const auto [least, most] = std::minmax_element(rgb.begin(), rgb.end());
    // This much white lifts the least channel to zero or slightly above. With a least of -1 and a
    // most of 2 it is 1.014, leaving 0.014; with 1 and 1 it is just 0.004. It must be computed
    // before the loop, as both iterators point into the array that the loop changes.
    const double white = (std::hypot(*least, rounding * *most) - *least) / 2;
    double sum = 0;
    for (double& channel : rgb) {
        channel += white;
        sum += std::pow(std::max(channel, 0.), order);
    }
    const double peak = std::pow(sum, 1 / order);
    const auto byte = [peak](double channel) {
        return int(std::lround(255 * encoded(std::clamp(channel / peak, 0., 1.))));
    };
    return qRgb(byte(rgb[0]), byte(rgb[1]), byte(rgb[2]));
}

// The area must lie within the image, since pixels are written without a check. The rest stays
// black and is cut off later by the outline. Colours are taken at the centre of a pixel, hence the
// halves.
QImage colours(QSize size, const Plane& plane, const Mapping& mapping, const QRect& area) {
    QImage image(size, QImage::Format_RGB32);
    image.fill(Qt::black);
    for (int row = area.top(); row <= area.bottom(); ++row) {
        QRgb* line = reinterpret_cast<QRgb*>(image.scanLine(row));
        for (int column = area.left(); column <= area.right(); ++column)
            line[column] = brightest(plane.toXy(mapping.fromPicture(QPointF(column + 0.5, row + 0.5))));
    }
    return image;
}

// arg writes numbers with a decimal point whatever the locale, as path data needs it.
QString line(QPointF from, QPointF to, const char* look) {
    return QStringLiteral("<path d=\"M%1 %2L%3 %4\" %5/>")
        .arg(from.x())
        .arg(from.y())
        .arg(to.x())
        .arg(to.y())
        .arg(QLatin1String(look));
}

// Not real SVG yet: SvgSource replaces the element with outlines and {mist} with its value. The
// text goes in unescaped, so it must not contain markup.
QString letters(QPointF at, const char* anchor, double height, const QString& text) {
    return QStringLiteral("<letters x=\"%1\" y=\"%2\" anchor=\"%3\" height=\"%4\" weight=\"2\" ink=\"{mist}\">%5"
                          "</letters>")
        .arg(at.x())
        .arg(at.y())
        .arg(QLatin1String(anchor))
        .arg(height)
        .arg(text);
}

/// The direction that leads out of the horseshoe at a wavelength, in the picture.
QPointF outwards(const Plane& plane, const Mapping& mapping, int wavelength) {
    // Near the ends the neighbours are clamped, so the direction comes from one side alone. At 700
    // it is taken from 696 to 700.
    const auto at = [&](int w) {
        return mapping.toPicture(plane.fromXy(spectralXy(std::clamp(w, observerFirstWavelength, 700))));
    };
    const QPointF along = at(wavelength + 4) - at(wavelength - 4);
    // A quarter turn of the direction of travel. On the left flank the curve runs upwards, (0,
    // -1), which gives (-1, 0), to the left and out.
    return QPointF(along.y(), -along.x()) / std::hypot(along.x(), along.y());
}

QString grid(const Mapping& mapping, const QString& decimalMark) {
    constexpr double height = 18;
    const char* const look = "stroke=\"{mist}\" stroke-width=\"1\" stroke-opacity=\"0.28\"";
    QString svg;
    for (int tenth = 0; tenth <= 9; ++tenth) {
        const double value = tenth / 10.;
        const QString number = QStringLiteral("0%1%2").arg(decimalMark).arg(tenth);
        svg += line(mapping.toPicture({value, 0}), mapping.toPicture({value, 0.9}), look);
        svg += line(mapping.toPicture({0, value}), mapping.toPicture({0.9, value}), look);
        svg += letters(mapping.toPicture({value, 0}) + QPointF(0, height + 8), "middle", height, number);
        // A number is lowered by half its height to centre it on its line. The zero rests on the
        // axis instead, clear of the numbers below.
        svg += letters(mapping.toPicture({0, value}) + QPointF(-8, tenth ? height / 2 : 0), "end", height, number);
    }
    svg += letters(mapping.toPicture({0.95, 0}) + QPointF(0, height + 8), "middle", 24, QStringLiteral("x"));
    svg += letters(mapping.toPicture({0, 0.95}) + QPointF(-22, height / 2), "middle", 24, QStringLiteral("y"));
    return svg;
}

QString wavelengths(const Plane& plane, const Mapping& mapping) {
    constexpr double height = 17;
    QString svg;
    // Some labels step aside for the numbers of the axes and the edge of the picture.
    const std::pair<int, QPointF> labels[] = {{380, {33, -31}}, {460, {}}, {470, {}}, {480, {}}, {490, {6, 23}},
                                              {500, {3, 0}},    {520, {}}, {540, {}}, {560, {}}, {580, {}},
                                              {600, {}},        {620, {}}, {700, {}}};
    for (const auto& [wavelength, shift] : labels) {
        const QPointF point = mapping.toPicture(plane.fromXy(spectralXy(wavelength)));
        const QPointF out = outwards(plane, mapping, wavelength);
        svg += line(point, point + 8 * out, "stroke=\"{mist}\" stroke-width=\"1.7\"");
        // Labels left of the curve end at their point and labels right of it start there, so
        // neither runs back over the colours.
        const char* const anchor = out.x() < -0.4 ? "end" : out.x() > 0.4 ? "start" : "middle";
        // The baseline depends on the direction: straight up adds 0 and the text stands on the
        // point, sideways adds 8.5 and centres it, straight down adds 17 and hangs it below.
        svg += letters(point + 14 * out + shift + QPointF(0, height / 2 * (1 + out.y())), anchor, height,
                       QString::number(wavelength));
    }
    return svg;
}

QString ticks(const Plane& plane, const Mapping& mapping) {
    QString svg;
    for (int wavelength = 420; wavelength <= 650; wavelength += 10) {
        const QPointF point = mapping.toPicture(plane.fromXy(spectralXy(wavelength)));
        svg += line(point, point + 5 * outwards(plane, mapping, wavelength), "stroke=\"#ffffff\" stroke-width=\"1.4\"");
    }
    return svg;
}

} // namespace

std::optional<QImage> drawDiagram(const Picture& picture, const SvgSource& sources, int density) {
    const bool isXy = picture.source == QLatin1String("diagram-xy");
    if (!isXy && picture.source != QLatin1String("diagram-uv"))
        return {};

    const Plane& plane = isXy ? xyPlane : uvPlane;
    const QSize size = picture.size * density;
    const Mapping mapping = plane.mapping(size);
    QImage image(size, isXy ? QImage::Format_RGB32 : QImage::Format_ARGB32_Premultiplied);
    image.fill(isXy ? QColor(picture.values.value(QStringLiteral("ground"))) : QColor(Qt::transparent));
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    const QPainterPath locus = spectralLocus(plane, mapping);
    // Cutting to the image keeps colours within the rows it writes to.
    const QRect area = locus.boundingRect().toAlignedRect().intersected(image.rect());
    // The brush image is as large as the picture, so its pixels fall on their own places, and
    // filling a path gives the edge antialiasing.
    painter.fillPath(locus, QBrush(colours(size, plane, mapping, area)));

    // Lines and labels are laid out at normal density. The renderer stretches the viewBox over the
    // whole image, so at density 2 a line of width 1 covers two pixels.
    const Mapping units = plane.mapping(picture.size);
    const QString decimals = picture.values.value(QStringLiteral("decimals"), QStringLiteral("."));
    const QString lines = isXy ? grid(units, decimals) + wavelengths(plane, units) : ticks(plane, units);
    const QString svg = QStringLiteral("<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 %1 %2\">%3</svg>")
                            .arg(picture.size.width())
                            .arg(picture.size.height())
                            .arg(lines);
    QSvgRenderer(sources.fillText(svg, picture.values)).render(&painter);
    return image;
}
