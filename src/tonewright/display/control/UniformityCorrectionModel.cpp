/*
 * Collects the measurements that a monitor needs for its own uniformity correction and hands them
 * to its controller. emptyGrid() prepares the grid, which has to be measured before
 * applyUniformityCorrection() is called. That passes on the primaries, then white from each grid
 * cell, and then starts the correction, stopping at the first step that fails.
 */
#include "display/control/UniformityCorrectionModel.h"

#include "colour/PatchVec.h"
#include "display/control/Step.h"
#include "display/measurement/BaseDisplayController.h"

int UniformityCorrectionModel::getDisplayIndex() const {
    return _primaries.options()._displayId;
}

DisplayUniformityModel& UniformityCorrectionModel::emptyGrid() {
    const DisplayProfileOptionsInfo& options = _primaries.options();
    _grid.setDisplaySelected(options._displayName, options._displayId);
    // The type is read from the option that applyUniformityCorrection() resets, so the grid must
    // be set up before that.
    _grid.setGridType(options._uniformityCorrection);
    return _grid;
}

bool UniformityCorrectionModel::getUniformityGridMeasurements(QVector<_YKColor*>& targets,
                                                              QVector<_YKColor*>& measured) {
    // The lists receive pointers to colours that these patches own, hence a member that outlives
    // the call. Pointers from an earlier call must not be used after this.
    _gridPatches.clear();
    for (const DisplayUniformityModel::Cell& cell : _grid.record().uniformityPatches)
        _gridPatches += cell[GrayLevel_White];
    YKCT::PatchVec patches(_gridPatches);
    return step(patches.ykTargets(YK_RGB, targets), "Get uniformity grid target color failed.") &&
           step(patches.ykMeasurements(IlluminationMode_Emissive, YK_XYZ, measured),
                "Get uniformity grid measurement color failed.");
}

// The monitor stays as it was opened for its calibration: opened anew, it would forget that.
bool UniformityCorrectionModel::applyUniformityCorrection(BaseDisplayController* monitor) {
    // Reset before anything can fail, and even without a monitor, so that the correction isn't
    // asked for a second time.
    _primaries.options()._uniformityCorrection = UniformityGrid_None;
    // Serves for both directions of the grid: a size of 5 announces 5 by 5, or 25 patches.
    const int size = _grid.gridSize();
    QVector<_YKColor*> targets, measured, gridTargets, gridMeasured;
    return monitor &&
           step(_primaries.getUniformityPrimaryMeasurements(targets, measured),
                "Could not get primary measurements for uniformity correction.") &&
           step(monitor->setUniformityPrimaryMeasurements(targets, measured),
                "setUniformityPrimaryMeasurements() failed.") &&
           step(getUniformityGridMeasurements(gridTargets, gridMeasured),
                "Could not get grid measurements for uniformity correction.") &&
           step(monitor->setUniformityGridMeasurements(size, size, gridTargets, gridMeasured),
                "setUniformityGridMeasurements() failed.") &&
           step(monitor->applyUniformityCorrection(), "applyUniformityCorrection() failed.");
}

#include "moc_UniformityCorrectionModel.cpp"
