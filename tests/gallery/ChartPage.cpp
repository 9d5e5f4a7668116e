/*
 * Builds a gallery page with five small colour charts that differ in what their samples draw.
 * Colours are computed from the sample number, so the charts look the same on every run. chart()
 * lays the samples out in a scene and lets a callback adjust each one before it is added;
 * chartsPage() supplies those callbacks and the captions.
 */
#include "Exhibits.h"
#include "Pages.h"

#include "colour/LabColorValue.h"
#include "widgets/ColorChart.h"
#include "widgets/ColorChartView.h"
#include "widgets/ColorSample.h"

#include <cmath>

namespace {

// Walks around a circle of radius 50 in a and b, 0.7 radians a step, while lightness climbs from
// 30 to 84 and starts over after ten. Patch 0 has the target 30, 50, 0 and the measurement 35, 40,
// 0: lighter and less colourful, so that the two can be told apart.
YKCT::Patch patch(int i, bool isMeasured) {
    const double hue = i * 0.7;
    const double lightness = 30 + 6 * (i % 10), a = 50 * std::cos(hue), b = 50 * std::sin(hue);
    YKCT::Patch result;
    result.setIndex(i);
    result.addTargetColor(new YKCT::LabColorValue(lightness, a, b));
    if (isMeasured)
        result.addMeasuredColor(IlluminationMode_M0, new YKCT::LabColorValue(lightness + 5, a * 0.8, b * 0.8));
    return result;
}

// Prepares the samples of a chart; i counts them.
using Prepare = void (*)(ColorSample& sample, int i);

// Prepare is a plain function pointer, so the lambdas passed in cannot capture anything.
ColorChartView* chart(bool isMeasured, Prepare prepare) {
    constexpr int side = 1000, columns = 6;
    auto* view = new ColorChartView;
    auto* scene = new ColorChart(view);
    for (int i = 0; i < 24; ++i) {
        auto* sample = new ColorSample(patch(i, isMeasured), side, view);
        prepare(*sample, i);
        // Evaluated from left to right: sample 8 stands in column 2, row 1, at 2000, 1000. The 24
        // samples make 6 columns and 4 rows.
        sample->setPos(i % columns * side, i / columns * side);
        // The scene owns the sample from here on.
        scene->addItem(sample);
    }
    view->setScene(scene);
    view->setRenderHint(QPainter::Antialiasing);
    // The view has no final size yet, as add() sets it later, so the chart is fitted whenever the
    // view asks for a redraw. At 300 x 210 the width decides, and a side of 1000 shrinks to about
    // 50 pixels.
    QObject::connect(view, &ColorChartView::sgRedraw, view,
                     [view] { view->fitInView(view->sceneRect(), Qt::KeepAspectRatio); });
    return view;
}

} // namespace

QWidget* chartsPage() {
    auto* page = new Exhibits;
    page->startRow(QStringLiteral("ColorChartView with ColorSamples"));
    constexpr QSize size(300, 210);
    page->add(chart(false, [](ColorSample&, int) {}), QStringLiteral("targets"), size);
    page->add(chart(true, [](ColorSample&, int) {}), QStringLiteral("targets and measurements"), size);
    page->add(chart(true, [](ColorSample& sample, int) { sample.drawMode = ColorSample::MeasuredElseTarget; }),
              QStringLiteral("measurements"), size);
    page->startRow();
    page->add(chart(false,
                    [](ColorSample& sample, int i) {
                        // Fading is set on every sample but highlighting on 0, 3, 6 and so on,
                        // which leaves 8 of 24 standing out.
                        sample.fadeUnhighlighted = true;
                        sample.highlighted = i % 3 == 0;
                    }),
              QStringLiteral("every third highlighted"), size);
    page->add(chart(false,
                    [](ColorSample& sample, int) {
                        sample.setRoundedRect(false);
                        // Qt draws a pen of width 0 one pixel wide at any scale, while other
                        // widths shrink with the chart.
                        sample.setRectPenWidth(0);
                    }),
              QStringLiteral("plain, thin outline"), size);
    return page->finish();
}
