/*
 * Shows patches as a grid on a square scene of fixed size, which is scaled to the view. draw()
 * replaces the samples, fits the scene and then has the frame renew its reflection; a redraw
 * signal fits it again.
 */
#include "analysis/SampleChart.h"

#include "widgets/ColorChart.h"
#include "widgets/ColorSample.h"
#include "widgets/ReflectionContainerWidget.h"

#include <cmath>

namespace {

constexpr int Side = 10000; // of the scene

} // namespace

SampleChart::SampleChart(ReflectionContainerWidget* frame)
    : ColorChartView(frame)
    , _frame(frame) {
    setScene(new ColorChart(this));
    scene()->setSceneRect(0, 0, Side, Side);
    setAlignment(Qt::AlignHCenter | Qt::AlignTop);
    setFrameShape(NoFrame);
    setRenderHint(QPainter::Antialiasing);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    connect(this, &ColorChartView::sgRedraw, this, &SampleChart::fit);
    frame->setWidgetToReflect(this);
}

void SampleChart::draw(const QList<YKCT::Patch>& patches, const std::function<void(ColorSample&)>& dress) {
    scene()->clear();
    // The root is cut off and one added, so an empty list can't lead to a division by zero. 9
    // patches get 4 columns of 2500 each.
    const int columns = int(std::sqrt(patches.size())) + 1;
    const int cell = Side / columns;
    for (int i = 0; i < patches.size(); ++i) {
        auto* const sample = new ColorSample(patches[i], cell, this);
        if (dress)
            dress(*sample);
        sample->setPos(i % columns * cell, i / columns * cell);
        scene()->addItem(sample);
    }
    fit();
    _frame->refreshReflection();
}

void SampleChart::fit() {
    fitInView(scene()->sceneRect(), Qt::KeepAspectRatio);
}
