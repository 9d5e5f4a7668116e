/*
 * Reads the colours of control wedges from CSV tables, gives each patch its place on a page, and
 * finds out which wedge a list of patches is. The Wedges array ties a type to its table, grid,
 * filling order and instruments. From it colors loads and checks a table, patches adds index and
 * location, and detectControlWedgeType compares the result with the given list. Tables aren't
 * cached, so each call of patches for a known wedge reads its file again.
 */
#include "records/ControlWedges.h"

#include "binding/MeasurementDevices.h"
#include "colour/CmykColorValue.h"
#include "foundation/Logger.h"

#include <QFile>

#include <algorithm>

using YKCT::Cmyk;
using YKCT::Patch;

namespace {

// How the patches of a table fill the grid.
enum class Order {
    ByColumns, // that run on over all pages
    ByColumnsPageByPage,
    ByRows,
    ByRowsListedByColumns
};

struct Wedge {
    ControlWedgeType type;
    const char* table;
    ControlWedges::Grid grid;
    Order order = Order::ByColumns;
    // Those that it is recognised with; none: any.
    MeasurementDevice firstDevice = MeasurementDevice_None, lastDevice = MeasurementDevice_None;

    int size() const { return grid.rows * grid.columns * grid.pages; }
    YKCT::PatchLocation placeOf(int index) const {
        const int perPage = grid.rows * grid.columns, allRows = grid.rows * grid.pages;
        // Holds for ByColumns, and for ByRowsListedByColumns because colors has already relisted
        // that table. With 27 rows on each of 2 pages, allRows is 54, so index 30 gets row 30,
        // column 0, which becomes page 2, row 3.
        int row = index % allRows, column = index / allRows; // rows counted over all pages
        if (order == Order::ByRows) {
            row = index / grid.columns;
            column = index % grid.columns;
        } else if (order == Order::ByColumnsPageByPage) {
            // With 35 rows, 24 columns and 2 pages, perPage is 840: index 876 gets row 35 + 1 = 36
            // and column 36 / 35 = 1, so page 2, row 1, column 1.
            row = index / perPage * grid.rows + index % grid.rows;
            column = index % perPage / grid.rows;
        }
        YKCT::PatchLocation place;
        place.page = row / grid.rows + 1;
        place.row = row % grid.rows;
        place.column = column;
        return place;
    }
    bool suits(MeasurementDevice device) const {
        // Compares enum numbers, so an instrument numbered between the two counts as well.
        return firstDevice == MeasurementDevice_None || (device >= firstDevice && device <= lastDevice);
    }
};

// In the order in which they are tried.
constexpr Wedge Wedges[] = {
    {ControlWedgeType_IDEAlliance2009, "idealliance_strip_2009_cmyk", {2, 27}},
    {ControlWedgeType_JapanColorStripSondor,
     "japan_color_strip_cmyk",
     {2, 27},
     Order::ByColumns,
     MeasurementDevice_Sondor,
     MeasurementDevice_Sondor2},
    {ControlWedgeType_JapanColorStripGantrel,
     "japan_color_strip_cmyk",
     {2, 27},
     Order::ByColumns,
     MeasurementDevice_Gantrel,
     MeasurementDevice_Gantrel2},
    {ControlWedgeType_UgraFograV3LFP, "media_wedge_v3_cmyk", {6, 12}},
    {ControlWedgeType_UgraFograV3AED, "media_wedge_v3_cmyk", {3, 24}, Order::ByRowsListedByColumns},
    {ControlWedgeType_UgraFograV3ED, "media_wedge_v3_cmyk", {3, 24}, Order::ByRowsListedByColumns},
    {ControlWedgeType_IDEAlliance2013Sondor,
     "idealliance_wedge_2013_cmyk",
     {3, 28},
     Order::ByRows,
     MeasurementDevice_Sondor,
     MeasurementDevice_Gantrel2},
    {ControlWedgeType_IDEAlliance2013Feedra,
     "idealliance_wedge_2013_cmyk",
     {3, 28},
     Order::ByRows,
     MeasurementDevice_Feedra,
     MeasurementDevice_Feedra2XL},
    {ControlWedgeType_P2P25XaFeedra, "p2p25xa_cmyk", {25, 12}},
    {ControlWedgeType_IT8_7_4Feedra, "it8_7_4_random_cmyk", {49, 33}},
    {ControlWedgeType_TC2011Feedra, "tc2011_cmyk", {50, 33}},
    {ControlWedgeType_JapanColorProofGantrel, "japan_color_proof_gantrel_cmyk", {27, 31, 2}},
    {ControlWedgeType_JapanColorProofFeedra, "japan_color_proof_feedra_cmyk", {35, 24, 2}, Order::ByColumnsPageByPage},
};

const Wedge* wedgeOf(ControlWedgeType type) {
    const auto found = std::ranges::find(Wedges, type, &Wedge::type);
    return found == std::end(Wedges) ? nullptr : found;
}

// Includes last if the steps land on it: series(52, 1402, 54) is 52, 106 and so on up to 1402, one
// place in each of 26 columns of 54 rows.
QSet<int> series(int first, int last, int step = 1) {
    QSet<int> rows;
    for (int row = first; row <= last; row += step)
        rows += row;
    return rows;
}

} // namespace

