#pragma once

#include "colour/Patch.h"

#include <QLatin1String>
#include <QMap>

namespace YKCT {

// The patches of a chart by where they come from, and all of them in one list: the groups in the order of their names.
class PatchCollection {
public:
    static constexpr QLatin1String PATCHES_ALL{"All"}; // no group: callers mean the whole chart by it
    static constexpr QLatin1String PATCHES_CORE{"Core"};
    static constexpr QLatin1String PATCHES_IMAGE{"Image"}; // taken from a picture
    static constexpr QLatin1String PATCHES_SPOT{"Spot"};
    static constexpr QLatin1String PATCHES_CHROMADEX{"Chromadex"};

    // How many patches a stored chart had in each group.
    struct Counts {
        int core = 0;
        int image = 0;
        int spot = 0;
        int total() const { return core + image + spot; }
    };

    PatchCollection();
    PatchCollection(const PatchCollection& other);
    PatchCollection& operator=(const PatchCollection& other);
    void copyFromAnotherInstance(const PatchCollection& other) { *this = other; }

    QList<Patch>& getTotalPatchList() { return _totalPatchList; }
    const QList<Patch>& getTotalPatchList() const { return _totalPatchList; }
    void updatePatchList(); // after a group was changed through getPatches()
    void clearAllPatches();

    QList<Patch>& getPatches(const QString& group); // an empty group when there is none of that name
    QList<Patch> getPatches(const QString& group) const { return _patchGroups.value(group); }
    int getNumberOfPatches(const QString& group) const;
    void setPatchesByGroupID(const QString& group, const QList<Patch>& patches);
    void appendPatchesByGroupID(const QString& group, const QList<Patch>& patches);
    void clearPatchForGroupID(const QString& group);

    // Cuts a whole chart into the groups it was stored with; without counts all of it is the core group.
    void createPatchesByGroupID(const QList<Patch>& chart);
    Counts& expectedCounts() { return _expected; }

private:
    QMap<QString, QList<Patch>> _patchGroups;
    QList<Patch> _totalPatchList;
    Counts _expected;
};

} // namespace YKCT
