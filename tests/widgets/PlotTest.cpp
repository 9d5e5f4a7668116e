/*
 * Paints a plot into a picture and reads back the colour at given axis values, and checks that
 * axis labels keep clear of each other. The fixture's colorAt() paints the whole plot anew for
 * each question, so curves and scales have to be set before it is called.
 */
#include "widgets/Plot.h"

#include <QImage>
#include <QPainter>
#include <cmath>
#include <gtest/gtest.h>

namespace {

class PlotPicture : public testing::Test {
protected:
    // The colour that the plot has at a value.
    QColor colorAt(const QPointF& value) {
        QImage picture(400, 300, QImage::Format_RGB32);
        picture.fill(Qt::gray);
        QPainter painter(&picture);
        plot.paint(painter, picture.rect());
        // The transform depends on the font metrics, so they must come from the font and device
        // that were painted with, or the value would map to another pixel.
        const QFontMetricsF metrics(painter.font(), &picture);
        return picture.pixelColor(plot.transform(picture.rect(), metrics).map(value).toPoint());
    }
    void add(const QVector<QPointF>& points, const QColor& color, PlotCurve::Shape shape = PlotCurve::Lines) {
        PlotCurve curve;
        curve.points = points;
        // Four units of width still cover the curve's pixel after toPoint() has rounded.
        curve.pen = QPen(color, 4);
        curve.shape = shape;
        plot.curves.append(curve);
    }
    Plot plot;
};

TEST_F(PlotPicture, CurvesLieWhereTheAxesSay) {
    plot.bottom.setScale(-10, 10, 5);
    plot.left.setScale(0, 100, 20);
    QVector<QPointF> wave;
    for (int x = -10; x <= 10; ++x)
        wave.append(QPointF(x, 50 + 40 * std::sin(x)));
    add(wave, Qt::red, PlotCurve::Spline);
    add({{-10, 5}, {0, 5}, {10, 95}}, Qt::green, PlotCurve::Steps);
    // Straight lines would miss here: at -7.5 the wave is at about 12.5, but a chord from -8 to -7
    // passes at about 17.
    for (const double x : {-7.5, -0.5, 3.5}) // between the points
        EXPECT_EQ(colorAt({x, 50 + 40 * std::sin(x)}), QColor(Qt::red)) << x;
    EXPECT_EQ(colorAt({-5, 5}), QColor(Qt::green));
    // A step takes the value of its right-hand point at once: from 0 to 10 it runs at 95.
    EXPECT_EQ(colorAt({5, 95}), QColor(Qt::green));
    EXPECT_EQ(colorAt({5, 75}), QColor(Qt::black));
}

TEST_F(PlotPicture, LightAddsUp) {
    plot.addsLight = true;
    plot.bottom.setScale(0, 255, 50);
    plot.left.setScale(0, 255, 50);
    // The three lines coincide; if they merely covered one another, a single colour would be left.
    for (const Qt::GlobalColor color : {Qt::red, Qt::green, Qt::blue})
        add({{0, 0}, {255, 255}}, color);
    EXPECT_EQ(colorAt({100, 100}), QColor(Qt::white));
}

TEST(PlotAxis, LabelsNeverOverlap) {
    const QFontMetricsF metrics{QFont()};
    PlotAxis axis(Qt::Horizontal);
    for (const double greatest : {0., 1., 87.3, 1e9, double(NAN), double(INFINITY)}) {
        axis.setScale(0, greatest, 0.2);
        for (const double length : {0., 60., 500.}) {
            double end = -1;
            for (const PlotAxis::Tick& tick : axis.ticks(length, metrics)) {
                if (!tick.isMajor)
                    continue;
                const double middle = tick.value / axis.to() * length;
                const double width = metrics.horizontalAdvance(axis.label(tick.value));
                // The label at 0 is exempt: its left half reaches below the start, and with an
                // axis that ends at 0 its place is 0/0.
                EXPECT_TRUE(tick.value == 0 || middle - width / 2 > end) << greatest << " " << length;
                end = middle + width / 2;
            }
        }
    }
}

} // namespace