// --- The tables

std::vector<Cmyk> ControlWedges::readTable(const char* name) {
    QFile file(QStringLiteral("wedges:%1.csv").arg(QLatin1String(name)));
    if (!file.open(QFile::ReadOnly))
        return {};
    file.readLine(); // sample,C,M,Y,K
    std::vector<Cmyk> colors;
    while (!file.atEnd()) {
        const QByteArrayList cells = file.readLine().trimmed().split(',');
        // One bad line discards the whole table, since a gap would shift the patches after it. An
        // empty line counts as bad, too.
        if (cells.size() != 5)
            return {};
        colors.push_back({cells[1].toDouble(), cells[2].toDouble(), cells[3].toDouble(), cells[4].toDouble()});
    }
    return colors;
}

std::vector<Cmyk> ControlWedges::colors(ControlWedgeType type) {
    const Wedge* const wedge = wedgeOf(type);
    const std::vector<Cmyk> table = wedge ? readTable(wedge->table) : std::vector<Cmyk>();
    // A table whose length doesn't fit the grid is treated as absent, so patches never asks
    // placeOf for an index beyond the last page.
    if (!wedge || int(table.size()) != wedge->size())
        return {};
    if (wedge->order != Order::ByRowsListedByColumns)
        return table;
    std::vector<Cmyk> listed;
    // Takes row i % rows and column i / rows of the table: with 3 rows and 24 columns, i = 4 picks
    // table[1 * 24 + 1], and placeOf(4) answers row 1, column 1 as well. The two agree only for
    // wedges of a single page.
    for (int i = 0; i < wedge->size(); ++i)
        listed.push_back(table[i % wedge->grid.rows * wedge->grid.columns + i / wedge->grid.rows]);
    return listed;
}

ControlWedges::Grid ControlWedges::grid(ControlWedgeType type) {
    const Wedge* const wedge = wedgeOf(type);
    // An unknown type gets the grid of the first entry, 2 rows by 27 columns.
    return (wedge ? wedge : std::begin(Wedges))->grid;
}

QList<Patch> ControlWedges::patches(ControlWedgeType type) {
    QList<Patch> patches;
    for (const Cmyk& inks : colors(type)) {
        Patch patch;
        patch.addTargetColor(YKCT::CmykColorValue(inks.data(), inks.size()));
        patch.setIndex(patches.size());
        patch.setLocation(wedgeOf(type)->placeOf(patches.size()));
        patches += patch;
    }
    return patches;
}

