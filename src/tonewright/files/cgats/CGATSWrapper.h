#pragma once

#include "files/cgats/CGATSFile.h"

// The short way to CGATS files for pages: charts, and the user's custom choices.
struct CGATSWrapper {
    // All choices but illuminant and observer are kept between runs.
    static void readCGATSOptions(CGATSOptionsInfo& options);
    static void saveCGATSOptions(const CGATSOptionsInfo& options);

    static CGATSVersion findCGATSFileType(const QString& path); // of a chart; unknown when it can't be read
    static std::unique_ptr<CGATSFile> fileFactory(CGATSOptionsInfo options); // null for a dialect without charts

    static CGATSLoadResult loadCGATSFile(const QString& path, TestChartInfo* chart);
    // In the dialect that the filter of the save dialog names. True also when the user gives up in the dialog of the
    // custom options, which sets isGivenUp. That dialog may give the chart other targets.
    static bool saveCGATSTestChart(const QString& path, TestChartInfo& chart, const QString& filter,
                                   bool* isGivenUp = nullptr);
};
