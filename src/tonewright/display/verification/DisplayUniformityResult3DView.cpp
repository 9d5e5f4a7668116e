/*
 * Draws one quantity of the grid in OpenGL as a relief, with labelled axes and a colour bar as its
 * legend. setSurface keeps the surface, the colours for the quantity and the tolerance as a
 * height; relief and bar both take their colours from getColor, so they agree. paintGL sets up the
 * turned view for relief and axes first. The bar comes last, because it replaces the projection
 * with one in pixels.
 */
#include "display/verification/DisplayUniformityResult3DView.h"

#include "foundation/NumberText.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Half = UniformitySurface::HalfHeight;

// Each list has an odd length, so that getColor finds one colour in the middle with equally many
// on either side.
QVector<QColor> colorMapOf(eGridInfo quantity) {
    if (quantity == GridInfo_Luminance)
        return {{63, 0, 125},    {84, 39, 143},   {106, 81, 163},  {128, 125, 186}, {158, 154, 200},
                {188, 189, 220}, {218, 218, 235}, {239, 237, 245}, {252, 251, 253}};
    if (quantity == GridInfo_ColorTemperature)
        return {{255, 63, 0},  {255, 127, 0}, {255, 191, 0}, {255, 255, 0}, {127, 255, 0}, {0, 255, 0},
                {0, 255, 127}, {0, 255, 255}, {0, 191, 255}, {0, 127, 255}, {0, 63, 255}};
    // The same greys on both sides of white: equal deviations up and down look alike.
    QVector<QColor> greys;
    for (const int level : {25, 63, 127, 191, 225, 255, 225, 191, 127, 63, 25})
        greys += QColor(level, level, level);
    return greys;
}

void paintWith(const QColor& color) {
    glColor3d(color.redF(), color.greenF(), color.blueF());
}

} // namespace

DisplayUniformityResult3DView::DisplayUniformityResult3DView(QWidget* parent)
    : GamutWindow(parent) {
    axisColor = QColor(254, 230, 206);
}

void DisplayUniformityResult3DView::setSurface(const UniformitySurface& surface, eGridInfo quantity, double tolerance) {
    _surface = surface;
    _colorMap = colorMapOf(quantity);
    _threshold = surface.heightOfDeviation(tolerance);
    update();
}

QColor DisplayUniformityResult3DView::getColor(double height) const {
    const int last = _colorMap.size() - 1, middle = last / 2;
    // With a threshold of Half or more nothing can be out of tolerance, and the division below
    // would be by zero or less.
    if (_threshold >= Half || std::abs(height) <= _threshold)
        return _colorMap[middle];
    const double beyond = std::min((std::abs(height) - _threshold) / (Half - _threshold), 1.);
    // The 1 skips the middle colour, so the edge of the tolerance shows as a step. With 11
    // colours, a threshold of Half / 2 and a height of 0.75 * Half, beyond is 0.5 and the position
    // 5 + 1 + 4 * 0.5 = 8; the same depth below gives 2.
    const double position = middle + std::copysign(1 + (middle - 1) * beyond, height);
    // At full height the position is the last colour itself, which has no upper neighbour.
    const QColor low = _colorMap[int(position)], high = _colorMap[std::min(int(position) + 1, last)];
    const auto mixed = [&](int (QColor::*part)() const) {
        return int(std::lerp(double((low.*part)()), double((high.*part)()), position - int(position)));
    };
    return {mixed(&QColor::red), mixed(&QColor::green), mixed(&QColor::blue)};
}

