/*
 * Works out how a chart is spread over pages: the patch size, the grid of rows and columns, and
 * where the first patch lies. The ChartLayout constructor needs its steps in order: the settings
 * give a patch size and a printable area, roomForPatches takes off what titles, labels and marks
 * need, howManyFit turns the rest into limits, and gridFor picks a grid within them. After that,
 * placeOf maps a patch index to page, row and column, and areaAt maps row and column to
 * millimetres.
 */
#include "chart/ChartLayout.h"

#include "core/Guard.h"

#include <algorithm>
#include <cmath>

using refrax::ChartGrid;
using refrax::ChartOrder;

namespace {

using enum InstrumentLayout::Kind;
using enum ChartOrder;

constexpr SizeRange rulerEdge{10, 40}, plainEdge{5, 40};

// Where least and most of a patch size are equal, the percentages in the settings change nothing.
// ChartSettings and ChartLayout point into this table, which lives as long as the program.
constexpr InstrumentLayout instrumentLayouts[] = {
    {2, Table, PageBlocks, {6, 30}, {6, 30}, plainEdge, true},
    {3, HandHeld, Strips, {10, 30}, {8, 30}, rulerEdge, false, true},
    {4, HandHeld, Strips, {7, 30}, {8, 30}, rulerEdge, true},
    {6, Table, FullStrips, {6, 30}, {7, 30}, plainEdge, true},
    {7, Table, FullStrips, {6, 30}, {7, 30}, plainEdge, true},
    {9, Reader, PageBlocks, {6, 12}, {6, 12}, plainEdge, false, false, 216},
    {10, Reader, PageBlocks, {6, 12}, {6, 12}, plainEdge, false, false, 330},
    {11, GreyChart, PageBlocks, {44, 44}, {13, 13}, plainEdge},
    {12, GreyChart, PageBlocks, {36, 36}, {13, 13}, rulerEdge},
    {13, Meter, PageBlocks, {10, 20}, {10, 20}, plainEdge},
    {14, Perforated, PageBlocks, {41, 41}, {41, 41}, plainEdge},
};

constexpr struct {
    int format;
    Extent size;
} papers[] = {
    {1, {148, 210}},  {2, {210, 297}},  {3, {297, 420}},  {4, {420, 594}},  {5, {279, 432}},
    {6, {330, 483}},  {7, {250, 353}},  {8, {182, 257}},  {9, {176, 250}},  {10, {162, 229}},
    {13, {184, 267}}, {15, {216, 356}}, {16, {216, 279}}, {17, {203, 254}}, {18, {203, 305}},
};

// gridFor takes rows and columns from here and works out the pages itself: 80 patches on 19 by 4
// places need roundedUp(80, 76) = 2.
constexpr ChartGrid greyGrid{1, 19, 4}, perforatedGrid{1, 4, 6};
constexpr double smallestPatch = 1;

int roundedUp(int count, int each) {
    return (count - 1) / each + 1;
}

// Sizes come through percentages and inches: what fits on paper has to fit after their rounding too.
int howManyFit(double room, double each) {
    // The small addend keeps an exact fit, such as four patches of 44 mm in 176 mm, from becoming
    // three. Negative room gives 0, which the constructor turns into pageTooSmall.
    return int(std::clamp(std::floor(room / each + 1e-6), 0.0, 1e4));
}

Area inset(const Area& area, double left, double top, double right, double bottom) {
    return {area.left + left, area.top + top, area.width - left - right, area.height - top - bottom};
}

// What is left for the patches beside titles, labels and marks.
Area roomForPatches(const ChartSettings& settings) {
    const Area printable = settings.printable();
    const double edge = std::max(settings.headerEdge(), 0.0);
    constexpr double head = ChartLayout::titleHeight + ChartLayout::labelHeight, label = ChartLayout::labelWidth;
    switch (settings.instrument->kind) {
    case HandHeld: // a scan begins and ends on bare paper
        return inset(printable, label + edge, head, edge, 0);
    case Table:
        return inset(printable, label + edge, head + plainEdge.least, edge, plainEdge.least);
    case Reader: {
        // The reader grips the sheet above the bar, where title and barcode stand.
        constexpr double usualMargin = 5, titleAndBarcode = 25, lastGrip = 10;
        // Counted from the edge of the page, so a top margin under 5 mm does not pull the bar up.
        // With a margin of 5 and an edge of 5 the bar starts at 35 and the patches at 44.
        const double bar = std::max(printable.top, usualMargin) + titleAndBarcode + edge;
        const double side = std::max(printable.width - settings.instrument->widestSheet, 0.0) / 2 +
                            ReaderMarks(settings.tightMargins).freeEdge;
        return inset(printable, side, bar + ReaderMarks::barToPatches - printable.top, side, lastGrip);
    }
    case Meter:
        return inset(printable, label, head + edge, 0, edge);
    case GreyChart:
        return inset(printable, label + edge, head, label + edge, 0);
    case Perforated:
        break;
    }
    return printable;
}

// Columns are only as many as are used: whoever measures the chart works the places out from these three numbers.
ChartGrid gridFor(const InstrumentLayout& instrument, int count, int mostRows, int mostColumns) {
    if (instrument.kind == GreyChart || instrument.kind == Perforated) {
        const ChartGrid& fixed = instrument.kind == GreyChart ? greyGrid : perforatedGrid;
        require(fixed.rows <= mostRows && fixed.columns <= mostColumns, pageTooSmall);
        return {roundedUp(count, fixed.rows * fixed.columns), fixed.rows, fixed.columns};
    }
    if (instrument.order == Strips) {
        // 100 patches with room for 28 columns make 4 strips, which are then evened out to 25
        // columns instead of three full strips and a short one.
        const int strips = roundedUp(count, mostColumns), rows = std::min(strips, mostRows);
        return {roundedUp(strips, rows), rows, roundedUp(count, strips)};
    }
    // A table is shown three corners of the chart, which takes two columns.
    const int rows = std::min(mostRows, instrument.kind == Table && mostColumns > 1 ? roundedUp(count, 2) : count);
    const int pages = roundedUp(count, rows * mostColumns);
    // 1000 patches with 30 rows and room for 20 columns take 2 pages. FullStrips narrows both to
    // 17 columns, while PageBlocks keeps the 20.
    return {pages, rows, instrument.order == FullStrips || pages == 1 ? roundedUp(count, rows * pages) : mostColumns};
}

} // namespace

