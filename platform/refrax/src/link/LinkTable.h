#pragma once

#include "params/LinkParams.h"
#include "printer/MeasuredChart.h"
#include "profile/ProfileWriter.h"
#include "system/Progress.h"

// One of the two printers, as its chart tells it.
struct LinkedPrinter {
    // Leaves with the status that says why the chart is of no use.
    LinkedPrinter(const LinkSide& side, const ForwardModel::Reached& reached);

    const MeasuredChart chart;
    const ForwardModel model;
};

// From the inks of one printer to those of another. Progress moves from 30 to 90 %.
ProfileTable linkTable(const LinkedPrinter& source, const LinkedPrinter& destination, const LinkParams& params,
                       Progress& progress);
