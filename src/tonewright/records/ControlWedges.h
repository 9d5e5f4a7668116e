#pragma once

#include "colour/CmykTargetIndex.h"
#include "records/ControlWedgeTypes.h"

#include <QSet>

enum MeasurementDevice : int;

// Places of the Japan Color proof charts that some statistic leaves out.
enum eIgnoreRowList : int {
    IgnoreRowList_All = 0, // blanks that only fill the pages
    IgnoreRowList_Paper = 1,
    IgnoreRowList_Gray = 2,
    IgnoreRowList_NonIso = 3,
    IgnoreRowList_Primary = 4,
};

// The colours of the control wedges, and how a list of patches is known to be one. They stand in the tables of
// resources/wedges; a wedge without a table has no patches and is never recognised.
struct ControlWedges {
    static constexpr int SmallestWedge = 46;

    struct Grid {
        int rows; // of a page
        int columns;
        int pages = 1;
    };
    static Grid grid(ControlWedgeType type);

    static bool isAvailable(ControlWedgeType type) { return !colors(type).empty(); }
    // In the order of the table, each with its page (from 1), row and column (from 0).
    static QList<YKCT::Patch> patches(ControlWedgeType type);
    // The patches of ISO 12642-2 (IT8.7/4) by their numbers, less one.
    static std::vector<YKCT::Cmyk> iso12642Colors() { return readTable("it8_7_4_cmyk"); }
    static std::vector<YKCT::Cmyk> it8_7_3Colors() { return readTable("it8_7_3_cmyk"); }

    static bool hasColorsOf(const QList<YKCT::Patch>& patches, ControlWedgeType type); // in whatever order
    static bool hasOrderOf(const QList<YKCT::Patch>& patches, ControlWedgeType type);
    // The instrument tells apart the wedges that have the same colours.
    static ControlWedgeType detectControlWedgeType(const QList<YKCT::Patch>& patches, MeasurementDevice device);
    // Whether the reference has every target of the wedge, but for the ignored places. The wedge's patches then hold
    // the reference's measurements and none of their own: a print must never be compared with itself.
    static bool containsTargetPatchList(QList<YKCT::Patch>& wedge, const QList<YKCT::Patch>& reference,
                                        const QSet<int>& ignored = {});

    static QSet<int> ignoreRowList(ControlWedgeType type, eIgnoreRowList kind);

private:
    static std::vector<YKCT::Cmyk> colors(ControlWedgeType type);
    static std::vector<YKCT::Cmyk> readTable(const char* name);
};
