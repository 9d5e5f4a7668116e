/*
 * Holds a chart's patches in named groups and, beside them, a joined list that the methods
 * changing whole groups rebuild each time. The expected counts tell how to cut a stored chart, and
 * have to be set before createPatchesByGroupID() is called.
 */
#include "records/PatchCollection.h"

namespace YKCT {

PatchCollection::PatchCollection() {
    clearAllPatches();
}

PatchCollection::PatchCollection(const PatchCollection& other) {
    *this = other;
}

PatchCollection& PatchCollection::operator=(const PatchCollection& other) {
    if (this == &other)
        return *this;
    _patchGroups = other._patchGroups;
    // Taken from the sizes of the groups, not from the other's expected counts; the check above
    // keeps self-assignment from overwriting them.
    _expected = {getNumberOfPatches(PATCHES_CORE), getNumberOfPatches(PATCHES_IMAGE), getNumberOfPatches(PATCHES_SPOT)};
    updatePatchList();
    return *this;
}

void PatchCollection::updatePatchList() {
    _totalPatchList.clear();
    for (const QList<Patch>& patches : std::as_const(_patchGroups))
        _totalPatchList += patches;
}

void PatchCollection::clearAllPatches() {
    _patchGroups = {{PATCHES_CORE, {}}, {PATCHES_IMAGE, {}}, {PATCHES_SPOT, {}}, {PATCHES_CHROMADEX, {}}};
    _expected = {};
    _totalPatchList.clear();
}

QList<Patch>& PatchCollection::getPatches(const QString& group) {
    return _patchGroups[group];
}

int PatchCollection::getNumberOfPatches(const QString& group) const {
    return _patchGroups.value(group).size();
}

void PatchCollection::setPatchesByGroupID(const QString& group, const QList<Patch>& patches) {
    _patchGroups.insert(group, patches);
    updatePatchList();
}

void PatchCollection::appendPatchesByGroupID(const QString& group, const QList<Patch>& patches) {
    _patchGroups[group] += patches;
    updatePatchList();
}

void PatchCollection::clearPatchForGroupID(const QString& group) {
    _patchGroups.remove(group);
    updatePatchList();
}

void PatchCollection::createPatchesByGroupID(const QList<Patch>& chart) {
    if (_expected.total() == 0)
        _expected = {int(chart.size()), 0, 0};
    // With counts of 6, 3 and 1, a chart of ten gives patches 0 to 5 to core, 6 to 8 to image and
    // 9 to spot.
    int begin = 0;
    const auto next = [&](int count) {
        // mid() reads a negative length as all the rest, so only positive counts get there.
        const QList<Patch> part = count > 0 ? chart.mid(begin, count) : QList<Patch>();
        begin += count;
        return part;
    };
    _patchGroups.insert(PATCHES_CORE, next(_expected.core));
    _patchGroups.insert(PATCHES_IMAGE, next(_expected.image));
    _patchGroups.insert(PATCHES_SPOT, next(_expected.spot));
    updatePatchList();
}

} // namespace YKCT