QSet<int> ControlWedges::ignoreRowList(ControlWedgeType type, eIgnoreRowList kind) {
    using Rows = QSet<int>;
    // The sets stand in the order of eIgnoreRowList, whose value is the index into the list, and
    // hold patch indices from 0. They may overlap: 863 is in the series from 53 and among the
    // primaries. Wedges that aren't listed get an empty set.
    static const QMap<ControlWedgeType, QList<Rows>> lists = {
        {ControlWedgeType_JapanColorProofGantrel,
         {series(52, 1402, 54) + series(1241, 1673, 54),
          {215, 323, 431, 621},
          {831},
          series(53, 1187, 54),
          {863, 755, 647}}},
        {ControlWedgeType_JapanColorProofFeedra,
         {series(1621, 1656) + series(1671, 1679, 2),
          {1504, 1539, 1574, 1609},
          {666},
          series(1617, 1620) + series(1657, 1670) + series(1672, 1678, 2),
          {1663, 1665, 1667}}},
    };
    return lists.value(type).value(kind);
}

// --- Lists of patches

// Both ways, or a chart that repeats one colour of a wedge would be judged as that wedge.
bool ControlWedges::hasColorsOf(const QList<Patch>& patches, ControlWedgeType type) {
    const QList<Patch> its = ControlWedges::patches(type);
    const QSet<int> blanks = ignoreRowList(type, IgnoreRowList_All);
    // Copies, as containsTargetPatchList overwrites the measurements in its first argument.
    QList<Patch> ours = its, theirs = patches;
    return its.size() == patches.size() && containsTargetPatchList(theirs, its, blanks) &&
           containsTargetPatchList(ours, patches, blanks);
}

bool ControlWedges::hasOrderOf(const QList<Patch>& patches, ControlWedgeType type) {
    return std::ranges::equal(patches, ControlWedges::patches(type), {}, YKCT::cmykTarget, YKCT::cmykTarget);
}

ControlWedgeType ControlWedges::detectControlWedgeType(const QList<Patch>& patches, MeasurementDevice device) {
    // The first match wins, so the order of Wedges matters: UgraFograV3LFP shares its table with
    // UgraFograV3AED, whose check ignores order and would accept it as well.
    for (const Wedge& wedge : Wedges) {
        // These tests come first because the comparisons below read the table from disk.
        if (wedge.size() != patches.size() || !wedge.suits(device))
            continue;
        // Only its order tells the wedge for large formats from the others.
        if (wedge.type == ControlWedgeType_UgraFograV3LFP ? hasOrderOf(patches, wedge.type)
                                                          : hasColorsOf(patches, wedge.type))
            return wedge.type;
    }
    return ControlWedgeType_None;
}

bool ControlWedges::containsTargetPatchList(QList<Patch>& wedge, const QList<Patch>& reference,
                                            const QSet<int>& ignored) {
    Logger& log = Logger::general();
    if (const int count = wedge.size() - ignored.size(); count < SmallestWedge)
        return log.fail(QStringLiteral("Control wedge (%1 patches) is smaller than the minimum required (%2 patches).")
                            .arg(count)
                            .arg(SmallestWedge));

    const YKCT::CmykTargetIndex targets(reference);
    // The copy replaces wedge only if no target is missing, so a failure leaves the caller's
    // patches as they were. It also keeps reference intact during the loop if both arguments are
    // the same list.
    QList<Patch> filled = wedge;
    int missing = 0;
    for (int i = 0; i < filled.size(); ++i) {
        Patch& patch = filled[i];
        // Comes before the test for ignored places, so that blanks lose their own measurements
        // too.
        patch.clearMeasurements();
        if (ignored.contains(i))
            continue;
        YKCT::ColorValue* target = nullptr;
        if (!patch.targetColor(YK_CMYK, target))
            return log.fail(QStringLiteral("Target is not CMYK."));
        if (const int found = targets.indexOf(patch); found >= 0) {
            patch.setMeasuredColor(reference[found].measurements());
            continue;
        }
        QString inks;
        target->description(inks);
        // The loop goes on after a miss, so that the log names each missing target.
        log.message(QStringLiteral("%1: %2. Control wedge patch not found in reference. Target: %3.")
                        .arg(sourceLocation(), QString::number(++missing), inks.simplified()));
    }
    if (missing == 0)
        wedge = filled;
    return missing == 0;
}
