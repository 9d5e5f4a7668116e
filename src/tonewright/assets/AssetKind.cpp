#include "assets/AssetKind.h"

#include "workflow/WorkspaceUtilities.h"

#include <algorithm>

namespace {

const AssetKind kinds[] = {
    {"icc", AssetType_Profile, "ICC_Profile", ":/Profile-icon-16x16.png"},
    {"pxf", AssetType_PatchSet, "PXF", ":/Patchset-icon-16x16.png"},
    {"txf", AssetType_TestChart, "TXF", ":/Testchart-icon-16x16.png"},
    {"mxf", AssetType_Measurement, "MXF", ":/Measurements-icon-16x16.png"},
    {"cmxf", AssetType_Measurement, "MXF", nullptr},
    {"rmxf", AssetType_Measurement, "MXF", nullptr},
    {"rxf", AssetType_LinearizationResults, "RXF", nullptr},
    {"oxf", AssetType_OBCParameters, "OXF", ":/UV-settings-icon-16x16.png"},
    {"lxf", AssetType_LightingParameters, "LXF", ":/Lighting-Param-icon-16x16.png"},
    {"sxf", AssetType_ProfileSettings, "SXF", ":/Profile-settings-icon-16x16.png"},
    {"lsxf", AssetType_LinkProfileSettings, "SXF", nullptr},
    {"dpxf", AssetType_DisplayProfileOptions, "DPXF", ":/Profile-settings-icon-16x16.png"},
    {"dpsf", AssetType_DisplayProfileSettings, "DPSF", ":/Profile-settings-icon-16x16.png"},
    {"dptf", AssetType_DisplayPatchSet, "PXF", nullptr},
    {"dmxf", AssetType_DisplayMeasurement, "DMXF", ":/Measurements-icon-16x16.png"},
    {"ppxf", AssetType_DisplayProfileOptions, "PPSF", ":/Profile-settings-icon-16x16.png"},
    {"ppsf", AssetType_DisplayProfileSettings, "PPSF", ":/Profile-settings-icon-16x16.png"},
    {"pmxf", AssetType_DisplayMeasurement, "PMXF", ":/Measurements-icon-16x16.png"},
    // Workflows
    {"dwxf", AssetType_Profile, "DWXF", nullptr},
    {"pjxf", AssetType_Profile, "PJXF", nullptr},
    {"pwxf", AssetType_Profile, "PWXF", nullptr},
    {"cwxf", AssetType_Profile, "MXF", nullptr},
    {"rwxf", AssetType_Profile, "MXF", nullptr},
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
