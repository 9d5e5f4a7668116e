/*
 * Checks how a colour sample is filled, how the chart and its view react to mouse and keys, and
 * where the grid lines fall. Samples are painted straight into an image for the colour tests. For
 * the mouse test a sample is put into a ColorChart shown by a ColorChartView, so that a click
 * takes the whole way from the viewport through the scene to the signal with the patch. The
 * patches are greys of different lightness, which lets a single pixel tell which colour was used.
 */
#include "Painting.h"

#include "colour/LabColorValue.h"
#include "widgets/ColorChart.h"
#include "widgets/ColorChartView.h"
#include "widgets/ColorSample.h"

#include <QSignalSpy>
#include <gtest/gtest.h>

namespace {

// These lie well inside opposite corners of a sample 100 pixels wide, one in the target's part and
// the other in the measured colour's.
const QPoint upperLeft(20, 20), lowerRight(80, 80);

class Chart : public testing::Test {
protected:
    // Lightness 20 for the target and 70 for the measurement keep the two apart for fill below.
    // The index 7 is what the chart must hand back when the patch is pressed.
    static YKCT::Patch patch(bool hasTarget, bool isMeasured) {
        YKCT::Patch result;
        result.setIndex(7);
        if (hasTarget)
            result.addTargetColor(new YKCT::LabColorValue(20, 0, 0));
        if (isMeasured)
            result.addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(70, 0, 0));
        return result;
    }
    QImage paintedSample(ColorSample& sample) {
        QImage image(100, 100, QImage::Format_RGB32);
        image.fill(Qt::black);
        QPainter painter(&image);
        // Without a style option or a widget, paint has to manage with the painter alone.
        sample.paint(&painter, nullptr, nullptr);
        return image;
    }
};

TEST_F(Chart, SamplePaintsTheColorsOfItsMode) {
    enum Fill { White, Target, Measured };
    struct Case {
        bool hasTarget, isMeasured;
        int mode;
        Fill upperLeft, lowerRight;
    };
    // With both colours wanted, a missing measurement leaves the whole sample to the target, but a
    // missing target leaves its part white. The last row has a mode beyond the three named ones,
    // which paints neither colour.
    const Case cases[] = {
        {true, false, ColorSample::TargetAndMeasured, Target, Target},
        {true, true, ColorSample::TargetAndMeasured, Target, Measured},
        {false, true, ColorSample::TargetAndMeasured, White, Measured},
        {false, false, ColorSample::TargetAndMeasured, White, White},
        {true, true, ColorSample::TargetOnly, Target, Target},
        {true, true, ColorSample::MeasuredElseTarget, Measured, Measured},
        {true, false, ColorSample::MeasuredElseTarget, Target, Target},
        {true, true, 3, White, White},
    };
    const auto fill = [](const QColor& color) {
        return color.lightness() > 250 ? White : color.lightness() > 100 ? Measured : Target;
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.hasTarget << c.isMeasured << " mode " << c.mode);
        ColorSample sample(patch(c.hasTarget, c.isMeasured), 100, nullptr);
        sample.drawMode = c.mode;
        const QImage image = paintedSample(sample);
        EXPECT_EQ(c.upperLeft, fill(image.pixelColor(upperLeft)));
        EXPECT_EQ(c.lowerRight, fill(image.pixelColor(lowerRight)));
    }
}

TEST_F(Chart, SampleFadesUnlessHighlighted) {
    // A patch without colours is white when highlighted, so the low value can come only from
    // fading.
    ColorSample sample({}, 100, nullptr);
    sample.fadeUnhighlighted = true;
    EXPECT_LT(paintedSample(sample).pixelColor(upperLeft).lightness(), 40);
    sample.highlighted = true;
    EXPECT_EQ(QColor(Qt::white), paintedSample(sample).pixelColor(upperLeft));
}

TEST_F(Chart, TellsWhichPatchWasPressed) {
    ColorChart chart;
    auto* sample = new ColorSample(patch(true, false), 100, nullptr);
    // The scene takes ownership of the sample, so nothing deletes it here.
    chart.addItem(sample);
    ColorChartView view;
    view.setScene(&chart);
    view.resize(400, 300);
    view.show();
    int pressed = 0;
    QObject::connect(&chart, &ColorChart::sgShowPatch, [&](const YKCT::Patch& shown) {
        EXPECT_EQ(7, shown.index());
        ++pressed;
    });
    // Mouse events go to the viewport, in its own coordinates. Mapping from the scene keeps the
    // spot right wherever the view has placed the sample.
    const auto click = [&](const QPointF& position) {
        QTest::mouseClick(view.viewport(), Qt::LeftButton, {}, view.mapFromScene(position));
    };
    click({-20, -20});
    EXPECT_EQ(0, pressed);
    click({50, 50});
    EXPECT_EQ(1, pressed);
    EXPECT_TRUE(sample->isSelected());
}

TEST_F(Chart, ShiftSelectsWithARubberBand) {
    ColorChart chart;
    ColorChartView view;
    view.setScene(&chart);
    QSignalSpy redraw(&view, &ColorChartView::sgRedraw);
    view.resize(400, 300);
    view.show();
    EXPECT_FALSE(redraw.isEmpty());
    QTest::keyClick(&view, Qt::Key_A);
    EXPECT_EQ(QGraphicsView::NoDrag, view.dragMode());
    // The key is pressed and not released, because the mode has to last while Shift is held, even
    // when another key is struck.
    QTest::keyPress(&view, Qt::Key_Shift, Qt::ShiftModifier);
    QTest::keyClick(&view, Qt::Key_A, Qt::ShiftModifier);
    EXPECT_EQ(QGraphicsView::RubberBandDrag, view.dragMode());
}

TEST_F(Chart, GridLinesCoverTheRectangle) {
    const ColorChartView view;
    const auto positions = [&](const QRectF& rectangle) {
        QList<double> x, y;
        // A line with equal x at both ends is vertical and gives an x position; the others give a
        // y position.
        for (const QLineF& line : view.visibleGridLines(rectangle, 20))
            (line.x1() == line.x2() ? x : y).append(line.x1() == line.x2() ? line.x1() : line.y1());
        return QPair(x, y);
    };
    EXPECT_EQ(QPair(QList<double>({-20, 0, 20, 40, 60, 80, 100}), QList<double>({-20, 0, 20, 40, 60})),
              positions({0, 0, 100, 50}));
    // The first line must not lie to the right of the edge at -30, or a strip would stay without
    // grid; -20 would be too late.
    EXPECT_EQ(-40, positions({-30, 0, 10, 10}).first.first());
}

} // namespace