void DisplayUniformityResult3DView::paintGL() {
    SetupViewPort(width(), height());
    glClearColor(GLclampf(backgroundColor.redF()), GLclampf(backgroundColor.greenF()),
                 GLclampf(backgroundColor.blueF()), 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    // The whole outline stays in a view that is higher than wide, beside the colour bar.
    const double scale = std::min(1., 0.6 * width() / std::max(height(), 1));
    // OpenGL applies the last of these calls to a point first: it is laid flat, turned, scaled and
    // only then moved, so panning isn't scaled.
    glTranslated(offsetX + panX + 45 * scale, offsetY + panY, offsetZ);
    // A view of 400 x 800 gives 0.6 * 400 / 800 = 0.3. From a width of 5/3 of the height on, it
    // stays 1.
    glScaled(scale, scale, scale);
    glRotated(tilt, 1, 0, 0);
    glRotated(rotation, 0, 1, 0);
    glRotated(roll, 0, 0, 1);
    glRotated(-90, 1, 0, 0); // the screen lies flat
    glEnable(GL_DEPTH_TEST);
    draw3DModel();
    drawAxis();
    if (_surface.size())
        drawColorMap();
}

void DisplayUniformityResult3DView::draw3DModel() {
    const int size = _surface.size();
    // One strip for each pair of neighbouring rows. Fewer than two rows draw nothing, so size - 1
    // is never 0 in the divisions below.
    for (int top = 0; top + 1 < size; ++top) {
        glBegin(GL_QUAD_STRIP);
        for (int column = 0; column < size; ++column) {
            for (const int row : {top, top + 1}) {
                const double z = _surface.height(row, column);
                paintWith(getColor(z));
                // Row 0 lies at the top and column 0 at the left; with a size of 3 the columns are
                // at -0.5, 0 and 0.5 of the width.
                glVertex3d(axisWidth * (column / (size - 1.) - 0.5), axisWidth * (0.5 - row / (size - 1.)), z);
            }
        }
        glEnd();
    }
}

void DisplayUniformityResult3DView::drawAxis() {
    const double side = axisWidth / 2, outside = side + 30;
    paintWith(axisColor);
    glLineWidth(2);
    glBegin(GL_LINE_LOOP);
    for (const QPointF& corner : {QPointF(-side, -side), {side, -side}, {side, side}, {-side, side}})
        glVertex2d(corner.x(), corner.y());
    glEnd();
    // The line through the centre has to stand out from the middle colour. Only the white of the
    // greys is lighter than 200, and there it turns black.
    const QColor onSurface = !_colorMap.isEmpty() && getColor(0).lightness() > 200 ? QColor(Qt::black) : axisColor;
    paintWith(onSurface);
    glBegin(GL_LINES);
    glVertex3d(0, 0, Half);
    glVertex3d(0, 0, -Half);
    glEnd();

    drawLabel(QVector3D(0, 0, Half), tr("Front"), onSurface);
    drawLabel(QVector3D(0, 0, -Half), tr("Back"), onSurface);
    drawLabel(QVector3D(-outside, 0, 0), tr("Left"), axisColor);
    drawLabel(QVector3D(outside, 0, 0), tr("Right"), axisColor);
    drawLabel(QVector3D(0, -outside, 0), tr("Bottom"), axisColor);
    drawLabel(QVector3D(0, outside, 0), tr("Top"), axisColor);
}

// The text's middle is at the place: it stays clear of the outline on every side.
void DisplayUniformityResult3DView::drawLabel(const QVector3D& place, const QString& text, const QColor& color) {
    const QFontMetrics metrics = fontMetrics();
    write(placeOf(place) + QPointF(-metrics.horizontalAdvance(text) / 2., metrics.ascent() / 2.), text, color);
}

void DisplayUniformityResult3DView::drawColorMap() {
    constexpr int margin = 20, left = 20, right = 35, slices = 100;
    // Pixels from the top: in a height of 400, Half is at 20, 0 at 200 and -Half at 380. The clamp
    // keeps the marks of a wide tolerance at the ends of the bar.
    const auto position = [&](double z) {
        return height() / 2. - (height() / 2. - margin) * std::clamp(z / Half, -1., 1.);
    };
    const double ticks[] = {-Half, -Half / 2, 0, Half / 2, Half};
    SetupViewPort(width(), height());
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    // Bottom and top are swapped, so that y grows downwards as position expects.
    glOrtho(0, width(), height(), 0, -1, 1);
    glMatrixMode(GL_MODELVIEW);
    // Otherwise the depths left by the relief could hide the bar.
    glDisable(GL_DEPTH_TEST);

    glBegin(GL_QUAD_STRIP);
    for (int slice = 0; slice <= slices; ++slice) {
        const double z = Half * (2. * slice / slices - 1);
        paintWith(getColor(z));
        glVertex2d(left, position(z));
        glVertex2d(right, position(z));
    }
    glEnd();

    paintWith(Qt::black);
    glLineWidth(1);
    glBegin(GL_LINES);
    for (const double z : ticks) {
        glVertex2d(left, position(z));
        glVertex2d(right, position(z));
    }
    glEnd();
    glBegin(GL_TRIANGLES);
    // Two marks that point at the bar, one at each edge of the tolerance.
    for (const double z : {_threshold, -_threshold}) {
        glVertex2d(left - 10, position(z) - 3);
        glVertex2d(left - 10, position(z) + 3);
        glVertex2d(left - 1, position(z));
    }
    glEnd();
    for (const double z : ticks)
        write(QPointF(right + 5, int(position(z)) + 4), NumberText::plain(_surface.valueAt(z)), Qt::black);
}

#include "moc_DisplayUniformityResult3DView.cpp"
