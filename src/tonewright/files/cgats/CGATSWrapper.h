#pragma once

#include "files/cgats/CGATSFile.h"

// The short way to CGATS files for pages: charts in the two dialects that we write, and the user's custom choices.
struct CGATSWrapper {
    // All choices but illuminant and observer are kept between runs.
    static void readCGATSOptions(CGATSOptionsInfo& options);
    static void saveCGATSOptions(const CGATSOptionsInfo& options);

    static CGATSVersion findCGATSFileType(const QString& path); // by its first line; unknown when it can't be read
    static std::unique_ptr<CGATSFile> fileFactory(CGATSOptionsInfo options); // null for a dialect that is only read

    // Converts legacy line endings itself.
    static CGATSLoadResult loadCGATSFile(const QString& path, TestChartInfo* chart);
    // In the dialect that the filter of the save dialog names. True also when the user gives up in the dialog of the
    // custom options, which sets isGivenUp. That dialog may give the chart other targets.
    static bool saveCGATSTestChart(const QString& path, TestChartInfo& chart, const QString& filter,
                                   bool* isGivenUp = nullptr);
};
