#pragma once

class TestChartInfo;

// Where an instrument meets each patch of a printed chart. The arrangement itself is the one that the engine prints by
// (refrax/chart_order.h).
struct MeasuringOrder {
    // Writes page, row and column into the patches, by the chart's instrument, rows and columns. The list keeps its
    // order, and a patch that the grid has no room for keeps its location.
    static void placePatches(TestChartInfo& chart);
};
