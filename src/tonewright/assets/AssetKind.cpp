/*
 * Tells by a file's extension which pictures belong to it and whether it can be dragged. The table
 * is constant and is searched from the top by AssetKind::of(), which BaseAssetTreeView asks before
 * it starts a drag.
 */
#include "assets/AssetKind.h"

#include <algorithm>

namespace {

// Extensions stand here without a dot and in lower case, and each has one row, so the order
// doesn't matter. The whole extension is compared: "cmxf" doesn't count as "mxf". A null third
// entry means that there is no picture for details.
const AssetKind kinds[] = {
    {"icc", ":/DragIcons/ICC_Profile-Icon-32x32.png", ":/Profile-icon-16x16.png"},
    {"pxf", ":/DragIcons/PXF-Icon-32x32.png", ":/Patchset-icon-16x16.png"},
    {"txf", ":/DragIcons/TXF-Icon-32x32.png", ":/Testchart-icon-16x16.png"},
    {"mxf", ":/DragIcons/MXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    {"cmxf", ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rmxf", ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rxf", ":/DragIcons/RXF-Icon-32x32.png", nullptr},
    {"oxf", ":/DragIcons/OXF-Icon-32x32.png", ":/UV-settings-icon-16x16.png"},
    {"lxf", ":/DragIcons/LXF-Icon-32x32.png", ":/Lighting-Param-icon-16x16.png"},
    {"sxf", ":/DragIcons/SXF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"lsxf", ":/DragIcons/SXF-Icon-32x32.png", nullptr},
    {"dpxf", ":/DragIcons/DPXF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"dpsf", ":/DragIcons/DPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"dptf", ":/DragIcons/PXF-Icon-32x32.png", nullptr},
    {"dmxf", ":/DragIcons/DMXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    {"ppxf", ":/DragIcons/PPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"ppsf", ":/DragIcons/PPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"pmxf", ":/DragIcons/PMXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    // Workflows
    {"dwxf", ":/DragIcons/DWXF-Icon-32x32.png", nullptr},
    {"pjxf", ":/DragIcons/PJXF-Icon-32x32.png", nullptr},
    {"pwxf", ":/DragIcons/PWXF-Icon-32x32.png", nullptr},
    {"cwxf", ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rwxf", ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"lwxf", ":/DragIcons/PWXF-Icon-32x32.png", nullptr},
};

} // namespace

// The comparison is exact, so it relies on the form in which StepFiles::suffixOf() gives the
// extension. One that has no row, such as "duxf", gives null, and callers have to check for that.
const AssetKind* AssetKind::of(const QString& path) {
    const QString suffix = StepFiles::suffixOf(path);
    const auto* const kind = std::find_if(std::begin(kinds), std::end(kinds),
                                          [&](const AssetKind& row) { return suffix == QLatin1String(row.suffix); });
    // Points into the static table: it stays valid while the program runs, and nobody may delete
    // it.
    return kind == std::end(kinds) ? nullptr : kind;
}
