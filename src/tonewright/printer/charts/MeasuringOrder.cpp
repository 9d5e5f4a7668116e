/*
 * Gives the patches of a chart their page, row and column as the chosen instrument meets them, by
 * turning the instrument into one of three arrangements and asking the engine for the place of
 * each list index.
 */
#include "printer/charts/MeasuringOrder.h"

#include "records/TestChartInfo.h"

#include <refrax/chart_order.h>

namespace {

// Instruments that share an arrangement share a case. One that isn't listed gives nullopt, and
// placePatches then leaves all locations as they are.
std::optional<refrax::ChartOrder> orderOf(MeasurementDevice device) {
    switch (device) {
    case MeasurementDevice_Sondor:
    case MeasurementDevice_Sondor2:
        return refrax::ChartOrder::Strips;
    case MeasurementDevice_Gantrel:
    case MeasurementDevice_Gantrel2:
        return refrax::ChartOrder::FullStrips;
    case MeasurementDevice_GantrelCompatibility:
    case MeasurementDevice_Feedra:
    case MeasurementDevice_FeedraXL:
    case MeasurementDevice_Feedra2:
    case MeasurementDevice_Feedra2XL:
    case MeasurementDevice_TrellanMeter:
        return refrax::ChartOrder::PageBlocks;
    default:
        return std::nullopt;
    }
}

} // namespace

void MeasuringOrder::placePatches(TestChartInfo& chart) {
    const auto order = orderOf(chart.getMeasurementDevice());
    if (!order)
        return;
    const refrax::ChartGrid grid{chart.getPageCount(), chart.getNumberRows(), chart.getNumberColumns()};
    QList<YKCT::Patch>& patches = chart.getTestChartPatches();
    // The index in the list alone decides the place, so the patches must be in their final order,
    // and the chart's pages, rows and columns set, before this runs.
    for (int index = 0; index < patches.size(); ++index) {
        if (const auto place = refrax::placeOnChart(*order, grid, patches.size(), index)) {
            YKCT::PatchLocation& location = patches[index].location();
            location.page = place->page;
            location.row = place->row;
            location.column = place->column;
        }
    }
}