const InstrumentLayout& InstrumentLayout::withCode(int code) {
    const auto found = std::ranges::find(instrumentLayouts, code, &InstrumentLayout::code);
    require(found != std::end(instrumentLayouts));
    return *found;
}

Extent paperOfFormat(int format) {
    for (const auto& paper : papers)
        if (paper.format == format)
            return paper.size;
    fail(YK_BAD_PARAMETER);
}

Extent ChartSettings::page() const {
    // The perforated target is wider than an upright sheet.
    const bool turned = !customPaper && (landscape || instrument->kind == Perforated);
    return turned ? Extent{paper.height, paper.width} : paper;
}

Area ChartSettings::printable() const {
    return inset({0, 0, page().width, page().height}, leftMargin, topMargin, rightMargin, bottomMargin);
}

Extent ChartSettings::patch() const {
    // Documents hold the percentages with six digits. A chart that is loaded again must have the same grid.
    const auto settled = [](double length) { return std::round(length * 1e4) / 1e4; };
    // For a range of 7 to 30, 33.333333 percent gives 14.66666659, which settles at 14.6667.
    return {settled(instrument->patchWidth.at(widthPercent)), settled(instrument->patchHeight.at(heightPercent))};
}

ChartLayout::ChartLayout(const ChartSettings& settings, int patchCount)
    : instrument(*settings.instrument)
    , patchCount(patchCount)
    , patch(settings.patch()) {
    // Percentages may be negative, so a size can fall to 0 or below. The check has to come before
    // howManyFit divides by it.
    require(patch.width >= smallestPatch && patch.height >= smallestPatch);
    const Area room = roomForPatches(settings);
    const int mostColumns = howManyFit(room.width, patch.width);
    mostRows = howManyFit(room.height, patch.height);
    require(mostRows > 0 && mostColumns > 0, pageTooSmall);
    grid = gridFor(instrument, patchCount, mostRows, mostColumns);

    // left and top are still 0 here. The width and height are what counts, and they need the grid
    // to be set.
    const Area all = allPatches();
    const bool centred = instrument.kind == Reader || instrument.kind == GreyChart || instrument.kind == Perforated;
    left = room.left + (centred ? (room.width - all.width) / 2 : 0);
    top = room.top + (instrument.kind == Perforated ? (room.height - all.height) / 2 : 0);
}

refrax::ChartPlace ChartLayout::placeOf(int index) const {
    // With 4 by 6 places, index 30 is number 6 on page 2, so row 1, column 0: pages count from 1,
    // rows and columns from 0.
    if (instrument.kind == Perforated) { // as the target is read: line by line
        const int onPage = index % (grid.rows * grid.columns);
        return {1 + index / (grid.rows * grid.columns), onPage / grid.columns, onPage % grid.columns};
    }
    return refrax::placeOnChart(instrument.order, grid, patchCount, index).value();
}

Area ChartLayout::areaAt(int row, int column) const {
    return {left + column * patch.width, top + row * patch.height, patch.width, patch.height};
}
