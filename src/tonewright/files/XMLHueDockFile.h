#pragma once

#include "binding/FeedraTestChartInfo.h"
#include "records/TestChartInfo.h"

class Logger;

// A chart as HueDock lays it out and saves it in XML. As soon as the file's colour space is known it becomes that of
// the workflow at work.
class XMLHueDockFile {
public:
    XMLHueDockFile(const TestChartInfo& chart, Logger* log);

    // True when the chart was read and its patches are in the order in which its instrument measures them.
    bool readFile(const QString& path);
    TestChartInfo getTestChartInfo() const { return _chart; }

    // Of a chart for the chart reader
    bool hasFeedraTestChartInfo = false;
    FeedraTestChartInfo feedraTestChartInfo;

private:
    struct Node;
    struct Lengths;

    bool parseHeader(const Node& root);
    bool parseChartPages(const Node& pages, TestChartInfo& chart);
    bool parseChartPage(const Node& page, TestChartInfo& chart, QList<YKCT::Patch>& patches);
    static void readPageDescription(const Node& page, TestChartInfo& chart, Lengths& lengths);
    static void readPatchSpec(const Node& spec, TestChartInfo& chart, Lengths& lengths);
    void deriveChartReaderLayout(const Lengths& lengths);
    bool setUpPatchesInMeasureOrder(bool offsetLastRow);

    Logger* _log;
    TestChartInfo _chart;
    int _emptyPatchSlots = 0; // of the page read last
};
