#include "assets/AssetKind.h"

#include "workflow/WorkspaceUtilities.h"

#include <algorithm>

namespace {

const AssetKind kinds[] = {
    {"icc", AssetType_Profile, ":/DragIcons/ICC_Profile-Icon-32x32.png", ":/Profile-icon-16x16.png"},
    {"pxf", AssetType_PatchSet, ":/DragIcons/PXF-Icon-32x32.png", ":/Patchset-icon-16x16.png"},
    {"txf", AssetType_TestChart, ":/DragIcons/TXF-Icon-32x32.png", ":/Testchart-icon-16x16.png"},
    {"mxf", AssetType_Measurement, ":/DragIcons/MXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    {"cmxf", AssetType_Measurement, ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rmxf", AssetType_Measurement, ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rxf", AssetType_LinearizationResults, ":/DragIcons/RXF-Icon-32x32.png", nullptr},
    {"oxf", AssetType_OBCParameters, ":/DragIcons/OXF-Icon-32x32.png", ":/UV-settings-icon-16x16.png"},
    {"lxf", AssetType_LightingParameters, ":/DragIcons/LXF-Icon-32x32.png", ":/Lighting-Param-icon-16x16.png"},
    {"sxf", AssetType_ProfileSettings, ":/DragIcons/SXF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"lsxf", AssetType_LinkProfileSettings, ":/DragIcons/SXF-Icon-32x32.png", nullptr},
    {"dpxf", AssetType_DisplayProfileOptions, ":/DragIcons/DPXF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"dpsf", AssetType_DisplayProfileSettings, ":/DragIcons/DPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"dptf", AssetType_DisplayPatchSet, ":/DragIcons/PXF-Icon-32x32.png", nullptr},
    {"dmxf", AssetType_DisplayMeasurement, ":/DragIcons/DMXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    {"ppxf", AssetType_DisplayProfileOptions, ":/DragIcons/PPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"ppsf", AssetType_DisplayProfileSettings, ":/DragIcons/PPSF-Icon-32x32.png", ":/Profile-settings-icon-16x16.png"},
    {"pmxf", AssetType_DisplayMeasurement, ":/DragIcons/PMXF-Icon-32x32.png", ":/Measurements-icon-16x16.png"},
    // Workflows
    {"dwxf", AssetType_Profile, ":/DragIcons/DWXF-Icon-32x32.png", nullptr},
    {"pjxf", AssetType_Profile, ":/DragIcons/PJXF-Icon-32x32.png", nullptr},
    {"pwxf", AssetType_Profile, ":/DragIcons/PWXF-Icon-32x32.png", nullptr},
    {"cwxf", AssetType_Profile, ":/DragIcons/MXF-Icon-32x32.png", nullptr},
    {"rwxf", AssetType_Profile, ":/DragIcons/MXF-Icon-32x32.png", nullptr},
};

} // namespace

QString AssetKind::suffixOf(const QString& path) {
    return WorkspaceUtilities::hasProfileExtension(path) ? QStringLiteral("icc")
                                                         : path.mid(path.lastIndexOf('.') + 1).toLower();
}

const AssetKind* AssetKind::of(const QString& path) {
    const QString suffix = suffixOf(path);
    const auto* const kind = std::find_if(std::begin(kinds), std::end(kinds),
                                          [&](const AssetKind& row) { return suffix == QLatin1String(row.suffix); });
    return kind == std::end(kinds) ? nullptr : kind;
}
