/*
 * Builds and checks the patches of a uniformity measurement. Each cell of the grid is a map from
 * grey level to patch, and the cells stand in one list, row by row. The grid size is read only
 * when the patches are made, so setGridType has to come before resetUniformityPatches.
 */
#include "records/DisplayUniformityInfo.h"

#include "colour/MeasuredColorValue.h"
#include "colour/RgbColorValue.h"
#include "foundation/Logger.h"
#include "foundation/WorkflowSettings.h"

#include <algorithm>

using YKCT::Patch;

namespace {

Patch grayPatch(double level) {
    Patch patch;
    patch.addTargetColor(YKCT::RgbColorValue(level, level, level));
    return patch;
}

// Counts only if there is an emissive measurement and it has an XYZ value.
bool isMeasured(const Patch& patch) {
    YKCT::MeasuredColorValue* measurement = nullptr;
    YKCT::ColorValue* xyz = nullptr;
    return patch.measuredColor(IlluminationMode_Emissive, measurement) && measurement->colorValue(YK_XYZ, xyz);
}

} // namespace

bool DisplayUniformityInfo::reset() {
    // The fields come first, since the call at the end copies the name into the title and makes 3
    // x 3 cells from gridSize.
    displayIndex = 0;
    displayName.clear();
    displayProfile = {};
    gridType = UniformityGrid_None;
    gridSize = 3;
    return resetUniformityPatches(UniformityPatchSet_AllLevels);
}

void DisplayUniformityInfo::setGridType(eUniformityGrid type) {
    // Whatever isn't 5x5 becomes 3x3, UniformityGrid_None included.
    const bool isLarge = type == UniformityGrid_5x5;
    gridType = isLarge ? UniformityGrid_5x5 : UniformityGrid_3x3;
    gridSize = isLarge ? 5 : 3;
}

bool DisplayUniformityInfo::resetUniformityPatches(eUniformityPatchSet set) {
    title = displayName;
    uniformityPatches.clear();
    QMap<eGrayLevels, Patch> cell{{GrayLevel_White, grayPatch(255)}};
    if (set == UniformityPatchSet_AllLevels) {
        cell.insert(GrayLevel_Gray, grayPatch(127));
        cell.insert(GrayLevel_DarkGray, grayPatch(63));
    } else if (set != UniformityPatchSet_White) {
        Logger::general().error(sourceLocation(), QStringLiteral("This should never happen."));
        return false;
    }
    // One template cell gets each place in turn and is appended as a copy. With gridSize 3, i = 5
    // gives row 1, column 2.
    for (int i = 0; i < gridSize * gridSize; ++i) {
        for (Patch& patch : cell) {
            patch.location().page = 1;
            patch.location().row = i / gridSize;
            patch.location().column = i % gridSize;
        }
        uniformityPatches.append(cell);
    }
    return true;
}

bool DisplayUniformityInfo::hasMeasuredColor() const {
    // all_of is true for an empty list, hence the check before it.
    return !uniformityPatches.isEmpty() &&
           std::all_of(uniformityPatches.begin(), uniformityPatches.end(),
                       [](const auto& cell) { return std::all_of(cell.begin(), cell.end(), isMeasured); });
}

bool DisplayUniformityInfo::deviceReadAcceleratedMode() const {
    return WorkflowSettings::getInstance()->getUseFastMode();
}

void DisplayUniformityInfo::setDeviceReadAcceleratedMode(bool accelerated) {
    WorkflowSettings::getInstance()->setUseFastMode(accelerated);
}

#include "moc_DisplayUniformityInfo.cpp"
