#pragma once

// Which patch of a list stands where on the printed pages. The engine prints by this, and whoever measures a chart
// looks for the patches by it. Patches always run down the columns.

#include <optional>

namespace refrax {

enum class ChartOrder {
    Strips,     // hand-held instrument: the fewest rows that hold the list, one block over all pages
    FullStrips, // scanning table: the same, but every page has all its rows
    PageBlocks, // chart reader, meter: one page is filled, then the next
};

struct ChartGrid {
    int pages = 0, rows = 0, columns = 0; // rows and columns of one page
    bool operator==(const ChartGrid&) const = default;
};

struct ChartPlace {
    int page = 1, row = 0, column = 0; // pages count from 1, rows and columns from 0 within the page
    bool operator==(const ChartPlace&) const = default;
};

// The place of one of `count` patches; none where the grid has no room for it.
constexpr std::optional<ChartPlace> placeOnChart(ChartOrder order, const ChartGrid& grid, int count, int index) {
    if (grid.pages <= 0 || grid.rows <= 0 || grid.columns <= 0 || index < 0 || index >= count)
        return std::nullopt;
    const long long rows = grid.rows;
    if (order == ChartOrder::PageBlocks) {
        const long long page = index / (rows * grid.columns), inPage = index % (rows * grid.columns);
        if (page >= grid.pages)
            return std::nullopt;
        return ChartPlace{int(page) + 1, int(inPage % rows), int(inPage / rows)};
    }
    const long long strips = order == ChartOrder::Strips ? (count - 1) / grid.columns + 1 : rows * grid.pages;
    const long long strip = index % strips, column = index / strips;
    if (column >= grid.columns)
        return std::nullopt;
    return ChartPlace{int(strip / rows) + 1, int(strip % rows), int(column)};
}

} // namespace refrax
