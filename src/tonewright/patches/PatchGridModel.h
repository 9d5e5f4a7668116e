#pragma once

#include "colour/Patch.h"

class TestChartInfo;

// What a grid of patches asks of the chart that is being measured.
class PatchGridModel {
public:
    virtual TestChartInfo& testChartInfo() = 0;                 // for its rows and columns
    virtual QList<YKCT::Patch>& getPatchesInMeasureOrder() = 0; // each with its page, row and column
    virtual bool showsMeasuredColorsOnly() const = 0;           // else a measured tile shows its target, too

protected:
    ~PatchGridModel() = default;
};
