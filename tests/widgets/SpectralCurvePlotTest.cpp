/*
 * Feeds spectra of 36 values into a plot widget and reads the resulting curves, scale and markers
 * from the plot it exposes. Since initializeCurvePlot() empties the curves and sets the kind of
 * spectrum, each test begins with it. No picture is painted.
 */
#include "widgets/SpectralCurvePlot.h"

#include <array>
#include <gtest/gtest.h>

namespace {

class SpectralPlot : public testing::Test {
protected:
    SpectralCurvePlot widget;
    // Both references follow the widget's own plot, so they stay current when curves are added or
    // cleared, and they need the widget declared first.
    const Plot& plot = widget.plot();
    const QVector<PlotCurve>& curves = plot.curves; // in the order in which they were added
    std::array<double, 36> values{0.25, 0.5};
};

TEST_F(SpectralPlot, ColorsCurvesByConditionElseByOrder) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    for (const char* title : {"Paper", "Ink", "M1", "M0 and M2"})
        widget.addSpectralCurve(values.data(), title);
    for (int i = 4; i < 17; ++i)
        widget.addSpectralCurve(values.data(), {});

    // A condition in the title decides before the place in the order does: "M1" is magenta and "M0
    // and M2" red, while "Ink" is red as the second curve.
    const QColor expected[] = {Qt::white, Qt::red, Qt::magenta, Qt::red, Qt::cyan};
    for (size_t i = 0; i < std::size(expected); ++i)
        EXPECT_EQ(expected[i], curves[i].pen.color()) << i;
    EXPECT_EQ(QColor(Qt::white), curves[16].pen.color());
    // The wavelengths go in tens from 380, so index 1 is 390 and index 35 is 730.
    EXPECT_EQ(QPointF(390, 0.5), curves[0].points[1]);
    EXPECT_EQ(QPointF(730, 0), curves[0].points[35]);

    widget.initializeCurvePlot(eSpectralReflectance, true);
    EXPECT_TRUE(curves.isEmpty());
    EXPECT_NE(Qt::NoPen, plot.grid.style());
}

TEST_F(SpectralPlot, ScalesValuesInRoundSteps) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    // Ten steps of 0.2 reach 2.0; just above, the step grows to 0.5. The scale still ends at the
    // maximum itself, not at a full step.
    for (const auto& [maximum, step] : {std::pair(1.0, 0.2), std::pair(2.0, 0.2), std::pair(2.0001, 0.5),
                                        std::pair(100.0, 10.0), std::pair(100.5, 20.0)}) {
        widget.setMaxSpectralValue(maximum);
        EXPECT_NEAR(step, plot.left.step(), 1e-9) << maximum;
        EXPECT_EQ(maximum, plot.left.to());
    }

    // Another kind of spectrum begins with a scale of its own.
    widget.initializeCurvePlot(eSpectralAmbient, true);
    widget.addSpectralCurve(values.data(), {});
    // The scale now follows the largest value, 0.5, instead of keeping the 100.5 set last.
    EXPECT_EQ(0.5, plot.left.to());
}

TEST_F(SpectralPlot, MarksTheValueAtAWavelength) {
    widget.initializeCurvePlot(eSpectralReflectance, true);
    widget.showUVData(true);
    // Showing twice must not add a second marker.
    widget.showUVData(true);
    EXPECT_EQ(1, plot.markers.size());

    // Differs from its neighbours so that a marker beyond 730 can be seen to take the last value.
    values.back() = 0.75;
    widget.setMarkerValues(values.data());
    widget.drawMarker(900); // beyond the spectrum
    EXPECT_EQ(0.75, plot.markers.last().place.y());
    widget.showUVData(false);
    EXPECT_EQ(1, plot.markers.size());
}

} // namespace
