#pragma once

// How many patches of which size a page holds, and where they begin. Millimetres, from the page's top left corner.

#include <refrax/chart_order.h>
#include <refrax/types.h>

#include <string>

constexpr RFStatus pageTooSmall = YK_FAILURE;

struct Extent {
    double width = 0, height = 0;
};

struct Area {
    double left = 0, top = 0, width = 0, height = 0;
    double right() const { return left + width; }
    double bottom() const { return top + height; }
};

struct SizeRange {
    double least, most;
    // Percentages below 0 and above 100 count.
    double at(double percent) const { return least + percent / 100 * (most - least); }
};

// What an instrument asks of a page.
struct InstrumentLayout {
    enum Kind { HandHeld, Table, Reader, Meter, GreyChart, Perforated };

    int code;
    Kind kind;
    refrax::ChartOrder order;
    SizeRange patchWidth, patchHeight, headerEdge;
    bool greyPadding = false;   // places without a patch are grey, not bare
    bool alwaysDivided = false; // a line between all patches of a row, not only between similar ones
    double widestSheet = 0;     // that the instrument takes in; 0: any

    static const InstrumentLayout& withCode(int code); // status 27 for an unknown one
};

// Upright; status 27 for a code that names no size.
Extent paperOfFormat(int format);

struct ChartSettings {
    std::string name, copyright, infoFormat;
    const InstrumentLayout* instrument = &InstrumentLayout::withCode(4);
    Extent paper{210, 297};
    bool customPaper = false; // lies as it was given, whatever the orientation
    bool landscape = false;
    double topMargin = 5, bottomMargin = 5, leftMargin = 5, rightMargin = 5;
    bool tightMargins = false, barcode = false;
    double widthPercent = 0, heightPercent = 0;
    int headerPercent = 0;

    Extent page() const;
    Area printable() const;
    Extent patch() const;
    double headerEdge() const { return instrument->headerEdge.at(headerPercent); }
};

// What a chart reader finds its way by: a bar across the top of the patches, and a marker on either side of each row.
struct ReaderMarks {
    static constexpr double barHeight = 6;
    static constexpr double barToPatches = 9; // from the bar's leading edge

    explicit ReaderMarks(bool tight)
        : freeEdge(tight ? 5 : 14) {}
    double freeEdge; // left and right of the bar; the markers stand in its middle
    double markerWidth() const { return freeEdge / 2; }
    double markerToPatches() const { return (freeEdge + markerWidth()) / 2; } // from the marker's outer end
};

struct ChartLayout {
    static constexpr double titleHeight = 10; // two lines of text above everything else
    static constexpr double labelWidth = 7, labelHeight = 4;

    // Fails with `pageTooSmall` where not even one patch has room.
    ChartLayout(const ChartSettings& settings, int patchCount);

    refrax::ChartPlace placeOf(int patch) const;
    Area areaAt(int row, int column) const;
    Area allPatches() const { return {left, top, grid.columns * patch.width, grid.rows * patch.height}; }

    const InstrumentLayout& instrument;
    const int patchCount;
    const Extent patch;
    refrax::ChartGrid grid;
    int mostRows = 0;         // that a page has room for
    double left = 0, top = 0; // of the first patch
};
