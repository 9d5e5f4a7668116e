#pragma once

// What the chart reader must know of a chart to find its patches. Lengths are in the reader's unit.
struct FeedraTestChartInfo {
    int numberOfRows = 0;
    int numberOfColumns = 0;
    float chartWidth = 0;
    float largeBarWidth = 0;
    float largeBarHeight = 0;
    float distanceToLargeBar = 0;  // from the paper's edge
    float distanceToFirstLine = 0; // from the bar
    float markerDistance = 0;
    float patchWidth = 0;
    float patchHeight = 0;
    float distanceToFirstField = 0; // from the marker

    bool operator==(const FeedraTestChartInfo&) const = default;
};
