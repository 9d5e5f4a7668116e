/*
 * Keeps the patch list that views read by reference, and signals when it is replaced or, if asked,
 * cleared.
 */
#include "patches/BasePatchSetModel.h"

#include "colour/MeasuredColorValue.h"

void BasePatchSetModel::setTargetColorProfilePath(const QString& path) {
    _targetColorProfilePath = path;
    for (const YKCT::Patch& patch : std::as_const(getPatches())) {
        for (const auto& measurement : patch.measurements())
            measurement->color().clearRGB();
    }
    // The hook runs last, when the new path is stored and the old screen colours are gone.
    onTargetColorProfilePathUpdated();
}

void BasePatchSetModel::setPatches(const YKCT::PatchList_t& patches, const QString& name) {
    _patches = patches;
    _name = name;
    emit sgPatchesChanged();
}

void BasePatchSetModel::clearPatchSet(bool notify) {
    _patches.clear();
    _name.clear();
    if (notify)
        emit sgPatchesChanged();
}

#include "moc_BasePatchSetModel.cpp"
