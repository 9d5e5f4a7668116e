#include "widgets/SpectralCurvePlot.h"

#include <array>
#include <gtest/gtest.h>
#include <qwt_plot.h>
#include <qwt_plot_curve.h>
#include <qwt_plot_marker.h>

namespace {

class SpectralPlot : public testing::Test {
protected:
    // In the order in which they were added.
    QList<QwtPlotCurve*> curves() const {
        QList<QwtPlotCurve*> result;
        for (QwtPlotItem* item : plot->itemList(QwtPlotItem::Rtti_PlotCurve))
            result.append(static_cast<QwtPlotCurve*>(item));
        return result;
    }
    double majorStep(int axis) const {
        const QList<double> ticks = plot->axisScaleDiv(axis).ticks(QwtScaleDiv::MajorTick);
        return ticks[1] - ticks[0];
    }

    SpectralCurvePlot widget;
    QwtPlot* plot = widget.findChild<QwtPlot*>();
    std::array<double, 36> values{0.25, 0.5};
};

TEST_F(SpectralPlot, ColorsCurvesByConditionElseByOrder) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    for (const char* title : {"Paper", "Ink", "M1", "M0 and M2"})
        widget.addSpectralCurve(values.data(), title);
    for (int i = 4; i < 17; ++i)
        widget.addSpectralCurve(values.data(), {});

    const QColor expected[] = {Qt::white, Qt::red, Qt::magenta, Qt::red, Qt::cyan};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(expected[i], curves()[i]->pen().color()) << i;
    EXPECT_EQ(QColor(Qt::white), curves()[16]->pen().color());
    EXPECT_EQ(QPointF(390, 0.5), curves()[0]->sample(1));
    EXPECT_EQ(QPointF(730, 0), curves()[0]->sample(35));

    widget.initializeCurvePlot(eSpectralReflectance, true);
    EXPECT_TRUE(curves().isEmpty());
    EXPECT_EQ(1, plot->itemList(QwtPlotItem::Rtti_PlotGrid).size());
}

TEST_F(SpectralPlot, ScalesValuesInRoundSteps) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    for (const auto& [maximum, step] : {std::pair(1.0, 0.2), std::pair(2.0, 0.2), std::pair(2.0001, 0.5),
                                        std::pair(100.0, 10.0), std::pair(100.5, 20.0)}) {
        widget.setMaxSpectralValue(maximum);
        EXPECT_NEAR(step, majorStep(QwtPlot::yLeft), 1e-9) << maximum;
        EXPECT_EQ(maximum, plot->axisScaleDiv(QwtPlot::yRight).upperBound());
    }

    // Another kind of spectrum begins with a scale of its own.
    widget.initializeCurvePlot(eSpectralAmbient, true);
    widget.addSpectralCurve(values.data(), {});
    EXPECT_EQ(0.5, plot->axisScaleDiv(QwtPlot::yRight).upperBound());
}

TEST_F(SpectralPlot, MarksTheValueAtAWavelength) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    widget.showUVData(true);
    widget.showUVData(true);
    EXPECT_EQ(1, plot->itemList(QwtPlotItem::Rtti_PlotMarker).size());

    values.back() = 0.75;
    widget.setMarkerValues(values.data());
    widget.drawMarker(900); // beyond the spectrum
    const auto* marker = static_cast<QwtPlotMarker*>(plot->itemList(QwtPlotItem::Rtti_PlotMarker).last());
    EXPECT_EQ(0.75, marker->yValue());
    widget.showUVData(false);
    EXPECT_EQ(1, plot->itemList(QwtPlotItem::Rtti_PlotMarker).size());
}

} // namespace
