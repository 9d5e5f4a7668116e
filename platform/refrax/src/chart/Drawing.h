#pragma once

// One page of a chart, as all painters take it. Millimetres, from the top left corner.

#include "chart/ChartLayout.h"
#include "printer/ForwardModel.h"

#include <vector>

struct Point {
    double x, y;
};

using Polyline = std::vector<Point>;

struct Drawing {
    struct Box {
        Area area;
        DeviceValues colour;
    };
    // With round ends and joints.
    struct Strokes {
        std::vector<Polyline> lines;
        double width;
        DeviceValues colour;
    };

    Extent size;
    std::vector<Box> boxes;       // later ones cover earlier ones
    std::vector<Strokes> strokes; // above all boxes
    bool lacksBarcode = false;    // one was asked for, but the page is too narrow for the chart's name
};

constexpr double chartDotsPerInch = 200;
constexpr double millimetresPerInch = 25.4;
